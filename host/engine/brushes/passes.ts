import type { Brush } from './brush.ts';
import { head, heading } from './curve.ts';
import { Depths } from './depths.ts';
import { ALPHA, NODE_SIZE, R, X, Y } from './trail.ts';

/** A tap is at least so firm: else its dot is hardly seen. */
const TAP = 1.35;
/** No pass covers more of the paper than this. */
const MOST = 0.985;

/**
 * How much the nib has left in each place: what all its passes leave there adds up. A straight run gives each place the
 * part of a whole pass that it makes up there, so neither points nor portions of the path show.
 */
export class Passes extends Depths {
  override readonly ground: number = 0;
  private readonly way = heading();
  /** Over so much of its border a pass fades, for the cells' sake. */
  protected readonly soft = this.step / this.scale / this.brush.nib;

  override press(nodes: Float64Array, count: number, from: number, to: number) {
    if (count === 1) {
      this.land(nodes, 0, null);
      return;
    }
    super.press(nodes, count, from, to);
    const { way } = this;
    if (from === 0 && to > 0) {
      head(nodes, count, 0, way);
      this.land(nodes, 0, way);
    }
    if (to === count - 1) {
      head(nodes, count, to, way);
      way.x = -way.x;
      way.y = -way.y;
      this.land(nodes, to, way);
    }
  }

  /** What shows of the paper halves with each equal dose. */
  protected doseOf(force: number): number {
    return -Math.log(1 - Math.min(MOST, force * this.brush.flow));
  }

  /** Of a pass at this distance from the middle of its way; all lengths in the plane where the nib is round. */
  private passAt(off: number, reach: number): number {
    const inside = reach - off;
    return Math.min(1, inside / this.soft, inside / (this.brush.rim * reach));
  }

  /** Adds what the way that leads from here lacks of a whole round end; without one the mark of a tap. */
  private land(nodes: Float64Array, node: number, way: { x: number; y: number } | null) {
    const { base, step, left, top, wide, high, cells, ux, uy, vx, vy, scale } = this;
    const { a, b, c, d } = base;
    const at = node * NODE_SIZE;
    const { reach, faint } = this.sizeOf(nodes[at + R]);
    const alpha = nodes[at + ALPHA];
    const force = faint * this.doseOf(way ? alpha : Math.max(TAP, alpha));
    const px = a * nodes[at + X] + c * nodes[at + Y];
    const py = b * nodes[at + X] + d * nodes[at + Y];
    let [goU, goV] = [0, 0];
    if (way) {
      const [goX, goY] = [a * way.x + c * way.y, b * way.x + d * way.y];
      [goU, goV] = [ux * goX + uy * goY, vx * goX + vy * goY];
      const length = Math.hypot(goU, goV);
      goU /= length;
      goV /= length;
    }
    const room = reach * scale;
    const first = Math.max(0, Math.floor((px - room) / step) - left);
    const last = Math.min(wide - 1, Math.ceil((px + room) / step) - left);
    const lowest = Math.min(high - 1, Math.ceil((py + room) / step) - top);
    if (first > last) return;
    for (let j = Math.max(0, Math.floor((py - room) / step) - top); j <= lowest; j++) {
      const y = (j + top) * step + 0.5 - py;
      for (let i = first; i <= last; i++) {
        const x = (i + left) * step + 0.5 - px;
        const u = ux * x + uy * y;
        const v = vx * x + vy * y;
        const away = Math.hypot(u, v);
        if (away >= reach) continue;
        let missing = this.passAt(away, reach);
        if (way) {
          const along = u * goU + v * goV;
          const off = Math.abs(u * goV - v * goU);
          const half = Math.sqrt(reach * reach - off * off);
          const whole = this.passAt(off, reach);
          missing = (along > 0 ? whole : missing) - whole * Math.min(1, (half + along) / (2 * half));
        }
        if (missing > 0) cells[j * wide + i] += missing * force;
      }
      if (first < this.first[j]) this.first[j] = first;
      if (last >= this.end[j]) this.end[j] = last + 1;
    }
  }

  /** A line thinner than a pixel is as broad as one, and fainter. */
  protected sizeOf(r: number) {
    const least = this.soft / 2;
    return { reach: Math.max(r, least) + least, faint: Math.min(1, r / least) };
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
    const { base, step, left, top, wide, high, cells, ux, uy, vx, vy, scale } = this;
    const { a, b, c, d } = base;
    const from = this.sizeOf(r0);
    const to = this.sizeOf(r1);
    const most = Math.max(from.reach, to.reach);
    const room = (most * scale) / step;
    const px0 = a * x0 + c * y0;
    const py0 = b * x0 + d * y0;
    const px1 = a * x1 + c * y1;
    const py1 = b * x1 + d * y1;
    const wayU = ux * (px1 - px0) + uy * (py1 - py0);
    const wayV = vx * (px1 - px0) + vy * (py1 - py0);
    const length = Math.hypot(wayU, wayV);
    if (!(length > 0)) return;
    const goU = wayU / length;
    const goV = wayV / length;
    const firstX = Math.max(0, Math.floor(Math.min(px0, px1) / step - room) - left);
    const lastX = Math.min(wide - 1, Math.ceil(Math.max(px0, px1) / step + room) - left);
    const firstY = Math.max(0, Math.floor(Math.min(py0, py1) / step - room) - top);
    const lastY = Math.min(high - 1, Math.ceil(Math.max(py0, py1) / step + room) - top);
    const stepU = step * ux;
    const stepV = step * vx;
    // Off the way by more than the width there is nothing: a slanting run skips those cells of each row.
    const slope = stepU * goV - stepV * goU;
    const soft = 1 / this.soft;
    const growing = to.reach - from.reach;
    const force = this.doseOf(f0) * from.faint;
    const firming = this.doseOf(f1) * to.faint - force;
    const rim = 1 / this.brush.rim;
    for (let j = firstY; j <= lastY; j++) {
      const y = (j + top) * step + 0.5 - py0;
      const x = left * step + 0.5 - px0;
      const rowU = ux * x + uy * y;
      const rowV = vx * x + vy * y;
      const rowOff = rowU * goV - rowV * goU;
      let start = firstX;
      let last = lastX;
      if (Math.abs(slope) > 1e-9) {
        const middle = -rowOff / slope;
        const half = most / Math.abs(slope);
        start = Math.max(start, Math.ceil(middle - half));
        last = Math.min(last, Math.floor(middle + half));
      } else if (Math.abs(rowOff) >= most) continue;
      const row = j * wide;
      for (let i = start; i <= last; i++) {
        const off = Math.abs(rowOff + i * slope);
        const along = (rowU + i * stepU) * goU + (rowV + i * stepV) * goV;
        const t = along <= 0 ? 0 : along >= length ? 1 : along / length;
        const reach = from.reach + growing * t;
        const inside = reach - off;
        if (inside <= 0) continue;
        const half = Math.sqrt(inside * (reach + off));
        const passed = Math.min(length, along + half) - Math.max(0, along - half);
        if (passed <= 0) continue;
        const part = Math.min(1, inside * soft, (inside / reach) * rim);
        cells[row + i] += ((part * passed) / (2 * half)) * (force + firming * t);
      }
      if (start > last) continue;
      if (start < this.first[j]) this.first[j] = start;
      if (last >= this.end[j]) this.end[j] = last + 1;
    }
  }
}

/** The skirt around a wash, as part of its half width, and how broad a wash has one, in pixels. */
const SKIRT = 0.08;
const BROAD = 14;

/**
 * Whole passes, counted: water carries the colour on, however firm the brush. A pass reaches a little beyond its border,
 * which lies at the height of the ground: so it runs smoothly between the cells.
 */
export class Layers extends Passes {
  override readonly ground: number;
  private readonly skirt: number;

  constructor(base: DOMMatrix, brush: Brush, reach: number, old?: Depths | null) {
    super(base, brush, reach, old);
    this.skirt = reach * this.scale > BROAD ? SKIRT : 0;
    const height = this.skirt / (1 + this.skirt) / brush.rim;
    this.ground = height / (1 - height);
  }

  protected override sizeOf(r: number) {
    const size = super.sizeOf(r);
    return this.skirt > 0 ? { ...size, reach: r * (1 + this.skirt) } : size;
  }

  protected override doseOf(force: number): number {
    return this.ground + force;
  }
}
