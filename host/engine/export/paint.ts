/** Paints any part of the drawing at any size, in slices, so that the page stays alive meanwhile. */
import { isEmpty } from '../document/geometry.ts';
import type { Content, Leaf } from '../model.ts';
import { applyFrame, createPicture, type Frame, pixelsToBox, type Rect } from '../render/frame.ts';
import type { PaintLeaf } from '../render/paintItem.ts';
import { BLEND_MODES } from '../render/tilePicture.ts';

/** A layer needs a picture of its own; bands keep that small however large the export is. */
const BAND_PIXELS = 8_000_000;
const SLICE = 12;

export interface PaintJob {
  content: Content;
  frame: Frame;
  paintLeaf: PaintLeaf;
  /** Painted first, under all layers. */
  paintBackdrop?(context: CanvasRenderingContext2D, frame: Frame, rect: Rect): void;
  accepts?(leaf: Leaf): boolean;
  /** Heard between two slices; what it throws ends the painting. */
  onPause?(done: number): void;
}

export const nextTurn = () => new Promise<void>((resolve) => setTimeout(resolve));

export async function paintDrawing(target: CanvasRenderingContext2D, job: PaintJob) {
  const { width, height } = target.canvas;
  const { content, frame } = job;
  const rows = Math.max(1, Math.min(height, Math.floor(BAND_PIXELS / width)));
  const ink = createPicture(width, rows);
  let sliceEnd = performance.now() + SLICE;

  async function pause(done: number) {
    if (performance.now() < sliceEnd) return;
    await nextTurn();
    job.onPause?.(done);
    sliceEnd = performance.now() + SLICE;
  }

  for (let top = 0; top < height; top += rows) {
    const band: Rect = { x: 0, y: top, width, height: Math.min(rows, height - top) };
    job.paintBackdrop?.(target, frame, band);
    const box = pixelsToBox(frame, band);
    const leaves = isEmpty(box) ? [] : content.search(box, true).filter((leaf) => job.accepts?.(leaf) ?? true);
    const layers = content.layers.filter((layer) => layer.visible && layer.opacity > 0);
    let painted = 0;
    for (const layer of layers) {
      const own = leaves.filter((leaf) => leaf.layer === layer);
      if (own.length === 0) continue;
      ink.resetTransform();
      ink.clearRect(0, 0, width, rows);
      for (const leaf of own) {
        applyFrame(ink, { ...frame, y: frame.y - top });
        job.paintLeaf(ink, leaf, frame.scale);
        painted++;
        if (painted % 16 === 0) await pause((top + (band.height * painted) / leaves.length) / height);
      }
      target.save();
      target.resetTransform();
      target.globalAlpha = layer.opacity;
      target.globalCompositeOperation = BLEND_MODES[layer.blendMode] ?? 'source-over';
      target.drawImage(ink.canvas, 0, 0, width, band.height, 0, top, width, band.height);
      target.restore();
    }
    await pause((top + band.height) / height);
  }
}
