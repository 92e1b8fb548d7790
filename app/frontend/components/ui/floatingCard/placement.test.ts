/*
 * Checks where a floating card lies and how large it is, using a 400 x 800 window with a margin of
 * 12. The corner cases chain two steps: the small card snaps first, and the big one then grows
 * from that result.
 */
import { expect, test } from 'vitest';
import { boundsOf, type Corner, floatBox, floatSize, placeBig, settleClear, snapToCorner } from './placement';

const area = boundsOf(400, 800, 12);
const small = { w: 136, h: 104 };
const big = { w: 264, h: 200 };
const banner = { x: 12, y: 12, w: 376, h: 40 };

// Half the shorter side, held between 256 and 400, then cut to the room: 200 - 32 = 168. The small
// size of 128 is the floor, even in a window of 120.
test.each([
  [800, 1280, 400],
  [360, 640, 256],
  [200, 300, 168],
  [120, 200, 128],
])('in a window of %d x %d the big frame is %d long', (w, h, box) => {
  expect(floatBox(true, w, h)).toBe(box);
});

test('content without a size counts as 4 : 3', () => {
  expect([floatSize(0, 0, 128), floatSize(9, 16, 256)]).toEqual([
    { w: 128, h: 96 },
    { w: 144, h: 256 },
  ]);
});

// The banner ends at 52, so a card in a top corner starts at 52 + 12 = 64. Growing keeps the outer
// edges in place: 252 + 136 - 264 = 124.
test.each<[at: [number, number], without: Corner[], small: [number, number], big: [number, number]]>([
  [[252, 12], [], [252, 64], [124, 64]],
  [[252, 12], ['tr'], [12, 64], [12, 64]],
  [[150, 400], ['bl'], [252, 684], [124, 588]],
])('from %j, without %j, the card goes to the corner %j and grows to %j', ([x, y], without, corner, grown) => {
  const place = snapToCorner({ x, y }, small, area, [banner], without);
  const wide = placeBig(place, small, big, area, [banner], true);
  expect([place, wide].map((point) => [point.x, point.y])).toEqual([corner, grown]);
});

// Left and right are clamped back onto the obstacle and drop out. Below, at 480 + 12 = 492, is 92
// away; above, at 264, is 136 away.
test('a card dropped on an obstacle takes the nearest way off it, one dropped outside comes back in', () => {
  expect(settleClear({ x: 150, y: 400 }, small, area, [{ x: 100, y: 380, w: 200, h: 100 }])).toEqual({
    x: 150,
    y: 492,
  });
  expect(settleClear({ x: -90, y: 9000 }, small, area, [])).toEqual({ x: 12, y: 684 });
  // Nowhere is clear.
  expect(settleClear({ x: 20, y: 20 }, small, area, [{ x: 0, y: 0, w: 400, h: 800 }])).toEqual({ x: 20, y: 20 });
});
