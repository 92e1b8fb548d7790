/*
 * Checks `isBarVertical` with a table of window widths, pill sizes and keyboard lifts.
 */
import { expect, test } from 'vitest';
import { isBarVertical } from './barLayout';

const short = { w: 114, h: 40 };
/**
 * The third case passes this pill turned, 40 by 260: the answer must not flip with the way it was
 * last measured.
 */
const long = { w: 260, h: 40 };

test.each([
  ['a short pill fits beside the puck', 360, short, 0, false],
  ['a long one stands upright', 360, long, 0, true],
  ['and stays so once it does', 360, { w: 40, h: 260 }, 0, true],
  ['lifted above the puck it has the whole width', 360, long, 260, false],
  ['wide windows have room for all', 800, long, 0, false],
  ['a short one makes way for the room beside it', 360, short, 0, true, true],
  ['the badge alone always lies', 320, undefined, 0, false],
])('%s', (_, width, pill, lift, vertical, besideRoom = false) => {
  expect(isBarVertical({ window: { width, height: 640 }, pill, lift, besideRoom })).toBe(vertical);
});
