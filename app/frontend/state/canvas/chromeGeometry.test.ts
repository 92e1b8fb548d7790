/*
 * Checks the puck's size, the corner codes, the published rectangles and the placing of phone
 * rows, with plain numbers and no rendered view.
 */
import { expect, test } from 'vitest';
import { CHROME_INSET, SEG_H } from '#/components/ui/chromeMetrics';
import { getVynValue } from '#/native-package';
import {
  type ChromeRect,
  cornerFromCode,
  placePhoneStackRow,
  publishChromeRect,
  puckDiameterFor,
  puckZoneFor,
  readChromeRect,
} from './chromeGeometry';

// The shorter side decides: 360 gives 204, and 204 × 0.68 = 138.72 rounds to 139.
test.each([
  [360, 640, 204, 139],
  [390, 844, 220, 150],
  [1024, 700, 244, 166],
  [800, 1280, 278, 189],
])('in a window of %s × %s the puck is %s large and keeps %s free', (width, height, diameter, zone) => {
  expect([puckDiameterFor(width, height), puckZoneFor(width, height)]).toEqual([diameter, zone]);
});

test('a corner code beyond the four means bottom left', () => {
  expect([0, 1.2, 2, 3, 7].map(cornerFromCode)).toEqual(['tl', 'tr', 'bl', 'br', 'bl']);
});

test('a rectangle is told once, and an unmeasured block has none', () => {
  // The tick is shared by all blocks, so only its difference is compared.
  const ticks = () => getVynValue('ui:chromeRect:tick');
  const before = ticks();
  publishChromeRect('tools', { x: 10.2, y: 20, w: 99.6, h: 40 });
  // Rounds to the same rectangle as the call before, so the tick stays.
  publishChromeRect('tools', { x: 9.9, y: 20, w: 100.1, h: 40 });
  expect([readChromeRect('tools'), ticks() - before]).toEqual([{ x: 10, y: 20, w: 100, h: 40 }, 1]);
  // A width of 0 empties the slot, which counts as a change too.
  publishChromeRect('tools', { x: 10, y: 20, w: 0, h: 40 });
  expect([readChromeRect('tools'), ticks() - before]).toEqual([null, 2]);
});

test('rows stack from their edge and end before what stands on the right', () => {
  const place = (row: number, atBottom: boolean, rects: ChromeRect[] = []) =>
    placePhoneStackRow({ row, atBottom, window: { width: 400, height: 800 }, insetTop: 30, insetBottom: 0, rects });
  expect(place(0, true).style.bottom).toBe(CHROME_INSET);
  expect(place(1, true).style.bottom).toBe(60);
  expect(place(0, false).style.top).toBe(42);

  // The top of row 0 at the bottom, so the block covers exactly that row's height.
  const y = 800 - CHROME_INSET - SEG_H;
  const beside = { x: 300, y, w: 100, h: SEG_H };
  // The row ends one gap before the block: 400 − 300 + 8 = 108, which leaves 400 − 12 − 108 = 280.
  expect(place(0, true, [beside])).toMatchObject({ rightInset: 108, width: 280 });
  // Another row's height, or the left half.
  expect(place(1, true, [beside]).rightInset).toBe(CHROME_INSET);
  // Its centre at 50 lies left of the middle at 200, so it does not shorten the row.
  expect(place(0, true, [{ ...beside, x: 0 }]).rightInset).toBe(CHROME_INSET);
});
