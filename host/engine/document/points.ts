/** Stroke points between their text and their numbers. */
import type { Point } from '#/native-package/engineTypes';
import { POINT_SIZE } from '../model.ts';

/** A thousandth of a canvas unit stays sharp at every zoom, and keeps the texts short. */
const round = (n: number) => Math.round(n * 1000) / 1000 || 0;

/**
 * Points as every text holds them: what the pen gives is rounded once, so drawing, text and peers agree. NaN, which marks
 * what the device did not give, stays.
 */
export const roundPoints = (points: Float64Array) =>
  points.map((value) => (Number.isNaN(value) ? value : round(value)));

/** The points from `first` on, as texts and events hold them. */
export function listPoints(points: Float64Array, first = 0): Point[] {
  const list: Point[] = [];
  for (let i = first * POINT_SIZE; i < points.length; i += POINT_SIZE) {
    const point: Point = { x: round(points[i]), y: round(points[i + 1]), p: round(points[i + 2]) };
    if (!Number.isNaN(points[i + 3])) point.s = round(points[i + 3]);
    if (!Number.isNaN(points[i + 4])) point.al = round(points[i + 4]);
    if (!Number.isNaN(points[i + 5])) point.az = round(points[i + 5]);
    list.push(point);
  }
  return list;
}

const number = (value: unknown, otherwise: number) =>
  typeof value === 'number' && Number.isFinite(value) ? value : otherwise;

/** Points without a place are left out. */
export function readPoints(list: unknown): Float64Array {
  if (list instanceof Float64Array) return list;
  if (!Array.isArray(list)) return new Float64Array(0);
  const points = new Float64Array(list.length * POINT_SIZE);
  let end = 0;
  for (const point of list) {
    if (!Number.isFinite(point?.x) || !Number.isFinite(point?.y)) continue;
    points[end] = point.x;
    points[end + 1] = point.y;
    points[end + 2] = number(point.p, number(point.pressure, 0.5));
    points[end + 3] = number(point.s, Number.NaN);
    points[end + 4] = number(point.al, Number.NaN);
    points[end + 5] = number(point.az, Number.NaN);
    end += POINT_SIZE;
  }
  return end === points.length ? points : points.slice(0, end);
}

export function joinPoints(first: Float64Array, then: Float64Array): Float64Array {
  const joined = new Float64Array(first.length + then.length);
  joined.set(first);
  joined.set(then, first.length);
  return joined;
}
