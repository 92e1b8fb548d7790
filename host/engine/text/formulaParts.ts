/** Finds the formulas in a line of text: $…$ within it, $$…$$ displayed. A price is none. */
export interface TextPart {
  text: string;
  /** Of a formula. */
  tex?: string;
  isDisplayed?: boolean;
}

// Opens right before and closes right after something that is no blank, and never closes before a digit.
const FORMULA = /\$\$(?!\s)([^$]+)(?<!\s)\$\$(?!\d)|\$(?!\s)([^$]+)(?<!\s)\$(?!\d)/g;

export function splitFormulas(text: string): TextPart[] {
  if (!text.includes('$')) return [{ text }];
  const parts: TextPart[] = [];
  let end = 0;
  for (const match of text.matchAll(FORMULA)) {
    if (match.index > end) parts.push({ text: text.slice(end, match.index) });
    end = match.index + match[0].length;
    parts.push({ text: match[0], tex: match[1] ?? match[2], isDisplayed: match[1] !== undefined });
  }
  if (end < text.length) parts.push({ text: text.slice(end) });
  return parts;
}
