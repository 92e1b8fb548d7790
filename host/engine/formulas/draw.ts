import { capOf, type Formula, fontOfSize, type Mark } from './formula.ts';

const outlines = new Map<string, Path2D>();
const KEPT = 2000;
/** In the units of outlines, thousandths of an em. */
const HAIRLINE = 10;
/** Pixels per em from which on no hairline fades, and browsers take minutes to draw round a letter. */
const HUGE = 100_000;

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
  if (mark.window) {
    const { matrix, x, y, width, height } = mark.window;
    const before = context.getTransform();
    context.transform(...matrix);
    context.beginPath();
    context.rect(x, y, width, height);
    context.clip();
    context.setTransform(before);
  }
  context.transform(...mark.matrix);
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
      return context.stroke(outlineOf(mark.outline));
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
  const { a, b } = context.getTransform();
  const isHuge = Math.hypot(a, b) > HUGE;
  for (const mark of formula.marks) {
    context.save();
    drawMark(context, mark, isHuge);
    context.restore();
  }
  context.restore();
}
