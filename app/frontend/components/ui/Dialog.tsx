/*
 * Builds a dialog from a root that holds the open state and parts that read it from a context,
 * drawn in a portal above the page. The overlay dims the page and handles dismissal; the content
 * draws the card, and both stay mounted for a fade if the portal lets them. `useKeyboardRoom`
 * keeps the card above the keyboard: it measures the box at rest, lets bindings move it while the
 * keyboard moves and hands over to plain layout when the keyboard stands still.
 */
import {
  cloneElement,
  createContext,
  isValidElement,
  type ReactElement,
  type ReactNode,
  useContext,
  useEffect,
  useMemo,
  useRef,
} from 'react';
import {
  type LayoutChangeEvent,
  Pressable,
  type PressableProps,
  type StyleProp,
  type TextProps,
  View,
  type ViewProps,
  type ViewStyle,
} from 'react-native';
import {
  getVynValue,
  subscribeVynValue,
  useVynBoolState,
  useVynKeyboard,
  useVynState,
  VynAnimatedView,
  VynBind,
} from '#/native-package';
import { StyleSheet, useStyled } from '#/styling';
import { useControllable } from './controllable';
import { type BoxGeometry, followKeyboard, LEAST_BOX_HEIGHT, liftFor, roomBelow } from './dialogKeyboard';
import { PressCatcher } from './floating/panel';
import { Portal } from './Portal';
import { Text } from './Text';
import { useBackButton } from './useBackButton';

/**
 * Shared by the animations and by the timer in `useMounted`. If the timer were shorter, a part
 * would vanish in the middle of its fade.
 */
const FADE_MS = 180;

interface DialogState {
  open: boolean;
  setOpen(open: boolean): void;
  modal: boolean;
}

/**
 * Parts outside a `Dialog` see a closed one, and their buttons do nothing.
 */
const DialogContext = createContext<DialogState>({ open: false, setOpen: () => {}, modal: true });

export interface DialogProps {
  open?: boolean;
  defaultOpen?: boolean;
  onOpenChange?(open: boolean): void;
  /** False: a press beside the card doesn't close it. */
  modal?: boolean;
  children?: ReactNode;
}

/** `Dialog` > `DialogPortal` > `DialogOverlay` and `DialogContent`. */
export function Dialog({ open: given, defaultOpen = false, onOpenChange, modal = true, children }: DialogProps) {
  const own = useVynBoolState('ui:Dialog:uncontrolled', defaultOpen);
  const [open = false, setOpen] = useControllable(given, own, onOpenChange);
  return <DialogContext value={{ open, setOpen, modal }}>{children}</DialogContext>;
}

interface DialogButtonProps extends Omit<PressableProps, 'onPress' | 'style' | 'children'> {
  asChild?: boolean;
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
}

export const DialogTrigger = (props: DialogButtonProps) => <DialogButton {...props} opens />;
export const DialogClose = (props: DialogButtonProps) => <DialogButton {...props} opens={false} />;

function DialogButton({ asChild, opens, style, children, ...props }: DialogButtonProps & { opens: boolean }) {
  const styled = useStyled();
  const { setOpen } = useContext(DialogContext);
  // Sets a fixed state and doesn't toggle, so a second press on the same button changes nothing.
  const onPress = () => setOpen(opens);
  if (asChild && isValidElement(children)) {
    // The child is drawn itself, without a `Pressable` around it. Its own `onPress` is replaced,
    // and `style` and the other props are not passed on.
    return cloneElement(children as ReactElement<{ onPress?(): void }>, { onPress });
  }
  return (
    <Pressable role="button" {...props} onPress={onPress} style={styled(style)}>
      {children}
    </Pressable>
  );
}

export function DialogPortal({ forceMount, children }: { forceMount?: boolean; children?: ReactNode }) {
  const dialog = useContext(DialogContext);
  // Without `forceMount` a closed dialog loses its parts here at once. Their fade on closing shows
  // only in a forced portal.
  if (!dialog.open && !forceMount) return null;
  return (
    <Portal>
      <DialogContext value={dialog}>{children}</DialogContext>
    </Portal>
  );
}

/** Whether a part is in the tree: it stays for the time it takes to fade. */
function useMounted(slot: string, open: boolean): boolean {
  const [mounted, setMounted] = useVynBoolState(slot, open);
  // Opening mounts at once; closing starts a timer that unmounts later. Reopening before it ends
  // runs the cleanup, so the old timer can't remove a part that is visible again.
  useEffect(() => {
    if (open) setMounted(true);
    if (open || !mounted) return;
    const timer = setTimeout(() => setMounted(false), FADE_MS);
    return () => clearTimeout(timer);
  }, [open, mounted, setMounted]);
  return mounted;
}

export interface DialogOverlayProps {
  closeOnPress?: boolean;
  style?: StyleProp<ViewStyle>;
}

/** Dims what lies behind the card, and closes the dialog when pressed. */
export function DialogOverlay({ closeOnPress = true, style }: DialogOverlayProps) {
  const styled = useStyled();
  const { open, setOpen, modal } = useContext(DialogContext);
  const mounted = useMounted('ui:DialogOverlay:mounted', open);
  // Used for the press and for the back button alike, so `closeOnPress={false}` or `modal={false}`
  // keeps both from closing the dialog.
  const dismiss = () => closeOnPress && modal && setOpen(false);
  useBackButton(open, dismiss);
  if (!mounted) return null;
  return (
    <VynAnimatedView
      animConfig={scrimFade}
      progress={open ? 1 : 0}
      pointerEvents={open ? 'auto' : 'none'}
      style={styled([styles.scrim, style])}
    >
      <PressCatcher onPress={dismiss} />
    </VynAnimatedView>
  );
}

/** The card. It keeps above the keyboard, and gives up height where it has to. */
export function DialogContent({ style, children, ...card }: ViewProps) {
  // Three layers: the host fills the screen and places the box, the box takes the keyboard's
  // bindings, and the card inside it fades and carries the visible style. The outer two are
  // `box-none`, so a press beside the card falls through to the overlay.
  const styled = useStyled();
  const { open } = useContext(DialogContext);
  const mounted = useMounted('ui:DialogContent:mounted', open);
  const { bind, lifted, onHostLayout, onBoxLayout } = useKeyboardRoom(open);
  if (!mounted) return null;
  return (
    <View
      onLayout={onHostLayout}
      pointerEvents="box-none"
      style={styled([styles.host, lifted && { justifyContent: 'flex-end', paddingBottom: lifted.bottom }])}
    >
      <VynBind
        bind={bind}
        testID="kbtrace-dialog"
        onLayout={onBoxLayout}
        pointerEvents="box-none"
        style={styled([styles.box, lifted && styles.boxLifted])}
      >
        <VynAnimatedView
          role="alert"
          aria-modal={open}
          {...card}
          animConfig={cardFade}
          progress={open ? 1 : 0}
          pointerEvents={open ? 'auto' : 'none'}
          style={styled([styles.card, style, lifted && { maxHeight: lifted.maxHeight }])}
        >
          {children}
        </VynAnimatedView>
      </VynBind>
    </View>
  );
}

/**
 * One constant array, so that a closed dialog hands `VynBind` the same value on each render.
 */
const still: [] = [];

/**
 * While the keyboard moves, bindings carry the box; once it rests, the layout does (`lifted`) and the bindings stand at
 * their neutral ends.
 */
function useKeyboardRoom(open: boolean) {
  const styled = useStyled();
  // Room kept free at the top, equal to the host's `paddingTop`.
  const reserve = styled.prop(({ theme, insets }) => theme.spacing['4'] + insets.top);
  const slot = useVynKeyboard();
  // The geometry lives in a ref, and writing that renders nothing. Raising this number makes the
  // effect and the bindings read it again.
  const [version, setVersion] = useVynState('ui:DialogContent:geo', 0);
  const [lift, setLift] = useVynState('ui:DialogContent:kbLift', 0);
  const [moving, setMoving] = useVynBoolState('ui:DialogContent:kbMoving', false);
  const geometry = useRef<BoxGeometry>({ hostHeight: 0, boxTop: 0, boxHeight: 0 });

  // biome-ignore lint/correctness/useExhaustiveDependencies: the version stands for the geometry
  useEffect(() => {
    const target = `${slot}:target`;
    const settled = `${slot}:settled`;
    // Say the keyboard rises to 300: target 300 and settled 0 mean moving, and the lift stays as
    // it is. Once settled is 300 too, moving ends and the lift is set. On the way down the target
    // is 0 first, so the lift goes at once and the bindings take over until settled is 0.
    const decide = () => {
      const heading = getVynValue(target);
      const resting = getVynValue(settled);
      setMoving(heading > 0 !== resting > 0);
      if (heading <= 0) setLift(0);
      else if (resting > 0) setLift(liftFor(resting, geometry.current));
    };
    if (!open) {
      setLift(0);
      return;
    }
    const unfollow = [subscribeVynValue(target, decide), subscribeVynValue(settled, decide)];
    // A subscription reports later changes; this call covers a keyboard that is already up when
    // the dialog opens.
    decide();
    return () => {
      for (const remove of unfollow) remove();
    };
  }, [open, version, slot, setLift, setMoving]);

  const measure = (next: Partial<BoxGeometry>) => {
    const known = geometry.current;
    geometry.current = { ...known, ...next };
    // Only a real change raises the version. Layout events that repeat the same rounded numbers
    // would otherwise cause a render each time.
    const changed = (Object.keys(next) as (keyof BoxGeometry)[]).some((name) => known[name] !== next[name]);
    if (changed) setVersion((count) => count + 1);
  };
  const onHostLayout = ({ nativeEvent: { layout } }: LayoutChangeEvent) =>
    measure({ hostHeight: Math.round(layout.height) });
  const onBoxLayout = ({ nativeEvent: { layout } }: LayoutChangeEvent) => {
    // The geometry is that of the box at rest: lifted or cut by the keyboard it says nothing.
    if (lift > 0 || (moving && geometry.current.boxHeight > 0)) return;
    // Reached while the keyboard moves only if no box height is known yet, so a dialog that opens
    // during the movement still gets a first geometry.
    measure({ boxTop: Math.round(layout.y), boxHeight: Math.round(layout.height) });
  };

  // biome-ignore lint/correctness/useExhaustiveDependencies: the version stands for the geometry
  const bind = useMemo(() => {
    if (!open) return still;
    const bindings = followKeyboard(slot, geometry.current, lift, reserve);
    // Bound, the height can't follow the content: only a moving keyboard needs it.
    return moving ? bindings : bindings.filter(({ prop }) => prop !== 'height');
  }, [open, version, lift, moving, reserve, slot]);

  // Becomes the host's bottom padding. With the box aligned to the end, it alone decides where the
  // lower edge stands.
  const bottom = lift + roomBelow(geometry.current);
  // False until there is a lift and a measured host. With a host of 800, a bottom of 408 and a
  // reserve of 16, the card may be 376 high, or `LEAST_BOX_HEIGHT` if that is more.
  const lifted = lift > 0 &&
    geometry.current.hostHeight > 0 && {
      bottom,
      maxHeight: Math.max(LEAST_BOX_HEIGHT, geometry.current.hostHeight - bottom - reserve),
    };
  return { bind, lifted, onHostLayout, onBoxLayout };
}

export function DialogTitle({ style, ...text }: TextProps) {
  const styled = useStyled();
  return <Text role="heading" {...text} style={styled([styles.title, style])} />;
}

export function DialogDescription({ style, ...text }: TextProps) {
  const styled = useStyled();
  return <Text {...text} style={styled([styles.description, style])} />;
}

const scrimFade = { durationMs: FADE_MS, easing: 'easeOut', props: [{ p: 'opacity', from: 0, to: 1 }] } as const;
/**
 * `progress` runs between the two ends: 0 is transparent at 96 percent of the size, 1 is the full
 * card. Closing plays the same way back.
 */
const cardFade = {
  durationMs: FADE_MS,
  easing: 'easeOut',
  props: [
    { p: 'opacity', from: 0, to: 1 },
    { p: 'scale', from: 0.96, to: 1 },
  ],
} as const;

const styles = StyleSheet.create({
  // One below the host's `zIndex`, so the card lies above the scrim.
  scrim: ({ colors }) => ({ ...StyleSheet.absoluteFill, zIndex: 9998, backgroundColor: colors.scrim }),
  // The insets keep the card clear of the screen's unusable edges. While lifted, the content
  // overrides `justifyContent` and `paddingBottom` from here.
  host: ({ theme, insets }) => ({
    ...StyleSheet.absoluteFill,
    zIndex: 9999,
    alignItems: 'center',
    justifyContent: 'center',
    paddingTop: theme.spacing['4'] + insets.top,
    paddingBottom: theme.spacing['4'] + insets.bottom,
    paddingLeft: theme.spacing['4'] + insets.left,
    paddingRight: theme.spacing['4'] + insets.right,
  }),
  // The card shrinks with the box and clips itself: clipped here, it would lose its edge.
  box: { maxWidth: '100%', flexShrink: 1 },
  // Then the card's greatest height says how much room there is.
  boxLifted: { flexShrink: 0 },
  // `flexShrink` lets the card follow a box that gets lower, and `overflow` then cuts its contents
  // at the rounded edge.
  card: ({ theme, colors }) => ({
    flexShrink: 1,
    minWidth: 280,
    maxWidth: '100%',
    overflow: 'hidden',
    backgroundColor: colors.surface,
    borderRadius: theme.borderRadius.xl,
    boxShadow: theme.shadows.modal,
  }),
  title: ({ theme, colors }) => ({
    fontSize: theme.fontSize.lg,
    fontWeight: theme.fontWeight.semibold,
    color: colors.text,
  }),
  description: ({ theme, colors }) => ({
    marginTop: theme.spacing.xs,
    fontSize: theme.fontSize.body,
    color: colors['muted-foreground'],
  }),
});
