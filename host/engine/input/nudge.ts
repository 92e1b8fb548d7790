/** Nudging: the finger pushes lines along, most in the middle of its circle. */
import type { Item } from '#/native-package/engineTypes';
import type { Vec } from '../document/geometry.ts';
import { type Core, POINT_SIZE, type StrokeNode } from '../model.ts';
import { createPace, START_RATE } from '../render/pace.ts';
import type { Tools } from './gestures.ts';
import { aroundPoint } from './hit.ts';
import type { Gesture, Sample } from './pointer.ts';

/** Points stand no farther apart than this part of the circle, so that straight lines can bend. */
const FINENESS = 1 / 8;
/**
 * Checked before each segment, so the result can still grow past it.
 */
const MOST_POINTS = 20_000;

/** The same path with points close enough to bend. */
function refine(points: Float64Array, step: number): Float64Array {
  // Only the first point is copied here; each segment then adds its parts up to and including its
  // own end.
  const fine: number[] = [...points.subarray(0, POINT_SIZE)];
  for (let from = 0; from + POINT_SIZE < points.length; from += POINT_SIZE) {
    const length = Math.hypot(
      points[from + POINT_SIZE] - points[from],
      points[from + POINT_SIZE + 1] - points[from + 1],
    );
    // A length of 10 with a step of 4 gives 3 parts. Points that coincide still give one, so none
    // is dropped; past the limit, segments are copied undivided.
    const parts = fine.length / POINT_SIZE < MOST_POINTS ? Math.max(1, Math.ceil(length / step)) : 1;
    for (let part = 1; part <= parts; part++) {
      // All values of a point are interpolated, not just its place; NaN stays NaN.
      for (let k = 0; k < POINT_SIZE; k++) {
        fine.push(points[from + k] + ((points[from + POINT_SIZE + k] - points[from + k]) * part) / parts);
      }
    }
  }
  return Float64Array.from(fine);
}

/** Shifts the points within the circle; gives the first one that moved, or −1. */
export function push(points: Float64Array, x: number, y: number, dx: number, dy: number, radius: number): number {
  let first = -1;
  for (let i = 0; i < points.length; i += POINT_SIZE) {
    // Squared distance as a share of the squared radius: 0 in the middle, 1 on the rim.
    const away = ((points[i] - x) ** 2 + (points[i + 1] - y) ** 2) / radius ** 2;
    if (away >= 1) continue;
    // Falls smoothly to 0 at the rim, so no kink appears there. Halfway out `away` is 0.25, and
    // the point follows by 0.5625 of the push.
    const weight = (1 - away) ** 2;
    points[i] += dx * weight;
    points[i + 1] += dy * weight;
    // Counted in points, not in array places.
    if (first < 0) first = i / POINT_SIZE;
  }
  return first;
}

export function beginNudge(core: Core, tools: Tools, begin: Sample): Gesture {
  const { view } = core;
  // In canvas units and fixed for the whole gesture, whereas the drawn circle reads the tool's
  // radius afresh.
  const radius = core.tools.nudgeRadius / view.zoom;
  /** The strokes as they were, to bring them back. */
  const before = new Map<Item, Float64Array>();
  // The middle of the circle on the canvas, from which the next push is measured.
  let last = view.toCanvas(begin.x, begin.y);

  function show() {
    const { x, y } = view.toSurface(last.x, last.y);
    tools.overlay.setSketch((context) => {
      context.beginPath();
      context.arc(x, y, core.tools.nudgeRadius * view.dpr, 0, 2 * Math.PI);
      context.strokeStyle = 'rgb(59 130 246 / 0.8)';
      context.lineWidth = 1.5 * view.dpr;
      context.stroke();
    });
  }

  // Works on a copy, so the array kept in `before` stays untouched. A stroke whose points all lie
  // outside the circle is left alone, and its refined copy is dropped.
  function moved(stroke: StrokeNode, dx: number, dy: number) {
    const isNew = !before.has(stroke.id);
    const points = isNew ? refine(stroke.points, radius * FINENESS) : stroke.points.slice();
    const from = push(points, last.x, last.y, dx, dy, radius);
    if (from < 0) return;
    if (isNew) before.set(stroke.id, stroke.points);
    // Refining changes the number of points, so the first time the whole stroke is handed over;
    // later only the part from the first moved point on.
    const start = isNew ? 0 : from;
    core.reshapeLive(stroke.id, start, points.subarray(start * POINT_SIZE));
  }

  /** Each of them counts, however rarely the lines are drawn. */
  let steps: Vec[] = [];
  let late: ReturnType<typeof setTimeout> | undefined;
  const pace = createPace(() => core.tools.rates.nudge, START_RATE.preview);

  function follow() {
    clearTimeout(late);
    late = undefined;
    pace.took();
    // Taken one by one, since the circle moves on after each step: a single jump to the end would
    // miss lines lying along the way.
    for (const to of steps) {
      for (const leaf of core.content.search(aroundPoint(last.x, last.y, radius))) {
        if (leaf.kind === 'stroke' && core.reachable(leaf)) moved(leaf, to.x - last.x, to.y - last.y);
      }
      // Only after all strokes of this step, which must share the same middle and the same push.
      last = to;
    }
    steps = [];
    show();
  }

  show();
  return {
    leavesMarks: true,
    get firm() {
      return before.size > 0;
    },
    move(samples) {
      for (const { x, y } of samples) steps.push(view.toCanvas(x, y));
      const wait = pace.wait();
      // A timer that is already waiting is kept; restarting it at each move would put the drawing
      // off for as long as the finger moves.
      if (wait === 0) follow();
      else late ??= setTimeout(follow, wait);
    },
    end() {
      // Steps still waiting for the timer are applied first, so that the last bit of the way
      // counts.
      follow();
      tools.overlay.setSketch(null);
      if (before.size > 0) core.reshapeDone();
    },
    cancel() {
      clearTimeout(late);
      tools.overlay.setSketch(null);
      // Waiting steps are dropped, and each touched stroke gets its old points back from the
      // start, which also undoes the refining.
      for (const [id, points] of before) core.reshapeLive(id, 0, points);
      if (before.size > 0) core.reshapeDone();
    },
  };
}
