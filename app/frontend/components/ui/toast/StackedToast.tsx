/*
 * Draws one toast of a stack, times it out and lets it be swiped off. Its motion goes through
 * named slots: useSlots gives them starting values, ToastStack writes the resting places and the
 * gesture handler writes the drag distance, while the bindings made here apply them to the views.
 * The drag has a view of its own inside the placed one, so it adds to the stack position instead
 * of overwriting it. Timeout, swipe, close button and action buttons all leave through
 * store.remove.
 */
import { useEffect, useMemo, useRef, useState } from 'react';
import type { LayoutChangeEvent } from 'react-native';
import { setVynValue, VynBind, type VynBinding, VynGestureHandler, type VynTrackPhase } from '#/native-package';
import { StyleSheet, useStyled } from '#/styling';
import { TRAVEL } from './placeToasts';
import type { ToastData, ToastId, ToastPosition } from './registry';
import { ToastBox } from './ToastBox';
import type { SwipeDirection, ToasterProps } from './Toaster';
import type { ToasterStore } from './toasterStore';
import { useCountdown } from './useCountdown';

const DEFAULT_MS = 4000;
/**
 * Either limit is enough: a drag this long counts at any speed, a shorter one when it is faster
 * than SWIPE_SPEED.
 */
const SWIPE_DISTANCE = 45;
/** dp per ms */
const SWIPE_SPEED = 0.11;
const FLY_OFF = 120;
/** How far a toast gives way towards a side where it can't leave. */
const SLACK = 16;
/** Less is a box not laid out yet. */
const SMALLEST_HEIGHT = 8;

/** The slots that move a toast. */
export function toastSlots(id: ToastId) {
  // The bindings here and writePlace in the Toaster must agree on these names, so both get them
  // from this function: id 7 gives 'ui:toast:7:y' and so on.
  const slot = (field: string) => `ui:toast:${id}:${field}`;
  return { y: slot('y'), scale: slot('s'), opacity: slot('o'), height: slot('h'), swipe: slot('sw') };
}

interface StackedToastProps extends Pick<ToasterProps, 'duration' | 'swipeDirections' | 'toastOptions'> {
  store: ToasterStore;
  toast: ToastData;
  position: ToastPosition;
  width: number;
  /** Too far back in the stack to be seen. */
  hidden: boolean;
  /** Behind another toast its box is as high as that one's, so that only its edge looks out. */
  boxHeight?: number;
}

/** One toast in its stack: its time, its way in and out, and the swipe that sends it off. */
export function StackedToast({ store, toast, duration, swipeDirections, ...options }: StackedToastProps) {
  // ToastStack spreads in more props than the type names, such as icons and richColors; they stay
  // in options and reach ToastBox through the spread below.
  const { position, width, hidden, boxHeight } = options;
  const { id, type, dismissible } = toast;
  const isLoose = dismissible && type !== 'loading';
  // What can neither be swiped nor pressed is not in a pen's way.
  const isInert = !isLoose && !toast.action && !toast.cancel && !toast.custom;
  const styled = useStyled();
  const [edge, side] = position.split('-') as ['top' | 'bottom', 'left' | 'center' | 'right'];
  const slots = useSlots(id, edge);

  const stopped = store.useToaster((state) => state.expanded || state.interacting);
  const leaving = store.useToaster((state) => id in state.removing);
  const measured = store.useToaster((state) => id in state.heights);
  // || passes over 0 as well as undefined, so a duration of 0 falls to the next source, while
  // Infinity is kept.
  const fullTime = toast.duration || options.toastOptions?.duration || duration || DEFAULT_MS;
  useCountdown({
    toast,
    time: type === 'loading' ? Number.POSITIVE_INFINITY : fullTime,
    stopped,
    leaving,
    onEnd: () => {
      toast.onAutoClose?.(toast);
      store.remove(toast);
    },
  });

  // On 'bottom-right' the default is bottom and right; on 'bottom-center' the side matches no
  // direction and bottom alone remains. One vertical direction is enough to make the track
  // vertical, and left and right then have no effect.
  const allowed = (direction: SwipeDirection) =>
    (swipeDirections ?? [edge, side as SwipeDirection]).includes(direction);
  const vertical = allowed('top') || allowed('bottom');
  const bind = useMemo(() => placeBindings(slots, measured), [slots, measured]);
  const swipeBind = useMemo<VynBinding[]>(() => {
    const prop = vertical ? 'translateY' : 'translateX';
    return [{ value: slots.swipe, target: 'self', prop, from: 0, to: 1, tweenMs: 200, tweenSnap: 0.5 }];
  }, [slots, vertical]);

  // A toast called back while it flies off returns to its place.
  useEffect(() => {
    if (!leaving) setVynValue(slots.swipe, 0);
  }, [leaving, slots]);

  const heldSince = useRef(0);
  const onTrackValue = (way: number, phase: VynTrackPhase) => {
    // The handler writes slots.swipe itself during the drag, so just the start and the end matter
    // here.
    if (phase === 'change') return;
    store.setInteracting(phase === 'begin');
    if (phase === 'begin') {
      heldSince.current = Date.now();
      return;
    }
    // At least 1 ms, so that a start and end in the same millisecond don't divide by zero. 30 dp
    // in 200 ms is 0.15 dp per ms and counts as a swipe; in 300 ms it is 0.1 and the toast goes
    // back.
    const speed = Math.abs(way) / Math.max(1, Date.now() - heldSince.current);
    const direction = vertical ? (way > 0 ? 'bottom' : 'top') : way > 0 ? 'right' : 'left';
    const swiped = allowed(direction) && (Math.abs(way) >= SWIPE_DISTANCE || speed > SWIPE_SPEED);
    if (!swiped || !isLoose) {
      setVynValue(slots.swipe, 0);
      return;
    }
    toast.onDismiss?.(toast);
    // Carries on the way it was going: 50 dp down becomes 170, and 50 dp to the right on a 356 dp
    // wide toast becomes 406.
    setVynValue(slots.swipe, way + Math.sign(way) * (vertical ? FLY_OFF : width));
    // The swipe flag keeps placeToasts from also sliding the toast back to its edge.
    store.remove(toast, { swipe: true });
  };

  const onLayout = ({ nativeEvent }: LayoutChangeEvent) => {
    const height = Math.round(nativeEvent.layout.height);
    // Behind another toast the height is forced by boxHeight, so measuring it would store the
    // front toast's height as its own.
    if (height >= SMALLEST_HEIGHT && boxHeight === undefined) store.setHeight(id, height);
  };

  return (
    <VynBind
      bind={bind}
      testID={toast.testID}
      style={styled([styles.toast, { width }, styles[edge], styles[side]])}
      pointerEvents={hidden || isInert ? 'none' : 'box-none'}
    >
      <VynGestureHandler
        enabled={isLoose}
        track={vertical ? 'panY' : 'panX'}
        trackGain={1}
        valueOut={slots.swipe}
        trackMin={allowed(vertical ? 'top' : 'left') ? undefined : -SLACK}
        trackMax={allowed(vertical ? 'bottom' : 'right') ? undefined : SLACK}
        onTrackValue={onTrackValue}
      >
        <VynBind bind={swipeBind}>
          <ToastBox
            {...options}
            toast={toast}
            onLayout={onLayout}
            onClose={() => {
              store.remove(toast);
              toast.onDismiss?.(toast);
            }}
            onAction={() => store.remove(toast)}
          />
        </VynBind>
      </VynGestureHandler>
    </VynBind>
  );
}

/** The toast's slots, set to where it comes in from. */
function useSlots(id: ToastId, edge: string) {
  // The initializer runs on mount and not on later renders, which would throw the toast back to
  // its start. At the bottom edge y starts at 96, and the effect in ToastStack then moves the
  // toast to its place. Height is left out because it isn't known yet.
  const [slots] = useState(() => {
    const own = toastSlots(id);
    setVynValue(own.y, edge === 'top' ? -TRAVEL : TRAVEL);
    setVynValue(own.scale, 1);
    setVynValue(own.opacity, 0);
    setVynValue(own.swipe, 0);
    return own;
  });
  return slots;
}

function placeBindings(slots: ReturnType<typeof toastSlots>, measured: boolean): VynBinding[] {
  const common = { target: 'self', from: 0, to: 1, tweenMs: 400 };
  const bindings: VynBinding[] = [
    { ...common, value: slots.y, prop: 'translateY', tweenSnap: 0.5 },
    { ...common, value: slots.scale, prop: 'scale', tweenSnap: 0.002 },
    { ...common, value: slots.opacity, prop: 'opacity', tweenSnap: 0.002 },
  ];
  // Height is bound once one has been stored. Until then the box takes its natural height, which
  // is what onLayout has to measure.
  return measured ? [...bindings, { ...common, value: slots.height, prop: 'height', tweenSnap: 0.5 }] : bindings;
}

const styles = StyleSheet.create({
  toast: { position: 'absolute' },
  top: { top: 0 },
  bottom: { bottom: 0 },
  left: { left: 0 },
  right: { right: 0 },
  center: { alignSelf: 'center' },
});
