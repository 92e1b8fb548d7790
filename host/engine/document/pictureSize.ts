/** The size of an encoded picture, from its first bytes: an image must have its box before any browser has decoded it. */
export interface Size {
  width: number;
  height: number;
}

const latin = (bytes: Uint8Array, at: number, length: number) =>
  String.fromCharCode(...bytes.subarray(at, at + length));

/**
 * Formats with fixed headers are tried first. Whatever they give up on is decoded as UTF-8, where
 * bad bytes become replacement characters instead of throwing, and searched for an SVG tag.
 */
export const sizeOfPicture = (bytes: Uint8Array): Size | null =>
  encodedSize(bytes) ?? svgSize(new TextDecoder().decode(bytes.subarray(0, 4096)));

function encodedSize(bytes: Uint8Array): Size | null {
  // Thirty bytes cover the furthest fixed read below, byte 29 in the WebP branch, so those offsets
  // can't throw.
  if (bytes.length < 30) return null;
  // The bytes may be a window into a larger buffer, so the view has to start at their own offset.
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  if (latin(bytes, 1, 3) === 'PNG') return { width: view.getUint32(16), height: view.getUint32(20) };
  if (latin(bytes, 0, 3) === 'GIF') return { width: view.getUint16(6, true), height: view.getUint16(8, true) };
  // A negative height marks rows stored from the top down; only its amount is the size.
  if (latin(bytes, 0, 2) === 'BM') return { width: view.getInt32(18, true), height: Math.abs(view.getInt32(22, true)) };
  if (latin(bytes, 0, 4) === 'RIFF' && latin(bytes, 8, 4) === 'WEBP') return webpSize(bytes, view);
  if (latin(bytes, 4, 4) === 'ftyp') return avifSize(bytes, view);
  if (view.getUint16(0) === 0xffd8) return jpegSize(bytes, view);
  return null;
}

function webpSize(bytes: Uint8Array, view: DataView): Size | null {
  const format = latin(bytes, 12, 4);
  if (format === 'VP8 ') return { width: view.getUint16(26, true) & 0x3fff, height: view.getUint16(28, true) & 0x3fff };
  if (format === 'VP8L') {
    // Two 14-bit fields, each one less than the side: 99 in the low bits and 49 above them give
    // 100 by 50.
    const bits = view.getUint32(21, true);
    return { width: (bits & 0x3fff) + 1, height: ((bits >> 14) & 0x3fff) + 1 };
  }
  if (format !== 'VP8X') return null;
  // A 24-bit little-endian number, one less than the side: bytes 7f 07 00 are 1919, so 1920.
  const short = (at: number) => (view.getUint16(at, true) | (bytes[at + 2] << 16)) + 1;
  return { width: short(24), height: short(27) };
}

/** The first "ispe" box holds the size of the main picture. */
function avifSize(bytes: Uint8Array, view: DataView): Size | null {
  const end = Math.min(bytes.length, 4096) - 16;
  for (let at = 8; at < end; at++) {
    if (latin(bytes, at, 4) === 'ispe') return { width: view.getUint32(at + 8), height: view.getUint32(at + 12) };
  }
  return null;
}

function jpegSize(bytes: Uint8Array, view: DataView): Size | null {
  let turned = false;
  // A segment's length counts its own two bytes but not the marker's, hence the step of 2 +
  // length. Even a length of 0 moves on, so the loop ends.
  for (let at = 2; at + 9 < bytes.length && bytes[at] === 0xff; ) {
    const marker = bytes[at + 1];
    const length = view.getUint16(at + 2);
    if (marker === 0xe1 && latin(bytes, at + 4, 4) === 'Exif') turned = isTurned(view, at + 10, at + 2 + length);
    // Frame headers, but not the tables whose markers lie between them.
    if (marker >= 0xc0 && marker <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(marker)) {
      const [height, width] = [view.getUint16(at + 5), view.getUint16(at + 7)];
      return turned ? { width: height, height: width } : { width, height };
    }
    at += 2 + length;
  }
  return null;
}

/** Cameras store pictures lying down and note the turn; browsers show them upright. */
function isTurned(view: DataView, start: number, end: number): boolean {
  // Both letters of the mark are equal, so it reads the same in either byte order, before the
  // order is known.
  const little = view.getUint16(start) === 0x4949;
  const first = start + view.getUint32(start + 4, little);
  if (first + 2 > Math.min(end, view.byteLength)) return false;
  const entries = view.getUint16(first, little);
  for (let entry = 0; entry < entries; entry++) {
    const at = first + 2 + entry * 12;
    if (at + 12 > Math.min(end, view.byteLength)) return false;
    // Orientations 5 to 8 include a quarter turn, which swaps the sides.
    if (view.getUint16(at, little) === 0x0112) return view.getUint16(at + 8, little) >= 5;
  }
  return false;
}

function svgSize(text: string): Size | null {
  const tag = /<svg\b[^>]*>/i.exec(text)?.[0];
  if (!tag) return null;
  // Percentages and units other than px don't match and give NaN, so width="100%" with viewBox="0
  // 0 400 300" falls back to 400.
  const length = (name: string) => Number(new RegExp(`\\s${name}="([\\d.]+)(?:px)?"`).exec(tag)?.[1]);
  const [, , width, height] =
    /\sviewBox="([^"]*)"/
      .exec(tag)?.[1]
      .split(/[\s,]+/)
      .map(Number) ?? [];
  return { width: length('width') || width || 300, height: length('height') || height || 150 };
}
