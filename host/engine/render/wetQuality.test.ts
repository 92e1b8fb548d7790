/*
 * Feeds the tracker made-up frame times, stroke by stroke, and compares the share given while a
 * stroke runs with the one after `learn`.
 */
import { expect, test } from 'vitest';
import { newToolSettings } from '../tools/settings';
import { createWetQuality } from './wetQuality';

test('a brush that is too slow for the frame rate is painted coarser from its next stroke on, until it is quick', () => {
  const tools = newToolSettings();
  tools.rates.target = 100;
  const quality = createWetQuality(tools);
  const stroke = (brush: string, ...frames: number[]) => {
    for (const ms of frames) quality.note(ms);
    const during = quality.of(brush);
    quality.learn(brush);
    return [during, quality.of(brush)];
  };
  // At 100 frames a second the mean of 12 ms is 1.2 frames, hence one step coarser.
  expect(stroke('oil', 15, 9)).toEqual([1, 0.75]);
  expect(stroke('oil', 14)).toEqual([0.75, 0.5]);
  expect(quality.of('pen')).toBe(1);
  expect(stroke('oil', 6)).toEqual([0.5, 0.5]);
  // 0.1 of a frame is below 0.2.
  expect(stroke('oil', 1)).toEqual([0.5, 0.75]);
  tools.wetScale = 0.25;
  expect(quality.of('oil')).toBe(0.25);
  Object.assign(tools, { wetScale: 1, adaptsWet: false });
  expect(quality.of('oil')).toBe(1);
});
