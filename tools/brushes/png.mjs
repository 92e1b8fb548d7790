/** Writes greyscale PNGs without filters, the form that the engine reads within a call (`host/engine/brushes/png.ts`). */
import { crc32, deflateSync } from 'node:zlib';

/**
 * The length counts the data alone; the checksum covers the type too.
 */
function chunk(type, data) {
  const out = Buffer.alloc(data.length + 12);
  out.writeUInt32BE(data.length, 0);
  out.write(type, 4, 'latin1');
  data.copy(out, 8);
  out.writeUInt32BE(checksum(out.subarray(4, 8 + data.length)), 8 + data.length);
  return out;
}

function checksum(bytes) {
  if (crc32) return crc32(bytes);
  let crc = ~0;
  for (const byte of bytes) {
    crc ^= byte;
    for (let bit = 0; bit < 8; bit++) crc = (crc >>> 1) ^ (crc & 1 ? 0xedb88320 : 0);
  }
  // `>>> 0` makes the signed result unsigned, as `writeUInt32BE` throws on a negative number.
  return ~crc >>> 0;
}

/** `values`: a number from 0 to 1 per pixel; `depth`: 4 or 8 bits for each. */
export function greyPng({ width, height, depth, values }) {
  // Each row starts with a filter byte, left at 0 for none: 5 pixels at depth 4 take 3 + 1 bytes.
  const stride = Math.ceil((width * depth) / 8) + 1;
  const rows = Buffer.alloc(stride * height);
  const top = 2 ** depth - 1;
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      const value = Math.round(Math.min(1, Math.max(0, values[y * width + x])) * top);
      const at = y * stride + 1 + ((x * depth) >> 3);
      // At depth 4 an even x fills the high half of its byte, an odd x the low half.
      rows[at] |= value << (8 - depth - ((x * depth) & 7));
    }
  }
  const header = Buffer.alloc(13);
  header.writeUInt32BE(width, 0);
  header.writeUInt32BE(height, 4);
  // The bytes after this one stay 0: greyscale, deflate, standard filtering, not interlaced.
  header[8] = depth;
  return Buffer.concat([
    Buffer.from([137, 80, 78, 71, 13, 10, 26, 10]),
    chunk('IHDR', header),
    chunk('IDAT', deflateSync(rows, { level: 9 })),
    chunk('IEND', Buffer.alloc(0)),
  ]);
}
