/*
 * Covers the way from a text to its pieces: finding the formulas, sorting lines, words and breaks,
 * and joining what must stay together, plus reading colours. Pieces are written as short marks so
 * that a whole layout can be compared as one string.
 */
import { expect, test } from 'vitest';
import { colorToRgba } from './colorToRgba';
import { joinPieces, type MathPiece, mathPieces, type ShownFormula } from './mathPieces';
import { hasMath, parseMath } from './parseMath';

test.each([
  ['a $x^2$ b', 'text:a |inline:x^2|text: b'],
  ['$$ a\nb $$$c$', 'block:a\nb|inline:c'],
  ['\\(a\\) \\[b\\]', 'inline:a|text: |block:b'],
  ['only $5', 'text:only $5'],
  ['$a\nb$', 'text:$a\nb$'],
  ['', ''],
])('%j holds these parts', (text, parts) => {
  const found = parseMath(text);
  expect(found.map(({ kind, value }) => `${kind}:${value}`).join('|')).toBe(parts);
  // The quick check and the full parse have to agree on every text, as long as it isn't parsed as
  // typed.
  expect(hasMath(text)).toBe(found.some(({ kind }) => kind !== 'text'));
});

test.each([
  ['a shirt costs $5 and trousers cost $10', false],
  ['$5$ or $6$', true],
  ['about $x^2$.', true],
])('typed: %s', (text, hasFormula) =>
  expect(parseMath(text, true).some(({ kind }) => kind === 'inline')).toBe(hasFormula),
);

const show = (piece: MathPiece) => {
  if (piece.kind === 'br') return piece.para ? '¶' : '↵';
  if (piece.kind === 'space') return ' ';
  if (piece.kind === 'source') return `[${piece.text}]`;
  return piece.kind === 'formula' ? '' : piece.text.replace(/\u00a0/g, ' ');
};
/**
 * No formula can be shown here, so each one comes out as a source piece with its TeX.
 */
const pieces = (text: string, singleLine = false) => mathPieces(text, singleLine, () => null);

// Three or more breaks shrink to two, and these give one ¶ instead of two ↵. A break at the very
// start shows nothing, while one at the very end still ends its line.
test.each([
  ['$x=2$\nFind y', '[x=2]↵Find y'],
  ['\nA $x$', 'A [x]'],
  ['A $x$\n\n\n \nB\n', 'A [x]¶B↵'],
  ['A\n\n$x$ \n$y$', 'A¶[x] ↵[y]'],
  ['plain\ntext', 'plain\ntext'],
])('lines of %j', (text, shown) => expect(pieces(text).map(show).join('')).toBe(shown));

test('no blank begins the line after a displayed formula', () => {
  const shown = { kind: 'formula', isBlock: true } as ShownFormula;
  expect(mathPieces('So $$x$$ Then', false, () => shown).map(show)).toEqual(['So ', '', 'Then']);
});

test('a full stop stays with its formula, and one line has no breaks', () => {
  // `of` carries a blank and so closes its group; `(`, the formula and `).` follow each other
  // without one and stay together.
  const joined = joinPieces(pieces('of ($x$). Then'));
  expect(joined.map((each) => each.map(show).join(''))).toEqual(['of ', '([x]). ', 'Then']);
  expect(pieces('a\n\n b $x$', true).map(show).join('')).toBe('a b [x]');
});

// An alpha up to 1 is a share: 0.5 * 255 = 127.5 rounds to 128, which is 80 in hex. Above 1 it
// counts as it is, so 200 gives c8. `#12` doubles to four digits, which is no colour.
test.each([
  ['#abc', 0xaabbccff],
  ['#102030', 0x102030ff],
  ['rgba(255, 0, 0, 0.5)', 0xff000080],
  ['rgb(1 2 3 / 200)', 0x010203c8],
  ['tomato', 0x212428ff],
  ['#12', 0x212428ff],
])('%s as a number', (color, number) => expect(colorToRgba(color)).toBe(number));
