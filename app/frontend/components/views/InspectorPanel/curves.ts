/** How a brush answers to the pen: 25 samples from 0 to 2 for each curve, 1 = no effect. */
import type { BrushConfig } from './brushConfig';

export const SAMPLES = 25;
export const IDENTITY: readonly number[] = Array(SAMPLES).fill(1);

export const ATTRIBUTES = [
  { value: 'size', label: 'Size' },
  { value: 'opacity', label: 'Opacity' },
  { value: 'spacing', label: 'Spacing' },
] as const;
/**
 * These labels are parts of field names as well as shown text: curveOf joins 'size' and 'Pressure'
 * to sizePressure. A reworded or translated label would lead to a field that does not exist, and
 * the cast there hides it from the type checker.
 */
export const AXES = [
  { value: 'pressure', label: 'Pressure' },
  { value: 'speed', label: 'Speed' },
  { value: 'tilt', label: 'Tilt' },
] as const;

export type Attribute = (typeof ATTRIBUTES)[number]['value'];
export type Axis = (typeof AXES)[number]['value'];
type CurveField = `${Attribute}${Capitalize<Axis>}` & keyof BrushConfig;

/**
 * The assertion holds because the types of the values are taken from these same lists.
 */
const labelOf = <V extends string>(list: readonly { value: V; label: string }[], value: V) =>
  list.find((entry) => entry.value === value)!.label;

export function curveOf(attribute: Attribute, axis: Axis) {
  const axisLabel = labelOf(AXES, axis);
  return { field: `${attribute}${axisLabel}` as CurveField, title: `${labelOf(ATTRIBUTES, attribute)} ← ${axisLabel}` };
}

/** A curve that changes nothing is none. */
export const hasSamples = (curve: unknown): curve is readonly number[] =>
  Array.isArray(curve) && curve.some((sample) => sample !== 1);

const [LEFT, RIGHT, TOP, BOTTOM] = [22, 4, 8, 8];

/** Where the graph draws what. Lengths in dp. */
export function graphGeometry(width: number, height: number) {
  // At a width of 296 the margins leave 270 dp, so each of the 25 cells is 10.8 wide.
  const cell = (width - LEFT - RIGHT) / SAMPLES;
  const gap = Math.max(1, cell / 4);
  // The scale runs downwards: 2 lies at the top margin and 0 at the bottom one. At a height of
  // 120, 1 lies at 8 + 0.5 * 104 = 60.
  const yOf = (value: number) => TOP + ((2 - value) / 2) * (height - TOP - BOTTOM);
  const zero = yOf(0);
  return {
    left: LEFT,
    right: width - RIGHT,
    yOf,
    bar(index: number, value: number) {
      // Values outside 0 to 2 are cut to that range, and a bar is at least 1 dp high so that a
      // zero can still be seen.
      const rise = Math.max(1, zero - yOf(Math.min(2, Math.max(0, value))));
      return { x: LEFT + index * cell + gap / 2, y: zero - rise, width: Math.max(2, cell - gap), height: rise };
    },
    /** The sample under a touch; none beside the plot. */
    sampleAt(x: number): number | undefined {
      const index = Math.floor((x - LEFT) / cell);
      return index >= 0 && index < SAMPLES ? index : undefined;
    },
  };
}
