/*
 * Lets a user choose one value from a list that floats over the app. Select holds the value, the
 * open state and the trigger's position, and hands them to its parts through RootContext. A press
 * on the trigger has its place measured first and opens the list after that; a press on an item
 * keeps the item's content, passes the value on and closes the list. The list is drawn in a
 * portal, where the contexts around Select don't reach, so SelectContent and SelectPortal provide
 * the root again.
 */
import { __iconData as tickIcon } from 'lucide-react-native/icons/check';
import { __iconData as chevronIcon } from 'lucide-react-native/icons/chevron-down';
import { createContext, type ReactNode, type RefObject, useContext, useEffect, useMemo, useRef } from 'react';
import { type StyleProp, type TextProps, type TextStyle, View, type ViewProps, type ViewStyle } from 'react-native';
import { getVynValue, useVynBoolState, useVynJsonState, useVynRefState } from '#/native-package';
import { getSettledWindow, StyleSheet, type TokenStore, useStyled } from '#/styling';
import { Button, type ButtonProps } from './Button';
import { useControllable } from './controllable';
import { CONTROL_FONT, CONTROL_H, CONTROL_PAD_H, CONTROL_RADIUS } from './controlSizes';
import { FloatingPanel, PanelOverlay, type PanelOverlayProps, useFloating } from './floating/panel';
import type { FloatingPlacement } from './floating/position';
import { useTrigger } from './floating/trigger';
import { Icon } from './Icon';
import { Portal } from './Portal';
import type { HostRect } from './portalHost';
import { collectLabels, type SelectValue as Value } from './selectLabels';
import { Text } from './Text';

type SelectSize = 'default' | 'sm';

const NOTHING_CHOSEN = 'Select…';
/** How long the trigger may take to tell where it stands. */
const MEASURE_MS = 50;
const LIST_HEIGHT = 280;

const measures = {
  default: { minWidth: 160, listPadding: 4, chevron: 13 },
  sm: { minWidth: 88, listPadding: 3, chevron: 11 },
};

interface SelectRoot {
  value?: Value;
  onValueChange(value: Value): void;
  open: boolean;
  onOpenChange(open: boolean): void;
  openMenu(): void;
  closeMenu(): void;
  triggerRef: RefObject<View | null>;
  /**
   * Null until the trigger's place is known; SelectContent draws nothing before that.
   */
  triggerPos: HostRect | null;
  disabled?: boolean;
  itemLabelMap: ReadonlyMap<Value, string>;
  /** What the chosen item shows, where that is more than its label. */
  selectedContent?: ReactNode;
  setSelectedContent(value: Value, content: ReactNode): void;
  size: SelectSize;
}

const nothing = () => {};

/**
 * Parts used outside a Select get this: they draw as closed and with nothing chosen, and presses
 * on them do nothing.
 */
const RootContext = createContext<SelectRoot>({
  onValueChange: nothing,
  open: false,
  onOpenChange: nothing,
  openMenu: nothing,
  closeMenu: nothing,
  triggerRef: { current: null },
  triggerPos: null,
  itemLabelMap: new Map(),
  setSelectedContent: nothing,
  size: 'default',
});

export const useSelectRootContext = () => useContext(RootContext);

interface SelectItemState {
  itemValue?: Value;
  label?: string;
  selected: boolean;
}

const ItemContext = createContext<SelectItemState>({ selected: false });

export const useSelectItemContext = () => useContext(ItemContext);

export interface SelectProps<V extends Value = Value> {
  /** Null: nothing is chosen. */
  value?: V | null;
  defaultValue?: V;
  onValueChange?(value: V): void;
  onOpenChange?(open: boolean): void;
  disabled?: boolean;
  size?: SelectSize;
  children?: ReactNode;
}

/** One choice of a list that opens from a button. */
export function Select<V extends Value = Value>({
  value: given,
  defaultValue,
  onValueChange,
  onOpenChange,
  disabled,
  size = 'default',
  children,
}: SelectProps<V>) {
  // Starts from `defaultValue`. No choice is null in here, and the root below turns it into
  // undefined for the parts.
  const own = useVynJsonState<V | null>('ui:Select:uncontrolled', defaultValue ?? null);
  // The cast holds because setValue is called in one place only, with the value of an item and
  // never with null.
  const [value, setValue] = useControllable<V | null>(given, own, (next) => onValueChange?.(next as V));
  const [open, setOpen, openSlot] = useVynBoolState('ui:Select:open', false);
  const { triggerRef, triggerPos, setTriggerPos, measureTrigger } = useTrigger('ui:Select:triggerPos', open);
  // Content is kept together with the value it belongs to and shown only while that is the current
  // one. If `pen` was picked and the owner then moves to `name`, the trigger shows the label of
  // `name`, not the drawn pen.
  const [picked, setPicked] = useVynRefState<{ value: Value; content: ReactNode } | null>(
    'ui:Select:selectedContent',
    null,
  );
  // Labels come from the children, not from mounted items: a closed list normally has none
  // mounted, and the trigger must still name the choice.
  const itemLabelMap = useMemo(() => collectLabels(children), [children]);
  const grace = useRef<ReturnType<typeof setTimeout>>(undefined);
  // Without this, a Select removed within the waiting time would still tell its owner that it had
  // opened.
  useEffect(() => () => clearTimeout(grace.current), []);

  // Each opening and closing goes through here, so the owner hears of them all. It is only told:
  // there is no prop by which it could hold the list open or shut.
  const changeOpen = (next: boolean) => {
    setOpen(next);
    onOpenChange?.(next);
  };
  // Starts a race between the measurement and a timer. An answer after 10 ms stops the timer and
  // opens the list at the trigger; with none after 50 ms the list opens at an assumed place, so
  // that a press never goes without effect.
  const openMenu = () => {
    if (disabled) return;
    // Belongs to this one press, so an answer is judged by the timer of its own press and not by
    // that of a later one.
    let late = false;
    // A second press within the waiting time replaces the first timer. At most one is pending, and
    // clearing that one on unmount is enough.
    clearTimeout(grace.current);
    grace.current = setTimeout(() => {
      late = true;
      const { width, height } = getSettledWindow();
      // In the middle across and a third of the way down: a window of 400 by 900 gives x = 200 -
      // 80 = 120 and y = 300. The 80 is half of the width of 160, so the two have to change
      // together.
      setTriggerPos({ x: width / 2 - 80, y: height / 3, width: 160, height: 36 });
      changeOpen(true);
    }, MEASURE_MS);
    measureTrigger(() => {
      // An answer in time has to stop the timer, or the assumed place would replace the measured
      // one. The open state is then read from its slot, because `open` in this closure is still
      // that of the render in which the button was pressed.
      clearTimeout(grace.current);
      // By the time of a late answer the list may have been closed again.
      if (!late || getVynValue(openSlot) !== 0) changeOpen(true);
    });
  };

  const root: SelectRoot = {
    value: value ?? undefined,
    onValueChange: (next) => setValue(next as V),
    open,
    onOpenChange: changeOpen,
    openMenu,
    closeMenu: () => changeOpen(false),
    triggerRef,
    triggerPos,
    disabled,
    itemLabelMap,
    selectedContent: picked && picked.value === value ? picked.content : undefined,
    // Holds the content of one item only: the latest pick that had any replaces the one before.
    setSelectedContent: (itemValue, content) => setPicked({ value: itemValue, content }),
    size,
  };
  return <RootContext value={root}>{children}</RootContext>;
}

export interface SelectTriggerProps extends Omit<ButtonProps, 'variant' | 'size' | 'asChild' | 'onPress' | 'ref'> {
  size?: SelectSize;
}

/**
 * The ref sits on a View around the button, and that is what gets measured. Its own children come
 * first, then the picked item's content, then the label. `disabled={false}` here outweighs the
 * Select's setting for the button's looks and presses, but openMenu still refuses while the Select
 * is disabled.
 */
export function SelectTrigger({ size: ownSize, disabled, style, children, ...button }: SelectTriggerProps) {
  const styled = useStyled();
  const root = useContext(RootContext);
  const size = ownSize ?? root.size;
  const { minWidth, chevron } = measures[size];
  return (
    <View ref={root.triggerRef}>
      <Button
        aria-expanded={root.open}
        {...button}
        variant="outline"
        size={size}
        disabled={disabled ?? root.disabled}
        onPress={root.openMenu}
        style={styled([styles.trigger, { minWidth, minHeight: CONTROL_H[size] }, style])}
      >
        {children ?? root.selectedContent ?? <ChosenLabel size={size} />}
        <Icon as={chevronIcon} size={chevron} color={mutedColor} style={root.open && styles.turned} />
      </Button>
    </View>
  );
}

/**
 * A value that no item has a label for looks the same as no choice: the placeholder text in the
 * muted colour.
 */
function ChosenLabel({ size }: { size: SelectSize }) {
  const styled = useStyled();
  const { value, itemLabelMap } = useContext(RootContext);
  const label = value === undefined ? undefined : itemLabelMap.get(value);
  return (
    <Text
      numberOfLines={1}
      style={styled([styles.chosen, { fontSize: CONTROL_FONT[size] }, label === undefined && styles.placeholder])}
    >
      {label ?? NOTHING_CHOSEN}
    </Text>
  );
}

export interface SelectValueProps {
  placeholder?: string;
  renderValue?(value: Value): ReactNode;
  style?: StyleProp<TextStyle>;
}

/** The chosen value itself, for use in a trigger. */
export function SelectValue({ placeholder = NOTHING_CHOSEN, renderValue, style }: SelectValueProps) {
  const styled = useStyled();
  // Shows the value and not its label, so `pen` and not `Pen`, unless renderValue gives something
  // else. If that returns null or undefined, the value itself is shown after all.
  const { value } = useContext(RootContext);
  return (
    <Text numberOfLines={1} style={styled([value === undefined && styles.placeholder, style])}>
      {value === undefined ? placeholder : (renderValue?.(value) ?? String(value))}
    </Text>
  );
}

/**
 * The trigger's position and the least width are left out because SelectContent takes both from
 * the measured trigger.
 */
export interface SelectContentProps extends Omit<FloatingPlacement, 'triggerPos' | 'minWidth'> {
  forceMount?: boolean;
  /** Leaves the place to `style`. */
  disablePositioningStyle?: boolean;
  hostName?: string;
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
}

export function SelectContent({
  align = 'start',
  forceMount,
  disablePositioningStyle,
  hostName,
  style,
  children,
  ...placement
}: SelectContentProps) {
  const styled = useStyled();
  const root = useContext(RootContext);
  const { triggerPos } = root;
  // Called before the early return below, as hooks have to run in the same order in every render.
  // The trigger's width goes in as the least width of the list.
  const floating = useFloating(root.open, { ...placement, align, triggerPos, minWidth: triggerPos?.width });
  // `forceMount` isn't enough by itself: until the trigger's place is known, there is nothing to
  // place the list by.
  if (!triggerPos || !(floating.mounted || forceMount)) return null;
  return (
    <Portal hostName={hostName}>
      <RootContext value={root}>
        <SelectOverlay />
        <FloatingPanel
          floating={floating}
          listHeight={LIST_HEIGHT}
          unplaced={disablePositioningStyle}
          style={styled([styles.list, style])}
        >
          <View style={{ padding: measures[root.size].listPadding }}>{children}</View>
        </FloatingPanel>
      </RootContext>
    </Portal>
  );
}

export interface SelectItemProps extends Omit<ButtonProps, 'variant' | 'size' | 'asChild' | 'onPress'> {
  value: Value;
  /** What the trigger shows when this item is chosen. */
  label?: string;
  /**
   * When false, a press still chooses the value but leaves the list open.
   */
  closeOnPress?: boolean;
}

/**
 * Own children replace just the text; the tick follows them in any case. They can use
 * SelectItemText, which finds label and state in ItemContext. The variant, size and press handler
 * come after the spread props, so those can't replace them.
 */
export function SelectItem({ value, label, closeOnPress = true, style, children, ...button }: SelectItemProps) {
  const styled = useStyled();
  const root = useContext(RootContext);
  // Comes from Select: a `size` given to the trigger alone doesn't change the list.
  const { size } = root;
  const selected = root.value === value;
  const press = () => {
    // Nothing needs undoing if the owner refuses the value: the content then belongs to a value
    // that isn't current and stays hidden. An item without children leaves the older content,
    // which is hidden in the same way.
    if (children) root.setSelectedContent(value, children);
    root.onValueChange(value);
    if (closeOnPress) root.closeMenu();
  };
  const measure = {
    height: CONTROL_H[size],
    paddingHorizontal: CONTROL_PAD_H[size],
    borderRadius: CONTROL_RADIUS[size],
  };
  return (
    <ItemContext value={{ itemValue: value, label, selected }}>
      <Button
        aria-selected={selected}
        {...button}
        variant="ghost"
        size={size}
        onPress={press}
        style={styled([styles.item, measure, selected && styles.itemSelected, style])}
      >
        {children ?? <SelectItemText />}
        <SelectItemIndicator />
      </Button>
    </ItemContext>
  );
}

/** The item's label, or other words for it. */
export function SelectItemText({ style, children, ...text }: TextProps) {
  const styled = useStyled();
  const { size } = useContext(RootContext);
  // Outside an item there is no label, so only the children given here would show.
  const { label, selected } = useContext(ItemContext);
  return (
    <Text
      numberOfLines={1}
      {...text}
      style={styled([styles.itemText, { fontSize: CONTROL_FONT[size] }, selected && styles.itemTextSelected, style])}
    >
      {children ?? label}
    </Text>
  );
}

export function SelectItemIndicator({ forceMount, style }: { forceMount?: boolean; style?: StyleProp<ViewStyle> }) {
  const { size } = useContext(RootContext);
  const { selected } = useContext(ItemContext);
  // With `forceMount` the tick is drawn for items that aren't chosen too, in the same colour, so
  // `style` has to make the difference.
  if (!selected && !forceMount) return null;
  return <Icon as={tickIcon} size={CONTROL_FONT[size]} color={activeColor} style={style} />;
}

/**
 * SelectContent already puts one beneath its panel. SelectPortal brings none, so a list built with
 * that has to include this itself for presses beside it to close it.
 */
export function SelectOverlay(props: PanelOverlayProps) {
  const { open, closeMenu } = useContext(RootContext);
  return <PanelOverlay {...props} open={open} close={closeMenu} />;
}

export function SelectGroup(props: ViewProps) {
  return <View {...props} />;
}

export function SelectLabel({ style, ...text }: TextProps) {
  const styled = useStyled();
  return <Text {...text} style={styled([styles.label, style])} />;
}

export function SelectSeparator({ style }: Pick<ViewProps, 'style'>) {
  const styled = useStyled();
  return <View style={styled([styles.separator, style])} />;
}

export function SelectPortal({ forceMount, children }: { forceMount?: boolean; children?: ReactNode }) {
  const root = useContext(RootContext);
  // Goes by the open state directly, so the content is gone as soon as the list closes, whereas
  // SelectContent stays for as long as its floating panel is mounted.
  if (!root.open && !forceMount) return null;
  return (
    <Portal>
      <RootContext value={root}>{children}</RootContext>
    </Portal>
  );
}

/**
 * Defined outside the components, so that Icon gets the same function in every render.
 */
const mutedColor = ({ colors }: TokenStore) => colors['muted-foreground'];
const activeColor = ({ colors }: TokenStore) => colors['active-foreground'];

/**
 * Entries that are functions need the theme and are passed through `styled` where they are used.
 * `turned` is a plain object and goes to Icon as it stands.
 */
const styles = StyleSheet.create({
  trigger: ({ theme }) => ({ justifyContent: 'space-between', gap: theme.spacing.sm }),
  turned: { transform: [{ rotate: '180deg' }] },
  chosen: ({ theme, colors }) => ({
    flexShrink: 1,
    fontWeight: theme.fontWeight.medium,
    color: colors['text-secondary'],
  }),
  placeholder: ({ colors }) => ({ color: colors['muted-foreground'] }),
  list: ({ theme }) => ({ borderRadius: theme.borderRadius.sm }),
  item: { justifyContent: 'flex-start' },
  itemSelected: ({ colors }) => ({ backgroundColor: colors['active-bg'] }),
  // Growing fills the row and pushes the tick to its far end; shrinking lets a long label be cut
  // to its one line instead of pushing the tick out.
  itemText: ({ colors }) => ({ flexGrow: 1, flexShrink: 1, textAlign: 'left', color: colors['text-secondary'] }),
  itemTextSelected: ({ theme, colors }) => ({
    color: colors['active-foreground'],
    fontWeight: theme.fontWeight.semibold,
  }),
  label: ({ theme, colors }) => ({
    paddingHorizontal: 10,
    paddingTop: theme.spacing.md,
    paddingBottom: theme.spacing.xs,
    fontSize: theme.fontSize.label,
    fontWeight: theme.fontWeight.semibold,
    textTransform: 'uppercase',
    letterSpacing: 0.6,
    color: colors['muted-foreground'],
  }),
  separator: ({ theme, colors }) => ({
    height: StyleSheet.hairlineWidth,
    margin: theme.spacing.xs,
    backgroundColor: colors.border,
  }),
});
