import { attempt } from './attempt';

/**
 * The texts of the elements of a JSON list without its brackets. One scan, because a whole drawing is far too long to be
 * parsed just to be taken apart. What never closes is dropped.
 */
export function splitTopLevelElements(text: string): string[] {
  const elements: string[] = [];
  let depth = 0;
  let start = 0;
  for (let at = 0; at < text.length; at++) {
    switch (text.charCodeAt(at)) {
      case 0x22: // "
        at = endOfString(text, at);
        break;
      case 0x7b: // {
      case 0x5b: // [
        if (depth++ === 0) start = at;
        break;
      case 0x7d: // }
      case 0x5d: // ]
        if (depth > 0 && --depth === 0) elements.push(text.slice(start, at + 1));
        break;
    }
  }
  return elements;
}

/** Where the closing quote stands, or the end of the text. */
function endOfString(text: string, open: number): number {
  for (let at = open + 1; at < text.length; at++) {
    const code = text.charCodeAt(at);
    if (code === 0x22) return at;
    if (code === 0x5c) at++; // a backslash takes the next character along
  }
  return text.length;
}

/** Reads only those elements of a JSON list that the pattern finds, for whoever needs a few of very many. */
export function parseElementsWith<T>(list: string, pattern: RegExp): T[] {
  if (!pattern.test(list)) return [];
  return splitTopLevelElements(list.slice(1, -1)).flatMap((element) => {
    const parsed = pattern.test(element) ? attempt(() => JSON.parse(element) as T) : undefined;
    return parsed === undefined ? [] : [parsed];
  });
}
