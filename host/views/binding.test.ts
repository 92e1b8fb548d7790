/*
 * Takes bindings through both halves of what outputOf returns: at turns a slot's value into
 * numbers and write turns those into text. The expected strings therefore cover range,
 * interpolation and rounding together. Each row gives a case name, a binding without its slot and
 * target, the slot's value and the text.
 */
import { expect, test } from 'vitest';
import type { VynBinding } from '#/native-package/views/VynBind';
import { outputOf } from './binding';

/**
 * The `!` holds because outputOf gives null only for a path without dFrames, and both path rows
 * have them.
 */
const show = (binding: Omit<VynBinding, 'value' | 'target'>, value: number, value2 = 0) => {
  const output = outputOf({ value: 'v', target: 'self', ...binding })!;
  return output.write(output.at(value, value2));
};
/**
 * With min left at 0, a slot in radians is written in degrees: 2π + π/4 becomes 405, which wraps
 * to 45.
 */
const angle = { prop: 'text', max: 180 / Math.PI, wrap: 360, suffix: '°' } as const;

// In the curve row 0.75 falls midway between the samples 2 and 1, so the place is 1.5 and the path
// lies midway between x 10 and 20.
test.each<[string, Omit<VynBinding, 'value' | 'target'>, number, string]>([
  ['without a range nothing is clamped', { prop: 'translateY', from: 0, to: -1 }, 300, '-300'],
  ['one bound makes a range', { prop: 'translateX', inMin: 0.5, to: 10 }, 2, '10'],
  ['below the range it stays at from', { prop: 'translateX', inMin: 2, inMax: 4, from: 5, to: 9 }, 1, '5'],
  ['frames', { prop: 'scale', frames: [0, 10, 30] }, 0.75, '20'],
  ['the last frame', { prop: 'scale', frames: [0, 10, 30] }, 1.4, '30'],
  ['visible from a half on', { prop: 'visible', from: 1, to: 0 }, 0.5, 'visible'],
  ['two colours, clamped', { prop: 'color', fromColor: '#000', toColor: '#ff0080' }, 1.2, 'rgba(255, 0, 128, 1)'],
  ['stops', { prop: 'color', colors: ['#000000', '#0000ff', '#ff00ff'] }, 0.75, 'rgba(128, 0, 255, 1)'],
  ['a single stop', { prop: 'color', colors: ['#010203'] }, 0.7, 'rgba(1, 2, 3, 1)'],
  ['a packed colour', { prop: 'backgroundColor', packed: true }, 0x12ab0f, 'rgba(18, 171, 15, 1)'],
  ['a zoom of 16', { prop: 'text', min: 0, max: 100, decimals: 0, suffix: '%' }, 16, '1600%'],
  ['a full turn and more', angle, 2 * Math.PI + Math.PI / 4, '45°'],
  ['just below a full turn', angle, (359.7 * Math.PI) / 180, '0°'],
  ['a negative turn', angle, -Math.PI / 2, '270°'],
  ['no signed zero', { prop: 'text', decimals: 0 }, -0.3, '0'],
  ['all decimals', { prop: 'text', decimals: 2 }, 0.5, '0.50'],
  ['path', { prop: 'd', dFrames: ['M0-10L5 5Z', 'M10 10L5 5Z'] }, 0.75, 'M7.5 5L5 5Z'],
  ['path along a curve', { prop: 'd', dFrames: ['M0 0', 'M10 0', 'M20 0'], curve: [0, 2, 1] }, 0.75, 'M15 0'],
])('%s', (_, binding, value, expected) => {
  expect(show(binding, value)).toBe(expected);
});

test('two numbers in one text', () => {
  const binding = { prop: 'text', value2: 'w', prefix: '[', mid: ' : ', suffix: ']' } as const;
  expect(show(binding, 12.4, 33.6)).toBe('[12 : 34]');
});
