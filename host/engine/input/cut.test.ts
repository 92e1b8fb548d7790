/*
 * Cuts strokes that run along y = 0 and compares where the remaining pieces begin and end. line
 * builds such a stroke with pressure rising from 0 to 1, across an upright blade of radius 2, and
 * ends gives the rounded first and last x of a piece.
 */
import { expect, test } from 'vitest';
import { POINT_SIZE } from '../model.ts';
import { cutStroke, partsOf } from './cut.ts';

function line(from: number, to: number, count: number) {
  const points = new Float64Array(count * POINT_SIZE);
  for (let i = 0; i < count; i++)
    points.set([from + ((to - from) * i) / (count - 1), 0, i / (count - 1)], i * POINT_SIZE);
  return points;
}

const across = (x: number) =>
  partsOf(
    [
      { x, y: -20 },
      { x, y: 20 },
    ],
    2,
  );
const ends = (piece: Float64Array) => [piece[0], piece[piece.length - POINT_SIZE]].map(Math.round);

test.each([
  [
    'in the middle of a long line',
    line(0, 100, 2),
    across(50),
    [
      [0, 48],
      [52, 100],
    ],
  ],
  ['at the start', line(0, 100, 11), across(0), [[2, 100]]],
  ['beside the stroke', line(0, 100, 11), across(150), null],
  [
    'all of it',
    line(0, 100, 11),
    partsOf(
      [
        { x: -5, y: 0 },
        { x: 105, y: 0 },
      ],
      2,
    ),
    [],
  ],
])('a cut %s', (_name, points, parts, expected) => {
  expect(cutStroke(points, parts, 2)?.map(ends) ?? null).toEqual(expected);
});

test('pressure goes on across a cut', () => {
  const [, right] = cutStroke(line(0, 100, 2), across(50), 2)!;
  // The blade lets go of the line at x = 52, and 52 of 100 units along the pressure is 0.52.
  expect(right[2]).toBeCloseTo(0.52, 2);
});
