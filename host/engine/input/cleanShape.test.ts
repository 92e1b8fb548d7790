/*
 * Feeds cleanShape made-up strokes and checks how far its answer strays from the ideal figure.
 * drawn samples a path, a function of t from 0 to 1, and adds a wobble that is the same on every
 * run; along builds such a path from corners; strays reduces an answer to its largest error.
 */
import { expect, test } from 'vitest';
import { POINT_SIZE } from '../model.ts';
import { cleanShape } from './cleanShape.ts';

/** A hand that trembles by 2 units. */
function drawn(path: (t: number) => [number, number], count = 120) {
  const points = new Float64Array(count * POINT_SIZE);
  for (let i = 0; i < count; i++) {
    const [x, y] = path(i / (count - 1));
    points.set([x + 2 * Math.sin(i * 1.7), y + 2 * Math.cos(i * 2.3), 0.5], i * POINT_SIZE);
  }
  return points;
}

function along(...corners: [number, number][]) {
  return (t: number): [number, number] => {
    // At t = 1 the place would be the last corner, which has no side after it. Stopping 0.0001
    // short keeps the index on the last side.
    const at = Math.min(t * (corners.length - 1), corners.length - 1.0001);
    const [a, b] = [corners[Math.floor(at)], corners[Math.floor(at) + 1]];
    return [a[0] + (b[0] - a[0]) * (at % 1), a[1] + (b[1] - a[1]) * (at % 1)];
  };
}

/** How far the result strays from a rule that every point should meet. */
function strays(points: Float64Array | null, beside: (x: number, y: number) => number) {
  let most = 0;
  // A null answer throws here, so an unrecognised shape cannot pass with an error of 0.
  for (let i = 0; i < points!.length; i += POINT_SIZE) most = Math.max(most, beside(points![i], points![i + 1]));
  return most;
}

test('a held stroke becomes the shape it means', () => {
  const line = cleanShape(drawn(along([0, 0], [200, 0])));
  expect(strays(line, (_x, y) => Math.abs(y))).toBeLessThan(3);

  const circle = cleanShape(drawn((t) => [100 * Math.cos(t * 6.2), 100 * Math.sin(t * 6.2)]));
  expect(strays(circle, (x, y) => Math.abs(Math.hypot(x, y) - 100))).toBeLessThan(5);

  const box = cleanShape(drawn(along([0, 0], [200, 5], [202, 100], [0, 98], [1, 2])));
  expect(
    strays(box, (x, y) => Math.min(Math.abs(x), Math.abs(x - 201), Math.abs(y - 1), Math.abs(y - 99))),
  ).toBeLessThan(5);

  const triangle = cleanShape(drawn(along([0, 0], [200, 0], [100, 150], [0, 0])));
  expect(strays(triangle, (_x, y) => -y)).toBeLessThan(5);
  expect(triangle!.length / POINT_SIZE).toBeLessThan(80);
});

test('handwriting stays as it was written', () => {
  // Over six waves have more bends than a figure may keep, and they fit no ellipse.
  expect(cleanShape(drawn((t) => [200 * t, 40 * Math.sin(t * 40)], 300))).toBeNull();
});
