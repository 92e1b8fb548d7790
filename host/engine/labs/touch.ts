/** Whether a finger touches a piece of apparatus itself, or only the box around it. */
import type { ImageNode } from '../model.ts';
import { createPicture } from '../render/frame.ts';

/** `x` and `y` count from the item's middle, along its own sides; what is no apparatus fills its box. */
export function isDrawnAt({ src, svg, width, height, mirrorY }: ImageNode, x: number, y: number, reach: number) {
  const box = /viewBox="([^"]+)"/
    .exec(svg ?? '')?.[1]
    .split(' ')
    .map(Number);
  if (!svg || !box || !src.startsWith('lab://')) return true;
  const [left, top, wide, high] = box;
  const at = [left + (x / width + 0.5) * wide, top + ((mirrorY ? -y : y) / height + 0.5) * high] as const;
  const context = createPicture(1, 1);
  for (const [, attributes, way] of svg.matchAll(/<path([^>]*) d="([^"]+)"/g)) {
    const path = new Path2D(way);
    if (attributes.includes(' fill="') && context.isPointInPath(path, ...at)) return true;
    context.lineWidth = (2 * reach * wide) / width;
    if (context.isPointInStroke(path, ...at)) return true;
  }
  return false;
}
