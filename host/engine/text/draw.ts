import { drawFormula } from '../formulas/draw.ts';
import { layoutOf } from './layout.ts';
import type { TextSource } from './runs.ts';

/** Draws a text with its upper left corner at the origin, in canvas units. */
export function drawText(context: CanvasRenderingContext2D, source: TextSource) {
  context.textBaseline = 'alphabetic';
  context.textRendering = 'geometricPrecision';
  for (const piece of layoutOf(source).pieces) {
    context.font = piece.font;
    context.fillStyle = piece.color;
    if (piece.formula) drawFormula(context, piece.formula, piece.x, piece.y, piece.size);
    else context.fillText(piece.text, piece.x, piece.y);
    if (piece.underline) context.fillRect(piece.x, piece.y + piece.size * 0.1, piece.width, piece.size * 0.06);
  }
}
