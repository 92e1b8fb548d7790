import type { Brush } from './brush.ts';
import { curveAt, head, heading } from './curve.ts';
import { ALPHA, NODE_SIZE, R, X, Y } from './trail.ts';

export interface Pixels {
  left: number;
  top: number;
  width: number;
  height: number;
}

/** Cells along half the width of the broadest touch: ink is smooth enough between them. */
const FINENESS = 14;
/** Pixels that the thinnest touch reaches to each side: a line as thin as from afar would pass between them. */
const THINNEST = 0.8;
/** Pixels that a curve may stray from the straight runs that stand for it. */
const STRAY = 0.2;

/**
 * How firmly a stroke touches each place of a picture: nothing at its border, most in its middle. Where it passes twice the
 * firmer touch counts, so the order and the portions in which its pieces come make no difference, and none shows.
 *
 * Cells lie in a grid over the picture that starts at the canvas's origin, so that neighbouring pictures agree.
 */
export class Depths {
  /**
   * Cells hold the touch raised by this, so that an untouched grid is one of zeros. Below it lies the ground beside the
   * stroke: between two cells the border then runs where it should.
   */
  readonly ground: number = 1;
  /** How many times fewer touches will do, see `crowdingOf`. */
  crowding = 1;
  cells: Float32Array;
  /** Of each row, the first cell that may hold something, and the one behind the last. */
  first: Int32Array;
  end: Int32Array;
  left = 0;
  top = 0;
  wide = 0;
  high = 0;
  /** Pixels from cell to cell. */
  readonly step: number;
  private readonly start = heading();
  private readonly stop = heading();
  /** From pixels to a plane in which the nib is round. */
  protected readonly ux: number;
  protected readonly uy: number;
  protected readonly vx: number;
  protected readonly vy: number;
  protected readonly scale: number;

  /** `reach` = half the width of the broadest touch, in canvas units; `old` gives its memory and ends. */
  constructor(
    protected readonly base: DOMMatrix,
    protected readonly brush: Brush,
    reach: number,
    old?: Depths | null,
    fineness = FINENESS,
  ) {
    old?.clear();
    this.cells = old?.cells ?? new Float32Array(0);
    this.first = old?.first ?? new Int32Array(0);
    this.end = old?.end ?? new Int32Array(0);
    const { a, b, c, d } = base;
    this.scale = Math.hypot(a, b);
    this.step = Math.max(1, Math.floor((reach * this.scale) / fineness));
    const area = a * d - b * c;
    const cos = Math.cos(brush.nibAngle);
    const sin = Math.sin(brush.nibAngle);
    this.ux = (d * cos - b * sin) / area;
    this.uy = (a * sin - c * cos) / area;
    this.vx = (-d * sin - b * cos) / area / brush.nib;
    this.vy = (c * sin + a * cos) / area / brush.nib;
  }

  private clear() {
    const { cells, first, end, wide } = this;
    for (let y = 0; y < this.high; y++) if (first[y] < end[y]) cells.fill(0, y * wide + first[y], y * wide + end[y]);
    this.high = 0;
  }

  /** Takes an untouched grid over these pixels, or what another one holds there. */
  cover({ left, top, width, height }: Pixels, from?: Depths) {
    const { step, base } = this;
    this.clear();
    this.left = Math.floor((left - base.e) / step) - 1;
    this.top = Math.floor((top - base.f) / step) - 1;
    this.wide = Math.ceil(width / step) + 4;
    this.high = Math.ceil(height / step) + 4;
    if (this.cells.length < this.wide * this.high) this.cells = new Float32Array(this.wide * this.high);
    if (this.first.length < this.high) {
      this.first = new Int32Array(this.high);
      this.end = new Int32Array(this.high);
    }
    this.first.fill(this.wide);
    this.end.fill(0);
    if (!from) return;
    for (let y = Math.max(0, from.top - this.top); y < Math.min(this.high, from.top + from.high - this.top); y++) {
      const source = y + this.top - from.top;
      const first = Math.max(0, from.first[source] + from.left - this.left);
      const end = Math.min(this.wide, from.end[source] + from.left - this.left);
      if (first >= end) continue;
      const row = source * from.wide + this.left - from.left;
      this.cells.set(from.cells.subarray(row + first, row + end), y * this.wide + first);
      this.first[y] = first;
      this.end[y] = end;
    }
  }

  /** The part of these pixels' width where the stroke may be; null = it is nowhere. */
  trim({ left, top, width, height }: Pixels): Pixels | null {
    const { step, base } = this;
    const last = Math.floor((top + height - 1 - base.f) / step) - this.top + 1;
    let [first, end] = [this.wide, 0];
    for (let y = Math.floor((top - base.f) / step) - this.top; y <= last; y++) {
      first = Math.min(first, this.first[y]);
      end = Math.max(end, this.end[y]);
    }
    const from = Math.max(left, Math.floor((first - 1 + this.left) * step + base.e));
    const to = Math.min(left + width, Math.ceil((end + this.left) * step + base.e));
    return from < to ? { left: from, top, width: to - from, height } : null;
  }

  /** Takes over where another grid differs by more than `least`; gives the part of the pixels that this changes. */
  follow(other: Depths, { left, top, width, height }: Pixels, least: number): Pixels | null {
    const { cells, step, base, wide } = this;
    let [minX, minY, maxX, maxY] = [Infinity, Infinity, -Infinity, -Infinity];
    const aside = other.left - this.left;
    for (let y = Math.max(0, this.top - other.top); y < Math.min(other.high, this.top + this.high - other.top); y++) {
      const row = y + other.top - this.top;
      const first = Math.max(0, aside, Math.min(this.first[row], other.first[y] + aside));
      const end = Math.min(wide, aside + other.wide, Math.max(this.end[row], other.end[y] + aside));
      const source = y * other.wide - aside;
      for (let i = first; i < end; i++) {
        const value = other.cells[source + i];
        if (Math.abs(value - cells[row * wide + i]) <= least) continue;
        cells[row * wide + i] = value;
        if (i < minX) minX = i;
        if (i > maxX) maxX = i;
        if (row < minY) minY = row;
        maxY = row;
      }
      this.first[row] = Math.min(this.first[row], first);
      this.end[row] = Math.max(this.end[row], end);
    }
    const from = Math.max(left, Math.floor((minX - 1 + this.left) * step + base.e));
    const to = Math.min(left + width, Math.ceil((maxX + 1 + this.left) * step + base.e));
    const upper = Math.max(top, Math.floor((minY - 1 + this.top) * step + base.f));
    const lower = Math.min(top + height, Math.ceil((maxY + 1 + this.top) * step + base.f));
    return from < to && upper < lower ? { left: from, top: upper, width: to - from, height: lower - upper } : null;
  }

  /** Adds the pieces `from` up to but not including `to`; a lone node is a dot. */
  press(nodes: Float64Array, count: number, from: number, to: number) {
    if (count === 1) this.touch(nodes[X], nodes[Y], nodes[R], nodes[ALPHA], nodes[X], nodes[Y], nodes[R], nodes[ALPHA]);
    const { start, stop, scale } = this;
    for (let i = from; i < to; i++) {
      const at = i * NODE_SIZE;
      const next = at + NODE_SIZE;
      head(nodes, count, i, start, true);
      head(nodes, count, i + 1, stop);
      const dx = nodes[next + X] - nodes[at + X];
      const dy = nodes[next + Y] - nodes[at + Y];
      const length = Math.hypot(dx, dy) || 1e-9;
      const aside = (side: typeof start) => (Math.abs(side.x * dy - side.y * dx) / length) * side.firm;
      const stray = (aside(start) + aside(stop)) * length * scale * 0.2;
      const runs = Math.min(64, Math.ceil(Math.sqrt(stray / STRAY))) || 1;
      const armFrom = (length / 3) * start.firm;
      const armTo = (length / 3) * stop.firm;
      let x = nodes[at + X];
      let y = nodes[at + Y];
      let r = nodes[at + R];
      let force = nodes[at + ALPHA];
      for (let run = 1; run <= runs; run++) {
        const t = run / runs;
        const nextX = curveAt(nodes[at + X], start.x * armFrom, stop.x * armTo, nodes[next + X], t);
        const nextY = curveAt(nodes[at + Y], start.y * armFrom, stop.y * armTo, nodes[next + Y], t);
        const nextR = nodes[at + R] + (nodes[next + R] - nodes[at + R]) * t;
        const nextForce = nodes[at + ALPHA] + (nodes[next + ALPHA] - nodes[at + ALPHA]) * t;
        this.touch(x, y, r, force, nextX, nextY, nextR, nextForce);
        x = nextX;
        y = nextY;
        r = nextR;
        force = nextForce;
      }
    }
  }

  /** One straight run of the nib. */
  protected touch(
    x0: number,
    y0: number,
    thin0: number,
    f0: number,
    x1: number,
    y1: number,
    thin1: number,
    f1: number,
  ) {
    const { base, brush, step, left, top, wide, high, cells, ground, ux, uy, vx, vy } = this;
    const { a, b, c, d } = base;
    const least = THINNEST / this.scale;
    const r0 = Math.max(least, thin0);
    const r1 = Math.max(least, thin1);
    const most = Math.max(r0, r1);
    const faint = Math.sqrt(Math.max(thin0, thin1) / most);
    // With the cells beside the border.
    const room = 1.5 * step;
    const reach = (most * this.scale + room) / step;
    const px0 = a * x0 + c * y0;
    const py0 = b * x0 + d * y0;
    const px1 = a * x1 + c * y1;
    const py1 = b * x1 + d * y1;
    const firstX = Math.max(0, Math.floor(Math.min(px0, px1) / step - reach) - left);
    const lastX = Math.min(wide - 1, Math.ceil(Math.max(px0, px1) / step + reach) - left);
    const firstY = Math.max(0, Math.floor(Math.min(py0, py1) / step - reach) - top);
    const lastY = Math.min(high - 1, Math.ceil(Math.max(py0, py1) / step + reach) - top);
    const wayU = ux * (px1 - px0) + uy * (py1 - py0);
    const wayV = vx * (px1 - px0) + vy * (py1 - py0);
    const square = wayU * wayU + wayV * wayV;
    const perWay = square > 0 ? 1 / square : 0;
    const steep = 1 / brush.rim;
    // Off the way by more than the width there is nothing: a slanting run skips those cells of each row.
    const slope = (ux * wayV - vx * wayU) * step;
    const band = (most + room / (this.scale * brush.nib)) * Math.sqrt(square);
    const stepU = step * ux;
    const stepV = step * vx;
    const growing = r1 - r0;
    const firming = f1 - f0;
    for (let j = firstY; j <= lastY; j++) {
      const y = (j + top) * step + 0.5 - py0;
      const x = left * step + 0.5 - px0;
      const rowU = ux * x + uy * y;
      const rowV = vx * x + vy * y;
      let from = firstX;
      let last = lastX;
      if (Math.abs(slope) > 1e-9) {
        const middle = -(rowU * wayV - rowV * wayU) / slope;
        const half = band / Math.abs(slope);
        from = Math.max(from, Math.floor(middle - half));
        last = Math.min(last, Math.ceil(middle + half));
      }
      const row = j * wide;
      let lowest = -1;
      let highest = 0;
      for (let i = from; i <= last; i++) {
        const u = rowU + i * stepU;
        const v = rowV + i * stepV;
        let t = (u * wayU + v * wayV) * perWay;
        t = Math.max(0, Math.min(1, t));
        const offU = u - t * wayU;
        const offV = v - t * wayV;
        const touch = (1 - Math.sqrt(offU * offU + offV * offV) / (r0 + growing * t)) * steep;
        const force = ground + Math.min(1, touch) * (f0 + firming * t) * faint;
        if (force > cells[row + i]) {
          cells[row + i] = force;
          if (lowest < 0) lowest = i;
          highest = i;
        }
      }
      if (lowest < 0) continue;
      if (lowest < this.first[j]) this.first[j] = lowest;
      if (highest >= this.end[j]) this.end[j] = highest + 1;
    }
  }
}
