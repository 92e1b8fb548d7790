/** Turns pointers into gestures: which one begins, and when another finger, a pen or a long press takes over. */

import { FINGER_ACTION, LONG_PRESS_ACTION, TOOL_MODE } from '#/native-package/engineCodes';
import { valueSlots } from '../../slots.ts';
import type { Core, Inker } from '../model.ts';
import type { Overlay } from '../render/overlay.ts';
import type { WetInk } from '../render/wetInk.ts';
import { beginArtboardDrag } from './dragArtboard.ts';
import { beginGuideDrag } from './dragGuide.ts';
import { hitItem, hitLeaf } from './hit.ts';
import { beginPan, beginPinch, createWheel } from './navigate.ts';
import { beginNudge } from './nudge.ts';
import { beginStroke } from './pen.ts';
import { BUTTON, createSampler, distance, type Gesture, type Sample } from './pointer.ts';
import { beginSelecting, selectionCursor } from './select.ts';
import { beginSlice } from './slice.ts';

export interface Tools {
  ink: WetInk;
  overlay: Overlay;
  pickColor(x: number, y: number): [number, number, number];
  thickness: Inker['thickness'];
  invalidate(): void;
}

interface Pointer {
  type: string;
  first: Sample;
  last: Sample;
  /** It has left the place where it came down. */
  moved: boolean;
  /** Its way so far in CSS pixels, counted from one `anchor` to the next. */
  way: number;
  anchor: Sample;
  /** A hand that leans on the canvas: its way until that is long enough for a finger's. */
  palm: Sample[] | null;
}

/** CSS pixels that a resting finger may wander. */
const SLOP = 8;
/** Closer samples are the trembling of a hand at rest. */
const TREMBLE = 1;
/** CSS pixels of way after which a hand does not rest any more, if it only went to and fro. A pen lies steadier. */
const LONGEST_REST: Record<string, number> = { touch: 10, pen: 3, mouse: 3 };
/** Fingers lifted within this time have tapped. */
const TAP_TIME = 400;
/** A palm often lands shortly before or after the pen. */
const PALM_TIME = 300;
/** Whoever writes with a pen leans on the canvas between two lines, ms. */
const WRITING_TIME = 10_000;
/** CSS pixels that no fingertip covers. */
const PALM_SIZE = 48;
/** The pen's place while there is none. */
const AWAY = -100_000;

const { Draw: DRAW, Text: TEXT, Select: SELECT, Nudge: NUDGE } = TOOL_MODE;

/** By tool mode. */
const CURSORS = ['crosshair', 'text', 'default', 'move', 'default'];

export function createGestures(core: Core, host: HTMLElement, tools: Tools) {
  const sampler = createSampler(host, core.view);
  const pointers = new Map<number, Pointer>();
  const wheel = createWheel(core);
  let single: { id: number; gesture: Gesture } | null = null;
  let pinch: { ids: [number, number]; run: ReturnType<typeof beginPinch> | null } | null = null;
  let tap = { fingers: 0, since: 0, still: true };
  let pressing: ReturnType<typeof setTimeout> | undefined;
  let penAt = Number.NEGATIVE_INFINITY;

  const rests = ({ type, way, moved }: Pointer) => !moved && way <= (LONGEST_REST[type] ?? SLOP);

  const isPalm = ({ pointerType, width, height, timeStamp }: PointerEvent) =>
    pointerType === 'touch' && Math.max(width, height) >= PALM_SIZE && timeStamp - penAt < WRITING_TIME;

  function follow(pointer: Pointer, samples: readonly Sample[]) {
    const { dpr } = core.view;
    for (const sample of samples) {
      const step = distance(pointer.anchor, sample) / dpr;
      if (step < TREMBLE) continue;
      pointer.way += step;
      pointer.anchor = sample;
    }
    pointer.last = samples[samples.length - 1];
    pointer.moved ||= distance(pointer.first, pointer.last) > SLOP * dpr;
  }

  const isPenDown = () => [...pointers.values()].some((pointer) => pointer.type === 'pen');

  /** Where the pen is in the window, in device pixels: what floats over the canvas makes way for it. */
  function tellPen(event: PointerEvent | null) {
    valueSlots.set('__strokeX', event ? event.clientX * core.view.dpr : AWAY);
    valueSlots.set('__strokeY', event ? event.clientY * core.view.dpr : AWAY);
  }

  function textTap(first: Sample): Gesture {
    let last = first;
    return {
      move: (samples) => {
        last = samples[samples.length - 1];
      },
      end() {
        if (distance(first, last) > SLOP * core.view.dpr) return;
        const { x, y } = core.view.toCanvas(first.x, first.y);
        const hit = hitLeaf(core, first, (leaf) => leaf.kind === 'text' || leaf.kind === 'richtext');
        core.emit('textTap', { hitId: hit?.id ?? 0, x: x * core.view.dpr, y: y * core.view.dpr });
      },
      cancel() {},
    };
  }

  function begin(event: PointerEvent, sample: Sample): Gesture | null {
    const { mode, fingerAction, singleFingerPan, brush } = core.tools;
    if (event.button === BUTTON.Middle && event.pointerType === 'mouse') return beginPan(core, sample);
    const guide = beginGuideDrag(core, sample);
    if (guide) return guide;
    const artboard = event.pointerType === 'pen' ? beginArtboardDrag(core, sample) : null;
    if (artboard) return artboard;
    if (event.pointerType === 'touch' && fingerAction !== FINGER_ACTION.ActiveTool) {
      if (fingerAction === FINGER_ACTION.Pan) return beginPan(core, sample);
      return fingerAction === FINGER_ACTION.Nudge ? beginNudge(core, tools, sample) : null;
    }
    if (mode === TEXT) return textTap(sample);
    if (mode === SELECT) return beginSelecting(core, tools, sample);
    if (mode === NUDGE) return beginNudge(core, tools, sample);
    if (mode !== DRAW) return null;
    if (singleFingerPan) return beginPan(core, sample);
    if (core.shelf.get(brush.id)?.isSlice) return beginSlice(core, tools, sample);
    const refused = core.inkRefused();
    if (!refused) return beginStroke(core, tools.ink, sample);
    // Told when the pen lifts: a second finger may still make a pinch of it.
    return { move() {}, end: () => core.emit('strokeRefused', refused), cancel() {} };
  }

  let begunWith = '';
  const inHand = () => [core.tools.mode, core.tools.singleFingerPan, core.tools.brush.id].join();

  function stopSingle() {
    clearTimeout(pressing);
    if (single?.gesture.leavesMarks) tellPen(null);
    single?.gesture.cancel();
    single = null;
  }

  function stopPinch() {
    pinch?.run?.end();
    pinch = null;
  }

  /** A palm comes down with its edge first. */
  function growsBroad(event: PointerEvent, pointer: Pointer) {
    if (!isPalm(event) || !rests(pointer) || single?.gesture.firm) return false;
    stopSingle();
    return true;
  }

  const canHold = ({ type, palm }: Pointer) => {
    const { enabled, stylus } = core.tools.longPress;
    return enabled && !palm && (type !== 'pen' || stylus);
  };

  /** What the hand was about to do goes on when there is nothing to select or pick. */
  function longPress({ first }: Pointer) {
    const { action, highlight } = core.tools.longPress;
    const { x, y } = first;
    const hit = action === LONG_PRESS_ACTION.SelectItem ? hitItem(core, first) : null;
    if (!single?.gesture.carries) {
      if (hit || action === LONG_PRESS_ACTION.PickColor) stopSingle();
      if (hit) {
        core.setToolMode(SELECT);
        core.select([hit.id]);
      }
    }
    if (hit && highlight) tools.overlay.flash(hit);
    if (action === LONG_PRESS_ACTION.PickColor) core.colorPicked(...tools.pickColor(x, y));
    core.emit('longPress', { x, y, dpr: core.view.dpr });
  }

  /** Only the Select tool answers under the resting finger. With every other a hand may pause before it moves on. */
  function watchPress(pointer: Pointer) {
    if (core.tools.mode !== SELECT || !canHold(pointer)) return;
    const press = () => {
      if (![...pointers.values()].includes(pointer) || !rests(pointer) || single?.gesture.firm) return;
      if (!single?.gesture.carries) stopSingle();
      longPress(pointer);
    };
    // The browser tells of moves once a frame: after a busy moment the finger may have gone long ago.
    pressing = setTimeout(() => requestAnimationFrame(press), core.tools.longPress.delay * 1000);
  }

  /** Of a hand that lifts where it came down. */
  const hasHeld = (pointer: Pointer, { timeStamp }: PointerEvent) =>
    core.tools.mode !== SELECT &&
    tap.fingers === 1 &&
    canHold(pointer) &&
    rests(pointer) &&
    timeStamp - pointer.first.time >= core.tools.longPress.delay * 1000;

  function start(event: PointerEvent, pointer: Pointer) {
    begunWith = inHand();
    const gesture = begin(event, pointer.first);
    if (gesture) single = { id: event.pointerId, gesture };
    if (gesture?.leavesMarks) tellPen(event);
    watchPress(pointer);
  }

  /** It does nothing while it rests. One that moves on was a broad finger, and none of its way is lost. */
  function lean(event: PointerEvent, pointer: Pointer, samples: readonly Sample[]) {
    pointer.palm ??= [];
    pointer.palm.push(...samples);
    if (distance(pointer.first, pointer.last) < (PALM_SIZE / 2) * core.view.dpr) return;
    const way = pointer.palm;
    pointer.palm = null;
    start(event, pointer);
    single?.gesture.move(way, []);
  }

  function down(event: PointerEvent) {
    if (event.button > BUTTON.Secondary) return;
    sampler.measure();
    const sample = sampler.read(event);
    const isPen = event.pointerType === 'pen';
    if (event.pointerType === 'touch' && (isPenDown() || event.timeStamp - penAt < PALM_TIME)) return;
    // Under a pen, what touched before was the palm.
    if (isPen) {
      stopPinch();
      stopSingle();
      pointers.clear();
      penAt = event.timeStamp;
    }
    event.preventDefault();
    core.tools.tapSpent = false;
    const pointer: Pointer = {
      type: event.pointerType,
      first: sample,
      last: sample,
      moved: false,
      way: 0,
      anchor: sample,
      palm: isPalm(event) ? [] : null,
    };
    // The button on a pen's barrel changes what the pen is, and the pen still touches.
    if (event.button === BUTTON.Secondary && !isPen) {
      stopSingle();
      longPress(pointer);
      return;
    }
    host.setPointerCapture(event.pointerId);
    pointers.set(event.pointerId, pointer);
    if (pointers.size === 1) {
      tap = { fingers: 1, since: sample.time, still: true };
      if (!pointer.palm) start(event, pointer);
      tools.invalidate();
      return;
    }
    if (single?.gesture.firm) {
      pointers.delete(event.pointerId);
      return;
    }
    tap.fingers = Math.max(tap.fingers, pointers.size);
    stopSingle();
    if (!pinch && pointers.size === 2) pinch = { ids: [...pointers.keys()] as [number, number], run: null };
  }

  function hover(event: PointerEvent) {
    if (event.pointerType !== 'mouse') return;
    const { mode, singleFingerPan } = core.tools;
    if (mode === SELECT) {
      sampler.measure();
      host.style.cursor = selectionCursor(core, sampler.point(event.clientX, event.clientY));
    } else host.style.cursor = mode === DRAW && singleFingerPan ? 'grab' : CURSORS[mode];
  }

  function move(event: PointerEvent) {
    const pointer = pointers.get(event.pointerId);
    if (!pointer) {
      hover(event);
      return;
    }
    const samples = sampler.readAll(event);
    const before = pointer.last;
    const hasRested = rests(pointer);
    follow(pointer, samples);
    if (pointer.moved) tap.still = false;
    if (tap.fingers === 1 && (pointer.palm || growsBroad(event, pointer))) {
      lean(event, pointer, samples);
      return;
    }
    // The app hears of a button on the pen only now: before it moves on, the pen becomes what the button makes of it.
    if (hasRested && pointer.type === 'pen' && inHand() !== begunWith) {
      stopSingle();
      start(event, pointer);
    }
    // A hold is a hand that has rested from the start, never one that has drawn, however small.
    if (!rests(pointer)) clearTimeout(pressing);
    if (single?.id === event.pointerId) {
      single.gesture.move(samples, core.tools.prediction ? sampler.readAhead(event) : []);
      if (single.gesture.leavesMarks) tellPen(event);
    } else if (pinch) {
      const [a, b] = pinch.ids.map((id) => pointers.get(id));
      if (!a || !b || !(a.moved || b.moved)) return;
      // The browser tells of one finger after the other: this one's step would count as spread.
      pinch.run ??= beginPinch(core, a === pointer ? before : a.last, b === pointer ? before : b.last);
      pinch.run.move(a.last, b.last);
    }
  }

  function up(event: PointerEvent) {
    const pointer = pointers.get(event.pointerId);
    if (!pointer) return;
    pointers.delete(event.pointerId);
    if (pointer.type === 'pen') penAt = event.timeStamp;
    clearTimeout(pressing);
    const cancelled = event.type === 'pointercancel';
    if (!cancelled && hasHeld(pointer, event)) longPress(pointer);
    if (single?.id === event.pointerId) {
      const { gesture } = single;
      single = null;
      if (gesture.leavesMarks) tellPen(null);
      const isSpent = core.tools.tapSpent && core.tools.mode === DRAW && rests(pointer);
      if (cancelled || isSpent) gesture.cancel();
      else gesture.end();
    }
    if (pinch?.ids.includes(event.pointerId)) stopPinch();
    if (pointers.size === 0 && !cancelled) {
      if (tap.fingers > 1 && tap.still && event.timeStamp - tap.since < TAP_TIME) {
        core.emit('multiFingerTap', { count: tap.fingers });
      }
    }
    tools.invalidate();
  }

  function turnWheel(event: WheelEvent) {
    event.preventDefault();
    if (pointers.size > 0) return;
    sampler.measure();
    wheel.turn(event, sampler.point(event.clientX, event.clientY));
  }

  const prevent = (event: Event) => event.preventDefault();
  const { touchAction, userSelect, cursor } = host.style;
  host.style.touchAction = 'none';
  host.style.userSelect = 'none';
  const listening = new AbortController();
  const { signal } = listening;
  host.addEventListener('pointerdown', down, { signal });
  host.addEventListener('pointermove', move, { signal });
  host.addEventListener('pointerup', up, { signal });
  host.addEventListener('pointercancel', up, { signal });
  host.addEventListener('wheel', turnWheel, { signal, passive: false });
  host.addEventListener('contextmenu', prevent, { signal });
  // Of a finger's tap the browser makes a click on whatever lies there by then: a menu that the tap has opened.
  host.addEventListener('touchend', (event) => event.cancelable && prevent(event), { signal, passive: false });

  return {
    /** Something touches the canvas, if only at rest. */
    get touched() {
      return wheel.active || pointers.size > 0;
    },
    /** A resting finger is not at work yet. */
    get active() {
      return wheel.active || pinch?.run != null || (single !== null && pointers.get(single.id)?.moved === true);
    },
    /** Of what the hand is drawing nothing is left, as by Undo; false when it draws nothing. */
    takeBack() {
      if (!single?.gesture.leavesMarks) return false;
      stopSingle();
      tools.invalidate();
      return true;
    },
    dispose() {
      listening.abort();
      stopSingle();
      stopPinch();
      wheel.stop();
      pointers.clear();
      Object.assign(host.style, { touchAction, userSelect, cursor });
    },
  };
}
