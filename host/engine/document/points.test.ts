import { expect, test } from 'vitest';
import { listPoints, parsePoints, readPoints } from './points.ts';

test.each([
  [[]],
  [[{ x: 70, y: -97.5, p: 0.5 }]],
  [
    [
      { x: -0.001, y: 123456.789, p: 1, s: 2.5, al: 0.785, az: -1.5 },
      { x: 0, y: 0, p: 0 },
    ],
  ],
  [[{ x: 1, y: 2, p: 0, az: 3 }]],
  [[{ x: 1e21, y: 2, p: 0.5 }]],
])('points read alike in both ways (%j)', (list) => {
  const text = JSON.stringify(list);
  expect(parsePoints(text)).toEqual(readPoints(list));
  expect(JSON.stringify(listPoints(parsePoints(text)))).toBe(text);
});
