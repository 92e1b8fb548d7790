/** Rings and arcs: degrees clockwise from 12 o'clock. */
import type { VynTrackArc } from '#/native-package/views/VynGestureHandler';

export interface Point {
  x: number;
  y: number;
}

const turn = (degrees: number) => ((degrees % 360) + 360) % 360;

export const angleAt = ({ cx, cy }: { cx: number; cy: number }, { x, y }: Point) =>
  turn((Math.atan2(x - cx, cy - y) * 180) / Math.PI);

/** The shortest way from one angle to another, -180 to 180. */
export const shortestTurn = (from: number, to: number) => turn(to - from + 180) - 180;

export function pointAt(cx: number, cy: number, r: number, degrees: number): Point {
  const angle = (degrees * Math.PI) / 180;
  return { x: cx + r * Math.sin(angle), y: cy - r * Math.cos(angle) };
}

export function isOnRing(arc: VynTrackArc, point: Point): boolean {
  const { cx, cy, r, start, end, tol, fudge = 0 } = arc;
  if (Math.abs(Math.hypot(point.x - cx, point.y - cy) - r) > tol) return false;
  const beyond = turn(angleAt(arc, point) - start);
  return beyond <= end - start + fudge || beyond >= 360 - fudge;
}

/** From the line as it is drawn, round its ends too. */
export function distanceTo(arc: VynTrackArc, point: Point): number {
  const { cx, cy, r, start, end } = arc;
  const angle = angleAt(arc, point);
  if (turn(angle - start) <= end - start) return Math.abs(Math.hypot(point.x - cx, point.y - cy) - r);
  const ends = [start, end].map((degrees) => pointAt(cx, cy, r, degrees));
  return Math.min(...ends.map(({ x, y }) => Math.hypot(point.x - x, point.y - y)));
}

/** 0 at the start, 1 at the end; beyond the arc the nearer end. */
export function fractionAt(arc: VynTrackArc, point: Point): number {
  const sweep = Math.min(360, arc.end - arc.start);
  const beyond = turn(angleAt(arc, point) - arc.start);
  if (beyond <= sweep) return beyond / sweep;
  return beyond - sweep < 360 - beyond ? 1 : 0;
}

/** A sector of a ring, or the line along it where both radii are one. */
export function sectorPath(cx: number, cy: number, inner: number, outer: number, start: number, end: number): string {
  const at = (r: number, angle: number) => {
    const { x, y } = pointAt(cx, cy, r, angle);
    return `${x.toFixed(3)} ${y.toFixed(3)}`;
  };
  // An arc from a point to itself would be nothing.
  const middle = (start + end) / 2;
  const arc = (r: number, clockwise: 0 | 1, to: number) =>
    `A${r} ${r} 0 0 ${clockwise} ${at(r, middle)}A${r} ${r} 0 0 ${clockwise} ${at(r, to)}`;
  const there = `M${at(outer, start)}${arc(outer, 1, end)}`;
  return inner === outer ? there : `${there}L${at(inner, end)}${arc(inner, 0, start)}Z`;
}

/** The centre line of the band in which a touch counts as on the ring. */
export function hitLine({ cx, cy, r, start, end, fudge = 0 }: VynTrackArc): string {
  const full = end - start + 2 * fudge >= 360;
  return sectorPath(cx, cy, r, r, full ? 0 : start - fudge, full ? 360 : end + fudge);
}
