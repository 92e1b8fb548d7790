/** Points, outlines and curves. Every curve is cut into chords, so that box, halo, hull and liquid come from one form. */
import type { Deg, Unit } from '../types';

export type XY = readonly [x: Unit, y: Unit];
/** A corner, and the radius that rounds it. */
export type Step = readonly [x: Unit, y: Unit, round?: Unit];

/** Corners as they stand in the declarations: "x,y x,y,round …", or points reckoned elsewhere. */
export type Way = string | readonly Step[];

/**
 * "0,0 10,0,3" becomes [[0, 0], [10, 0, 3]]. A list of points is handed back as it is, not copied.
 */
export const steps = (way: Way): readonly Step[] =>
  typeof way === 'string'
    ? way
        .trim()
        .split(/\s+/)
        .map((corner) => corner.split(',').map(Number) as unknown as Step)
    : way;
/** Several ways as one. */
export const path = (...ways: Way[]): Step[] => ways.flatMap((way) => steps(way));

/** How far a chord may leave its arc. */
const TOLERANCE = 0.03;

/**
 * Since y grows downwards, a positive angle turns clockwise: (0, -145) by 90 degrees comes to
 * (145, 0). An angle of 0 skips the sines and keeps the numbers exact.
 */
export const turn = ([x, y]: XY, angle: Deg): XY => {
  if (angle === 0) return [x, y];
  const [sin, cos] = [Math.sin((angle * Math.PI) / 180), Math.cos((angle * Math.PI) / 180)];
  return [x * cos - y * sin, x * sin + y * cos];
};

/** One after another. */
export const each = <T>(count: number, make: (i: number) => T): T[] => Array.from({ length: count }, (_, i) => make(i));

export const distance = (a: XY, b: XY) => Math.hypot(b[0] - a[0], b[1] - a[1]);
/**
 * The share isn't limited to 0 to 1; beyond that the point lies on the extended line.
 */
export const between = (a: XY, b: XY, share: number): XY => [
  a[0] + (b[0] - a[0]) * share,
  a[1] + (b[1] - a[1]) * share,
];

/** Part of an ellipse; angles run clockwise from the top. */
export function arc(x: Unit, y: Unit, r: Unit, from: Deg, to: Deg, ry: Unit = r): XY[] {
  // Never less than the tolerance, which keeps the argument of `acos` within its range for a
  // radius of 0.
  const widest = Math.max(Math.abs(r), Math.abs(ry), TOLERANCE);
  // A chord over the angle 2h leaves its arc by r(1 - cos h), solved here for 2h in degrees. A
  // radius of 3 allows about 16.2, so a full circle takes 23 chords and 24 points, the last on the
  // first.
  const chord = (Math.acos(1 - TOLERANCE / widest) * 360) / Math.PI;
  const count = Math.max(2, Math.ceil(Math.abs(to - from) / chord));
  return Array.from({ length: count + 1 }, (_, i) => {
    const angle = ((from + ((to - from) * i) / count) * Math.PI) / 180;
    return [x + r * Math.sin(angle), y - ry * Math.cos(angle)];
  });
}

/** A path with its corners rounded. */
export function rounded(way: Way, closed = false): XY[] {
  const corners = steps(way);
  const count = corners.length;
  return corners.flatMap((step, i): XY[] => {
    const round = step[2];
    const corner: XY = [step[0], step[1]];
    // An open path keeps its two ends, which have no second edge to round into.
    if (!round || (!closed && (i === 0 || i === count - 1))) return [corner];
    const [before, after] = [corners[(i - 1 + count) % count], corners[(i + 1) % count]];
    // An edge is shared by two corners: if the neighbour is rounded too, each may use half of it,
    // so the cuts can't overlap.
    const reach = (to: Step) => distance(corner, [to[0], to[1]]) / (to[2] ? 2 : 1);
    const into = Math.atan2(before[1] - corner[1], before[0] - corner[0]);
    const out = Math.atan2(after[1] - corner[1], after[0] - corner[0]);
    const between = Math.abs(Math.atan2(Math.sin(out - into), Math.cos(out - into)));
    // On a straight line or a path that doubles back no arc fits, and the divisions below would
    // run towards zero or infinity.
    if (between < 0.01 || between > Math.PI - 0.01) return [corner];
    // For the corner (10, 0) between (0, 0) and (10, 10) with round 3, the cut is 3: the arc runs
    // from (7, 0) to (10, 3) around (7, 3). If an edge offers less, the radius shrinks with the
    // cut.
    const cut = Math.min(round / Math.tan(between / 2), reach(before), reach(after));
    const radius = cut * Math.tan(between / 2);
    const a: XY = [corner[0] + cut * Math.cos(into), corner[1] + cut * Math.sin(into)];
    const b: XY = [corner[0] + cut * Math.cos(out), corner[1] + cut * Math.sin(out)];
    const far = radius / Math.sin(between / 2);
    const middle = [(a[0] + b[0]) / 2 - corner[0], (a[1] + b[1]) / 2 - corner[1]];
    const length = Math.hypot(middle[0], middle[1]) || 1;
    const centre: XY = [corner[0] + (middle[0] / length) * far, corner[1] + (middle[1] / length) * far];
    const start = Math.atan2(a[1] - centre[1], a[0] - centre[0]);
    const sweep = Math.atan2(b[1] - centre[1], b[0] - centre[0]) - start;
    // Brought into the half turn either way, so the arc takes the short side even where the angles
    // jump from 180 to -180.
    const way = Math.atan2(Math.sin(sweep), Math.cos(sweep));
    const parts = Math.max(1, Math.ceil(Math.abs(way) / (2 * Math.acos(1 - Math.min(1, TOLERANCE / radius)))));
    return Array.from({ length: parts + 1 }, (_, k) => {
      const angle = start + (way * k) / parts;
      return [centre[0] + radius * Math.cos(angle), centre[1] + radius * Math.sin(angle)];
    });
  });
}

/** A soft line through the points; one whose third number is 0 stays a sharp corner. */
export function curved(way: Way, closed = false): XY[] {
  const through = steps(way);
  const count = through.length;
  if (count < 3) return through.map(([x, y]) => [x, y]);
  // A closed line wraps around. An open one repeats its end point, which `handle` recognises by
  // `before === from`.
  const at = (i: number) => through[closed ? (i + count) % count : Math.max(0, Math.min(count - 1, i))];
  const result: XY[] = [[through[0][0], through[0][1]]];
  for (let i = 0; i < (closed ? count : count - 1); i++) {
    const [p0, p1, p2, p3] = [at(i - 1), at(i), at(i + 1), at(i + 2)];
    // Spacing by the square root of the distance keeps unevenly set points from causing loops. The
    // small floor stands in for coinciding points, which would divide by zero.
    const root = (a: Step, b: Step) => Math.sqrt(Math.hypot(b[0] - a[0], b[1] - a[1])) || 1e-3;
    const [d1, d2, d3] = [root(p0, p1), root(p1, p2), root(p2, p3)];
    const straight = (from: Step, to: Step, axis: 0 | 1) => from[axis] + (to[axis] - from[axis]) / 3;
    // Gives a Bézier control point. At equal spacing it comes to from + (to - before) / 6: 0, 6
    // and 12 give 8. Sharp corners and open ends aim straight at the next point instead.
    const handle = (before: Step, from: Step, to: Step, near: number, far: number, axis: 0 | 1) =>
      from[2] === 0 || before === from
        ? straight(from, to, axis)
        : (near * near * to[axis] -
            far * far * before[axis] +
            (2 * near * near + 3 * near * far + far * far) * from[axis]) /
          (3 * near * (near + far));
    const c1 = [handle(p0, p1, p2, d1, d2, 0), handle(p0, p1, p2, d1, d2, 1)];
    // The same formula read backwards from `p2`, which makes the curve pass each point without a
    // kink.
    const c2 = [handle(p3, p2, p1, d3, d2, 0), handle(p3, p2, p1, d3, d2, 1)];
    const bend = Math.max(
      Math.hypot(p1[0] - 2 * c1[0] + c2[0], p1[1] - 2 * c1[1] + c2[1]),
      Math.hypot(c1[0] - 2 * c2[0] + p2[0], c1[1] - 2 * c2[1] + p2[1]),
    );
    // The error of even cuts falls with the square of their number. A bend of 0.6 gives the root
    // of 15, so 4 chords; a straight piece takes 1.
    const parts = Math.max(1, Math.ceil(Math.sqrt((0.75 * bend) / TOLERANCE)));
    for (let k = 1; k <= parts; k++) {
      const [t, s] = [k / parts, 1 - k / parts];
      const mix = (axis: 0 | 1) =>
        s * s * s * p1[axis] + 3 * s * s * t * c1[axis] + 3 * s * t * t * c2[axis] + t * t * t * p2[axis];
      result.push([mix(0), mix(1)]);
    }
  }
  // The last stretch ended on the first point, which a ring must not hold twice.
  if (closed) result.pop();
  return result;
}

/** A bow from end to end that passes through a point on its way. */
export const bow = (from: XY, through: XY, to: XY): XY[] =>
  each(25, (i) => {
    const t = i / 24;
    const mix = (axis: 0 | 1) => {
      // Halfway, the curve is a quarter of each end plus half the pull. From 0 through 8 to 10 the
      // pull is 11, and 5.5 + 2.5 gives 8.
      const pull = 2 * through[axis] - (from[axis] + to[axis]) / 2;
      return (1 - t) * (1 - t) * from[axis] + 2 * t * (1 - t) * pull + t * t * to[axis];
    };
    return [mix(0), mix(1)];
  });

/** The path moved sideways by `by`, to the left of its direction. */
export function beside(way: readonly XY[], by: Unit): XY[] {
  // A point that stands twice has no direction.
  const path = way.filter((point, i) => i === 0 || distance(point, way[i - 1]) > 1e-3);
  return path.map((point, i) => {
    const [before, after] = [path[Math.max(0, i - 1)], path[Math.min(path.length - 1, i + 1)]];
    const first = Math.atan2(point[1] - before[1], point[0] - before[0]);
    const last = Math.atan2(after[1] - point[1], after[0] - point[0]);
    // Each end has one edge only and takes its direction from that.
    const from = i === 0 ? last : first;
    const change = i === path.length - 1 ? 0 : Math.atan2(Math.sin(last - from), Math.cos(last - from));
    // At a bend the point must move further to keep both edges at the distance `by`: 2 becomes
    // 2.83 at a right angle. The floor of 0.3 stops spikes at sharp turns.
    const reach = by / Math.max(0.3, Math.cos(change / 2));
    const angle = from + change / 2;
    return [point[0] + reach * Math.sin(angle), point[1] - reach * Math.cos(angle)];
  });
}

/**
 * The ring closes itself, and its direction doesn't matter, as the sign is dropped.
 */
export function area(ring: readonly XY[]): number {
  let sum = 0;
  for (let i = 0; i < ring.length; i++) {
    const [a, b] = [ring[i], ring[(i + 1) % ring.length]];
    sum += a[0] * b[1] - b[0] * a[1];
  }
  return Math.abs(sum) / 2;
}

/** Where the way from one point to another passes `level`. */
export const crossing = (a: XY, b: XY, level: Unit): XY => [
  a[0] + ((b[0] - a[0]) * (level - a[1])) / (b[1] - a[1]),
  level,
];

/** What of the ring lies at `level` or below (y grows downwards). */
export function below(ring: readonly XY[], level: Unit): XY[] {
  const result: XY[] = [];
  for (let i = 0; i < ring.length; i++) {
    const [a, b] = [ring[i], ring[(i + 1) % ring.length]];
    if (a[1] >= level) result.push(a);
    // Only an edge with ends on different sides is cut, so `crossing` never divides by zero.
    // Separate pools stay one ring, joined along the level.
    if (a[1] >= level !== b[1] >= level) result.push(crossing(a, b, level));
  }
  return result;
}

/** Where the ring meets `level`, from left to right: each pair lies inside. */
export function crossings(ring: readonly XY[], level: Unit): Unit[] {
  const found: Unit[] = [];
  for (let i = 0; i < ring.length; i++) {
    const [a, b] = [ring[i], ring[(i + 1) % ring.length]];
    // A corner at the level counts as below it, so a closed ring changes sides an even number of
    // times and the results pair up.
    if (a[1] >= level !== b[1] >= level) found.push(crossing(a, b, level)[0]);
  }
  return found.sort((a, b) => a - b);
}

/**
 * With crossings at 2 and 8, x = 5 has one to its left and lies inside; 9 has two and lies
 * outside.
 */
export const inside = (ring: readonly XY[], [x, y]: XY) => crossings(ring, y).filter((at) => at < x).length % 2 === 1;

export function hull(points: readonly XY[]): XY[] {
  const sorted = [...points].sort((a, b) => a[0] - b[0] || a[1] - b[1]);
  const chain = (from: XY[]) => {
    const kept: XY[] = [];
    for (const p of from) {
      for (;;) {
        const [a, b] = [kept[kept.length - 2], kept[kept.length - 1]];
        // Drops the last point unless the chain turns the same way at it; repeated points and
        // those on a straight edge go too.
        if (!a || (b[0] - a[0]) * (p[1] - a[1]) - (b[1] - a[1]) * (p[0] - a[0]) > 0) break;
        kept.pop();
      }
      kept.push(p);
    }
    // The last point begins the other chain, so it is left out here.
    return kept.slice(0, -1);
  };
  // `reverse` works in place, on the copy, and only after the first chain has been read.
  return [...chain(sorted), ...chain(sorted.reverse())];
}
