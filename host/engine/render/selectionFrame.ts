/** The frame around the selection, and where its handles lie: drawn by the overlay, touched by the hands. */
import { RESIZE_MODE } from '#/native-package/engineCodes';
import type { Cu, Item, Rad } from '#/native-package/engineTypes';
import { isEmpty, transformPoint, type Vec } from '../document/geometry.ts';
import { boxOf } from '../document/nodes.ts';
import type { Core, ResizeCaps, Transform } from '../model.ts';

export interface SelectionFrame {
  center: Vec;
  width: number;
  height: number;
  rotation: Rad;
  caps?: ResizeCaps;
}

/** Sides and corners as directions from the centre. */
const HANDLES = [
  [-1, -1],
  [0, -1],
  [1, -1],
  [1, 0],
  [1, 1],
  [0, 1],
  [-1, 1],
  [-1, 0],
] as const;

/** CSS pixels below which a side is too short to be stretched: a flat line has no height worth pulling at. */
const SHORTEST_SIDE = 8;

/** The handles that a frame has at this zoom. */
export function handlesOf({ view }: Core, { width, height, caps }: SelectionFrame) {
  const isLong = (side: Cu) => side * view.zoom >= SHORTEST_SIDE;
  return HANDLES.filter(([across, down]) => {
    // What grows one way only has nothing to hold at its other sides.
    if (caps?.mode === RESIZE_MODE.WidthOnly) return !down;
    if (caps?.mode === RESIZE_MODE.HeightOnly) return !across;
    return across ? isLong(width) || down : isLong(height);
  });
}

/** CSS pixels between the items and the line around them, so that it crosses neither ink nor letters. */
const MARGIN = 6;
/** CSS pixels from that line's upper edge to the handle that turns. */
export const TURN_HANDLE = 28;

export function frameOf(core: Core, ids: readonly Item[]): SelectionFrame | null {
  const nodes = ids.map((id) => core.content.get(id)).filter((node) => node !== undefined);
  const [only] = nodes;
  if (nodes.length === 1 && only.kind !== 'stroke' && only.kind !== 'group') {
    const { x, y, width, height, rotation } = only;
    const caps = core.resizeCaps(only.id);
    return { center: { x: x + width / 2, y: y + height / 2 }, width, height, rotation, caps };
  }
  const box = boxOf(nodes);
  if (isEmpty(box)) return null;
  return {
    center: { x: (box.minX + box.maxX) / 2, y: (box.minY + box.maxY) / 2 },
    width: box.maxX - box.minX,
    height: box.maxY - box.minY,
    rotation: 0,
  };
}

export function transformFrame(frame: SelectionFrame, transform: Transform): SelectionFrame {
  return {
    ...frame,
    center: transformPoint(transform, frame.center.x, frame.center.y),
    width: frame.width * transform.sx,
    height: frame.height * transform.sy,
    rotation: frame.rotation + transform.rotation,
  };
}

/** Where a direction from the centre meets the items' own box, `out` canvas units beyond it. */
export function frameToCanvas(frame: SelectionFrame, across: number, down: number, out: [Cu, Cu] = [0, 0]): Vec {
  const cos = Math.cos(frame.rotation);
  const sin = Math.sin(frame.rotation);
  const dx = across * (frame.width / 2 + out[0]);
  const dy = down * (frame.height / 2 + out[1]);
  return { x: frame.center.x + dx * cos - dy * sin, y: frame.center.y + dx * sin + dy * cos };
}

/** Where it meets the line drawn around them, in surface pixels; `above` CSS pixels beyond its upper or lower edge. */
export function frameToSurface(core: Core, frame: SelectionFrame, across: number, down: number, above = 0): Vec {
  const { zoom } = core.view;
  const { x, y } = frameToCanvas(frame, across, down, [MARGIN / zoom, (MARGIN + above) / zoom]);
  return core.view.toSurface(x, y);
}
