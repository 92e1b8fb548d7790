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
/** Pixels that a curve may stray from the straight runs that stand for it. */
const STRAY = 0.2;

/**
 * How firmly a stroke touches each place of a picture: nothing at its border, most in its middle. Where it passes twice the
 * firmer touch counts, so the order and the portions in which its pieces come make no difference, and none shows.
 *
 * Cells lie in a grid over the picture that starts at the canvas's origin, so that neighbouring pictures agree.
 */
export class Depths {
  cells = new Float32Array(0);
  left = 0;
  top = 0;
  wide = 0;
  high = 0;
  /** Pixels from cell to cell. */
  readonly step: number;
  private readonly start = heading();
  private readonly end = heading();
  /** From pixels to a plane in which the nib is round. */
  private readonly ux: number;
  private readonly uy: number;
  private readonly vx: number;
  private readonly vy: number;
  private readonly scale: number;

  /** `reach` = half the width of the broadest touch, in canvas units. */
  constructor(
    private readonly base: DOMMatrix,
    private readonly brush: Brush,
    reach: number,
  ) {
    const { a, b, c, d } = base;
    this.scale = Math.hypot(a, b);
    this.step = Math.max(1, Math.floor((reach * this.scale) / FINENESS));
    const area = a * d - b * c;
    const cos = Math.cos(brush.nibAngle);
    const sin = Math.sin(brush.nibAngle);
    this.ux = (d * cos - b * sin) / area;
    this.uy = (a * sin - c * cos) / area;
    this.vx = (-d * sin - b * cos) / area / brush.nib;
    this.vy = (c * sin + a * cos) / area / brush.nib;
  }

  /** Takes an untouched grid over these pixels, or what another one holds there. */
  cover({ left, top, width, height }: Pixels, from?: Depths) {
    const { step, base } = this;
    this.left = Math.floor((left - base.e) / step) - 1;
    this.top = Math.floor((top - base.f) / step) - 1;
    this.wide = Math.ceil(width / step) + 4;
    this.high = Math.ceil(height / step) + 4;
    const size = this.wide * this.high;
    if (this.cells.length < size) this.cells = new Float32Array(size);
    else this.cells.fill(0, 0, size);
    if (!from) return;
    const first = Math.max(0, from.left - this.left);
    const end = Math.min(this.wide, from.left + from.wide - this.left);
    for (let y = Math.max(0, from.top - this.top); y < Math.min(this.high, from.top + from.high - this.top); y++) {
      const row = (y + this.top - from.top) * from.wide + this.left - from.left;
      this.cells.set(from.cells.subarray(row + first, row + end), y * this.wide + first);
    }
  }

  /** Adds the pieces `from` up to but not including `to`; a lone node is a dot. */
  press(nodes: Float64Array, count: number, from: number, to: number) {
    if (count === 1) this.touch(nodes[X], nodes[Y], nodes[R], nodes[ALPHA], nodes[X], nodes[Y], nodes[R], nodes[ALPHA]);
    const { start, end, scale } = this;
    for (let i = from; i < to; i++) {
      const at = i * NODE_SIZE;
      const next = at + NODE_SIZE;
      head(nodes, count, i, start, true);
      head(nodes, count, i + 1, end);
      const dx = nodes[next + X] - nodes[at + X];
      const dy = nodes[next + Y] - nodes[at + Y];
      const length = Math.hypot(dx, dy) || 1e-9;
      const aside = (side: typeof start) => (Math.abs(side.x * dy - side.y * dx) / length) * side.firm;
      const stray = (aside(start) + aside(end)) * length * scale * 0.2;
      const runs = Math.min(64, Math.ceil(Math.sqrt(stray / STRAY))) || 1;
      const armFrom = (length / 3) * start.firm;
      const armTo = (length / 3) * end.firm;
      let x = nodes[at + X];
      let y = nodes[at + Y];
      let r = nodes[at + R];
      let force = nodes[at + ALPHA];
      for (let run = 1; run <= runs; run++) {
        const t = run / runs;
        const nextX = curveAt(nodes[at + X], start.x * armFrom, end.x * armTo, nodes[next + X], t);
        const nextY = curveAt(nodes[at + Y], start.y * armFrom, end.y * armTo, nodes[next + Y], t);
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
  private touch(x0: number, y0: number, r0: number, f0: number, x1: number, y1: number, r1: number, f1: number) {
    const { base, brush, step, left, top, wide, high, cells, ux, uy, vx, vy } = this;
    const { a, b, c, d } = base;
    const most = Math.max(r0, r1);
    const reach = (most * this.scale) / step + 1;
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
    const band = most * Math.sqrt(square);
    for (let j = firstY; j <= lastY; j++) {
      const y = (j + top) * step + 0.5 - py0;
      const x = left * step + 0.5 - px0;
      const rowU = ux * x + uy * y;
      const rowV = vx * x + vy * y;
      let first = firstX;
      let last = lastX;
      if (Math.abs(slope) > 1e-9) {
        const middle = -(rowU * wayV - rowV * wayU) / slope;
        const half = band / Math.abs(slope);
        first = Math.max(first, Math.floor(middle - half));
        last = Math.min(last, Math.ceil(middle + half));
      }
      for (let i = first; i <= last; i++) {
        const u = rowU + i * step * ux;
        const v = rowV + i * step * vx;
        let t = (u * wayU + v * wayV) * perWay;
        t = Math.max(0, Math.min(1, t));
        const offU = u - t * wayU;
        const offV = v - t * wayV;
        const inside = 1 - Math.sqrt(offU * offU + offV * offV) / (r0 + (r1 - r0) * t);
        if (inside <= 0) continue;
        const touch = inside * steep;
        const force = Math.min(1, touch) * (f0 + (f1 - f0) * t);
        const at = j * wide + i;
        if (force > cells[at]) cells[at] = force;
      }
    }
  }
}
