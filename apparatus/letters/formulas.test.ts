import { expect, it } from 'vitest';
import { runsOf } from './formulas';

const marks = { '-1': '_', '0': '', '1': '^' };
const shown = (text: string, states: 'normal' | 'subscript' = 'normal') =>
  runsOf(text, states)
    .map(({ text, shift }) => (shift ? `${marks[shift]}(${text})` : text))
    .join('');

it.each([
  ['H2SO4', 'H_(2)SO_(4)'],
  ['Ca(OH)2', 'Ca(OH)_(2)'],
  ['SO42-', 'SO_(4)^(2−)'],
  ['[Fe(CN)6]3-', '[Fe(CN)_(6)]_(3)^(−)'],
  ['Mg2+', 'Mg^(2+)'],
  ['NO3-', 'NO_(3)^(−)'],
  ['Na+ + Cl-', 'Na^(+) + Cl^(−)'],
  ['2H2 + O2 -> 2H2O', '2H_(2) + O_(2) → 2H_(2)O'],
  ['2H2+O2', '2H_(2)+O_(2)'],
  ['N2O4 <-> 2NO2', 'N_(2)O_(4) ⇌ 2NO_(2)'],
  ['Water, 20 °C', 'Water, 20 °C'],
])('%s is set as %s', (text, set) => expect(shown(text)).toBe(set));

it('sinks states of matter where that style is chosen', () => {
  expect(shown('H2O(l)')).toBe('H_(2)O(l)');
  expect(shown('H2O(l)', 'subscript')).toBe('H_(2)O_((l))');
});
