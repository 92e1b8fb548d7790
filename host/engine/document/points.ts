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

const [ZERO, MINUS, DOT] = [48, 45, 46];
const encoder = new TextEncoder();
const NAMES = ['{"x":', ',"y":', ',"p":', ',"s":', ',"al":', ',"az":'].map((name) => encoder.encode(name));
const END = encoder.encode('},');
const LONGEST_POINT = 160;
/** Numbers that are written digit by digit. */
const LARGEST = 1e9;

const decoder = new TextDecoder();
/** Reused: only the part that was filled is read. */
let scratch = new Uint8Array(0);

/** The same as JSON, many times faster: nearly all that the text of a full drawing holds are points. */
export function pointsText(points: Float64Array): string {
  const room = (points.length / POINT_SIZE) * LONGEST_POINT + 2;
  if (scratch.length < room) scratch = new Uint8Array(room);
  const codes = scratch;
  let end = 0;
  const copy = (text: Uint8Array) => {
    for (let i = 0; i < text.length; i++) codes[end++] = text[i];
  };
  codes[end++] = 91;
  for (let at = 0; at < points.length; at++) {
    const column = at % POINT_SIZE;
    const value = points[at];
    if (Number.isNaN(value) && column > 2) {
      if (column === POINT_SIZE - 1) copy(END);
      continue;
    }
    if (!(Math.abs(value) < LARGEST)) return JSON.stringify(listPoints(points));
    copy(NAMES[column]);
    let rest = Math.round(value * 1000);
    if (rest < 0) {
      codes[end++] = MINUS;
      rest = -rest;
    }
    const whole = Math.floor(rest / 1000);
    let unit = 1;
    while (unit * 10 <= whole) unit *= 10;
    for (; unit >= 1; unit /= 10) codes[end++] = ZERO + (Math.floor(whole / unit) % 10);
    let part = rest - whole * 1000;
    if (part > 0) codes[end++] = DOT;
    for (; part > 0; part = (part * 10) % 1000) codes[end++] = ZERO + Math.floor(part / 100);
    if (column === POINT_SIZE - 1) copy(END);
  }
  if (points.length) end--;
  codes[end++] = 93;
  return decoder.decode(codes.subarray(0, end));
}

export function joinPoints(first: Float64Array, then: Float64Array): Float64Array {
  const joined = new Float64Array(first.length + then.length);
  joined.set(first);
  joined.set(then, first.length);
  return joined;
}
