/** Reads a text item into runs of one look each. The markup has been reduced to harmless tags before it comes here. */
import type { RichTextNode, TextNode } from '../model.ts';

export interface Look {
  bold: boolean;
  italic: boolean;
  underline: boolean;
  /** Canvas units. */
  size: number;
  family: string;
  /** CSS colour. */
  color: string;
  /** How far the baseline is raised, in canvas units. */
  raise: number;
}

export interface Run extends Look {
  /** "\n" alone ends a line. */
  text: string;
}

export type TextSource =
  | (Pick<TextNode, 'html' | 'fontSize' | 'fontFamily'> & Partial<Pick<TextNode, 'color'>>)
  | Pick<RichTextNode, 'paragraph' | 'html'>;

const PARAGRAPH_SIZE = 24;
/**
 * Factors on the size around the element, not on a fixed base: "large" inside text of 20 gives 24.
 */
const NAMED_SIZES: Record<string, number> = {
  'xx-small': 0.6,
  'x-small': 0.75,
  small: 0.875,
  smaller: 0.83,
  medium: 1,
  large: 1.2,
  larger: 1.2,
  'x-large': 1.5,
  'xx-large': 2,
  'xxx-large': 3,
};
/**
 * Each turns a number into canvas units from the size around it and the base size of the whole
 * text: 12pt is 16 wherever it stands, 2em inside 10 is 20.
 */
const UNITS: Record<string, (value: number, around: number, base: number) => number> = {
  px: (value) => value,
  pt: (value) => (value * 4) / 3,
  em: (value, around) => value * around,
  '%': (value, around) => (value / 100) * around,
  rem: (value, _around, base) => value * base,
};

/**
 * An unknown word keeps the size around. So does a result that is zero, not a number (as from
 * "1.2.3px") or 10,000 and more, so one bad style cannot spoil the text.
 */
function readSize(text: string, around: number, base: number): number {
  const match = /^([\d.]+)(px|pt|em|rem|%)$/.exec(text);
  const size = match ? UNITS[match[2]](Number(match[1]), around, base) : (NAMED_SIZES[text] ?? 1) * around;
  return size > 0 && size < 10_000 ? size : around;
}

/**
 * Works on a copy, so siblings still start from the parent's look. The inline style is read before
 * the tag, because SUB and SUP shrink whatever size the style has set.
 */
function lookOf(element: HTMLElement, around: Look, base: number): Look {
  const look = { ...around };
  const { color, fontSize, fontFamily } = element.style;
  if (color) look.color = color;
  if (fontFamily) look.family = fontFamily;
  if (fontSize) look.size = readSize(fontSize, around.size, base);
  switch (element.tagName) {
    case 'B':
    case 'STRONG':
      look.bold = true;
      break;
    case 'I':
    case 'EM':
      look.italic = true;
      break;
    case 'U':
      look.underline = true;
      break;
    case 'SUB':
      look.raise -= around.size * 0.2;
      look.size *= 0.7;
      break;
    case 'SUP':
      // The raise is measured from the size around and adds up when nested: inside 20, one SUP
      // gives raise 7 and size 14, and a second within it raise 11.9 and size 9.8.
      look.raise += around.size * 0.35;
      look.size *= 0.7;
      break;
  }
  return look;
}

/** Reads all texts, and runs and loads nothing; making a page for each would take longer than all else about it. */
let reader: HTMLElement | null = null;

function readHtml(html: string, base: Look): Run[] {
  const runs: Run[] = [];
  // No runs yet counts as an ended line, so a block at the very start adds no empty line before
  // itself.
  const endsLine = () => runs.length === 0 || runs[runs.length - 1].text === '\n';
  const add = (text: string, look: Look) => runs.push({ ...look, text });

  function walk(parent: ParentNode & globalThis.Node, look: Look) {
    for (const child of parent.childNodes) {
      if (child instanceof Text) {
        // A newline within the text is a real line break here, not a space. Empty pieces give no
        // run: "a\n\nb" becomes a, break, break, b.
        child.data.split('\n').forEach((text, index) => {
          if (index > 0) add('\n', look);
          if (text) add(text.replace(/\u00a0/g, ' '), look);
        });
      } else if (child instanceof HTMLElement) {
        if (child.tagName === 'BR') {
          add('\n', look);
          continue;
        }
        const isBlock = child.tagName === 'P' || child.tagName === 'DIV';
        // A block starts on a line of its own and ends it only if something follows. Two
        // paragraphs "a" and "b" give a, break, b: the first adds the break, and the second finds
        // the line already ended.
        if (isBlock && !endsLine()) add('\n', look);
        walk(child, lookOf(child, look, base.size));
        // The line break that keeps an empty paragraph open is its end as well.
        if (isBlock && child.nextSibling && !endsLine()) add('\n', look);
      }
    }
  }

  reader ??= document.implementation.createHTMLDocument().body;
  // A page begins with its first letter.
  reader.innerHTML = html.replace(/^[ \t\n\f\r]+/, '');
  // The reader is shared, but each call replaces its content and the walk finishes before
  // returning, so no text sees another's nodes.
  walk(reader, base);
  return runs;
}

/**
 * Unsigned shifts keep the top byte right when the number is negative: -16777216 gives alpha 255 /
 * 255, opaque black.
 */
const cssColor = (argb: number) =>
  `rgb(${(argb >>> 16) & 255} ${(argb >>> 8) & 255} ${argb & 255} / ${(argb >>> 24) / 255})`;

export function readRuns(source: TextSource): Run[] {
  const plain = { bold: false, italic: false, underline: false, raise: 0 };
  if ('fontSize' in source) {
    // Colour parts run from 0 to 1 and are scaled to 255 for CSS, while alpha stays as it is.
    // Without a colour the text is opaque black.
    const [r, g, b, a] = source.color ?? [0, 0, 0, 1];
    const color = `rgb(${r * 255} ${g * 255} ${b * 255} / ${a})`;
    return readHtml(source.html, { ...plain, size: source.fontSize, family: source.fontFamily, color });
  }
  const { runs } = source.paragraph;
  // A missing, zero or negative size becomes 24. Without a run, as in an empty paragraph, the
  // defaults alone apply.
  const look = (run: (typeof runs)[number] | undefined): Look => ({
    ...plain,
    size: run?.size && run.size > 0 ? run.size : PARAGRAPH_SIZE,
    family: run?.family ?? '',
    color: run?.color === undefined ? 'rgb(0 0 0)' : cssColor(run.color),
  });
  // Markup wins over the paragraph's own runs, of which only the first still counts, as the look
  // that the markup starts from.
  if (source.html !== undefined) return readHtml(source.html, look(runs[0]));
  return runs.flatMap((run) => {
    if (run.kind === 'br') return [{ ...look(run), text: '\n' }];
    const lines = (run.text ?? '').split('\n');
    return lines.flatMap((text, index) => [
      ...(index > 0 ? [{ ...look(run), text: '\n' }] : []),
      ...(text ? [{ ...look(run), text }] : []),
    ]);
  });
}
