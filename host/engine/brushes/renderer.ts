import type { BrushState, Frac } from '#/native-package/engineTypes';
import type { Box } from '../model.ts';
import type { Trail } from './trail.ts';

/**
 * One way to turn a trail into ink. It lays ink at full strength, in portions or at once with the same result; how
 * strongly the whole stroke covers the drawing is the caller's matter, but for `whole`, which does all.
 */
export interface Layer {
  /** Needs the whole trail for each picture. */
  readonly redraws: boolean;
  /** Begins a stroke; `scale` = pixels per canvas unit. */
  start(trail: Trail, state: BrushState, scale: number): void;
  /** Adds the ink that `count` settled nodes allow to a canvas that holds what was added before. */
  grow(context: CanvasRenderingContext2D, count: number): Box | null;
  /** Draws from where `grow` stopped to the present end, and remembers nothing of it. */
  tip(context: CanvasRenderingContext2D, count: number): Box | null;
  /** Draws the whole stroke onto a canvas that holds other things. */
  whole(context: CanvasRenderingContext2D, count: number, opacity: Frac, erases: boolean): void;
}
