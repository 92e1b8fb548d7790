/*
 * Checks `segmentMetrics` by pixel ratio: at 1.5 the block has 60 pixels, 51 would sit unevenly,
 * so the button gets 50.
 */
import { expect, test } from 'vitest';
import { segmentMetrics } from './chromeMetrics';

test.each([
  [1, 34, 2],
  [1.5, 50, 2.333],
  [2.25, 76, 2.111],
  [2.625, 89, 2.048],
  [2.75, 94, 1.909],
  [3.5, 118, 2.143],
])('at ratio %d a button is %i pixels wide and centred', (ratio, pixels, pad) => {
  const { button, ...segment } = segmentMetrics(ratio);
  expect(button * ratio).toBeCloseTo(pixels);
  expect(segment.pad).toBeCloseTo(pad, 3);
});
