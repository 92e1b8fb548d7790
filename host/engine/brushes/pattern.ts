import type { BrushState, Frac } from '#/native-package/engineTypes';
import { join } from '../document/geometry.ts';
import type { Box } from '../model.ts';
import type { Brush } from './brush.ts';
import { bytesOf } from './color.ts';
import { LOOK_AHEAD } from './curve.ts';
import { redraw } from './group.ts';
import { Outline } from './outline.ts';
import type { Layer } from './renderer.ts';
import { grainOf } from './textures.ts';
import { boxOf, type Trail } from './trail.ts';

const ROOM = 1.5;

/**
 * The part of a pattern that shows within the stroke's outline. Where the stroke crosses itself it still shows once: around
 * the pen a growing one is drawn anew with all its pieces that pass there.
 */
export class Pattern implements Layer {
  readonly redraws = false;
  private readonly outline: Outline;
  protected trail!: Trail;
  /** The brush whose grain shows. */
  protected grain: Brush;
  private color: number[] = [];
  private done = 0;
  /** Where the ink up to the pen lies that the next points may change. */
  private loose: Box | null = null;

  constructor(protected readonly brush: Brush) {
    this.grain = brush;
    this.outline = new Outline(brush);
  }

  start(trail: Trail, state: BrushState, scale: number) {
    this.trail = trail;
    this.color = bytesOf(state.color);
    this.outline.start(trail, state, scale);
    this.done = 0;
    this.loose = null;
  }

  protected style(context: CanvasRenderingContext2D): string | CanvasPattern {
    return grainOf(context, this.grain, this.color) ?? `rgb(${this.color})`;
  }

  grow(context: CanvasRenderingContext2D, settled: number): Box | null {
    const { trail, loose } = this;
    const count = trail.settle(true);
    if (count === 0) return null;
    const fresh = boxOf(trail.nodes, this.done, count - 1, ROOM);
    const box = loose ? join(loose, fresh) : fresh;
    this.done = Math.max(0, settled - 1 - LOOK_AHEAD);
    this.loose = boxOf(trail.nodes, this.done, count - 1, ROOM);
    redraw(context, box, () => this.fill(context, count, 1, false, box));
    return box;
  }

  tip(): Box | null {
    return null;
  }

  whole(context: CanvasRenderingContext2D, count: number, opacity: Frac, erases: boolean) {
    this.fill(context, count, opacity, erases);
  }

  protected fill(context: CanvasRenderingContext2D, count: number, opacity: Frac, erases: boolean, box?: Box) {
    this.outline.fill(context, count, opacity, erases, this.style(context), box);
  }
}
