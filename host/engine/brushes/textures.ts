import { readFile } from '../../files.ts';
import type { Brush } from './brush.ts';
import { type Mask, readMask } from './png.ts';

const KEPT = 96;
/** A grain tile's width at scale 1, in canvas units. */
export const GRAIN_SIZE = 128;

/** A small cache that forgets what was not asked for the longest. */
class Recent<T> {
  private readonly kept = new Map<string, T>();

  get(key: string, make: () => T): T {
    const found = this.kept.get(key);
    const value = found === undefined ? make() : found;
    if (found !== undefined) this.kept.delete(key);
    else if (this.kept.size >= KEPT) this.kept.delete(this.kept.keys().next().value as string);
    this.kept.set(key, value);
    return value;
  }

  clear() {
    this.kept.clear();
  }
}

const masks = new Recent<Mask | null>();
const stamps = new Recent<Stamp | null>();
const grains = new Recent<CanvasPattern | null>();
const papers = new Recent<Sheet | null>();

export function forgetTextures() {
  masks.clear();
  stamps.clear();
  grains.clear();
  papers.clear();
}

function maskOf(path: string): Mask | null {
  return masks.get(path, () => {
    const file = readFile(path);
    return file && readMask(file);
  });
}

function tinted(mask: Mask, [r, g, b]: readonly number[]): OffscreenCanvas {
  const canvas = new OffscreenCanvas(mask.width, mask.height);
  const context = canvas.getContext('2d')!;
  const picture = context.createImageData(mask.width, mask.height);
  for (let i = 0; i < mask.alpha.length; i++) {
    picture.data[i * 4] = r;
    picture.data[i * 4 + 1] = g;
    picture.data[i * 4 + 2] = b;
    picture.data[i * 4 + 3] = mask.alpha[i];
  }
  context.putImageData(picture, 0, 0);
  return canvas;
}

/** One texture in one colour, in falling sizes. */
export class Stamp {
  private readonly sizes: OffscreenCanvas[];

  constructor(full: OffscreenCanvas) {
    this.sizes = [full];
  }

  /** The picture that is about as wide as it will appear. */
  at(pixels: number): OffscreenCanvas {
    let size = 0;
    let { width } = this.sizes[0];
    while (width >= 2 * Math.max(pixels, 6)) {
      width /= 2;
      size++;
    }
    // Halving step by step keeps every pixel's share; one large step would skip most of them.
    while (this.sizes.length <= size) {
      const finer = this.sizes[this.sizes.length - 1];
      const canvas = new OffscreenCanvas(Math.ceil(finer.width / 2), Math.ceil(finer.height / 2));
      canvas.getContext('2d')!.drawImage(finer, 0, 0, canvas.width, canvas.height);
      this.sizes.push(canvas);
    }
    return this.sizes[size];
  }
}

/** A picture to set along the path, or null when there is none to read. */
export function stampOf(path: string, color: readonly number[]): Stamp | null {
  return stamps.get(`${path} ${color}`, () => {
    const mask = maskOf(path);
    return mask && new Stamp(tinted(mask, color));
  });
}

/** How a round picture fades from its middle to its border, by the square of the way there. */
export function fadingOf(path: string, steps: number): Float32Array {
  const mask = maskOf(path);
  return Float32Array.from({ length: steps }, (_, i) => {
    if (!mask) return 1;
    const place = (mask.width / 2) * (1 + Math.sqrt(i / steps)) - 0.5;
    const at = (mask.height >> 1) * mask.width + Math.min(mask.width - 2, Math.floor(place));
    return (mask.alpha[at] + (mask.alpha[at + 1] - mask.alpha[at]) * (place - Math.floor(place))) / 255;
  });
}

/** The brush's grain as an endless tile that lies on the canvas, or null when it has none. */
export function grainOf(
  context: CanvasRenderingContext2D,
  { grainTexture, grainScale, grainRotation }: Brush,
  color: readonly number[],
): CanvasPattern | null {
  if (!grainTexture) return null;
  // Else fine patterns vanish where they are seen from afar.
  context.imageSmoothingQuality = 'medium';
  return grains.get(`${grainTexture} ${grainScale} ${grainRotation} ${color}`, () => {
    const mask = maskOf(grainTexture);
    const pattern = mask && context.createPattern(tinted(mask, color), 'repeat');
    if (!mask || !pattern) return null;
    pattern.setTransform(new DOMMatrix().rotate(grainRotation).scale((GRAIN_SIZE * grainScale) / mask.width));
    return pattern;
  });
}

/** Samples along each side of a sheet of paper. */
const PAPER_SIDE = 256;
/** Clouds are this many times as large as the grain. */
const BROAD = 5.3;

/**
 * The heights below the pixels `from` up to but not including `end` of a row, at their places in the answer, which the next
 * call writes over. `x` and `y` = the middle of the row's first pixel.
 */
type Heights = (x: number, y: number, from: number, end: number) => Float32Array;

/** Heights from the deepest pit to the highest peak, all equally frequent; `broad` is a much larger sheet: clouds. */
export interface Paper {
  fine: Heights;
  broad: Heights;
  /** How much the heights within one pixel differ (their variance): seen from afar a sheet evens out. */
  blur: number;
}

interface Sheet {
  side: number;
  heights: Float32Array;
  blur: number;
}

const EVEN: Sheet = { side: 1, heights: new Float32Array([0.5]), blur: 0 };

/** A sheet as seen from near, or each time from twice as far. */
function sheetOf(texture: string, level: number): Sheet | null {
  return papers.get(`${texture} ${level}`, () => {
    if (level === 0) {
      const mask = maskOf(texture);
      if (!mask) return null;
      const place = (i: number, length: number) => Math.floor((i * length) / PAPER_SIDE);
      const heights = Float32Array.from({ length: PAPER_SIDE * PAPER_SIDE }, (_, i) => {
        const row = place(Math.floor(i / PAPER_SIDE), mask.height);
        return mask.alpha[row * mask.width + place(i % PAPER_SIDE, mask.width)] / 255;
      });
      return { side: PAPER_SIDE, heights, blur: 0 };
    }
    const finer = sheetOf(texture, level - 1);
    if (!finer) return null;
    const side = finer.side / 2;
    let blur = finer.blur;
    const heights = Float32Array.from({ length: side * side }, (_, i) => {
      const at = 2 * (i % side) + 2 * Math.floor(i / side) * finer.side;
      const four = [at, at + 1, at + finer.side, at + finer.side + 1].map((one) => finer.heights[one]);
      const mean = (four[0] + four[1] + four[2] + four[3]) / 4;
      for (const height of four) blur += (height - mean) ** 2 / (4 * side * side);
      return mean;
    });
    return { side, heights, blur };
  });
}

/**
 * The paper below a brush, by pixels from the canvas's origin. It lies on the canvas as all grains
 * do. Seen from near its hills are round, not square.
 */
export function paperOf(
  { grainTexture, grainScale, grainRotation, renderTypeName }: Brush,
  { a, b, c, d }: DOMMatrix,
): Paper {
  const area = a * d - b * c;
  const turn = (-grainRotation * Math.PI) / 180;
  const cos = Math.cos(turn);
  const sin = Math.sin(turn);
  const at = (size: number): [Heights, Sheet | null] => {
    let row = new Float32Array(512);
    const nearest = PAPER_SIDE / (GRAIN_SIZE * grainScale * size);
    // Of a printed tone each height counts for itself.
    const away = renderTypeName === 'Screen' ? 0 : Math.round(Math.log2(nearest / Math.sqrt(Math.abs(area))));
    const level = Math.max(size === 1 ? 0 : 2, Math.min(6, away));
    const sheet = grainTexture ? sheetOf(grainTexture, level) : null;
    const { heights, side } = sheet ?? EVEN;
    const last = side - 1;
    const dense = nearest / 2 ** level / area;
    const ux = (d * cos + b * sin) * dense;
    const uy = (-c * cos - a * sin) * dense;
    const vx = (d * sin - b * cos) * dense;
    const vy = (a * cos - c * sin) * dense;
    /** One row of the sheet, between two of its own, for pixels that run along it. */
    const line = new Float32Array(side + 1);
    let lineAt = Number.NaN;
    const heightsAt: Heights = (x, y, from, end) => {
      if (row.length < end) row = new Float32Array(end);
      if (vx === 0) {
        const v = vy * y - 0.5;
        if (v !== lineAt) {
          lineAt = v;
          const above = (Math.floor(v) & last) * side;
          const below = ((Math.floor(v) + 1) & last) * side;
          const low = v - Math.floor(v);
          for (let i = 0; i < side; i++) line[i] = heights[above + i] + (heights[below + i] - heights[above + i]) * low;
          line[side] = line[0];
        }
        const first = ux * x + uy * y - 0.5;
        for (let i = from; i < end; i++) {
          const u = first + ux * i;
          const left = Math.floor(u);
          const column = left & last;
          row[i] = line[column] + (line[column + 1] - line[column]) * (u - left);
        }
        return row;
      }
      for (let i = from; i < end; i++) {
        const u = ux * (x + i) + uy * y - 0.5;
        const v = vx * (x + i) + vy * y - 0.5;
        const left = Math.floor(u);
        const top = Math.floor(v);
        const column = left & last;
        const next = (left + 1) & last;
        const above = (top & last) * side;
        const below = ((top + 1) & last) * side;
        const upper = heights[above + column] + (heights[above + next] - heights[above + column]) * (u - left);
        const lower = heights[below + column] + (heights[below + next] - heights[below + column]) * (u - left);
        row[i] = upper + (lower - upper) * (v - top);
      }
      return row;
    };
    return [heightsAt, sheet];
  };
  const [fine, sheet] = at(1);
  return { fine, broad: at(BROAD)[0], blur: sheet?.blur ?? 0 };
}
