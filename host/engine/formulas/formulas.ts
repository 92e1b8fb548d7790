/** Formulas for texts and pictures. The library behind them is large: it is fetched when the first one is asked for. */
import type { Formula } from './formula.ts';

type Library = typeof import('./mathjax.ts');

const KEPT = 1000;

let library: Library | null = null;
let coming: Promise<boolean> | null = null;
const kept = new Map<string, Formula | null>();
const waiting = new Set<() => void>();

/** Whether the library is there. No connection, perhaps: whoever needs a formula next asks again. */
export function loadFormulas(): Promise<boolean> {
  coming ??= import('./mathjax.ts').then(
    (loaded) => {
      library = loaded;
      for (const tell of waiting) tell();
      return true;
    },
    () => {
      coming = null;
      return false;
    },
  );
  return coming;
}

export const areFormulasHere = () => library !== null;

/** Called once the library has come; formulas that could not be laid out before can be now. */
export function onFormulas(listener: () => void): () => void {
  waiting.add(listener);
  return () => {
    waiting.delete(listener);
  };
}

/** `wrap` is the longest line in em, 0 for one line. Nothing for broken TeX, and until the library is there. */
export function formulaOf(tex: string, isDisplayed: boolean, wrap = 0): Formula | null {
  if (!library) {
    void loadFormulas();
    return null;
  }
  const key = `${Number(isDisplayed)}|${wrap}|${tex}`;
  let formula = kept.get(key);
  if (formula === undefined) {
    formula = library.layOut(tex, isDisplayed, wrap);
    if (kept.size >= KEPT) kept.delete(kept.keys().next().value!);
    kept.set(key, formula);
  }
  return formula;
}
