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

const [COMMA, MINUS, DOT, ZERO, NINE, OPEN, CLOSE] = [44, 45, 46, 48, 57, 123, 125];
const [X, Y, P, S, L] = [120, 121, 112, 115, 108];

/** Reused: only the part that was filled is copied. */
let scratch = new Float64Array(0);
const SHORTEST = '{"x":0,"y":0,"p":0},'.length;

/**
 * Reads what `listPoints` gave as JSON, several times faster than through objects: nearly all that a full drawing has to
 * read before it shows are points.
 */
export function parsePoints(text: string): Float64Array {
  const room = Math.ceil(text.length / SHORTEST + 1) * POINT_SIZE;
  if (scratch.length < room) scratch = new Float64Array(room);
  const points = scratch;
  let end = 0;
  let at = 1;
  while (text.charCodeAt(at) === OPEN) {
    points[end + 3] = points[end + 4] = points[end + 5] = Number.NaN;
    for (let code = COMMA; code === COMMA; ) {
      const name = text.charCodeAt(at + 2);
      const isAngle = name !== X && name !== Y && name !== P && name !== S;
      const slot = isAngle
        ? text.charCodeAt(at + 3) === L
          ? 4
          : 5
        : name === X
          ? 0
          : name === Y
            ? 1
            : name === P
              ? 2
              : 3;
      at += isAngle ? 6 : 5;
      const negative = text.charCodeAt(at) === MINUS;
      if (negative) at++;
      let digits = 0;
      let scale = 0;
      for (code = text.charCodeAt(at); (code >= ZERO && code <= NINE) || code === DOT; code = text.charCodeAt(++at)) {
        if (code === DOT) scale = 1;
        else {
          digits = digits * 10 + code - ZERO;
          scale *= 10;
        }
      }
      // Written in some other way than ours.
      if (code !== COMMA && code !== CLOSE) return readPoints(JSON.parse(text));
      points[end + slot] = (negative ? -digits : digits) / (scale || 1);
    }
    end += POINT_SIZE;
    at += 2;
  }
  return points.slice(0, end);
}

export function joinPoints(first: Float64Array, then: Float64Array): Float64Array {
  const joined = new Float64Array(first.length + then.length);
  joined.set(first);
  joined.set(then, first.length);
  return joined;
}
