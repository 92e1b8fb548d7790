/*
 * Paints three grid types, turned by an angle, on an empty canvas and expects ink in a square of
 * 100 pixels at each corner.
 */
import { expect, test } from 'vitest';
import { paintGrid } from './grid';

test.each([0, 1, 2])('grid %i covers the whole canvas, however it is turned', (type) => {
  const context = new OffscreenCanvas(400, 800).getContext('2d')! as unknown as CanvasRenderingContext2D;
  // Canvas point (1000, 300) becomes pixel (0, 0), so the box fills the picture exactly.
  context.translate(-1000, -300);
  const box = { minX: 1000, minY: 300, maxX: 1400, maxY: 1100 };
  const grid = { type, spacingCm: 1, subdivisions: 1, lineWeight: 2, opacity: 1, angle: 50, autoColor: true };
  paintGrid({ context, box, scale: 1, pixel: 1, rough: false }, grid, 30, { x: 1200, y: 700 }, false);
  const corners = [0, 300].flatMap((x) => [0, 700].map((y) => [x, y]));
  const inked = corners.map(([x, y]) => context.getImageData(x, y, 100, 100).data.some((part) => part > 0));
  expect(inked).toEqual([true, true, true, true]);
});
