/** The apparatus known in this run, by engine item. Items never come twice, so it outlives engines and drawings. */
import { getVynValue, setVynValue, type VynEngine } from '#/native-package';
import type { ApparatusProperties, ApparatusRender } from '../../../../apparatus';
import { type LabItemInfo, type LabPose, unitScale } from './itemInfo';
import { LABS_REV } from './slots';
import type { LabState } from './source';

export interface LabItem extends LabState {
  id: number;
  /** The source last written or taken over. */
  src: string;
  pose: LabPose;
  render: ApparatusRender;
  props: ApparatusProperties;
  /** In world pixels, as last written or seen. */
  box: { w: number; h: number };
}

const items = new Map<number, LabItem>();
const followers = new Set<(quiet: boolean) => void>();

export const labItem = (id: number) => items.get(id);
export const labItemIds = () => [...items.keys()];

export function keepLabItem(item: LabItem) {
  items.set(item.id, item);
  bumpLabs();
}

/** It has gone, or is no apparatus. */
export function dropLabItem(id: number) {
  if (items.delete(id)) bumpLabs();
}

/** Something has changed; `quiet`: nothing that panels would have to read again. */
export function bumpLabs({ quiet = false } = {}) {
  if (!quiet) setVynValue(LABS_REV, getVynValue(LABS_REV) + 1);
  for (const follower of followers) follower(quiet);
}

/** For what lies over the canvas, and follows every change. */
export function onLabsChange(follower: (quiet: boolean) => void) {
  followers.add(follower);
}

/** World pixels for one unit of the item's drawing, across and down. */
export function itemUnitScales(
  engine: Partial<VynEngine>,
  { render }: Pick<LabItem, 'render'>,
  { w, h }: Pick<LabItemInfo, 'w' | 'h'>,
) {
  const scale = (size: number, units: number) =>
    size / units > 0 && Number.isFinite(size / units) ? size / units : unitScale(engine);
  return { ux: scale(w, render.w), uy: scale(h, render.h) };
}

export const itemUnitScale = (engine: Partial<VynEngine>, entry: LabItem, info: Pick<LabItemInfo, 'w' | 'h'>) =>
  itemUnitScales(engine, entry, info).ux;
