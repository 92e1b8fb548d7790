/** Finds the formulas in a text: $$…$$ and \[…\] stand by themselves, \(…\) and $…$ within a line. */
export interface MathSegment {
  kind: 'text' | 'inline' | 'block';
  /** The text, or the formula's TeX. */
  value: string;
}

const MARKED = /\$\$([\s\S]+?)\$\$|\\\[([\s\S]+?)\\\]|\\\(([\s\S]+?)\\\)/;
const ANY = new RegExp(`${MARKED.source}|${/\$([^$\n\r]+?)\$/.source}`);
const FORMULA = new RegExp(ANY, 'g');
/** Who types "a shirt costs $5 and trousers $10" means prices. */
const TYPED_FORMULA = new RegExp(`${MARKED.source}|${/\$(?!\s)([^$\n\r]+?)(?<!\s)\$(?!\d)/.source}`, 'g');

export const hasMath = (text: string) => ANY.test(text);

export function parseMath(text: string, isTyped = false): MathSegment[] {
  const segments: MathSegment[] = [];
  let end = 0;
  for (const match of text.matchAll(isTyped ? TYPED_FORMULA : FORMULA)) {
    if (match.index > end) segments.push({ kind: 'text', value: text.slice(end, match.index) });
    end = match.index + match[0].length;
    const block = match[1] ?? match[2];
    const value = block ?? match[3] ?? match[4]!;
    segments.push({ kind: block === undefined ? 'inline' : 'block', value: value.trim() });
  }
  if (end < text.length) segments.push({ kind: 'text', value: text.slice(end) });
  return segments;
}
