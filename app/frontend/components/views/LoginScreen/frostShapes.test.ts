/*
 * Checks the card's outline as exact path text and the glow's frames as numbers. The radii 99 and
 * -3 show the limits: half the shorter side, 5, and zero.
 */
import { expect, test } from 'vitest';
import { glowFrames, outlineLength, rrPath } from './frostShapes';

test.each([
  [
    200,
    100,
    8.5,
    'M68.5 60H251.5A8.5 8.5 0 0 1 260 68.5V151.5A8.5 8.5 0 0 1 251.5 160H68.5A8.5 8.5 0 0 1 60 151.5V68.5A8.5 8.5 0 0 1 68.5 60Z',
  ],
  [20, 10, 99, 'M65 60H75A5 5 0 0 1 80 65V65A5 5 0 0 1 75 70H65A5 5 0 0 1 60 65V65A5 5 0 0 1 65 60Z'],
  [20, 10, -3, 'M60 60H80A0 0 0 0 1 80 60V70A0 0 0 0 1 80 70H60A0 0 0 0 1 60 70V60A0 0 0 0 1 60 60Z'],
])('a card of %i × %i with radius %f', (width, height, radius, path) => {
  expect(rrPath(width, height, radius)).toBe(path);
});

test('the glow runs along four fifths of the outline, and is dark before it jumps back', () => {
  const length = outlineLength(200, 100, 8);
  expect(length).toBeCloseTo(582.3, 1);
  const { offset, opacity } = glowFrames(length, 1);
  expect(offset.at(-1)).toBeCloseTo(-0.8 * length);
  expect(opacity.slice(0, 6)).toEqual([0, 0.062, 0.247, 0.556, 0.988, 1]);
  // Frame k lies at k / 23 of the loop. Frame 16, at 0.696, still has a trace of light; frame 17,
  // at 0.739, is past the bright part of 0.7.
  expect(opacity.slice(12, 18)).toEqual([1, 0.947, 0.771, 0.472, 0.049, 0]);
  expect(opacity.at(-1)).toBe(0);
});
