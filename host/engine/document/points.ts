/** Stroke points between their text and their numbers. */
import type { Point } from '#/native-package/engineTypes';
import { POINT_SIZE } from '../model.ts';
import { writeAscii } from './ascii.ts';
import { number } from './members.ts';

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

const [ZERO, MINUS, DOT, OPEN, CLOSE] = [48, 45, 46, 91, 93];
const encoder = new TextEncoder();
const NAMES = ['{"x":', ',"y":', ',"p":', ',"s":', ',"al":', ',"az":'].map((name) => encoder.encode(name));
const END = encoder.encode('},');
const LONGEST_POINT = 200;

function copy(codes: Uint8Array, at: number, text: Uint8Array): number {
  for (let i = 0; i < text.length; i++) codes[at + i] = text[i];
  return at + text.length;
}

/** Writes a number with up to three decimals; gives where it ends. */
function writeNumber(codes: Uint8Array, at: number, value: number): number {
  const thousandths = Math.round(value * 1000);
  let end = at;
  let rest = thousandths | 0;
  if (rest !== thousandths) return copy(codes, at, encoder.encode(JSON.stringify(round(value))));
  if (rest < 0) {
    codes[end++] = MINUS;
    rest = -rest;
  }
  let whole = (rest / 1000) | 0;
  const part = rest - whole * 1000;
  let digits = 1;
  for (let unit = 10; unit <= whole; unit *= 10) digits++;
  for (let place = end + digits - 1; place >= end; place--) {
    const higher = (whole / 10) | 0;
    codes[place] = ZERO + whole - higher * 10;
    whole = higher;
  }
  end += digits;
  if (part === 0) return end;
  codes[end++] = DOT;
  const tenths = (part / 100) | 0;
  const hundredths = ((part / 10) | 0) - tenths * 10;
  const last = part % 10;
  codes[end++] = ZERO + tenths;
  if (hundredths || last) codes[end++] = ZERO + hundredths;
  if (last) codes[end++] = ZERO + last;
  return end;
}

/** The same as JSON, several times faster: nearly all that the text of a full drawing holds are points. */
export const pointsText = (points: Float64Array): string =>
  writeAscii((points.length / POINT_SIZE) * LONGEST_POINT + 2, (codes) => {
    let end = 0;
    codes[end++] = OPEN;
    for (let at = 0; at < points.length; at += POINT_SIZE) {
      for (let column = 0; column < POINT_SIZE; column++) {
        const value = points[at + column];
        if (column < 3 || !Number.isNaN(value)) {
          end = writeNumber(codes, copy(codes, end, NAMES[column]), value);
        }
      }
      end = copy(codes, end, END);
    }
    // The last one has no comma after it.
    if (points.length) end--;
    codes[end++] = CLOSE;
    return end;
  });

export function joinPoints(first: Float64Array, then: Float64Array): Float64Array {
  const joined = new Float64Array(first.length + then.length);
  joined.set(first);
  joined.set(then, first.length);
  return joined;
}
