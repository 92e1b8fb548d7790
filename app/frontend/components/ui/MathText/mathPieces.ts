/** Sorts a text with formulas into what is laid out one after the other. */
import type { FormulaImage } from './formulaImages';
import { type MathSegment, parseMath } from './parseMath';

export interface ShownFormula {
  kind: 'formula';
  image: FormulaImage;
  isBlock: boolean;
  /** dp; `baseline` from the top. */
  w: number;
  h: number;
  baseline: number;
  /** Free room above and below. */
  air: number;
}

export type MathPiece =
  | { kind: 'plain' | 'word' | 'source'; text: string }
  | { kind: 'space' }
  /** Ends the line; with `para` a gap follows. */
  | { kind: 'br'; para: boolean }
  | ShownFormula;

/** Nothing when the formula can't be shown yet. */
type ShowFormula = (segment: MathSegment) => ShownFormula | null;

/** Holds its width also at the end of a text, where others lose it. */
export const BLANK = '\u00a0';

const TOO_MANY_BREAKS = /\n(?:[ \t]*\n){2,}/g;

export function mathPieces(text: string, singleLine: boolean, show: ShowFormula, isTyped?: boolean): MathPiece[] {
  const segments = parseMath(text, isTyped);
  if (segments.every(({ kind }) => kind === 'text')) return [{ kind: 'plain', text }];
  const pieces: MathPiece[] = [];
  for (const segment of segments) {
    if (segment.kind !== 'text') pieces.push(show(segment) ?? { kind: 'source', text: segment.value });
    else if (singleLine) pieces.push({ kind: 'plain', text: segment.value.replace(/\s+/g, ' ') });
    else addLines(segment.value, pieces);
  }
  return pieces;
}

function addLines(text: string, pieces: MathPiece[]) {
  const lines = text.replace(/\r\n?/g, '\n').replace(TOO_MANY_BREAKS, '\n\n').split('\n');
  lines.forEach((line, at) => {
    const isBlank = !line.trim();
    // Breaks at the very start of the whole text show nothing.
    if (at > 0 && pieces.length > 0) {
      const isGap = isBlank && at < lines.length - 1;
      if (isGap) pieces.push({ kind: 'br', para: true });
      // A gap has ended the line already.
      else if (at === 1 || lines[at - 1]!.trim()) pieces.push({ kind: 'br', para: false });
      if (isGap) return;
    }
    // A word keeps the blank behind it: alone it could begin a line.
    for (const part of line.match(/\S+\s*|\s+/g) ?? []) {
      const text = part.trimEnd();
      const before = pieces.at(-1);
      // A displayed formula has ended its line, and the next begins without a blank.
      if (!text && before?.kind === 'formula' && before.isBlock) continue;
      pieces.push(text ? { kind: 'word', text: text === part ? text : text + BLANK } : { kind: 'space' });
    }
  });
}

/** Pieces that no line break may part, such as a formula and the full stop behind it. */
export function joinPieces(pieces: readonly MathPiece[]): MathPiece[][] {
  const joined: MathPiece[][] = [];
  let isOpen = false;
  for (const piece of pieces) {
    const isSolid = piece.kind === 'word' || piece.kind === 'source' || (piece.kind === 'formula' && !piece.isBlock);
    if (isSolid && isOpen) joined.at(-1)!.push(piece);
    else joined.push([piece]);
    isOpen = isSolid && !(piece.kind === 'word' && piece.text.endsWith(BLANK));
  }
  return joined;
}
