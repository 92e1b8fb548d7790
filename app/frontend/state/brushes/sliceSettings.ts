/** What the slice brush cuts. */
import { createVynStore, type VynEngine } from '#/native-package';

const DEFAULTS = { includeEraserStrokes: false, limitToActiveLayer: false, includeLockedItems: false };

export type SliceSetting = keyof typeof DEFAULTS;
type MaybeEngine = Partial<VynEngine> | null | undefined;

export const sliceSettingsStore = createVynStore('sliceSettings', DEFAULTS, { persist: true });
export const SLICE_SETTING_KEYS = Object.keys(DEFAULTS) as SliceSetting[];

export const useSliceSetting = (key: SliceSetting): boolean => sliceSettingsStore.use(key);

export function setSliceSetting(engine: MaybeEngine, key: SliceSetting, value: boolean) {
  sliceSettingsStore.set(key, value);
  pushSliceSettings(engine);
}

export function pushSliceSettings(engine: MaybeEngine) {
  const [erasers, activeLayerOnly, locked] = SLICE_SETTING_KEYS.map((key) => (sliceSettingsStore.get(key) ? 1 : 0));
  try {
    engine?.setSliceSettings?.(erasers, activeLayerOnly, locked);
  } catch {
    // They are kept, and reach the engine with the next change.
  }
}

/** For a new engine: it gets the stored settings once they are known. */
export async function seedSliceSettingsToEngine(engine: MaybeEngine) {
  if (!engine) return;
  await sliceSettingsStore.whenHydrated();
  pushSliceSettings(engine);
}
