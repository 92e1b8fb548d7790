/**
 * The puck's rings, in units: its box is a square of 254 about (127, 127). Angles are degrees from the right, clockwise on
 * the screen, in a ring's own frame.
 */
export { puckDiameterFor as puckSizeFor } from '#/state/canvas/chromeGeometry';

export const BOX = 254;
export const CENTER = BOX / 2;
/** The square that carries the puck and takes its drags. */
export const HANDLER = 266;
export const MARGIN = (HANDLER - BOX) / 2;
/** Taps and drags this near the centre are the centre's. */
export const CENTER_RADIUS = 22;

export interface Ring {
  inner: number;
  outer: number;
}
export const VALUE_RING: Ring = { inner: 22, outer: 63 };
export const TOOLS_RING: Ring = { inner: 65, outer: 101 };
export const FAMILY_RING: Ring = { inner: 103, outer: 127 };

export const TOOL_SPAN = 45;
const FIRST_TOOL = 247.5;

export interface Span {
  start: number;
  end: number;
}
export const toolSpan = (index: number): Span => {
  const start = FIRST_TOOL + index * TOOL_SPAN;
  return { start, end: start + TOOL_SPAN };
};
export const middleOf = ({ start, end }: Span) => (start + end) / 2;

export const turn = (degrees: number) => ((degrees % 360) + 360) % 360;
/** -180 to 180. */
export const shortestTurn = (degrees: number) => turn(degrees + 180) - 180;

const radians = (degrees: number) => (degrees * Math.PI) / 180;
export const pointAt = (r: number, angle: number) => ({
  x: CENTER + r * Math.cos(radians(angle)),
  y: CENTER + r * Math.sin(radians(angle)),
});
/** In the upper half of a ring texts run clockwise, in the lower half the other way: so none stands on its head. */
export const isUpper = (angle: number) => turn(angle) > 180 || turn(angle) === 0;

const written = (r: number, angle: number) => {
  const { x, y } = pointAt(r, angle);
  return `${+x.toFixed(3)} ${+y.toFixed(3)}`;
};

/** A piece of a ring. */
export function sector({ inner, outer }: Ring, { start, end }: Span): string {
  // An arc that ends where it began would be nothing.
  const last = Math.min(end, start + 359.99);
  const large = last - start > 180 ? 1 : 0;
  return (
    `M${written(outer, start)}A${outer} ${outer} 0 ${large} 1 ${written(outer, last)}` +
    `L${written(inner, last)}A${inner} ${inner} 0 ${large} 0 ${written(inner, start)}Z`
  );
}

/** The line along which a text runs. */
export const arc = (r: number, start: number, end: number): string =>
  `M${written(r, start)}A${r} ${r} 0 ${Math.abs(end - start) > 180 ? 1 : 0} ${end > start ? 1 : 0} ${written(r, end)}`;

/** A straight line across a ring. */
export const spoke = ({ inner, outer }: Ring, angle: number) => `M${written(inner, angle)}L${written(outer, angle)}`;

export interface Box {
  x: number;
  y: number;
  w: number;
  h: number;
}

const BOX_STEPS = 24;
export function wedgeBBox({ inner, outer }: Ring, { start, end }: Span, pad = 2): Box {
  const points = Array.from({ length: BOX_STEPS + 1 }, (_, step) => start + ((end - start) * step) / BOX_STEPS).flatMap(
    (angle) => [pointAt(inner, angle), pointAt(outer, angle)],
  );
  const xs = points.map(({ x }) => x);
  const ys = points.map(({ y }) => y);
  const x = Math.min(...xs) - pad;
  const y = Math.min(...ys) - pad;
  return { x, y, w: Math.max(...xs) + pad - x, h: Math.max(...ys) + pad - y };
}

/** Where a tap on a ring landed: `x` and `y` in points inside the puck's box, `rotation` the ring's present turn. */
export function ringPoint({ x, y, rotation = 0 }: { x: number; y: number; rotation?: number }, scale: number) {
  const dx = x / scale - CENTER;
  const dy = y / scale - CENTER;
  return { radius: Math.hypot(dx, dy), angle: turn((Math.atan2(dy, dx) * 180) / Math.PI - rotation) };
}

export type ValueZone = 'readouts' | 'draw' | 'tools';
export const valueZoneAt = (angle: number): ValueZone => {
  if (angle < 180) return 'readouts';
  return angle < 270 ? 'draw' : 'tools';
};

export const toolIndexAt = (angle: number) => Math.floor(turn(angle - FIRST_TOOL) / TOOL_SPAN) % 8;

/** A tap in points inside the handler. */
export const isCenterTap = ({ x, y }: { x: number; y: number }, scale: number) =>
  Math.hypot(x / scale - MARGIN - CENTER, y / scale - MARGIN - CENTER) <= CENTER_RADIUS;
