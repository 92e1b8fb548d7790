/** Drawings shown while the engine turns a piece. It ends with one of them, and tells which by its hash. */
import type { ApparatusRender } from '../../../../apparatus';
import type { LabItemInfo, LabPose } from './itemInfo';
import type { LabItem } from './registry';
import { renderHash } from './runtime';

interface LiveRender {
  render: ApparatusRender;
  pose: LabPose;
  box: { w: number; h: number };
}

const MOST_HELD = 12;
const held = new Map<number, LiveRender[]>();

export function holdLiveRender(id: number, live: LiveRender) {
  held.set(id, [live, ...(held.get(id) ?? [])].slice(0, MOST_HELD));
}

/** The entry takes over the drawing with which the engine ended, if it is one of these. */
export function adoptLiveRender(entry: LabItem, { svgHash }: LabItemInfo) {
  const shown = held.get(entry.id)?.find(({ render }) => renderHash(render) === svgHash);
  if (!shown) return;
  Object.assign(entry, shown);
  held.delete(entry.id);
}
