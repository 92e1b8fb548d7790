/** A few lines of SVG can ask for more than a page can bear, by copies of copies or blurs of everything. */

/** Browsers take much longer over a copy than over a shape that is written out. */
const MOST_COPIES = 20_000;
const CLIP_COST = 4;
/** Of a shape that is written out, more or less. */
const SHAPE_LETTERS = 50;
/** A blur costs as its area does: one half as large again as the picture uses up all. */
const BLUR_COST = MOST_COPIES / 2;
/** Steps of a filter that are usual, and what each further one costs. */
const USUAL_STEPS = 10;
const STEP_COST = 20;

/** Nothing else can ask for much; entities may hide anything. */
const HEAVY = /<(?:\w+:)?(?:use|pattern|mask|marker|clipPath|filter)\b|blur\(|drop-shadow\(|<!ENTITY/;
const REFERENCE = /#([^\s)"']+)/g;
const CSS_BLUR = /(?:blur|drop-shadow)\(([^)]*)/g;

/** The longest number in it. */
const longest = (text: string | null) => Math.max(0, ...(text?.match(/[\d.]+(?:e\d+)?/gi) ?? []).map(Number));

/** What style sheets say to an element, beside its own attributes. */
function readStyles(page: Document): Map<Element, string> {
  const said = new Map<Element, string>();
  const read = (rules: CSSRuleList) => {
    for (const rule of rules) {
      if ('cssRules' in rule) read(rule.cssRules as CSSRuleList);
      if (!(rule instanceof CSSStyleRule)) continue;
      const { cssText } = rule.style;
      if (!cssText.includes('(')) continue;
      for (const element of page.querySelectorAll(rule.selectorText)) {
        said.set(element, `${said.get(element) ?? ''} ${cssText}`);
      }
    }
  };
  for (const { textContent } of page.querySelectorAll('style')) {
    const sheet = new CSSStyleSheet();
    sheet.replaceSync(textContent ?? '');
    read(sheet.cssRules);
  }
  return said;
}

/**
 * How many shapes a picture from elsewhere draws, blurs and copies counted among them; `Infinity` where it asks for more
 * of these than a page can bear.
 */
export function svgWork(svg: string): number {
  const written = svg.length / SHAPE_LETTERS;
  // Where there is no page, nothing is drawn.
  if (!HEAVY.test(svg) || typeof DOMParser === 'undefined') return written;
  const page = new DOMParser().parseFromString(svg, 'image/svg+xml');
  const root = page.documentElement;
  const box = root
    .getAttribute('viewBox')
    ?.trim()
    .split(/[\s,]+/)
    .slice(2)
    .map(Number);
  const side = Math.max(...(box ?? ['width', 'height'].map((name) => longest(root.getAttribute(name))))) || 300;
  const sizes = new Map<Element, number>();

  const blur = (by: number) => BLUR_COST * (by / side) ** 2;

  function filterCost(filter: Element): number {
    let cost = STEP_COST * Math.max(0, filter.children.length - USUAL_STEPS);
    for (const step of filter.children) {
      cost += blur(longest(step.getAttribute('stdDeviation')) + longest(step.getAttribute('radius')));
    }
    return cost;
  }

  function costOf(target: Element): number {
    // Colours that run into each other are no shapes.
    if (target.localName.endsWith('Gradient')) return 0;
    if (target.localName === 'filter') return filterCost(target);
    // Cutting by a single shape costs nothing, by many more than drawing them.
    if (target.localName === 'clipPath') return CLIP_COST * Math.max(0, sizeOf(target) - 2);
    return sizeOf(target);
  }

  /** The element with all in it, what it refers to counted again each time. */
  function sizeOf(element: Element): number {
    const known = sizes.get(element);
    if (known !== undefined) return known;
    // Whatever leads back to itself is not drawn.
    sizes.set(element, 0);
    let size = 1;
    for (const child of element.children) size += sizeOf(child);
    const said = [...element.attributes].map(({ value }) => value);
    for (const text of [...said, styles.get(element) ?? '']) {
      for (const [, id] of text.matchAll(REFERENCE)) {
        const target = page.getElementById(id);
        if (target) size += costOf(target);
      }
      for (const [, length] of text.matchAll(CSS_BLUR)) size += blur(longest(length));
    }
    sizes.set(element, size);
    return size;
  }

  const styles = readStyles(page);
  try {
    const copies = sizeOf(root) - page.getElementsByTagName('*').length;
    return copies <= MOST_COPIES ? written + Math.max(0, copies) : Infinity;
  } catch {
    // Nested deeper than can be followed.
    return Infinity;
  }
}
