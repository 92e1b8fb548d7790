/** A formula as outlines, in em: the baseline lies at y = 0, y grows downwards. */
export interface Formula {
  /** Above and below the baseline. */
  height: number;
  depth: number;
  width: number;
  marks: Mark[];
}

/** As canvas and SVG write it. */
export type Matrix = readonly [a: number, b: number, c: number, d: number, e: number, f: number];

interface Box {
  x: number;
  y: number;
  width: number;
  height: number;
}

interface Placed {
  matrix: Matrix;
  /** Only what lies in the box shows, as with a piece of a longer bar. */
  window?: Box & { matrix: Matrix };
}

export type Mark = Placed &
  (
    | { kind: 'path'; outline: string }
    /** Of a table or a frame: drawn, not filled. */
    | { kind: 'line'; outline: string; thickness: number; dashes: number[] }
    | ({ kind: 'rect' } & Box)
    | { kind: 'text'; text: string; size: number }
  );

/** Of letters that the formulas' own font lacks. */
export const fontOfSize = (pixels: number) => `${pixels}px serif`;

/** Dots are dashes without a length. */
export const capOf = (dashes: readonly number[]) => (dashes[0] === 0 ? 'round' : 'butt');

export const times = ([a, b, c, d, e, f]: Matrix, [p, q, r, s, t, u]: Matrix): Matrix => [
  a * p + c * q,
  b * p + d * q,
  a * r + c * s,
  b * r + d * s,
  a * t + c * u + e,
  b * t + d * u + f,
];
