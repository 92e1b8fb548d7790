import { inflate } from './inflate.ts';

/**
 * Brush textures are plain greyscale PNGs: any image view shows them, and the engine reads them within a call, which the
 * browser's own decoder can't do.
 */
export interface Mask {
  width: number;
  height: number;
  /** One byte per pixel: 0 leaves no ink, 255 covers. */
  alpha: Uint8Array;
}

const SIGNATURE = [137, 80, 78, 71, 13, 10, 26, 10];
const LARGEST = 1024;

/** The picture's brightness as ink, or null for anything that is not such a file. */
export function readMask(file: Uint8Array): Mask | null {
  if (SIGNATURE.some((byte, i) => file[i] !== byte)) return null;
  const view = new DataView(file.buffer, file.byteOffset, file.byteLength);
  const packed: number[][] = [];
  let width = 0;
  let height = 0;
  let depth = 0;
  for (let at = 8; at + 12 <= file.length; ) {
    const length = view.getUint32(at);
    const type = view.getUint32(at + 4);
    const end = at + 8 + length;
    if (end + 4 > file.length) return null;
    if (type === 0x49484452) {
      width = view.getUint32(at + 8);
      height = view.getUint32(at + 12);
      depth = file[at + 16];
      if (file[at + 17] !== 0 || file[at + 20] !== 0) return null;
    } else if (type === 0x49444154) packed.push([at + 8, end]);
    at = end + 4;
  }
  if (!width || !height || width > LARGEST || height > LARGEST || ![1, 2, 4, 8].includes(depth)) return null;
  if (packed.length !== 1) return null;
  const stride = Math.ceil((width * depth) / 8) + 1;
  const rows = inflate(file.subarray(packed[0][0], packed[0][1]), stride * height);
  if (!rows) return null;

  const alpha = new Uint8Array(width * height);
  const top = (1 << depth) - 1;
  for (let y = 0; y < height; y++) {
    if (rows[y * stride] !== 0) return null;
    for (let x = 0; x < width; x++) {
      const bit = x * depth;
      const byte = rows[y * stride + 1 + (bit >> 3)];
      alpha[y * width + x] = (((byte >> (8 - depth - (bit & 7))) & top) * 255) / top;
    }
  }
  return { width, height, alpha };
}
