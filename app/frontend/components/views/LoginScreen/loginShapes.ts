/** The outlines that drift behind the sign-in screen while they turn from a triangle into a circle and back. */
import type { VynAnimConfig, VynBinding } from '#/native-package';
import { loopConfig } from './loops';

type Point = readonly [x: number, y: number];

interface Shape {
  r: number;
  /** None: the theme's text colour. */
  color?: string;
  opacity: number;
  /**
   * Unlike r, the line's width is not scaled with the window.
   */
  width: number;
  /** Milliseconds: of a change of form, of the rest after it, of one way around the loop. */
  flow: number;
  dwell: number;
  drift: number;
  /** In the design space. */
  loop: readonly Point[];
}

const DESIGN = { width: 1280, height: 800 };
/**
 * Numbers of sides. morphCurve speaks of a stage by its place in this list, and the list of frames
 * in buildShapes has the same order.
 */
const STAGES = [3, 4, 5, 6, 60];
/** Up to the circle and back, starting after the triangle. */
const ORDER = [0, 1, 2, 3, 4, 3, 2, 1];
/**
 * With 60 points, the 60-sided stage has one on each of its corners, which makes it a circle to
 * the eye.
 */
const SAMPLES = 60;
const CORNER_RATIO = 5 / 22;
/**
 * Milliseconds by which each shape is behind the one before it, so that they do not change in
 * step.
 */
const LAG = 700;

const SHAPES: readonly Shape[] = [
  {
    r: 44,
    opacity: 0.75,
    width: 2.2,
    flow: 1500,
    dwell: 900,
    drift: 90000,
    loop: [
      [700, 150],
      [900, 420],
      [640, 700],
      [300, 560],
      [480, 120],
    ],
  },
  {
    r: 28,
    color: '#8b5cf6',
    opacity: 0.6,
    width: 1.8,
    flow: 1900,
    dwell: 700,
    drift: 75000,
    loop: [
      [200, 700],
      [1100, 650],
      [1200, 250],
      [500, 90],
    ],
  },
  {
    r: 64,
    color: '#10b981',
    opacity: 0.45,
    width: 2.6,
    flow: 2300,
    dwell: 1100,
    drift: 120000,
    loop: [
      [1050, 600],
      [350, 720],
      [150, 300],
      [800, 60],
    ],
  },
  {
    r: 36,
    color: '#6495ED',
    opacity: 0.7,
    width: 2,
    flow: 1700,
    dwell: 800,
    drift: 65000,
    loop: [
      [1150, 150],
      [1000, 700],
      [600, 450],
      [250, 200],
    ],
  },
  {
    r: 84,
    color: '#C7382B',
    opacity: 0.3,
    width: 3,
    flow: 2700,
    dwell: 1300,
    drift: 140000,
    loop: [
      [400, 400],
      [900, 250],
      [1150, 700],
      [600, 780],
    ],
  },
];

/** A polygon with round corners about (0, 0). All have as many points, so that one can turn into another. */
export function stagePath(sides: number, radius: number): string {
  // From 12 sides on the corners stay sharp. Otherwise a radius of 110 gives corners of 25.
  const corner = sides >= 12 ? 0 : radius * CORNER_RATIO;
  const half = Math.PI / sides;
  const arc = 2 * half * corner;
  // The straight part that is left between two rounds. For a triangle of radius 110 the arc is
  // 52.4 and the edge 190.5 - 86.6 = 103.9.
  const edge = 2 * radius * Math.sin(half) - 2 * corner * Math.tan(half);
  const side = arc + edge;
  const perimeter = sides * side;
  // How far the middle of a corner's round lies from (0, 0): 110 - 25 / cos 60° = 60 for that
  // triangle.
  const centre = radius - corner / Math.cos(half);
  // Corner 0 points up. The remainder lets k + 1 after the last corner mean the first.
  const apex = (k: number) => -Math.PI / 2 + ((k % sides) * 2 * Math.PI) / sides;
  /** On the round of corner k, `turn` away from its middle. */
  const onCorner = (k: number, turn: number) => [
    centre * Math.cos(apex(k)) + corner * Math.cos(apex(k) + turn),
    centre * Math.sin(apex(k)) + corner * Math.sin(apex(k) + turn),
  ];

  const points = Array.from({ length: SAMPLES }, (_, j) => {
    // Points are spread evenly along the outline. A side is counted from the start of its round,
    // so half an arc is added to put point 0 at the very top in every stage; otherwise the form
    // would twist as it changes.
    const u = ((perimeter * j) / SAMPLES + arc / 2 + perimeter) % perimeter;
    const k = Math.floor(u / side);
    const way = u - k * side;
    // The test for an edge also keeps the division by it, two lines below, from meeting zero.
    if (way <= arc || edge <= 0) return onCorner(k, arc > 0 ? (way / arc) * 2 * half - half : 0);
    const [from, to] = [onCorner(k, half), onCorner(k + 1, -half)];
    return from.map((value, axis) => value + ((to[axis] - value) * (way - arc)) / edge);
  });

  const at = (i: number) => points[(i + SAMPLES) % SAMPLES];
  const write = (...values: number[]) => values.map((value) => value.toFixed(2)).join(' ');
  // A smooth curve through all points (Catmull-Rom) written as Bézier pieces: the direction at a
  // point is that from its neighbour before to the one after, and a sixth of that way gives the
  // control point.
  const curves = points.map((from, i) => {
    const [before, to, after] = [at(i - 1), at(i + 1), at(i + 2)];
    const c1 = from.map((value, axis) => value + (to[axis] - before[axis]) / 6);
    const c2 = to.map((value, axis) => value - (after[axis] - from[axis]) / 6);
    return `C${write(...c1, ...c2, ...to)}`;
  });
  return `M${write(...points[0])}${curves.join('')}Z`;
}

export const easeInOutCubic = (x: number) => (x < 0.5 ? 4 * x ** 3 : 1 - (2 - 2 * x) ** 3 / 2);

/** Which stage a shape is at over one cycle, `offset` milliseconds behind. */
export function morphCurve({ flow, dwell }: Pick<Shape, 'flow' | 'dwell'>, offset: number, length = 1200) {
  // A change of form and a rest for each entry of ORDER; the last one leads back to the triangle.
  const segments = ORDER.flatMap((from, i) => {
    const to = ORDER[(i + 1) % ORDER.length];
    const isEnd = to === 0 || to === STAGES.length - 1;
    return [
      { from, to, ms: flow },
      { from: to, to, ms: isEnd ? 1.5 * dwell : dwell },
    ];
  });
  const cycleMs = segments.reduce((sum, { ms }) => sum + ms, 0);
  const stageAt = (time: number) => {
    // An offset makes early times negative, and they have to count from the end of the cycle.
    // Shape 1 has a cycle of 21500, so -700 becomes 20800, within its last rest.
    let left = ((time % cycleMs) + cycleMs) % cycleMs;
    for (const { from, to, ms } of segments) {
      if (left <= ms) return ms > 0 ? from + (to - from) * easeInOutCubic(left / ms) : to;
      left -= ms;
    }
    // Reached only if rounding leaves a sliver of time after the last segment.
    return ORDER[0];
  };
  // Both ends of the cycle are sampled, so the last value meets the first and the loop does not
  // jump. The length must be at least 2.
  return {
    curve: Array.from({ length }, (_, j) => stageAt((j / (length - 1)) * cycleMs - offset)),
    cycleMs,
  };
}

/** A closed way through the points. */
export function driftTrack(points: readonly Point[], perSegment = 16) {
  const count = points.length;
  const at = (i: number) => points[(i + count) % count];
  // One sample more than the stretches need: it falls on segment 0 again and closes the way.
  const samples = Array.from({ length: perSegment * count + 1 }, (_, s) => {
    const segment = Math.floor(s / perSegment) % count;
    const u = (s % perSegment) / perSegment;
    const [p0, p1, p2, p3] = [at(segment - 1), at(segment), at(segment + 1), at(segment + 2)];
    // Catmull-Rom again: u = 0 gives p1 and u = 1 would give p2, so the way passes through the
    // points themselves.
    return [0, 1].map(
      (axis) =>
        0.5 *
        (2 * p1[axis] +
          (p2[axis] - p0[axis]) * u +
          (2 * p0[axis] - 5 * p1[axis] + 4 * p2[axis] - p3[axis]) * u ** 2 +
          (-p0[axis] + 3 * p1[axis] - 3 * p2[axis] + p3[axis]) * u ** 3),
    );
  });
  return { x: samples.map(([x]) => x), y: samples.map(([, y]) => y) };
}

/**
 * One outline with all that moves it. The morph slot drives its form and the drift slot its place,
 * in two loops of different length.
 */
export interface DriftingShape {
  id: string;
  /** Side of its box. */
  S: number;
  /** As it stands at first. */
  d: string;
  width: number;
  color?: string;
  opacity: number;
  binds: readonly VynBinding[];
  morphSlot: string;
  driftSlot: string;
  morphLoop: VynAnimConfig;
  driftLoop: VynAnimConfig;
}

/** For a square layer of side D, which the design space covers. */
export function buildShapes(D: number): DriftingShape[] {
  // The larger ratio, so that the design space covers the square and sticks out evenly on two
  // sides: D = 1280 gives 1.6 and an ox of -384.
  const k = Math.max(D / DESIGN.width, D / DESIGN.height);
  const [ox, oy] = [(D - DESIGN.width * k) / 2, (D - DESIGN.height * k) / 2];
  return SHAPES.map(({ r, width, color, opacity, flow, dwell, drift, loop }, i) => {
    const radius = r * k;
    // Room for the line and 4 more on either side: 2 × (70.4 + 2.2 + 4) = 153.2 becomes 154 for
    // the first shape at D = 1280.
    const S = Math.ceil(2 * (radius + width + 4));
    const stages = STAGES.map((sides) => stagePath(sides, radius));
    const track = driftTrack(loop);
    const { curve, cycleMs } = morphCurve({ flow, dwell }, LAG * i);
    const [id, morphSlot, driftSlot] = [`mp${i}`, `login:morph${i}`, `login:drift${i}`];
    // The track gives the middle of a shape, so half a box is taken off both translations. The id
    // has to be the same here and in the bind for "d".
    return {
      id,
      S,
      d: stages[0],
      width,
      color,
      opacity,
      morphSlot,
      driftSlot,
      binds: [
        { value: morphSlot, target: id, prop: 'd', dFrames: stages, curve },
        { value: driftSlot, target: 'self', prop: 'translateX', frames: track.x.map((x) => ox + x * k - S / 2) },
        { value: driftSlot, target: 'self', prop: 'translateY', frames: track.y.map((y) => oy + y * k - S / 2) },
      ],
      morphLoop: loopConfig(cycleMs),
      driftLoop: loopConfig(drift),
    };
  });
}
