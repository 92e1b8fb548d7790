/*
 * Checks the inspector's pure helpers on plain arguments, with no engine and no rendering: default
 * colours, texture addresses, graph geometry and the naming of curves.
 */
import { expect, test } from 'vitest';
import { defaultColorOf, resolveTexUri } from './brushConfig';
import { curveOf, graphGeometry } from './curves';

// Both scales must give the same text: 0.5 becomes 127.5, which has to round to 128 for the 80 in
// the middle. A missing channel gives null, not a partial colour.
test.each([
  [[1, 0.5, 0], '#ff8000'],
  [{ r: 255, g: 128, b: 0 }, '#ff8000'],
  [{ r: 255, g: 128 }, null],
  [undefined, null],
])('the default colour %j is %s', (defaultColor, hex) => {
  expect(defaultColorOf({ defaultColor })).toBe(hex);
});

test.each([
  ['pack/grain.png', '/brushes', 'file:///brushes/pack/grain.png'],
  ['/own/grain.png', '/brushes', 'file:///own/grain.png'],
  ['content://media/7', '/brushes', 'content://media/7'],
  ['grain.png', '', 'file://grain.png'],
  ['', '/brushes', ''],
])('the texture %j of %j lies at %j', (path, base, uri) => {
  expect(resolveTexUri(path, base)).toBe(uri);
});

test('bars stand on the zero line and stay in the plot, and a touch finds the one it hits', () => {
  // A cell is 10.8 wide and its gap a quarter of that, 2.7. So the first bar starts at 22 + 1.35
  // and is 8.1 wide.
  const { bar, sampleAt } = graphGeometry(296, 120);
  expect(bar(0, 1)).toEqual({ x: expect.closeTo(23.35), y: 60, width: expect.closeTo(8.1), height: 52 });
  expect([bar(3, 2.5), bar(3, 0)]).toMatchObject([
    { y: 8, height: 104 },
    { y: 111, height: 1 },
  ]);
  expect([10, 22, 48, 291.9, 293].map(sampleAt)).toEqual([undefined, 0, 2, 24, undefined]);
  expect(curveOf('opacity', 'tilt')).toEqual({ field: 'opacityTilt', title: 'Opacity ← Tilt' });
});
