import type { VynEngine } from '#/native-package';

/** Below this the view counts as upright. */
const UPRIGHT = 0.0001;

type ImageEngine = Pick<VynEngine, 'addImageFromFile' | 'getViewRotation'> &
  Partial<Pick<VynEngine, 'setItemRotation'>>;

/** Puts an image file on the canvas, upright on the screen. The new item's id, or 0. */
export async function importImageToCanvas(engine: ImageEngine, uri: string, x: number, y: number): Promise<number> {
  const id = engine.addImageFromFile?.(uri.replace(/^file:\/\//, ''), x, y, 1) ?? 0;
  if (!(id > 0)) return 0;
  try {
    const rotation = engine.getViewRotation?.() || 0;
    if (Math.abs(rotation) > UPRIGHT) engine.setItemRotation?.(id, -rotation);
  } catch {
    // The image is there; tilted is better than not at all.
  }
  return id;
}
