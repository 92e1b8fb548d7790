/*
 * Pins down the arithmetic behind the sliders: which thumb a touch takes, how far it moves, how
 * values snap and print, and how colours blend along an arc.
 */
import { expect, test } from 'vitest';
import { gradientSegments } from './arc';
import { lerpHexStops, readableTextColor } from './colors';
import { formatValue, moveThumb, nearestThumb, valueAt } from './values';

/**
 * A step of 0 turns snapping off.
 */
const percent = { min: 0, max: 100, step: 0 };

// When both thumbs are equally near, the side of the touch decides; exactly on them, the lower one
// stays.
test.each([
  [[20, 80], 60, 1],
  [[20, 80], 30, 0],
  [[50, 50], 55, 1],
  [[50, 50], 45, 0],
  [[50, 50], 50, 0],
])('of thumbs at %j a touch at %d takes number %d', (values, touched, thumb) => {
  expect(nearestThumb(values, touched)).toBe(thumb);
});

test('a thumb stops before its neighbour, at the distance asked for', () => {
  const stepped = { ...percent, step: 5 };
  // 0.7 asks for 70, but two steps of 5 before 40 is 30.
  expect(moveThumb([20, 40], 0, 0.7, stepped, 2)).toEqual([30, 40]);
  expect(moveThumb([20, 40], 1, 0, stepped, 0)).toEqual([20, 20]);
  expect(moveThumb([20, 40], 1, 0.63, stepped, 2)).toEqual([20, 65]);
});

// Steps count from 0: halfway is 7, which snaps to 5, and the far end 12 snaps to 10.
test.each([
  [0, { min: 2, max: 12, step: 5 }, 2],
  [0.5, { min: 2, max: 12, step: 5 }, 5],
  [1, { min: 2, max: 12, step: 5 }, 10],
  [0.25, { min: -1, max: 1, step: 0 }, -0.5],
  [1, { min: 3, max: 3, step: 0 }, 3],
])('the place %d of %j stands for %d', (fraction, range, value) => {
  expect(valueAt(fraction, range)).toBe(value);
});

test('values are written as short as they can be', () => {
  expect([formatValue(0.5, 0.05), formatValue(0.35000000000000003, 0.05), formatValue(7.6, 1)]).toEqual([
    '0.5',
    '0.35',
    '8',
  ]);
});

// Unreadable digits compare as false and so give white.
test('text on a colour is dark or white', () => {
  const texts = ['#ffeb3b', '#3f51b5', 'fff', ' #FFF', 'what'].map(readableTextColor);
  expect(texts).toEqual(['#1a1a2e', '#ffffff', '#1a1a2e', '#1a1a2e', '#ffffff']);
});

test('a gradient runs through its stops, also where they lie inside a piece of the ring', () => {
  const stops = ['#000000', '#ffffff', '#ff0000'];
  expect([-1, 0.25, 0.5, 2].map((t) => lerpHexStops(stops, t))).toEqual([
    'rgb(0, 0, 0)',
    'rgb(128, 128, 128)',
    'rgb(255, 255, 255)',
    'rgb(255, 0, 0)',
  ]);
  const ring = (radius: number) => gradientSegments({ center: radius, radius }, 0, 280, stops);
  // At radius 96 the arc is about 469 dp long, and 469 / 12 gives 39 pieces; the other two meet
  // the limits.
  expect([1, 96, 1000].map((radius) => ring(radius).length)).toEqual([16, 39, 128]);
  const inside = ring(96).flatMap((piece) => piece.stops.slice(1, -1).map(({ color }) => color));
  expect(new Set(inside)).toEqual(new Set(['rgb(255, 255, 255)']));
});
