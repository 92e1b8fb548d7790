/** Which marked questions an answer review shows, and on which page. */

import { parseMath } from '#/components/ui/MathText/parseMath';
import type { CbtCorrection } from '#/lib/cbt/records';
import { sameWords } from '#/lib/text/sameForm';

const joined = (texts: readonly string[] | null | undefined) => (texts ?? []).join(' ');

const searchText = (c: CbtCorrection) =>
  sameWords(
    [
      `q${c.index + 1}`,
      c.question,
      joined(c.options?.map(({ text }) => text)),
      joined(c.yoursText),
      joined(c.correctText),
      c.subject ?? '',
      c.verdict ?? '',
    ].join(' '),
  );

/** Every word must occur, in any order. */
export function filterCorrections(corrections: readonly CbtCorrection[], query: string, subject: string) {
  const words = sameWords(query).split(/\s+/).filter(Boolean);
  return corrections.filter((c) => {
    if (subject && c.subject !== subject) return false;
    if (words.length === 0) return true;
    const text = searchText(c);
    return words.every((word) => text.includes(word));
  });
}

export const subjectsOf = (corrections: readonly CbtCorrection[]) => [
  ...new Set(corrections.flatMap(({ subject }) => subject || [])),
];

/** `size` 0 puts everything on one page; a page beyond the last one counts as the last. */
export function pageOf<T>(rows: readonly T[], wantedPage: number, pageSize: number) {
  const size = pageSize > 0 ? pageSize : Math.max(1, rows.length);
  const pages = Math.max(1, Math.ceil(rows.length / size));
  const page = Math.min(wantedPage, pages - 1);
  return { rows: rows.slice(page * size, (page + 1) * size), page, pages, size };
}

const FONT_SIZE = 13;
const LETTER = FONT_SIZE * 0.45;
/** A row wraps sooner than it leaves out a formula. */
const TEX_LETTER = LETTER * 0.6;

const texLength = (tex: string) =>
  tex
    .replace(/\\[,;:! ]/g, '')
    .replace(/\\[a-zA-Z]+/g, 'x')
    .replace(/[{}^_\s]/g, '').length;

/** The beginning of a question, as text with formulas between "$" signs, as far as it goes into `width` dp. */
export function firstLine(text: string, width: number): string {
  let line = '';
  let used = 0;
  const cut = () => `${line.trimEnd()}…`;
  for (const { kind, value } of parseMath(text)) {
    if (kind !== 'text') {
      used += Math.max(FONT_SIZE, texLength(value) * TEX_LETTER);
      if (used > width) return cut();
      line += `$${value}$`;
      continue;
    }
    for (const part of value.replace(/\s+/g, ' ').match(/ |[^ ]+/g) ?? []) {
      used += part.length * LETTER;
      if (used > width) return cut();
      line += part;
    }
  }
  return line;
}
