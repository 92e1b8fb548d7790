/** How many CSS pixels make a centimetre on a screen of known size. 0 = unknown, in every place. */
import { Dimensions, PixelRatio } from 'react-native';

export const CM_PER_INCH = 2.54;

export interface DetectedDevice {
  /** Whole device pixels. */
  nativeWidth: number;
  nativeHeight: number;
  /** Device pixels per CSS pixel. */
  dpr: number;
}

const areSizes = (...values: number[]) => values.every((value) => Number.isFinite(value) && value > 0);

/** The diagonal of a screen of these sides, as a multiple of its width. */
const diagonalPerWidth = (width: number, height: number) => Math.hypot(1, height / width);

function readScreen() {
  const { width = 0, height = 0 } = Dimensions.get('screen') ?? {};
  return { width, height, dpr: PixelRatio.get() || 1 };
}

export function widthCmFromDiagonal(nativeWidth: number, nativeHeight: number, diagonalInches: number): number {
  if (!areSizes(nativeWidth, nativeHeight, diagonalInches)) return 0;
  return (diagonalInches / diagonalPerWidth(nativeWidth, nativeHeight)) * CM_PER_INCH;
}

export function cssPxPerCmFromWidth(cssWidth: number, widthCm: number): number {
  return areSizes(cssWidth, widthCm) ? cssWidth / widthCm : 0;
}

export function calibrationFromDiagonal(diagonalInches: number): number {
  const { width, height, dpr } = readScreen();
  return cssPxPerCmFromWidth(width, widthCmFromDiagonal(width * dpr, height * dpr, diagonalInches));
}

export function diagonalFromCalibration(
  cssPxPerCm: number,
  cssWidth: number,
  nativeWidth: number,
  nativeHeight: number,
): number {
  if (!(cssPxPerCm > 0.1) || !areSizes(cssPxPerCm, cssWidth, nativeWidth, nativeHeight)) return 0;
  return (cssWidth / cssPxPerCm / CM_PER_INCH) * diagonalPerWidth(nativeWidth, nativeHeight);
}

export async function detectDevice(): Promise<DetectedDevice> {
  const { width, height, dpr } = readScreen();
  return { nativeWidth: Math.round(width * dpr), nativeHeight: Math.round(height * dpr), dpr };
}
