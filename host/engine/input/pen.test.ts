/*
 * Checks that pressure is stretched over its range and clamped, that an empty or reversed range
 * leaves it unchanged, and that switching it off gives 0.5.
 */
import { expect, test } from 'vitest';
import { pressureOf } from './pen.ts';

test.each([
  [0.6, { enabled: true, min: 0.2, max: 0.7 }, 0.8],
  [0.1, { enabled: true, min: 0.2, max: 0.7 }, 0],
  [0.9, { enabled: true, min: 0.2, max: 0.7 }, 1],
  [0.3, { enabled: true, min: 0.5, max: 0.5 }, 0.3],
  [0.3, { enabled: true, min: 0.8, max: 0.2 }, 0.3],
  [0.9, { enabled: false, min: 0, max: 1 }, 0.5],
])('pressure %d in the range %o', (raw, range, expected) => {
  expect(pressureOf(raw, range)).toBeCloseTo(expected);
});
