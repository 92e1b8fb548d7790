/** Where the drawing lies in a picture: pixel = (x, y) + scale · R(rotation) · canvas point. */
import type { Cu, Rad } from '#/native-package/engineTypes';
import type { Box, View } from '../model.ts';

export interface Frame {
  x: number;
  y: number;
  /** Pixels per canvas unit. */
  scale: number;
  rotation: Rad;
}

/** A region of a picture in whole pixels. */
export interface Rect {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** The view at a resolution. The place is rounded to whole pixels, so that pictures are moved without blur. */
export function viewFrame(view: View, resolution: number): Frame {
  return {
    x: Math.round(view.panX * resolution),
    y: Math.round(view.panY * resolution),
    scale: view.zoom * view.dpr * resolution,
    rotation: view.rotation,
  };
}

export function toPixel(frame: Frame, x: Cu, y: Cu): { x: number; y: number } {
  const cos = Math.cos(frame.rotation) * frame.scale;
  const sin = Math.sin(frame.rotation) * frame.scale;
  return { x: frame.x + x * cos - y * sin, y: frame.y + x * sin + y * cos };
}

export function toCanvas(frame: Frame, x: number, y: number): { x: Cu; y: Cu } {
  const cos = Math.cos(frame.rotation) / frame.scale;
  const sin = Math.sin(frame.rotation) / frame.scale;
  const dx = x - frame.x;
  const dy = y - frame.y;
  return { x: dx * cos + dy * sin, y: dy * cos - dx * sin };
}

const corners = (minX: number, minY: number, maxX: number, maxY: number) =>
  [
    [minX, minY],
    [maxX, minY],
    [minX, maxY],
    [maxX, maxY],
  ] as const;

function around(points: readonly { x: number; y: number }[]): Box {
  const xs = points.map((point) => point.x);
  const ys = points.map((point) => point.y);
  return { minX: Math.min(...xs), minY: Math.min(...ys), maxX: Math.max(...xs), maxY: Math.max(...ys) };
}

/** The pixels that a box of the drawing covers. */
export function boxToPixels(frame: Frame, box: Box): Box {
  return around(corners(box.minX, box.minY, box.maxX, box.maxY).map(([x, y]) => toPixel(frame, x, y)));
}

/** The part of the drawing that a region of pixels shows. */
export function pixelsToBox(frame: Frame, rect: Rect): Box {
  return around(
    corners(rect.x, rect.y, rect.x + rect.width, rect.y + rect.height).map(([x, y]) => toCanvas(frame, x, y)),
  );
}

/** Whole pixels around a box, held within a picture; null = nothing of it is inside. */
export function clipRect(box: Box, width: number, height: number): Rect | null {
  const x = Math.max(0, Math.floor(box.minX) - 1);
  const y = Math.max(0, Math.floor(box.minY) - 1);
  const right = Math.min(width, Math.ceil(box.maxX) + 1);
  const bottom = Math.min(height, Math.ceil(box.maxY) + 1);
  return right > x && bottom > y ? { x, y, width: right - x, height: bottom - y } : null;
}

/** What two regions have in common, or null. */
export function meeting(a: Rect, b: Rect): Rect | null {
  const x = Math.max(a.x, b.x);
  const y = Math.max(a.y, b.y);
  const width = Math.min(a.x + a.width, b.x + b.width) - x;
  const height = Math.min(a.y + a.height, b.y + b.height) - y;
  return width > 0 && height > 0 ? { x, y, width, height } : null;
}

export function joinRects(a: Rect | null, b: Rect | null): Rect | null {
  if (!a || !b) return a ?? b;
  const x = Math.min(a.x, b.x);
  const y = Math.min(a.y, b.y);
  return {
    x,
    y,
    width: Math.max(a.x + a.width, b.x + b.width) - x,
    height: Math.max(a.y + a.height, b.y + b.height) - y,
  };
}

/** Makes a context draw in canvas units. */
export function applyFrame(context: CanvasRenderingContext2D, frame: Frame) {
  const cos = Math.cos(frame.rotation) * frame.scale;
  const sin = Math.sin(frame.rotation) * frame.scale;
  context.setTransform(cos, sin, -sin, cos, frame.x, frame.y);
}

/** Lays a canvas over its parent. */
export const FILL = 'position:absolute;inset:0;width:100%;height:100%';

/** A picture in plain memory: painting many small things and putting layers together is faster there. */
export function createPicture(width: number, height: number, options?: CanvasRenderingContext2DSettings) {
  const canvas = document.createElement('canvas');
  canvas.width = Math.max(1, width);
  canvas.height = Math.max(1, height);
  return canvas.getContext('2d', { willReadFrequently: true, ...options })!;
}

/**
 * Canvases put drawing off until someone looks. A look at one pixel lets the clock see the work, and frees the pictures
 * that were drawn here: a canvas that someone still holds a view of is copied whole at its next change.
 */
export function finishDrawing(context: CanvasRenderingContext2D) {
  context.getImageData(0, 0, 1, 1);
}
