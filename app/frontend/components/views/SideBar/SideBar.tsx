/*
 * Draws a panel that slides in from the docked side and gives way to the keyboard. `barFrame`
 * turns window, insets and retraction into a place, `useKeyboardRoom` adds whether the panel
 * follows the keyboard and how far the layout is lifted, and the layout callbacks supply the
 * measured heights. Out of these three come the native bindings and the styles that have to agree
 * with them. State also runs in a circle: a full panel in a short window retracts the chrome,
 * which makes the frame taller, so the retraction is held until the panel closes or the window is
 * no longer short.
 */
import { __iconData as closeIcon } from 'lucide-react-native/icons/x';
import { createContext, type ReactNode, useContext, useEffect, useMemo, useRef } from 'react';
import { type LayoutChangeEvent, View } from 'react-native';
import { BLOCK_RADIUS, CHROME_INSET } from '#/components/ui/chromeMetrics';
import { IconButton } from '#/components/ui/IconButton';
import { useBackButton } from '#/components/ui/useBackButton';
import { useHiddenWhenOut } from '#/components/ui/useHiddenWhenOut';
import { useVynBoolState, useVynState, VynAnimatedView, VynBind, type VynBinding } from '#/native-package';
import { SIDEBAR_W, useDockSide } from '#/state/sidebarDock';
import { StyleSheet, usePlivex, useStyled } from '#/styling';
import { useCoversChrome } from './chromeRetract';
import {
  barFrame,
  EDGE,
  followFull,
  followHug,
  hugLimit,
  isShortWindow,
  type KeyboardBindings,
} from './sideBarGeometry';
import { useKeyboardRoom } from './useKeyboardRoom';

export interface SideBarProps {
  visible: boolean;
  onClose(): void;
  /** Shown beside the close button. */
  header?: ReactNode;
  /**
   * The wanted width. `barWidth` reduces it in narrow windows: 320 wanted in a window of 300 with
   * insets of 8 gives 284, and the limit never falls below 240.
   */
  width?: number;
  /** As tall as its content, at the bottom of the room it has; else it fills that room. */
  hug?: boolean;
  children?: ReactNode;
}

/**
 * Shared by all renders that follow no keyboard, so that the context value stays the same array
 * and its consumers aren't rendered again for a new empty one.
 */
const still: KeyboardBindings = { panel: [], bottom: [] };
const BottomContext = createContext<readonly VynBinding[]>(still.bottom);

/** For a `VynBind` around content that stays at the panel's visible bottom while the keyboard moves. */
export const useSideBarBottomBind = () => useContext(BottomContext);

/** The frame of every side panel. Keep it mounted and switch `visible`: hidden panels keep their state. */
export function SideBar({ visible, onClose, header, width = SIDEBAR_W, hug = false, children }: SideBarProps) {
  const styled = useStyled();
  const { settled: window, insets } = usePlivex();
  const side = useDockSide();
  // Held by the background view, which fills the content view. `useKeyboardRoom` measures it to
  // tell whether the focused field lies in this panel; `collapsable={false}` keeps Android from
  // flattening it away, which would leave nothing to measure.
  const panel = useRef<View>(null);
  useBackButton(visible, onClose);
  const [isRetracted, setRetracted] = useVynBoolState('chrome:SideBar:retract:', false);
  /** Of the bar while the keyboard is away. */
  const [barHeight, setBarHeight] = useVynState('chrome:SideBar:h:', 0);
  /** Of a hugging panel, were there room for all of it. */
  const [contentHeight, setContentHeight] = useVynState('chrome:SideBar:natH:', 0);

  const frame = barFrame(width, window, insets, isRetracted);
  // May be a new object on each render: the effect in `useKeyboardRoom` depends on the single
  // values, not on the object.
  const room = { visible, hug, barBottom: frame.bottom, windowHeight: window.height, panel };
  const { slot, isYielding, lift } = useKeyboardRoom(room);

  const covers = visible && isShortWindow(window.height);
  // Both heights are rounded, so 1 dp of difference still counts as full: 399 in a frame of 400
  // does. A content height of 0 means not measured yet.
  const isFull = !hug || (contentHeight > 0 && contentHeight >= frame.height - 1);
  useEffect(() => {
    // Once over the chrome it stays there: its content may shrink, and it would jump to and fro.
    if (!covers) setRetracted(false);
    else if (isFull) setRetracted(true);
  }, [covers, isFull, setRetracted]);
  // `visible` is asked again because the effect above resets the state only after the render that
  // hides the panel.
  useCoversChrome(isRetracted && visible);

  const onBarLayout = ({ nativeEvent: { layout } }: LayoutChangeEvent) => {
    const height = Math.round(layout.height);
    // With a lift the bar is shorter by just that lift, and storing this height would subtract the
    // keyboard twice further down.
    if (lift === 0 && height > 0) setBarHeight(height);
  };
  const onContentLayout = ({ nativeEvent: { layout } }: LayoutChangeEvent) => {
    const height = Math.round(layout.height);
    if (!hug || height <= 0) return;
    // At its limit it may be held back: then it is at least as tall as before.
    const isHeld = lift > 0 && height >= hugLimit(frame, lift) - 0.5;
    // With a frame of 700 and a lift of 300 the limit is 400. Content known to be 500 then reports
    // 400, and 500 is kept; a report of 350 is below the limit, so it is real and replaces the old
    // value.
    setContentHeight((known) => (isHeld ? Math.max(known, height) : height));
  };

  const { valueOut, bind: whenAway } = useHiddenWhenOut(0);

  const ownHeight = hug ? contentHeight : barHeight;
  // Waits for a measured height, since the bindings start from it: a full bar of 700 is cut down
  // to 160 at the least, a hugging panel to 120.
  const isFollowing = visible && isYielding && ownHeight > 0;
  const bindings = isFollowing ? (hug ? followHug : followFull)(slot, frame, ownHeight, lift) : still;

  // Width and inset take the panel just past the window's side, and 16 more keep it clear; the
  // sign picks the side.
  const away = (frame.width + CHROME_INSET + 16) * (side === 'right' ? 1 : -1);
  const slide = useMemo(
    () => ({
      spring: { damping: 30, stiffness: 280, mass: 1 },
      props: [{ p: 'translateX', from: away, to: 0 } as const],
    }),
    [away],
  );

  // Bindings cut the panel off at its bottom: its top has to stay, and its content keeps its layout.
  const limit = hugLimit(frame, lift);
  // Replaces `atBottom` while following. With a frame of 700, a lift of 300 and content of 250, a
  // margin of 150 puts the top where bottom alignment had it.
  const hugged = isFollowing && { marginTop: Math.max(0, frame.height - lift - Math.min(contentHeight, limit)) };
  const content = hug ? { maxHeight: limit } : isFollowing && { height: barHeight - lift };

  // The two binds share the work. In a full bar the outer one is cut by the keyboard bindings; in
  // a hugging panel the inner one is, while the outer stays as the band it moves in. A hidden
  // panel gives the outer one to `whenAway`. `box-none` lets touches through the empty band above
  // a hugging panel.
  return (
    <VynAnimatedView
      animConfig={slide}
      progress={visible ? 1 : 0}
      valueOut={valueOut}
      pointerEvents={!visible ? 'none' : hug ? 'box-none' : 'auto'}
      onLayout={onBarLayout}
      style={styled([
        styles.bar,
        !hug && styles.clipped,
        { top: frame.top, bottom: frame.bottom + lift, width: frame.width, [side]: CHROME_INSET },
      ])}
    >
      <VynBind
        testID={hug ? 'kbtrace-band' : 'kbtrace-clip'}
        bind={!visible ? whenAway : hug ? still.panel : bindings.panel}
        pointerEvents="box-none"
        style={styled([styles.frame, !hug ? styles.clipped : !isFollowing && styles.atBottom])}
      >
        <VynBind
          testID={hug ? 'kbtrace-hug' : undefined}
          bind={hug ? bindings.panel : still.panel}
          pointerEvents="box-none"
          style={styled(hug ? [styles.clipped, styles.hugged, hugged] : styles.frame)}
        >
          <View onLayout={onContentLayout} style={styled(content ? [styles.unshrunk, content] : styles.frame)}>
            <View ref={panel} collapsable={false} pointerEvents="none" style={styled(styles.background)} />
            <SideBarHeader onClose={onClose}>{header}</SideBarHeader>
            <BottomContext value={bindings.bottom}>{children}</BottomContext>
            <View testID={EDGE} pointerEvents="none" style={styled(styles.edge)} />
          </View>
        </VynBind>
      </VynBind>
    </VynAnimatedView>
  );
}

export function SideBarHeader({ onClose, children }: Pick<SideBarProps, 'onClose' | 'children'>) {
  const styled = useStyled();
  return (
    <View style={styled(styles.header)}>
      <View style={styled(styles.headerContent)}>{children}</View>
      <IconButton icon={closeIcon} accessibilityLabel="Close panel" onPress={onClose} />
    </View>
  );
}

/**
 * `unshrunk` matters when a binding cuts the parent's height: the content would otherwise be
 * squeezed, where now the clipped parent merely hides its lower part.
 */
const styles = StyleSheet.create({
  bar: { position: 'absolute', zIndex: 30, elevation: 30, borderRadius: BLOCK_RADIUS },
  clipped: { overflow: 'hidden', borderRadius: BLOCK_RADIUS },
  frame: { flex: 1 },
  atBottom: { justifyContent: 'flex-end' },
  hugged: { flexShrink: 1 },
  unshrunk: { flexShrink: 0 },
  background: ({ colors }) => ({
    ...StyleSheet.absoluteFill,
    backgroundColor: colors.surface,
    borderRadius: BLOCK_RADIUS,
  }),
  // Rendered after the children, so the border lies over them. `cut` finds this view by its testID
  // and shortens it with the panel, which keeps the lower border line in sight.
  edge: ({ theme, colors }) => ({
    ...StyleSheet.absoluteFill,
    borderWidth: theme.borderWidth.thin,
    borderColor: colors.edge,
    borderRadius: BLOCK_RADIUS,
  }),
  header: ({ theme, colors }) => ({
    flexDirection: 'row',
    alignItems: 'center',
    gap: theme.spacing.md,
    paddingVertical: theme.spacing.md,
    paddingLeft: theme.spacing.lg,
    paddingRight: theme.spacing.md,
    borderBottomWidth: theme.borderWidth.thin,
    borderBottomColor: colors.border,
  }),
  // Takes the width that the close button leaves, and may get narrower than its content, so a long
  // title doesn't push the button out.
  headerContent: ({ theme }) => ({
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: theme.spacing.sm,
    minWidth: 0,
  }),
});
