import type { BrushState, Frac } from '#/native-package/engineTypes';
import type { Box } from '../model.ts';
import { type Brush, roomOf } from './brush.ts';
import { bytesOf } from './color.ts';
import { curveAt, head, heading, LOOK_AHEAD } from './curve.ts';
import { asGroup } from './group.ts';
import { readyStamps } from './readyStamps.ts';
import type { Layer } from './renderer.ts';
import { rowsInSight, spotsInSight } from './sight.ts';
import { grainOf, stampOf } from './textures.ts';
import { ALPHA, boxOf, crowdingOf, NODE_SIZE, passesOf, R, SPACING, type Trail, X, Y } from './trail.ts';

type SetStamp = (x: number, y: number, r: number, alpha: number, angle: number, index: number) => void;

/** An even spread over 0 to 1, the same on every device. */
function chance(seed: number, index: number, what: number): Frac {
  let hash = Math.imul(seed ^ Math.imul(index + 1, 0x9e3779b1), 0x85ebca6b) ^ Math.imul(what + 1, 0xc2b2ae35);
  hash = Math.imul(hash ^ (hash >>> 15), 0x2c1b3c6d);
  hash = Math.imul(hash ^ (hash >>> 12), 0x297a2d39);
  return ((hash ^ (hash >>> 15)) >>> 0) / 2 ** 32;
}

const between = (low: number, high: number, part: Frac) => low + (high - low) * part;

/** Below this many pixels from stamp to stamp fewer and stronger ones look the same. */
const CLOSEST = 0.25;
/** So many are looked at one by one. */
const FEW = 16;
/** Where a stroke covers its own place more often, nobody can tell one stamp from the next. */
const MANY_PASSES = 8;

/**
 * The way along a piece in stamps: the distance from one to the next changes evenly from `first` to `last`. So the number
 * of stamps on any piece is known at once, and pieces that nobody sees cost nothing.
 */
function stampsOver(length: number, first: number, last: number): number {
  return Math.abs(last / first - 1) < 1e-6 ? length / first : (length * Math.log(last / first)) / (last - first);
}
function partAt(stamps: number, length: number, first: number, last: number): Frac {
  if (!(length > 0)) return 0;
  if (Math.abs(last / first - 1) < 1e-6) return (stamps * first) / length;
  return (first * Math.expm1((stamps * (last - first)) / length)) / (last - first);
}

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
  /** The number of stamps up to there; the next one falls at the next whole number. */
  private passed = 0;
  private crowding = 1;
  private isDense = false;
  private readonly room: number;
  /** How far a stamp may fall before or behind its even place, as part of the distance between two. */
  private readonly unrest: Frac;
  private readonly spacing: number;

  constructor(private readonly brush: Brush) {
    this.room = roomOf(brush);
    const { minShapeSpacing: min, maxShapeSpacing: max } = brush;
    this.spacing = (min + max) / 2;
    this.unrest = max > min ? (max - min) / (max + min) : 0;
  }

  start(trail: Trail, state: BrushState, scale: number) {
    this.trail = trail;
    this.color = bytesOf(state.color);
    this.seed = typeof state.seed === 'number' ? state.seed | 0 : 0;
    this.scale = scale;
    this.done = 0;
    this.passed = 0;
    this.crowding = 1;
    this.isDense = false;
  }

  grow(context: CanvasRenderingContext2D, count: number): Box | null {
    const { done } = this;
    const to = count - 1 - LOOK_AHEAD;
    if (to <= done) return null;
    this.passed = this.lay(context, count, done, to, this.passed);
    this.done = to;
    return this.tint(context, done, to);
  }

  tip(context: CanvasRenderingContext2D, count: number): Box | null {
    this.lay(context, count, this.done, count - 1, this.passed);
    return this.tint(context, this.done, count - 1);
  }

  whole(context: CanvasRenderingContext2D, count: number, opacity: Frac, erases: boolean) {
    const box = boxOf(this.trail.nodes, 0, count - 1, this.room);
    const passes = passesOf(this.trail.nodes, count);
    this.crowding = crowdingOf(passes);
    this.isDense = passes > MANY_PASSES;
    asGroup(context, box, opacity, erases, (target) => {
      this.lay(target, count, 0, count - 1, 0);
      this.tint(target, 0, count - 1);
    });
  }

  /** Faint stamps lose their colour to rounding; how much they cover stays true. */
  private tint(context: CanvasRenderingContext2D, from: number, to: number): Box {
    const box = boxOf(this.trail.nodes, from, to, this.room);
    context.globalCompositeOperation = 'source-atop';
    context.fillStyle = `rgb(${this.color})`;
    context.fillRect(box.minX, box.minY, box.maxX - box.minX, box.maxY - box.minY);
    context.globalCompositeOperation = 'source-over';
    return box;
  }

  /** From stamp to stamp at a node. */
  private gapAt(i: number): number {
    const { nodes } = this.trail;
    const r = nodes[i * NODE_SIZE + R];
    return Math.max(0.1, r / 25, this.spacing * 2 * r * nodes[i * NODE_SIZE + SPACING]);
  }

  /** Where a stamp falls, counted in even ones. */
  private placeOf(index: number): number {
    const { unrest, seed } = this;
    return unrest && index > 0 ? index + (chance(seed, index, 0) - 0.5) * unrest : index;
  }

  /**
   * Sets the stamps of the pieces `from` up to but not including `to`, of which `passed` lie before them; gives how many
   * lie before the next piece.
   */
  private lay(context: CanvasRenderingContext2D, count: number, from: number, to: number, passed: number): number {
    const { nodes } = this.trail;
    const draw = this.brush.shapeTextures.length > 0 ? this.pictures(context) : this.marks(context);
    const shows = spotsInSight(context);
    const set = this.scattered(shows, draw);
    if (count === 1) set(nodes[X], nodes[Y], nodes[R], this.brush.flow * nodes[ALPHA], 0, 0);
    const rows = rowsInSight(context, nodes, count, this.room, { from, to });
    let row = 0;
    let before = passed;
    let gap = this.gapAt(from);
    for (let i = from; i < to; i++) {
      const at = i * NODE_SIZE;
      const next = at + NODE_SIZE;
      const length = Math.hypot(nodes[next + X] - nodes[at + X], nodes[next + Y] - nodes[at + Y]);
      const nextGap = this.gapAt(i + 1);
      const after = before + stampsOver(length, gap, nextGap);
      while (row < rows.length && rows[row][1] <= i) row++;
      if (row < rows.length && rows[row][0] <= i)
        this.layPiece(set, shows, count, i, { length, gap, nextGap, before, after });
      before = after;
      gap = nextGap;
    }
    context.globalAlpha = 1;
    return before;
  }

  private layPiece(
    set: SetStamp,
    shows: ReturnType<typeof spotsInSight>,
    count: number,
    i: number,
    { length, gap, nextGap, before, after }: Record<'length' | 'gap' | 'nextGap' | 'before' | 'after', number>,
  ) {
    const { brush, from: start, to: end } = this;
    const { nodes } = this.trail;
    const at = i * NODE_SIZE;
    const next = at + NODE_SIZE;
    head(nodes, count, i, start, true);
    head(nodes, count, i + 1, end);
    const armFrom = (length / 3) * start.firm;
    const armTo = (length / 3) * end.firm;
    const x = (t: Frac) => curveAt(nodes[at + X], start.x * armFrom, end.x * armTo, nodes[next + X], t);
    const y = (t: Frac) => curveAt(nodes[at + Y], start.y * armFrom, end.y * armTo, nodes[next + Y], t);
    const partOf = (place: number) => Math.min(1, partAt(place - before, length, gap, nextGap));

    // All pieces count in the same steps, so that a change from one to the next leaves no mark.
    const close = Math.max(1, CLOSEST / (Math.min(gap, nextGap) * this.scale));
    const step = 2 ** Math.floor(Math.log2(close * this.crowding));
    const strengthOf = (t: Frac) => {
      const alone = Math.min(1, brush.flow * between(nodes[at + ALPHA], nodes[next + ALPHA], t));
      return step === 1 ? alone : 1 - (1 - alone) ** step;
    };

    const setOne = (index: number) => {
      const place = this.placeOf(index);
      if (place < before || place >= after) return;
      const t = partOf(place);
      const angle = brush.rotateAlongPath ? Math.atan2(between(start.y, end.y, t), between(start.x, end.x, t)) : 0;
      set(x(t), y(t), between(nodes[at + R], nodes[next + R], t), strengthOf(t), angle, index);
    };
    const room = Math.max(nodes[at + R], nodes[next + R]) * this.room;
    const layFrom = (low: number, high: number) => {
      if (high - low <= FEW * step) {
        for (let index = Math.ceil(low / step) * step; index < high; index += step) setOne(index);
        return;
      }
      const [t0, t1] = [partOf(low), partOf(high)];
      const [dx, dy] = [(x(t1) - x(t0)) / 2, (y(t1) - y(t0)) / 2];
      // The path strays from the straight way by no more than this.
      const bend = 1.5 * length * (t1 - t0) ** 2;
      if (!shows(x(t0) + dx, y(t0) + dy, Math.hypot(dx, dy) + bend + room)) return;
      const middle = (low + high) / 2;
      layFrom(low, middle);
      layFrom(middle, high);
    };
    layFrom(Math.max(0, before - this.unrest / 2), after + this.unrest / 2);
  }

  /** Hands on each stamp as often, as small and as far off the path as the brush wants it. */
  private scattered(shows: ReturnType<typeof spotsInSight>, set: SetStamp): SetStamp {
    const { brush, seed, room } = this;
    const scatters = brush.minShapeScatter > 0 || brush.maxShapeScatter > 0;

    return (x, y, r, alpha, angle, place) => {
      if (!shows(x, y, r * room)) return;
      const first = place * brush.count;
      for (let index = first; index < first + brush.count; index++) {
        const size = r * (1 - brush.sizeJitter * chance(seed, index, 1));
        if (!scatters) {
          set(x, y, size, alpha, angle, index);
          continue;
        }
        const off = between(brush.minShapeScatter, brush.maxShapeScatter, Math.sqrt(chance(seed, index, 2)));
        const where = 2 * Math.PI * chance(seed, index, 3);
        set(x + 2 * r * off * Math.cos(where), y + 2 * r * off * Math.sin(where), size, alpha, angle, index);
      }
    };
  }

  private pictures(context: CanvasRenderingContext2D): SetStamp {
    const { brush, seed, color, scale } = this;
    const stamps = brush.shapeTextures.map((path) => stampOf(path, color)).filter((stamp) => stamp !== null);
    if (stamps.length === 0) return this.marks(context);
    const base = context.getTransform();
    const turns = brush.rotateAlongPath || brush.minRotation !== 0 || brush.maxRotation !== 0;
    const setReady = this.isDense ? readyStamps(context, stamps, brush.maxRotation - brush.minRotation >= 360) : null;
    return (x, y, r, alpha, angle, index) => {
      // In turn, from anywhere: as many stamps as there are pictures show each of them.
      const first = Math.floor(chance(seed, Math.floor(index / stamps.length), 4) * stamps.length);
      const stamp = stamps[(first + index) % stamps.length];
      const turn = turns
        ? angle + (between(brush.minRotation, brush.maxRotation, chance(seed, index, 5)) * Math.PI) / 180
        : 0;
      context.globalAlpha = Math.min(1, alpha);
      if (setReady?.(stamp, x, y, r, turn)) return;
      const picture = stamp.at(2 * r * scale);
      if (!turns) {
        context.drawImage(picture, x - r, y - r, 2 * r, 2 * r);
        return;
      }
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
