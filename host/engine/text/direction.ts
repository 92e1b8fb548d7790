/** Arabic and Hebrew run from right to left, the numbers, formulas and foreign words in them from left to right. */
import createBidi from 'bidi-js';
import { splitFormulas } from './formulaParts.ts';

interface Part {
  text: string;
  /** Set on a formula, which is never cut. */
  formula?: unknown;
}

/** What runs in one direction. */
export interface Stretch<P extends Part> {
  /** That it belongs to. */
  part: P;
  text: string;
  /** Odd from right to left. */
  level: number;
}

const bidi = createBidi();
const BACKWARD =
  /[\u0590-\u08ff\u200f\u202b\u202e\u2067\ufb1d-\ufdff\ufe70-\ufefc\u{10800}-\u{10fff}\u{1e800}-\u{1efff}]/u;

export const holdsBackward = (text: string) => BACKWARD.test(text);

/** Most Arabic letters join the next one, also one of another look, which is drawn by itself. */
const JOINS_ON = /(?![ء-إاةد-زوٱ-ٷڈ-ڙۀۃ-ۋۍۏےۓەۮۯ])(?=\p{L})\p{Script=Arabic}\p{M}*$/u;
const IS_JOINED = /^(?!ء)(?=\p{L})\p{Script=Arabic}/u;

/** Signs that set words apart, in one text; the library's time grows with the square of their number. */
const MOST_APART = 2000;

/** The library reads halves of pairs, and takes them for Latin letters. */
const standIn = (pair: string) => (holdsBackward(pair) ? 'אא' : /\p{L}/u.test(pair) ? 'aa' : '••');

/** In place of its signs stand those that set a formula apart from the words around it. */
const setApart = (text: string) =>
  splitFormulas(text)
    .map((part) => (part.tex ? `\u2066${part.text.slice(1, -1)}\u2069` : part.text))
    .join('');

/** Reads a text of several paragraphs; the first letter of each gives its direction. Null where all runs to the right. */
export function readDirections(texts: string[]) {
  if (!texts.some(holdsBackward)) return null;
  let apart = 0;
  const whole = texts
    .map(setApart)
    .join('')
    .replace(/[\u2066-\u2069]/g, (sign) => (apart++ < MOST_APART ? sign : '•'))
    .replace(/[\u{10000}-\u{10ffff}]/gu, standIn);
  const { levels, paragraphs } = bidi.getEmbeddingLevels(whole);
  let at = 0;

  return {
    /** The next line, from left to right as one sees it. */
    nextLine<P extends Part>(line: P[]) {
      while (paragraphs.length > 1 && paragraphs[0].end < at) paragraphs.shift();
      const { level } = paragraphs[0];
      const text = line.map((part) => part.text).join('');
      // Blanks at its end stand where the line ends.
      levels.fill(level, at + text.trimEnd().length, at + text.length);
      const stretches: Stretch<P>[] = [];
      for (const part of line) {
        for (let from = 0, to = 1; from < part.text.length; to++) {
          const isEnd = to === part.text.length;
          if (!isEnd && (part.formula || levels[at + to] === levels[at + from])) continue;
          stretches.push({ part, text: part.text.slice(from, to), level: levels[at + from] });
          from = to;
        }
        at += part.text.length;
      }
      for (const [index, next] of stretches.entries()) {
        const before = stretches[index - 1];
        if (!before || !JOINS_ON.test(before.text) || !IS_JOINED.test(next.text)) continue;
        before.text += '\u200d';
        next.text = `\u200d${next.text}`;
      }
      turn(stretches);
      return { stretches, isBackward: level % 2 === 1 };
    },
    passBreak() {
      at++;
    },
  };
}

/** From the order in which they are read to that in which they are seen. */
function turn(stretches: { level: number }[]) {
  const deepest = stretches.reduce((most, { level }) => Math.max(most, level), 0);
  for (let level = deepest; level > 0; level--) {
    for (let start = 0; start < stretches.length; start++) {
      let end = start;
      while (end < stretches.length && stretches[end].level >= level) end++;
      for (let left = start, right = end - 1; left < right; left++, right--) {
        [stretches[left], stretches[right]] = [stretches[right], stretches[left]];
      }
      start = end;
    }
  }
}
