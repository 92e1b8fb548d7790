/** The small picture of a brush: a wave drawn with it, from light to firm and back. */
import { previewExt, previews } from '#/lib/brushManifest.json';
import type { BrushRecord } from '#/native-package/engineTypes';
import { brushPicture, setBrushPicture } from '../madePictures.ts';
import { type Inker, POINT_SIZE } from '../model.ts';
import { createPicture } from '../render/frame.ts';
import { nextTurn } from './paint.ts';

const SIDE = 192;
const SCALE = 2;
/** A pattern's cells appear in about the same size, coarse ones and fine ones. */
const patternScale = ({ grainScale }: BrushRecord) => Math.min(3, Math.max(0.8, 0.25 / grainScale));
const POINTS = 48;
/** Stands out on light and on dark cards. */
const INK: [number, number, number] = [0.45, 0.5, 0.62];

/** A little above the middle: cards cut off the lower edge. */
function wave(side: number): Float64Array {
  const points = new Float64Array(POINTS * POINT_SIZE);
  for (let i = 0; i < POINTS; i++) {
    const t = i / (POINTS - 1);
    const x = side * (0.18 + 0.64 * t);
    const y = side * (0.42 - 0.17 * Math.sin(t * 2 * Math.PI));
    points.set([x, y, 0.15 + 0.75 * Math.sin(t * Math.PI), 0.5, Math.PI / 3, Math.PI / 4], i * POINT_SIZE);
  }
  return points;
}

/** The brush's wave on a clear ground. */
export function drawBrush(inker: Inker, brush: BrushRecord): HTMLCanvasElement {
  const ink = createPicture(SIDE, SIDE);
  // Patterns are seen through a broad stroke.
  const isPattern = brush.renderTypeName === 'Screen' || (brush.renderTypeName === 'Stroke' && brush.grainTexture);
  const scale = isPattern ? patternScale(brush) : SCALE;
  const side = SIDE / scale;
  ink.scale(scale, scale);
  const usual = brush.widthBookmarks[Math.floor(brush.widthBookmarks.length / 2)] ?? 8;
  const width = isPattern ? 0.34 * side : Math.min(16, Math.max(4, usual));
  const state = { brushId: brush.id, width, opacity: 1, smoothness: 0.5, color: brush.defaultColor ?? INK, seed: 1 };
  const stroke = { brushId: brush.id, state, points: wave(side) };
  if (brush.isEraser) {
    // What a mask does shows only on something it takes away.
    ink.fillStyle = `rgb(${INK.map((part) => part * 255).join(' ')})`;
    ink.fillRect(0, 0, SIDE, SIDE);
  }
  inker.paint(ink, stroke, scale);
  return ink.canvas;
}

/** Some of a family's brushes, in rows of two. */
export function drawFamily(inker: Inker, brushes: readonly BrushRecord[]): HTMLCanvasElement {
  const picture = createPicture(SIDE, SIDE);
  brushes.slice(0, 4).forEach((brush, i) => {
    const half = SIDE / 2;
    picture.drawImage(drawBrush(inker, brush), (i % 2) * half, Math.floor(i / 2) * half, half, half);
  });
  return picture.canvas;
}

let last: Promise<unknown> = Promise.resolve();

/**
 * Makes the picture unless it is there, for `VynBrushPreview`; false = there is no canvas to draw on. Many asked for at
 * once are made one by one, between other work.
 */
export function bakeBrushPreview(inker: Inker, brush: BrushRecord): Promise<boolean> {
  if (typeof document === 'undefined') return Promise.resolve(false);
  const next = last.then(async () => {
    if (brushPicture(brush.id)) return true;
    await nextTurn();
    setBrushPicture(brush.id, drawBrush(inker, brush).toDataURL('image/png'));
    return true;
  });
  last = next.catch(() => {});
  return next;
}

/** So long nobody has drawn, in steps of ms: between two letters a pen is up, too. */
const QUIET = 400;
const STEP = 80;

/** The same for pictures that nobody looks at yet: each waits until the hands rest. */
export async function bakeAhead(inker: Inker, brushes: readonly BrushRecord[], isDrawing: () => boolean) {
  for (const brush of brushes) {
    for (let quiet = 0; quiet < QUIET; quiet = isDrawing() ? 0 : quiet + STEP) {
      await new Promise((resolve) => setTimeout(resolve, STEP));
    }
    await bakeBrushPreview(inker, brush);
  }
}

/** The server has pictures of the brushes whose family is not here yet; false = none came. */
export async function fetchBrushPreview(id: string): Promise<boolean> {
  if (typeof document === 'undefined') return false;
  if (brushPicture(id)) return true;
  const reply = await fetch(`/brushpacks/${previews}/${encodeURIComponent(id)}.${previewExt}`);
  if (!reply.ok) return false;
  setBrushPicture(id, URL.createObjectURL(await reply.blob()));
  return true;
}
