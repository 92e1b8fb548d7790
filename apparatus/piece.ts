/** How a piece of apparatus is declared: its options, and one function that draws it. */

import type { XY } from './drawing/geometry';
import type { Parts } from './drawing/parts';
import { letters } from './drawing/parts';
import type { Appearance, AppearanceSpec, Deg, Frac, Hex, Unit } from './types';

/** One key of the appearance: its default, what it may hold, and the control that edits it. */
export type Option<T extends number | string | boolean> = {
  value: T;
  clean: (value: unknown) => T;
  spec?: (key: string) => AppearanceSpec;
  /** Where a number is a slider's. */
  range?: { min: number; max: number; step: number };
};
// biome-ignore lint/suspicious/noExplicitAny: options of all kinds stand in one record
export type Options = Record<string, Option<any>>;
export type Values<O extends Options> = { [K in keyof O]: O[K]['value'] };

/** How the piece stands on the canvas. Reading `tilt` says that the drawing follows it. */
export type Pose = {
  /** The angle by which "up" in the drawing leans away from its top. */
  readonly tilt: Deg;
  /** Liquid runs out of it: a tap is open, a stopper off. */
  readonly draining: boolean;
  readonly pouring: boolean;
};

/** How far the piece leans from upright, to either side. */
export const leaning = ({ tilt }: Pose): Deg => Math.abs(((tilt + 540) % 360) - 180);

export type Companion<V> = {
  label: string;
  type: string;
  /** Where the new piece's origin goes, how it is turned and what it looks like. */
  place: (values: V, rotation: Deg) => { at: XY; angle?: Deg; with?: Appearance };
};

export type Piece = {
  type: string;
  label: string;
  kind?: string;
  options: Options;
  liquid?: { amount?: Frac; pours?: boolean; drains?: boolean; meniscus?: boolean };
  /** The key that makes it fit an opening of a given bore. */
  fits?: string;
  companions: Companion<Appearance>[];
  draw: (values: Appearance & { size: number }, pose: Pose) => Parts;
};

type Declaration<O extends Options> = {
  type?: string;
  kind?: string;
  options?: O;
  liquid?: Piece['liquid'];
  fits?: keyof O & string;
  companions?: Companion<Values<O> & { size: number }>[];
  draw: (values: Values<O> & { size: number }, pose: Pose) => Parts;
};

/** Keys that resizing on the canvas takes part in. */
const sizeKeys = ['size', 'width', 'height', 'length', 'diameter', 'x1', 'x2'];

/**
 * A piece of apparatus. Unless it brings a size of another kind, it gets `size`, which scales the whole drawing: lengths
 * that must stay, such as a joint's bore, are divided by it.
 */
export function piece<const O extends Options = Record<never, never>>(label: string, declared: Declaration<O>): Piece {
  const { options, companions = [], ...rest } = declared;
  const sized = Object.keys(options ?? {}).some((key) => sizeKeys.includes(key));
  const made = {
    type: label.toLowerCase(),
    label,
    ...rest,
    options: sized ? { ...options } : { size: slider('Size', 1, 0.5, 2, 0.05, '%'), ...options },
    companions,
  } as Piece;
  return { ...made, options: { ...made.options, lines } };
}

const numberIn = (value: number, min: number, max: number) => (given: unknown) =>
  typeof given === 'number' && Number.isFinite(given) ? Math.min(max, Math.max(min, given)) : value;

export const slider = (
  label: string,
  value: number,
  min: number,
  max: number,
  step = 1,
  unit?: string,
): Option<number> => ({
  value,
  clean: numberIn(value, min, max),
  range: { min, max, step },
  spec: (key) => ({ spec: 'slider', key, label, min, max, step, ...(unit && { unit }) }),
});

/** The option's control shows only while the appearance is such that it counts. */
export const when = <T extends number | string | boolean>(visible: (a: Appearance) => boolean, option: Option<T>) => ({
  ...option,
  spec: (key: string) => ({ ...option.spec?.(key), visible }) as AppearanceSpec,
});

/** How thick its lines are, over the usual: a piece that is scaled like a picture keeps them as they are with this. */
const lines: Option<number> = { value: 1, clean: numberIn(1, 0.01, 100) };

/** A length in millimetres. */
export const length = (label: string, value: Unit, min: Unit, max: Unit) => slider(label, value, min, max, 1, 'mm');

/** A coordinate that only a handle changes. */
export const spot = (value: Unit, range = 2000): Option<number> => ({
  value,
  clean: numberIn(value, -range, range),
  range: { min: -range, max: range, step: 0.5 },
});

export const toggle = (label: string, value = false): Option<boolean> => ({
  value,
  clean: (given) => (typeof given === 'boolean' ? given : value),
  spec: (key) => ({ spec: 'checkbox', key, label, useSwitch: true }),
});

/** One of a few: named by the value itself, or by a label beside it. */
export function choice<const T extends string>(label: string, named: Record<T, string>, value: NoInfer<T>): Option<T> {
  const values = Object.keys(named) as T[];
  return {
    value,
    clean: (given) => (values.includes(given as T) ? (given as T) : value),
    spec: (key) => ({
      spec: values.length > 3 ? 'select' : 'toggle-buttons',
      key,
      label,
      options: values.map((one) => ({ value: one, label: named[one] })),
    }),
  };
}

const LONGEST = 200;
/** What a picture can hold: no control characters but line ends, no halves of pairs. */
export const readable = (text: string) =>
  [...text.slice(0, LONGEST)]
    .filter((character) => {
      const code = character.codePointAt(0) ?? 0;
      const control = (code < 32 && code !== 10) || (code > 126 && code < 160);
      return !control && !(code >= 0xd800 && code < 0xe000) && (code & 0xfffe) !== 0xfffe;
    })
    .join('');

export const field = (label: string, value = '', spec: 'text' | 'textarea' = 'text'): Option<string> => ({
  value,
  clean: (given) => (typeof given === 'string' ? readable(given) : value),
  spec: (key) => ({ spec, key, label }),
});

const HEX = /^#[0-9a-f]{6}([0-9a-f]{2})?$/i;
export const isHex = (given: unknown): given is Hex => typeof given === 'string' && HEX.test(given);

export const color = (label: string, value: Hex, swatches?: Record<string, Hex>): Option<Hex> => ({
  value,
  clean: (given) => (isHex(given) ? given.toLowerCase() : value),
  spec: (key) => ({ spec: 'color', key, label, ...(swatches && { swatches }) }),
});

/** The panel has a switch of its own for it. */
export const CHEM = 'chem';
const chem: Option<boolean> = { value: true, clean: (given) => (typeof given === 'boolean' ? given : true) };

/** A text of the user's, in which formulas are set as such. */
export const labelled = { text: field('Label'), chem };
export const label = ({ text, chem, size = 1 }: { text: string; chem: boolean; size?: number }, at: XY, height = 12) =>
  letters(text, at, height / Math.sqrt(size), { chem, within: true });

export const graduated = { scale: toggle('Graduations', true) };
