/*
 * Feeds small generated pictures to svgWork and checks on which side of its limit they fall. The
 * helpers build nested references or repeated blurs, so a short text can stand for an enormous
 * amount of drawing. Pictures that are merely long, or that refer to simple things many times,
 * have to stay below the limit.
 */
import { expect, test } from 'vitest';
import { svgWork } from './svgWork';

const svg = (content: string) => `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 400 300">${content}</svg>`;
/** Each level ten times the one before. */
const levels = (count: number, copy: (of: number) => string, wrap: (id: number, content: string) => string) =>
  svg(Array.from({ length: count }, (_, i) => wrap(i, i ? copy(i - 1).repeat(10) : '<path d=""/>')).join(''));
const group = (id: number, content: string) => `<g id="a${id}">${content}</g>`;
const clip = (id: number, content: string) => `<clipPath id="a${id}">${content}</clipPath>`;
/**
 * The view box makes the longer side 400: a deviation of 1000 costs 62,500 a shape, one of 2 only
 * 0.25, so 5000 such shapes add 1250.
 */
const blurred = (by: number, shapes: number) =>
  svg(`<filter id="f"><feGaussianBlur stdDeviation="${by}"/></filter>${'<rect filter="url(#f)"/>'.repeat(shapes)}`);
const pattern = (id: number, content: string) => `<pattern id="a${id}">${content}</pattern>`;

// Some parts are there only to get past the quick text check and have the page parsed, such as the
// empty pattern beside the gradient.
test.each([
  ['copies of copies', levels(12, (of) => `<use href="#a${of}"/>`, group), false],
  ['patterns within patterns', levels(12, (of) => `<rect fill="url(#a${of})"/>`, pattern), false],
  ['clips within clips', levels(5, (of) => `<rect clip-path="url(#a${of})"/>`, clip), false],
  [
    'copies that a style sheet asks for',
    levels(12, (of) => `<rect class="c${of}"/>`, pattern).replace(
      '>',
      `><style>${Array.from({ length: 12 }, (_, of) => `.c${of}{fill:url(#a${of})}`).join('')}</style>`,
    ),
    false,
  ],
  ['blurs of everything', blurred(1000, 200), false],
  ['a blur within a blur', svg('<g style="filter:blur(90px)">'.repeat(100)), false],
  ['groups without an end', svg(`${'<g>'.repeat(1e5)}<use/>${'</g>'.repeat(1e5)}`), false],
  ['a symbol used a hundred times', levels(3, (of) => `<use href="#a${of}"/>`, group), true],
  ['a large plot with small shadows', blurred(2, 5000), true],
  [
    'a large plot, cut at its frame',
    svg(`<clipPath id="a"><rect/></clipPath>${'<path clip-path="url(#a)"/>'.repeat(3e4)}`),
    true,
  ],
  ['one that copies itself', svg('<g id="a"><use href="#a"/></g>'), true],
  [
    'thousands of shapes in one run of colours',
    svg(`<pattern /><linearGradient id="a"><stop/><stop/></linearGradient>${'<rect fill="url(#a)"/>'.repeat(3e4)}`),
    true,
  ],
])('%s', (_, text, bearable) => {
  // Only finite or not is compared, so costs can be tuned without touching the cases.
  expect(svgWork(text) < Infinity).toBe(bearable);
});
