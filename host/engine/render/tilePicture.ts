/** Square pictures of parts of the drawing, and how one is laid over others. */
import { BLEND_MODE } from '#/native-package/engineCodes';
import { createPicture, finishDrawing, type Rect } from './frame.ts';

export const TILE = 512;
export const WHOLE: Rect = { x: 0, y: 0, width: TILE, height: TILE };

export type Picture = CanvasRenderingContext2D;

/** By `BLEND_MODE`. */
export const BLEND_MODES: readonly GlobalCompositeOperation[] = [
  'source-over',
  'multiply',
  'screen',
  'overlay',
  'darken',
  'lighten',
  'color-dodge',
  'color-burn',
  'hard-light',
  'soft-light',
  'difference',
  'exclusion',
];

/** Pictures of tiles that are gone, for tiles to come: new memory is dear. */
const spare: Picture[] = [];
const MOST_SPARE = 12;
/** So many lie ready, so that the first ink on a tile need not wait for memory. */
const LEAST_SPARE = 4;

export function takePicture(): Picture {
  const picture = spare.pop();
  if (!picture) return createPicture(TILE, TILE);
  wipe(picture);
  return picture;
}

export function wipe(picture: Picture) {
  picture.save();
  picture.resetTransform();
  picture.clearRect(0, 0, TILE, TILE);
  picture.restore();
}

export function giveBack(pictures: Iterable<Picture>) {
  for (const picture of pictures) if (spare.length < MOST_SPARE) spare.push(picture);
}

/** For idle moments: makes one at a time; true = there are enough. */
export function makeSpare(): boolean {
  if (spare.length >= LEAST_SPARE) return true;
  const picture = createPicture(TILE, TILE);
  // The memory comes with the first ink.
  picture.fillRect(0, 0, TILE, TILE);
  finishDrawing(picture);
  spare.push(picture);
  return false;
}

export interface Look {
  opacity: number;
  blendMode: number;
}

export const PLAIN: Look = { opacity: 1, blendMode: BLEND_MODE.Normal };

/** Lays `rect` of a picture over what is there; the picture's corner lands on (x, y). */
export function lay(target: Picture, { canvas }: Picture, { opacity, blendMode }: Look, rect: Rect, x = 0, y = 0) {
  const { width, height } = rect;
  target.save();
  target.resetTransform();
  target.globalAlpha = opacity;
  target.globalCompositeOperation = BLEND_MODES[blendMode] ?? 'source-over';
  target.drawImage(canvas, rect.x, rect.y, width, height, x + rect.x, y + rect.y, width, height);
  target.restore();
}

/** Makes the context draw inside `rect` alone, in pixels, until it is restored. */
export function within(target: Picture, { x, y, width, height }: Rect) {
  target.save();
  target.resetTransform();
  target.beginPath();
  target.rect(x, y, width, height);
  target.clip();
}
