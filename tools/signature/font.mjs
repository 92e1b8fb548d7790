/** Reads outlines out of a TrueType font: enough to lay out words, without hints or kerning. */
import { readFileSync } from 'node:fs';

const ON_CURVE = 1;
const SHORT = [2, 4];
/**
 * With the SHORT bit set, this one is the sign of the byte; without it, it says that the
 * coordinate has not moved and takes up no bytes.
 */
const SAME_OR_POSITIVE = [16, 32];
const REPEAT = 8;
// Of a glyph made of others.
const [WORDS, OFFSETS, MORE, SCALED] = [1, 2, 32, 8 | 64 | 128];

export function openFont(file) {
  const data = readFileSync(file);
  const tables = {};
  for (let i = 0; i < data.readUInt16BE(4); i++) {
    const at = 12 + i * 16;
    tables[data.toString('latin1', at, at + 4)] = data.readUInt32BE(at + 8);
  }
  const { head, hhea, hmtx, loca, glyf, cmap } = tables;
  const longOffsets = data.readInt16BE(head + 50) === 1;
  const metrics = data.readUInt16BE(hhea + 34);
  // Short entries hold half the offset, hence the doubling.
  const offsetOf = (glyph) =>
    glyf + (longOffsets ? data.readUInt32BE(loca + glyph * 4) : data.readUInt16BE(loca + glyph * 2) * 2);

  /** From the table of the basic plane (format 4). */
  function glyphOf(character) {
    const code = character.codePointAt(0);
    for (let i = 0; i < data.readUInt16BE(cmap + 2); i++) {
      const table = cmap + data.readUInt32BE(cmap + 4 + i * 8 + 4);
      if (data.readUInt16BE(table) !== 4) continue;
      // Twice the number of segments, so also the length in bytes of each of the four arrays:
      // ends, starts, deltas and ranges.
      const doubled = data.readUInt16BE(table + 6);
      for (let s = 0; s < doubled; s += 2) {
        // Segments are sorted by their end, so the first one that ends at or after the code is the
        // only candidate.
        if (data.readUInt16BE(table + 14 + s) < code) continue;
        const start = data.readUInt16BE(table + 16 + doubled + s);
        const delta = data.readUInt16BE(table + 16 + doubled * 2 + s);
        const rangeAt = table + 16 + doubled * 3 + s;
        const range = data.readUInt16BE(rangeAt);
        if (start > code) break;
        // A range counts in bytes from where it stands itself. The sum below wraps at 16 bits:
        // code 65 with delta 65500 gives glyph 29.
        const glyph = range === 0 ? code : data.readUInt16BE(rangeAt + range + (code - start) * 2);
        return (glyph + delta) & 0xffff;
      }
    }
    throw new Error(`The font lacks "${character}"`);
  }

  /** Closed contours of points {x, y, on}, y upwards, in font units. */
  function contours(glyph) {
    const start = offsetOf(glyph);
    // Equal offsets mean no outline, as with a space.
    if (offsetOf(glyph + 1) === start) return [];
    const count = data.readInt16BE(start);
    let at = start + 10;
    if (count < 0) return joined(at);
    const ends = Array.from({ length: count }, (_, i) => data.readUInt16BE(at + i * 2));
    at += count * 2;
    // Jumps over the hints: their length, then that many bytes.
    at += 2 + data.readUInt16BE(at);
    const total = ends[count - 1] + 1;
    const flags = [];
    while (flags.length < total) {
      const flag = data[at++];
      // The byte after the flag counts further copies: 3 makes 4 flags.
      const times = flag & REPEAT ? data[at++] + 1 : 1;
      for (let i = 0; i < times; i++) flags.push(flag);
    }
    // All x come before all y, and `at` runs on through both, so the axes must be read in this
    // order. Each value is a step from the one before.
    const [xs, ys] = [0, 1].map((axis) => {
      let value = 0;
      return flags.map((flag) => {
        const same = flag & SAME_OR_POSITIVE[axis];
        if (flag & SHORT[axis]) value += same ? data[at++] : -data[at++];
        else if (!same) {
          value += data.readInt16BE(at);
          at += 2;
        }
        return value;
      });
    });
    const points = flags.map((flag, i) => ({ x: xs[i], y: ys[i], on: Boolean(flag & ON_CURVE) }));
    return ends.map((end, i) => points.slice(i === 0 ? 0 : ends[i - 1] + 1, end + 1));
  }

  /** A glyph made of others, which are moved but neither scaled nor turned. */
  function joined(start) {
    const result = [];
    for (let at = start, flags = MORE; flags & MORE; ) {
      flags = data.readUInt16BE(at);
      const part = data.readUInt16BE(at + 2);
      // Without OFFSETS the two numbers would name points instead of distances.
      if (flags & SCALED || !(flags & OFFSETS)) throw new Error(`Glyph ${part} is scaled`);
      const wide = flags & WORDS;
      const [x, y] = wide
        ? [data.readInt16BE(at + 4), data.readInt16BE(at + 6)]
        : [data.readInt8(at + 4), data.readInt8(at + 5)];
      result.push(...contours(part).map((ring) => ring.map((p) => ({ ...p, x: p.x + x, y: p.y + y }))));
      at += wide ? 8 : 6;
    }
    return result;
  }

  // Glyphs past the last full entry share its width.
  const advance = (glyph) => data.readUInt16BE(hmtx + Math.min(glyph, metrics - 1) * 4);
  return { glyphOf, contours, advance };
}
