import type { BrushState, Frac } from '#/native-package/engineTypes';
import type { Box } from '../model.ts';
import type { Brush } from './brush.ts';
import { bytesOf } from './color.ts';
import { LOOK_AHEAD } from './curve.ts';
import { asGroup } from './group.ts';
import type { Layer } from './renderer.ts';
import { Ribbon } from './ribbon.ts';
import { rowsInSight } from './sight.ts';
import { grainOf } from './textures.ts';
import { ALPHA, boxOf, NODE_SIZE, type Trail } from './trail.ts';

/** The parts of the width that are drawn one over the other: the middle presses harder than the edges. */
const CORES = [1, 0.65];
const ROOM = 1.5;
/** Of the lead dusts the hollows of the paper, too. */
const DUST = 0.22;

/** A dry line: the paper's grain shows, it answers to pressure and tilt, and is darker where it lies twice. */
export class Pencil implements Layer {
  readonly redraws = false;
  private readonly ribbon: Ribbon;
  private trail!: Trail;
  private color: number[] = [];
  private done = 0;

  constructor(private readonly brush: Brush) {
    this.ribbon = new Ribbon(brush);
  }

  start(trail: Trail, state: BrushState) {
    this.trail = trail;
    this.color = bytesOf(state.color);
    this.done = 0;
  }

  grow(context: CanvasRenderingContext2D, count: number): Box | null {
    const { done } = this;
    const to = count - 1 - LOOK_AHEAD;
    if (to <= done) return null;
    this.done = to;
    return this.draw(context, count, done, to);
  }

  tip(context: CanvasRenderingContext2D, count: number): Box | null {
    return this.draw(context, count, this.done, count - 1);
  }

  whole(context: CanvasRenderingContext2D, count: number, opacity: Frac, erases: boolean) {
    const draw = (target: CanvasRenderingContext2D) => this.draw(target, count, 0, count - 1);
    if (opacity === 1 && !erases) draw(context);
    else asGroup(context, boxOf(this.trail.nodes, 0, count - 1, ROOM), opacity, erases, draw);
  }

  /** Piece by piece, so that a later one darkens the earlier ones below it. */
  private draw(context: CanvasRenderingContext2D, count: number, from: number, to: number): Box {
    const { ribbon, brush, color } = this;
    const { nodes } = this.trail;
    context.fillStyle = grainOf(context, brush, color, DUST) ?? `rgb(${color})`;
    // A dot has no pieces, only both ends.
    for (const [first, end] of count > 1 ? rowsInSight(context, nodes, count, ROOM, { from, to }) : [[0, 1]]) {
      for (let i = first; i < end; i++) {
        const strength = Math.min(1, brush.flow * nodes[i * NODE_SIZE + ALPHA]);
        context.globalAlpha = 1 - (1 - strength) ** (1 / CORES.length);
        for (const core of CORES) {
          ribbon.part = core;
          context.beginPath();
          if (i === 0) ribbon.cap(context, nodes, count, true);
          if (i < to) ribbon.pieces(context, nodes, count, i, i + 1);
          if (i >= count - 2) ribbon.cap(context, nodes, count, false);
          context.fill();
        }
      }
    }
    context.globalAlpha = 1;
    return boxOf(nodes, from, to, ROOM);
  }
}
