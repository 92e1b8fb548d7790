/*
 * Packs made-up bytes at three zlib levels and checks that `inflate` gives them back unchanged,
 * and null when the size is one too small or half of the packed data is gone.
 */
import { deflateSync } from 'node:zlib';
import { expect, test } from 'vitest';
import { inflate } from './inflate.ts';

const SIZE = 90_000;
const noise = (i: number) => (Math.imul(i + 1, 0x9e3779b1) >>> 13) & 255;

test.each<[string, (i: number) => number]>([
  ['lines', (i) => (i % 257 < 9 ? 255 : 0)],
  ['soft hills', (i) => 128 + 90 * Math.sin(i / 40) + (noise(i) & 3)],
  ['noise', noise],
])('unpacks %s however they were packed, and ends on broken data', (_, draw) => {
  const data = Uint8Array.from({ length: SIZE }, (_, i) => draw(i));
  for (const level of [0, 1, 9]) {
    const packed = new Uint8Array(deflateSync(data, { level }));
    expect(Buffer.from(inflate(packed, SIZE)!).equals(data)).toBe(true);
    expect(inflate(packed, SIZE - 1)).toBeNull();
    expect(inflate(packed.subarray(0, packed.length / 2), SIZE)).toBeNull();
    // Past the two-byte zlib header one bit is flipped at a time; the data may still unpack, so
    // all that counts is that nothing throws.
    for (let at = 2; at < packed.length; at += 97 + (packed.length >> 6))
      inflate(packed.with(at, packed[at] ^ 16), SIZE);
  }
});
