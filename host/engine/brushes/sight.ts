/** Which pieces of a stroke can show in a picture, so that no work goes into ink that lies beside it. */

import type { Box } from '../model.ts';
import { head, heading } from './curve.ts';
import { pixelsOf } from './group.ts';
import { NODE_SIZE, R, X, Y } from './trail.ts';

/** Pieces up to this many pixels long are not looked at more closely. */
const SHORT = 64;

interface Sight {
  /** From canvas units to pixels. */
  base: Pick<DOMMatrix, 'a' | 'b' | 'c' | 'd' | 'e' | 'f'>;
  left: number;
  top: number;
  width: number;
  height: number;
}

const start = heading();
const end = heading();

function isSeen(
  { base, left, top, width, height }: Sight,
  nodes: Float64Array,
  count: number,
  i: number,
  room: number,
) {
  const at = i * NODE_SIZE;
  const next = at + NODE_SIZE;
  const { a, b, c, d, e, f } = base;
  const scale = Math.hypot(a, b);
  const halfWidth = width / 2;
  const halfHeight = height / 2;
  // Both ends as seen from the middle of the picture.
  const x0 = a * nodes[at + X] + c * nodes[at + Y] + e - left - halfWidth;
  const y0 = b * nodes[at + X] + d * nodes[at + Y] + f - top - halfHeight;
  const x1 = a * nodes[next + X] + c * nodes[next + Y] + e - left - halfWidth;
  const y1 = b * nodes[next + X] + d * nodes[next + Y] + f - top - halfHeight;
  const length = Math.hypot(x1 - x0, y1 - y0);
  const reach = Math.max(nodes[at + R], nodes[next + R]) * room * scale + 2;
  const misses = (low: number, high: number, half: number, by: number) => low - by > half || high + by < -half;

  // No curve strays farther from its straight way than a quarter of it.
  const most = reach + length / 4;
  if (misses(Math.min(x0, x1), Math.max(x0, x1), halfWidth, most)) return false;
  if (misses(Math.min(y0, y1), Math.max(y0, y1), halfHeight, most)) return false;
  if (length < SHORT) return true;

  // How far this one does stray, to either side.
  head(nodes, count, i, start, true);
  head(nodes, count, i + 1, end);
  const nx = (y0 - y1) / length;
  const ny = (x1 - x0) / length;
  const aside = (x: number, y: number) => ((a * x + c * y) * nx + (b * x + d * y) * ny) * (length / scale / 3);
  const from = aside(start.x, start.y) * start.firm;
  const to = -aside(end.x, end.y) * end.firm;
  const middle = x0 * nx + y0 * ny;
  const half = Math.abs(nx) * halfWidth + Math.abs(ny) * halfHeight;
  return !misses(middle + Math.min(0, from, to), middle + Math.max(0, from, to), half, reach);
}

/** A context that only takes down what is drawn has no edges. */
export const isPicture = (context: CanvasRenderingContext2D) => 'getTransform' in context;

/**
 * The rows of those pieces `from` up to but not including `to` that may show in the picture, or within a box of it.
 * `room` = how far the ink around a node reaches, in half widths.
 */
export function rowsInSight(
  context: CanvasRenderingContext2D,
  nodes: Float64Array,
  count: number,
  room: number,
  { from = 0, to = count - 1, box }: { from?: number; to?: number; box?: Box } = {},
): [from: number, to: number][] {
  if (!isPicture(context)) return [[from, to]];
  const { width, height } = context.canvas;
  const sight: Sight = {
    base: context.getTransform(),
    ...(box ? pixelsOf(context, box) : { left: 0, top: 0, width, height }),
  };
  const rows: [from: number, to: number][] = [];
  let row: [from: number, to: number] | undefined;
  for (let i = from; i < to; i++) {
    if (!isSeen(sight, nodes, count, i, room)) row = undefined;
    else if (row) row[1] = i + 1;
    else {
      row = [i, i + 1];
      rows.push(row);
    }
  }
  return rows;
}

/** Tells of a round spot whether any of it lies in the picture. */
export function spotsInSight(context: CanvasRenderingContext2D) {
  const { a, b, c, d, e, f } = context.getTransform();
  const { width, height } = context.canvas;
  const scale = Math.hypot(a, b);
  return (x: number, y: number, radius: number) => {
    // The canvas may be a tile of a larger picture.
    const px = a * x + c * y + e;
    const py = b * x + d * y + f;
    const room = radius * scale;
    return px + room >= 0 && py + room >= 0 && px - room <= width && py - room <= height;
  };
}
