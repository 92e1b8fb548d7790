import { type RefObject, useEffect, useLayoutEffect, useRef, useState } from 'react';
import type { GestureResponderEvent, PointerEvent, View } from 'react-native';
import { setVynValue, useVynJsonState, useVynSlot } from '#/native-package';

export interface Point {
  x: number;
  y: number;
}

/** Opens the menu at a point in the trigger's coordinates. Null while the trigger is disabled or away. */
export type OpenRef = RefObject<((x: number, y: number) => void) | null>;

interface HoldOptions {
  holdMs: number;
  maxMoveDp: number;
  disabled?: boolean;
  /** Asked once per press, `gateDelayMs` into it; false forbids the menu. */
  shouldOpenAfterDelay?(): boolean;
  gateDelayMs: number;
  openRef?: OpenRef;
  /** In window coordinates, and in those of the trigger. */
  onHeld(position: Point, triggerPress: Point): void;
}

/** The `button` of a mouse that asks for a menu. */
const SECONDARY_BUTTON = 2;

/** Touches that a trigger has begun to time. Those around it leave them alone. */
const taken = new WeakSet<object>();

/** Where a touch is in the window. */
function pointOf({ nativeEvent }: GestureResponderEvent): Point {
  const { pageX: x, pageY: y } = nativeEvent.changedTouches?.[0] ?? nativeEvent;
  return { x, y };
}

interface HoldSetup {
  view: RefObject<View | null>;
  options: RefObject<HoldOptions>;
  progressSlot: string;
  /** The press under way, in the trigger's coordinates. */
  setPressPos(point: Point | null): void;
}

function createHold({ view, options, progressSlot, setPressPos }: HoldSetup) {
  let origin: Point = { x: 0, y: 0 };
  let start: Point | null = null;
  let holdTimer: ReturnType<typeof setTimeout> | undefined;
  let gateTimer: ReturnType<typeof setTimeout> | undefined;
  /** Outlives its press: the phone may report the same press once more, through `openRef`. */
  let vetoed = false;
  let claimsTouch = false;
  let pointer = { type: '', button: 0 };

  const inTrigger = ({ x, y }: Point): Point => ({ x: x - origin.x, y: y - origin.y });
  const rest = () => {
    clearTimeout(holdTimer);
    clearTimeout(gateTimer);
    holdTimer = undefined;
    start = null;
    setVynValue(progressSlot, 0);
    setPressPos(null);
  };
  const cancel = () => {
    vetoed = false;
    rest();
  };
  const fire = (position: Point) => {
    const allowed = !vetoed;
    const touching = start !== null;
    cancel();
    if (!allowed) return;
    // The finger still lies on the children: its lift must not press them.
    claimsTouch = touching;
    options.current.onHeld(position, inTrigger(position));
  };
  /** A list that scrolls moves its triggers without laying them out. */
  const measureThen = (then: () => void) =>
    view.current?.measureInWindow((x, y) => {
      origin = { x, y };
      then();
    });
  const measure = () => measureThen(() => start && setPressPos(inTrigger(start)));

  const begin = (point: Point) => {
    cancel();
    start = point;
    setPressPos(inTrigger(point));
    measure();
    const { holdMs, gateDelayMs, shouldOpenAfterDelay } = options.current;
    if (shouldOpenAfterDelay) {
      gateTimer = setTimeout(() => {
        if (shouldOpenAfterDelay() !== false) return;
        rest();
        vetoed = true;
      }, gateDelayMs);
    }
    holdTimer = setTimeout(() => fire(point), holdMs);
  };

  const claims = () => claimsTouch || pointer.button === SECONDARY_BUTTON;
  const handlers = {
    onTouchStart(event: GestureResponderEvent) {
      if (taken.has(event.nativeEvent)) return;
      taken.add(event.nativeEvent);
      if (pointer.type !== 'mouse') begin(pointOf(event));
    },
    onTouchMove(event: GestureResponderEvent) {
      if (!start) return;
      const { x, y } = pointOf(event);
      if (Math.hypot(x - start.x, y - start.y) > options.current.maxMoveDp) cancel();
    },
    onTouchEnd(event: GestureResponderEvent) {
      // Else a browser may click on what has opened under the finger.
      if (claimsTouch) event.preventDefault();
      claimsTouch = false;
      if (holdTimer) cancel();
    },
    onTouchCancel() {
      claimsTouch = false;
      cancel();
    },
    onPointerDown(event: PointerEvent) {
      const { pointerType = '', button = 0, clientX, clientY } = event.nativeEvent;
      pointer = { type: pointerType, button };
      if (button === SECONDARY_BUTTON) {
        event.stopPropagation();
        measureThen(() => fire({ x: clientX ?? origin.x, y: clientY ?? origin.y }));
      } else if (pointerType === 'mouse' && holdTimer) {
        cancel();
      }
    },
    onPointerUp() {
      pointer.button = 0;
    },
    onStartShouldSetResponderCapture: claims,
    onMoveShouldSetResponderCapture: claims,
  };
  const openAt = (x: number, y: number) => fire({ x: origin.x + x, y: origin.y + y });
  return { handlers, measure, cancel, openAt };
}

/** Times a press that is held on a view, and hears its secondary clicks. */
export function useHold(options: HoldOptions) {
  const { disabled, openRef } = options;
  const view = useRef<View>(null);
  const progressSlot = useVynSlot('ui:ContextMenuTrigger:progress');
  const [pressPos, setPressPos] = useVynJsonState<Point | null>('ui:ContextMenuTrigger:pressPos', null);
  const latest = useRef(options);
  useLayoutEffect(() => {
    latest.current = options;
  });
  const [hold] = useState(() => createHold({ view, options: latest, progressSlot, setPressPos }));

  useEffect(() => {
    if (disabled) return;
    if (openRef) openRef.current = hold.openAt;
    return () => {
      hold.cancel();
      if (openRef) openRef.current = null;
    };
  }, [disabled, openRef, hold]);

  // Only who opens the menu from outside needs its place before a press tells it; in a long list that is much to measure.
  const onLayout = openRef ? hold.measure : undefined;
  return { view, handlers: disabled ? { onLayout } : { ...hold.handlers, onLayout }, pressPos, progressSlot };
}
