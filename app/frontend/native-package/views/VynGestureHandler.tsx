import { useCallback } from 'react';
import { type NativeEvent, type NativeViewProps, nativeView } from './nativeView';
import { useOwnFields } from './useOwnFields';

export enum VynGestureType {
  Unknown = 0,
  TapDown = 1,
  Tap = 2,
  ShowPress = 3,
  ShortPress = 4,
  LongPress = 5,
  LongTap = 6,
  DoubleTap = 7,
  TwoFingerTap = 8,
  ScrollBegin = 9,
  ScrollUpdate = 10,
  ScrollEnd = 11,
  PinchBegin = 12,
  PinchUpdate = 13,
  PinchEnd = 14,
  FlingStart = 15,
  Swipe = 16,
  Begin = 17,
  End = 18,
  TrackBegin = 30,
  TrackChange = 31,
  TrackEnd = 32,
}

export interface VynGestureEvent {
  type: VynGestureType;
  /**
   * dp in the handler's unrotated frame: the touch; at the drop of a draggable handler its own top left corner in its
   * parent.
   */
  x: number;
  y: number;
  /** Way since the pan began. */
  dx: number;
  dy: number;
  scale: number;
  vx: number;
  vy: number;
  pointers: number;
  /** Present turn of a rotary handler, degrees. */
  rotation: number;
  value: number;
}

type Callback = (event: VynGestureEvent) => void;
export type VynTrackPhase = 'begin' | 'change' | 'end';

export interface VynGestureCallbacks {
  onTap?: Callback;
  onDoubleTap?: Callback;
  onLongPress?: Callback;
  onTwoFingerTap?: Callback;
  onSwipe?: Callback;
  onFling?: Callback;
  onPanBegin?: Callback;
  onPanUpdate?: Callback;
  onPanEnd?: Callback;
  onPinchBegin?: Callback;
  onPinchUpdate?: Callback;
  onPinchEnd?: Callback;
  /** Every event, before the callback of its type. */
  onGesture?: Callback;
  onTrackValue?: (value: number, phase: VynTrackPhase) => void;
}

/** A ring or arc; degrees clockwise from 12 o'clock, lengths in dp of the handler's frame. */
export interface VynTrackArc {
  cx: number;
  cy: number;
  r: number;
  start: number;
  end: number;
  /** Half the width of the band that counts as on the ring. */
  tol: number;
  /** Degrees accepted beyond both ends. */
  fudge?: number;
}

interface Attributes {
  enabled?: boolean;
  track?: 'linearX' | 'panX' | 'panY' | 'angular';
  trackInset?: number;
  trackGain?: number;
  trackMin?: number;
  trackMax?: number;
  /** The control's present value, 0 to 1, for "linearX" and "angular". */
  value?: number;
  valueOut?: string;
  /** Slot that is 1 while a track is held. */
  revealOut?: string;
  rotary?: boolean;
  rotationDeg?: number;
  rotaryIdleResetMs?: number;
  childPassthrough?: boolean;
  draggable?: boolean;
  snapX?: number;
  snapY?: number;
  dragHitRadius?: number;
}

export interface VynGestureHandlerProps extends NativeViewProps, Attributes, VynGestureCallbacks {
  trackArc?: VynTrackArc;
  /** Resting places of a draggable handler, top left in its parent. */
  snapCorners?: readonly { x: number; y: number }[];
}

const callbackOf: Partial<Record<VynGestureType, Exclude<keyof VynGestureCallbacks, 'onGesture' | 'onTrackValue'>>> = {
  [VynGestureType.Tap]: 'onTap',
  [VynGestureType.LongPress]: 'onLongPress',
  [VynGestureType.LongTap]: 'onLongPress',
  [VynGestureType.DoubleTap]: 'onDoubleTap',
  [VynGestureType.TwoFingerTap]: 'onTwoFingerTap',
  [VynGestureType.ScrollBegin]: 'onPanBegin',
  [VynGestureType.ScrollUpdate]: 'onPanUpdate',
  [VynGestureType.ScrollEnd]: 'onPanEnd',
  [VynGestureType.PinchBegin]: 'onPinchBegin',
  [VynGestureType.PinchUpdate]: 'onPinchUpdate',
  [VynGestureType.PinchEnd]: 'onPinchEnd',
  [VynGestureType.FlingStart]: 'onFling',
  [VynGestureType.Swipe]: 'onSwipe',
};

const phaseOf: Partial<Record<VynGestureType, VynTrackPhase>> = {
  [VynGestureType.TrackBegin]: 'begin',
  [VynGestureType.TrackChange]: 'change',
  [VynGestureType.TrackEnd]: 'end',
};

export function routeVynGesture(native: VynGestureEvent, callbacks: VynGestureCallbacks) {
  const { type, x, y, dx, dy, scale, vx, vy, pointers, rotation, value } = native;
  const event: VynGestureEvent = { type, x, y, dx, dy, scale, vx, vy, pointers, rotation, value };
  callbacks.onGesture?.(event);
  const phase = phaseOf[type];
  if (phase) callbacks.onTrackValue?.(value, phase);
  const callback = callbackOf[type];
  if (callback) callbacks[callback]?.(event);
}

export const VynGestureHandlerNativeComponent = nativeView<
  Attributes & {
    trackArc?: string;
    snapCorners?: string;
    onVynGesture?: (event: NativeEvent<VynGestureEvent>) => void;
  }
>('VynGestureHandler');

const CALLBACKS = [...new Set(Object.values(callbackOf)), 'onGesture', 'onTrackValue'] as const;

/** Recognises touches on its area, and can run a slider track, a dial or a drag by itself. */
export function VynGestureHandler(props: VynGestureHandlerProps) {
  const [callbacks, { trackArc, snapCorners, ...view }] = useOwnFields(props, CALLBACKS);
  const route = useCallback(
    ({ nativeEvent }: NativeEvent<VynGestureEvent>) => routeVynGesture(nativeEvent, callbacks),
    [callbacks],
  );
  return (
    <VynGestureHandlerNativeComponent
      {...view}
      {...(trackArc && { trackArc: JSON.stringify(trackArc) })}
      {...(snapCorners && { snapCorners: JSON.stringify(snapCorners) })}
      onVynGesture={route}
    />
  );
}
