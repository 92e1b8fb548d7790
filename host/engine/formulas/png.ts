/**
 * A PNG in one colour, written within a call: the browser's own encoder takes many times longer. The palette holds the
 * colour at every strength, so a pixel is one byte; nothing is compressed.
 */
const SIGNATURE = [137, 80, 78, 71, 13, 10, 26, 10];
const LONGEST_BLOCK = 0xffff;

const CRC = Uint32Array.from({ length: 256 }, (_, byte) => {
  let rest = byte;
  for (let bit = 0; bit < 8; bit++) rest = (rest >>> 1) ^ (rest & 1 ? 0xedb88320 : 0);
  return rest;
});

const word = (value: number) => [value >>> 24, (value >>> 16) & 255, (value >>> 8) & 255, value & 255];
const letters = (text: string) => Array.from(text, (letter) => letter.charCodeAt(0));

function chunk(type: string, data: ArrayLike<number>): Uint8Array {
  const bytes = new Uint8Array(data.length + 12);
  bytes.set(word(data.length));
  bytes.set(letters(type), 4);
  bytes.set(data, 8);
  let rest = -1;
  for (let at = 4; at < bytes.length - 4; at++) rest = (rest >>> 8) ^ CRC[(rest ^ bytes[at]) & 255];
  bytes.set(word(~rest), bytes.length - 4);
  return bytes;
}

/** In the format of a compressed stream, but as it is. */
function stored(data: Uint8Array): Uint8Array {
  const blocks = Math.ceil(data.length / LONGEST_BLOCK);
  const bytes = new Uint8Array(data.length + 5 * blocks + 6);
  bytes.set([0x78, 1]);
  let end = 2;
  for (let from = 0; from < data.length; from += LONGEST_BLOCK) {
    const block = data.subarray(from, from + LONGEST_BLOCK);
    const isLast = from + block.length === data.length;
    const size = block.length;
    bytes.set([Number(isLast), size & 255, size >>> 8, ~size & 255, (~size >>> 8) & 255], end);
    bytes.set(block, end + 5);
    end += 5 + size;
  }
  let [a, b] = [1, 0];
  for (const byte of data) {
    a = (a + byte) % 65521;
    b = (b + a) % 65521;
  }
  bytes.set(word(b * 65536 + a), end);
  return bytes;
}

interface InkPicture {
  width: number;
  height: number;
  /** How much of each pixel is covered: every fourth byte from the fourth on. */
  pixels: Uint8ClampedArray;
  /** Red, green, blue and alpha from the top byte down. */
  rgba: number;
  /** Kept with the picture. */
  note: readonly [keyword: string, text: string];
}

export function encodeInk({ width, height, pixels, rgba, note }: InkPicture): Uint8Array {
  // Each row begins with the name of its filter: none.
  const rows = new Uint8Array((width + 1) * height);
  for (let y = 0, from = 3, to = 0; y < height; y++) {
    to++;
    for (let x = 0; x < width; x++, from += 4) rows[to++] = pixels[from];
  }
  const palette = new Uint8Array(768);
  const strengths = new Uint8Array(256);
  const [r, g, b, a] = word(rgba >>> 0);
  for (let at = 0; at < 256; at++) {
    palette.set([r, g, b], 3 * at);
    strengths[at] = Math.round((at * a) / 255);
  }
  const parts = [
    Uint8Array.from(SIGNATURE),
    chunk('IHDR', [...word(width), ...word(height), 8, 3, 0, 0, 0]),
    chunk('tEXt', letters(note.join('\0'))),
    chunk('PLTE', palette),
    chunk('tRNS', strengths),
    chunk('IDAT', stored(rows)),
    chunk('IEND', []),
  ];
  const file = new Uint8Array(parts.reduce((sum, part) => sum + part.length, 0));
  let end = 0;
  for (const part of parts) {
    file.set(part, end);
    end += part.length;
  }
  return file;
}
