/*
 * Shows one page out of several and moves a highlight behind the chosen trigger. The root holds
 * the choice and hands it down through a context; triggers report their layout rectangles back
 * through it, and the root publishes only the selected one, from which the pill works out its
 * position and scale. Pages register their values too, which gives a timer its queue for building
 * hidden pages ahead of time. Rectangles and page values live in plain collections outside React
 * state, and a ref mirrors the choice so that long-lived callbacks and the timer read the current
 * one.
 */
import {
  cloneElement,
  createContext,
  isValidElement,
  type ReactElement,
  type ReactNode,
  useContext,
  useEffect,
  useId,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import {
  type LayoutChangeEvent,
  Pressable,
  type PressableProps,
  type StyleProp,
  View,
  type ViewProps,
  type ViewStyle,
} from 'react-native';
import { useVynJsonState, useVynRefState, VynBind, VynTiming } from '#/native-package';
import { StyleSheet, useStyled } from '#/styling';
import { useControllable } from './controllable';
import { CONTROL_FONT, CONTROL_H, CONTROL_PAD_H, CONTROL_RADIUS, RADII } from './controlSizes';
import { isPlainText } from './plainText';
import type { HostRect as Rect } from './portalHost';
import { Text } from './Text';

export type TabValue = string | number;
type Orientation = 'horizontal' | 'vertical';
type TabsSize = 'sm' | 'md';

const PILL_MS = 220;
/**
 * The first hidden page is built this long after mounting, and each further one `NEXT_PAGE_MS`
 * later: at about 600, 780 and 960 ms for three hidden pages. The pauses keep them from being
 * built in one go.
 */
const WARM_UP_MS = 600;
const NEXT_PAGE_MS = 180;

/**
 * `control` picks the entry in the shared control tables for the triggers; `padding` and `radius`
 * belong to the list around them.
 */
const sizes = {
  sm: { control: 'sm', padding: 2, radius: RADII.sm },
  md: { control: 'default', padding: 4, radius: RADII.md },
} as const;

interface TabsState {
  value?: TabValue;
  setValue(value: TabValue): void;
  orientation: Orientation;
  activationMode: string;
  size: TabsSize;
  /** A trigger tells where it stands in the list. */
  register(value: TabValue, rect: Rect): void;
  unregister(value: TabValue): void;
  /**
   * Null until the selected trigger has been laid out, and when nothing is selected.
   */
  activeRect: Rect | null;
  /**
   * Pages whose turn in the background has come. The selected page may be missing here, as it is
   * built through being selected.
   */
  warmed: ReadonlySet<TabValue>;
  registerContent(value: TabValue): void;
  unregisterContent(value: TabValue): void;
}

const nothing = () => {};

/**
 * Outside `Tabs`, triggers and pages still render, but nothing is selected and what they report
 * goes nowhere.
 */
const TabsContext = createContext<TabsState>({
  setValue: nothing,
  orientation: 'horizontal',
  activationMode: 'automatic',
  size: 'md',
  register: nothing,
  unregister: nothing,
  activeRect: null,
  warmed: new Set(),
  registerContent: nothing,
  unregisterContent: nothing,
});

export interface TabsProps<V extends TabValue = TabValue> {
  value?: V;
  defaultValue?: V;
  onValueChange?(value: V): void;
  orientation?: Orientation;
  activationMode?: string;
  size?: TabsSize;
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
}

/** A strip of tabs and their pages. Pages are built when first shown, or one by one in the background. */
export function Tabs<V extends TabValue = TabValue>({
  value: given,
  defaultValue,
  onValueChange,
  orientation = 'horizontal',
  activationMode = 'automatic',
  size = 'md',
  style,
  children,
}: TabsProps<V>) {
  const styled = useStyled();
  const own = useVynJsonState<V | null>('ui:Tabs:uncontrolled', defaultValue ?? null);
  const [chosen, setChosen] = useControllable<V | null>(given, own, (next) => onValueChange?.(next as V));
  const value = chosen ?? undefined;
  // Read by the callbacks in `parts` and by the timer, which are created once and would otherwise
  // keep seeing the first choice.
  const selected = useRef<TabValue | undefined>(value);
  const [activeRect, setActiveRect] = useVynJsonState<Rect | null>('ui:Tabs:activeRect', null);
  const [warmed, setWarmed] = useVynRefState<ReadonlySet<TabValue>>('ui:Tabs:warmed', new Set());

  // Created once, so the functions keep their identity. The effects of triggers and pages depend
  // on them; new functions on each render would make every trigger unregister and lose its
  // rectangle, with no new layout to bring it back.
  const [parts] = useState(() => {
    const rects = new Map<TabValue, Rect>();
    const pages = new Set<TabValue>();
    // "" and 0 stand for no choice.
    const publish = (tab: TabValue | undefined) => setActiveRect((tab && rects.get(tab)) || null);
    return {
      pages,
      publish,
      // Every rectangle is kept, as the tab may be chosen later without a new layout. Only that of
      // the selected tab is published now.
      register(tab: TabValue, rect: Rect) {
        rects.set(tab, rect);
        if (tab === selected.current) publish(tab);
      },
      unregister(tab: TabValue) {
        rects.delete(tab);
        if (tab === selected.current) publish(undefined);
      },
      registerContent: (tab: TabValue) => void pages.add(tab),
      unregisterContent: (tab: TabValue) => void pages.delete(tab),
    };
  });

  // Publishes the rectangle that is already known for the new choice. At first mount there is none
  // yet, and the selected trigger's `onLayout` supplies it through `register`.
  useLayoutEffect(() => {
    selected.current = value;
    parts.publish(value);
  }, [value, parts]);

  useEffect(() => {
    const done = new Set<TabValue>();
    const warmNext = () => {
      // Looked up afresh at each step, so pages that came or went and a changed choice count.
      // Pages go in the order they registered. When none is left the chain ends for good, and a
      // page added after that is built when it is shown or forced.
      const next = [...parts.pages].find((page) => !done.has(page) && page !== selected.current);
      if (next === undefined) return;
      done.add(next);
      // A copy, because `done` goes on changing while the published set is in use.
      setWarmed(new Set(done));
      timer = setTimeout(warmNext, NEXT_PAGE_MS);
    };
    let timer = setTimeout(warmNext, WARM_UP_MS);
    return () => clearTimeout(timer);
  }, [parts, setWarmed]);

  const state: TabsState = {
    ...parts,
    value,
    setValue: (next) => setChosen(next as V),
    orientation,
    activationMode,
    size,
    activeRect,
    warmed,
  };
  return (
    <TabsContext value={state}>
      <View style={styled([styles.tabs, orientation === 'vertical' && styles.beside, style])}>{children}</View>
    </TabsContext>
  );
}

/** The strip of triggers, with a pill that glides behind the selected one. */
export function TabsList({ style, children }: Pick<ViewProps, 'style' | 'children'>) {
  const styled = useStyled();
  const { orientation, size } = useContext(TabsContext);
  const { padding, radius } = sizes[size];
  return (
    <View
      role="tablist"
      style={styled([
        styles.list,
        orientation === 'vertical' && styles.listDown,
        { padding, borderRadius: radius },
        style,
      ])}
    >
      <Pill />
      {children}
    </View>
  );
}

/**
 * The pill keeps one layout size and reaches any tab by transforms alone, which spares a new
 * layout during the glide.
 */
function Pill() {
  const styled = useStyled();
  const { activeRect } = useContext(TabsContext);
  // The id keeps two lists on one screen from driving each other's pill.
  const slot = `__tabsPill_${useId()}_`;
  // The first size that is known stays: from there on the pill is only moved and scaled.
  const [base, setBase] = useVynJsonState<{ w: number; h: number } | null>('ui:TabsList:base', null);
  useLayoutEffect(() => {
    if (activeRect && !base) setBase({ w: activeRect.width, h: activeRect.height });
  }, [activeRect, base, setBase]);

  // The names must match the keys of `targets` below, since both sides build the slot name from
  // them.
  const bind = useMemo(
    () =>
      (
        [
          ['cx', 'translateX'],
          ['cy', 'translateY'],
          ['sx', 'scaleX'],
          ['sy', 'scaleY'],
        ] as const
      ).map(([name, prop]) => ({ value: slot + name, target: 'self', prop })),
    [slot],
  );
  // Before any tab is measured the pill has no size.
  const { w = 0, h = 0 } = base ?? {};
  // Scaling works from the centre, so the shift lines up centres, not left edges. With a base
  // width of 60 and a tab at x 64 that is 120 wide, `cx` is 64 + 60 − 30 = 94 and `sx` is 2: the
  // centre lands at 124 and the pill spans 64 to 184. A base side of 0 gives scale 1 instead of a
  // division by zero.
  const targets = base &&
    activeRect && {
      cx: activeRect.x + activeRect.width / 2 - w / 2,
      cy: activeRect.y + activeRect.height / 2 - h / 2,
      sx: w === 0 ? 1 : activeRect.width / w,
      sy: h === 0 ? 1 : activeRect.height / h,
    };
  return (
    <>
      <VynBind bind={bind} pointerEvents="none" style={[styles.pill, { width: w, height: h }]}>
        <View style={styled(styles.pillFace)} />
      </VynBind>
      {targets &&
        Object.entries(targets).map(([name, target]) => (
          <VynTiming key={name} value={slot + name} target={target} durationMs={PILL_MS} easing="easeOut" />
        ))}
    </>
  );
}

export interface TabsTriggerProps extends Omit<PressableProps, 'onPress' | 'style' | 'children' | 'disabled'> {
  value: TabValue;
  disabled?: boolean;
  asChild?: boolean;
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
}

export function TabsTrigger({ value, disabled = false, asChild, style, children, ...props }: TabsTriggerProps) {
  const styled = useStyled();
  const { value: current, setValue, orientation, size, register, unregister } = useContext(TabsContext);
  // Only the cleanup matters: it drops the rectangle when the trigger unmounts or its value
  // changes.
  useEffect(() => () => unregister(value), [value, unregister]);
  // Compared strictly, so 1 and "1" are different tabs.
  const selected = value === current;
  const { control, padding } = sizes[size];
  // Spread after the caller's props, so these win over anything of the same name.
  const handlers = {
    disabled,
    'aria-selected': selected,
    'aria-disabled': disabled,
    onPress: () => setValue(value),
    // The rectangle is relative to the parent, and the pill is placed from the list's own corner.
    // Both agree only while the trigger sits directly in the list.
    onLayout({ nativeEvent: { layout } }: LayoutChangeEvent) {
      const { x, y, width, height } = layout;
      register(value, { x, y, width, height });
    },
  };
  // The child gets just these handlers, in place of its own of the same name. The role, style and
  // other props given to the trigger are not passed on.
  if (asChild && isValidElement(children)) return cloneElement(children as ReactElement<typeof handlers>, handlers);
  const measures = {
    minHeight: CONTROL_H[control] - 2 * padding,
    paddingHorizontal: CONTROL_PAD_H[control],
    borderRadius: CONTROL_RADIUS[control],
  };
  return (
    <Pressable
      role="tab"
      {...props}
      {...handlers}
      style={styled([
        styles.trigger,
        measures,
        orientation === 'vertical' && styles.triggerWide,
        disabled && styles.triggerOff,
        style,
      ])}
    >
      {isPlainText(children) ? (
        <Text style={styled([styles.label, { fontSize: CONTROL_FONT[control] }, selected && styles.labelSelected])}>
          {children}
        </Text>
      ) : (
        children
      )}
    </Pressable>
  );
}

export interface TabsContentProps extends ViewProps {
  value: TabValue;
  /** Builds the page at once. */
  forceMount?: boolean;
  /** The child is the page itself; it leaves the tree while another page shows. */
  asChild?: boolean;
}

/** One page. Once built it is only hidden, and keeps its state. */
export function TabsContent({ value, forceMount, asChild, style, children, ...view }: TabsContentProps) {
  const styled = useStyled();
  const { value: current, warmed, registerContent, unregisterContent } = useContext(TabsContext);
  // Puts the page in the queue for background building. The cleanup takes it out again.
  useEffect(() => {
    registerContent(value);
    return () => unregisterContent(value);
  }, [value, registerContent, unregisterContent]);
  const selected = value === current;
  const [built, setBuilt] = useState(false);
  const wanted = selected || forceMount || warmed.has(value);
  // Setting state while rendering makes React render again at once; the `!built` check stops that
  // from looping. From here on the children stay mounted after the choice moves away.
  if (wanted && !built) setBuilt(true);

  // Such a page skips `built` altogether, so warming or `forceMount` doesn't mount it early.
  if (asChild && isValidElement(children)) return selected ? children : <View style={styles.hidden} />;
  // The hidden style comes last, so a `display` in the caller's style can't bring an unselected
  // page back.
  return (
    <View
      {...view}
      aria-hidden={!selected}
      pointerEvents={selected ? 'auto' : 'none'}
      style={styled([styles.page, style, !selected && styles.hidden])}
    >
      {(built || wanted) && children}
    </View>
  );
}

const styles = StyleSheet.create({
  tabs: ({ theme }) => ({ gap: theme.spacing.lg }),
  beside: { flexDirection: 'row' },
  // `alignSelf` keeps the strip as wide as its triggers instead of stretching over the parent.
  list: ({ colors }) => ({
    flexDirection: 'row',
    alignItems: 'center',
    alignSelf: 'flex-start',
    backgroundColor: colors.muted,
  }),
  listDown: { flexDirection: 'column', alignItems: 'stretch' },
  pill: { position: 'absolute', top: 0, left: 0 },
  pillFace: ({ theme, colors }) => ({
    width: '100%',
    height: '100%',
    backgroundColor: colors['active-bg'],
    borderRadius: RADII.xs,
    boxShadow: theme.shadows.sm,
  }),
  trigger: { flexDirection: 'row', alignItems: 'center', justifyContent: 'center' },
  triggerWide: { alignSelf: 'stretch' },
  triggerOff: { opacity: 0.45 },
  label: ({ theme, colors }) => ({ fontWeight: theme.fontWeight.medium, color: colors['muted-foreground'] }),
  labelSelected: ({ colors }) => ({ color: colors.foreground }),
  page: { flex: 1 },
  hidden: { display: 'none' },
});
