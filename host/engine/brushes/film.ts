import type { BrushState, Frac } from '#/native-package/engineTypes';
import { join } from '../document/geometry.ts';
import type { Box } from '../model.ts';
import type { Brush } from './brush.ts';
import { bytesOf } from './color.ts';
import { LOOK_AHEAD } from './curve.ts';
import { Depths, type Pixels } from './depths.ts';
import { asGroup, pixelsOf } from './group.ts';
import type { Layer } from './renderer.ts';
import { rowsInSight } from './sight.ts';
import { type Paper, paperOf } from './textures.ts';
import { boxOf, dynamicsOf, type Trail } from './trail.ts';

/** Beyond the touches themselves: their curves stray a little from the straight way. */
const ROOM = 1.15;

/**
 * Turns a row of pixels from how firmly the stroke touches each (more than nothing) into how much colour lies there. `x`
 * and `y` = where the row begins, from the canvas's origin.
 */
export type Medium = (row: Float32Array, x: number, y: number) => void;

/** Makes a brush's medium for a picture; `reach` = half the stroke's usual width in pixels, `near` as in `nearness`. */
export type MediumFor = (brush: Brush, paper: Paper, reach: number, near: Frac) => Medium;

/** Pixels per unit at which the paper shows all its relief; from farther away it evens out. */
const FULL_VIEW = 3;
const nearness = (scale: number): Frac => Math.min(1, Math.sqrt(scale / FULL_VIEW));

/**
 * Colour that takes its look from the paper. The whole stroke is one sheet, made pixel by pixel, so neither its pieces nor
 * its crossings show. A growing one keeps what its settled part touches and makes anew only the pixels around the pen.
 */
export class Film implements Layer {
  readonly redraws = false;
  private trail!: Trail;
  private color = 0;
  private reach = 0;
  private kept: Depths | null = null;
  private now: Depths | null = null;
  private done = 0;
  /** Where the ink up to the pen lies that the next points may change. */
  private loose: Box | null = null;

  constructor(
    private readonly brush: Brush,
    private readonly mediumFor: MediumFor,
  ) {}

  start(trail: Trail, state: BrushState) {
    this.trail = trail;
    const [r, g, b] = bytesOf(state.color);
    this.color = r | (g << 8) | (b << 16);
    this.reach = Math.max(0.5, state.width || 1) / 2;
    this.kept = null;
    this.now = null;
    this.done = 0;
    this.loose = null;
  }

  private depthsFor(context: CanvasRenderingContext2D) {
    return new Depths(context.getTransform(), this.brush, this.reach * dynamicsOf(this.brush).size.top);
  }

  grow(context: CanvasRenderingContext2D, settled: number): Box | null {
    const { trail, loose, done } = this;
    const count = trail.settle(true);
    if (count === 0) return null;
    if (!this.kept) {
      this.kept = this.depthsFor(context);
      this.kept.cover({ left: 0, top: 0, width: context.canvas.width, height: context.canvas.height });
    }
    this.now ??= this.depthsFor(context);
    const fresh = boxOf(trail.nodes, done, count - 1, ROOM);
    const box = loose ? join(loose, fresh) : fresh;
    const to = settled - 1 - LOOK_AHEAD;
    if (to > done) {
      this.kept.press(trail.nodes, count, done, to);
      this.done = to;
    }
    this.loose = boxOf(trail.nodes, this.done, count - 1, ROOM);
    const pixels = pixelsOf(context, box);
    if (!(pixels.width > 0 && pixels.height > 0)) return null;
    this.now.cover(pixels, this.kept);
    this.now.press(trail.nodes, count, this.done, count - 1);
    context.putImageData(this.develop(context, this.now, pixels), pixels.left, pixels.top);
    return box;
  }

  tip(): Box | null {
    return null;
  }

  whole(context: CanvasRenderingContext2D, count: number, opacity: Frac, erases: boolean) {
    const { nodes } = this.trail;
    const box = boxOf(nodes, 0, count - 1, ROOM);
    asGroup(context, box, opacity, erases, (target) => {
      const pixels = pixelsOf(target, box);
      const depths = this.depthsFor(target);
      depths.cover(pixels);
      if (count === 1) depths.press(nodes, count, 0, 0);
      for (const [from, to] of rowsInSight(target, nodes, count, ROOM, { box })) depths.press(nodes, count, from, to);
      target.putImageData(this.develop(target, depths, pixels), pixels.left, pixels.top);
    });
  }

  /** The picture of these pixels. */
  private develop(context: CanvasRenderingContext2D, depths: Depths, { left, top, width, height }: Pixels): ImageData {
    const { brush, color } = this;
    const { cells, step, wide } = depths;
    const base = context.getTransform();
    const scale = Math.hypot(base.a, base.b);
    const medium = this.mediumFor(brush, paperOf(brush, base), this.reach * scale, nearness(scale));
    const picture = new ImageData(width, height);
    const bytes = new Uint32Array(picture.data.buffer);
    const fromX = left - base.e;
    const fromY = top - base.f;
    const line = new Float32Array(wide);
    const row = new Float32Array(width);
    for (let y = 0; y < height; y++) {
      const place = (fromY + y) / step - depths.top;
      const upper = Math.floor(place) * wide;
      const low = place - Math.floor(place);
      let first = wide;
      let last = -1;
      for (let i = 0; i < wide; i++) {
        const value = cells[upper + i] + (cells[upper + wide + i] - cells[upper + i]) * low;
        line[i] = value;
        if (value === 0) continue;
        if (last < 0) first = i;
        last = i;
      }
      if (last < 0) continue;
      const start = Math.max(0, Math.ceil((first - 1 + depths.left) * step - fromX));
      const end = Math.min(width, Math.ceil((last + 1 + depths.left) * step - fromX));
      if (end <= start) continue;
      for (let x = start; x < end; x++) {
        const at = (fromX + x) / step - depths.left;
        const column = Math.floor(at);
        row[x] = line[column] + (line[column + 1] - line[column]) * (at - column);
      }
      medium(row.subarray(start, end), fromX + start + 0.5, fromY + y + 0.5);
      for (let x = start; x < end; x++) {
        if (row[x] > 0) bytes[y * width + x] = color | ((255 * Math.min(1, row[x]) + 0.5) << 24);
      }
    }
    return picture;
  }
}
