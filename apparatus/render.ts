/** Draws a piece: from its parts to the picture, its box and all that the canvas asks of it. */
import { between, distance, hull, inside, type XY } from './drawing/geometry';
import {
  flat,
  type Grip,
  INK,
  type Lettering,
  type Look,
  looks,
  type Part,
  placed,
  type Shape,
  type SnapPoint,
} from './drawing/parts';
import { type Theme, writer } from './drawing/svg';
import { fitted } from './letters/fitting';
import { setText } from './letters/letters';
import { liquidIn } from './liquid/level';
import { cleanLiquid, liquidTools } from './liquid/tools';
import type { Piece, Pose } from './piece';
import type { ApparatusRender, Appearance, LabDriver, RenderOptions } from './types';

const MARGIN = 7.5;
const settings: { theme: Theme; states: 'normal' | 'subscript' } = { theme: 'm', states: 'normal' };
export const setTheme = (theme: Theme) => {
  settings.theme = theme;
};
export const setStates = (states: 'normal' | 'subscript') => {
  settings.states = states;
};

/** Every key of the piece in its order, each within its limits, and no other. */
export function clean(piece: Piece, given: Appearance): Appearance {
  const known = typeof given === 'object' && given !== null ? given : {};
  const own = (key: string) => (Object.hasOwn(known, key) ? known[key] : undefined);
  return Object.fromEntries(Object.entries(piece.options).map(([key, option]) => [key, option.clean(own(key))]));
}

/** The parts in units, and whether they follow the way the piece is turned. */
export function partsOf(piece: Piece, appearance: Appearance, tilt = 0, draining = false, pouring = false) {
  let follows = false;
  const pose: Pose = {
    get tilt() {
      follows = true;
      return tilt;
    },
    draining,
    pouring,
  };
  const size = typeof appearance.size === 'number' ? appearance.size : 1;
  const parts = flat(piece.draw({ ...appearance, size }, pose));
  return { parts: size === 1 ? parts : placed(parts, [0, 0], 0, size), follows };
}

const isShape = (part: Part): part is Shape => 'rings' in part;
const isText = (part: Part): part is Lettering => 'text' in part;
export const isGrip = (part: Part): part is Grip => 'grip' in part;
const isSnap = (part: Part): part is SnapPoint => 'snap' in part;
const colorOf = (look: Look) => (look in looks ? looks[look as keyof typeof looks] : look);
const point = ([x, y]: XY) => ({ x, y });

/** Ends of a line that are joints, drawn back by that much. */
function drawnBack(ring: XY[], joints: readonly XY[], by: number): XY[] {
  const end = (at: XY, next: XY) =>
    joints.some((joint) => distance(joint, at) < 0.01) ? between(at, next, Math.min(1, by / distance(at, next))) : at;
  return ring.length < 2 ? ring : [end(ring[0], ring[1]), ...ring.slice(1, -1), end(ring.at(-1)!, ring.at(-2)!)];
}

/** Points near both ends of a line, and beside its middle, where an arrowhead may lie. */
const along = (way: XY[]): XY[] =>
  [0.15, 0.4, 0.85].map((share) =>
    way.length === 2 ? between(way[0], way[1], share) : way[Math.floor(share * way.length)],
  );

/** Whether a point lies on something filled, or, if `firmly`, on something that can't be seen through. */
function standsOn(shapes: Shape[]) {
  const grounds = shapes.flatMap(({ look, rings }) => {
    const color = colorOf(look);
    if (color === 'none' || !rings[0]?.length) return [];
    const [xs, ys] = [rings[0].map(([x]) => x), rings[0].map(([, y]) => y)];
    const box = [Math.min(...xs), Math.min(...ys), Math.max(...xs), Math.max(...ys)];
    return [{ rings, firm: color.length === 7, box }];
  });
  return ([x, y]: XY, firmly = false) =>
    grounds.some(
      ({ rings, firm, box }) =>
        (firm || !firmly) &&
        x > box[0] &&
        y > box[1] &&
        x < box[2] &&
        y < box[3] &&
        rings.filter((ring) => inside(ring, [x, y])).length % 2 === 1,
    );
}

export function render(piece: Piece, options: RenderOptions): ApparatusRender {
  const appearance = clean(piece, options.appearance);
  const rotation = Number.isFinite(options.rotation) ? options.rotation % 360 : 0;
  const flipped = options.flipped === true;
  const tilt = flipped ? -rotation : rotation;
  const liquid = piece.liquid && options.liquid ? cleanLiquid(options.liquid) : null;
  const pours = Boolean(liquid?.pouring.enabled) && liquidTools.isWithinPouringAngles(tilt);
  const { parts, follows } = partsOf(piece, appearance, tilt, Boolean(liquid?.draining.enabled), pours);
  const out = writer(settings.theme, appearance.lines as number);

  const [left, top, right, bottom] = [0, 1, 2, 3];
  const box = [Infinity, Infinity, -Infinity, -Infinity];
  const reach = (points: readonly XY[]) => {
    for (const [x, y] of points) {
      if (x < box[left]) box[left] = x;
      if (y < box[top]) box[top] = y;
      if (x > box[right]) box[right] = x;
      if (y > box[bottom]) box[bottom] = y;
    }
  };

  const shapes = parts.filter(isShape);
  const texts = parts.filter(isText).filter(({ text }) => text.trim());
  const setOf = (text: Lettering) => setText(text, settings.states, flipped);
  // The box has room for all of a text on one row: it stays the same however the text is set.
  const set = new Map(
    texts.map((text) => {
      const whole = setOf(text);
      const fitting = text.within ? fitted(text, shapes, settings.states) : text;
      return [text, { whole, shown: fitting === text ? whole : setOf(fitting) }];
    }),
  );
  const stands = standsOn(shapes);
  const snaps = parts.filter(isSnap);
  const joints = snaps.filter(({ snap }) => snap === 'connectable').map(({ at }) => at);
  const outlines = shapes.flatMap((shape) => {
    const { rings, edges, open, line, look, weight = 1 } = shape;
    // Fine lines need a halo only where they stand alone.
    const fine = (look === 'ink' && open) || look === INK;
    const alone = () => fine && rings[0]?.length && !along(rings[0]).every((point) => stands(point));
    if (line === 'none' || (line === 'thin' && !alone())) return [];
    const width = out.width(line) * weight;
    if (!open && !edges) return [{ rings, width }];
    // The halo of a lead ends with it, lest it cut into the lead that is joined to it.
    return [{ rings: (edges ?? rings).map((ring) => drawnBack(ring, joints, width / 2 + out.rim)), open: true, width }];
  });
  out.halo(outlines);
  for (const [{ at }, { shown }] of set) {
    if (!stands(at, true)) out.text(shown, INK, true);
  }

  for (const part of parts) {
    if (isText(part)) {
      const text = set.get(part);
      if (!text) continue;
      out.text(text.shown, part.ink, false);
      for (const [, points] of text.whole.path) reach(points);
      for (const { at, width, size } of text.whole.plain) {
        const half = Math.max(width / 2, size);
        reach([
          [at[0] - half, at[1] - half],
          [at[0] + half, at[1] + half],
        ]);
      }
    }
    if (!isShape(part)) continue;
    const { look, line, rings, edges, open, ink = INK, dashed, weight = 1, holds } = part;
    for (const ring of rings) reach(ring);
    const color = colorOf(look);
    const fill = color === 'none' ? undefined : { color };
    const stroke = line === 'none' ? undefined : ink;
    const width = out.width(line === 'none' ? 'thin' : line) * weight;
    const wet = holds && liquid && piece.liquid ? liquidIn(part, liquid, tilt, piece.liquid) : [];
    if (wet.length === 0 && !edges) {
      out.paint({ rings, open, fill, stroke, width, dashed });
      continue;
    }
    if (fill) out.paint({ rings, fill });
    for (const paint of wet) {
      out.paint(paint);
      for (const ring of paint.rings) reach(ring);
    }
    if (stroke) out.paint({ rings: edges ?? rings, open: open || Boolean(edges), stroke, width, dashed });
  }

  if (box[left] > box[right]) reach([[0, 0]]);
  // Rounded, so that the box is the picture's own.
  const round = (value: number) => Math.round(value * 100) / 100 + 0;
  const [x0, y0] = [round(box[left] - MARGIN), round(box[top] - MARGIN)];
  const [w, h] = [round(box[right] + MARGIN - x0), round(box[bottom] + MARGIN - y0)];
  // Between its ends, a bent piece shows the line that its handles hold, unless that is what it looks like anyway.
  const bends = parts.filter(isGrip).filter(({ reading }) => !reading);
  const way = bends.length > 2 ? [bends[0], ...bends.slice(2), bends[1]].map(({ grip }) => grip) : [];
  const isDrawn = way.length > 0 && shapes.some(({ rings }) => rings.some((ring) => String(ring) === String(way)));
  const snapping = snaps.map(({ snap, at, ...rest }) => ({ kind: snap, at: point(at), ...rest }));
  return {
    svg: out.finish(x0, y0, w, h),
    x0,
    y0,
    w,
    h,
    pivot: { x: 0, y: 0 },
    pivotFrac: { x: -x0 / w, y: -y0 / h },
    rotationSensitive: follows || texts.length > 0 || Boolean(liquid),
    anchors: snapping.map(({ kind, at }) => ({ name: kind, at })),
    drivers: parts.filter(isGrip).map(
      ({ grip, free, lands, reading }, index): LabDriver => ({
        index,
        at: point(grip),
        visible: true,
        geometry: true,
        scale: free,
        ...(lands && { snapType: lands }),
        ...(reading && { keep: true }),
      }),
    ),
    xray: way.length > 0 && !isDrawn ? [way.map(point)] : [],
    snapping,
    hull: hull(shapes.flatMap(({ rings }) => rings.flat())).map(point),
    svgUnder: '',
    liquidSpec: null,
  };
}
