/** How a hand moves a brush: a smooth curve, slower in bends and near the ends, and the band that it leaves. */

type Point = readonly number[];

export interface TimedSample {
  x: number;
  y: number;
  /** Seconds since the first sample. */
  t: number;
}

const clamp01 = (value: number) => Math.min(1, Math.max(0, value));

/** Samples of a curve through all points. */
export function spline(points: readonly Point[], steps = 14): number[][] {
  const all = [points[0], ...points, points[points.length - 1]];
  const samples = [[...points[0]]];
  for (let i = 1; i < all.length - 2; i++) {
    const [p0, p1, p2, p3] = all.slice(i - 1, i + 3);
    for (let k = 1; k <= steps; k++) {
      const t = k / steps;
      const u = 1 - t;
      samples.push(
        [0, 1].map((axis) => {
          const c1 = p1[axis] + (p2[axis] - p0[axis]) / 6;
          const c2 = p2[axis] - (p3[axis] - p1[axis]) / 6;
          return u ** 3 * p1[axis] + 3 * u * u * t * c1 + 3 * u * t * t * c2 + t ** 3 * p2[axis];
        }),
      );
    }
  }
  return samples;
}

/** Speed at each sample as a part of the top speed, with the way to it and the length of its segment. */
export function speedProfile(samples: readonly Point[]) {
  const last = samples.length - 1;
  const seg = [0];
  const heading = [0];
  const arc = [0];
  for (let i = 1; i <= last; i++) {
    const dx = samples[i][0] - samples[i - 1][0];
    const dy = samples[i][1] - samples[i - 1][1];
    seg.push(Math.hypot(dx, dy) || 0.000001);
    heading.push(Math.atan2(dy, dx));
    arc.push(arc[i - 1] + seg[i]);
  }
  const ease = samples.map((_, i) => {
    if (i === 0 || i === last) return 1;
    const turn = heading[i + 1] - heading[i];
    const least = turn - 2 * Math.PI * Math.round(turn / (2 * Math.PI));
    return 1 / (1 + (Math.abs(least) / ((seg[i] + seg[i + 1]) * 0.5)) * 9);
  });
  const speed = samples.map((_, i) => {
    const near = ease.slice(Math.max(0, i - 4), i + 5);
    return Math.max(0.12, near.reduce((sum, value) => sum + value, 0) / near.length);
  });
  return { speed, arc, seg };
}

/** `speed`: the top speed in units per second; it never falls below `floor` of that. */
export function timedSamples(points: readonly Point[], speed: number, steps = 10, floor = 0.3): TimedSample[] {
  const samples = spline(points, steps);
  const profile = speedProfile(samples);
  const length = profile.arc[profile.arc.length - 1] || 1;
  let t = 0;
  return samples.map(([x, y], i) => {
    if (i > 0) {
      const r = profile.arc[i] / length;
      const e = Math.min(1, r / 0.14, (1 - r) / 0.14);
      const ease = e * e * (3 - 2 * e);
      t += profile.seg[i] / (Math.max(floor, profile.speed[i] * (0.35 + 0.65 * ease)) * speed);
    }
    return { x, y, t };
  });
}

/**
 * The band that a round brush paints along a gesture, as closed paths of equal form: the head runs from the first point
 * to the last in equal steps of time. `dur`: the seconds over which they are to be played.
 */
export function bandFrames(
  points: readonly Point[],
  speed: number,
  width: number,
  minDuration = 0.2,
  sampleCount = 24,
  capPoints = 6,
  frameCount = 24,
): { frames: string[]; dur: number } {
  const timed = timedSamples(points, speed, 6);
  const end = timed[timed.length - 1].t;
  const last = sampleCount - 1;
  const body = Array.from({ length: sampleCount }, (_, i) => placeAt(timed, (i / last) * end));
  const heading = (i: number) => {
    const [ax, ay] = body[Math.max(0, i - 1)];
    const [bx, by] = body[Math.min(last, i + 1)];
    const length = Math.hypot(bx - ax, by - ay) || 1;
    return [(bx - ax) / length, (by - ay) / length];
  };
  const headings = body.map((_, i) => heading(i));

  const frames = Array.from({ length: frameCount }, (_, k) => {
    const radius = k === 0 ? 0.05 : width / 2;
    /** On the brush's rim: `angle` 0 to the side, a quarter turn ahead of it. */
    const rim = ([x, y]: Point, [dx, dy]: Point, angle: number) => [
      x + radius * (-dy * Math.cos(angle) + dx * Math.sin(angle)),
      y + radius * (dx * Math.cos(angle) + dy * Math.sin(angle)),
    ];
    const at = Math.min((k / (frameCount - 1)) * last, last - 0.001);
    const j = Math.floor(at);
    const head = [0, 1].map((axis) => body[j][axis] + (body[j + 1][axis] - body[j][axis]) * (at - j));
    const ahead = headings[Math.min(last, Math.round(at))];
    const done = body.slice(0, j + 1);
    // The cap takes the points that the body doesn't need yet, so that every frame has as many.
    const capCount = 2 * sampleCount + 2 * capPoints - 2 * (j + 1) - capPoints;
    const outline = [
      ...done.map((point, i) => rim(point, headings[i], 0)),
      ...Array.from({ length: capCount }, (_, c) => rim(head, ahead, (c / (capCount - 1)) * Math.PI)),
      ...done.map((point, i) => rim(point, headings[i], Math.PI)).reverse(),
      ...Array.from({ length: capPoints }, (_, c) =>
        rim(body[0], headings[0], (-(capPoints - c) / (capPoints + 1)) * Math.PI),
      ),
    ];
    return `M${outline.map(([x, y]) => `${x.toFixed(2)} ${y.toFixed(2)}`).join('L')}Z`;
  });
  return { frames, dur: Math.max(end, minDuration) };
}

function placeAt(timed: readonly TimedSample[], time: number): number[] {
  let j = 0;
  while (j < timed.length - 2 && timed[j + 1].t < time) j++;
  const a = timed[j];
  const b = timed[j + 1] ?? timed[timed.length - 1];
  const part = b.t > a.t ? clamp01((time - a.t) / (b.t - a.t)) : 0;
  return [a.x + (b.x - a.x) * part, a.y + (b.y - a.y) * part];
}
