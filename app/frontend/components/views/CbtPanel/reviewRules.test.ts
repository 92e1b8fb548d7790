/*
 * Checks the search, the paging and the cutting of lines for the answer review on made-up rows and
 * texts.
 */
import { expect, test } from 'vitest';
import type { CbtCorrection } from '#/lib/cbt/records';
import { filterCorrections, firstLine, pageOf } from './reviewRules';

const corrections = Array.from({ length: 12 }, (_, index) => ({
  index,
  question: index === 4 ? 'Why does ice float?' : 'Which one?',
  options: [{ id: 'a', text: `Option ${index}` }],
  yoursText: [],
  subject: index < 6 ? 'Physics' : 'Art',
  verdict: 'correct',
})) as unknown as CbtCorrection[];

// The expected numbers count from 1, as the "q" numbers do. Words match as parts of the text, so
// "q1" finds 10, 11 and 12 too.
test.each([
  ['q1', '', [1, 10, 11, 12]],
  ['float WHY', '', [5]],
  ['', 'Art', [7, 8, 9, 10, 11, 12]],
  ['float', 'Art', []],
])('a search for "%s" in "%s"', (query, subject, numbers) =>
  expect(filterCorrections(corrections, query, subject).map(({ index }) => index + 1)).toEqual(numbers),
);

test('pages: a last one that is not full, one beyond the end, and all on one', () => {
  const rows = [1, 2, 3, 4, 5, 6, 7];
  expect(pageOf(rows, 1, 5)).toEqual({ rows: [6, 7], page: 1, pages: 2, size: 5 });
  expect(pageOf(rows, 3, 10)).toMatchObject({ page: 0, pages: 1 });
  expect(pageOf([], 0, 0)).toEqual({ rows: [], page: 0, pages: 1, size: 1 });
});

test('the first line is cut between words, and never within a formula', () => {
  expect(firstLine('Short $$x$$', 278)).toBe('Short $x$');
  // Nine times "word " takes 45 × 5.85 = 263.25 of the 278. The formula counts as 13 signs of
  // 3.51, or 45.63, so the line ends before it.
  expect(firstLine(`${'word '.repeat(9)}$\\frac{a+b+c+d+e+f}{g}$ end`, 278)).toBe(`${'word '.repeat(9).trimEnd()}…`);
  expect(firstLine('word '.repeat(20), 278)).toMatch(/^(word )+word…$/);
});
