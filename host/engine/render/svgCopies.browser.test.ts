/*
 * Hands hand-built SVG texts to isSvgBearable and compares the verdict with the expected one:
 * nested copies must be refused, while modest reuse, a self-reference and shared gradients must
 * pass.
 */
import { expect, test } from 'vitest';
import { isSvgBearable } from './svgCopies';

const svg = (content: string) => `<svg xmlns="http://www.w3.org/2000/svg">${content}</svg>`;
/** Each level ten times the one before. */
const levels = (count: number, copy: (of: number) => string, wrap: (id: number, content: string) => string) =>
  svg(Array.from({ length: count }, (_, i) => wrap(i, i ? copy(i - 1).repeat(10) : '<path d=""/>')).join(''));
const group = (id: number, content: string) => `<g id="a${id}">${content}</g>`;
const pattern = (id: number, content: string) => `<pattern id="a${id}">${content}</pattern>`;

// Three levels give sizes 2, 31 and 321, so 355 with the root, less 25 written elements: 330
// copies, far below 20,000. The lone use and the empty pattern get their texts past the early
// return, so the counting itself is tested.
test.each([
  ['copies of copies', levels(12, (of) => `<use href="#a${of}"/>`, group), false],
  ['patterns within patterns', levels(12, (of) => `<rect fill="url(#a${of})"/>`, pattern), false],
  ['groups without an end', svg(`${'<g>'.repeat(1e5)}<use/>${'</g>'.repeat(1e5)}`), false],
  ['a symbol used a hundred times', levels(3, (of) => `<use href="#a${of}"/>`, group), true],
  ['one that copies itself', svg('<g id="a"><use href="#a"/></g>'), true],
  [
    'thousands of shapes in one run of colours',
    svg(`<pattern /><linearGradient id="a"><stop/><stop/></linearGradient>${'<rect fill="url(#a)"/>'.repeat(3e4)}`),
    true,
  ],
])('%s', (_, text, bearable) => {
  expect(isSvgBearable(text)).toBe(bearable);
});
