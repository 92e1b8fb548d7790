/** The forms of the data behind the handwritten name. Paths are SVG texts. */

/** In glyph units: from the top left of the word's box, y downwards. */
export interface LoginWord {
  width: number;
  height: number;
  /** The filled outline (non-zero rule). */
  glyphPath: string;
  /** In writing order. */
  strokes: readonly {
    len: number;
    /** The pen is lifted before this stroke and travels to its start. */
    lift: boolean;
  }[];
  pieces: readonly SignaturePiece[];
}

/** A stretch of a stroke's centre line, with the part of the outline that it uncovers. */
export interface SignaturePiece {
  stroke: number;
  /** Where on the stroke it begins. */
  s0: number;
  len: number;
  /** Width of the line that uncovers it. */
  w: number;
  /** The centre line: "M" and "L" points. */
  d: string;
  /** A polygon (even-odd rule); empty where the piece only carries the pen. */
  region: string;
}

/** In the units of the canvas on which it was painted. */
export interface LoginSpatter {
  /** The box of the pictures. */
  x: number;
  y: number;
  width: number;
  height: number;
  /** Their size in pixels. */
  px: number;
  py: number;
  color: string;
  /** Reach of the brush that uncovers them. */
  dabRadius: number;
  passes: readonly { uri: string; gesture: readonly (readonly number[])[] }[];
  /** The box of what is painted. */
  bbox: { x: number; y: number; w: number; h: number };
}
