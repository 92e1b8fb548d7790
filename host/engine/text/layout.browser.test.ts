import { expect, test } from 'vitest';
import { layoutOf } from './layout';

const text = (html: string) => ({ html, fontSize: 20, fontFamily: '' });
/** The words of each line, from top to bottom. */
function lines(html: string) {
  const found = new Map<number, string>();
  for (const { text: words, y, raise } of layoutOf(text(html)).pieces) {
    const line = Math.round(y + raise);
    found.set(line, (found.get(line) ?? '') + words);
  }
  return [...found.values()].map((line) => line.trimEnd());
}

test.each([
  ['plain\ntext', ['plain', 'text']],
  ['<p>one</p><p>two</p>', ['one', 'two']],
  ['one<div>two</div><div><br></div><div>four</div>', ['one', 'two', 'four']],
  ['<b>bo</b>ld and x<sup>2</sup> &amp; y<sub>i</sub>', ['bold and x2 & yi']],
])('%s breaks as the editor shows it', (html, expected) => {
  expect(lines(html)).toEqual(expected);
});

test('an empty line takes its room, and the last break of a paragraph none', () => {
  const height = (html: string) => layoutOf(text(html)).height;
  const one = height('x');
  expect(height('<div>a</div><div><br></div><div>b</div>')).toBeCloseTo(3 * one);
  expect(height('<p>a</p><p>b</p>')).toBeCloseTo(2 * one);
});

test('long texts wrap between words, endless words within', () => {
  const wrapped = layoutOf(text('several words '.repeat(30)));
  expect(wrapped.width).toBeLessThanOrEqual(600);
  expect(wrapped.height).toBeGreaterThan(100);
  expect(wrapped.pieces.every((piece) => /^(several|words)/.test(piece.text))).toBe(true);
  expect(layoutOf(text('x'.repeat(400))).width).toBeLessThanOrEqual(600);
});
