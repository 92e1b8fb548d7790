import { drawFormula } from '../formulas/draw.ts';
import { layoutOf, type Piece } from './layout.ts';
import type { TextSource } from './runs.ts';

/** Whether all of it lies outside the picture, as most lines of a long text do. */
function isBeside({ canvas }: CanvasRenderingContext2D, place: DOMMatrix, { x, y, width, size, formula }: Piece) {
  const { a, b, c, d, e, f } = place;
  const height = size * (3 + (formula ? formula.height + formula.depth : 0));
  const reach = (width + height) * Math.max(Math.hypot(a, b), Math.hypot(c, d));
  const [left, top] = [a * x + c * y + e, b * x + d * y + f];
  return left < -reach || left > canvas.width + reach || top < -reach || top > canvas.height + reach;
}

/** Draws a text with its upper left corner at the origin, in canvas units. */
export function drawText(context: CanvasRenderingContext2D, source: TextSource) {
  context.textBaseline = 'alphabetic';
  context.textRendering = 'geometricPrecision';
  const place = context.getTransform();
  for (const piece of layoutOf(source).pieces) {
    if (isBeside(context, place, piece)) continue;
    context.font = piece.font;
    context.fillStyle = piece.color;
    if (piece.formula) drawFormula(context, piece.formula, piece.x, piece.y, piece.size);
    else context.fillText(piece.text, piece.x, piece.y);
    if (piece.underline) context.fillRect(piece.x, piece.y + piece.size * 0.1, piece.width, piece.size * 0.06);
  }
}
