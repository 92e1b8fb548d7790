import type { Frac } from '#/native-package/engineTypes';
import type { Brush } from './brush.ts';
import { curveAt, type Heading, head, heading } from './curve.ts';
import { NODE_SIZE, R, X, Y } from './trail.ts';

type Path = Pick<CanvasPath, 'moveTo' | 'lineTo' | 'bezierCurveTo' | 'closePath' | 'ellipse'>;

/** Pieces that are filled as one path. */
const SLICE = 32;

/**
 * The outline of a stroke. A piece leads from node to node as a smooth curve through both; neighbours meet along a
 * straight cut and with the same direction, so that pieces drawn one after another join like one. All outlines turn the
 * same way round: overlaps never cancel out.
 */
export class Ribbon {
  /** Draws the outline of this part of the width. */
  private part = 1;
  /** Whether a piece drawn since this was last reset turns more sharply than its width allows. */
  isBent = false;
  private start = heading();
  private end = heading();
  /** The right edge's curves, which wait until the left edge is through. */
  private back = new Float64Array(6 * 64);
  private held = 0;
  private turnX = 0;
  private turnY = 0;

  private readonly nib: number;
  private readonly angle: number;
  private readonly cos: number;
  private readonly sin: number;
  /** Where a nib of half width 1 touches the left edge; the right one lies opposite. */
  private edgeX = 0;
  private edgeY = 0;

  constructor(brush: Brush) {
    this.nib = brush.nib;
    this.angle = brush.nib === 1 ? 0 : brush.nibAngle;
    this.cos = Math.cos(this.angle);
    this.sin = Math.sin(this.angle);
  }

  /** The mark of the resting nib: ends, dots and sharp turns. */
  touch(path: Path, nodes: Float64Array, i: number) {
    const at = i * NODE_SIZE;
    this.press(path, nodes[at + X], nodes[at + Y], nodes[at + R] * this.part);
  }

  /** The round end before the first node or behind the last: the half of the nib's mark that no piece covers. */
  cap(path: Path, nodes: Float64Array, count: number, first: boolean) {
    const i = first ? 0 : count - 1;
    const at = i * NODE_SIZE;
    const r = nodes[at + R] * this.part;
    head(nodes, count, i, this.start);
    this.lean(this.start.x, this.start.y);
    const { edgeX, edgeY } = this;
    const left = Math.atan2((edgeY * this.cos - edgeX * this.sin) / this.nib, edgeX * this.cos + edgeY * this.sin);
    const from = first ? left + Math.PI : left;
    const side = first ? -r : r;
    path.moveTo(nodes[at + X] + edgeX * side, nodes[at + Y] + edgeY * side);
    path.ellipse(nodes[at + X], nodes[at + Y], r, r * this.nib, this.angle, from, from + Math.PI);
    path.closePath();
  }

  /**
   * Fills the path that `draw` makes. Where many marks overlap, in tight turns, browsers leave thin light lines: opaque ink
   * covers them when all but its border is filled once more. `inner` = that part of the width.
   */
  fill(context: CanvasRenderingContext2D, inner: Frac, draw: () => void) {
    this.isBent = false;
    context.beginPath();
    draw();
    context.fill();
    if (!this.isBent || inner === 1) return;
    this.part = inner;
    context.beginPath();
    draw();
    context.fill();
    this.part = 1;
  }

  /**
   * Fills both ends and rows of pieces, as many short paths: the cost of a path grows much faster than its length. The
   * nib's mark covers each cut, so none shows in opaque ink.
   */
  fillRows(
    context: CanvasRenderingContext2D,
    nodes: Float64Array,
    count: number,
    rows: [from: number, to: number][],
    inner: Frac,
  ) {
    context.beginPath();
    this.touch(context, nodes, 0);
    if (count > 1) this.touch(context, nodes, count - 1);
    context.fill();
    for (const [first, end] of rows) {
      for (let from = first; from < end; from += SLICE) {
        this.fill(context, inner, () => {
          this.touch(context, nodes, from);
          this.pieces(context, nodes, count, from, Math.min(end, from + SLICE));
        });
      }
    }
  }

  /** Adds the pieces `from` up to but not including `to`; piece i joins nodes i and i + 1 of `count`. */
  pieces(path: Path, nodes: Float64Array, count: number, from: number, to: number) {
    if (to <= from) return;
    if (this.back.length < (to - from) * 6) this.back = new Float64Array((to - from) * 12);
    const { back, part } = this;
    head(nodes, count, from, this.start, true);
    for (let i = from; i < to; i++) {
      const { start, end } = this;
      const at = i * NODE_SIZE;
      const x0 = nodes[at + X];
      const y0 = nodes[at + Y];
      const r0 = nodes[at + R] * part;
      const x1 = nodes[at + NODE_SIZE + X];
      const y1 = nodes[at + NODE_SIZE + Y];
      const r1 = nodes[at + NODE_SIZE + R] * part;
      const dx = x1 - x0;
      const dy = y1 - y0;
      const square = dx * dx + dy * dy || 1e-18;
      head(nodes, count, i + 1, end);

      this.lean(start.x, start.y);
      const ex0 = this.edgeX * r0;
      const ey0 = this.edgeY * r0;
      this.lean(end.x, end.y);
      const ex1 = this.edgeX * r1;
      const ey1 = this.edgeY * r1;
      // How far each edge gets along the piece, as part of the path's own way.
      const gain = ((ex1 - ex0) * dx + (ey1 - ey0) * dy) / square;
      const third = Math.sqrt(square) / 3;
      const straight = Math.min(start.x * dx + start.y * dy, end.x * dx + end.y * dy) / (third * 3);

      const sharp = (start.firm < 0.6 && !start.corner) || (end.firm < 0.6 && !end.corner);
      if (Math.abs(gain) > 0.8 || straight < 0.6 || sharp) {
        this.turnBack(path);
        this.bend(path, nodes, at, third);
      } else {
        const left0 = third * start.firm * (1 + gain);
        const left1 = third * end.firm * (1 + gain);
        const right0 = third * start.firm * (1 - gain);
        const right1 = third * end.firm * (1 - gain);
        if (this.held === 0) path.moveTo(x0 + ex0, y0 + ey0);
        path.bezierCurveTo(
          x0 + ex0 + (start.x + start.y * start.swell) * left0,
          y0 + ey0 + (start.y - start.x * start.swell) * left0,
          x1 + ex1 - (end.x + end.y * end.swell) * left1,
          y1 + ey1 - (end.y - end.x * end.swell) * left1,
          x1 + ex1,
          y1 + ey1,
        );
        const held = this.held;
        back[held] = x1 - ex1 - (end.x - end.y * end.swell) * right1;
        back[held + 1] = y1 - ey1 - (end.y + end.x * end.swell) * right1;
        back[held + 2] = x0 - ex0 + (start.x - start.y * start.swell) * right0;
        back[held + 3] = y0 - ey0 + (start.y + start.x * start.swell) * right0;
        back[held + 4] = x0 - ex0;
        back[held + 5] = y0 - ey0;
        this.held = held + 6;
        this.turnX = x1 - ex1;
        this.turnY = y1 - ey1;
      }
      this.start = end;
      this.end = start;
      if (end.corner) {
        this.turnBack(path);
        this.press(path, x1, y1, r1);
        head(nodes, count, i + 1, end, true);
      }
    }
    this.turnBack(path);
  }

  /** Closes the strip along its right edge. */
  private turnBack(path: Path) {
    if (this.held === 0) return;
    const { back } = this;
    path.lineTo(this.turnX, this.turnY);
    for (let i = this.held - 6; i >= 0; i -= 6) {
      path.bezierCurveTo(back[i], back[i + 1], back[i + 2], back[i + 3], back[i + 4], back[i + 5]);
    }
    path.closePath();
    this.held = 0;
  }

  /** A piece that turns more sharply than its width allows: short straight runs between touches of the nib. */
  private bend(path: Path, nodes: Float64Array, at: number, third: number) {
    const { start, end, part } = this;
    this.isBent = true;
    const next = at + NODE_SIZE;
    const r0 = nodes[at + R] * part;
    const r3 = nodes[next + R] * part;
    const chordX = (nodes[next + X] - nodes[at + X]) / (3 * third);
    const chordY = (nodes[next + Y] - nodes[at + Y]) / (3 * third);
    // Without arms the way is straight, whatever its directions.
    const turnOf = ({ x, y, firm }: Heading) =>
      Math.acos(Math.min(1, Math.max(-1, x * chordX + y * chordY))) * Math.sqrt(firm);
    const turn = turnOf(start) + turnOf(end);
    const runs = Math.ceil(turn / 0.2) || 1;
    let px = nodes[at + X];
    let py = nodes[at + Y];
    let pr = r0;
    this.press(path, px, py, pr);
    for (let run = 1; run <= runs; run++) {
      const t = run / runs;
      const x = curveAt(nodes[at + X], start.x * start.firm * third, end.x * end.firm * third, nodes[next + X], t);
      const y = curveAt(nodes[at + Y], start.y * start.firm * third, end.y * end.firm * third, nodes[next + Y], t);
      const r = r0 + (r3 - r0) * t;
      const way = Math.hypot(x - px, y - py);
      if (way > 1e-6) {
        this.lean((x - px) / way, (y - py) / way);
        const { edgeX, edgeY } = this;
        path.moveTo(px + edgeX * pr, py + edgeY * pr);
        path.lineTo(x + edgeX * r, y + edgeY * r);
        path.lineTo(x - edgeX * r, y - edgeY * r);
        path.lineTo(px - edgeX * pr, py - edgeY * pr);
        path.closePath();
      }
      this.press(path, x, y, r);
      px = x;
      py = y;
      pr = r;
    }
  }

  private press(path: Path, x: number, y: number, r: number) {
    path.moveTo(x + r * this.cos, y + r * this.sin);
    path.ellipse(x, y, r, r * this.nib, this.angle, 0, 2 * Math.PI);
  }

  /** Finds the edge of a nib that moves along (x, y). */
  private lean(x: number, y: number) {
    if (this.nib === 1) {
      this.edgeX = y;
      this.edgeY = -x;
      return;
    }
    const along = y * this.cos - x * this.sin;
    const across = -(y * this.sin + x * this.cos) * this.nib * this.nib;
    const breadth = Math.sqrt(along * along + (across * across) / (this.nib * this.nib)) || 1e-9;
    this.edgeX = (along * this.cos - across * this.sin) / breadth;
    this.edgeY = (along * this.sin + across * this.cos) / breadth;
  }
}
