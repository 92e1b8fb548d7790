/**
 * Stroke points as saved drawings hold them, several times smaller than their JSON: whole thousandths, each as its
 * distance from the one before, written in printable characters.
 */
import type { Cu } from '#/native-package/engineTypes';
import { type Box, POINT_SIZE } from '../model.ts';
import { writeAscii } from './ascii.ts';
import { isEmpty, pointsBox, strayOf } from './geometry.ts';

/** A digit that ends a number lies between `LAST` and `MORE`, one that others follow above. */
const RADIX = 47;
const LAST = 33;
const MORE = LAST + RADIX;
/** Far beyond every canvas, and still exact. */
const FARTHEST = 2 ** 50;
const MOST_DIGITS = 10;
/** Speed, altitude and azimuth, which many devices don't give. */
const OPTIONAL = [3, 4, 5];
/** Among the flags of those: how far the curve strays from the box follows it. Strokes saved earlier lack it. */
const HAS_STRAY = 8;

const thousandths = (value: number) => Math.max(-FARTHEST, Math.min(FARTHEST, Math.round(value * 1000))) || 0;

/** Reused: new memory for thousands of strokes takes longer than reading them. */
let passing = new Float64Array(0);

export const packPoints = (points: Float64Array): string =>
  writeAscii((points.length + 8) * MOST_DIGITS, (codes) => {
    let end = 0;
    const write = (value: number) => {
      let rest = value;
      for (; rest >= RADIX; rest = Math.floor(rest / RADIX)) codes[end++] = MORE + (rest % RADIX);
      codes[end++] = LAST + rest;
    };
    const writeSigned = (value: number) => write(value < 0 ? -2 * value - 1 : 2 * value);

    const found = pointsBox(points);
    const box = isEmpty(found) ? [0, 0, 0, 0] : [found.minX, found.minY, found.maxX, found.maxY];
    const isGiven = (column: number) => points.some((value, at) => at % POINT_SIZE === column && !Number.isNaN(value));
    const given = OPTIONAL.filter(isGiven);
    write(points.length / POINT_SIZE);
    write(given.reduce((flags, column) => flags | (1 << (column - 3)), HAS_STRAY));
    for (const side of box) writeSigned(thousandths(side));
    write(thousandths(strayOf(points, found)));

    const before = [thousandths(box[0]), thousandths(box[1]), 0, 0, 0, 0];
    const step = (at: number, column: number) => {
      const value = thousandths(points[at + column]);
      const by = value - before[column];
      before[column] = value;
      return by;
    };
    for (let at = 0; at < points.length; at += POINT_SIZE) {
      for (let column = 0; column < 3; column++) writeSigned(step(at, column));
      for (const column of given) {
        // 0 stands for none.
        const by = Number.isNaN(points[at + column]) ? null : step(at, column);
        write(by === null ? 0 : by < 0 ? -2 * by : 2 * by + 1);
      }
    }
    return end;
  });

/** Points that are unpacked when somebody looks at them, and kept only as long as memory allows. */
export class PackedPoints {
  #points: WeakRef<Float64Array> | undefined;

  constructor(private readonly text: string) {}

  get count(): number {
    return reader(this.text).read();
  }

  get box(): Box {
    const { read, readSigned } = reader(this.text);
    const isNone = read() === 0;
    read();
    const [minX, minY, maxX, maxY] = [0, 1, 2, 3].map(() => readSigned() / 1000);
    return isNone ? pointsBox(new Float64Array(0)) : { minX, minY, maxX, maxY };
  }

  get stray(): Cu {
    const { read } = reader(this.text);
    read();
    if (!(read() & HAS_STRAY)) return strayOf(this.passing);
    for (let side = 0; side < 4; side++) read();
    return read() / 1000;
  }

  get points(): Float64Array {
    let points = this.#points?.deref();
    if (!points) {
      points = unpack(this.text, (length) => new Float64Array(length));
      this.#points = new WeakRef(points);
    }
    return points;
  }

  /** The same, until somebody looks at the next ones. */
  get passing(): Float64Array {
    return unpack(this.text, (length) => {
      if (passing.length < length) passing = new Float64Array(2 * length);
      return passing.subarray(0, length);
    });
  }
}

function reader(text: string) {
  let at = 0;
  function read(): number {
    let value = 0;
    let unit = 1;
    let code = text.charCodeAt(at++);
    for (; code >= MORE; code = text.charCodeAt(at++)) {
      value += (code - MORE) * unit;
      unit *= RADIX;
    }
    return value + (code - LAST) * unit;
  }
  const readSigned = () => {
    const value = read();
    return value & 1 ? -(value + 1) / 2 : value / 2;
  };
  return { read, readSigned };
}

function unpack(text: string, newPoints: (length: number) => Float64Array): Float64Array {
  const { read, readSigned } = reader(text);
  // Each point has taken three characters or more.
  const points = newPoints(Math.min(read(), Math.floor(text.length / 3)) * POINT_SIZE);
  const flags = read();
  let x = readSigned();
  let y = readSigned();
  readSigned();
  readSigned();
  if (flags & HAS_STRAY) read();
  let pressure = 0;
  const others = [0, 0, 0];
  for (let at = 0; at < points.length; at += POINT_SIZE) {
    x += readSigned();
    y += readSigned();
    pressure += readSigned();
    points[at] = x / 1000;
    points[at + 1] = y / 1000;
    points[at + 2] = pressure / 1000;
    for (let other = 0; other < others.length; other++) {
      const value = flags & (1 << other) ? read() : 0;
      if (value > 0) others[other] += value & 1 ? (value - 1) / 2 : -value / 2;
      points[at + 3 + other] = value > 0 ? others[other] / 1000 : Number.NaN;
    }
  }
  return points;
}
