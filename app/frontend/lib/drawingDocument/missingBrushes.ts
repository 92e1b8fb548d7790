import { ensureBrushAvailable, type VynEngine } from '#/native-package';

const requested = new Set<string>();

/** Strokes show a substitute until their brush is there; the engine redraws them by itself. */
export function fetchMissingBrushPacks(engine: Partial<VynEngine>, brushIds: readonly string[]) {
  for (const id of brushIds) {
    if (!id || requested.has(id)) continue;
    requested.add(id);
    // Offline, for instance: the next drawing that needs the brush asks again.
    ensureBrushAvailable(engine as VynEngine, id).catch(() => requested.delete(id));
  }
}
