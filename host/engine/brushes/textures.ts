import { readFile } from '../../files.ts';
import type { Brush } from './brush.ts';
import { type Mask, readMask } from './png.ts';

const KEPT = 96;
/** A grain tile's width at scale 1, in canvas units. */
const GRAIN_SIZE = 128;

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

export function forgetTextures() {
  masks.clear();
  stamps.clear();
  grains.clear();
}

function maskOf(path: string): Mask | null {
  return masks.get(path, () => {
    const file = readFile(path);
    return file && readMask(file);
  });
}

/** `least` of the colour lies also where the mask is empty. */
function tinted(mask: Mask, [r, g, b]: readonly number[], least = 0): OffscreenCanvas {
  const canvas = new OffscreenCanvas(mask.width, mask.height);
  const context = canvas.getContext('2d')!;
  const picture = context.createImageData(mask.width, mask.height);
  for (let i = 0; i < mask.alpha.length; i++) {
    picture.data[i * 4] = r;
    picture.data[i * 4 + 1] = g;
    picture.data[i * 4 + 2] = b;
    picture.data[i * 4 + 3] = 255 * least + mask.alpha[i] * (1 - least);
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

/** The brush's grain as an endless tile that lies on the canvas, or null when it has none. `least` as in `tinted`. */
export function grainOf(
  context: CanvasRenderingContext2D,
  { grainTexture, grainScale, grainRotation }: Brush,
  color: readonly number[],
  least = 0,
): CanvasPattern | null {
  if (!grainTexture) return null;
  // Else fine patterns vanish where they are seen from afar.
  context.imageSmoothingQuality = 'medium';
  return grains.get(`${grainTexture} ${grainScale} ${grainRotation} ${color} ${least}`, () => {
    const mask = maskOf(grainTexture);
    const pattern = mask && context.createPattern(tinted(mask, color, least), 'repeat');
    if (!mask || !pattern) return null;
    pattern.setTransform(new DOMMatrix().rotate(grainRotation).scale((GRAIN_SIZE * grainScale) / mask.width));
    return pattern;
  });
}
