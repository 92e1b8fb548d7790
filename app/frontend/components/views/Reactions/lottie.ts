/** Just enough of the Lottie format for small looping pictures, on a square of 100 units. */

const SIDE = 100;
const FRAMES = 60;

type Point = readonly [x: number, y: number];

const still = (value: number | readonly number[]) => ({ a: 0, k: value });

/** The values in turn, spread evenly over one loop; between them it eases. */
function moving(values: readonly (readonly number[])[]) {
  const ease = { i: { x: [0.6], y: [1] }, o: { x: [0.4], y: [0] } };
  const step = FRAMES / (values.length - 1);
  return { a: 1, k: values.map((s, at) => ({ t: Math.round(at * step), s, ...(at < values.length - 1 && ease) })) };
}

/** "#rrggbb" */
const color = (hex: string) => still([1, 3, 5].map((at) => Number.parseInt(hex.slice(at, at + 2), 16) / 255).concat(1));

const transform = (rotation = 0, origin: Point = [0, 0]) => ({
  ty: 'tr',
  p: still(origin),
  a: still(origin),
  s: still([100, 100]),
  r: still(rotation),
  o: still(100),
});

export interface Paint {
  fill?: string;
  line?: string;
  width?: number;
  /** Degrees about the shape's middle. */
  turn?: number;
}

const painted = (shape: object, middle: Point, { fill, line, width = 2, turn = 0 }: Paint) => ({
  ty: 'gr',
  it: [
    shape,
    ...(line ? [{ ty: 'st', c: color(line), o: still(100), w: still(width), lc: 2, lj: 2 }] : []),
    ...(fill ? [{ ty: 'fl', c: color(fill), o: still(100), r: 1 }] : []),
    transform(turn, middle),
  ],
});

export const oval = (x: number, y: number, width: number, height: number, paint: Paint) =>
  painted({ ty: 'el', p: still([x, y]), s: still([width, height]) }, [x, y], paint);

/** A bar with round ends, unless `radius` says otherwise. */
export const bar = (x: number, y: number, width: number, height: number, paint: Paint, radius?: number) =>
  painted(
    { ty: 'rc', p: still([x, y]), s: still([width, height]), r: still(radius ?? Math.min(width, height) / 2) },
    [x, y],
    paint,
  );

/** Each point with its handles, given as their places: `[point, handle before, handle after]`; closed when filled. */
export function curve(points: readonly (readonly [Point, Point?, Point?])[], paint: Paint) {
  const from = (handle: Point | undefined, [x, y]: Point) => (handle ? [handle[0] - x, handle[1] - y] : [0, 0]);
  const k = {
    c: Boolean(paint.fill),
    v: points.map(([point]) => point),
    i: points.map(([point, before]) => from(before, point)),
    o: points.map(([point, , after]) => from(after, point)),
  };
  return painted({ ty: 'sh', ks: { a: 0, k } }, [0, 0], paint);
}

export interface Motion {
  /** The point that stays while the layer turns and grows. */
  about?: Point;
  /** Degrees. */
  turn?: readonly number[];
  /** Per cent, both ways or each its own. */
  size?: readonly (number | Point)[];
  shift?: readonly Point[];
  /** Per cent. */
  opacity?: readonly number[];
}

/** Shapes that move together; the first lies on top, as do the first layers. */
export type Layer = readonly [shapes: readonly object[], motion?: Motion];

export function lottie(layers: readonly Layer[]): string {
  const drawn = layers.map(([shapes, motion = {}], at) => {
    const { about = [50, 50], turn, size, shift, opacity } = motion;
    const ks = {
      a: still(about),
      p: shift ? moving(shift.map(([x, y]) => [about[0] + x, about[1] + y])) : still(about),
      r: turn ? moving(turn.map((degrees) => [degrees])) : still(0),
      s: size ? moving(size.map((both) => (typeof both === 'number' ? [both, both] : both))) : still([100, 100]),
      o: opacity ? moving(opacity.map((share) => [share])) : still(100),
    };
    return { ty: 4, ind: at + 1, ip: 0, op: FRAMES, st: 0, sr: 1, bm: 0, ks, shapes };
  });
  return JSON.stringify({ v: '5.7.0', fr: 30, ip: 0, op: FRAMES, w: SIDE, h: SIDE, ddd: 0, assets: [], layers: drawn });
}
