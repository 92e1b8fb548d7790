/** The small picture of a brush: a wave drawn with it, from light to firm and back. */
import type { BrushRecord } from '#/native-package/engineTypes';
import { brushPicture, setBrushPicture } from '../madePictures.ts';
import { type Inker, POINT_SIZE } from '../model.ts';
import { createPicture } from '../render/frame.ts';
import { nextTurn } from './paint.ts';

const SIDE = 192;
const SCALE = 2;
const POINTS = 48;
/** Stands out on light and on dark cards. */
const INK: [number, number, number] = [0.45, 0.5, 0.62];

function wave(): Float64Array {
  const side = SIDE / SCALE;
  const points = new Float64Array(POINTS * POINT_SIZE);
  for (let i = 0; i < POINTS; i++) {
    const t = i / (POINTS - 1);
    const x = side * (0.18 + 0.64 * t);
    const y = side * (0.5 - 0.2 * Math.sin(t * 2 * Math.PI));
    points.set([x, y, 0.15 + 0.75 * Math.sin(t * Math.PI), 0.5, Math.PI / 3, Math.PI / 4], i * POINT_SIZE);
  }
  return points;
}

function bake(inker: Inker, brush: BrushRecord) {
  const ink = createPicture(SIDE, SIDE);
  ink.scale(SCALE, SCALE);
  const width = Math.min(16, Math.max(4, brush.widthBookmarks[Math.floor(brush.widthBookmarks.length / 2)] ?? 8));
  const state = { brushId: brush.id, width, opacity: 1, smoothness: 0.5, color: brush.defaultColor ?? INK, seed: 1 };
  const stroke = { brushId: brush.id, state, points: wave() };
  if (brush.isEraser) {
    // What a mask does shows only on something it takes away.
    ink.fillStyle = `rgb(${INK.map((part) => part * 255).join(' ')})`;
    ink.fillRect(0, 0, SIDE, SIDE);
  }
  inker.paint(ink, stroke, SCALE);
  setBrushPicture(brush.id, ink.canvas.toDataURL('image/png'));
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
    bake(inker, brush);
    return true;
  });
  last = next.catch(() => {});
  return next;
}
