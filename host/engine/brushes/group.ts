import type { Frac } from '#/native-package/engineTypes';
import type { Box } from '../model.ts';

/** Empty canvases by size: showing a part of a canvas costs as much as showing all of it. */
const spare = new Map<string, CanvasRenderingContext2D>();
const MOST_SPARE = 8;
const STEP = 128;
const LARGEST_SPARE = 1024;

function emptyCanvas(width: number, height: number): CanvasRenderingContext2D {
  const [wide, high] = [width, height].map((length) => Math.ceil(length / STEP) * STEP);
  const size = `${wide} ${high}`;
  let context = spare.get(size);
  if (!context) {
    context = document.createElement('canvas').getContext('2d')!;
    context.canvas.width = wide;
    context.canvas.height = high;
    if (Math.max(wide, high) > LARGEST_SPARE) return context;
    if (spare.size >= MOST_SPARE) spare.delete(spare.keys().next().value as string);
    spare.set(size, context);
  }
  return context;
}

/** The part of the canvas's surface that a box covers, in whole pixels. */
export function pixelsOf(context: CanvasRenderingContext2D, box: Box) {
  const { a, b, c, d, e, f } = context.getTransform();
  const xs: number[] = [];
  const ys: number[] = [];
  for (const x of [box.minX, box.maxX]) {
    for (const y of [box.minY, box.maxY]) {
      xs.push(a * x + c * y + e);
      ys.push(b * x + d * y + f);
    }
  }
  const left = Math.max(0, Math.floor(Math.min(...xs)));
  const top = Math.max(0, Math.floor(Math.min(...ys)));
  const right = Math.min(context.canvas.width, Math.ceil(Math.max(...xs)));
  const bottom = Math.min(context.canvas.height, Math.ceil(Math.max(...ys)));
  return { left, top, width: right - left, height: bottom - top };
}

/** Clears a box and has it drawn anew; nothing else changes. */
export function redraw(context: CanvasRenderingContext2D, box: Box, draw: () => void) {
  const { left, top, width, height } = pixelsOf(context, box);
  if (!(width > 0 && height > 0)) return;
  const base = context.getTransform();
  context.save();
  context.resetTransform();
  context.beginPath();
  context.rect(left, top, width, height);
  context.clip();
  context.clearRect(left, top, width, height);
  context.setTransform(base);
  draw();
  context.restore();
}

/**
 * A picture in plain memory puts its drawing off, and until then each canvas that was shown in it is copied at its next
 * change: dear memory. A look at one pixel ends that.
 */
export function finish(context: CanvasRenderingContext2D) {
  if (context.getContextAttributes().willReadFrequently) context.getImageData(0, 0, 1, 1);
}

/**
 * Lays ink that overlaps itself as one sheet: `draw` gets an empty canvas with the same transform, whose picture then
 * covers (or erases) with one opacity.
 */
export function asGroup(
  context: CanvasRenderingContext2D,
  box: Box,
  opacity: Frac,
  erases: boolean,
  draw: (context: CanvasRenderingContext2D) => void,
) {
  const { left, top, width, height } = pixelsOf(context, box);
  if (!(width > 0 && height > 0)) return;
  const scratch = emptyCanvas(width, height);
  const { a, b, c, d, e, f } = context.getTransform();
  scratch.save();
  scratch.beginPath();
  scratch.rect(0, 0, width, height);
  scratch.clip();
  scratch.setTransform(a, b, c, d, e - left, f - top);
  scratch.imageSmoothingQuality = context.imageSmoothingQuality;
  try {
    draw(scratch);
    context.save();
    context.resetTransform();
    context.globalAlpha = opacity;
    if (erases) context.globalCompositeOperation = 'destination-out';
    context.drawImage(scratch.canvas, 0, 0, width, height, left, top, width, height);
    context.restore();
    finish(context);
  } finally {
    scratch.restore();
    scratch.clearRect(0, 0, width, height);
  }
}
