import type { BrushState } from '#/native-package/engineTypes';

/** Red, green and blue as whole numbers from 0 to 255. */
export function bytesOf(color: BrushState['color']): number[] {
  return [0, 1, 2].map((i) => Math.round(Math.min(1, Math.max(0, Number(color?.[i]) || 0)) * 255));
}
