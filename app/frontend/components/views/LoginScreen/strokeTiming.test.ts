/*
 * Checks that the curve keeps its points, that a hand's pace eases at both ends, and that band
 * frames can be morphed point by point. The gestures are small enough to work out the expected
 * numbers by hand.
 */
import { expect, test } from 'vitest';
import { bandFrames, spline, timedSamples } from './strokeTiming';

/**
 * Drops the leading M and closing Z, then splits at L into number pairs.
 */
const pointsOf = (path: string) =>
  path
    .slice(1, -1)
    .split('L')
    .map((point) => point.split(' ').map(Number));

test('the curve passes through every point, a repeated one too', () => {
  const points = [
    [0, 0],
    [10, 5],
    [10, 5],
    [30, -5],
  ];
  const samples = spline(points, 6);
  // Three segments of 6 steps and the first point make 19, so point i is sample i * 6.
  expect(samples).toHaveLength(19);
  points.forEach((point, i) => {
    expect(samples[i * 6][0]).toBeCloseTo(point[0]);
    expect(samples[i * 6][1]).toBeCloseTo(point[1]);
  });
  // Times are running sums, so one NaN would spread to every later sample.
  expect(timedSamples(points, 100).every(({ t }) => Number.isFinite(t))).toBe(true);
});

test('a straight gesture runs at its speed and starts and ends slowly', () => {
  const timed = timedSamples(
    Array.from({ length: 11 }, (_, i) => [i * 100, 0]),
    500,
  );
  // Reads sample i + 1, so x must lie before the gesture's end.
  const speedNear = (x: number) => {
    const i = timed.findIndex((sample) => sample.x >= x);
    return (timed[i + 1].x - timed[i].x) / (timed[i + 1].t - timed[i].t);
  };
  expect(speedNear(500)).toBeCloseTo(500);
  expect(speedNear(0)).toBeLessThan(250);
  expect(speedNear(980)).toBeLessThan(250);
});

test('every frame of a band has the same form; the last reaches the end of the gesture', () => {
  const { frames, dur } = bandFrames(
    [
      [0, 0],
      [50, 10],
      [100, 0],
    ],
    10000,
    20,
  );
  // Some 100 units at 10000 per second take far less than the minimum of 0.2 seconds.
  expect(dur).toBe(0.2);
  expect(frames).toHaveLength(24);
  const shapes = frames.map(pointsOf);
  // 2 * 24 body points and 2 * 6 cap points make 60.
  expect(new Set(shapes.map(({ length }) => length))).toEqual(new Set([60]));
  const right = (frame: number[][]) => Math.max(...frame.map(([x]) => x));
  expect(right(shapes[0])).toBeLessThan(0.1);
  expect(right(shapes[23])).toBeCloseTo(110, 0);
  // No part of the band lies further from the gesture than the brush reaches.
  expect(Math.min(...shapes[23].map(([x]) => x))).toBeGreaterThanOrEqual(-10);
});
