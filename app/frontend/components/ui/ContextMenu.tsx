/*
 * Builds a menu that opens at a pressed point, with plain, checkbox and radio entries and
 * submenus. The root holds whether it is open and where; a trigger writes both through `openAt`,
 * and the content reads them and draws a panel in a portal. Root menu and submenu share
 * `useMenuPanel`, which measures the panel once per opening, then moves it inside the window and
 * converts the place to the portal host's coordinates. Contexts are provided again inside each
 * portal, so entries can still reach the menu they belong to. Closing the root closes its submenus
 * too.
 */
import { __iconData as tickIcon } from 'lucide-react-native/icons/check';
import { __iconData as chevronIcon } from 'lucide-react-native/icons/chevron-right';
import { createContext, type ReactNode, useContext, useEffect, useRef } from 'react';
import {
  type LayoutChangeEvent,
  Pressable,
  type PressableProps,
  ScrollView,
  type StyleProp,
  View,
  type ViewProps,
  type ViewStyle,
} from 'react-native';
import { useVynBoolState, useVynJsonState, VynAnimatedView } from '#/native-package';
import { getSettledWindow, StyleSheet, type TokenStore, useStyled } from '#/styling';
import { HoldRing } from './contextMenu/HoldRing';
import { type OpenRef, type Point, useHold } from './contextMenu/hold';
import { useControllable } from './controllable';
import { useFloatingAnimation } from './floating/animation';
import { floatingStyles, PressCatcher, wholeWidth } from './floating/panel';
import { Icon } from './Icon';
import { Portal } from './Portal';
import { isPlainText } from './plainText';
import { getPortalHostRect, type HostRect } from './portalHost';
import { Text } from './Text';
import { useBackButton } from './useBackButton';

/**
 * Least distance between a panel and the window's edge. It limits both the place and the greatest
 * size, so a panel of the full allowed size still fits exactly.
 */
const MARGIN = 8;

interface ContextMenuRoot {
  open: boolean;
  /** Where the menu opens in the window; null until the first time. */
  position: Point | null;
  /** The pressed point in the trigger's own coordinates. */
  triggerPress: Point | null;
  openAt(position: Point, triggerPress: Point): void;
  close(): void;
}

const nothing = () => {};

/**
 * Without a `ContextMenu` around them, parts see a closed menu, and their calls to open or close
 * it do nothing.
 */
const RootContext = createContext<ContextMenuRoot>({
  open: false,
  position: null,
  triggerPress: null,
  openAt: nothing,
  close: nothing,
});

export const useContextMenuRoot = () => useContext(RootContext);

export interface ContextMenuProps {
  /**
   * Sets no position. Opened by this prop alone, the menu shows nothing until a trigger has called
   * `openAt` once, because the panel needs a point.
   */
  open?: boolean;
  defaultOpen?: boolean;
  onOpenChange?(open: boolean): void;
  children?: ReactNode;
}

/** A menu that opens where an element is held or clicked with the secondary button. */
export function ContextMenu({ open: given, defaultOpen = false, onOpenChange, children }: ContextMenuProps) {
  const own = useVynBoolState('ui:ContextMenu:uncontrolled', defaultOpen);
  const [open = false, setOpen] = useControllable(given, own, onOpenChange);
  const [position, setPosition] = useVynJsonState<Point | null>('ui:ContextMenu:position', null);
  const [triggerPress, setTriggerPress] = useVynJsonState<Point | null>('ui:ContextMenu:triggerPress', null);
  const root: ContextMenuRoot = {
    open,
    position,
    triggerPress,
    // Both points are set along with `open`, so the content has a place as soon as it opens.
    openAt(at, press) {
      setPosition(at);
      setTriggerPress(press);
      setOpen(true);
    },
    // Leaves the points as they are: the panel still needs its place while it fades out.
    close: () => setOpen(false),
  };
  return <RootContext value={root}>{children}</RootContext>;
}

export interface ContextMenuTriggerProps {
  /** Accepted for likeness with other triggers: the view around the children is the same. */
  asChild?: boolean;
  holdMs?: number;
  /**
   * How far the finger may stray from the pressed point before the hold is given up.
   */
  maxMoveDp?: number;
  showProgressRing?: boolean;
  disabled?: boolean;
  style?: StyleProp<ViewStyle>;
  /** Asked once per press, `gateDelayMs` into it; false forbids the menu. */
  shouldOpenAfterDelay?(): boolean;
  gateDelayMs?: number;
  /**
   * Filled with a function that opens the menu at given coordinates, for callers that have their
   * own gesture; null while the trigger is disabled.
   */
  openRef?: OpenRef;
  children?: ReactNode;
}

export function ContextMenuTrigger({
  asChild: _,
  holdMs = 550,
  maxMoveDp = 14,
  showProgressRing = true,
  gateDelayMs = 120,
  style = styles.trigger,
  children,
  ...options
}: ContextMenuTriggerProps) {
  const styled = useStyled();
  const { open, openAt } = useContext(RootContext);
  // `options` carries `disabled`, `shouldOpenAfterDelay` and `openRef` on to the hook unchanged.
  // `pressPos` decides whether the ring is drawn.
  const { view, handlers, pressPos, progressSlot } = useHold({
    ...options,
    holdMs,
    maxMoveDp,
    gateDelayMs,
    // A hold while the menu is open is ignored, so the open menu doesn't jump to another point.
    onHeld: (position, press) => void (open || openAt(position, press)),
  });
  return (
    <View ref={view} {...handlers} style={styled(style)}>
      {children}
      {showProgressRing && pressPos && <HoldRing at={pressPos} progressSlot={progressSlot} holdMs={holdMs} />}
    </View>
  );
}

/** Keeps a box inside the window; one that is too large shows its upper left corner. */
export function clampMenuPos(x: number, y: number, w: number, h: number, margin = MARGIN): Point {
  // In a window 400 wide, a box of 180 wanted at 300 goes to 400 - 180 - 8 = 212. A box of 500
  // would get -108. The outer `Math.max` raises that to 8, which is why the order of the two calls
  // matters.
  const { width, height } = getSettledWindow();
  return {
    x: Math.max(margin, Math.min(x, width - w - margin)),
    y: Math.max(margin, Math.min(y, height - h - margin)),
  };
}

interface MenuPanelOptions {
  open: boolean;
  /** The wanted corner, in the window. */
  at: Point | null;
  sizeSlot: string;
}

/** A panel at a point. Null while there is nothing to show. */
function useMenuPanel({ open, at, sizeSlot }: MenuPanelOptions) {
  // Null until the panel has been laid out. The animation is told so through `measured`, and the
  // place is not clamped until then.
  const [size, setSize] = useVynJsonState<{ w: number; h: number } | null>(sizeSlot, null);
  const { mounted, animConfig, progress } = useFloatingAnimation({ open, measured: size !== null });
  useEffect(() => {
    // Each opening measures anew.
    if (!mounted) setSize(null);
  }, [mounted, setSize]);
  // Stays below the hooks, which have to run on each render whether or not there is a panel.
  if (!mounted || !at) return null;
  // The first layout happens at the wanted corner, since clamping needs the size that this layout
  // yields.
  const { x, y } = size ? clampMenuPos(at.x, at.y, size.w, size.h) : at;
  // The point is in window coordinates, but `left` and `top` count from the portal host. With a
  // host that starts at y 40, a point at y 200 becomes `top` 160. An unknown host counts as
  // starting at 0.
  const host = getPortalHostRect();
  // Keeps the first size and ignores later layouts, so the panel stays put if its contents change
  // while it is open. The size is cleared once the panel is unmounted.
  const onLayout = ({ nativeEvent: { layout } }: LayoutChangeEvent) =>
    setSize((known) => known ?? { w: layout.width, h: layout.height });
  // While the panel fades out it is still mounted, but `pointerEvents` is already 'none', so its
  // entries can't be chosen any more.
  return {
    animConfig,
    progress,
    onLayout,
    pointerEvents: open ? 'auto' : 'none',
    place: { left: x - (host?.x ?? 0), top: y - (host?.y ?? 0) },
  } as const;
}

interface MenuPanelProps {
  panel: NonNullable<ReturnType<typeof useMenuPanel>>;
  minWidth: number;
  maxHeight?: number;
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
}

/**
 * `place` goes into the style; the rest of the panel is spread onto the animated view as props.
 */
function MenuPanel({ panel: { place, ...view }, minWidth, maxHeight, style, children }: MenuPanelProps) {
  const styled = useStyled();
  const { width, height } = getSettledWindow();
  // In a window 800 high the limit is 784: without `maxHeight`, and also with one of 1000. A
  // `maxHeight` of 300 stays 300. Longer contents scroll.
  const room = { maxWidth: width - 2 * MARGIN, maxHeight: Math.min(maxHeight ?? height, height - 2 * MARGIN) };
  return (
    <VynAnimatedView
      role="menu"
      aria-modal={view.pointerEvents === 'auto'}
      {...view}
      style={styled([floatingStyles.panel, styles.panel, wholeWidth(place), { minWidth, ...room, ...place }, style])}
    >
      <ScrollView bounces={false} showsVerticalScrollIndicator={false} keyboardShouldPersistTaps="handled">
        {children}
      </ScrollView>
    </VynAnimatedView>
  );
}

export interface ContextMenuContentProps {
  offsetX?: number;
  offsetY?: number;
  /** Accepted for likeness with other menus: a closed menu shows nothing. */
  forceMount?: boolean;
  hostName?: string;
  minWidth?: number;
  /** In a low window the menu is lower still. */
  maxHeight?: number;
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
}

export function ContextMenuContent({
  offsetX = 0,
  offsetY = 0,
  hostName,
  minWidth = 180,
  maxHeight,
  style,
  children,
}: ContextMenuContentProps) {
  const root = useContext(RootContext);
  const { open, position, close } = root;
  // The back button closes the root menu, and any open submenu follows through the effect in
  // `ContextMenuSub`.
  useBackButton(open, close);
  // The offsets are added before clamping, so they can't push the panel out of the window.
  const at = position && { x: position.x + offsetX, y: position.y + offsetY };
  const panel = useMenuPanel({ open, at, sizeSlot: 'ui:ContextMenuContent:size' });
  if (!panel) return null;
  return (
    <Portal hostName={hostName}>
      <RootContext value={root}>
        {open && <PressCatcher onPress={close} />}
        <MenuPanel panel={panel} minWidth={minWidth} maxHeight={maxHeight} style={style}>
          {children}
        </MenuPanel>
      </RootContext>
    </Portal>
  );
}

export interface ContextMenuItemProps extends Omit<PressableProps, 'onPress' | 'style' | 'children' | 'disabled'> {
  variant?: 'default' | 'destructive';
  disabled?: boolean;
  /**
   * Set to false, the menu stays open after a choice, for example to tick several checkboxes in a
   * row.
   */
  closeOnSelect?: boolean;
  onSelect?(): void;
  /**
   * Sits in a slot 20 wide that is kept even when empty, so that labels line up between entries
   * with and without a tick.
   */
  leftSlot?: ReactNode;
  rightSlot?: ReactNode;
  style?: StyleProp<ViewStyle>;
  /**
   * Plain text gets the label style with the variant's colour. Other content is only put into a
   * flexible view and has to bring its own styles.
   */
  children?: ReactNode;
}

export function ContextMenuItem({
  variant = 'default',
  disabled = false,
  closeOnSelect = true,
  onSelect,
  leftSlot,
  rightSlot,
  style,
  children,
  ...row
}: ContextMenuItemProps) {
  const styled = useStyled();
  const { close } = useContext(RootContext);
  // The caller's handler runs before the menu closes. `disabled` and `onPress` come after `row` in
  // the element, so `row` can't replace them, whereas it may replace `role`, as checkbox and radio
  // entries do.
  const press = () => {
    onSelect?.();
    if (closeOnSelect) close();
  };
  return (
    <Pressable
      role="menuitem"
      android_ripple={{ color: styled.prop(({ colors }) => colors['active-bg']) }}
      {...row}
      disabled={disabled}
      onPress={press}
      style={styled([styles.item, disabled && styles.itemOff, style])}
    >
      <View style={styles.slot}>{leftSlot}</View>
      {isPlainText(children) ? (
        <Text
          style={styled([
            styles.itemLabel,
            variant === 'destructive' && styles.itemLabelDestructive,
            disabled && styles.itemLabelOff,
          ])}
        >
          {children}
        </Text>
      ) : (
        <View style={styles.itemBody}>{children}</View>
      )}
      <View style={styles.slot}>{rightSlot}</View>
    </Pressable>
  );
}

export interface ContextMenuCheckboxItemProps extends Omit<ContextMenuItemProps, 'leftSlot'> {
  checked?: boolean;
  onCheckedChange?(checked: boolean): void;
}

export function ContextMenuCheckboxItem({
  checked = false,
  onCheckedChange,
  onSelect,
  ...item
}: ContextMenuCheckboxItemProps) {
  return (
    <ContextMenuItem
      role="checkbox"
      aria-checked={checked}
      {...item}
      onSelect={() => {
        // Passes on the wanted state and stores nothing: the tick changes once the caller hands
        // back a new `checked`.
        onCheckedChange?.(!checked);
        onSelect?.();
      }}
      leftSlot={<View style={styles.tick}>{checked && <Icon as={tickIcon} size={14} color={activeColor} />}</View>}
    />
  );
}

interface RadioGroup {
  value?: string;
  onValueChange?(value: string): void;
}

/**
 * Outside a group `value` is undefined, so no radio entry is selected, and choosing one runs just
 * its own `onSelect`.
 */
const RadioContext = createContext<RadioGroup>({});

export function ContextMenuRadioGroup({ value, onValueChange, children }: RadioGroup & { children?: ReactNode }) {
  return <RadioContext value={{ value, onValueChange }}>{children}</RadioContext>;
}

export interface ContextMenuRadioItemProps extends Omit<ContextMenuItemProps, 'leftSlot'> {
  value: string;
}

export function ContextMenuRadioItem({ value, onSelect, ...item }: ContextMenuRadioItemProps) {
  const styled = useStyled();
  const group = useContext(RadioContext);
  const selected = group.value === value;
  return (
    <ContextMenuItem
      role="radio"
      aria-checked={selected}
      {...item}
      onSelect={() => {
        // Also called when the entry is already selected, so the group's handler has to bear the
        // same value twice.
        group.onValueChange?.(value);
        onSelect?.();
      }}
      leftSlot={<View style={styled(styles.radio)}>{selected && <View style={styled(styles.radioDot)} />}</View>}
    />
  );
}

export function ContextMenuLabel({ children }: { children?: ReactNode }) {
  const styled = useStyled();
  return <Text style={styled(styles.label)}>{children}</Text>;
}

export function ContextMenuSeparator({ style }: Pick<ViewProps, 'style'>) {
  const styled = useStyled();
  return <View style={styled([styles.separator, style])} />;
}

export function ContextMenuGroup(props: ViewProps) {
  return <View {...props} />;
}

/**
 * What a submenu's trigger and its content share: the trigger writes the rectangle, the content
 * places itself by it.
 */
interface SubMenu {
  open: boolean;
  triggerRect: HostRect | null;
  setTriggerRect(rect: HostRect): void;
  openSub(): void;
  closeSub(): void;
}

const SubContext = createContext<SubMenu>({
  open: false,
  triggerRect: null,
  setTriggerRect: nothing,
  openSub: nothing,
  closeSub: nothing,
});

export function ContextMenuSub({ children }: { children?: ReactNode }) {
  const root = useContext(RootContext);
  const [open, setOpen] = useVynBoolState('ui:ContextMenuSub:open', false);
  const [triggerRect, setTriggerRect] = useVynJsonState<HostRect | null>('ui:ContextMenuSub:triggerRect', null);
  // Otherwise a submenu left open would show again as soon as the root menu is next opened.
  useEffect(() => {
    if (!root.open) setOpen(false);
  }, [root.open, setOpen]);
  const sub = {
    open,
    triggerRect,
    setTriggerRect,
    openSub: () => setOpen(true),
    closeSub: () => setOpen(false),
  };
  return <SubContext value={sub}>{children}</SubContext>;
}

export function ContextMenuSubTrigger({
  onSelect,
  ...item
}: Omit<ContextMenuItemProps, 'rightSlot' | 'closeOnSelect'>) {
  const { open, setTriggerRect, openSub } = useContext(SubContext);
  // On a view around the entry, because `ContextMenuItem` passes no ref on to its row.
  const row = useRef<View>(null);
  const select = () => {
    onSelect?.();
    // The rectangle arrives in a callback, and the submenu opens only there, so it never opens at
    // the place of an earlier measurement. It is measured at each choice, since the root panel may
    // have moved or scrolled. A second choice measures again but doesn't close the submenu.
    row.current?.measureInWindow((x, y, width, height) => {
      setTriggerRect({ x, y, width, height });
      openSub();
    });
  };
  return (
    <View ref={row}>
      <ContextMenuItem
        aria-expanded={open}
        {...item}
        closeOnSelect={false}
        onSelect={select}
        rightSlot={<Icon as={chevronIcon} size={14} color={mutedColor} />}
      />
    </View>
  );
}

export interface ContextMenuSubContentProps {
  hostName?: string;
  minWidth?: number;
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
}

export function ContextMenuSubContent({ hostName, minWidth = 180, style, children }: ContextMenuSubContentProps) {
  // Provided again in the portal so that choosing an entry here closes the root menu, and the
  // submenu with it.
  const root = useContext(RootContext);
  const sub = useContext(SubContext);
  const { open, triggerRect } = sub;
  // Four to the right of the entry, level with its top: an entry at x 100 with a width of 180
  // gives 284. Where the window has no room there, clamping moves the panel left, over the root
  // menu.
  const at = triggerRect && { x: triggerRect.x + triggerRect.width + 4, y: triggerRect.y };
  const panel = useMenuPanel({ open, at, sizeSlot: 'ui:ContextMenuSubContent:size' });
  if (!panel) return null;
  return (
    <Portal hostName={hostName}>
      <RootContext value={root}>
        <SubContext value={sub}>
          <MenuPanel panel={panel} minWidth={minWidth} style={style}>
            {children}
          </MenuPanel>
        </SubContext>
      </RootContext>
    </Portal>
  );
}

const activeColor = ({ colors }: TokenStore) => colors['active-foreground'];
const mutedColor = ({ colors }: TokenStore) => colors['muted-foreground'];

/**
 * Plain objects are fixed; functions get the theme and colours from `useStyled`, so these have to
 * go through `styled`.
 */
const styles = StyleSheet.create({
  trigger: { flex: 1 },
  panel: ({ theme }) => ({ padding: theme.spacing.xs }),
  item: ({ theme }) => ({
    flexDirection: 'row',
    alignItems: 'center',
    gap: theme.spacing.md,
    paddingHorizontal: 10,
    paddingVertical: theme.spacing.md,
    marginVertical: 1,
    borderRadius: theme.borderRadius.sm,
  }),
  itemOff: { opacity: 0.45 },
  slot: { width: 20, alignItems: 'center' },
  itemBody: { flexGrow: 1, flexShrink: 1 },
  // `minWidth: 0` and `flexShrink` let a long name become narrower than its text and wrap, instead
  // of pushing the right slot out of the panel.
  itemLabel: ({ theme, colors }) => ({
    flexGrow: 1,
    flexShrink: 1,
    minWidth: 0,
    fontSize: 14,
    fontWeight: theme.fontWeight.medium,
    color: colors.text,
  }),
  itemLabelDestructive: ({ colors }) => ({ color: colors.destructive }),
  // Comes last in the entry's style list, so a disabled destructive entry is muted and not in the
  // warning colour.
  itemLabelOff: ({ colors }) => ({ color: colors['text-muted'] }),
  tick: { width: 16, height: 16, alignItems: 'center', justifyContent: 'center' },
  // A radius of half the side, 7 of 14, makes the circle; the dot does the same with 3 of 6.
  radio: ({ colors }) => ({
    width: 14,
    height: 14,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 7,
    borderWidth: StyleSheet.hairlineWidth,
    borderColor: colors['muted-foreground'],
  }),
  radioDot: ({ colors }) => ({ width: 6, height: 6, borderRadius: 3, backgroundColor: colors['active-foreground'] }),
  label: ({ theme, colors }) => ({
    paddingHorizontal: 10,
    fontSize: theme.fontSize.label,
    fontWeight: theme.fontWeight.semibold,
    textTransform: 'uppercase',
    letterSpacing: 0.5,
    color: colors['muted-foreground'],
  }),
  separator: ({ theme, colors }) => ({
    height: StyleSheet.hairlineWidth,
    margin: theme.spacing.xs,
    backgroundColor: colors.border,
  }),
});
