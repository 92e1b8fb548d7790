import { clamp } from '#/native-package/clamp';
import { swing } from '../document/geometry.ts';
import { type Box, POINT_SIZE } from '../model.ts';
import { type Brush, CURVE_SIZE, TOP_SPEED } from './brush.ts';

/** Numbers per node in `Trail.nodes`. */
export const NODE_SIZE = 7;
export const X = 0;
export const Y = 1;
/** Half the ink's width. */
export const R = 2;
/** Factors from pressure, speed and tilt. */
export const ALPHA = 3;
export const SPACING = 4;
/** 0 upright to 1 flat, and where the pen leans to. */
export const TILT = 5;
export const AZIMUTH = 6;

const RAW_SIZE = 6;

function isFlat(curve: number[]): boolean {
  return curve.every((value) => value === 1);
}

function sample(curve: number[], at: number): number {
  const place = Math.min(Math.max(at, 0), 1) * (CURVE_SIZE - 1);
  const low = Math.floor(place);
  const a = curve[low] ?? 1;
  const b = curve[low + 1] ?? a;
  return a + (b - a) * (place - low);
}

/** The product of a brush's three curves for one attribute; curves without effect cost nothing. */
class Response {
  private readonly pressure: number[] | null;
  private readonly speed: number[] | null;
  private readonly tilt: number[] | null;

  constructor(pressure: number[], speed: number[], tilt: number[]) {
    this.pressure = isFlat(pressure) ? null : pressure;
    this.speed = isFlat(speed) ? null : speed;
    this.tilt = isFlat(tilt) ? null : tilt;
  }

  get constant(): boolean {
    return !this.pressure && !this.speed && !this.tilt;
  }

  get top(): number {
    return [this.pressure, this.speed, this.tilt].reduce((most, curve) => most * (curve ? Math.max(...curve) : 1), 1);
  }

  at(pressure: number, speed: number, tilt: number): number {
    let factor = 1;
    if (this.pressure) factor *= sample(this.pressure, pressure);
    if (this.speed) factor *= sample(this.speed, speed);
    if (this.tilt) factor *= sample(this.tilt, tilt);
    return factor;
  }
}

/** A brush's curves, made ready once. */
export interface Dynamics {
  size: Response;
  opacity: Response;
  spacing: Response;
}

const prepared = new WeakMap<Brush, Dynamics>();

export function dynamicsOf(brush: Brush): Dynamics {
  let dynamics = prepared.get(brush);
  if (!dynamics) {
    dynamics = {
      size: new Response(brush.sizePressure, brush.sizeSpeed, brush.sizeTilt),
      opacity: new Response(brush.opacityPressure, brush.opacitySpeed, brush.opacityTilt),
      spacing: new Response(brush.spacingPressure, brush.spacingSpeed, brush.spacingTilt),
    };
    prepared.set(brush, dynamics);
  }
  return dynamics;
}

/**
 * The box of the path from node `from` to node `to`, of `count` in all; `room` = how far the ink around a node reaches, in
 * half widths.
 */
export function boxOf(nodes: Float64Array, from: number, to: number, room: number, count = to + 1): Box {
  const box = { minX: Infinity, minY: Infinity, maxX: -Infinity, maxY: -Infinity };
  const last = to * NODE_SIZE;
  let before = 0;
  for (let at = from * NODE_SIZE; at <= last; at += NODE_SIZE) {
    const x = nodes[at + X];
    const y = nodes[at + Y];
    const after = at < last ? swing(nodes, NODE_SIZE, at, count * NODE_SIZE) : 0;
    const r = nodes[at + R] * room + 1 + Math.max(before, after);
    before = after;
    if (x - r < box.minX) box.minX = x - r;
    if (y - r < box.minY) box.minY = y - r;
    if (x + r > box.maxX) box.maxX = x + r;
    if (y + r > box.maxY) box.maxY = y + r;
  }
  return box;
}

/** More often than this a stroke covers its own place only when a machine drew it: nobody sees how it got full. */
const MOST_PASSES = 24;

/** How often a stroke covers its own place, on average. */
export function passesOf(nodes: Float64Array, count: number): number {
  let covered = 0;
  for (let at = NODE_SIZE; at < count * NODE_SIZE; at += NODE_SIZE) {
    const way = Math.hypot(nodes[at + X] - nodes[at + X - NODE_SIZE], nodes[at + Y] - nodes[at + Y - NODE_SIZE]);
    covered += 2 * nodes[at + R] * way;
  }
  const { minX, minY, maxX, maxY } = boxOf(nodes, 0, count - 1, 1);
  return covered / ((maxX - minX) * (maxY - minY));
}

/** So many times fewer touches will do for a stroke that goes over its own ink again and again; 1 = it doesn't. */
export const crowdingOf = (passes: number) => Math.max(1, passes / MOST_PASSES);

/**
 * Turns the points of the hand into the nodes that ink is drawn through. Points may come in any portions: a node is
 * settled once the points that shape it are there, and is then the same as if the whole stroke had come at once.
 */
export class Trail {
  nodes = new Float64Array(64 * NODE_SIZE);
  /** Nodes that stay as they are. */
  settled = 0;
  /** Points kept so far. */
  count = 0;

  private raw = new Float64Array(64 * RAW_SIZE);
  private smooth = new Float64Array(128);
  private brush!: Brush;
  private dynamics!: Dynamics;
  private halfWidth = 0;
  private step = 0;
  private passes = 0;
  /** How far smoothing may move a point: as part of the steps around it, and in canvas units. */
  private give = 0;
  private mostGive = 0;
  /** Square of the longest step over which a hand trembles; corners between longer ones are meant. */
  private pace = 0;

  start(brush: Brush, width: number, smoothness: number) {
    this.brush = brush;
    this.dynamics = dynamicsOf(brush);
    this.halfWidth = width / 2;
    this.count = 0;
    this.settled = 0;
    // Points closer than this tell nothing about the path, only about the hand's trembling.
    this.step = Math.min(width * 0.06, 0.5);
    const strength = clamp(smoothness, 0, 1);
    this.passes = strength ? 2 + Math.ceil(strength * 8) : 0;
    // Enough for the steps of a mouse's whole pixels; small letters keep their shape.
    this.give = 0.35 + strength;
    this.mostGive = 0.5 + 5 * strength * strength;
    this.pace = (4.8 + 8 * strength * strength) ** 2;
  }

  /** Takes points in the form of `StrokeNode.points`. */
  add(points: Float64Array, count: number) {
    const need = (this.count + count) * RAW_SIZE;
    if (need > this.raw.length) this.raw = enlarged(this.raw, need);
    const { raw, brush } = this;
    for (let from = 0; from < count * POINT_SIZE; from += POINT_SIZE) {
      const x = points[from];
      const y = points[from + 1];
      if (!Number.isFinite(x) || !Number.isFinite(y)) continue;
      const to = this.count * RAW_SIZE;
      const before = to - RAW_SIZE;
      let pressure = points[from + 2];
      let speed = points[from + 3];
      const altitude = points[from + 4];
      const azimuth = points[from + 5];
      pressure = clamp(pressure >= 0 ? pressure : 0.5, brush.forcedMinPressure, brush.forcedMaxPressure);
      const distance = this.count ? Math.hypot(x - raw[before], y - raw[before + 1]) : 0;
      if (this.count && distance < this.step) {
        // A pen lands lightly: pressing on the spot swells the dot, and dots of an "i" are seen.
        if (this.count === 1) raw[2] = Math.max(raw[2], pressure);
        continue;
      }
      // Without a measured speed the points are taken as 8 ms apart.
      speed = clamp(speed >= 0 ? speed : distance / 8, brush.forcedMinSpeed, brush.forcedMaxSpeed) / TOP_SPEED;
      if (this.count) {
        // Some inertia, so that neither a sensor's noise nor a jerk shows as a bump.
        const ease = distance / (distance + 3 + this.halfWidth);
        pressure = raw[before + 2] + (pressure - raw[before + 2]) * ease;
        speed = raw[before + 3] + (speed - raw[before + 3]) * ease * 0.5;
      }
      const tilt = altitude >= 0 ? 90 - (altitude * 180) / Math.PI : 0;
      raw[to] = x;
      raw[to + 1] = y;
      raw[to + 2] = pressure;
      raw[to + 3] = speed;
      raw[to + 4] = clamp(tilt, brush.forcedMinTilt, brush.forcedMaxTilt) / 90;
      raw[to + 5] = Number.isFinite(azimuth) ? azimuth : 0;
      this.count++;
    }
  }

  /**
   * Makes nodes of the points that can no longer change. With `all` the last ones too, as if the stroke ended here;
   * `settled` then stays, and the number of nodes is `count`.
   */
  settle(all = false): number {
    const { count, passes } = this;
    const from = this.settled;
    // A lone point may still be pressed harder.
    const to = all ? count : count < 2 ? 0 : Math.max(from, count - passes);
    if (to === from) return to;
    if (to * NODE_SIZE > this.nodes.length) this.nodes = enlarged(this.nodes, to * NODE_SIZE);

    // Each pass spoils one more place at a cut, hence the margin.
    const first = Math.max(0, from - passes);
    const size = Math.min(count, to + passes) - first;
    if (size * 2 > this.smooth.length) this.smooth = enlarged(this.smooth, size * 2);
    const { raw, smooth, nodes, dynamics, pace } = this;
    for (let i = 0; i < size; i++) {
      smooth[i * 2] = raw[(first + i) * RAW_SIZE];
      smooth[i * 2 + 1] = raw[(first + i) * RAW_SIZE + 1];
    }
    for (let pass = 0; pass < passes; pass++) {
      let px = smooth[0];
      let py = smooth[1];
      for (let i = 2; i < size * 2 - 2; i += 2) {
        const x = smooth[i];
        const y = smooth[i + 1];
        const nx = smooth[i + 2];
        const ny = smooth[i + 3];
        const before = (x - px) * (x - px) + (y - py) * (y - py);
        const after = (nx - x) * (nx - x) + (ny - y) * (ny - y);
        const weight = 0.25 * Math.max(0, 1 - Math.max(before, after) / pace);
        smooth[i] = x + (px + nx - 2 * x) * weight;
        smooth[i + 1] = y + (py + ny - 2 * y) * weight;
        px = x;
        py = y;
      }
    }
    for (let i = from; i < to; i++) {
      const at = i * NODE_SIZE;
      const source = i * RAW_SIZE;
      let x = raw[source];
      let y = raw[source + 1];
      const moveX = smooth[(i - first) * 2] - x;
      const moveY = smooth[(i - first) * 2 + 1] - y;
      const move = Math.sqrt(moveX * moveX + moveY * moveY);
      if (move > 0) {
        // Only inner points move, so both neighbours are there.
        const stepX = raw[source + RAW_SIZE] - raw[source - RAW_SIZE];
        const stepY = raw[source + RAW_SIZE + 1] - raw[source - RAW_SIZE + 1];
        const most = Math.min(this.mostGive, (this.give * (Math.abs(stepX) + Math.abs(stepY))) / 2);
        const part = Math.min(1, most / move);
        x += moveX * part;
        y += moveY * part;
      }
      const pressure = raw[source + 2];
      const speed = raw[source + 3];
      const tilt = raw[source + 4];
      nodes[at + X] = x;
      nodes[at + Y] = y;
      nodes[at + R] = this.halfWidth * dynamics.size.at(pressure, speed, tilt);
      nodes[at + ALPHA] = dynamics.opacity.at(pressure, speed, tilt);
      nodes[at + SPACING] = dynamics.spacing.at(pressure, speed, tilt);
      nodes[at + TILT] = tilt;
      nodes[at + AZIMUTH] = raw[source + 5];
    }
    if (!all) this.settled = to;
    return to;
  }
}

function enlarged(old: Float64Array, need: number): Float64Array<ArrayBuffer> {
  const larger = new Float64Array(Math.max(need, old.length * 2));
  larger.set(old);
  return larger;
}
