import type { BrushState, Frac } from '#/native-package/engineTypes';
import type { Box } from '../model.ts';
import { curveAt, head, heading } from './curve.ts';
import { Pattern } from './pattern.ts';
import { rowsInSight, spotsInSight } from './sight.ts';
import { GRAIN_SIZE } from './textures.ts';
import { NODE_SIZE, R, type Trail, X, Y } from './trail.ts';

const ROOM = 1.5;
/** A square shows when its middle lies so far within the stroke, in squares: then its motif does. */
const INSIDE = 0.33;
/** The half width that finds the middle of a square wherever it is, in squares. */
const LEAST = Math.SQRT1_2 + INSIDE;
/** A narrower stroke shows smaller motifs, in so many sizes from one to half of it. */
const SIZES = 4;

/** Motifs that stand on the canvas, each in a square of its own: a stroke uncovers whole ones. */
export class Motifs extends Pattern {
  private readonly leaving = heading();
  private readonly arriving = heading();
  private square = 0;

  override start(trail: Trail, state: BrushState, scale: number) {
    super.start(trail, state, scale);
    const { brush } = this;
    const full = (GRAIN_SIZE * brush.grainScale) / brush.motifs;
    const fits = Math.floor(Math.log2(Math.max(1, state.width || 1) / 2 / LEAST / full) * SIZES) / SIZES;
    const size = 2 ** Math.min(0, fits);
    this.grain = { ...brush, grainScale: brush.grainScale * size };
    this.square = full * size;
  }

  protected override fill(context: CanvasRenderingContext2D, count: number, opacity: Frac, erases: boolean, box?: Box) {
    const { square } = this;
    const { nodes } = this.trail;
    const found = new Map<string, [column: number, row: number]>();
    const uncover = (x: number, y: number, r: number) => {
      const within = r - INSIDE * square;
      for (let row = Math.ceil((y - within) / square - 0.5); (row + 0.5) * square <= y + within; row++) {
        const half = Math.sqrt(Math.max(0, within * within - ((row + 0.5) * square - y) ** 2));
        for (let column = Math.ceil((x - half) / square - 0.5); (column + 0.5) * square <= x + half; column++) {
          found.set(`${column} ${row}`, [column, row]);
        }
      }
    };
    const shows = spotsInSight(context);
    uncover(nodes[X], nodes[Y], nodes[R]);
    for (const [from, to] of rowsInSight(context, nodes, count, ROOM, { box })) {
      for (let i = from; i < to; i++) this.along(i, count, shows, uncover);
    }
    context.beginPath();
    for (const [column, row] of found.values()) context.rect(column * square, row * square, square, square);
    context.globalAlpha = opacity;
    context.globalCompositeOperation = erases ? 'destination-out' : 'source-over';
    context.fillStyle = this.style(context);
    context.fill();
    context.globalAlpha = 1;
    context.globalCompositeOperation = 'source-over';
  }

  /** Visits what can be seen of a piece of the path, in short steps. */
  private along(
    i: number,
    count: number,
    shows: ReturnType<typeof spotsInSight>,
    visit: (x: number, y: number, r: number) => void,
  ) {
    const { leaving: start, arriving: end, square } = this;
    const { nodes } = this.trail;
    const at = i * NODE_SIZE;
    const next = at + NODE_SIZE;
    head(nodes, count, i, start, true);
    head(nodes, count, i + 1, end);
    const length = Math.hypot(nodes[next + X] - nodes[at + X], nodes[next + Y] - nodes[at + Y]);
    const armFrom = (length / 3) * start.firm;
    const armTo = (length / 3) * end.firm;
    const room = Math.max(nodes[at + R], nodes[next + R]) * ROOM;
    const walk = (from: Frac, to: Frac) => {
      const t = (from + to) / 2;
      const way = length * (to - from);
      const x = curveAt(nodes[at + X], start.x * armFrom, end.x * armTo, nodes[next + X], t);
      const y = curveAt(nodes[at + Y], start.y * armFrom, end.y * armTo, nodes[next + Y], t);
      if (way <= square / 4) visit(x, y, nodes[at + R] + (nodes[next + R] - nodes[at + R]) * t);
      // Half its way, and as much again as it may bend aside.
      else if (shows(x, y, 0.75 * way + room)) {
        walk(from, t);
        walk(t, to);
      }
    };
    walk(0, 1);
  }
}
