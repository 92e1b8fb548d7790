/*
 * Subscribes a store to the registry and shows its toasts in one stack for each position in use.
 * On each render a stack asks placeToasts where its toasts belong, and an effect writes the places
 * that changed into the slots that StackedToast has bound to its views. Heights come back the
 * other way: a toast measures itself, the store keeps the height, and the stack is placed anew.
 * Hovering spreads the stacks through the store's expanded flag, which all stacks of a toaster
 * share.
 */
import { type ReactNode, useEffect, useRef } from 'react';
import { type StyleProp, View, type ViewStyle } from 'react-native';
import { setVynValue } from '#/native-package';
import { StyleSheet, usePlivex, useStyled } from '#/styling';
import { placeToasts, type ToastPlace } from './placeToasts';
import { type ToastData, type ToastId, type ToastPosition, ToastState, type ToastType } from './registry';
import { StackedToast, toastSlots } from './StackedToast';
import { getToasterStore, type ToasterStore } from './toasterStore';

export type SwipeDirection = 'top' | 'bottom' | 'left' | 'right';
type Sides = Partial<Record<SwipeDirection, number>>;

/** What holds for every toast that doesn't say otherwise. */
export interface ToastDefaults {
  style?: StyleProp<ViewStyle>;
  cancelButtonStyle?: StyleProp<ViewStyle>;
  actionButtonStyle?: StyleProp<ViewStyle>;
  unstyled?: boolean;
  closeButton?: boolean;
  duration?: number;
  closeButtonAccessibilityLabel?: string;
}

export interface ToasterProps {
  /** Shows only the toasts with this `toasterId`; without it, those that name none. */
  id?: string;
  position?: ToastPosition;
  /** Never stacks. */
  expand?: boolean;
  visibleToasts?: number;
  /** dp between toasts */
  gap?: number;
  /** dp to the edges of the safe area */
  offset?: number | Sides;
  invert?: boolean;
  closeButton?: boolean;
  richColors?: boolean;
  duration?: number;
  toastOptions?: ToastDefaults;
  icons?: Partial<Record<ToastType | 'close', ReactNode>>;
  style?: StyleProp<ViewStyle>;
  /** Where a toast may be swiped out; as a rule towards its own edge. */
  swipeDirections?: readonly SwipeDirection[];
}

/**
 * In dp. On narrow screens the offsets decide instead: at 360 wide with 16 on both sides a toast
 * is 328 wide.
 */
const MAX_WIDTH = 356;

/** Shows toasts in stacks at the edges of the screen. Their motion runs in the native views. */
export function Toaster({ offset, style, ...options }: ToasterProps) {
  const { id, position = 'bottom-right' } = options;
  const styled = useStyled();
  const { insets, width } = usePlivex();
  const store = getToasterStore(id);
  // The registry replays its active toasts on subscribing, so those raised before this mounted
  // still appear. The returned function unsubscribes on unmount or when the store changes.
  useEffect(() => ToastState.subscribe(store.receive), [store]);
  const toasts = store.useToaster((state) => state.toasts);

  const fallback = width < 600 ? 16 : 24;
  const sides = { top: fallback, right: fallback, bottom: fallback, left: fallback };
  // A number holds for all four sides, an object just for those it names: { top: 40 } on a 400 dp
  // wide screen gives 40 at the top and 16 elsewhere.
  const { top, right, bottom, left } =
    typeof offset === 'number' ? { top: offset, right: offset, bottom: offset, left: offset } : { ...sides, ...offset };
  const column = { top: insets.top + top, bottom: insets.bottom + bottom, left, right };
  // The toaster's own position is always in the set, so its stack stays mounted while empty. The
  // Set keeps one entry per position, which makes it fit as a key.
  const positions = new Set([position, ...toasts.map((toast) => toast.position ?? position)]);

  return (
    <View style={styles.host} aria-live="polite">
      {[...positions].map((place) => (
        <ToastStack
          key={place}
          {...options}
          store={store}
          position={place}
          toasts={toasts.filter((toast) => (toast.position ?? position) === place)}
          width={Math.min(MAX_WIDTH, width - left - right)}
          style={styled([styles.column, column, style])}
        />
      ))}
    </View>
  );
}

interface ToastStackProps extends Omit<ToasterProps, 'offset'> {
  store: ToasterStore;
  position: ToastPosition;
  toasts: readonly ToastData[];
  width: number;
}

function ToastStack({ store, toasts, style, ...options }: ToastStackProps) {
  const { position, expand, gap = 14, visibleToasts = 3 } = options;
  const { heights, removing, expanded } = store.useToaster();
  const written = useRef(new Map<ToastId, ToastPlace>());
  const spread = expand || expanded;
  // Direction in which older toasts move away from the edge: down from the top, up from the
  // bottom.
  const lift = position.startsWith('top') ? 1 : -1;
  const places = placeToasts(toasts, { heights, removing, expanded: spread, lift, gap, visibleToasts });

  // Runs after every render, since any of them may move a toast, but writes just the places that
  // differ from the last ones. The map is rebuilt each time, so an id that has left the stack is
  // forgotten and gets written again if it returns.
  useEffect(() => {
    const before = written.current;
    written.current = new Map(toasts.map(({ id }, index) => [id, places[index]]));
    for (const [id, place] of written.current) {
      if (!samePlace(place, before.get(id))) writePlace(id, place);
    }
  });

  return (
    <View
      style={style}
      onPointerEnter={() => store.setExpanded(true)}
      onPointerMove={() => store.setExpanded(true)}
      onPointerLeave={() => {
        // A drag can carry the pointer out of the stack; folding it up then would move the toasts
        // under the finger. getState reads the value at the time of the event, not that of the
        // last render.
        if (!store.useToaster.getState().interacting) store.setExpanded(false);
      }}
    >
      {/* The newest comes last, to lie on top. */}
      {toasts
        .map((toast, index) => (
          <StackedToast
            key={toast.id}
            {...options}
            store={store}
            toast={toast}
            hidden={index >= visibleToasts}
            boxHeight={index > 0 && !spread && toast.id in heights ? places[index].height : undefined}
          />
        ))
        .reverse()}
    </View>
  );
}

/**
 * Without an earlier place the first comparison already fails, as y is a number, so b is defined
 * in the ones after it.
 */
const samePlace = (a: ToastPlace, b?: ToastPlace) =>
  a.y === b?.y && a.scale === b.scale && a.opacity === b.opacity && a.height === b.height;

function writePlace(id: ToastId, { y, scale, opacity, height }: ToastPlace) {
  const slots = toastSlots(id);
  setVynValue(slots.y, y);
  setVynValue(slots.scale, scale);
  setVynValue(slots.opacity, opacity);
  // 0 stands for a height not measured yet; writing it would have the box collapse once its height
  // is bound.
  if (height > 0) setVynValue(slots.height, height);
}

const styles = StyleSheet.create({
  host: { ...StyleSheet.absoluteFill, zIndex: 1000, pointerEvents: 'box-none' },
  column: { position: 'absolute', pointerEvents: 'box-none' },
});
