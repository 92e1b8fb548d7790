import type { BrushState, Frac } from '#/native-package/engineTypes';
import type { Box } from '../model.ts';
import type { Brush } from './brush.ts';
import { bytesOf } from './color.ts';
import { LOOK_AHEAD } from './curve.ts';
import { asGroup } from './group.ts';
import type { Layer } from './renderer.ts';
import { Ribbon } from './ribbon.ts';
import { isPicture, rowsInSight } from './sight.ts';
import { boxOf, type Trail } from './trail.ts';

const ROOM = 1.5;
/** With more pieces than this in a picture a stroke is filled in slices. */
const LONG = 256;
/** In lines up to so many pixels broad no flaw shows in a turn. */
const BROAD = 10;

/** Flat ink within the stroke's outline. */
export class Outline implements Layer {
  readonly redraws = false;
  private readonly ribbon: Ribbon;
  private trail!: Trail;
  private style = '';
  /** Pieces drawn so far. */
  private done = 0;
  /** The part of the width within the pixels of its border. */
  private inner = 1;

  constructor(brush: Brush) {
    this.ribbon = new Ribbon(brush);
  }

  start(trail: Trail, state: BrushState, scale: number) {
    this.trail = trail;
    this.done = 0;
    const pixels = scale * state.width;
    this.inner = pixels > BROAD ? 1 - 3 / pixels : 1;
    this.style = `rgb(${bytesOf(state.color)})`;
  }

  grow(context: CanvasRenderingContext2D, count: number): Box | null {
    const { nodes } = this.trail;
    const { done } = this;
    const to = count - 1 - LOOK_AHEAD;
    if (to <= done) return null;
    const box = boxOf(nodes, done, to, ROOM, count);
    context.fillStyle = this.style;
    // Where two pieces meet each covers a part of the same pixels; only their sum is as full as one piece.
    context.globalCompositeOperation = 'lighter';
    this.ribbon.fill(context, this.inner, () => {
      if (done === 0) this.ribbon.cap(context, nodes, count, true);
      this.ribbon.pieces(context, nodes, count, done, to);
    });
    // Adding brightened the colour where the stroke crosses itself.
    context.globalCompositeOperation = 'source-atop';
    context.fillRect(box.minX, box.minY, box.maxX - box.minX, box.maxY - box.minY);
    context.globalCompositeOperation = 'source-over';
    this.done = to;
    return box;
  }

  tip(context: CanvasRenderingContext2D, count: number): Box | null {
    const { nodes } = this.trail;
    // One piece earlier than it must, to cover the cut.
    const from = Math.max(0, this.done - 1);
    context.fillStyle = this.style;
    this.ribbon.fill(context, this.inner, () => {
      this.ribbon.pieces(context, nodes, count, from, count - 1);
      this.ribbon.touch(context, nodes, count - 1);
      if (this.done === 0) this.ribbon.touch(context, nodes, 0);
    });
    return boxOf(nodes, from, count - 1, ROOM);
  }

  whole(context: CanvasRenderingContext2D, count: number, opacity: Frac, erases: boolean) {
    this.fill(context, count, opacity, erases, this.style);
  }

  /** The same with any other filling, or only within a box. */
  fill(
    context: CanvasRenderingContext2D,
    count: number,
    opacity: Frac,
    erases: boolean,
    style: string | CanvasPattern,
    box?: Box,
  ) {
    const { nodes } = this.trail;
    const { ribbon } = this;
    const rows = rowsInSight(context, nodes, count, ROOM, { box });
    const draw = () => {
      ribbon.touch(context, nodes, 0);
      for (const [from, to] of rows) ribbon.pieces(context, nodes, count, from, to);
      if (count > 1) ribbon.touch(context, nodes, count - 1);
    };
    const isLong = rows.reduce((sum, [from, to]) => sum + to - from, 0) > LONG;
    // Between the lines of a pattern no light ones show.
    const inner = isPicture(context) && typeof style === 'string' ? this.inner : 1;
    ribbon.isBent = false;
    if (!isLong && inner < 1 && opacity < 1) {
      context.beginPath();
      draw();
    }
    if (isPicture(context) && (isLong || ribbon.isBent)) {
      const all = box ?? boxOf(nodes, 0, count - 1, ROOM);
      asGroup(context, all, opacity, erases, (sheet) => {
        ribbon.fillRows(sheet, nodes, count, rows, inner);
        // The shape takes its colour as a whole: a pattern's soft places would add up.
        sheet.globalCompositeOperation = 'source-in';
        sheet.fillStyle = style;
        sheet.fillRect(all.minX, all.minY, all.maxX - all.minX, all.maxY - all.minY);
      });
      return;
    }
    context.globalAlpha = opacity;
    context.globalCompositeOperation = erases ? 'destination-out' : 'source-over';
    context.fillStyle = style;
    ribbon.fill(context, inner, draw);
    context.globalAlpha = 1;
    context.globalCompositeOperation = 'source-over';
  }
}
