/*
 * Turns presses on one element into gesture events, slot values and motion of the element itself.
 * A press passes from #press, which may hand it to a neighbouring arc, to #take, which follows the
 * touch and feeds a Hold: #holdTrack for a track, #holdFreely for taps, pans, dials and drags.
 * Both report through #emit to the callback last given to update. While #touch is set, a new rest
 * turn or place waits in #late until #rest runs it. Motions of turn and place share #stopMotion,
 * so starting one ends the one before.
 */
import {
  type VynGestureEvent,
  type VynGestureHandlerProps,
  VynGestureType,
  type VynTrackArc,
} from '#/native-package/views/VynGestureHandler';
import { valueSlots } from '../slots';
import { easings, run, slideSlot } from './clock';
import { watchForCanvas } from './overCanvas';
import { overrideMotion, overrideStyle } from './overrides';
import { angleAt, distanceTo, fractionAt, isOnRing, type Point, shortestTurn } from './ring';
import { followTouch, frameOf, SLOP, type Touch, takePress } from './touch';

/** The attributes of the view, its records unpacked. */
export type GestureAttributes = Pick<
  VynGestureHandlerProps,
  | 'enabled'
  | 'track'
  | 'trackInset'
  | 'trackGain'
  | 'trackMin'
  | 'trackMax'
  | 'value'
  | 'valueOut'
  | 'revealOut'
  | 'rotary'
  | 'rotationDeg'
  | 'rotaryIdleResetMs'
  | 'draggable'
  | 'snapX'
  | 'snapY'
  | 'dragHitRadius'
> & { trackArc?: VynTrackArc; snapCorners?: readonly Point[] };

/**
 * A snap of 0 counts as a place too, hence the comparison with undefined.
 */
export const isPlaced = ({ draggable, snapX, snapY }: Pick<GestureAttributes, 'draggable' | 'snapX' | 'snapY'>) =>
  draggable || snapX !== undefined || snapY !== undefined;

/** What lies around a track that is followed sideways still scrolls. */
export const isSideways = ({ track }: Pick<GestureAttributes, 'track'>) => track === 'linearX' || track === 'panX';

/** By their probes. */
const handlers = new WeakMap<Element, Gestures>();

const REVEAL_MS = 120;
const GLIDE_MS = 240;
const TURN_BACK_MS = 300;

/** What a held touch does. Points are in the handler's frame as it stood at touch down. */
interface Hold {
  move(point: Point): void;
  /** `point` null: the touch was taken away. */
  end(point: Point | null): void;
}

/** Runs one gesture handler: its track, its dial or its drag, and the events about them. */
export class Gestures {
  #element: HTMLElement;
  #probe: SVGSVGElement;
  #attributes: GestureAttributes = {};
  #send: (event: VynGestureEvent) => void = () => {};
  #mounted = false;
  /**
   * Set from #take until the touch ends or is dropped. As long as it stands, further presses are
   * ignored and update leaves valueOut alone.
   */
  #touch: Touch | null = null;
  /** Present turn of a dial and present place of a placed handler. */
  #turn = 0;
  #place: Point = { x: 0, y: 0 };
  /**
   * Stops a running turn or glide, or the frame that #settleSoon waits for. Whoever starts a
   * motion calls it first, otherwise two would write the same turn or place in turns.
   */
  #stopMotion = () => {};
  #idle: ReturnType<typeof setTimeout> | undefined;
  /** The last `value` that went into `valueOut`. */
  #given: number | undefined;
  /** A new rest turn or place that came while the handler was held. */
  #late: (() => void) | null = null;

  constructor(element: HTMLElement, probe: SVGSVGElement) {
    this.#element = element;
    this.#probe = probe;
    // Lets another handler's #nearestTo find this one from the elements under a press.
    handlers.set(probe, this);
    element.addEventListener('pointerdown', this.#press);
  }

  update(attributes: GestureAttributes, send: (event: VynGestureEvent) => void) {
    const old = this.#attributes;
    const first = !this.#mounted;
    this.#mounted = true;
    this.#attributes = attributes;
    this.#send = send;

    const { value, valueOut, rotary, rotationDeg = 0, snapX = 0, snapY = 0 } = attributes;
    // Only a changed `value` or another slot name is written, so rendering again with the same
    // value keeps what a touch left: with value 0.2 and a drag to 0.7, the slot stays at 0.7. A
    // value that changes during a touch isn't noted in #given, so the next update after the touch
    // still writes it.
    if (!this.#touch && valueOut && value !== undefined && (value !== this.#given || valueOut !== old.valueOut)) {
      this.#given = value;
      valueSlots.set(valueOut, value);
    }
    if (rotary) {
      if (first) this.#showTurn(rotationDeg);
      // It turns about its present middle, whatever the window's size was before.
      else if (attributes.trackArc !== old.trackArc) this.#showTurn(this.#turn);
      // A missing rotationDeg counts as 0, so going from undefined to 0 turns nothing.
      if (!first && rotationDeg !== (old.rotationDeg ?? 0)) this.#afterTouch(() => this.#turnBack());
    }
    if (isPlaced(attributes)) {
      // A handler that has just become placed jumps to its place; later changes glide there.
      if (first || !isPlaced(old)) this.#showPlace({ x: snapX, y: snapY });
      else if (snapX !== (old.snapX ?? 0) || snapY !== (old.snapY ?? 0)) {
        this.#afterTouch(() => this.#glideTo({ x: snapX, y: snapY }));
      }
    }
  }

  #afterTouch(act: () => void) {
    // Just the latest change is kept. Turning back reads the rest turn when it runs, so nothing is
    // lost by that.
    if (this.#touch) this.#late = act;
    else act();
  }

  dispose() {
    this.#element.removeEventListener('pointerdown', this.#press);
    this.#touch?.drop();
    // The hold isn't ended here, so the reveal slot is brought back directly. The slide runs by
    // the clock and outlasts the view.
    if (this.#touch && this.#attributes.revealOut) slideSlot(this.#attributes.revealOut, 0, REVEAL_MS);
    this.#stopMotion();
    clearTimeout(this.#idle);
  }

  get isArc() {
    return this.#attributes.track === 'angular';
  }

  #press = (press: PointerEvent) => {
    const held = this.#attributes;
    // An `enabled` left out counts as true.
    if (held.enabled === false || this.#touch) return;
    if (held.trackArc && !isOnRing(held.trackArc, this.#frame()(press))) return;
    this.#nearestTo(press).#take(press);
  };

  /** Neighbouring arcs share the room around their ends: a touch belongs to the one that is drawn nearest. */
  #nearestTo(press: PointerEvent): Gestures {
    if (!this.isArc) return this;
    let nearest: Gestures = this;
    // The elements come topmost first. What is hit is a child of a probe, so its parent is looked
    // up. On equal distance the handler found earlier stays.
    for (const { parentElement } of document.elementsFromPoint(press.clientX, press.clientY)) {
      const other = parentElement && handlers.get(parentElement);
      // Whatever else lies between covers the rings beneath it.
      if (!other?.isArc) break;
      if (other.#distanceTo(press) < nearest.#distanceTo(press)) nearest = other;
    }
    return nearest;
  }

  #distanceTo(press: PointerEvent): number {
    const { trackArc } = this.#attributes;
    return trackArc ? distanceTo(trackArc, this.#frame()(press)) : 0;
  }

  #take(press: PointerEvent) {
    // The press may have been handed over by a neighbour, whose own #touch was the one checked in
    // #press.
    if (this.#touch || !takePress(press)) return;
    clearTimeout(this.#idle);
    // The attributes of touch down serve for the whole touch: rendering anew in the middle changes
    // neither its track nor its limits.
    const held = this.#attributes;
    const toFrame = this.#frame();
    const start = toFrame(press);
    // However late it is called, the hold starts from the point of touch down.
    const begin = () => (held.track ? this.#holdTrack(held, start) : this.#holdFreely(held, start));
    let hold: Hold | null = null;
    let moved = false;
    const forCanvas = watchForCanvas(this.#element, held, press);
    const touch = followTouch(this.#element, press, {
      move: (event) => {
        const x = Math.abs(event.clientX - press.clientX);
        const y = Math.abs(event.clientY - press.clientY);
        // The direction is decided once, at the first move beyond SLOP; an exact diagonal counts
        // as vertical. Without a hold nothing has been sent yet, so giving way to scrolling leaves
        // no event behind.
        if (!moved && Math.hypot(x, y) > SLOP) {
          // A finger that moves up or down scrolls.
          if (!hold && y >= x) {
            touch.drop();
            this.#touch = null;
            return;
          }
          moved = true;
          touch.claim();
          hold ??= begin();
        }
        const drawOn = forCanvas(event);
        if (drawOn) {
          touch.drop();
          this.#touch = null;
          // Ending at the start point gives a track back the value it had at touch down before
          // drawing takes over.
          hold?.end(start);
          drawOn();
        } else if (hold && (moved || held.track)) hold.move(toFrame(event));
      },
      end: (event) => {
        // Cleared before the hold ends, so that an update answering the last event acts at once
        // instead of waiting in #late.
        this.#touch = null;
        // A finger that taps a sideways track without passing SLOP has no hold yet. It begins
        // here, so the tap still sets the value and sends TrackBegin and TrackEnd. A touch taken
        // away before that sends nothing.
        if (event) hold ??= begin();
        hold?.end(event && toFrame(event));
        this.#rest();
      },
    });
    this.#touch = touch;
    // A finger on a sideways track may still turn out to be scrolling, so its hold waits for the
    // direction. A mouse begins at once.
    if (!isSideways(held) || press.pointerType === 'mouse') hold = begin();
  }

  /** Into the handler's frame as it stands now, not turned with a dial. */
  #frame(): (event: PointerEvent) => Point {
    // Worked out once per touch, so a dial that turns under the finger doesn't shift the points
    // measured on it. Adding the present turn undoes the element's own: at 90°, a point 10 to the
    // right of the middle inside the element lies 10 below it in the frame.
    const toProbe = frameOf(this.#probe);
    const { clientLeft, clientTop } = this.#element;
    const { rotary, trackArc } = this.#attributes;
    const { cx, cy } = trackArc ?? { cx: this.#element.offsetWidth / 2, cy: this.#element.offsetHeight / 2 };
    const angle = rotary ? (this.#turn * Math.PI) / 180 : 0;
    const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
    return (event) => {
      const inside = toProbe(event);
      const x = inside.x + clientLeft - cx;
      const y = inside.y + clientTop - cy;
      return { x: cx + x * cos - y * sin, y: cy + x * sin + y * cos };
    };
  }

  #emit(type: VynGestureType, fields: Partial<VynGestureEvent>) {
    const still = { x: 0, y: 0, dx: 0, dy: 0, scale: 1, vx: 0, vy: 0, pointers: 1, value: 0 };
    this.#send({ ...still, rotation: this.#turn, ...fields, type });
  }

  #holdTrack(held: GestureAttributes, start: Point): Hold {
    const { track, trackArc, trackInset = 0, trackGain = 1, trackMin = -Infinity, trackMax = Infinity } = held;
    const width = this.#element.offsetWidth - 2 * trackInset;
    const valueAt = (point: Point): number => {
      // At 220 wide with an inset of 10, a touch at x 60 gives (60 - 10) / 200 = 0.25. The divisor
      // is at least 1, for elements no wider than their insets.
      if (track === 'linearX') return Math.min(1, Math.max(0, (point.x - trackInset) / Math.max(width, 1)));
      if (track === 'angular') return trackArc ? fractionAt(trackArc, point) : 0;
      // Pans count from touch down, not from the edge: 50 pixels with a gain of 0.01 give 0.5,
      // then the limits apply.
      const way = track === 'panY' ? point.y - start.y : point.x - start.x;
      return Math.min(trackMax, Math.max(trackMin, way * trackGain));
    };
    let last = start;
    let value = valueAt(start);
    const report = (type: VynGestureType, point: Point) => {
      last = point;
      value = valueAt(point);
      // Written before the event goes out, so its receiver already finds the new value in the
      // slot.
      if (held.valueOut) valueSlots.set(held.valueOut, value);
      this.#emit(type, { x: point.x, y: point.y, dx: point.x - start.x, dy: point.y - start.y, value });
    };
    if (held.revealOut) slideSlot(held.revealOut, 1, REVEAL_MS);
    report(VynGestureType.TrackBegin, start);
    return {
      move: (point) => report(VynGestureType.TrackChange, point),
      end: (point) => {
        if (held.revealOut) slideSlot(held.revealOut, 0, REVEAL_MS);
        // A touch that was taken away ends with its last point, so a TrackBegin still gets its
        // TrackEnd.
        report(VynGestureType.TrackEnd, point ?? last);
      },
    };
  }

  /** A tap, else a pan, which turns a dial or carries a draggable handler along. */
  #holdFreely(held: GestureAttributes, start: Point): Hold {
    const { rotary, trackArc, draggable, dragHitRadius = Infinity } = held;
    const { offsetWidth, offsetHeight } = this.#element;
    const carried = draggable && Math.hypot(start.x - offsetWidth / 2, start.y - offsetHeight / 2) <= dragHitRadius;
    // A handler with a place of its own pans only to be carried.
    const silent = isPlaced(held) && !carried;
    // The place at touch down. Drags add the whole way to it, so no rounding piles up.
    const place = this.#place;
    let last = start;
    let begun = false;

    const carry = (point: Point) => {
      if (rotary && trackArc) {
        this.#stopMotion();
        // Adds the short way between successive angles, so crossing the point where angles start
        // over makes no jump. The turn may grow past 360.
        this.#showTurn(this.#turn + shortestTurn(angleAt(trackArc, last), angleAt(trackArc, point)));
      } else if (carried) {
        this.#stopMotion();
        this.#showPlace({ x: place.x + point.x - start.x, y: place.y + point.y - start.y });
      }
      last = point;
    };
    const report = (type: VynGestureType, { x, y }: Point) =>
      this.#emit(type, { x, y, dx: last.x - start.x, dy: last.y - start.y });

    return {
      move: (point) => {
        if (!silent) {
          carry(point);
          report(begun ? VynGestureType.ScrollUpdate : VynGestureType.ScrollBegin, point);
        }
        // Set for a silent handler as well, or its pan would end as a tap.
        begun = true;
      },
      end: (point) => {
        if (!begun) {
          if (point) report(VynGestureType.Tap, point);
        } else if (!silent) {
          if (point) carry(point);
          // A carried handler reports where it now stands, before it settles; others report the
          // last touch point.
          report(VynGestureType.ScrollEnd, carried ? this.#place : last);
          if (carried) this.#settleSoon();
        }
      },
    };
  }

  #rest() {
    this.#late?.();
    this.#late = null;
    const { rotary, rotaryIdleResetMs } = this.#attributes;
    // The wait starts anew after a touch, and #take clears it. Without rotaryIdleResetMs, or with
    // 0, the dial stays as it was left.
    if (rotary && rotaryIdleResetMs) this.#idle = setTimeout(() => this.#turnBack(), rotaryIdleResetMs);
  }

  #showTurn(degrees: number) {
    this.#turn = degrees;
    overrideMotion(this.#element, 'rotate', degrees);
    const { trackArc } = this.#attributes;
    if (trackArc) overrideStyle(this.#element, 'transform-origin', `${trackArc.cx}px ${trackArc.cy}px`);
  }

  #turnBack() {
    const { rotationDeg = 0 } = this.#attributes;
    const way = shortestTurn(this.#turn, rotationDeg);
    this.#stopMotion();
    // Starts at an angle that looks like the present one but may differ by full turns: from 350 to
    // a rest of 0 it runs from -10 up to 0.
    this.#stopMotion = run(TURN_BACK_MS, (u) => this.#showTurn(rotationDeg - way * (1 - easings.easeOut(u))));
  }

  #showPlace(place: Point) {
    this.#place = place;
    overrideMotion(this.#element, 'translateX', place.x);
    overrideMotion(this.#element, 'translateY', place.y);
  }

  #glideTo(goal: Point) {
    const from = this.#place;
    this.#stopMotion();
    this.#stopMotion = run(GLIDE_MS, (u) => {
      const t = easings.easeOut(u);
      this.#showPlace({ x: from.x + (goal.x - from.x) * t, y: from.y + (goal.y - from.y) * t });
    });
  }

  /** A frame later: the owner may answer the drop with a new place first. */
  #settleSoon() {
    // A put-off glide would otherwise run in #rest straight after this and cancel the frame,
    // passing over the corners. Nothing is lost, as the frame reads the newest snapX and snapY.
    this.#late = null;
    this.#stopMotion();
    const frame = requestAnimationFrame(() => {
      const { snapX = 0, snapY = 0, snapCorners } = this.#attributes;
      const far = (corner: Point) => Math.hypot(corner.x - this.#place.x, corner.y - this.#place.y);
      // On equal distance the earlier corner wins; without corners the handler returns to its snap
      // place.
      const nearest = snapCorners?.length ? snapCorners.reduce((a, b) => (far(b) < far(a) ? b : a)) : null;
      this.#glideTo(nearest ?? { x: snapX, y: snapY });
    });
    // A glide started by an update before that frame cancels it this way.
    this.#stopMotion = () => cancelAnimationFrame(frame);
  }
}
