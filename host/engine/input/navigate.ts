/** Moving, zooming and turning the view with fingers, wheel and trackpad. */
import type { Core, ViewControl } from '../model.ts';
import { limitZoom } from '../view/zoom.ts';
import { distance, type Gesture, type Sample } from './pointer.ts';

/**
 * A bare pair of coordinates; whether it lies on the canvas or on the surface depends on the
 * caller.
 */
interface Point {
  x: number;
  y: number;
}

/** Zoom and turn about a canvas point, which then lies on a surface point. */
function place(view: ViewControl, pivot: Point, on: Point, zoom: number, rotation: number) {
  // The pan is solved so that the pivot, once scaled and turned, lands on `on`. Unturned, with
  // zoom 1.5 and dpr 2, the scale is 3: pivot (10, 0) on (100, 50) gives a pan of (70, 50).
  const scale = zoom * view.dpr;
  const cos = Math.cos(rotation) * scale;
  const sin = Math.sin(rotation) * scale;
  view.set(on.x - pivot.x * cos + pivot.y * sin, on.y - pivot.x * sin - pivot.y * cos, zoom, rotation);
}

const LEVELS = [0.25, 0.5, 1, 2, 4, 8];
const ZOOM_REACH = 0.05;
const EIGHTH = Math.PI / 4;
const TURN_REACH = (5 * Math.PI) / 180;

/**
 * The reach is relative to the level: 0.96 becomes 1 and 7.7 becomes 8, while 1.06 stays as it is.
 */
const snapZoom = (zoom: number) => LEVELS.find((level) => Math.abs(zoom / level - 1) < ZOOM_REACH) ?? zoom;

export function snapTurn(rotation: number): number {
  // Counts in eighths of a full turn: 47° gives 45°, but 51° is 6° away and stays. Whole turns are
  // kept, so 362° gives 360° and not 0°.
  const nearest = Math.round(rotation / EIGHTH) * EIGHTH;
  return Math.abs(rotation - nearest) < TURN_REACH ? nearest : rotation;
}

export function beginPan(core: Core, first: Sample): Gesture {
  const { view } = core;
  // Each move sets the pan anew from this start, so the newest sample is enough and no rounding
  // adds up.
  const start = { x: view.panX, y: view.panY };
  view.beginGesture();
  const end = () => view.endGesture();
  return {
    move(samples) {
      if (core.tools.lockPan) return;
      const last = samples[samples.length - 1];
      view.set(start.x + last.x - first.x, start.y + last.y - first.y, view.zoom, view.rotation);
    },
    end,
    cancel: end,
  };
}

/** Two fingers: the canvas point between them stays between them. */
export function beginPinch(core: Core, a: Sample, b: Sample) {
  const { view, tools } = core;
  const between = (one: Point, other: Point) => ({ x: (one.x + other.x) / 2, y: (one.y + other.y) / 2 });
  const angle = (one: Point, other: Point) => Math.atan2(other.y - one.y, other.x - one.x);
  const middle = between(a, b);
  // Taken once, before the view changes; `place` needs this same canvas point at each move.
  const pivot = view.toCanvas(middle.x, middle.y);
  // At least 1, because two fingers on the same spot would otherwise make the zoom divide by zero.
  const spread = Math.max(1, distance(a, b));
  const { zoom, rotation } = view;
  let heading = angle(a, b);
  let turned = 0;
  view.beginGesture();
  return {
    move(one: Sample, other: Sample) {
      // `atan2` jumps at the half circle: from 170° to −170° the plain difference is −340°, which
      // the next step turns into +20°.
      const now = angle(one, other);
      // The short way round, so that a turn past the half circle goes on.
      turned += Math.atan2(Math.sin(now - heading), Math.cos(now - heading));
      heading = now;
      const wanted = limitZoom((zoom * distance(one, other)) / spread);
      const nextZoom = tools.lockZoom ? zoom : tools.zoomSnap ? snapZoom(wanted) : wanted;
      // Snapping works on the full turn since the start, never on a snapped result, so the fingers
      // can pull the view out of a snap.
      const wantedTurn = rotation + turned;
      const nextTurn = tools.lockRotation ? rotation : tools.rotationSnap ? snapTurn(wantedTurn) : wantedTurn;
      place(view, pivot, tools.lockPan ? middle : between(one, other), nextZoom, nextTurn);
    },
    end: () => view.endGesture(),
  };
}

/** A pause this long ends a turn of the wheel. */
const WHEEL_REST = 160;

export function createWheel(core: Core) {
  const { view, tools } = core;
  // Also the mark of an open gesture: it is set from the first wheel event until `stop`.
  let resting: ReturnType<typeof setTimeout> | undefined;

  function stop() {
    clearTimeout(resting);
    if (resting !== undefined) view.endGesture();
    resting = undefined;
  }

  return {
    get active() {
      return resting !== undefined;
    },
    /** `on` = the mouse, in surface pixels. A trackpad's pinch comes as a wheel with the control key. */
    turn(event: WheelEvent, on: Point) {
      if (resting === undefined) view.beginGesture();
      clearTimeout(resting);
      resting = setTimeout(stop, WHEEL_REST);
      const step = event.deltaMode === WheelEvent.DOM_DELTA_LINE ? 16 : 1;
      if (event.ctrlKey || event.metaKey) {
        if (tools.lockZoom) return;
        // One event changes the zoom by at most a factor of exp(0.25), about 1.28. A negative
        // delta zooms in.
        const delta = Math.max(-25, Math.min(25, event.deltaY * step));
        place(view, view.toCanvas(on.x, on.y), on, limitZoom(view.zoom * Math.exp(-delta / 100)), view.rotation);
      } else if (!tools.lockPan) {
        // Shift makes an upright wheel move sideways, unless the event already brings a sideways
        // delta.
        const across = event.shiftKey && event.deltaX === 0;
        const [dx, dy] = across ? [event.deltaY, 0] : [event.deltaX, event.deltaY];
        view.set(view.panX - dx * step * view.dpr, view.panY - dy * step * view.dpr, view.zoom, view.rotation);
      }
    },
    stop,
  };
}
