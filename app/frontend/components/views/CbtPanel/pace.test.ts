/*
 * Checks how moves and answers become a time line: where breaks fall, that the segments reach the
 * right edge, and which answer times count. The layouts share a chart 356 wide, whose plot ends at
 * 350.
 */
import { expect, test } from 'vitest';
import type { CbtMove, CbtResult } from '#/lib/cbt/records';
import { answerPoints, layOutPace } from './pace';

/**
 * With a total of 3600 the gap is 3% of it, 108 seconds, which is why the next test sets marks 108
 * and then 109 apart.
 */
const lay = (moves: CbtMove[], taken: number, total = 3600, n = 10) =>
  layOutPace(moves, [], { total, taken, n, width: 356 });
const shapeOf = ({ segments }: ReturnType<typeof lay>) =>
  segments.map(({ kind, start, end }) => `${kind} ${start}–${end}`);

test('only a stretch longer than the gap becomes a break', () => {
  const near = lay(
    [
      [0, 0],
      [1, 100],
      [2, 208],
    ],
    210,
  );
  expect(shapeOf(near)).toEqual(['active 0–210']);
  const far = lay(
    [
      [0, 0],
      [1, 100],
      [2, 209],
    ],
    215,
  );
  expect(shapeOf(far)).toEqual(['active 0–100', 'idle 100–209', 'active 209–215']);
  // A break is 28 wide however long it lasts; here it stands for 109 seconds.
  expect(far.segments[1]!.width).toBe(28);
  expect(far.labels.map(({ text }) => text)).toEqual(['0:00', '3:29', '3:35']);
  expect(shapeOf(lay([], 900))).toEqual(['idle 0–900']);
});

test('the chart fills its width, however many marks it has', () => {
  for (const count of [1, 8, 400]) {
    const moves = Array.from({ length: count }, (_, at): CbtMove => [at % 10, at * (at % 7 ? 3 : 130)]);
    const { segments, xOf, end, labels } = lay(moves, 60_000);
    const last = segments.at(-1)!;
    expect(last.x + last.width).toBeCloseTo(350);
    expect(xOf(end)).toBeCloseTo(350);
    for (const [at, label] of labels.entries()) if (at) expect(label.x - labels[at - 1]!.x).toBeGreaterThan(34);
  }
  // A lone question sits halfway between 8 and 114.
  expect(lay([[0, 0]], 10, 60, 1).yOf(0)).toBe(61);
});

test('answers stand where they were given, each once', () => {
  const at = (second: number) => new Date(Date.parse('2027-01-01T10:00:00Z') + second * 1000).toISOString();
  const corrections = [
    { index: 0, firstAnsweredAt: at(20), answeredAt: at(20) },
    { index: 1, firstAnsweredAt: at(5), answeredAt: at(60) },
    { index: 2, firstAnsweredAt: null, answeredAt: null },
  ];
  const result = { startTime: at(0), corrections } as unknown as CbtResult;
  // Question 0 has equal first and last times and gives one point, question 1 gives two, and the
  // unanswered one none.
  expect(answerPoints(result)).toEqual([
    [1, 5],
    [0, 20],
    [1, 60],
  ]);
  expect(answerPoints({ ...result, startTime: '?' })).toEqual([]);
});
