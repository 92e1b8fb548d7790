/*
 * Checks the readers of typed text: numbers with a comma, another minus or other digits, names of
 * unseen characters alone, and cuts at four characters that may not tear an accent, a flag or a
 * joined picture.
 */
import { expect, test } from 'vitest';
import { firstLetters } from './firstLetters';
import { readName } from './readName';
import { readNumber } from './readNumber';

test.each([
  ['25,5', 25.5],
  [' 25.5 cm', 25.5],
  ['−0,5', -0.5],
  ['٢٥٫٥', 25.5],
  ['٢٥،٥', 25.5],
  ['abc', Number.NaN],
])('%s is the number %s', (typed, number) => expect(readNumber(typed)).toBe(number));

test('a name can be seen', () => {
  expect(readName(' 👩‍🔬 Lab ')).toBe('👩‍🔬 Lab');
  expect(readName(' \u200b\u3164\u2060 ')).toBe('');
});

test.each([
  ['plain', 'plai'],
  ['abc👩🏽‍🔬', 'abc'],
  ['🇳🇬🇳🇬', '🇳🇬'],
  ['cafe\u0301', 'caf'],
  ['abcd', 'abcd'],
])('of %s four characters show %s', (text, shown) => expect(firstLetters(text, 4)).toBe(shown));
