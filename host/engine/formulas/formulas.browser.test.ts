/*
 * Runs formulas through a real browser and checks what comes out: pixels of PNG pictures, marks,
 * text layouts and SVG markup. The tests depend on the hook that waits for the formula library,
 * since until then a picture is just empty bytes. Most pixel checks go through look, which renders
 * with a new engine, decodes the PNG onto a canvas and reads the opacity back. Formulas laid out
 * once are kept between tests, so a test that needs a fresh layout has to change the text.
 */
import { beforeAll, expect, test } from 'vitest';
import { createEngine } from '../createEngine';
import { lastLayouts } from '../text/testLayout';
import { formulaOf, onFormulas } from './formulas';
import { formulaMarkup } from './markup';
import { formulaPicture } from './picture';

beforeAll(
  () =>
    new Promise<void>((resolve) => {
      // Listening starts before the first formula is asked for, so the signal can't be missed. If
      // it never comes, the hook times out and no test runs.
      onFormulas(resolve);
      // The first one fetches the library.
      expect(formulaPicture('x', 20, 0, 255)).toHaveLength(0);
    }),
);

/**
 * Red, green, blue and opacity, one byte each from the left.
 */
const BLACK = 0x000000ff;

/** Width, height, baseline, and how much of each row is covered. */
async function look(tex: string, size: number, wrap = 0, color = BLACK) {
  const png = createEngine().renderLatexPng!(tex, size, wrap, color);
  const bitmap = await createImageBitmap(new Blob([png as BlobPart], { type: 'image/png' }));
  const context = new OffscreenCanvas(bitmap.width, bitmap.height).getContext('2d')!;
  context.drawImage(bitmap, 0, 0);
  const { data, width, height } = context.getImageData(0, 0, bitmap.width, bitmap.height);
  // Adds up the opacity bytes of one row. With a width of 10, the pixel at row 2 and x 3 has its
  // opacity at (2 * 10 + 3) * 4 + 3 = 95.
  const ink = (row: number) =>
    Array.from({ length: width }, (_, x) => data[(row * width + x) * 4 + 3]!).reduce((sum, alpha) => sum + alpha, 0);
  // The PNG carries the baseline as text: a keyword, a zero byte, then the number. It has to stand
  // within the first 80 bytes, or the match is null and the test fails.
  const baseline = Number(/baseline\0(\d+)/.exec(String.fromCharCode(...png.subarray(0, 80)))![1]);
  return { width, height, baseline, ink, data };
}

test('a picture has its letters on the baseline that it names, in the colour asked for', async () => {
  const { baseline, ink, height, data } = await look('x', 40, 0, 0x112233ff);
  // The letter x has nothing below the baseline, so ink just above it and none just below pins the
  // baseline down.
  expect(ink(baseline - 2)).toBeGreaterThan(0);
  expect(ink(baseline + 1)).toBe(0);
  // The first fully opaque pixel is used, since thin edges lose colour precision. Its three bytes
  // before the opacity are the colour.
  const dark = data.findIndex((alpha, at) => at % 4 === 3 && alpha === 255);
  expect([...data.subarray(dark - 3, dark)]).toEqual([0x11, 0x22, 0x33]);
  const deep = await look(String.raw`\frac{a}{b}`, 40);
  expect(height - baseline).toBeLessThan(5);
  expect(deep.height - deep.baseline).toBeGreaterThan(10);
});

test('a long displayed formula is broken into lines, a broken one is no formula', async () => {
  // Thirty terms with 29 plus signs, far wider than 300 pixels at this size.
  const sum = Array.from({ length: 30 }, (_, at) => `x_{${at}}`).join('+');
  const line = await look(sum, 20);
  const broken = await look(sum, 20, 300);
  expect(broken.width).toBeLessThanOrEqual(304);
  expect(broken.height).toBeGreaterThan(3 * line.height);
  // A fraction with one part missing gives no picture at all.
  expect(formulaPicture(String.raw`\frac{1}`, 20, 0, BLACK)).toHaveLength(0);
});

test('letters that the font of formulas lacks have the room they need, and their words keep their order', async () => {
  const { data, width } = await look('س', 60);
  // Strong ink in the last column would mean that the letter was cut off at the right edge.
  // Dividing the index by 4 gives the pixel, and the rest by width its column.
  const rightmost = data.filter((alpha, at) => at % 4 === 3 && Math.floor(at / 4) % width === width - 1 && alpha > 100);
  expect(rightmost).toHaveLength(0);
  const { marks } = formulaOf(String.raw`\frac{\text{מרחק כולל}}{t}`, false)!;
  // The two words must arrive as one mark; drawn apart from left to right, they would stand in the
  // wrong order.
  expect(marks.flatMap((mark) => (mark.kind === 'text' ? mark.text : []))).toEqual(['מרחק כולל']);
});

test('what one formula defines or asks for touches no other', async () => {
  const ball = String.raw`\frac{4}{3}\pi\label{a}`;
  const before = await look(ball, 30);
  // The first redefines the very commands that the ball uses and takes its label. The second would
  // unfold to 300 * 4000 = 1.2 million letters, and the third opens 9000 groups without closing
  // any.
  for (const tex of [
    String.raw`\def\pi{4}\renewcommand{\frac}[2]{#2#1}\frac{1}{2}\label{a}`,
    String.raw`\def\a{\text{${'a'.repeat(4000)}}}` + String.raw`\a `.repeat(300),
    '{'.repeat(9000),
  ]) {
    // The result doesn't matter here, but a throw would fail the test.
    formulaOf(tex, true);
  }
  // With a blank, since what was laid out once is kept.
  expect((await look(`${ball} `, 30)).data).toEqual(before.data);
});

test.each([
  ['a box', String.raw`\boxed{\quad}`],
  ['a table', String.raw`\begin{array}{|c|c|}\hline\quad&\quad\\\hline\quad&\quad\\\hline\end{array}`],
])('%s is drawn with lines and empty within', async (_, tex) => {
  const { data, width, height } = await look(tex, 60);
  // The share of pixels more than half covered. Too little means that the lines are missing, too
  // much that the shape was filled; the cells hold only blank space.
  const dark = data.filter((alpha, at) => at % 4 === 3 && alpha > 128).length / (width * height);
  expect(dark).toBeGreaterThan(0.02);
  expect(dark).toBeLessThan(0.4);
  const svg = formulaMarkup(formulaOf(tex, false)!, 0, 0, 60, 'red');
  expect(svg).toContain('fill="none" stroke="red"');
});

// The second and third rows must stay plain text: dollar signs before amounts, and dollar signs
// with a blank right inside them.
test.each([
  ['mass $m$ and $$E=mc^2$$', ['m', 'E=mc^2']],
  ['$5 or $10, or 4$5', []],
  ['$ x$ and $y $', []],
  ['chemistry: $\\ce{H2O}$.', ['\\ce{H2O}']],
])('a text on the canvas with %s shows its formulas', async (html, formulas) => {
  const [{ pieces }] = await lastLayouts([{ html, fontSize: 20, fontFamily: '' }]);
  // A piece keeps its dollar signs, single or double, so they are stripped before comparing.
  const shown = pieces.filter(({ formula }) => formula).map(({ text }) => text.replaceAll('$', ''));
  expect(shown).toEqual(formulas);
});

test('lines make room for tall formulas, and an export holds their outlines', async () => {
  const texts = ['a', String.raw`a $$\frac{\frac{a}{b}}{\frac{c}{d}}$$ b`];
  const [low, high] = await lastLayouts(texts.map((html) => ({ html, fontSize: 20, fontFamily: '' })));
  expect(high.height).toBeGreaterThan(1.8 * low.height);
  const svg = formulaMarkup(formulaOf(String.raw`\overbrace{a+b+c+d+e+f}`, true)!, 10, 20, 30, 'red');
  // Parsed strictly as XML, where a single unclosed tag or stray quote yields a parsererror; an
  // HTML parser would let it pass.
  const parsed = new DOMParser().parseFromString(
    `<svg xmlns="http://www.w3.org/2000/svg">${svg}</svg>`,
    'image/svg+xml',
  );
  expect(parsed.querySelector('parsererror')).toBeNull();
  // Six letters and five plus signs alone make 11 outlines.
  expect(parsed.querySelectorAll('path').length).toBeGreaterThan(10);
});
