/**
 * An SVG of nothing but paths, as apparatus is, is drawn straight: at once, and sharp at every size. As an image each would
 * be a document of its own, and the browser looks after all documents in every task of the page.
 */
import type { ImageNode } from '../model.ts';

/** Fills a box of that size, from its corner on. */
export type LineArt = (context: CanvasRenderingContext2D, width: number, height: number) => void;
type Draw = (context: CanvasRenderingContext2D) => void;
/**
 * A gradient is made by a context, so what was read from the SVG is kept as a function that runs
 * at each fill.
 */
type Blend = (context: CanvasRenderingContext2D) => CanvasGradient;

// What else a picture may hold makes it an image.
const HEAD =
  /<svg xmlns="http:\/\/www\.w3\.org\/2000\/svg" width="[\d.]+" height="[\d.]+" viewBox="(\S+) (\S+) (\S+) (\S+)" preserveAspectRatio="none"><g fill="none" stroke-linecap="round" stroke-linejoin="round">/y;
/**
 * Sticky, as the forms for head, path and tail are: it matches exactly where reading stands, so
 * unknown markup can't be skipped unnoticed.
 */
const BLEND =
  /<linearGradient id="(\w+)" gradientUnits="userSpaceOnUse" x1="(\S+)" y1="(\S+)" x2="(\S+)" y2="(\S+)">((?:<stop offset="\S+" stop-color="#\w{6}" stop-opacity="\S+"\/>)*)<\/linearGradient>/y;
/**
 * Global instead of sticky, as `matchAll` demands. It runs only over stops that BLEND has already
 * checked.
 */
const STOP = /offset="(\S+)" stop-color="(#\w{6})" stop-opacity="(\S+)"/g;
/**
 * The order of the attributes is fixed. A path that has them in another order doesn't match, and
 * the whole SVG is then refused.
 */
const PATH =
  /<path(?: fill="(#\w{6}|url\(#\w+\))"(?: fill-opacity="(\S+)")?)?(?: stroke="(#\w{6})"(?: stroke-opacity="(\S+)")? stroke-width="(\S+)")?(?: stroke-dasharray="([\d. ]+)")? d="([^"]+)"\/>/y;
const TAIL = /<\/g><\/svg>$/y;

/**
 * Two digits to append to a colour of the form #rrggbb: 0.5 gives 128 and so "80", 0.02 gives 5
 * and so "05".
 */
const hex = (opacity: string) =>
  Math.round(Number(opacity) * 255)
    .toString(16)
    .padStart(2, '0');

function readBlend([, , ...ends]: RegExpExecArray): Blend {
  // The first four are coordinates. The fifth is the markup of the stops, whose NaN is left unused
  // here.
  const [x1, y1, x2, y2] = ends.map(Number);
  const stops = [...ends[4].matchAll(STOP)];
  return (context) => {
    const gradient = context.createLinearGradient(x1, y1, x2, y2);
    for (const [, at, color, opacity] of stops) gradient.addColorStop(Number(at), color + hex(opacity));
    return gradient;
  };
}

function readPath(found: RegExpExecArray, blends: ReadonlyMap<string, Blend>): Draw {
  const [, fill, fillOpacity = 1, stroke, strokeOpacity = 1, width, dashes, d] = found;
  const path = new Path2D(d);
  const blend = blends.get(fill);
  return (context) => {
    if (fill) {
      // Sets the alpha outright and ignores what the context had. That is why a faded item has to
      // be drawn on a picture of its own first.
      context.globalAlpha = Number(fillOpacity);
      context.fillStyle = blend?.(context) ?? fill;
      context.fill(path);
    }
    if (stroke) {
      context.globalAlpha = Number(strokeOpacity);
      context.strokeStyle = stroke;
      context.lineWidth = Number(width);
      // Dashes stay set on a context, so a path without them needs the empty list, or it would
      // take over those of the path before.
      context.setLineDash(dashes?.split(' ').map(Number) ?? []);
      context.stroke(path);
    }
  };
}

function read(svg: string): LineArt | null {
  let at = 0;
  // Moves on only after a match. After a miss the next form tries the same place.
  const take = (form: RegExp) => {
    form.lastIndex = at;
    const found = form.exec(svg);
    if (found) at = form.lastIndex;
    return found;
  };
  const head = take(HEAD);
  if (!head) return null;
  const [left, top, wide, high] = head.slice(1).map(Number);
  const blends = new Map<string, Blend>();
  const draws: Draw[] = [];
  // A round takes at most one gradient and one path, and the loop ends when neither fits. A
  // gradient must stand before the paths that use it, because `readPath` looks it up at once.
  for (;;) {
    const blend = take(BLEND);
    if (blend) blends.set(`url(#${blend[1]})`, readBlend(blend));
    const path = take(PATH);
    if (path) draws.push(readPath(path, blends));
    if (!blend && !path) break;
  }
  // Whatever ended the loop too early is still in front of the tail, so this gives null and the
  // SVG isn't drawn from half of its content.
  if (!take(TAIL)) return null;
  return (context, width, height) => {
    // A view box 10 wide, filled into 170, is enlarged 17 times. The shift comes second because it
    // counts in units of the view box. Both stay on the context; the caller has to restore it.
    context.scale(width / wide, height / high);
    context.translate(-left, -top);
    context.lineCap = context.lineJoin = 'round';
    for (const draw of draws) draw(context);
  };
}

/**
 * A refused SVG is remembered as null, so it isn't parsed again in each frame. The text is kept
 * beside the result because a node may get another one.
 */
const known = new WeakMap<ImageNode, { svg: string; art: LineArt | null }>();

export function lineArtOf(node: ImageNode): LineArt | null {
  if (!node.svg) return null;
  let entry = known.get(node);
  if (entry?.svg !== node.svg) {
    entry = { svg: node.svg, art: read(node.svg) };
    known.set(node, entry);
  }
  return entry.art;
}
