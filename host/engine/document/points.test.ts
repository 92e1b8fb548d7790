/*
 * Takes point lists through their text, listed and packed forms and compares what comes back.
 * Lists are first read into one flat array of numbers, from which the other forms are made. Plain
 * JSON of the original list is the measure for the text.
 */
import { expect, test } from 'vitest';
import { pointsBox, strayOf } from './geometry.ts';
import { PackedPoints, packPoints } from './packed.ts';
import { listPoints, pointsText, readPoints } from './points.ts';

test.each([
  [[]],
  [[{ x: 70, y: -97.5, p: 0.5 }]],
  [
    [
      { x: -0.001, y: 123456.789, p: 1, s: 2.5, al: 0.785, az: -1.5 },
      { x: 0, y: 0, p: 0 },
      { x: 8e8, y: -8e8, p: 0.05, s: 0, al: 0 },
    ],
  ],
  [[{ x: 1, y: 2, p: 0, az: 3 }]],
  [[0, 1, 2, 3, 4, 5].map((i) => ({ x: [0, 90, 100, 90, 0, -20][i], y: 60 * i, p: 0.5 }))],
])('points are the same as text, packed and as numbers (%j)', (list) => {
  const points = readPoints(list);
  expect(pointsText(points)).toBe(JSON.stringify(list));
  expect(JSON.stringify(listPoints(points))).toBe(JSON.stringify(list));
  const packed = new PackedPoints(packPoints(points));
  expect(packed.points).toEqual(points);
  expect(packed.box).toEqual(pointsBox(points));
  expect(packed.stray).toBeCloseTo(strayOf(points), 2);
});

test('points beyond all bounds end somewhere', () => {
  const points = new Float64Array([1e300, -Infinity, Number.NaN, 1, 1, 1]);
  expect(new PackedPoints(packPoints(points)).points).toHaveLength(6);
  // Minus infinity becomes null and the missing pressure 0, on both sides alike.
  expect(pointsText(points)).toBe(JSON.stringify(listPoints(points)));
});
