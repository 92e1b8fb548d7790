/** Breaks a text into lines and places its words. Measuring and drawing both follow this one layout. */
import type { Formula } from '../formulas/formula.ts';
import { formulaInText } from '../formulas/formulas.ts';
import { readDirections } from './direction.ts';
import { splitFormulas } from './formulaParts.ts';
import { type Look, readRuns, type TextSource } from './runs.ts';

export interface Piece extends Look {
  text: string;
  font: string;
  x: number;
  /** Of the baseline. */
  y: number;
  width: number;
  /** Drawn in place of the text. */
  formula?: Formula;
}

export interface TextLayout {
  pieces: Piece[];
  width: number;
  height: number;
}

/** A line holds about as many characters as one reads with ease; longer ones are wrapped. */
const LONGEST_LINE = 30;
const LINE_HEIGHT = 1.3;
const ASCENT = 0.95;
const DEFAULT_FAMILY = '"IBM Plex Sans Variable", "IBM Plex Sans", system-ui, sans-serif';
/** Between a formula and the lines above and below it, over its size. */
const FORMULA_GAP = 0.15;
/** No line holds as many letters, unless they are too small to be seen; measuring them together would take forever. */
const LONGEST_PIECE = 300;
/** Of TeX in one text; even a short formula takes as long as so many letters. */
const MOST_TEX = 20_000;
const FORMULA_COST = 20;
const KEPT = 300;

const kept = new Map<string, TextLayout>();
let ruler: CanvasRenderingContext2D | null = null;
/** The ruler's, as it was given: setting one takes longer than measuring a word. */
let rulerFont = '';

const fontOf = ({ bold, italic, size, family }: Look) =>
  `${italic ? 'italic ' : ''}${bold ? '700 ' : ''}${size}px ${family ? `${family}, ` : ''}${DEFAULT_FAMILY}`;

function measureWidth(font: string, text: string): number {
  if (!ruler) {
    ruler = document.createElement('canvas').getContext('2d')!;
    // Widths that grow evenly with the size, so that a text breaks alike at every zoom.
    ruler.textRendering = 'geometricPrecision';
  }
  if (font !== rulerFont) {
    ruler.font = font;
    rulerFont = font;
  }
  return ruler.measureText(text).width;
}

const segmenter = new Intl.Segmenter();
/** However many characters each is. */
const lettersOf = (text: string) => [...segmenter.segment(text)].map(({ segment }) => segment);

/** With the blanks behind them. */
const wordsOf = (text: string) => text.match(/\S+\s*|\s+/g) ?? [];

function lay(source: TextSource): TextLayout {
  const runs = readRuns(source);
  const base = 'fontSize' in source ? source.fontSize : (runs[0]?.size ?? 24);
  const longest = LONGEST_LINE * base;
  const directions = readDirections(runs.map(({ text }) => text));
  const pieces: Piece[] = [];
  const flushRight: Piece[] = [];
  let line: Piece[] = [];
  let x = 0;
  let top = 0;
  let width = 0;
  let tex = 0;

  function endLine(size: number) {
    const tallest = line.reduce((most, piece) => Math.max(most, piece.size + Math.abs(piece.raise)), 0) || size;
    let above = tallest * (ASCENT + (LINE_HEIGHT - 1.2) / 2);
    let below = tallest * LINE_HEIGHT - above;
    for (const { formula, size, raise } of line) {
      if (!formula) continue;
      above = Math.max(above, (formula.height + FORMULA_GAP) * size + raise);
      below = Math.max(below, (formula.depth + FORMULA_GAP) * size - raise);
    }
    for (const piece of line) piece.y = top + above - piece.raise;
    const last = line[line.length - 1];
    if (last)
      width = Math.max(width, last.x + (last.formula ? last.width : measureWidth(last.font, last.text.trimEnd())));
    pieces.push(...(directions ? asSeen(line) : line));
    top += above + below;
    line = [];
    x = 0;
  }

  function asSeen(line: Piece[]): Piece[] {
    const { stretches, isBackward } = directions!.nextLine(line);
    const seen = stretches.map(({ part, text, level }) => {
      // Between such marks every program that shows texts keeps signs and blanks on their sides.
      const marked = level % 2 && !part.formula ? `\u200f${text}\u200f` : text;
      return { ...part, text: marked, width: text === part.text ? part.width : measureWidth(part.font, marked) };
    });
    let x = isBackward ? -seen.reduce((sum, piece) => sum + piece.width, 0) : 0;
    for (const piece of seen) {
      piece.x = x;
      x += piece.width;
    }
    if (isBackward) flushRight.push(...seen);
    return seen;
  }

  for (const run of runs) {
    if (run.text === '\n') {
      endLine(run.size);
      directions?.passBreak();
      continue;
    }
    const font = fontOf(run);
    const { text, ...look } = run;
    for (const part of splitFormulas(text)) {
      tex += part.tex ? part.tex.length + FORMULA_COST : 0;
      const formula =
        part.tex && tex <= MOST_TEX && formulaInText(part.tex, part.isDisplayed!, part.isDisplayed ? LONGEST_LINE : 0);
      if (formula) addFormula(part.text, formula, look, font);
      else addText(part.text, look, font);
    }
  }

  function addFormula(text: string, formula: Formula, look: Look, font: string) {
    const wide = formula.width * look.size;
    if (line.length > 0 && x + wide > longest) endLine(look.size);
    line.push({ ...look, text, font, x, y: 0, width: wide, formula });
    x += wide;
  }

  /** One piece per run and line keeps the spacing between letters as the font means it. */
  function openPiece(look: Look, font: string): Piece | null {
    const before = line[line.length - 1];
    const isOpen =
      before?.font === font &&
      !before.formula &&
      before.text.length < LONGEST_PIECE &&
      before.color === look.color &&
      before.underline === look.underline &&
      before.raise === look.raise;
    return isOpen ? before : null;
  }

  function addWord(word: string, look: Look, font: string) {
    const before = openPiece(look, font);
    if (before) {
      before.text += word;
      before.width = measureWidth(font, before.text);
      x = before.x + before.width;
    } else {
      const wide = measureWidth(font, word);
      line.push({ ...look, text: word, font, x, y: 0, width: wide });
      x += wide;
    }
  }

  /** Longer than a line: each line takes as many of its letters as it has room for. */
  function addLetters(word: string, look: Look, font: string) {
    const widths = new Map<string, number>();
    let taken = '';
    let end = x;
    for (const letter of lettersOf(word)) {
      const wide = widths.get(letter) ?? measureWidth(font, letter.trimEnd());
      widths.set(letter, wide);
      const seemsFull = end + wide > longest && line.length + taken.length > 0;
      if (seemsFull || taken.length >= LONGEST_PIECE) {
        if (taken) addWord(taken, look, font);
        taken = '';
        // Side by side, letters may take less room than alone.
        if (x + wide > longest) endLine(look.size);
        end = x;
      }
      taken += letter;
      end += wide;
    }
    addWord(taken, look, font);
  }

  function addText(text: string, look: Look, font: string) {
    for (const word of wordsOf(text)) {
      const wide = word.length > LONGEST_PIECE ? Infinity : measureWidth(font, word.trimEnd());
      if (wide > longest) {
        addLetters(word, look, font);
        continue;
      }
      if (line.length > 0 && x + wide > longest) endLine(look.size);
      addWord(word, look, font);
    }
  }
  if (line.length > 0 || top === 0) endLine(base);
  for (const piece of flushRight) piece.x += width;
  return { pieces, width: Math.max(width, base / 4), height: top };
}

export function layoutOf(source: TextSource): TextLayout {
  const key = JSON.stringify(
    'fontSize' in source
      ? [source.html, source.fontSize, source.fontFamily, source.color]
      : [source.paragraph, source.html],
  );
  let layout = kept.get(key);
  if (!layout) {
    layout = lay(source);
    if (kept.size >= KEPT) kept.delete(kept.keys().next().value!);
    kept.set(key, layout);
  }
  return layout;
}

export const holdsFormula = (source: TextSource) =>
  readRuns(source).some(({ text }) => splitFormulas(text).some(({ tex }) => tex));

/** Other fonts have arrived: widths are no longer what they were. */
export function forgetLayouts() {
  kept.clear();
  rulerFont = '';
}
