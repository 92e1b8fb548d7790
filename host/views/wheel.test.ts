/*
 * Checks how colours are split into columns and which one a tap picks on a turned or unturned
 * wheel.
 */
import { expect, test } from 'vitest';
import { pointAt } from './ring';
import { columnsOf, pickAt } from './wheel';

const family = (letter: string, count: number) =>
  Object.fromEntries(Array.from({ length: count }, (_, i) => [`${letter}${i}`, `#0000${String(i).padStart(2, '0')}`]));
const columns = columnsOf({ A: family('a', 13), B: family('b', 3), C: family('c', 1) });
const wheel = { size: 200, inner: 40, outer: 100 };
const pick = (angle: number, r: number, rot = 0) =>
  pickAt(columns, wheel, { ...pointAt(100, 100, r, angle), rot })?.code;

// Four columns take 90 degrees each, and twelve bands between 40 and 100 are 5 wide. Turned by 20,
// a tap at 10 means 350: the last column, c0.
test('families begin columns of twelve, and a tap picks what lies under the finger', () => {
  expect(columns.map((column) => column.length)).toEqual([12, 1, 3, 1]);
  expect(pick(10, 42)).toBe('a0');
  expect(pick(80, 99)).toBe('a11');
  expect(pick(100, 42)).toBe('a12');
  expect(pick(100, 42, 90)).toBe('a0');
  expect(pick(10, 42, 20)).toBe('c0');
  expect(pick(100, 60)).toBeUndefined();
  expect(pick(10, 39)).toBeUndefined();
  expect(pick(10, 101)).toBeUndefined();
});
