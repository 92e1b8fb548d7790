/** Asked before anything shows a picture, since any may come from elsewhere: can the browser show it and go on? */
import { type Size, sizeOfPicture } from './pictureSize.ts';
import { svgWork } from './svgWork.ts';

/** A small file may hold more pixels than any page can bear; decoding it would end this one. */
const MOST_PIXELS = 268_000_000;

export const isSvg = (bytes: Uint8Array) =>
  new TextDecoder().decode(bytes.subarray(0, 256)).trimStart().startsWith('<');

/** A large one takes a while to look through, and is asked about again whenever it is seen larger. */
const works = new WeakMap<Uint8Array, number>();

/** How many shapes an SVG draws; `Infinity` for more than a page can bear. */
export function shapesIn(svg: Uint8Array): number {
  let work = works.get(svg);
  if (work === undefined) {
    const text = new TextDecoder().decode(svg);
    // In another encoding nobody could look through it.
    work = text.includes('\0') ? Infinity : svgWork(text);
    works.set(svg, work);
  }
  return work;
}

export function isPictureBearable(bytes: Uint8Array): boolean {
  if (isSvg(bytes)) return shapesIn(bytes) < Infinity;
  const size = sizeOfPicture(bytes);
  return size === null || size.width * size.height <= MOST_PIXELS;
}

/** Null for what is no picture that can be shown. */
export function pictureSize(bytes: Uint8Array): Size | null {
  const size = isPictureBearable(bytes) ? sizeOfPicture(bytes) : null;
  return size && size.width > 0 && size.height > 0 ? size : null;
}
