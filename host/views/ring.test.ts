/*
 * Holds the hit test and the fraction of an arc against points that `pointAt` puts at known
 * angles.
 */
import { expect, test } from 'vitest';
import { fractionAt, isOnRing, pointAt } from './ring';

const arc = { cx: 100, cy: 100, r: 50, start: 45, end: 135, tol: 10, fudge: 6 };
const around = { ...arc, start: -180, end: 180, fudge: 0 };
const at = (degrees: number, r = 50) => pointAt(100, 100, r, degrees);

test.each([
  ['on the line', arc, at(90), true],
  ['within the band', arc, at(90, 59), true],
  ['outside the band', arc, at(90, 61), false],
  ['just before the start', arc, at(40), true],
  ['just beyond the end', arc, at(141), true],
  ['off the arc', arc, at(150), false],
  ['anywhere on a full circle', around, at(275), true],
])('%s', (_, ring, point, expected) => {
  expect(isOnRing(ring, point)).toBe(expected);
});

// Off the arc the nearer end counts: 200 is 65 degrees past the end and 205 short of the start, so
// 1; 350 is 55 short of the start, so 0.
test.each([
  [45, 0],
  [90, 0.5],
  [135, 1],
  [200, 1],
  [350, 0],
])('%d degrees is the fraction %d', (degrees, fraction) => {
  expect(fractionAt(arc, at(degrees))).toBeCloseTo(fraction);
});
