/*
 * Builds the small pictures of the grid types as plain data, which the thumbnail turns into SVG. A
 * table maps each engine code to a function that composes lines and dots from a few helpers. The
 * function runs when its type is first asked for, and the result is kept for later calls. Later
 * shapes lie on top of earlier ones, so horizons and vanishing points come last.
 */
import { GRID_TYPE } from '../constants';

/** How a type of grid looks on its tile: lines and dots on a square of 64 units. */
export type Shape =
  { kind: 'line'; from: Point; to: Point; color: string; width: number } | { kind: 'dot'; at: Point; radius: number };

type Point = readonly [x: number, y: number];

const BOX = 64;
const CELL = 12;
export const PRIMARY = '#9ca3af';
const SECONDARY = '#cbd5e1';
/**
 * A slope of 30 degrees, about 0.577: a slanted line climbs 37 units across the box. Offsets from
 * -37 to 101 can therefore touch it, and the steps from -64 to 128 used below cover them.
 */
const SLOPE = Math.tan(Math.PI / 6);

const line = (from: Point, to: Point, width: number, color = PRIMARY): Shape => ({
  kind: 'line',
  from,
  to,
  color,
  width,
});
const dot = (x: number, y: number, radius: number): Shape => ({ kind: 'dot', at: [x, y], radius });

/** From `start` in steps, below `end`. */
function steps(start: number, step: number, end: number): number[] {
  // `end` itself is left out, and `step` must be above 0 or the loop never finishes.
  const values: number[] = [];
  for (let value = start; value < end; value += step) values.push(value);
  return values;
}

const across = (y: number, width: number, color?: string) => line([0, y], [BOX, y], width, color);
const upright = (x: number, width: number, color?: string) => line([x, 0], [x, BOX], width, color);
/** Rising to the left and to the right, well beyond the box. */
const slanted = (offsets: number[]) => [
  ...offsets.map((o) => line([-BOX, -BOX * SLOPE + o], [2 * BOX, 2 * BOX * SLOPE + o], 0.5)),
  ...offsets.map((o) => line([-BOX, BOX * SLOPE + o], [2 * BOX, -2 * BOX * SLOPE + o], 0.5)),
];

/**
 * 12, 24, 36, 48 and 60.
 */
const CELLS = steps(CELL, CELL, BOX);

const DRAWINGS: Record<number, () => Shape[]> = {
  [GRID_TYPE.Dot]: () => CELLS.flatMap((x) => CELLS.map((y) => dot(x, y, 1.2))),
  // Lines every 6 units; those at multiples of 12 are the stronger ones, the others subdivide.
  [GRID_TYPE.Square]: () =>
    [upright, across].flatMap((draw) =>
      steps(CELL / 2, CELL / 2, BOX).map((at) => (at % CELL === 0 ? draw(at, 0.7) : draw(at, 0.4, SECONDARY))),
    ),
  // The offsets are measured upright, so they are widened to 13.86 to leave 12 units between
  // neighbouring slanted lines, as between the upright ones.
  [GRID_TYPE.Isometric]: () => [
    ...steps(-BOX, CELL, 2 * BOX).map((x) => upright(x, 0.5)),
    ...slanted(steps(-BOX, CELL / Math.cos(Math.PI / 6), 2 * BOX)),
  ],
  [GRID_TYPE.Lines]: () => CELLS.map((y) => across(y, 0.6)),
  // Here the offsets stay 12, which puts slanted neighbours 10.39 apart; the level lines take the
  // same distance.
  [GRID_TYPE.Triangle]: () => [
    ...steps(0, CELL * Math.sin(Math.PI / 3), BOX).map((y) => across(y, 0.5)),
    ...slanted(steps(-BOX, CELL, 2 * BOX)),
  ],
  [GRID_TYPE.Perspective1]: () => {
    // Twelve rays, 30 degrees apart. The 0.01 keeps rounding in the sums from adding a thirteenth
    // on top of the first.
    const rays = steps(0, Math.PI / 6, 2 * Math.PI - 0.01);
    return [
      ...rays.map((angle) => line([32, 32], [32 + BOX * Math.cos(angle), 32 + BOX * Math.sin(angle)], 0.5)),
      across(32, 0.5, SECONDARY),
      dot(32, 32, 1.4),
    ];
  },
  [GRID_TYPE.Perspective2]: () => {
    const [left, right]: Point[] = [
      [8, 32],
      [56, 32],
    ];
    // Sevenths of the side, without the corners. Each of the six points is joined to both
    // vanishing points, at the top and at the bottom: 24 lines.
    const edges = [1, 2, 3, 4, 5, 6].map((at) => (BOX * at) / 7);
    return [
      ...edges.flatMap((x) => [left, right].flatMap((from) => [line(from, [x, 0], 0.45), line(from, [x, BOX], 0.45)])),
      across(32, 0.6, SECONDARY),
      dot(...left, 1.4),
      dot(...right, 1.4),
    ];
  },
  [GRID_TYPE.Perspective3]: () => {
    // `below` lies under the box, at 78, so its lines enter through the bottom edge and it gets no
    // dot.
    const [left, right, below]: Point[] = [
      [6, 28],
      [58, 28],
      [32, 78],
    ];
    const edges = [1, 2, 3, 4, 5].map((at) => (BOX * at) / 6);
    return [
      ...edges.flatMap((at) => [
        line(left, [at, BOX], 0.4),
        line(right, [at, BOX], 0.4),
        line(below, [at, 0], 0.4),
        across(at, 0.3, SECONDARY),
      ]),
      across(28, 0.5, SECONDARY),
      dot(...left, 1.3),
      dot(...right, 1.3),
    ];
  },
};

const drawn = new Map<number, Shape[]>();

/** Made once for each type. */
export function gridDrawing(type: number): Shape[] {
  // An unknown type gets a single diagonal, which is kept as well. Callers share the returned list
  // and must not change it.
  let drawing = drawn.get(type);
  if (!drawing) {
    drawing = DRAWINGS[type]?.() ?? [line([6, 58], [58, 6], 1)];
    drawn.set(type, drawing);
  }
  return drawing;
}
