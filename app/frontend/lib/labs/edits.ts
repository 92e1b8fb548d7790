/** Changes of apparatus by its panel, its handles and by what it is joined to. */
import type { VynEngine } from '#/native-package';
import { engineRotation, poseOf, readLabInfo } from './itemInfo';
import { noteSelfEdit, withItem } from './itemQueue';
import { ensureLabItem } from './items';
import { adoptLiveRender } from './liveRenders';
import { deferPatch, type LabPatch, mergePatch } from './patches';
import { bumpLabs, itemUnitScale, itemUnitScales, type LabItem } from './registry';
import { loadLabsRuntime, renderFor } from './runtime';
import { defaultLiquidFor, encodeLabSrc, isBearableSrc } from './source';
import { syncLabItem, writeRender } from './sync';

interface ApplyOptions {
  /** Panels need not look again: they made the change. */
  quiet?: boolean;
  /** Under a finger, and soon again. */
  live?: boolean;
}

/** Null when the item has gone, can't be drawn so, or is no apparatus. */
async function applyNow(
  engine: VynEngine,
  id: number,
  patch: LabPatch,
  { quiet, live }: ApplyOptions,
): Promise<LabItem | null> {
  const entry = await ensureLabItem(engine, id);
  const renderer = await loadLabsRuntime();
  const info = readLabInfo(engine, id);
  if (!entry || !info) return null;
  if (info.gid) {
    deferPatch(id, patch);
    return entry;
  }
  const { type } = entry;
  const appearance = renderer.fullAppearance(type, { ...entry.appearance, ...patch.appearance });
  const liquid =
    patch.liquid === undefined
      ? entry.liquid
      : patch.liquid && {
          ...(entry.liquid ?? defaultLiquidFor(renderer, type) ?? renderer.liquidDefaults.data),
          ...patch.liquid,
        };
  const state = { type, appearance, liquid };
  const src = encodeLabSrc(renderer, state);
  const pose = poseOf(info);
  const render = isBearableSrc(src) ? renderFor(renderer, state, pose) : null;
  if (!render) return null;

  adoptLiveRender(entry, info);
  const scales = itemUnitScales(engine, entry, info);
  const from = entry.render.pivotFrac;
  Object.assign(entry, state, { src });
  writeRender(engine, entry, render, pose, { scales, from, to: render.pivotFrac, live });
  noteSelfEdit(id);
  engine.setItemImageSrc(id, src);
  bumpLabs({ quiet: live || quiet });
  return entry;
}

export const labApply = (engine: VynEngine, id: number, patch: LabPatch, { quiet }: { quiet?: boolean } = {}) =>
  withItem(id, () => applyNow(engine, id, patch, { quiet }));

/** Those that came while the item was busy, as one. */
const waiting = new Map<number, LabPatch>();

/** For each move of a finger: costs at most one drawing, however fast they come. */
export function labApplyLive(engine: VynEngine, id: number, patch: LabPatch) {
  const isQueued = waiting.has(id);
  waiting.set(id, mergePatch(waiting.get(id), patch));
  if (isQueued) return;
  withItem(id, async () => {
    const next = waiting.get(id);
    waiting.delete(id);
    if (next) await applyNow(engine, id, next, { live: true });
  }).catch(reportFailure);
}

export const reportFailure = (error: unknown) => console.warn('[labs] a change was not made', error);

/** What happens to the item until the commit is one undo step. */
export const labEditBegin = (engine: VynEngine, id: number) => engine.itemEditBegin(id);
export const labEditCommit = (engine: VynEngine, id: number) => engine.itemEditCommit(id);

/** One undo step, closed in every case: what the user does next must not join it. */
export async function asOneEdit<T>(engine: VynEngine, id: number, work: () => Promise<T>): Promise<T> {
  labEditBegin(engine, id);
  try {
    return await work();
  } finally {
    labEditCommit(engine, id);
  }
}

export const labSet = (engine: VynEngine, id: number, patch: LabPatch) =>
  asOneEdit(engine, id, () => labApply(engine, id, patch));

/** Upright, unmirrored and as it came from the catalogue; its liquid stays. */
export async function labResetAppearance(engine: VynEngine, id: number) {
  const entry = await ensureLabItem(engine, id);
  const info = readLabInfo(engine, id);
  if (!entry || !info) return;
  await asOneEdit(engine, id, () => {
    if (info.mirrorY) engine.flipItem(id, 0, info.x, info.y);
    if (info.mirrorY || info.rotation !== 0) engine.setItemRotation(id, 0);
    return labApply(engine, id, { appearance: { ...entry.props.defaultAppearance } });
  });
}

/** It has snapped into an opening: it takes its width and its direction. */
export async function fitPluggable(engine: VynEngine, id: number, diameter: number, degrees: number) {
  const entry = await ensureLabItem(engine, id);
  const renderer = await loadLabsRuntime();
  const info = readLabInfo(engine, id);
  if (!entry || !info) return;
  const appearance = renderer.pluggableFit(entry.type, entry.appearance, diameter / itemUnitScale(engine, entry, info));
  await asOneEdit(engine, id, async () => {
    if (appearance) await labApply(engine, id, { appearance });
    engine.setItemRotation(id, engineRotation(degrees, info));
    await syncLabItem(engine, id);
  });
}
