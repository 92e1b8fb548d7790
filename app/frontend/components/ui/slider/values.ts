/** The rules between places on a track, from 0 to 1, and the values they stand for. */
import { clamp } from '#/native-package/clamp';

export interface SliderRange {
  min: number;
  max: number;
  /** Counted from 0, not from `min`. 0: every value is allowed. */
  step: number;
}

const spanOf = ({ min, max }: SliderRange) => Math.max(max - min, 0.0001);
/** Free of the noise of binary fractions: what is chosen is stored and compared. */
const snap = (value: number, step: number) =>
  step > 0 ? Number((Math.round(value / step) * step).toPrecision(12)) : value;

/** Neither on a step nor clamped. */
export const rawValueAt = (fraction: number, range: SliderRange) => range.min + fraction * spanOf(range);

export const valueAt = (fraction: number, range: SliderRange) =>
  clamp(snap(rawValueAt(fraction, range), range.step), range.min, range.max);

export const fractionOf = (value: number, range: SliderRange) =>
  (clamp(value, range.min, range.max) - range.min) / spanOf(range);

/** So many steps on, each at least a hundredth of the way. */
export function stepFrom(value: number, steps: number, range: SliderRange): number {
  const size = Math.max(range.step, spanOf(range) / 100);
  return clamp(snap(value + steps * size, range.step), range.min, range.max);
}

/** Of two thumbs on one place a touch above takes the upper, any other the lower. */
export function nearestThumb(values: readonly number[], touched: number): number {
  return values.reduce((best, value, at) => {
    const nearer = Math.abs(touched - value) - Math.abs(touched - values[best]);
    return nearer < 0 || (nearer === 0 && touched > value) ? at : best;
  }, 0);
}

/** The values with one thumb moved towards a place, as far as its neighbours let it. */
export function moveThumb(
  values: readonly number[],
  thumb: number,
  fraction: number,
  range: SliderRange,
  minStepsBetween: number,
): number[] {
  const { min, max, step } = range;
  const gap = minStepsBetween * Math.max(step, 0);
  const low = thumb === 0 ? min : clamp(values[thumb - 1] + gap, min, max);
  const high = thumb === values.length - 1 ? max : clamp(values[thumb + 1] - gap, min, max);
  const value = snap(rawValueAt(fraction, range), step);
  const moved = value < low ? low : Math.min(value, high);
  return values.map((other, at) => (at === thumb ? moved : other));
}

/** Digits that the bubble shows after the point. */
export const decimalsOf = (step: number) => (step >= 1 ? 0 : 2);

export const formatValue = (value: number, step: number) => String(Number(value.toFixed(decimalsOf(step))));
