import type { BrushState, Frac } from '#/native-package/engineTypes';
import { grow, join } from '../document/geometry.ts';
import type { Box } from '../model.ts';
import type { Brush } from './brush.ts';
import { bytesOf } from './color.ts';
import { redraw } from './group.ts';
import { Outline } from './outline.ts';
import type { Layer } from './renderer.ts';
import { grainOf } from './textures.ts';
import { boxOf, type Trail } from './trail.ts';

const ROOM = 1.5;

/**
 * The part of a pattern that shows within the stroke's outline. Where the stroke crosses itself it still shows once: a
 * growing one keeps its outline on a canvas of its own, and the pattern is laid through that.
 */
export class Pattern implements Layer {
  readonly redraws = false;
  private readonly outline: Outline;
  private trail!: Trail;
  private color: number[] = [];
  private mask: CanvasRenderingContext2D | null = null;
  /** Where the ink up to the pen lies that the next points may change. */
  private loose: Box | null = null;

  constructor(private readonly brush: Brush) {
    this.outline = new Outline(brush);
  }

  start(trail: Trail, state: BrushState) {
    this.trail = trail;
    this.color = bytesOf(state.color);
    this.outline.start(trail, state);
    this.mask = null;
    this.loose = null;
  }

  private style(context: CanvasRenderingContext2D): string | CanvasPattern {
    return grainOf(context, this.brush, this.color) ?? `rgb(${this.color})`;
  }

  grow(context: CanvasRenderingContext2D, settled: number): Box | null {
    const { trail, outline, loose } = this;
    const count = trail.settle(true);
    if (count === 0) return null;
    this.mask ??= twinOf(context);
    const { canvas } = this.mask;
    outline.grow(this.mask, settled);
    const fresh = boxOf(trail.nodes, outline.cut, count - 1, ROOM);
    const box = loose ? join(loose, fresh) : fresh;
    this.loose = fresh;
    redraw(context, box, () => {
      outline.tip(context, count);
      const base = context.getTransform();
      context.resetTransform();
      context.drawImage(canvas, 0, 0);
      context.setTransform(base);
      context.globalCompositeOperation = 'source-in';
      context.fillStyle = this.style(context);
      // Over the border, where only whole pixels are drawn anew.
      const { minX, minY, maxX, maxY } = grow(box, 2 / Math.hypot(base.a, base.b));
      context.fillRect(minX, minY, maxX - minX, maxY - minY);
    });
    return box;
  }

  tip(): Box | null {
    return null;
  }

  whole(context: CanvasRenderingContext2D, count: number, opacity: Frac, erases: boolean) {
    this.outline.fill(context, count, opacity, erases, this.style(context));
  }
}

/** An empty canvas of the same size that draws in the same place. */
function twinOf(context: CanvasRenderingContext2D): CanvasRenderingContext2D {
  const twin = document.createElement('canvas').getContext('2d')!;
  twin.canvas.width = context.canvas.width;
  twin.canvas.height = context.canvas.height;
  twin.setTransform(context.getTransform());
  return twin;
}
