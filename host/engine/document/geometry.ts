/** Boxes and transforms: plain rules, the same on every device. */
import { isBearable } from '#/native-package/bearable';
import type { Cu, Rad } from '#/native-package/engineTypes';
import type { Box, Transform } from '../model.ts';
import { POINT_SIZE } from '../model.ts';

export interface Vec {
  x: Cu;
  y: Cu;
}

/** Nothing: joins with any box and meets none. */
export const NO_BOX: Readonly<Box> = { minX: Infinity, minY: Infinity, maxX: -Infinity, maxY: -Infinity };

export const isEmpty = (box: Box) => !(box.minX <= box.maxX && box.minY <= box.maxY);

export function join(a: Box, b: Box): Box {
  return {
    minX: Math.min(a.minX, b.minX),
    minY: Math.min(a.minY, b.minY),
    maxX: Math.max(a.maxX, b.maxX),
    maxY: Math.max(a.maxY, b.maxY),
  };
}

export const meet = (a: Box, b: Box) => a.minX <= b.maxX && a.maxX >= b.minX && a.minY <= b.maxY && a.maxY >= b.minY;

export function grow(box: Box, by: Cu): Box {
  return { minX: box.minX - by, minY: box.minY - by, maxX: box.maxX + by, maxY: box.maxY + by };
}

export function center(box: Box): Vec {
  return isEmpty(box) ? { x: 0, y: 0 } : { x: (box.minX + box.maxX) / 2, y: (box.minY + box.maxY) / 2 };
}

export function pointsBox(points: Float64Array): Box {
  const box = { ...NO_BOX };
  for (let i = 0; i < points.length; i += POINT_SIZE) {
    const x = points[i];
    const y = points[i + 1];
    if (x < box.minX) box.minX = x;
    if (x > box.maxX) box.maxX = x;
    if (y < box.minY) box.minY = y;
    if (y > box.maxY) box.maxY = y;
  }
  return box;
}

/** How far a node of a smooth path lets the curve swing, from 0 to 1: as `head` finds its direction and how firm it is. */
function swingAt(points: Float64Array, size: number, at: number, end: number, x: number, y: number): number {
  if (at < size || at + size >= end) return 0;
  const ax = points[at] - points[at - size];
  const ay = points[at + 1] - points[at - size + 1];
  const bx = points[at + size] - points[at];
  const by = points[at + size + 1] - points[at + 1];
  const a = Math.sqrt(ax * ax + ay * ay) || 1e-9;
  const b = Math.sqrt(bx * bx + by * by) || 1e-9;
  const hx = ((ax / a) * b + (bx / b) * a) / (a + b);
  const hy = ((ay / a) * b + (by / b) * a) / (a + b);
  const length = Math.sqrt(hx * hx + hy * hy);
  const firm = Math.min(1, (length - 0.6) * 3.8);
  if (firm <= 0) return 0;
  const isBackwards = hx * x + hy * y < 0;
  return isBackwards ? firm : (firm * Math.abs(hx * y - hy * x)) / (length * (Math.sqrt(x * x + y * y) || 1e-9));
}

/**
 * How far the curve that ink follows may leave the straight way from the point at `at` to the next. Points have `size`
 * numbers each, and lie wide apart under a fast hand.
 */
export function swing(points: Float64Array, size: number, at: number, end = points.length): Cu {
  const next = at + size;
  const x = points[next] - points[at];
  const y = points[next + 1] - points[at + 1];
  const most = Math.max(swingAt(points, size, at, end, x, y), swingAt(points, size, next, end, x, y));
  return (most * Math.sqrt(x * x + y * y)) / 4;
}

/** How far the curve through a stroke's points may leave their box. */
export function strayOf(points: Float64Array, box = pointsBox(points)): Cu {
  let stray = 0;
  for (let at = 0; at + POINT_SIZE < points.length; at += POINT_SIZE) {
    const next = at + POINT_SIZE;
    const beside = Math.min(
      Math.min(points[at], points[next]) - box.minX,
      Math.min(points[at + 1], points[next + 1]) - box.minY,
      box.maxX - Math.max(points[at], points[next]),
      box.maxY - Math.max(points[at + 1], points[next + 1]),
    );
    const step = Math.abs(points[next] - points[at]) + Math.abs(points[next + 1] - points[at + 1]);
    if (step / 4 > beside + stray) stray = Math.max(stray, swing(points, POINT_SIZE, at) - beside);
  }
  return stray;
}

/** What a box that is turned about its centre covers. */
export function turnedBox(x: Cu, y: Cu, width: Cu, height: Cu, rotation: Rad): Box {
  const cos = Math.abs(Math.cos(rotation));
  const sin = Math.abs(Math.sin(rotation));
  const halfX = (width * cos + height * sin) / 2;
  const halfY = (width * sin + height * cos) / 2;
  const cx = x + width / 2;
  const cy = y + height / 2;
  return { minX: cx - halfX, minY: cy - halfY, maxX: cx + halfX, maxY: cy + halfY };
}

export const IDENTITY: Readonly<Transform> = { cx: 0, cy: 0, tx: 0, ty: 0, sx: 1, sy: 1, rotation: 0 };

const near = (a: number, b: number) => Math.abs(a - b) < 1e-12;
const isUniform = (t: Transform) => near(t.sx / t.sy, 1);

/** So small or so far that nothing could be brought back from there. */
const SMALLEST_SCALE = 1e-6;

export function isUsable(t: Transform): boolean {
  return Object.values(t).every(Number.isFinite) && isBearable(t) && Math.min(t.sx, t.sy) >= SMALLEST_SCALE;
}

export function transformPoint(t: Transform, x: Cu, y: Cu): Vec {
  const cos = Math.cos(t.rotation);
  const sin = Math.sin(t.rotation);
  const dx = (x - t.cx) * t.sx;
  const dy = (y - t.cy) * t.sy;
  return { x: t.cx + t.tx + dx * cos - dy * sin, y: t.cy + t.ty + dx * sin + dy * cos };
}

export function transformPoints(t: Transform, points: Float64Array): Float64Array {
  const cos = Math.cos(t.rotation);
  const sin = Math.sin(t.rotation);
  const moved = points.slice();
  for (let i = 0; i < moved.length; i += POINT_SIZE) {
    const dx = (points[i] - t.cx) * t.sx;
    const dy = (points[i + 1] - t.cy) * t.sy;
    moved[i] = t.cx + t.tx + dx * cos - dy * sin;
    moved[i + 1] = t.cy + t.ty + dx * sin + dy * cos;
  }
  return moved;
}

/** The way back. Exact because no gesture joins unequal scales with a turn. */
export function opposite(t: Transform): Transform {
  const cos = Math.cos(t.rotation);
  const sin = Math.sin(t.rotation);
  return {
    cx: t.cx,
    cy: t.cy,
    tx: -(t.tx * cos + t.ty * sin) / t.sx,
    ty: -(t.ty * cos - t.tx * sin) / t.sy,
    sx: 1 / t.sx,
    sy: 1 / t.sy,
    rotation: -t.rotation,
  };
}

/** One transform for two in a row, or null when it would join unequal scales with a turn. */
export function compose(first: Transform, then: Transform): Transform | null {
  const joined = { sx: first.sx * then.sx, sy: first.sy * then.sy, rotation: first.rotation + then.rotation };
  const turns = !near(first.rotation, 0) || !near(then.rotation, 0);
  if (turns && !(isUniform(first) && isUniform(then))) return null;
  const pivot = transformPoint(then, first.cx + first.tx, first.cy + first.ty);
  return { cx: first.cx, cy: first.cy, tx: pivot.x - first.cx, ty: pivot.y - first.cy, ...joined };
}

/** Numbers that leave the engine carry no rounding noise. */
export const tidy = (n: number) => Math.round(n * 1e6) / 1e6 || 0;
