/**
 * Lays out TeX with MathJax, at once and without the network: every part of its font that it would fetch later is
 * imported here. This file brings megabytes with it, so it is only ever loaded by `formulas.ts`, on demand.
 */
import { MathJaxMhchemFontExtension } from '@mathjax/mathjax-mhchem-font-extension/js/svg.js';
import '@mathjax/mathjax-newcm-font/js/svg/dynamic/accents.js';
import '@mathjax/mathjax-newcm-font/js/svg/dynamic/arrows.js';
import '@mathjax/mathjax-newcm-font/js/svg/dynamic/calligraphic.js';
import '@mathjax/mathjax-newcm-font/js/svg/dynamic/cyrillic.js';
import '@mathjax/mathjax-newcm-font/js/svg/dynamic/double-struck.js';
import '@mathjax/mathjax-newcm-font/js/svg/dynamic/fraktur.js';
import '@mathjax/mathjax-newcm-font/js/svg/dynamic/latin.js';
import '@mathjax/mathjax-newcm-font/js/svg/dynamic/latin-b.js';
import '@mathjax/mathjax-newcm-font/js/svg/dynamic/latin-i.js';
import '@mathjax/mathjax-newcm-font/js/svg/dynamic/math.js';
import '@mathjax/mathjax-newcm-font/js/svg/dynamic/monospace.js';
import '@mathjax/mathjax-newcm-font/js/svg/dynamic/sans-serif.js';
import '@mathjax/mathjax-newcm-font/js/svg/dynamic/sans-serif-r.js';
import '@mathjax/mathjax-newcm-font/js/svg/dynamic/script.js';
import '@mathjax/mathjax-newcm-font/js/svg/dynamic/shapes.js';
import '@mathjax/mathjax-newcm-font/js/svg/dynamic/symbols.js';
import '@mathjax/mathjax-newcm-font/js/svg/dynamic/variants.js';
import { MathJaxNewcmFont } from '@mathjax/mathjax-newcm-font/js/svg.js';
import { liteAdaptor } from '@mathjax/src/js/adaptors/liteAdaptor.js';
import type { TextNode } from '@mathjax/src/js/core/MmlTree/MmlNode.js';
import { RegisterHTMLHandler } from '@mathjax/src/js/handlers/html.js';
import { TeX } from '@mathjax/src/js/input/tex.js';
import '@mathjax/src/js/input/tex/ams/AmsConfiguration.js';
import '@mathjax/src/js/input/tex/base/BaseConfiguration.js';
import '@mathjax/src/js/input/tex/mhchem/MhchemConfiguration.js';
import '@mathjax/src/js/input/tex/newcommand/NewcommandConfiguration.js';
import '@mathjax/src/js/input/tex/noundefined/NoUndefinedConfiguration.js';
import '@mathjax/src/js/input/tex/textmacros/TextMacrosConfiguration.js';
import { mathjax } from '@mathjax/src/js/mathjax.js';
import { SVG } from '@mathjax/src/js/output/svg.js';
import { holdsBackward } from '../text/direction.ts';
import { type Formula, fontOfSize, type Mark, type Matrix, times } from './formula.ts';

MathJaxNewcmFont.addExtension(MathJaxMhchemFontExtension);
// Of the parts that are not imported above nothing is left to look for.
const IMPORTED = new Set(
  'accents arrows calligraphic cyrillic double-struck fraktur latin latin-b latin-i math monospace sans-serif sans-serif-r script shapes symbols variants'.split(
    ' ',
  ),
);
const { dynamicFiles } = MathJaxNewcmFont as unknown as { dynamicFiles: Record<string, unknown> };
for (const part of Object.keys(dynamicFiles)) if (!IMPORTED.has(part)) delete dynamicFiles[part];
mathjax.asyncLoad = () => {};
mathjax.asyncIsSynchronous = true;

const adaptor = liteAdaptor();
RegisterHTMLHandler(adaptor);
const PACKAGES = ['base', 'ams', 'mhchem', 'newcommand', 'noundefined', 'textmacros'];
const output = new SVG({ fontCache: 'none', displayOverflow: 'linebreak', linebreaks: { inline: false } });
const sheet = mathjax.document('', { InputJax: new TeX({ packages: PACKAGES }), OutputJax: output });

/** Its font is smaller than those of texts with the same size. */
const SCALE = 1.1;
/** MathJax draws in thousandths of an em. */
const UNIT = SCALE / 1000;
/** Of the font's x, in em. */
const X_HEIGHT = 0.442;
const ENDLESS = 1e6;
/** How thick a table's lines are, in thousandths of an em. */
const RULE = 70;

/** Letters, symbols and groups of one formula; a few letters of TeX can ask for millions. */
const MOST_PARTS = 20_000;
/** Far more than any page holds, in em. */
const LARGEST = 100_000;

/** One for each formula: it remembers the names and labels that its formula defines. */
function createReader() {
  const reader = new TeX({
    packages: PACKAGES,
    formatError: (_: unknown, error: Error) => {
      throw error;
    },
  });
  reader.setAdaptor(adaptor);
  reader.setMmlFactory(sheet.mmlFactory);
  let parts = 0;
  const count = (more: number) => {
    parts += more;
    if (parts > MOST_PARTS) throw new Error('The formula has too many parts');
  };
  // Texts within formulas are read by a parser of their own.
  const { parseOptions } = reader;
  for (const { nodeFactory } of [parseOptions, parseOptions.packageData.get('textmacros').parseOptions]) {
    const [makeNode, makeText] = [nodeFactory.get('node'), nodeFactory.get('text')];
    nodeFactory.set('node', (...given: Parameters<typeof makeNode>) => {
      count(1);
      const node = makeNode(...given);
      // In one piece, or its words would follow each other from left to right.
      const [text] = node.childNodes;
      if (node.isKind('mtext') && text?.isKind('text') && holdsBackward((text as TextNode).getText())) {
        node.attributes.set('fontfamily', 'serif');
      }
      return node;
    });
    nodeFactory.set('text', (factory: typeof nodeFactory, text: string) => {
      count(text?.length ?? 0);
      return makeText(factory, text);
    });
  }
  return reader;
}

type Element = Parameters<typeof adaptor.childNodes>[0];

const numberOf = (element: Element, name: string) => Number.parseFloat(adaptor.getAttribute(element, name)) || 0;

/** Letters that its font lacks are the browser's, which alone knows how much room they take. */
const ruler = document.createElement('canvas').getContext('2d')!;
output.measureTextNode = (text) => {
  ruler.font = fontOfSize(1000);
  const { width, actualBoundingBoxAscent, actualBoundingBoxDescent } = ruler.measureText(
    adaptor.textContent(text as Element),
  );
  return { w: width / 1000, h: actualBoundingBoxAscent / 1000, d: actualBoundingBoxDescent / 1000 };
};
const viewBoxOf = (element: Element) => adaptor.getAttribute(element, 'viewBox').split(' ').map(Number);

function matrixOf(element: Element): Matrix {
  let matrix: Matrix = [1, 0, 0, 1, 0, 0];
  for (const [, name, list] of (adaptor.getAttribute(element, 'transform') ?? '').matchAll(/(\w+)\(([^)]*)\)/g)) {
    const [x = 0, y] = list!.split(/[ ,]+/).map(Number);
    const angle = (x * Math.PI) / 180;
    const step: Record<string, Matrix> = {
      translate: [1, 0, 0, 1, x, y ?? 0],
      scale: [x, 0, 0, y ?? x, 0, 0],
      rotate: [Math.cos(angle), Math.sin(angle), -Math.sin(angle), Math.cos(angle), 0, 0],
    };
    matrix = times(matrix, step[name!] ?? step.translate!);
  }
  return matrix;
}

/** Rules and frames of tables and boxes, whose looks MathJax leaves to a style sheet. */
function lineOf(element: Element) {
  const kind = adaptor.kind(element);
  const isFrame =
    kind === 'rect' && (adaptor.getAttribute(element, 'fill') === 'none' || 'data-frame' in element.attributes);
  if (kind !== 'line' && !isFrame) return null;
  const [x, y, width, height] = ['x', 'y', 'width', 'height'].map((name) => numberOf(element, name));
  const [x1, y1, x2, y2] = ['x1', 'y1', 'x2', 'y2'].map((name) => numberOf(element, name));
  const outline = isFrame ? `M${x} ${y}h${width}v${height}h${-width}z` : `M${x1} ${y1}L${x2} ${y2}`;
  const style = /mjx-(dashed|dotted)/.exec(adaptor.getAttribute(element, 'class'))?.[1];
  const thickness = numberOf(element, 'stroke-width') || numberOf(element, 'stroke-thickness') || RULE;
  const dashes = style === 'dashed' ? [2 * thickness] : style === 'dotted' ? [0, 2 * thickness] : [];
  return { outline, thickness, dashes };
}

function collect(element: Element, around: Matrix, window: Mark['window'], marks: Mark[]) {
  const matrix = times(around, matrixOf(element));
  const placed = { matrix, window };
  const line = lineOf(element);
  if (line) {
    marks.push({ ...placed, kind: 'line', ...line });
    return;
  }
  switch (adaptor.kind(element)) {
    case 'path':
      marks.push({ ...placed, kind: 'path', outline: adaptor.getAttribute(element, 'd') });
      return;
    case 'rect': {
      const box = { x: numberOf(element, 'x'), y: numberOf(element, 'y') };
      const size = { width: numberOf(element, 'width'), height: numberOf(element, 'height') };
      marks.push({ ...placed, kind: 'rect', ...box, ...size });
      return;
    }
    case 'text': {
      const size = numberOf(element, 'font-size') || 1000;
      marks.push({ ...placed, kind: 'text', text: adaptor.textContent(element), size });
      return;
    }
    case 'svg': {
      const [x, y, width, height] = viewBoxOf(element) as [number, number, number, number];
      const shift: Matrix = [1, 0, 0, 1, numberOf(element, 'x') - x, numberOf(element, 'y') - y];
      const inner = times(matrix, shift);
      for (const child of childrenOf(element)) {
        collect(child, inner, { matrix: inner, x, y, width, height }, marks);
      }
      return;
    }
  }
  for (const child of childrenOf(element)) collect(child, matrix, window, marks);
}

const childrenOf = (element: Element) =>
  adaptor.childNodes(element).filter((child) => adaptor.kind(child) !== '#text') as Element[];

function convert(tex: string, isDisplayed: boolean, wrap: number): Element | null {
  sheet.inputJax[0] = createReader();
  try {
    // An em of one pixel: drawings are never less than a pixel wide and high.
    const container = sheet.convert(tex, {
      display: isDisplayed,
      em: 1,
      ex: X_HEIGHT,
      containerWidth: wrap > 0 ? wrap / SCALE : ENDLESS,
      scale: 1,
    }) as Element;
    return adaptor.firstChild(container) as Element;
  } catch {
    // Broken, too many parts, or nested too deep: it shows as it is written.
    return null;
  }
}

/** `wrap` is the longest line in em, 0 for one line. Nothing when the TeX can't be read, or asks for too much. */
export function layOut(tex: string, isDisplayed: boolean, wrap: number): Formula | null {
  const root = tex.length <= MOST_PARTS ? convert(tex, isDisplayed, wrap) : null;
  if (!root) return null;
  const [x, y, width, height] = viewBoxOf(root) as [number, number, number, number];
  if (!(Math.max(width, height) * UNIT <= LARGEST)) return null;
  const marks: Mark[] = [];
  const toEm: Matrix = [UNIT, 0, 0, UNIT, -x * UNIT, 0];
  for (const child of childrenOf(root)) collect(child, toEm, undefined, marks);
  return { width: width * UNIT, height: -y * UNIT, depth: (y + height) * UNIT, marks };
}
