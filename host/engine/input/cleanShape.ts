/** The clean shape that a roughly drawn stroke means: a line, an ellipse, or a figure with straight sides. */
import type { Vec } from '../document/geometry.ts';
import { POINT_SIZE } from '../model.ts';

/** How far points may lie beside a shape, as part of the stroke's extent. */
const TOLERANCE = 0.06;
/** A stroke whose ends are nearer than this part of its length means a closed shape. */
const CLOSED = 0.18;
const RIGHT = Math.PI / 2;

const distance = (a: Vec, b: Vec) => Math.hypot(a.x - b.x, a.y - b.y);

function besideLine(point: Vec, a: Vec, b: Vec): number {
  const length = distance(a, b);
  if (length === 0) return distance(point, a);
  return Math.abs((b.x - a.x) * (a.y - point.y) - (a.x - point.x) * (b.y - a.y)) / length;
}

/** The corners that matter: all others lie near the lines between them. */
function corners(points: readonly Vec[], tolerance: number): Vec[] {
  const first = points[0];
  const last = points[points.length - 1];
  let farthest = 0;
  let most = 0;
  for (let i = 1; i < points.length - 1; i++) {
    const beside = besideLine(points[i], first, last);
    if (beside > most) [farthest, most] = [i, beside];
  }
  if (most <= tolerance) return [first, last];
  return [
    ...corners(points.slice(0, farthest + 1), tolerance).slice(0, -1),
    ...corners(points.slice(farthest), tolerance),
  ];
}

function ellipseAround(points: readonly Vec[], extent: number): Vec[] | null {
  const xs = points.map((point) => point.x);
  const ys = points.map((point) => point.y);
  const center = { x: (Math.min(...xs) + Math.max(...xs)) / 2, y: (Math.min(...ys) + Math.max(...ys)) / 2 };
  let rx = (Math.max(...xs) - Math.min(...xs)) / 2;
  let ry = (Math.max(...ys) - Math.min(...ys)) / 2;
  if (Math.min(rx, ry) < extent * 0.05) return null;
  // Nearly round means round.
  if (Math.abs(rx - ry) < 0.12 * Math.max(rx, ry)) rx = ry = (rx + ry) / 2;
  const off = points.map((point) => Math.abs(Math.hypot((point.x - center.x) / rx, (point.y - center.y) / ry) - 1));
  if (off.reduce((sum, each) => sum + each, 0) / off.length > 0.1) return null;
  const start = Math.atan2((points[0].y - center.y) / ry, (points[0].x - center.x) / rx);
  return Array.from({ length: 73 }, (_, i) => ({
    x: center.x + rx * Math.cos(start + (i * Math.PI) / 36),
    y: center.y + ry * Math.sin(start + (i * Math.PI) / 36),
  }));
}

/** Four corners that are nearly right make a rectangle, straight when it nearly stands straight. */
function rectangleOf(figure: readonly Vec[]): Vec[] | null {
  const [a, b, c, d] = figure;
  const turn = Math.atan2(b.y - a.y, b.x - a.x);
  for (let i = 0; i < 4; i++) {
    const [one, mid, two] = [figure[i], figure[(i + 1) % 4], figure[(i + 2) % 4]];
    const angle = Math.atan2(one.y - mid.y, one.x - mid.x) - Math.atan2(two.y - mid.y, two.x - mid.x);
    if (Math.abs(Math.cos(angle)) > 0.3) return null;
  }
  const straight = Math.round(turn / RIGHT) * RIGHT;
  const rotation = Math.abs(turn - straight) < 0.15 ? straight : turn;
  const center = { x: (a.x + b.x + c.x + d.x) / 4, y: (a.y + b.y + c.y + d.y) / 4 };
  const along = { x: Math.cos(rotation), y: Math.sin(rotation) };
  const side = Math.sign((c.x - b.x) * -along.y + (c.y - b.y) * along.x) || 1;
  const half = (distance(a, b) + distance(c, d)) / 4;
  const high = (side * (distance(b, c) + distance(d, a))) / 4;
  return [
    [-half, -high],
    [half, -high],
    [half, high],
    [-half, high],
  ].map(([x, y]) => ({
    x: center.x + x * along.x - y * along.y,
    y: center.y + x * along.y + y * along.x,
  }));
}

/** Points along straight sides, close enough that smoothing leaves the corners alone. */
function outline(figure: readonly Vec[]): Vec[] {
  const points = [figure[0]];
  for (let i = 1; i < figure.length; i++) {
    const [a, b] = [figure[i - 1], figure[i]];
    const steps = Math.max(1, Math.min(64, Math.ceil(distance(a, b) / 12)));
    for (let step = 1; step <= steps; step++) {
      points.push({ x: a.x + ((b.x - a.x) * step) / steps, y: a.y + ((b.y - a.y) * step) / steps });
    }
  }
  return points;
}

function cleanOutline(points: readonly Vec[]): Vec[] | null {
  const first = points[0];
  const last = points[points.length - 1];
  let run = 0;
  let extent = 0;
  for (let i = 1; i < points.length; i++) {
    run += distance(points[i - 1], points[i]);
    extent = Math.max(extent, distance(first, points[i]));
  }
  if (extent === 0) return null;
  const tolerance = extent * TOLERANCE;
  if (distance(first, last) > run * CLOSED) {
    const bends = corners(points, tolerance);
    // More bends than a zigzag has are handwriting.
    return bends.length <= 5 ? outline(bends) : null;
  }
  // A closed stroke has no line from end to end to measure by: it is halved at its farthest point.
  const half = points.reduce((far, point, i) => (distance(first, point) > distance(first, points[far]) ? i : far), 0);
  const figure = [
    ...corners(points.slice(0, half + 1), tolerance * 1.5).slice(0, -1),
    ...corners(points.slice(half), tolerance * 1.5).slice(0, -1),
  ];
  const round = ellipseAround(points, extent);
  if (figure.length === 4) {
    const rectangle = rectangleOf(figure);
    if (rectangle) return outline([...rectangle, rectangle[0]]);
  }
  if (round) return round;
  return figure.length >= 3 && figure.length <= 6 ? outline([...figure, figure[0]]) : null;
}

/** Takes and gives points as strokes hold them; null = this is no shape. Pressure becomes even. */
export function cleanShape(points: Float64Array): Float64Array | null {
  const path: Vec[] = [];
  let pressure = 0;
  for (let i = 0; i < points.length; i += POINT_SIZE) {
    path.push({ x: points[i], y: points[i + 1] });
    pressure += points[i + 2];
  }
  const clean = path.length > 2 ? cleanOutline(path) : null;
  if (!clean) return null;
  const result = new Float64Array(clean.length * POINT_SIZE).fill(Number.NaN);
  clean.forEach(({ x, y }, i) => {
    result.set([x, y, pressure / path.length, 0], i * POINT_SIZE);
  });
  return result;
}
