/*
 * Typed texts from many scripts and keyboards go through `sameForm`, and each has to come out in
 * the one form that is expected.
 */
import { expect, test } from 'vitest';
import { sameForm } from './sameForm';

test.each([
  ['１２０ Ｗ', '120 W'],
  ['٣٠', '30'],
  ['१२ ۴۵', '12 45'],
  ['−5', '-5'],
  ['١٬٢٠٠٫٥٪', '1,200.5%'],
  ['ー５、１。', '-5,1.'],
  ['\u200b30\u2060', '30'],
  ['9 m/s²', '9 m/s^2'],
  ['10⁻³', '10^-3'],
  ['1½', '1+1/2'],
  ['1 ½', '1 +1/2'],
  ['½', '1/2'],
  ['H₂O', 'H2O'],
  ['Ame\u0301lie’s', "Amélie's"],
])('%s is %s', (typed, form) => expect(sameForm(typed)).toBe(form));
