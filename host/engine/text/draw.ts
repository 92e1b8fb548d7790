import { drawFormula, outsideOf } from '../formulas/draw.ts';
import { layoutOf, type Piece } from './layout.ts';
import type { TextSource } from './runs.ts';

/** How far a piece reaches at most from where it begins. */
const reachOf = ({ width, size, formula }: Piece) =>
  width + size * (3 + (formula ? formula.height + formula.depth : 0));

/** Draws a text with its upper left corner at the origin, in canvas units. */
export function drawText(context: CanvasRenderingContext2D, source: TextSource) {
  context.textBaseline = 'alphabetic';
  context.textRendering = 'geometricPrecision';
  const isOutside = outsideOf(context);
  for (const piece of layoutOf(source).pieces) {
    // Of a long text most lines lie outside the picture.
    if (isOutside(piece.x, piece.y, reachOf(piece))) continue;
    context.font = piece.font;
    context.fillStyle = piece.color;
    if (piece.formula) drawFormula(context, piece.formula, piece.x, piece.y, piece.size);
    else context.fillText(piece.text, piece.x, piece.y);
    if (piece.underline) context.fillRect(piece.x, piece.y + piece.size * 0.1, piece.width, piece.size * 0.06);
  }
}
