/**
 * The generators that draw everything. A drawing is a list of parts from back to front; snap points and drag handles
 * stand in the same list, so that whatever is joined to a larger piece brings them along.
 */
import type { Deg, Hex, SnapKind, Unit } from '../types';
import {
  arc,
  beside,
  between,
  curved,
  distance,
  each,
  rounded,
  type Step,
  steps,
  turn,
  type Way,
  type XY,
} from './geometry';

export type Look = keyof typeof looks | Hex;
export type Line = 'main' | 'thin' | 'none';

export type Shape = {
  look: Look;
  line: Line;
  /** What is filled. */
  rings: XY[][];
  /** What is drawn as a line, where that isn't the rings. */
  edges?: XY[][];
  /** The ring's line isn't closed: a vessel's mouth. */
  open?: boolean;
  /** Colour of the line. */
  ink?: Hex;
  dashed?: boolean;
  /** Line width as a share of the usual one. */
  weight?: number;
  /**
   * The liquid of the piece fills it, or, if `full`, runs through it; it can drain from `outlet`, and leaves a `sealed`
   * vessel by no mouth.
   */
  holds?: { outlet?: XY; full?: boolean; sealed?: boolean };
};
export type Lettering = {
  text: string;
  at: XY;
  size: Unit;
  angle: Deg;
  chem: boolean;
  align: 'start' | 'middle' | 'end';
  ink: Hex;
  /** It belongs within what it stands on. */
  within: boolean;
};
export type SnapPoint = { snap: SnapKind; at: XY; angle: Deg; d?: Unit; length?: Unit; plug?: true };
export type Grip = {
  grip: XY;
  /** Values for a new place of the handle. */
  to: (at: XY) => Record<string, number>;
  /** The share of the finger's movement that counts, on either axis. */
  free: { x: number; y: number };
  lands?: SnapKind;
  reading?: boolean;
};
export type Part = Shape | Lettering | SnapPoint | Grip;
export type Parts = Part | false | undefined | readonly Parts[];

/** Colour and opacity of the materials. */
export const looks = {
  glass: '#e6f1f680',
  metal: '#c3ccd4',
  dark: '#7d8894',
  ceramic: '#fbfaf6',
  rubber: '#c9705c',
  wood: '#e0b27c',
  plastic: '#dfe6ea',
  paper: '#fffdf5',
  water: '#80cce699',
  ink: 'none',
} as const;
export const INK = '#2b3947';

/** The colour, to be seen through. */
export const clear = (color: Hex, alpha = '99'): Hex => `${color.slice(0, 7)}${alpha}`;

/** A shade on the way from one colour to another. */
export const mixed = (color: Hex, other: Hex, share: number): Hex => {
  const part = (at: number) => {
    const [from, to] = [color, other].map((hex) => Number.parseInt(hex.slice(at, at + 2), 16));
    return Math.round(from + (to - from) * share)
      .toString(16)
      .padStart(2, '0');
  };
  return `#${part(1)}${part(3)}${part(5)}`;
};

/** A shape from its outline. */
export const plate = (outline: Way, look: Look, line: Line = 'main'): Shape => ({
  look,
  line,
  rings: [rounded(outline, true)],
});

/** A rectangle between two corners. */
export const box = (x0: Unit, y0: Unit, x1: Unit, y1: Unit, look: Look, round = 0, line: Line = 'main'): Shape =>
  plate(
    [
      [x0, y0, round],
      [x1, y0, round],
      [x1, y1, round],
      [x0, y1, round],
    ],
    look,
    line,
  );

/** A circle or an ellipse. */
export const disc = (x: Unit, y: Unit, r: Unit, look: Look, ry: Unit = r, line: Line = 'main'): Shape => ({
  look,
  line,
  rings: [arc(x, y, r, 0, 360, ry).slice(1)],
});

/** A shape with an opening through it, whose outline runs the same way round. */
export const holed = (shape: Shape, opening: Shape): Shape => ({
  ...shape,
  rings: [...shape.rings, ...opening.rings.map((ring) => [...ring].reverse())],
});

/** A closed soft outline. */
export const smooth = (through: Way, look: Look, line: Line = 'main'): Shape => ({
  look,
  line,
  rings: [curved(through, true)],
});

/** What a lathe makes of the right half, given from the top to the axis. A half that begins beside the axis has a mouth. */
export function turned(way: Way, look: Look, line: Line = 'main'): Shape {
  const half = steps(way);
  const closed = half[0][0] === 0;
  const end = half[half.length - 1][0] === 0;
  const left = half
    .slice(closed ? 1 : 0, end ? -1 : undefined)
    .map(([x, y, round]): Step => [-x, y, round])
    .reverse();
  return { look, line, rings: [rounded([...half, ...left], closed)], ...(closed ? {} : { open: true }) };
}

/** An outline with an opening between each two paths, and one between the last and the first: joints, heads, side arms. */
export function walls(paths: readonly Way[], look: Look, line: Line = 'main'): Shape {
  const edges = paths.map((path) => rounded(path));
  return { look, line, rings: [edges.flat()], edges };
}

/** Two walls along a path. */
export function pipe(axis: Way, bore: Unit, look: Look, line: Line = 'main'): Shape {
  const middle = rounded(axis);
  const edges = [beside(middle, bore / 2), beside(middle, -bore / 2)];
  return { look, line, rings: [[...edges[0], ...[...edges[1]].reverse()]], edges };
}

/** A bar along a path, closed at its ends. */
export function bar(axis: Way, width: Unit, look: Look, line: Line = 'main'): Shape {
  const { edges, ...rest } = pipe(axis, width, look, line);
  return rest;
}

/** Details, hatching, field lines. */
export const lines = (paths: readonly Way[], line: Line = 'thin', ink?: Hex): Shape => ({
  look: 'ink',
  line,
  rings: paths.map((path) => rounded(path)),
  open: true,
  ...(ink && { ink }),
});

/** A soft line. */
export const curve = (through: Way, line: Line = 'thin', ink?: Hex): Shape => ({
  ...lines([], line, ink),
  rings: [curved(through)],
});

/** A line with an arrowhead at its end. */
export function arrow(path: Way, ink: Hex = INK, line: Line = 'main', head = 8): Parts {
  const way = rounded(path);
  const tip = way[way.length - 1];
  let back = way.length - 2;
  while (back > 0 && distance(way[back], tip) < head) back--;
  const angle = (Math.atan2(tip[1] - way[back][1], tip[0] - way[back][0]) * 180) / Math.PI + 90;
  const corner = (x: Unit, y: Unit): XY => {
    const [dx, dy] = turn([x, y], angle);
    return [tip[0] + dx, tip[1] + dy];
  };
  const shaft = [...way.slice(0, -1).filter((p) => distance(p, tip) > head * 0.8), corner(0, head * 0.8)];
  return [
    lines([shaft], line, ink),
    { ...plate([tip, corner(head * 0.42, head), corner(0, head * 0.8), corner(-head * 0.42, head)], ink, line), ink },
  ];
}

/** Light, with an arrowhead in the middle of each long stretch. */
export function rays(way: Way, ink: Hex): Parts {
  const path = rounded(way);
  return [
    lines([path], 'main', ink),
    path.slice(1).map((to, i) => {
      const from = path[i];
      const length = distance(from, to);
      if (length < 24) return false;
      const share = 0.5 + 4 / length;
      return arrow([from, [from[0] + (to[0] - from[0]) * share, from[1] + (to[1] - from[1]) * share]], ink, 'main', 7);
    }),
  ];
}

/** Graduations from one end to the other, every fifth or `longer` one longer; `reach` says how long and to which side. */
export function marks(from: XY, to: XY, steps: number, reach = 6, longer = 5): Shape {
  const upright = Math.abs(to[1] - from[1]) > Math.abs(to[0] - from[0]);
  return lines(
    each(steps + 1, (i) => {
      const [x, y] = between(from, to, i / steps);
      const length = i % longer === 0 ? reach : reach * 0.6;
      return [[x, y], upright ? [x + length, y] : [x, y + length]];
    }),
  );
}

/** A text around `at`, the middle of its height. */
export const letters = (
  text: string,
  at: XY,
  size: Unit,
  {
    chem = false,
    align = 'middle',
    angle = 0,
    ink = INK,
    within = false,
  }: Partial<Omit<Lettering, 'text' | 'at' | 'size'>> = {},
): Lettering => ({ text, at, size, angle, chem, align, ink, within });

/** A part's name beside it, with a line that leads to it. */
export function named(text: string, spot: XY, at: XY, size = 8): Parts {
  const side = at[0] < spot[0] ? -1 : 1;
  return [
    bold(lines([[at, spot]], 'main'), 0.6),
    letters(text, [at[0] + side * size * 0.35, at[1]], size, { align: side < 0 ? 'end' : 'start' }),
  ];
}

const grown = (shape: Shape, map: (at: XY) => XY): Shape => ({
  ...shape,
  rings: shape.rings.map((ring) => ring.map(map)),
  ...(shape.edges && { edges: shape.edges.map((edge) => edge.map(map)) }),
  ...(shape.holds && {
    holds: { ...shape.holds, ...(shape.holds.outlet && { outlet: map(shape.holds.outlet) }) },
  }),
});

/** Parts moved, turned clockwise and scaled, so that their origin comes to lie at `at`. */
export function placed(parts: Parts, at: XY, angle: Deg = 0, scale = 1): Part[] {
  const map = ([x, y]: XY): XY => {
    const [dx, dy] = turn([x * scale, y * scale], angle);
    return [at[0] + dx, at[1] + dy];
  };
  return flat(parts).map((part): Part => {
    if ('rings' in part) return grown(part, map);
    if ('text' in part) return { ...part, at: map(part.at), size: part.size * scale, angle: part.angle + angle };
    if ('snap' in part) {
      return {
        ...part,
        at: map(part.at),
        angle: part.angle + angle,
        ...(part.d && { d: part.d * scale }),
        ...(part.length && { length: part.length * scale }),
      };
    }
    return {
      ...part,
      grip: map(part.grip),
      to: ([x, y]) => {
        const [dx, dy] = turn([x - at[0], y - at[1]], -angle);
        return part.to([dx / scale, dy / scale]);
      },
    };
  });
}

/** Shapes and letters mirrored left to right; letters stay readable. */
export function mirrored(parts: Parts): Part[] {
  const map = ([x, y]: XY): XY => [-x, y];
  const other = { start: 'end', middle: 'middle', end: 'start' } as const;
  return flat(parts).map((part): Part => {
    if ('rings' in part) return grown(part, map);
    if ('text' in part) return { ...part, at: map(part.at), angle: -part.angle, align: other[part.align] };
    if ('snap' in part) return { ...part, at: map(part.at), angle: -part.angle };
    return { ...part, grip: map(part.grip), to: (at) => part.to(map(at)) };
  });
}

export const times = (count: number, make: (i: number) => Parts): Parts =>
  Array.from({ length: Math.max(0, Math.round(count)) }, (_, i) => make(i));

export function flat(parts: Parts): Part[] {
  if (!parts) return [];
  return Array.isArray(parts) ? parts.flatMap(flat) : [parts as Part];
}

/** The liquid of the piece fills this shape. */
export const holds = (shape: Shape, outlet?: XY, full?: boolean): Shape => ({
  ...shape,
  holds: { ...(outlet && { outlet }), ...(full && { full }) },
});
/** What is in the vessel stays there, however it is turned. */
export const sealed = (shape: Shape, closed = true): Shape =>
  closed ? { ...shape, holds: { ...shape.holds, sealed: true } } : shape;
export const thin = (shape: Shape, weight?: number): Shape => ({
  ...shape,
  line: 'thin',
  ...(weight !== undefined && { weight }),
});
export const dashed = (shape: Shape): Shape => ({ ...shape, dashed: true });
export const bold = (shape: Shape, weight: number): Shape => ({ ...shape, weight });

/** The middle of a foot. */
export const foot = (x = 0, y = 0): SnapPoint => ({ snap: 'placeable', at: [x, y], angle: 180 });
/** A flat top. */
export const top = (x: Unit, y: Unit, length: Unit): SnapPoint => ({
  snap: 'placeable_surface',
  at: [x, y],
  angle: 0,
  length,
});
/** An open mouth; with `plug`, what goes into one. */
export const neck = (x: Unit, y: Unit, d: Unit, angle: Deg = 0): SnapPoint => ({ snap: 'neck', at: [x, y], angle, d });
export const plug = (x: Unit, y: Unit, d: Unit, angle: Deg = 180): SnapPoint => ({
  ...neck(x, y, d, angle),
  plug: true,
});
/** An end of a tube, cone, socket, port or lead. */
export const joint = (x: Unit, y: Unit, angle: Deg, d: Unit): SnapPoint => ({
  snap: 'connectable',
  at: [x, y],
  angle,
  d,
});
/** A rod; with `plug`, what clamps to one. */
export const rod = (x: Unit, y: Unit, length: Unit, angle: Deg = 0): SnapPoint => ({
  snap: 'attachable_on',
  at: [x, y],
  angle,
  length,
});
export const clamped = (x: Unit, y: Unit, angle: Deg = 270): SnapPoint => ({
  snap: 'attachable_on',
  at: [x, y],
  angle,
  plug: true,
});

/** A drag handle that sets values. */
export const grip = (at: XY, to: Grip['to'], more: Partial<Pick<Grip, 'free' | 'lands' | 'reading'>> = {}): Grip => ({
  grip: at,
  to,
  free: { x: 1, y: 1 },
  ...more,
});
