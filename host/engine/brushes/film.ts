import type { BrushState, Frac } from '#/native-package/engineTypes';
import { join } from '../document/geometry.ts';
import type { Box } from '../model.ts';
import type { Brush } from './brush.ts';
import { bytesOf } from './color.ts';
import { LOOK_AHEAD } from './curve.ts';
import { Depths, type Pixels } from './depths.ts';
import { finish, pixelsOf } from './group.ts';
import type { Layer } from './renderer.ts';
import { rowsInSight } from './sight.ts';
import { type Paper, paperOf } from './textures.ts';
import { boxOf, crowdingOf, dynamicsOf, passesOf, type Trail } from './trail.ts';

/** Beyond the touches themselves: their curves stray a little from the straight way. */
const ROOM = 1.15;

/**
 * Turns how firmly the stroke touches the pixels `from` up to but not including `end` of a row (nothing at its border, less
 * beside it) into how much colour lies there. `x` and `y` = the middle of the row's first pixel, from the canvas's origin.
 */
export type Medium = (row: Float32Array, from: number, end: number, x: number, y: number) => void;

/** Makes a brush's medium for a picture; `reach` = half the stroke's usual width in pixels, `scale` = pixels per unit. */
export type MediumFor = (brush: Brush, paper: Paper, reach: number, scale: number) => Medium;

/** Rows of pixels that are made and laid at once, no wider than their ink. */
const BAND = 64;

/** What is needed only within a call serves all strokes, unless it was for a large picture. */
const MOST_KEPT = 2 ** 22;
let passing: Depths | null = null;
let spare = new Uint8ClampedArray(0);
let sheet: CanvasRenderingContext2D | null = null;

/**
 * Colour that takes its look from the paper. The whole stroke is one sheet, made pixel by pixel, so neither its pieces nor
 * its crossings show. A growing one keeps what its settled part touches and makes anew only the pixels around the pen.
 */
export class Film implements Layer {
  readonly redraws = false;
  private trail!: Trail;
  private color = 0;
  private reach = 0;
  private medium: { base: DOMMatrix; develop: Medium } | null = null;
  /** What the settled part touches, and what the canvas shows. */
  private kept: Depths | null = null;
  private shown: Depths | null = null;
  private covered: Pixels | null = null;
  private done = 0;
  /** Where the ink up to the pen lies that the next points may change. */
  private loose: Box | null = null;

  constructor(
    private readonly brush: Brush,
    private readonly mediumFor: MediumFor,
    private readonly Touches = Depths,
  ) {}

  start(trail: Trail, state: BrushState) {
    this.trail = trail;
    const [r, g, b] = bytesOf(state.color);
    this.color = r | (g << 8) | (b << 16);
    this.reach = Math.max(0.5, state.width || 1) / 2;
    this.medium = null;
    this.kept = null;
    this.shown = null;
    this.covered = null;
    this.done = 0;
    this.loose = null;
  }

  private depthsFor(base: DOMMatrix, old?: Depths | null) {
    return new this.Touches(base, this.brush, this.reach * dynamicsOf(this.brush).size.top, old);
  }

  grow(context: CanvasRenderingContext2D, settled: number): Box | null {
    const { trail, loose, done } = this;
    const count = trail.settle(true);
    if (count === 0) return null;
    const base = context.getTransform();
    const fresh = boxOf(trail.nodes, done, count - 1, ROOM);
    const box = loose ? join(loose, fresh) : fresh;
    const pixels = pixelsOf(context, box);
    const isSeen = pixels.width > 0 && pixels.height > 0;
    if (isSeen) this.makeRoom(context, base, pixels);
    const { kept, shown } = this;
    const to = settled - 1 - LOOK_AHEAD;
    if (to > done) {
      kept?.press(trail.nodes, count, done, to);
      this.done = to;
    }
    this.loose = boxOf(trail.nodes, this.done, count - 1, ROOM);
    if (!isSeen || !kept || !shown) return null;
    passing = this.depthsFor(base, passing);
    passing.cover(pixels, kept);
    passing.press(trail.nodes, count, this.done, count - 1);
    const changed = shown.follow(passing, pixels, Math.min(1 / 256, 0.1 / (this.reach * Math.hypot(base.a, base.b))));
    if (changed) context.putImageData(this.develop(base, passing, changed), changed.left, changed.top);
    return box;
  }

  /** What is kept of the stroke covers no more of the canvas than the stroke needs, with some room to grow. */
  private makeRoom({ canvas }: CanvasRenderingContext2D, base: DOMMatrix, pixels: Pixels) {
    const old = this.covered ?? pixels;
    const left = Math.min(old.left, pixels.left);
    const top = Math.min(old.top, pixels.top);
    const right = Math.max(old.left + old.width, pixels.left + pixels.width);
    const bottom = Math.max(old.top + old.height, pixels.top + pixels.height);
    if (this.covered && right - left === old.width && bottom - top === old.height) return;
    const room = 64 + Math.max(right - left, bottom - top) / 2;
    const from = { left: Math.max(0, Math.floor(left - room)), top: Math.max(0, Math.floor(top - room)) };
    const width = Math.min(canvas.width, Math.ceil(right + room)) - from.left;
    const height = Math.min(canvas.height, Math.ceil(bottom + room)) - from.top;
    this.covered = { ...from, width, height };
    [this.kept, this.shown] = [this.kept, this.shown].map((smaller) => {
      const depths = this.depthsFor(base);
      depths.cover(this.covered!, smaller ?? undefined);
      return depths;
    });
  }

  tip(): Box | null {
    return null;
  }

  whole(context: CanvasRenderingContext2D, count: number, opacity: Frac, erases: boolean) {
    const { nodes } = this.trail;
    const box = boxOf(nodes, 0, count - 1, ROOM);
    const pixels = pixelsOf(context, box);
    if (!(pixels.width > 0 && pixels.height > 0)) return;
    const base = context.getTransform();
    passing = this.depthsFor(base, passing);
    passing.cover(pixels);
    passing.crowding = crowdingOf(passesOf(nodes, count));
    if (count === 1) passing.press(nodes, count, 0, 0);
    for (const [from, to] of rowsInSight(context, nodes, count, ROOM)) passing.press(nodes, count, from, to);

    context.save();
    context.resetTransform();
    context.globalAlpha = opacity;
    if (erases) context.globalCompositeOperation = 'destination-out';
    for (let top = pixels.top; top < pixels.top + pixels.height; top += BAND) {
      const height = Math.min(BAND, pixels.top + pixels.height - top);
      const band = passing.trim({ ...pixels, top, height });
      if (!band) continue;
      sheet ??= document.createElement('canvas').getContext('2d', { willReadFrequently: true })!;
      if (sheet.canvas.width < band.width || sheet.canvas.height !== BAND) {
        sheet.canvas.width = band.width;
        sheet.canvas.height = BAND;
      }
      sheet.putImageData(this.develop(base, passing, band), 0, 0);
      context.drawImage(sheet.canvas, 0, 0, band.width, height, band.left, top, band.width, height);
      finish(context);
    }
    context.restore();
    if (passing.cells.length > MOST_KEPT) passing = null;
  }

  private mediumAt(base: DOMMatrix): Medium {
    const old = this.medium?.base;
    if (!old || old.a !== base.a || old.b !== base.b || old.c !== base.c || old.d !== base.d) {
      const scale = Math.hypot(base.a, base.b);
      const develop = this.mediumFor(this.brush, paperOf(this.brush, base), this.reach * scale, scale);
      this.medium = { base, develop };
    }
    return this.medium!.develop;
  }

  /** The picture of these pixels, until the next one is made. */
  private develop(base: DOMMatrix, depths: Depths, { left, top, width, height }: Pixels): ImageData {
    const { color } = this;
    const { cells, ground, step, wide } = depths;
    const medium = this.mediumAt(base);
    const size = 4 * width * height;
    if (spare.length < size) spare = new Uint8ClampedArray(size);
    else spare.fill(0, 0, size);
    const bytes = new Uint32Array(spare.buffer, 0, width * height);
    const fromX = left - base.e;
    const fromY = top - base.f;
    const firstColumn = Math.max(0, Math.floor(fromX / step) - depths.left);
    const endColumn = Math.min(wide - 1, Math.floor((fromX + width - 1) / step) - depths.left + 1);
    const line = new Float32Array(wide + 1);
    const row = new Float32Array(width);
    for (let y = 0; y < height; y++) {
      const place = (fromY + y) / step - depths.top;
      const upper = Math.floor(place);
      const low = place - upper;
      const first = Math.max(firstColumn, Math.min(depths.first[upper], depths.first[upper + 1]) - 1);
      const end = Math.min(endColumn, Math.max(depths.end[upper], depths.end[upper + 1]));
      for (let i = first, at = upper * wide + first; i <= end; i++, at++) {
        line[i] = cells[at] + (cells[at + wide] - cells[at]) * low;
      }
      for (let column = first; column < end; column++) {
        if (line[column] === 0 && line[column + 1] === 0) continue;
        let behind = Math.ceil((column + depths.left) * step - fromX);
        const start = Math.max(0, behind);
        let x = start;
        for (; column < end && (line[column] > 0 || line[column + 1] > 0); column++) {
          const rise = (line[column + 1] - line[column]) / step;
          let value = line[column] - ground + rise * (fromX + x - (column + depths.left) * step);
          behind += step;
          for (const stop = Math.min(width, behind); x < stop; x++) {
            row[x] = value;
            value += rise;
          }
        }
        medium(row, start, x, fromX + 0.5, fromY + y + 0.5);
        for (let i = start; i < x; i++) {
          if (row[i] > 0) bytes[y * width + i] = color | ((255 * Math.min(1, row[i]) + 0.5) << 24);
        }
      }
    }
    return new ImageData(spare.subarray(0, size), width, height);
  }
}
