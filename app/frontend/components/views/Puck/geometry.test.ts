/*
 * Checks the puck's arithmetic without an engine or a screen: angles and taps to parts of the
 * rings, pack names to family sectors, window sizes to corners and dock offsets. Several samples
 * sit just on either side of a border, so a changed constant or comparison shows. The placement
 * cases use scale 1, where a unit is one dp.
 */
import { expect, test } from 'vitest';
import type { BrushRow } from '#/lib/brushCatalog';
import { familyAt, familyNames, familySectors } from './families';
import { isCenterTap, isUpper, toolIndexAt, valueZoneAt } from './geometry';
import { dockBottom, handlerPlace, nearestCorner, puckCenter } from './placement';

const insets = { top: 30, bottom: 20, left: 0, right: 0 };

test('where one part of the puck ends and the next begins', () => {
  expect([247.4, 247.5, 292.4, 292.5, 0].map(toolIndexAt)).toEqual([7, 0, 0, 1, 2]);
  expect([179.9, 180, 269.9, 270].map(valueZoneAt)).toEqual(['readouts', 'draw', 'draw', 'tools']);
  expect([22, 22.1].map((r) => isCenterTap({ x: (133 + r) * 2, y: 266 }, 2))).toEqual([true, false]);
  // The tools at the right edge and at the left one: the former reads downwards, the latter upwards.
  expect([360, 540].map(isUpper)).toEqual([true, false]);
});

test('families share the ring by the length of their names', () => {
  const packs = ['Basics', 'Tools', 'Airbrushes', 'Basics', 'My demo pack', 'Pens'];
  const names = familyNames(packs.map((packName) => ({ packName }) as BrushRow));
  // Each name weighs at least as much as "Airbrushes", 10 letters plus 5. Three weights of 15 give
  // 120 degrees each, with Basics centred on 270.
  const sectors = familySectors(names);
  expect(sectors.map(({ name, start, end }) => [name, start, end])).toEqual([
    ['Basics', 210, 330],
    ['Airbrushes', 330, 450],
    ['Pens', 450, 570],
  ]);
  // Sectors run past 360, so an angle counts by its turn from the start: 91 lies 1 degree into
  // Pens, which starts at 450.
  expect([209, 211, 0, 91].map((angle) => familyAt(sectors, angle))).toEqual([2, 0, 1, 2]);
});

test('a dropped puck takes the nearest corner that its window offers', () => {
  const phone = { width: 800, height: 390, insets };
  const tablet = { width: 800, height: 1000, insets };
  const drop = (x: number, y: number) => handlerPlace({ x, y }, 1);
  expect(nearestCorner(drop(790, 5), phone, 1)).toBe('br');
  expect(nearestCorner(drop(790, 5), tablet, 1)).toBe('tr');
  // As near to both: the resting places are 56 and 974 from the top.
  expect(nearestCorner(drop(0, 515), tablet, 1)).toBe('tl');
  expect(puckCenter('br', phone, 1, true)).toEqual({ x: 729, y: 319 });
});

test.each([
  ['br', 1280, 24 + 285],
  ['bl', 1280, undefined],
  ['bl', 600, 24 + 285],
  ['tr', 1280, undefined],
] as const)('the brush dock clears a puck in %s of a window %i wide', (corner, width, bottom) => {
  expect(dockBottom(corner, { width, height: 900, insets }, 1)).toBe(bottom);
});
