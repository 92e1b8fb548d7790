/*
 * Checks `runsOf` through a small notation: raised text prints as `^(…)`, sunk text as `_(…)`, and
 * text on the line stays bare, so each expectation is one readable string. The table runs with
 * states of matter on the line; the last test compares both styles.
 */
import { expect, it } from 'vitest';
import { runsOf } from './formulas';

const marks = { '-1': '_', '0': '', '1': '^' };
/**
 * A shift of 0 is falsy, so such runs skip the lookup in `marks`.
 */
const shown = (text: string, states: 'normal' | 'subscript' = 'normal') =>
  runsOf(text, states)
    .map(({ text, shift }) => (shift ? `${marks[shift]}(${text})` : text))
    .join('');

it.each([
  ['H2SO4', 'H_(2)SO_(4)'],
  ['Ca(OH)2', 'Ca(OH)_(2)'],
  ['SO42-', 'SO_(4)^(2−)'],
  ['[Fe(CN)6]3-', '[Fe(CN)_(6)]^(3−)'],
  ['[Cu(NH3)4]2+', '[Cu(NH_(3))_(4)]^(2+)'],
  ['Mg2+', 'Mg^(2+)'],
  ['NO3-', 'NO_(3)^(−)'],
  ['Na+ + Cl-', 'Na^(+) + Cl^(−)'],
  ['SO42-(aq) + Ag+(aq)', 'SO_(4)^(2−)(aq) + Ag^(+)(aq)'],
  ['2H2 + O2 -> 2H2O', '2H_(2) + O_(2) → 2H_(2)O'],
  ['2H2+O2', '2H_(2)+O_(2)'],
  ['N2O4 <-> 2NO2', 'N_(2)O_(4) ⇌ 2NO_(2)'],
  ['Water, 20 °C', 'Water, 20 °C'],
  ['25 cm3 HCl, 0.1 mol/dm3', '25 cm^(3) HCl, 0.1 mol/dm^(3)'],
  ['pH7 buffer', 'pH7 buffer'],
])('%s is set as %s', (text, set) => expect(shown(text)).toBe(set));

it('sinks states of matter where that style is chosen', () => {
  expect(shown('H2O(l)')).toBe('H_(2)O(l)');
  expect(shown('H2O(l)', 'subscript')).toBe('H_(2)O_((l))');
});
