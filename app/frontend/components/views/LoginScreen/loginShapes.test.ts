/*
 * Checks the drifting shapes from path text up to box sizes: that the stages can turn into one
 * another, that the curve of forms keeps its timetable, and that the drift ends where it began.
 */
import { expect, test } from 'vitest';
import { buildShapes, driftTrack, morphCurve, stagePath } from './loginShapes';

const numbersOf = (path: string) => path.match(/-?[\d.]+/g)!.map(Number);
const commandsOf = (path: string) => path.replace(/[-\d. ]+/g, '');

test('the shapes fill a window of any form', () => {
  expect(buildShapes(915).map(({ S }) => S)).toEqual([114, 76, 160, 95, 207]);
  expect(buildShapes(1280).map(({ S }) => S)).toEqual([154, 102, 218, 128, 283]);
});

test('all stages have one form; corners are round and the last is a circle', () => {
  const stages = [3, 4, 5, 6, 60].map((sides) => stagePath(sides, 110));
  expect(new Set(stages.map(commandsOf))).toEqual(new Set([`M${'C'.repeat(60)}Z`]));
  const top = (path: string) => -numbersOf(path)[1];
  // A triangle of radius 110 has corners of 25 about points 60 away from the middle.
  expect(top(stages[0])).toBeCloseTo(85);
  // "M" brings two numbers and a "C" six, so the pair at i * 6 is an end point; the control points
  // are skipped.
  const circle = numbersOf(stages[4]);
  for (let i = 0; i < 61; i++) expect(Math.hypot(circle[i * 6], circle[i * 6 + 1])).toBeCloseTo(110, 1);
});

test('a cycle of forms starts and ends at the triangle and rests at the circle', () => {
  const shape = { flow: 1000, dwell: 400 };
  const { curve, cycleMs } = morphCurve(shape, 0);
  // Eight changes and eight rests, but the rests at triangle and circle last half as long again: 6
  // × 400 + 2 × 600 = 9 × 400.
  expect(cycleMs).toBe(8 * 1000 + 9 * 400);
  const at = (ms: number) => curve[Math.round((ms / cycleMs) * 1199)];
  expect([0, 1200, 2600, 5400, 11500].map(at)).toEqual([0, 1, 2, 4, 0]);
  // Another shape is as far, a little later.
  const late = morphCurve(shape, 700).curve;
  expect(late[Math.round(((1500 + 700) / cycleMs) * 1199)]).toBeCloseTo(at(1500), 1);
});

test('the way of a shape is closed', () => {
  const { x, y } = driftTrack([
    [700, 150],
    [900, 420],
    [640, 700],
    [300, 560],
    [480, 120],
  ]);
  // Five stretches of 16 samples and the first point once more; sample 16 is therefore the second
  // point.
  expect([x.length, y.length]).toEqual([81, 81]);
  expect([x[80], y[80], x[16], y[16]]).toEqual([700, 150, 900, 420]);
});
