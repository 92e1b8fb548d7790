/** Asked before anything shows a picture, since any may come from elsewhere: can the browser show it and go on? */
import { type Size, sizeOfPicture } from './pictureSize.ts';
import { svgWork } from './svgWork.ts';

/** A small file may hold more pixels than any page can bear; decoding it would end this one. */
const MOST_PIXELS = 268_000_000;

export const isSvg = (bytes: Uint8Array) =>
  new TextDecoder().decode(bytes.subarray(0, 256)).trimStart().startsWith('<');

export function isPictureBearable(bytes: Uint8Array): boolean {
  if (isSvg(bytes)) {
    const text = new TextDecoder().decode(bytes);
    // In another encoding nobody could look through it.
    return !text.includes('\0') && svgWork(text) < Infinity;
  }
  const size = sizeOfPicture(bytes);
  return size === null || size.width * size.height <= MOST_PIXELS;
}

/** Null for what is no picture that can be shown. */
export function pictureSize(bytes: Uint8Array): Size | null {
  const size = isPictureBearable(bytes) ? sizeOfPicture(bytes) : null;
  return size && size.width > 0 && size.height > 0 ? size : null;
}
