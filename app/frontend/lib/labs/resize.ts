/**
 * Apparatus is not stretched like a picture: a new box becomes new values of its size sliders. These are the rules that
 * say which sliders those are, how far they reach, and which values give a box best.
 */
import type { LabResizeCaps } from '#/native-package';
import { RESIZE_MODE } from '#/native-package/engineCodes';
import type { Appearance, AppearanceSpec } from '../../../../apparatus';
import type { LabItem } from './registry';
import { drawApparatus, type LabsRuntime } from './runtime';

export interface LabSizeKey {
  key: string;
  value: number;
  min: number;
  max: number;
  step: number;
  axis: 'both' | 'x' | 'y';
  /** Units of the drawing for one of the slider. */
  dw: number;
  dh: number;
}

type SliderSpec = Extract<AppearanceSpec, { spec: 'slider' }>;
type Slope = Pick<LabSizeKey, 'dw' | 'dh'> & { axis: LabSizeKey['axis'] | 'none' };

const SIZE_NAME = /^(size|scale|width|height|diameter|length|radius)$/i;
/** Over its whole range a slider changes the box at least so much, relative to it. */
const LEAST_CHANGE = 0.05;
const NONE: Slope = { dw: 0, dh: 0, axis: 'none' };

/** By type, slider and the rest of the appearance: a slope doesn't depend on the other sizes. */
const slopes = new Map<string, Slope>();

const stepOf = ({ step }: SliderSpec) => (step > 0 ? step : 1);
const snapped = (value: number, step: number) => Number((Math.round(value / step) * step).toFixed(6));
const within = (value: number, { min, max }: { min: number; max: number }) => Math.min(max, Math.max(min, value));

function sizeSpecs({ props, appearance }: LabItem): SliderSpec[] {
  return (props.appearanceSpecs ?? []).filter(
    (spec): spec is SliderSpec =>
      spec.spec === 'slider' &&
      SIZE_NAME.test(spec.key) &&
      spec.max > spec.min &&
      typeof appearance[spec.key] === 'number' &&
      spec.visible?.(appearance) !== false,
  );
}

function axisOf({ dw, dh }: { dw: number; dh: number }, range: number, size: { w: number; h: number }): Slope['axis'] {
  const across = (Math.abs(dw) * range) / size.w;
  const down = (Math.abs(dh) * range) / size.h;
  const most = Math.max(across, down);
  if (!(most >= LEAST_CHANGE)) return 'none';
  if (Math.min(across, down) / most >= 0.5) return 'both';
  return across > down ? 'x' : 'y';
}

function measure(renderer: LabsRuntime, type: string, appearance: Appearance, spec: SliderSpec): Slope {
  const { key, min, max } = spec;
  const value = appearance[key] as number;
  const way = Math.max(stepOf(spec), (max - min) / 4);
  const probe = value + way <= max ? value + way : Math.max(min, value - way);
  if (Math.abs(probe - value) <= 1e-9) return NONE;
  const here = drawApparatus(renderer, type, appearance);
  const there = drawApparatus(renderer, type, { ...appearance, [key]: probe });
  if (!here || !there) return NONE;
  const slope = { dw: (there.w - here.w) / (probe - value), dh: (there.h - here.h) / (probe - value) };
  const axis = axisOf(slope, max - min, here);
  return { ...slope, axis };
}

function slopeOf(renderer: LabsRuntime, { type, appearance }: LabItem, spec: SliderSpec): Slope {
  const others = Object.entries(appearance).filter(([key]) => !SIZE_NAME.test(key));
  const name = `${type}|${spec.key}|${JSON.stringify(others)}`;
  const slope = slopes.get(name) ?? measure(renderer, type, appearance, spec);
  slopes.set(name, slope);
  return slope;
}

export function labSizeKeys(renderer: LabsRuntime, entry: LabItem): LabSizeKey[] {
  return sizeSpecs(entry).flatMap((spec) => {
    const { axis, dw, dh } = slopeOf(renderer, entry, spec);
    const { key, min, max } = spec;
    const value = entry.appearance[key] as number;
    return axis === 'none' ? [] : [{ key, value, min, max, step: stepOf(spec), axis, dw, dh }];
  });
}

function modeOf(keys: readonly LabSizeKey[], hasFreeEnds: boolean): LabResizeCaps['mode'] {
  const has = (axis: LabSizeKey['axis']) => keys.some((key) => key.axis === axis);
  if (has('both')) return RESIZE_MODE.BothAlike;
  if (has('x')) return has('y') ? RESIZE_MODE.Each : RESIZE_MODE.WidthOnly;
  if (has('y')) return RESIZE_MODE.HeightOnly;
  return hasFreeEnds ? RESIZE_MODE.Each : RESIZE_MODE.Free;
}

/** The least and the greatest length that the sliders give, `unit` world pixels a unit; 0 = no bound. */
function boundsOf(keys: readonly LabSizeKey[], side: 'dw' | 'dh', now: number, unit: number): [number, number] {
  if (keys.length === 0) return [0, 0];
  const ends = keys.map((key) => [key[side] * (key.min - key.value), key[side] * (key.max - key.value)]);
  const low = ends.reduce((sum, [a, b]) => sum + Math.min(a, b), now) * unit;
  const high = ends.reduce((sum, [a, b]) => sum + Math.max(a, b), now) * unit;
  return Number.isFinite(low + high) && high > 0 ? [Math.max(0, low), high] : [0, 0];
}

/** `units`: world pixels for one unit of the drawing. */
export function labResizeCaps(
  renderer: LabsRuntime,
  entry: LabItem,
  { ux, uy }: { ux: number; uy: number },
): LabResizeCaps {
  const keys = labSizeKeys(renderer, entry);
  const hasFreeEnds = entry.render.drivers.some(({ geometry, at }) => geometry && at !== undefined);
  const [minW, maxW] = boundsOf(keys, 'dw', entry.render.w, ux);
  const [minH, maxH] = boundsOf(keys, 'dh', entry.render.h, uy);
  return { mode: modeOf(keys, hasFreeEnds), minW, maxW, minH, maxH };
}

/** Gauss and Jordan, with the largest pivot of each column. */
function eliminate(rows: number[][], right: number[]): number[] {
  const count = right.length;
  for (let column = 0; column < count; column++) {
    let pivot = column;
    for (let row = column + 1; row < count; row++) {
      if (Math.abs(rows[row][column]) > Math.abs(rows[pivot][column])) pivot = row;
    }
    if (Math.abs(rows[pivot][column]) < 1e-15) continue;
    [rows[column], rows[pivot]] = [rows[pivot], rows[column]];
    [right[column], right[pivot]] = [right[pivot], right[column]];
    for (let row = 0; row < count; row++) {
      const factor = row === column ? 0 : rows[row][column] / rows[column][column];
      if (factor === 0) continue;
      for (let at = 0; at < count; at++) rows[row][at] -= factor * rows[column][at];
      right[row] -= factor * right[column];
    }
  }
  return right.map((value, at) => (Math.abs(rows[at][at]) < 1e-15 ? 0 : value / rows[at][at]));
}

interface Equation {
  side: 'dw' | 'dh';
  change: number;
}

/** How far each key has to go so that together they come nearest to the changes asked for. */
function solve(keys: readonly LabSizeKey[], equations: readonly Equation[]): number[] {
  const rows = keys.map((a, i) =>
    keys.map((b, j) => equations.reduce((sum, { side }) => sum + a[side] * b[side], i === j ? 1e-12 : 0)),
  );
  const right = keys.map((key) => equations.reduce((sum, { side, change }) => sum + key[side] * change, 0));
  return eliminate(rows, right);
}

/** Values of the size keys for a drawing that much wider and higher, within their ranges and on their steps. */
export function fitSizeKeys(
  keys: readonly LabSizeKey[],
  wider: number | null,
  higher: number | null,
): Record<string, number> {
  const used = keys.filter(({ axis }) => (wider !== null && axis !== 'y') || (higher !== null && axis !== 'x'));
  const equations: Equation[] = [
    ...(wider === null ? [] : [{ side: 'dw', change: wider } as const]),
    ...(higher === null ? [] : [{ side: 'dh', change: higher } as const]),
  ];
  const settle = (key: LabSizeKey, change: number) => within(snapped(key.value + change, key.step), key);
  const isAtEnd = (key: LabSizeKey, value: number) => value === key.min || value === key.max;

  const first = solve(used, equations);
  let values = used.map((key, at) => settle(key, first[at]));
  const free = used.filter((key, at) => !isAtEnd(key, values[at]));
  if (free.length > 0 && free.length < used.length) {
    // What some can't give is left to the others.
    const taken = ({ side, change }: Equation) => ({
      side,
      change: used.reduce(
        (rest, key, at) => (free.includes(key) ? rest : rest - key[side] * (values[at] - key.value)),
        change,
      ),
    });
    const again = solve(free, equations.map(taken));
    values = used.map((key, at) => (free.includes(key) ? settle(key, again[free.indexOf(key)]) : values[at]));
  }
  return Object.fromEntries(
    used.flatMap((key, at) => (Number.isFinite(values[at]) && values[at] !== key.value ? [[key.key, values[at]]] : [])),
  );
}
