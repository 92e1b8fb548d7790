/** Where a floating card may lie, in dp of the layer it floats in. A position is a card's top left corner. */

export interface Point {
  x: number;
  y: number;
}
export interface Size {
  w: number;
  h: number;
}
export type Box = Point & Size;
export type Corner = 'tl' | 'tr' | 'bl' | 'br';

/** From the window's edges, and always from obstacles. */
export const FLOAT_MARGIN = 12;
export const FLOAT_PAD = 3;
export const FLOAT_BORDER = 1;
const SMALL = 128;
const CORNERS: readonly Corner[] = ['tl', 'tr', 'bl', 'br'];

const distance2 = (a: Point, b: Point) => (a.x - b.x) ** 2 + (a.y - b.y) ** 2;
const centerOf = ({ x, y }: Point, { w, h }: Size): Point => ({ x: x + w / 2, y: y + h / 2 });

/** The longer side of the content's frame. */
export function floatBox(big: boolean, winW: number, winH: number): number {
  if (!big) return SMALL;
  const side = Math.min(winW, winH);
  const room = side - 2 * (FLOAT_MARGIN + FLOAT_PAD + FLOAT_BORDER);
  return Math.max(SMALL, Math.min(400, Math.max(256, Math.floor(side / 2)), room));
}

/** The content's frame; 4 : 3 while its own measures are not known. */
export function floatSize(aspectW: number | undefined, aspectH: number | undefined, box: number): Size {
  const [a, b] = aspectW && aspectH && aspectW > 0 && aspectH > 0 ? [aspectW, aspectH] : [4, 3];
  const scale = box / Math.max(a, b);
  return { w: Math.max(1, Math.round(a * scale)), h: Math.max(1, Math.round(b * scale)) };
}

/** The card around a frame. */
export function framed({ w, h }: Size): Size {
  const border = 2 * (FLOAT_PAD + FLOAT_BORDER);
  return { w: w + border, h: h + border };
}

export const smallCardSize = (aspectW: number | undefined, aspectH: number | undefined): Size =>
  framed(floatSize(aspectW, aspectH, SMALL));

/** The area in which cards must lie. */
export const boundsOf = (winW: number, winH: number, margin: number): Box => ({
  x: margin,
  y: margin,
  w: Math.max(1, winW - 2 * margin),
  h: Math.max(1, winH - 2 * margin),
});

const overlaps = (card: Box, other: Box) =>
  card.x < other.x + other.w && card.x + card.w > other.x && card.y < other.y + other.h && card.y + card.h > other.y;

const fits = ({ x, y, w, h }: Box, area: Box) =>
  x >= area.x - 0.5 && y >= area.y - 0.5 && x + w <= area.x + area.w + 0.5 && y + h <= area.y + area.h + 0.5;

const clampLine = (at: number, size: number, start: number, room: number) =>
  Math.round(Math.min(Math.max(at, start), Math.max(start, start + room - size)));

/** A card larger than the area lies at its top or left edge. */
export const clampInto = ({ x, y }: Point, { w, h }: Size, area: Box): Point => ({
  x: clampLine(x, w, area.x, area.w),
  y: clampLine(y, h, area.y, area.h),
});

/** Near the wish, in the area and clear of the obstacles; over one of them if nothing clear is found in a few steps. */
export function settleClear(wish: Point, size: Size, area: Box, obstacles: readonly Box[]): Point {
  let place = clampInto(wish, size, area);
  for (let round = 0; round < 4; round++) {
    const hit = obstacles.find((obstacle) => overlaps({ ...place, ...size }, obstacle));
    if (!hit) return place;
    const ways = [
      { x: hit.x - size.w - FLOAT_MARGIN, y: place.y },
      { x: hit.x + hit.w + FLOAT_MARGIN, y: place.y },
      { x: place.x, y: hit.y - size.h - FLOAT_MARGIN },
      { x: place.x, y: hit.y + hit.h + FLOAT_MARGIN },
    ]
      .map((way) => ({ ...clampInto(way, size, area), ...size }))
      .filter((card) => fits(card, area) && !overlaps(card, hit))
      .sort((a, b) => distance2(a, wish) - distance2(b, wish));
    const next = ways.find((card) => !obstacles.some((obstacle) => overlaps(card, obstacle))) ?? ways[0];
    if (!next) return place;
    place = { x: next.x, y: next.y };
  }
  return place;
}

/** Flush in a corner of the area. */
const flush = (corner: Corner, { w, h }: Size, area: Box): Point => ({
  x: corner.endsWith('l') ? area.x : area.x + area.w - w,
  y: corner.startsWith('t') ? area.y : area.y + area.h - h,
});

/** As near to one corner as the obstacles let it, moving away from it past each of them. */
export function placeInCorner(corner: Corner, size: Size, area: Box, obstacles: readonly Box[]): Point | null {
  const goal = flush(corner, size, area);
  const queue = [goal];
  const visited = new Set<string>();
  let best: Point | null = null;
  for (let taken = 0; taken < 40 && queue.length > 0; taken++) {
    const place = queue.shift()!;
    const key = `${place.x} ${place.y}`;
    const card = { ...place, ...size };
    if (visited.has(key) || !fits(card, area)) continue;
    visited.add(key);
    if (best && distance2(place, goal) >= distance2(best, goal)) continue;
    const hit = obstacles.find((obstacle) => overlaps(card, obstacle));
    if (!hit) {
      best = place;
      continue;
    }
    const below = hit.y + hit.h + FLOAT_MARGIN;
    const right = hit.x + hit.w + FLOAT_MARGIN;
    queue.push(
      { x: place.x, y: corner.startsWith('t') ? below : hit.y - size.h - FLOAT_MARGIN },
      { x: corner.endsWith('l') ? right : hit.x - size.w - FLOAT_MARGIN, y: place.y },
    );
  }
  return best;
}

/** The nearest corner with room, else the nearest clear place. */
export function snapToCorner(
  wish: Point,
  size: Size,
  area: Box,
  obstacles: readonly Box[],
  excludeCorners: readonly Corner[],
): Point {
  const far = (corner: Corner) => distance2(flush(corner, size, area), wish);
  const nearest = CORNERS.filter((corner) => !excludeCorners.includes(corner)).sort((a, b) => far(a) - far(b));
  for (const corner of nearest) {
    const place = placeInCorner(corner, size, area, obstacles);
    if (place) return place;
  }
  return settleClear(wish, size, area, obstacles);
}

/** Where the big card goes when the small one lies at `small`. */
export function placeBig(
  small: Point,
  smallSize: Size,
  size: Size,
  area: Box,
  obstacles: readonly Box[],
  fromCorner: boolean,
): Point {
  const center = centerOf(small, smallSize);
  const middle = centerOf(area, area);
  const grown = {
    x: center.x < middle.x ? small.x : small.x + smallSize.w - size.w,
    y: center.y < middle.y ? small.y : small.y + smallSize.h - size.h,
  };
  const wish = fromCorner ? grown : { x: center.x - size.w / 2, y: center.y - size.h / 2 };
  return settleClear(wish, size, area, obstacles);
}
