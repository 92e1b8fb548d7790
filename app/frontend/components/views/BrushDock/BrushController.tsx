/*
 * Shows a dock with a family's brushes in a scrolling row, above it tabs that switch between the
 * settings of the current brush. The owner holds `open`, the family and the active brush; picks,
 * closing and new settings go back to it through callbacks, while the sliders speak to the engine
 * themselves. Where the dock stands follows from window size, insets, the puck's corner and its
 * own measured height, which returns through `onLayout` and causes another render. Two nested
 * animated views add up their shifts: the outer one slides the dock in and out, the inner one
 * moves it aside for a panel.
 */
import { __iconData as closeIcon } from 'lucide-react-native/icons/x';
import { memo, useEffect, useLayoutEffect, useMemo, useRef } from 'react';
import { type LayoutChangeEvent, ScrollView, View } from 'react-native';
import { TOAST_FREE } from '#/components/ui/app/Toast';
import { BLOCK_RADIUS, CHROME_GAP, CHROME_INSET, chromeBottomInset, SEG_H } from '#/components/ui/chromeMetrics';
import { IconButton } from '#/components/ui/IconButton';
import { Tabs, TabsList, TabsTrigger } from '#/components/ui/Tabs';
import { Text } from '#/components/ui/Text';
import { useHiddenWhenOut } from '#/components/ui/useHiddenWhenOut';
import type { BrushRow } from '#/lib/brushCatalog';
import {
  setVynValue,
  useVynBoolState,
  useVynJsonState,
  useVynState,
  useVynValueState,
  VynAnimatedView,
  VynBind,
} from '#/native-package';
import { PUCK_CORNER_CODE } from '#/state/canvas/chromeGeometry';
import { PUCK_CORNER } from '#/state/canvas/uiSlots';
import { ANY_PANEL, SIDEBAR_W, useDockSide } from '#/state/sidebarDock';
import { StyleSheet, usePlivex, useStyled } from '#/styling';
import { BrushCard } from './BrushCard';
import { FlexibilitySlider, SliceOptions, WidthSlider } from './BrushControls';
import { BRUSH_CARD_DIMS, cardGeometry } from './cardGeometry';
import { type DockTab, isSliceBrush, NUDGE_BRUSH, tabFor } from './dockRules';
import { stripFamily } from './stripFamily';

export interface BrushControllerProps {
  /**
   * Closing doesn't unmount anything: the dock slides out and lets touches through.
   */
  open: boolean;
  onClose(): void;
  familyName: string;
  brushes: readonly BrushRow[];
  /**
   * May be null or name a brush that isn't among `brushes`; no card is marked then.
   */
  activeBrushId: string | null;
  onPick(brushId: string): void;
  /** The dock has given the engine another width or smoothness. */
  onConfigChange(changed: { width?: number; smoothness?: number }): void;
  /** From the bottom edge, dp, where the dock doesn't hang from the top. */
  bottom?: number;
}

/**
 * The distance from a window edge that leaves room for one row of chrome and a gap; used at the
 * top and, by default, at the bottom.
 */
const FROM_EDGE = CHROME_INSET + SEG_H + CHROME_GAP;
const spring = { damping: 30, stiffness: 280, mass: 1 };
/**
 * Computed once, since the dimensions are constants. A preview of 64 gives R = 31, a name band of
 * 13 and a centre at 44; the flat bottom lies at 44 + 31 × 0.44 = 57.64, so `cardH` is 59.64.
 */
const card = cardGeometry(BRUSH_CARD_DIMS);

/** The dock with the brushes of one family and the settings of the current brush. Keep it mounted and switch `open`. */
export const BrushController = memo((props: BrushControllerProps) => {
  const { open, onClose, familyName, brushes, activeBrushId, onPick, onConfigChange, bottom } = props;
  const styled = useStyled();
  const { settled, insets, breakpoint } = usePlivex();
  // Never wider than a side panel. In a small window it leaves the inset free on both sides, but
  // stops shrinking at 240.
  const width = Math.min(SIDEBAR_W, Math.max(240, settled.width - 2 * CHROME_INSET));
  // Comes from `onLayout` below. While it is still 0, `highest` is too large by the dock's real
  // height, and the place is corrected after the measurement.
  const [height, setHeight] = useVynState('chrome:BrushController:height', 0);
  // A phone on its side has less room over the puck than the dock needs.
  const highest = settled.height - insets.top - FROM_EDGE - height;
  // `highest` is the distance from the bottom at which the dock's top edge meets the top limit. In
  // a window 390 high with a limit of 60, it is 330 minus the height, so a wish for 336 gives way
  // to it.
  const fromBottom = Math.min(bottom ?? chromeBottomInset(insets) + FROM_EDGE, highest);
  // A narrow window has room only on the other side of the puck.
  const isPuckBelow = useVynValueState(PUCK_CORNER) >= PUCK_CORNER_CODE.bl;
  // `Math.min` returns one of its arguments unchanged, so the exact comparison tells whether the
  // dock was pushed against its upper limit. Hanging it from the top then gives the same place
  // without relying on the measured height. The puck test needs the codes of the bottom corners to
  // be no smaller than `bl`.
  const isAtTop = (breakpoint.down('xl') && isPuckBelow) || fromBottom === highest;
  const place = isAtTop ? { top: insets.top + FROM_EDGE } : { bottom: fromBottom };
  // Toasts have to make room only for an open dock at the top; one at the bottom or closed claims
  // nothing.
  const toastFree = open && isAtTop ? height + CHROME_GAP : 0;
  // The cleanup gives the room back when the dock unmounts; otherwise the toasts would stay pushed
  // down by a dock that is gone.
  useEffect(() => {
    setVynValue(TOAST_FREE, toastFree);
    return () => setVynValue(TOAST_FREE, 0);
  }, [toastFree]);

  // The slot holds a number, not a boolean, so half and above counts as open.
  const isPanelOpen = useVynValueState(ANY_PANEL) >= 0.5;
  const panelSide = useDockSide();
  // The dock hangs on the right, so a panel on the left isn't in its way. `open` matters too: a
  // closed dock that still moved aside would be drawn back towards the window by the inner shift.
  const isBesidePanel = open && isPanelOpen && panelSide === 'right';
  // The dock stands `CHROME_INSET` from the right edge, so its width plus that inset brings it
  // just outside, and 16 more takes it clear. The config changes only with the width.
  const slide = useMemo(() => slideAlong(width + CHROME_INSET + 16, 0), [width]);

  // The outer view reports its progress into `valueOut`, and `bind` uses it to hide the content
  // once the dock is out.
  const { valueOut, bind } = useHiddenWhenOut(0);

  // Keeps the cards from being built before the dock is first opened. It is never set back, so
  // later openings find them mounted.
  const [wasOpened, setOpened] = useVynBoolState('chrome:BrushController:everOpened', false);
  // A layout effect runs before the screen is painted, so the flag is set ahead of the first
  // picture of the open dock.
  useLayoutEffect(() => {
    if (open) setOpened(true);
  }, [open, setOpened]);

  // Undefined if the current brush belongs to another family; the tabs and the width slider then
  // work with their defaults.
  const active = brushes.find(({ id }) => id === activeBrushId);
  const [chosenTab, setTab] = useVynJsonState<DockTab>('chrome:BrushController:wsTab', 'width');
  // Derived and not stored back, so the choice survives a brush that lacks the tab: with
  // 'flexibility' chosen, a slice brush shows 'width', and the next ordinary brush shows
  // 'flexibility' again.
  const tab = tabFor(active, chosenTab);

  // The list stays mounted when the family changes and would otherwise keep the old scroll offset;
  // the effect below sets it to 0 without animation.
  const list = useRef<ScrollView>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another family starts with its first brush
  useEffect(() => list.current?.scrollTo({ x: 0, animated: false }), [familyName]);

  return (
    <VynAnimatedView
      testID="brush-dock"
      animConfig={slide}
      progress={open ? 1 : 0}
      animateMount={false}
      valueOut={valueOut}
      pointerEvents={open ? 'box-none' : 'none'}
      onLayout={({ nativeEvent }: LayoutChangeEvent) => setHeight(Math.round(nativeEvent.layout.height))}
      style={[styles.dock, place, { width }]}
    >
      <VynBind bind={bind} pointerEvents="box-none">
        <VynAnimatedView
          animConfig={besidePanel}
          progress={isBesidePanel ? 1 : 0}
          animateMount={false}
          style={styled(styles.body)}
        >
          <View style={styled(styles.header)}>
            <Text numberOfLines={1} style={styled(styles.family)}>
              {familyName}
            </Text>
            <Text style={styled(styles.count)}>{brushes.length === 1 ? '1 brush' : `${brushes.length} brushes`}</Text>
            <Tabs size="sm" value={tab} onValueChange={(next: DockTab) => setTab(next)}>
              <TabsList>
                <TabsTrigger value="width">Width</TabsTrigger>
                {isSliceBrush(active) ? (
                  <TabsTrigger value="options">Options</TabsTrigger>
                ) : (
                  <TabsTrigger value="flexibility" disabled={active?.id === NUDGE_BRUSH}>
                    Flexibility
                  </TabsTrigger>
                )}
              </TabsList>
            </Tabs>
            <IconButton icon={closeIcon} size="sm" accessibilityLabel="Close brushes" onPress={onClose} />
          </View>
          <View style={styled(styles.controls)}>
            {tab === 'width' && <WidthSlider brush={active} dockWidth={width} onConfigChange={onConfigChange} />}
            {tab === 'flexibility' && <FlexibilitySlider dockWidth={width} onConfigChange={onConfigChange} />}
            {tab === 'options' && <SliceOptions />}
          </View>
          <ScrollView
            ref={list}
            horizontal
            showsHorizontalScrollIndicator={false}
            keyboardShouldPersistTaps="handled"
            style={styles.list}
            contentContainerStyle={styles.cards}
          >
            {wasOpened &&
              brushes.map((brush) => (
                <BrushCard
                  key={brush.id}
                  brush={brush}
                  displayName={stripFamily(brush.name, familyName)}
                  active={brush.id === activeBrushId}
                  onPick={onPick}
                  geo={card}
                />
              ))}
          </ScrollView>
        </VynAnimatedView>
      </VynBind>
    </VynAnimatedView>
  );
});

/**
 * Progress 0 stands for `from` and 1 for `to`.
 */
function slideAlong(from: number, to: number) {
  return { spring, props: [{ p: 'translateX', from, to }] } as const;
}
/**
 * The shift is a full panel plus a gap, whatever the dock's own width, so it can be built once.
 */
const besidePanel = slideAlong(0, -(SIDEBAR_W + CHROME_GAP));

/**
 * The same paddings go into the list's height and its content: 59.64 + 6 + 2 = 67.64, just enough
 * for a card. Change them together or the cards get cut off.
 */
const { gap, listPadV, listPadB } = BRUSH_CARD_DIMS;

const styles = StyleSheet.create({
  dock: { position: 'absolute', right: CHROME_INSET, zIndex: 30, elevation: 30 },
  // The hidden overflow cuts the scrolling cards at the rounded corners.
  body: ({ theme, colors }) => ({
    overflow: 'hidden',
    backgroundColor: colors.surface,
    borderRadius: BLOCK_RADIUS,
    borderWidth: theme.borderWidth.thin,
    borderColor: colors.edge,
  }),
  header: ({ theme }) => ({
    flexDirection: 'row',
    alignItems: 'center',
    gap: theme.spacing.md,
    paddingTop: theme.spacing.sm,
    paddingLeft: 12,
    paddingRight: theme.spacing.sm,
  }),
  // Shrinks, so that a long family name is shortened before the tabs and the close button lose
  // their room.
  family: ({ theme, colors }) => ({
    flexShrink: 1,
    fontSize: theme.fontSize.sm,
    fontWeight: theme.fontWeight.bold,
    textTransform: 'uppercase',
    letterSpacing: 0.6,
    color: colors.text,
  }),
  // Takes the free width and thereby pushes the tabs and the close button to the right end.
  count: ({ theme, colors }) => ({
    flexGrow: 1,
    fontSize: theme.fontSize.label,
    color: colors['muted-foreground'],
  }),
  controls: { height: 36, flexDirection: 'row', alignItems: 'center', justifyContent: 'center', paddingHorizontal: 12 },
  list: { height: card.cardH + listPadV + listPadB, flexGrow: 0 },
  cards: { alignItems: 'center', gap, paddingHorizontal: 12, paddingTop: listPadV, paddingBottom: listPadB },
});
