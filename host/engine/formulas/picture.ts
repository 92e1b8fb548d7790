import { drawFormula } from './draw.ts';
import { formulaOf } from './formulas.ts';
import { encodeInk } from './png.ts';

/** Free pixels around the outlines, whose edges are soft. */
const MARGIN = 1;
const LARGEST = 4096;

let sheet: CanvasRenderingContext2D | null = null;

/**
 * A PNG of the formula, or nothing. `size` and `wrap` are pixels, `wrap` 0 for a formula within a line; the colour is
 * red, green, blue and alpha from the top byte down.
 */
export function formulaPicture(tex: string, size: number, wrap: number, rgba: number): Uint8Array {
  const nothing = new Uint8Array();
  const formula = size > 0 ? formulaOf(tex, wrap > 0, wrap > 0 ? wrap / size : 0) : null;
  if (!formula) return nothing;
  const width = Math.ceil(formula.width * size) + 2 * MARGIN;
  // The baseline lies between two pixels, so that bars and feet are sharp.
  const baseline = Math.ceil(formula.height * size) + MARGIN;
  const height = baseline + Math.ceil(formula.depth * size) + MARGIN;
  if (width > LARGEST || height > LARGEST) return nothing;

  sheet ??= document.createElement('canvas').getContext('2d', { willReadFrequently: true })!;
  sheet.canvas.width = width;
  sheet.canvas.height = height;
  drawFormula(sheet, formula, MARGIN, baseline, size);
  const { data: pixels } = sheet.getImageData(0, 0, width, height);
  return encodeInk({ width, height, pixels, rgba, note: ['baseline', String(baseline)] });
}
