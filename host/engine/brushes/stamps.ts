import type { BrushState, Frac } from '#/native-package/engineTypes';
import type { Box } from '../model.ts';
import { type Brush, roomOf } from './brush.ts';
import { bytesOf } from './color.ts';
import { curveAt, head, heading, LOOK_AHEAD } from './curve.ts';
import { asGroup } from './group.ts';
import type { Layer } from './renderer.ts';
import { grainOf, stampOf } from './textures.ts';
import { ALPHA, boxOf, NODE_SIZE, R, SPACING, type Trail, X, Y } from './trail.ts';

/** Where the next stamp falls. */
interface Cursor {
  /** Way left to it, in canvas units. */
  left: number;
  /** Stamps set so far; everything random about a stamp follows from its number. */
  index: number;
}

type SetStamp = (x: number, y: number, r: number, alpha: number, angle: number, index: number) => void;

/** An even spread over 0 to 1, the same on every device. */
function chance(seed: number, index: number, what: number): Frac {
  let hash = Math.imul(seed ^ Math.imul(index + 1, 0x9e3779b1), 0x85ebca6b) ^ Math.imul(what + 1, 0xc2b2ae35);
  hash = Math.imul(hash ^ (hash >>> 15), 0x2c1b3c6d);
  hash = Math.imul(hash ^ (hash >>> 12), 0x297a2d39);
  return ((hash ^ (hash >>> 15)) >>> 0) / 2 ** 32;
}

const between = (low: number, high: number, part: Frac) => low + (high - low) * part;

/** Touches set along the path: pictures where the brush has some, else the nib's own mark, through its grain. */
export class Stamps implements Layer {
  readonly redraws = false;
  private readonly from = heading();
  private readonly to = heading();
  private trail!: Trail;
  private color: number[] = [0, 0, 0];
  private seed = 0;
  private scale = 1;
  private done = 0;
  private cursor: Cursor = { left: 0, index: 0 };
  private readonly room: number;

  constructor(private readonly brush: Brush) {
    this.room = roomOf(brush);
  }

  start(trail: Trail, state: BrushState, scale: number) {
    this.trail = trail;
    this.color = bytesOf(state.color);
    this.seed = typeof state.seed === 'number' ? state.seed | 0 : 0;
    this.scale = scale;
    this.done = 0;
    this.cursor = { left: 0, index: 0 };
  }

  grow(context: CanvasRenderingContext2D, count: number): Box | null {
    const { done } = this;
    const to = count - 1 - LOOK_AHEAD;
    if (to <= done) return null;
    this.lay(context, count, done, to, this.cursor);
    this.done = to;
    return boxOf(this.trail.nodes, done, to, this.room);
  }

  tip(context: CanvasRenderingContext2D, count: number): Box | null {
    this.lay(context, count, this.done, count - 1, { ...this.cursor });
    return boxOf(this.trail.nodes, this.done, count - 1, this.room);
  }

  whole(context: CanvasRenderingContext2D, count: number, opacity: Frac, erases: boolean) {
    const draw = (target: CanvasRenderingContext2D) => this.lay(target, count, 0, count - 1, { left: 0, index: 0 });
    if (opacity < 1) {
      asGroup(context, boxOf(this.trail.nodes, 0, count - 1, this.room), opacity, erases, draw);
      return;
    }
    if (erases) context.globalCompositeOperation = 'destination-out';
    draw(context);
    context.globalCompositeOperation = 'source-over';
  }

  /** Sets the stamps of the pieces `from` up to but not including `to`. */
  private lay(context: CanvasRenderingContext2D, count: number, from: number, to: number, cursor: Cursor) {
    const { nodes } = this.trail;
    const { brush, seed, from: start, to: end } = this;
    const draw = brush.shapeTextures.length > 0 ? this.pictures(context) : this.marks(context);
    const set = this.scattered(context, draw, cursor);
    if (count === 1) set(nodes[X], nodes[Y], nodes[R], nodes[ALPHA], 0);
    for (let i = from; i < to; i++) {
      const at = i * NODE_SIZE;
      const next = at + NODE_SIZE;
      const length = Math.hypot(nodes[next + X] - nodes[at + X], nodes[next + Y] - nodes[at + Y]);
      if (cursor.left > length) {
        cursor.left -= length;
        continue;
      }
      head(nodes, count, i, start, true);
      head(nodes, count, i + 1, end);
      const armFrom = (length / 3) * start.firm;
      const armTo = (length / 3) * end.firm;
      let way = cursor.left;
      while (way <= length) {
        const t = length ? way / length : 0;
        const r = between(nodes[at + R], nodes[next + R], t);
        set(
          curveAt(nodes[at + X], start.x * armFrom, end.x * armTo, nodes[next + X], t),
          curveAt(nodes[at + Y], start.y * armFrom, end.y * armTo, nodes[next + Y], t),
          r,
          between(nodes[at + ALPHA], nodes[next + ALPHA], t),
          brush.rotateAlongPath ? Math.atan2(between(start.y, end.y, t), between(start.x, end.x, t)) : 0,
        );
        const spacing = between(brush.minShapeSpacing, brush.maxShapeSpacing, chance(seed, cursor.index, 0));
        way += Math.max(0.1, r / 25, spacing * 2 * r * between(nodes[at + SPACING], nodes[next + SPACING], t));
      }
      cursor.left = way - length;
    }
    context.globalAlpha = 1;
  }

  /** Hands on each stamp as often, as small and as far off the path as the brush wants it. */
  private scattered(context: CanvasRenderingContext2D, set: SetStamp, cursor: Cursor) {
    const { brush, seed } = this;
    const { a, b, c, d, e, f } = context.getTransform();
    const reach = Math.hypot(a, b) * this.room;
    const { width, height } = context.canvas;
    const scatters = brush.minShapeScatter > 0 || brush.maxShapeScatter > 0;

    return (x: number, y: number, r: number, alpha: number, angle: number) => {
      const first = cursor.index;
      cursor.index += brush.count;
      // The canvas may be a tile of a larger picture.
      const px = a * x + c * y + e;
      const py = b * x + d * y + f;
      const room = r * reach;
      if (px + room < 0 || py + room < 0 || px - room > width || py - room > height) return;
      for (let index = first; index < cursor.index; index++) {
        const size = r * (1 - brush.sizeJitter * chance(seed, index, 1));
        if (!scatters) {
          set(x, y, size, brush.flow * alpha, angle, index);
          continue;
        }
        const off = between(brush.minShapeScatter, brush.maxShapeScatter, Math.sqrt(chance(seed, index, 2)));
        const where = 2 * Math.PI * chance(seed, index, 3);
        set(
          x + 2 * r * off * Math.cos(where),
          y + 2 * r * off * Math.sin(where),
          size,
          brush.flow * alpha,
          angle,
          index,
        );
      }
    };
  }

  private pictures(context: CanvasRenderingContext2D): SetStamp {
    const { brush, seed, color, scale } = this;
    const stamps = brush.shapeTextures.map((path) => stampOf(path, color)).filter((stamp) => stamp !== null);
    if (stamps.length === 0) return this.marks(context);
    const base = context.getTransform();
    const turns = brush.rotateAlongPath || brush.minRotation !== 0 || brush.maxRotation !== 0;
    return (x, y, r, alpha, angle, index) => {
      const picture = stamps[Math.floor(chance(seed, index, 4) * stamps.length)].at(2 * r * scale);
      context.globalAlpha = Math.min(1, alpha);
      if (!turns) {
        context.drawImage(picture, x - r, y - r, 2 * r, 2 * r);
        return;
      }
      const turn = angle + (between(brush.minRotation, brush.maxRotation, chance(seed, index, 5)) * Math.PI) / 180;
      const cos = Math.cos(turn) * r;
      const sin = Math.sin(turn) * r;
      context.transform(cos, sin, -sin, cos, x, y);
      context.drawImage(picture, -1, -1, 2, 2);
      context.setTransform(base);
    };
  }

  /** The nib's own marks, through the brush's grain. */
  private marks(context: CanvasRenderingContext2D): SetStamp {
    const { brush, color } = this;
    context.fillStyle = grainOf(context, brush, color) ?? `rgb(${color})`;
    return (x, y, r, alpha, angle) => {
      context.globalAlpha = Math.min(1, alpha);
      context.beginPath();
      context.ellipse(x, y, r, r * brush.nib, brush.nibAngle + angle, 0, 2 * Math.PI);
      context.fill();
    };
  }
}
