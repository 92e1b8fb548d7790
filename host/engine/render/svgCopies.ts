/** A few lines of SVG can ask for thousands of millions of shapes, by copies of copies; drawing them never ends. */

/** Browsers take much longer over a copy than over a shape that is written out. */
const MOST_COPIES = 20_000;

const REFERENCE = /#([^\s)"']+)/g;

/** Whether a picture from elsewhere asks for no more copies than a page can bear. */
export function isSvgBearable(svg: string): boolean {
  if (!/<(?:\w+:)?(?:use|pattern|mask|marker)\b/.test(svg)) return true;
  const page = new DOMParser().parseFromString(svg, 'image/svg+xml');
  const sizes = new Map<Element, number>();

  /** The element with all in it, what it refers to counted again each time. */
  function sizeOf(element: Element): number {
    const known = sizes.get(element);
    if (known !== undefined) return known;
    // Whatever leads back to itself is not drawn.
    sizes.set(element, 0);
    let size = 1;
    for (const child of element.children) size += sizeOf(child);
    for (const { value } of element.attributes) {
      for (const [, id] of value.matchAll(REFERENCE)) {
        const target = page.getElementById(id);
        // Colours that run into each other are no shapes.
        if (target && !target.localName.endsWith('Gradient')) size += sizeOf(target);
      }
    }
    sizes.set(element, size);
    return size;
  }

  try {
    return sizeOf(page.documentElement) - page.getElementsByTagName('*').length <= MOST_COPIES;
  } catch {
    // Nested deeper than can be followed.
    return false;
  }
}
