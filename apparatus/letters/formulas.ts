/** Sets chemical formulas as they are written by hand: H2SO4, SO42-, Mg2+, 2H2 + O2 -> 2H2O. */

/** `shift`: 1 = raised, -1 = sunk. */
export type Run = { text: string; shift: -1 | 0 | 1 };

const ARROWS: Record<string, string> = { '->': '→', '<->': '⇌', '<=>': '⇌' };
const PIECES = /(<->|<=>|->)|(\((?:s|l|g|aq)\))|([A-Za-z)\]])(\d*)([+\-−](?![A-Za-z0-9[]|\((?!(?:s|l|g|aq)\))))?/g;
/** A lone element, with the number of ions before it. */
const ELEMENT = /(?:^|[^A-Za-z\d)\]])\d*[A-Z][a-z]?$/;
/** cm3 and dm2 are no formulas, and pH7 is none either. */
const LENGTH = /(?:^|[^A-Za-z])[cdmk]?m$/;
const PH = /(?:^|[^A-Za-z])pH$/;

export function runsOf(text: string, states: 'normal' | 'subscript'): Run[] {
  const runs: Run[] = [];
  const add = (part: string, shift: Run['shift']) => {
    const last = runs[runs.length - 1];
    if (!part) return;
    if (last?.shift === shift) last.text += part;
    else runs.push({ text: part, shift });
  };
  let done = 0;
  for (const match of text.matchAll(PIECES)) {
    const [all, arrow, state, letter, digits, sign] = match;
    add(text.slice(done, match.index), 0);
    done = match.index + all.length;
    if (arrow) add(ARROWS[arrow], 0);
    else if (state) add(state, states === 'subscript' ? -1 : 0);
    else {
      const before = text.slice(0, match.index + 1);
      add(letter, 0);
      if (PH.test(before) || (LENGTH.test(before) && /^[23]$/.test(digits))) {
        add(digits, letter === 'm' ? 1 : 0);
        add(sign ?? '', 0);
        continue;
      }
      const charge = sign && (digits.length > 1 || letter === ']' || ELEMENT.test(before)) ? digits.slice(-1) : '';
      add(digits.slice(0, digits.length - charge.length), -1);
      if (sign) add(charge + sign.replace('-', '−'), 1);
    }
  }
  add(text.slice(done), 0);
  return runs;
}
