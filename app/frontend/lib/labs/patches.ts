/** Changes of apparatus, and those that wait until the group around it has been let go. */
import type { Appearance, LabLiquid } from '../../../../apparatus';

/** Only what changes. A liquid of null empties the vessel. */
export interface LabPatch {
  appearance?: Appearance;
  liquid?: Partial<LabLiquid> | null;
}

/** One change for two in a row. */
export function mergePatch(older: LabPatch | undefined, newer: LabPatch): LabPatch {
  if (!older) return newer;
  const merged: LabPatch = {};
  if (older.appearance || newer.appearance) merged.appearance = { ...older.appearance, ...newer.appearance };
  const liquid = newer.liquid === undefined ? older.liquid : newer.liquid;
  if (liquid !== undefined)
    merged.liquid = newer.liquid && older.liquid ? { ...older.liquid, ...newer.liquid } : liquid;
  return merged;
}

/** An item was given another size: alone, or together with others that its joints have to meet as before. */
export type Scaled = 'alone' | 'together';

const patches = new Map<number, LabPatch>();
const syncs = new Map<number, Scaled | undefined>();

export const deferPatch = (id: number, patch: LabPatch) => void patches.set(id, mergePatch(patches.get(id), patch));
export const deferSync = (id: number, scaled?: Scaled) => void syncs.set(id, scaled ?? syncs.get(id));

export function takeDeferred() {
  const taken = { patches: [...patches], syncs: [...syncs] };
  patches.clear();
  syncs.clear();
  return taken;
}
