/*
 * Checks that instruments read correctly by drawing them and comparing coordinates, without
 * rendering anything. `partsOf` draws a piece with its default options, and `readAt` picks out one
 * number and the mark closest to it. The expected places are worked out for default sizes, so a
 * new default length shifts them too.
 */
import { expect, it } from 'vitest';
import { flat, type Part, type Shape } from '../drawing/parts';
import type { Appearance } from '../types';
import { pieces } from '.';

/**
 * `changed` is spread last and so overrides the defaults; an unknown type throws at
 * `piece.options`.
 */
function partsOf(type: string, changed: Appearance = {}): Part[] {
  const piece = pieces.find((one) => one.type === type)!;
  const defaults = Object.fromEntries(Object.entries(piece.options).map(([key, { value }]) => [key, value]));
  return flat(piece.draw({ size: 1, ...defaults, ...changed }, { tilt: 0, draining: false, pouring: false }));
}
const shapes = (parts: Part[]) => parts.filter((part): part is Shape => 'rings' in part);

/** Where the number stands along the scale, and the nearest mark. */
function readAt(type: string, text: string, axis: 0 | 1, changed?: Appearance) {
  const parts = partsOf(type, changed);
  const number = parts.find((part) => 'text' in part && part.text === text);
  if (!number || !('text' in number)) throw new Error(`${type} has no ${text}`);
  // Only the first point of each ring in an open shape counts, so a mark has to start on the axis
  // position it stands for.
  const marks = shapes(parts).flatMap(({ open, rings }) => (open ? rings.map(([start]) => start[axis]) : []));
  const off = (mark: number) => Math.abs(mark - number.at[axis]);
  return { number: number.at[axis], mark: marks.sort((a, b) => off(a) - off(b))[0] };
}

it.each([
  ['ruler', '0', 0, -75],
  ['ruler', '10', 0, 25],
  ['tape measure', '1', 0, 90],
  ['thermometer', '0', 1, -53.3],
  ['thermometer', '100', 1, -222.3],
  ['burette', '0', 1, -406],
  ['burette', '50', 1, -68],
  ['mohr', '5', 1, -34],
  ['cylinder', '100', 1, -216],
  ['vernier', '3', 0, -5],
  ['hydrometer', '1.0', 1, -170],
  ['metre bridge', '50', 0, 0],
  ['triple beam balance', '100', 0, -8],
] as const)('%s: a mark stands at %s, where it belongs', (type, text, axis, place) => {
  const { number, mark } = readAt(type, text, axis);
  // The number may be off by less than 0.5, but the mark by less than 0.05.
  expect([number, mark]).toEqual([expect.closeTo(place, 0), expect.closeTo(place, 1)]);
});

it('the vernier reads tenths: ten of its divisions cover nine of the scale', () => {
  const closed = (text: string) => {
    const numbers = partsOf('vernier', { opening: 0 }).filter((part) => 'text' in part && part.text === text);
    return numbers.map((part) => 'text' in part && part.at[0]);
  };
  // The main scale is drawn before the slide, so its number comes first in each pair.
  const [zero, onVernier] = closed('0');
  expect(onVernier).toBe(zero);
  const [onScale, ten] = closed('10').map((x) => Number(x) - Number(zero));
  // The scale's 10 stands for a hundred millimetres.
  expect(ten / onScale).toBeCloseTo(0.09);
});

it("a hydrometer's surface stands at its density, wherever it floats", () => {
  // 0.7 and 1.3 are the ends of the slider, where an error in the shift would be largest.
  for (const density of [0.7, 1.3])
    expect(readAt('hydrometer', density.toFixed(1), 1, { density }).mark).toBeCloseTo(-170);
});

it('the voltameter collects twice as much over "−", where the hydrogen is', () => {
  const parts = partsOf('hofmann voltameter', { gas: 1 });
  const minus = parts.find((part) => 'text' in part && part.text === '−');
  // Water farther than 20 from the middle is in the side tubes; 246 plus its highest y gives the
  // length of the gas column above it.
  const [left, right] = shapes(parts)
    .filter(({ look, rings }) => look === 'water' && Math.abs(rings[0][0][0]) > 20)
    .map(({ rings }) => 246 + Math.min(...rings[0].map(([, y]) => y)));
  expect(minus && 'text' in minus && minus.at[0]).toBeLessThan(0);
  expect(left).toBe(2 * right);
});
