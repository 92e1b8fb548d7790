import { capOf, type Formula, fontOfSize, type Mark, type Matrix, times } from './formula.ts';

const outlines = new Map<string, Path2D>();
const KEPT = 2000;
/** In the units of outlines, thousandths of an em. */
const HAIRLINE = 10;
/** Pixels per em from which on no hairline fades, and browsers take minutes to draw round a letter. */
const HUGE = 100_000;
/** No letter reaches farther from its place, in em. */
const REACH = 10;

/** Tells whether all that lies within `reach` of a point is outside the picture. */
export function outsideOf(context: CanvasRenderingContext2D) {
  const { a, b, c, d, e, f } = context.getTransform();
  const { width, height } = context.canvas;
  const scale = Math.max(Math.hypot(a, b), Math.hypot(c, d));
  return (x: number, y: number, reach: number) => {
    const [left, top, room] = [a * x + c * y + e, b * x + d * y + f, reach * scale];
    return left < -room || left > width + room || top < -room || top > height + room;
  };
}

/** A letter's outline is read once, however often it is written. */
function outlineOf(text: string): Path2D {
  let outline = outlines.get(text);
  if (!outline) {
    outline = new Path2D(text);
    if (outlines.size >= KEPT) outlines.clear();
    outlines.set(text, outline);
  }
  return outline;
}

function drawMark(context: CanvasRenderingContext2D, mark: Mark, isHuge: boolean) {
  switch (mark.kind) {
    case 'path': {
      const outline = outlineOf(mark.outline);
      context.fill(outline);
      if (isHuge) return;
      // The font is made for print: on a screen its hairlines would fade.
      context.lineWidth = HAIRLINE;
      return context.stroke(outline);
    }
    case 'line':
      context.lineWidth = mark.thickness;
      context.lineCap = capOf(mark.dashes);
      context.setLineDash(mark.dashes);
      context.stroke(outlineOf(mark.outline));
      return context.setLineDash([]);
    case 'rect':
      return context.fillRect(mark.x, mark.y, mark.width, mark.height);
    case 'text':
      context.font = fontOfSize(mark.size);
      context.textBaseline = 'alphabetic';
      context.fillText(mark.text, 0, 0);
  }
}

/** In the context's colour, with the left end of the baseline at (x, y). */
export function drawFormula(context: CanvasRenderingContext2D, formula: Formula, x: number, y: number, size: number) {
  context.save();
  context.translate(x, y);
  context.scale(size, size);
  context.strokeStyle = context.fillStyle;
  const isOutside = outsideOf(context);
  const { a, b, c, d, e, f } = context.getTransform();
  const place: Matrix = [a, b, c, d, e, f];
  const isHuge = Math.hypot(a, b) > HUGE;
  for (const mark of formula.marks) {
    const [, , , , left, top] = mark.matrix;
    // Of a long formula most lies outside the picture.
    if (mark.kind === 'path' && isOutside(left, top, REACH)) continue;
    // Saving the context for each of thousands of letters would take longer than drawing them.
    if (mark.window) {
      const { matrix, x, y, width, height } = mark.window;
      context.save();
      context.setTransform(...times(place, matrix));
      context.beginPath();
      context.rect(x, y, width, height);
      context.clip();
    }
    context.setTransform(...times(place, mark.matrix));
    drawMark(context, mark, isHuge);
    if (mark.window) context.restore();
  }
  context.restore();
}
