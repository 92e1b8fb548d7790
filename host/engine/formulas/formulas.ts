/** Formulas for texts and pictures. The library behind them is large: it is fetched when the first one is asked for. */
import type { Formula } from './formula.ts';

type Library = typeof import('./mathjax.ts');
type Request = Parameters<Library['layOut']>;

/** Letters and lines of all formulas that are kept, a few more for each; a page of school formulas has some thousands. */
const MOST_MARKS = 500_000;
const EACH = 10;
/** So long texts may hold up the page at a stretch, ms: formulas that are left show as TeX until they are laid out, too. */
const STRETCH = 200;

let library: Library | null = null;
let coming: Promise<boolean> | null = null;
const kept = new Map<string, Formula | null>();
let marks = 0;
const owed = new Map<string, Request>();
/** Until then texts may have more; null while they have all they asked for. */
let stretchEnd: number | null = null;
/** Of the marks, those that were owed a moment ago. */
let fresh = 0;
const waiting = new Set<() => void>();

function tellAll() {
  for (const tell of waiting) tell();
}

function loadLibrary(): Promise<boolean> {
  coming ??= import('./mathjax.ts').then(
    (loaded) => {
      library = loaded;
      tellAll();
      return true;
    },
    () => {
      coming = null;
      return false;
    },
  );
  return coming;
}

/**
 * Whether the library is there, and with it all that texts have asked for. No connection, perhaps: whoever needs a formula
 * next asks again.
 */
export async function loadFormulas(): Promise<boolean> {
  const isHere = await loadLibrary();
  while (owed.size > 0) await new Promise((resolve) => setTimeout(resolve));
  return isHere;
}

export const areFormulasHere = () => library !== null && owed.size === 0;
/** Texts have asked for some that they do without as yet. */
export const areFormulasComing = () => coming !== null && !areFormulasHere();

/** Called when there are formulas that texts had to do without. */
export function onFormulas(listener: () => void): () => void {
  waiting.add(listener);
  return () => {
    waiting.delete(listener);
  };
}

const keyOf = (...[tex, isDisplayed, wrap]: Request) => `${Number(isDisplayed)}|${wrap}|${tex}`;
const weightOf = (formula: Formula | null) => EACH + (formula?.marks.length ?? 0);

function keep(key: string, formula: Formula | null) {
  kept.set(key, formula);
  marks += weightOf(formula);
  for (const [oldest, gone] of kept) {
    if (marks <= MOST_MARKS) return;
    kept.delete(oldest);
    marks -= weightOf(gone);
  }
}

/** `wrap` is the longest line in em, 0 for one line. Nothing for broken TeX, and until the library is there. */
export function formulaOf(tex: string, isDisplayed: boolean, wrap = 0): Formula | null {
  if (!library) {
    void loadLibrary();
    return null;
  }
  const key = keyOf(tex, isDisplayed, wrap);
  if (!kept.has(key)) keep(key, library.layOut(tex, isDisplayed, wrap));
  return kept.get(key)!;
}

/** As `formulaOf`. A drawing may hold thousands: some may come later. */
export function formulaInText(...request: Request): Formula | null {
  const key = keyOf(...request);
  if (library && !kept.has(key)) {
    if (stretchEnd === null) {
      stretchEnd = performance.now() + STRETCH;
      setTimeout(layOutOwed);
    }
    if (performance.now() > stretchEnd) {
      owed.set(key, request);
      return null;
    }
  }
  return formulaOf(...request);
}

function layOutOwed() {
  const end = performance.now() + STRETCH / 4;
  for (const [key, request] of owed) {
    if (performance.now() > end) return void setTimeout(layOutOwed);
    owed.delete(key);
    // More than can be kept would be laid out again and again: the rest stays as it is written.
    if (fresh > MOST_MARKS / 2) keep(key, null);
    else fresh += weightOf(formulaOf(...request));
  }
  stretchEnd = null;
  if (fresh === 0) return;
  fresh = 0;
  tellAll();
}
