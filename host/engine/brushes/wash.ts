import type { BrushState, Frac } from '#/native-package/engineTypes';
import { join } from '../document/geometry.ts';
import type { Box } from '../model.ts';
import type { Brush } from './brush.ts';
import { bytesOf } from './color.ts';
import { LOOK_AHEAD } from './curve.ts';
import { asGroup, redraw } from './group.ts';
import type { Layer } from './renderer.ts';
import { Ribbon } from './ribbon.ts';
import { rowsInSight } from './sight.ts';
import { grainOf } from './textures.ts';
import { boxOf, type Trail } from './trail.ts';

/** Inner outlines, as parts of the width, that each take away some colour: what is left gathers towards the edge. */
const SHORES = [0.97, 0.91, 0.83, 0.72];
const ROOM = 1.5;

/**
 * Wet colour: one sheet however often the stroke crosses itself, darker towards its edge. New ink changes what the old
 * ink around it looks like, so a growing stroke draws that place anew from all pieces that lie there.
 */
export class Wash implements Layer {
  readonly redraws = false;
  private readonly ribbon: Ribbon;
  private trail!: Trail;
  private color: number[] = [];
  private settled = 0;
  /** Where the ink up to the pen lies that the next points may change. */
  private loose: Box | null = null;

  constructor(private readonly brush: Brush) {
    this.ribbon = new Ribbon(brush);
  }

  start(trail: Trail, state: BrushState) {
    this.trail = trail;
    this.color = bytesOf(state.color);
    this.settled = 0;
    this.loose = null;
  }

  grow(context: CanvasRenderingContext2D, settled: number): Box | null {
    const { trail, loose } = this;
    const count = trail.settle(true);
    if (count === 0) return null;
    const from = Math.max(0, this.settled - 1 - LOOK_AHEAD);
    const fresh = boxOf(trail.nodes, from, count - 1, ROOM);
    const box = loose ? join(loose, fresh) : fresh;
    this.loose = fresh;
    this.settled = settled;

    redraw(context, box, () => this.draw(context, count, box));
    return box;
  }

  tip(): Box | null {
    return null;
  }

  whole(context: CanvasRenderingContext2D, count: number, opacity: Frac, erases: boolean) {
    const box = boxOf(this.trail.nodes, 0, count - 1, ROOM);
    asGroup(context, box, opacity, erases, (target) => this.draw(target, count, box));
  }

  /** Draws the ink within the box. */
  private draw(context: CanvasRenderingContext2D, count: number, box: Box) {
    const { ribbon, brush, color } = this;
    const { nodes } = this.trail;
    const rows = rowsInSight(context, nodes, count, ROOM, { box });
    const trace = (part: Frac) => {
      ribbon.part = part;
      context.beginPath();
      ribbon.touch(context, nodes, 0);
      ribbon.touch(context, nodes, count - 1);
      for (const [from, to] of rows) ribbon.pieces(context, nodes, count, from, to);
      context.fill();
    };
    context.fillStyle = `rgb(${color})`;
    trace(1);
    context.globalCompositeOperation = 'destination-out';
    // Together the shores leave 1 − edge of the colour in the middle.
    context.globalAlpha = 1 - (1 - brush.edge) ** (1 / SHORES.length);
    for (const part of SHORES) trace(part);
    context.globalAlpha = 1;
    const pigment = grainOf(context, brush, color);
    if (pigment) {
      context.fillStyle = pigment;
      trace(1);
    }
    context.globalCompositeOperation = 'source-over';
  }
}
