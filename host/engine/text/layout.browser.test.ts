/*
 * Lays out and draws texts in a real browser, since line breaks and widths depend on its fonts and
 * canvas. Some tests read the pieces of `layoutOf` directly: which words share a line, where they
 * stand and how much room they take. Others paint with `drawText` and compare pixels, either with
 * a larger painting of the same text or with the browser's own `fillText`. Texts with formulas go
 * through `lastLayouts` and are awaited before anything is checked.
 */
import { expect, test } from 'vitest';
import { drawText } from './draw';
import { layoutOf } from './layout';
import { lastLayouts } from './testLayout';

/**
 * At size 20 a line may be 30 × 20 = 600 wide, which is where the limits in the tests below come
 * from.
 */
const text = (html: string) => ({ html, fontSize: 20, fontFamily: '' });
/** The words of each line, from top to bottom. */
function lines(html: string) {
  const found = new Map<number, string>();
  for (const { text: words, y, raise } of layoutOf(text(html)).pieces) {
    // The layout takes `raise` off the baseline; adding it again puts raised and lowered signs on
    // the line they belong to.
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
  // A plain line at size 20 takes 20 × 1.3 = 26, so three make 78. The sums are fractions, hence
  // only close.
  expect(height('<div>a</div><div><br></div><div>b</div>')).toBeCloseTo(3 * one);
  expect(height('<p>a</p><p>b</p>')).toBeCloseTo(2 * one);
});

test('long texts wrap between words, endless words within', () => {
  const wrapped = layoutOf(text('several words '.repeat(30)));
  expect(wrapped.width).toBeLessThanOrEqual(600);
  // Three lines would be 78 high, so this asks for at least four.
  expect(wrapped.height).toBeGreaterThan(100);
  // The words of a line are joined into one piece, so each piece shows how its line begins: with a
  // whole word, never a blank.
  expect(wrapped.pieces.every((piece) => /^(several|words)/.test(piece.text))).toBe(true);
  // Arabic letters take far less room side by side than alone.
  for (const word of ['x'.repeat(400), 'العربية'.repeat(60)]) {
    // The last line holds whatever is left over and may be short.
    const full = layoutOf(text(word)).pieces.slice(0, -1);
    expect(full.length).toBeGreaterThan(2);
    // A full line may miss the 600 by at most 20, the font size; a wider gap means that another
    // letter would have fitted.
    expect(full.filter(({ width }) => width < 580 || width > 600)).toEqual([]);
  }
});

const LONG_TEXT = text('Some words. '.repeat(400));
/**
 * 1601 characters of TeX, well below the layout's limit, beyond which it would be set as plain
 * letters.
 */
const LONG_FORMULA = text(`$${String.raw`x^2+\frac{a}{b}+`.repeat(100)}x$`);

test.each([
  ['text', 0, LONG_TEXT, 300, 900],
  ['text', 1, LONG_TEXT, 300, 900],
  ['formula', 0, LONG_FORMULA, 900, 0],
  ['formula', -Math.PI / 2, LONG_FORMULA, 900, 0],
] as const)('part of a long %s, turned by %f, looks alone as it does in the whole', async (_, turn, source, x, y) => {
  await lastLayouts([source]);
  const draw = (size: number, corner: number) => {
    const context = document.createElement('canvas').getContext('2d')!;
    Object.assign(context.canvas, { width: size, height: size });
    context.translate(corner, corner);
    context.rotate(turn);
    // The calls work on a point from last to first: (x, y) of the text goes to the origin, is
    // turned there and lands on `corner`. So both canvases show the same spot, the small one with
    // nothing around it.
    context.translate(-x, -y);
    drawText(context, source);
    return context.getImageData(corner, corner, 100, 100).data;
  };
  const part = draw(100, 0);
  // Two empty pictures would be alike too.
  expect(part.some((value) => value > 0)).toBe(true);
  const whole = draw(2800, 1400);
  // Less than any letter.
  expect(part.filter((value, at) => Math.abs(value - whole[at]) > 9).length).toBeLessThan(20);
});

test('a letter of several characters is never torn by the end of a line', () => {
  for (const letter of ['👩‍🔬', 'e\u0301']) {
    const broken = lines(letter.repeat(60));
    expect(broken.length).toBeGreaterThan(1);
    // Lengths count UTF-16 units, 5 for the first letter and 2 for the second; a torn one leaves a
    // remainder.
    expect(broken.every((line) => line.startsWith(letter) && line.length % letter.length === 0)).toBe(true);
  }
});

test('from left to right each piece stands behind the one before, as it is written', () => {
  const { pieces } = layoutOf(text('One <b>two</b> (3), <i>4!</i>'));
  expect(pieces.map((piece) => piece.text)).toEqual(['One ', 'two', ' (3), ', '4!']);
  let end = 0;
  for (const { x, width } of pieces) {
    // Exact, as the layout adds up the same widths in the same order.
    expect(x).toBe(end);
    end += width;
  }
});

/** How dark each pixel is. */
function inkOf(draw: (context: CanvasRenderingContext2D) => void) {
  const context = document.createElement('canvas').getContext('2d')!;
  context.canvas.width = 600;
  draw(context);
  // Every fourth value is alpha, so colour plays no part.
  return context.getImageData(0, 0, 600, 150).data.filter((_, index) => index % 4 === 3);
}

test.each([
  ['rtl', 'שלום עולם, זה משפט!'],
  ['rtl', 'מהירות 25.5 m/s (בערך), 3 ו-4.'],
  ['rtl', 'سرعة الكرة هي 25.5 تقريبا.'],
  ['rtl', '😀 5 ספרים?'],
  ['rtl', 'كت<span style="color: black">ب</span>ت دا<span style="color: black">ر</span>'],
  ['ltr', 'He said שלום (2) עולם!'],
] as const)('%s: %s', (direction, sentence) => {
  const source = text(sentence);
  const { pieces, width } = layoutOf(source);
  const [{ font, y }] = pieces;
  const drawn = inkOf((context) => drawText(context, source));
  const asBrowsersDo = inkOf((context) =>
    Object.assign(context, { font, direction, textAlign: 'right', textRendering: 'geometricPrecision' }).fillText(
      sentence.replace(/<.*?>/g, ''),
      width,
      y,
    ),
  );
  const isInk = (strength: number) => strength > 100;
  const others = drawn.filter((strength, pixel) => isInk(Math.abs(strength - asBrowsersDo[pixel])));
  // Edges may be smoothed differently, but fewer than a tenth of the dark pixels may differ.
  expect(others.length).toBeLessThan(drawn.filter(isInk).length / 10);
});

test('of formulas by the hundred none is missing in the end', async () => {
  // More texts than the 300 layouts that are kept, so the first ones are pushed out along the way.
  const sources = Array.from({ length: 400 }, (_, at) => text(String.raw`$\frac{${at}}{x^{${at}}}$`));
  const layouts = await lastLayouts(sources);
  expect(layouts.filter(({ pieces }) => !pieces[0].formula)).toHaveLength(0);
});

test('formulas and bold words take their place from right to left, and the line ends with the longest', async () => {
  const [{ pieces, width }] = await lastLayouts([text('A line of English words<br>$x$ הוא <b>לא</b> $y+1$.')]);
  // From the right edge to the left, the order in which the line is read.
  const line = pieces.filter(({ y }) => y > pieces[0].y).sort((one, other) => other.x - one.x);
  // The layout puts these marks around text that runs backward.
  expect(line.map((piece) => piece.text.replace(/\u200f/g, ''))).toEqual(['$x$', ' הוא ', 'לא', ' ', '$y+1$', '.']);
  expect(line[0].x + line[0].width).toBeCloseTo(width);
});
