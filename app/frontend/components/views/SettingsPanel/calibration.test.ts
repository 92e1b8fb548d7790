/*
 * Checks both directions of the screen calibration on one phone-sized screen, and the 0 that
 * stands for unknown.
 */
import { expect, test } from 'vitest';
import {
  calibrationFromDiagonal,
  cssPxPerCmFromWidth,
  diagonalFromCalibration,
  widthCmFromDiagonal,
} from './calibration';

test('a diagonal gives the pixels in a centimetre, and they give the diagonal again', () => {
  // The diagonal is about 2.437 widths, so 6.5 inches give 2.667 inches of width, or 6.775 cm.
  const width = widthCmFromDiagonal(1080, 2400, 6.5);
  expect(width).toBeCloseTo(6.775, 3);
  const cssPxPerCm = cssPxPerCmFromWidth(1080 / 2.625, width);
  expect(cssPxPerCm).toBeCloseTo(60.73, 2);
  expect(diagonalFromCalibration(cssPxPerCm, 1080 / 2.625, 1080, 2400)).toBeCloseTo(6.5);
});

test('what is not known gives 0', () => {
  expect(widthCmFromDiagonal(0, 2400, 6.5)).toBe(0);
  expect(cssPxPerCmFromWidth(400, Number.NaN)).toBe(0);
  // The limit itself is excluded: 0.1 is not above 0.1.
  expect(diagonalFromCalibration(0.1, 400, 1080, 2400)).toBe(0);
  expect(calibrationFromDiagonal(0)).toBe(0);
});
