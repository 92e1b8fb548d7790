/** A stroke of the pen, from down to up. */
import { type Core, POINT_SIZE } from '../model.ts';
import { createPace, START_RATE } from '../render/pace.ts';
import type { WetInk } from '../render/wetInk.ts';
import { cleanShape } from './cleanShape.ts';
import { distance, type Gesture, type Sample } from './pointer.ts';

/** CSS pixels within which a resting pen trembles. */
const TREMBLE = 3;
/** CSS pixels that a stroke must have run before holding it still can mean a shape; and after it, to go on. */
const SHORTEST_SHAPE = 24;
/** A pen that is silent for so long has stopped, ms. */
const STOPPED = 50;

export function pressureOf(raw: number, { enabled, min, max }: Core['tools']['pressure']): number {
  if (!enabled) return 0.5;
  if (!(max > min)) return raw;
  return Math.min(1, Math.max(0, (raw - min) / (max - min)));
}

export function beginStroke(core: Core, ink: WetInk, first: Sample): Gesture {
  const { drawAndHold, tilt } = core.tools;
  // A button on the pen may change the brush in hand before the stroke ends.
  const brush = { ...core.tools.brush };
  // Brushes that scatter take their chances from it, so that every device draws the same.
  const state = { ...brush.state, brushId: brush.id, seed: Math.floor(Math.random() * 2 ** 31) };
  let points: Float64Array = new Float64Array(256 * POINT_SIZE);
  let count = 0;
  let run = 0;
  let anchor = first;
  let holding: ReturnType<typeof setTimeout> | undefined;
  /** A clean shape stands in for what was drawn, which is kept here with what the pen did since. */
  let shaped: { points: Float64Array; count: number; since: Sample[] } | null = null;
  const pace = createPace(() => core.tools.rates.target, START_RATE.target);
  /** Points that are not drawn yet, and what will draw them. */
  let unseen = 0;
  let late: ReturnType<typeof setTimeout> | undefined;
  let isAhead = false;

  /** Without its speed. */
  function pointOf({ x: onX, y: onY, pressure, altitude, azimuth }: Sample) {
    const { x, y } = core.view.toCanvas(onX, onY);
    const lean = tilt ? [altitude, azimuth] : [Number.NaN, Number.NaN];
    return [x, y, pressureOf(pressure, core.tools.pressure), Number.NaN, ...lean];
  }

  function add(samples: readonly Sample[], ahead: readonly Sample[]) {
    if ((count + samples.length) * POINT_SIZE > points.length) {
      const larger = new Float64Array(Math.max(points.length * 2, (count + samples.length) * POINT_SIZE));
      larger.set(points);
      points = larger;
    }
    for (const sample of samples) {
      const point = pointOf(sample);
      points.set(point, count * POINT_SIZE);
      const [x, y] = point;
      if (count > 0) {
        const before = (count - 1) * POINT_SIZE;
        const way = Math.hypot(x - points[before], y - points[before + 1]);
        const pause = sample.time - last.time;
        run += way * core.view.zoom;
        points[count * POINT_SIZE + 3] = pause > 0 ? way / pause : points[before + 3];
      } else points[3] = 0;
      last = sample;
      count++;
    }
    unseen += samples.length;
    const wait = pace.wait();
    if (wait === 0) show(ahead);
    else late ??= setTimeout(show, wait);
  }

  function show(ahead: readonly Sample[] = []) {
    clearTimeout(late);
    late = undefined;
    const expected = ahead.length > 0 ? Float64Array.from(ahead.flatMap(pointOf)) : undefined;
    if (unseen > 0 || isAhead) ink.extend(points.subarray(0, count * POINT_SIZE), unseen, expected);
    unseen = 0;
    isAhead = expected !== undefined;
    // A pen that has stopped is where it was last seen.
    if (isAhead) late = setTimeout(show, STOPPED);
    pace.took();
  }

  function watchHolding(sample: Sample) {
    if (!drawAndHold.enabled) return;
    if (holding !== undefined && distance(sample, anchor) < TREMBLE * core.view.dpr) return;
    anchor = sample;
    clearTimeout(holding);
    holding = setTimeout(() => {
      if (run < SHORTEST_SHAPE) return;
      const clean = cleanShape(points.subarray(0, count * POINT_SIZE));
      if (!clean) return;
      clearTimeout(late);
      late = undefined;
      unseen = 0;
      shaped = { points, count, since: [] };
      points = clean;
      count = clean.length / POINT_SIZE;
      ink.replace(clean);
    }, drawAndHold.delay * 1000);
  }

  let last = first;
  ink.begin(brush.id, state);
  core.strokeBegan(false);
  add([first], []);

  return {
    leavesMarks: true,
    get firm() {
      return run > SHORTEST_SHAPE;
    },
    move(samples, ahead) {
      const latest = samples[samples.length - 1];
      let added = samples;
      if (shaped) {
        shaped.since.push(...samples);
        if (distance(latest, anchor) < SHORTEST_SHAPE * core.view.dpr) return;
        // The stroke was not over: the pen has only paused.
        ({ points, count, since: added } = shaped);
        shaped = null;
        ink.replace(points.subarray(0, count * POINT_SIZE));
      }
      add(added, ahead);
      watchHolding(latest);
    },
    end() {
      clearTimeout(holding);
      if (!shaped) show();
      core.strokeEnded({ brushId: brush.id, state, points: points.slice(0, count * POINT_SIZE) });
      ink.end(true);
    },
    cancel() {
      clearTimeout(holding);
      clearTimeout(late);
      core.strokeEnded(null);
      ink.end(false);
    },
  };
}
