/** Airbrushes: fine colour that settles around the path, and adds up where the brush comes by again. */
import type { Frac } from '#/native-package/engineTypes';
import type { Brush } from './brush.ts';
import { Depths } from './depths.ts';
import type { MediumFor } from './film.ts';
import { fadingOf } from './textures.ts';

/** Touches with a hard border lie closer together, and need finer cells. */
const finenessOf = ({ minShapeSpacing }: Brush) => Math.max(12, Math.min(32, 1.6 / minShapeSpacing));
/** Canvas units from one touch to the next, at least. */
const LEAST_STEP = 0.1;
/** Steps from the middle of a touch to its border. */
const FADING = 512;

/**
 * How much colour has settled in each place, so that what shows of the paper halves with each equal dose. Doses are added
 * in full, and rounded only once they are colour: faint ones leave neither rings nor patterns.
 */
export class Doses extends Depths {
  override readonly ground = 0;
  private readonly fading: Float32Array;

  constructor(base: DOMMatrix, brush: Brush, reach: number, old?: Depths | null) {
    super(base, brush, reach, old, finenessOf(brush));
    this.fading = fadingOf(brush.shapeTextures[0] ?? '', FADING);
  }

  override press(nodes: Float64Array, count: number, from: number, to: number) {
    // A tap leaves a touch, and so does each beginning.
    const [x, y, r, force] = nodes;
    if (from === 0) this.settle(x, y, r, this.doseOf(force));
    if (count > 1) super.press(nodes, count, from, to);
  }

  private doseOf(force: number): number {
    return -Math.log(1 - Math.min(0.98, this.brush.flow * force));
  }

  protected override touch(
    x0: number,
    y0: number,
    r0: number,
    f0: number,
    x1: number,
    y1: number,
    r1: number,
    f1: number,
  ) {
    const most = Math.max(r0, r1);
    const [first, end] = this.partInSight(x0, y0, x1, y1, most);
    const length = Math.hypot(x1 - x0, y1 - y0);
    // Twice as close as the touches that it stands for, so that none is seen.
    const steps = Math.ceil(length / Math.max(LEAST_STEP, most * this.brush.minShapeSpacing) / this.crowding) || 1;
    for (let step = Math.floor(first * steps); step < Math.min(steps, end * steps); step++) {
      const t = (step + 0.5) / steps;
      const r = r0 + (r1 - r0) * t;
      const gap = Math.max(LEAST_STEP, 2 * r * this.brush.minShapeSpacing);
      const dose = this.doseOf(f0 + (f1 - f0) * t) * (length / steps / gap);
      this.settle(x0 + (x1 - x0) * t, y0 + (y1 - y0) * t, r, dose);
    }
  }

  /** Between which parts of its way a run comes as close to the picture as `r`. */
  private partInSight(x0: number, y0: number, x1: number, y1: number, r: number): [first: Frac, end: Frac] {
    const { base, step, left, top, wide, high } = this;
    const reach = r * this.scale + step;
    let [first, end] = [0, 1];
    for (const [from, to, low, size] of [
      [base.a * x0 + base.c * y0, base.a * x1 + base.c * y1, left, wide],
      [base.b * x0 + base.d * y0, base.b * x1 + base.d * y1, top, high],
    ]) {
      const way = to - from || 1e-9;
      const enters = (low * step - reach - from) / way;
      const leaves = ((low + size) * step + reach - from) / way;
      first = Math.max(first, Math.min(enters, leaves));
      end = Math.min(end, Math.max(enters, leaves));
    }
    return [first, end];
  }

  private settle(x: number, y: number, r: number, dose: number) {
    const { base, cells, fading, step, left, top, wide, high } = this;
    const px = base.a * x + base.c * y - 0.5;
    const py = base.b * x + base.d * y - 0.5;
    const reach = r * this.scale;
    if (!(reach > 0)) return;
    const perReach = FADING / (reach * reach);
    const last = Math.min(high - 1, Math.floor((py + reach) / step) - top);
    for (let j = Math.max(0, Math.ceil((py - reach) / step) - top); j <= last; j++) {
      const offY = (j + top) * step - py;
      const half = Math.sqrt(Math.max(0, reach * reach - offY * offY));
      const first = Math.max(0, Math.ceil((px - half) / step) - left);
      const end = Math.min(wide, Math.floor((px + half) / step) - left + 1);
      if (first >= end) continue;
      const row = j * wide;
      let offX = (first + left) * step - px;
      for (let i = first; i < end; i++, offX += step) {
        const place = Math.min(FADING - 1, ((offX * offX + offY * offY) * perReach) | 0);
        cells[row + i] += dose * fading[place];
      }
      if (first < this.first[j]) this.first[j] = first;
      if (end > this.end[j]) this.end[j] = end;
    }
  }
}

/** Doses beyond this cover. */
const MOST = 6;
const covering = Float32Array.from({ length: 4096 }, (_, i) => 1 - Math.exp((-MOST * i) / 4096));

export const mist: MediumFor = () => (row, from, end, x, y) => {
  for (let i = from; i < end; i++) {
    const cover = covering[Math.min(4095, (row[i] * (4096 / MOST)) | 0)];
    // Uneven rounding: else the steps from one faint tone to the next show as lines.
    const place = 0.06711056 * (x + i) + 0.00583715 * y;
    const noise = 52.9829189 * (place - Math.floor(place));
    row[i] = cover > 0 ? cover + (noise - Math.floor(noise) - 0.5) / 255 : 0;
  }
};
