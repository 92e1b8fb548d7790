/*
 * Draws a round trigger at an edge of its parent and further buttons that fly out from behind it.
 * `Fab` picks its parts out of the children, holds the open state and passes it on by context,
 * along with a second context that tells an action its index and the total. From these
 * `actionOffset` works out where the action ends. Closed actions and a hidden button stay mounted
 * and are merely animated away, so they are also shut off from presses.
 */
import {
  Children,
  createContext,
  isValidElement,
  type ReactElement,
  type ReactNode,
  useContext,
  useEffect,
  useEffectEvent,
  useMemo,
} from 'react';
import { type StyleProp, TouchableOpacity, type ViewStyle } from 'react-native';
import { useVynBoolState, VynAnimatedView, type VynAnimConfig } from '#/native-package';
import { StyleSheet, type TokenStore, useStyled } from '#/styling';
import { useControllable } from './controllable';
import { IconClassContext } from './Icon';
import { Text, TextClassContext } from './Text';

/**
 * Between the trigger and the first action as well as between one action and the next, edge to
 * edge.
 */
const GAP = 12;

/**
 * Diameters, icon sizes and, for the circular variant, the distance used when none is given.
 */
const sizes = {
  sm: { trigger: 44, action: 36, triggerIcon: 20, actionIcon: 16, circularDistance: 72 },
  default: { trigger: 56, action: 44, triggerIcon: 24, actionIcon: 18, circularDistance: 92 },
  lg: { trigger: 64, action: 52, triggerIcon: 28, actionIcon: 22, circularDistance: 112 },
};

/** Degrees from right, clockwise, between which the actions spread. */
const arcs = {
  'bottom-right': [-90, -180],
  'bottom-left': [-90, 0],
  'bottom-center': [-180, 0],
  'top-right': [90, 180],
  'top-left': [90, 0],
} as const;

/**
 * Runs by `progress`: 0 stands for the `from` values, 1 for the `to` values.
 */
const appearing: VynAnimConfig = {
  durationMs: 180,
  easing: 'easeInOut',
  props: [
    { p: 'opacity', from: 0, to: 1 },
    { p: 'scale', from: 0.6, to: 1 },
  ],
};
const turning: VynAnimConfig = {
  durationMs: 240,
  easing: 'easeInOut',
  props: [{ p: 'rotate', from: 0, to: 45 }],
};

type Size = keyof typeof sizes;
/**
 * Taken from `arcs`; a new position also needs an entry in `placements`.
 */
type Position = keyof typeof arcs;
type Variant = 'vertical' | 'circular';

interface FabState {
  variant: Variant;
  size: Size;
  position: Position;
  actionDistance: number;
  open: boolean;
  toggle(): void;
  close(): void;
}

/**
 * Null marks a part outside a `Fab`, for which `useFab` throws.
 */
const FabContext = createContext<FabState | null>(null);
/**
 * The default counts an action as the only one.
 */
const ActionPlaceContext = createContext({ index: 0, total: 1 });

function useFab(): FabState {
  const fab = useContext(FabContext);
  if (!fab) throw new Error('<FabTrigger> and <FabAction> must be rendered inside <Fab>');
  return fab;
}

export interface FabProps {
  variant?: Variant;
  size?: Size;
  /** Corner or edge of the parent. */
  position?: Position;
  /** From the trigger's centre to the first action's. */
  actionDistance?: number;
  open?: boolean;
  defaultOpen?: boolean;
  onOpenChange?(open: boolean): void;
  visible?: boolean;
  style?: StyleProp<ViewStyle>;
  /** One `FabTrigger` and any number of `FabAction`. */
  children?: ReactNode;
}

/** A round button that opens further ones around it. */
export function Fab({
  variant = 'vertical',
  size = 'default',
  position = 'bottom-right',
  actionDistance,
  open: given,
  defaultOpen = false,
  onOpenChange,
  visible = true,
  style,
  children,
}: FabProps) {
  const styled = useStyled();
  const [open = false, setOpen] = useControllable(given, useVynBoolState('ui:Fab:internal', defaultOpen), onOpenChange);
  const { trigger, action, circularDistance } = sizes[size];
  // An effect event reads the latest `open` and `setOpen` without making them dependencies of the
  // effect below.
  const hide = useEffectEvent(() => {
    // Without this check, hiding a closed button would report a change that did not happen.
    if (open) setOpen(false);
  });
  // Runs on mount too, so a button that starts out hidden and open is closed at once.
  useEffect(() => {
    if (!visible) hide();
  }, [visible]);

  // `toArray` drops null and booleans and gives each element a key, which the list below relies
  // on. It does not look into fragments, so parts inside one are not found.
  const parts = Children.toArray(children);
  // The order among the actions alone decides their index; other children do not count.
  const actions = parts.filter((part) => isPart(part, FabAction));
  // Half of the trigger, the gap and half of the action: 28 + 12 + 22 = 62 for the default size.
  const distance = variant === 'circular' ? circularDistance : trigger / 2 + GAP + action / 2;
  const state: FabState = {
    variant,
    size,
    position,
    actionDistance: actionDistance ?? distance,
    open,
    toggle: () => setOpen(!open),
    close: () => setOpen(false),
  };
  // The trigger is drawn after the actions, so it covers them while they rest at its centre; of
  // several triggers the last is taken. At 'bottom-center' the left edge sits at 50%, and a margin
  // of minus half the width, -28 for 56, brings the middle there. 'box-none' lets presses pass
  // beside the buttons.
  return (
    <FabContext value={state}>
      <VynAnimatedView
        animConfig={appearing}
        animateMount={false}
        progress={visible ? 1 : 0}
        pointerEvents={visible ? 'box-none' : 'none'}
        style={styled([
          styles.root,
          placements[position],
          { width: trigger, height: trigger },
          position === 'bottom-center' && { marginLeft: -trigger / 2 },
          style,
        ])}
      >
        {actions.map((part, index) => (
          <ActionPlaceContext key={(part as ReactElement).key} value={{ index, total: actions.length }}>
            {part}
          </ActionPlaceContext>
        ))}
        {parts.findLast((part) => isPart(part, FabTrigger))}
      </VynAnimatedView>
    </FabContext>
  );
}

/** By the display name, so that a part can be wrapped in a component that carries it. */
const isPart = (child: ReactNode, { displayName }: { displayName: string }) =>
  isValidElement(child) && (child.type as { displayName?: string }).displayName === displayName;

interface FabTriggerProps {
  /** In place of opening and closing. */
  onPress?(): void;
  /**
   * Required, since the content is an icon that has no text to read out.
   */
  accessibilityLabel: string;
  style?: StyleProp<ViewStyle>;
  /** The icon. */
  children?: ReactNode;
}

export function FabTrigger({ onPress, accessibilityLabel, style, children }: FabTriggerProps) {
  const styled = useStyled();
  const { size, open, toggle } = useFab();
  const { trigger, triggerIcon } = sizes[size];
  // A given `onPress` replaces `toggle` entirely, so the caller then has to open the actions. The
  // turn of the icon follows `open` and not the press.
  return (
    <TouchableOpacity
      role="button"
      aria-label={accessibilityLabel}
      aria-expanded={open}
      activeOpacity={0.85}
      onPress={onPress ?? toggle}
      style={styled([styles.round, { width: trigger, height: trigger }, styles.trigger, style])}
    >
      <VynAnimatedView animConfig={turning} animateMount={false} progress={open ? 1 : 0}>
        <IconClassContext value={({ colors }) => ({ size: triggerIcon, color: colors['primary-foreground'] })}>
          {children}
        </IconClassContext>
      </VynAnimatedView>
    </TouchableOpacity>
  );
}
// `Fab` finds the trigger by this name and does not draw it without a match.
FabTrigger.displayName = 'FabTrigger';

interface FabActionProps {
  onPress(): void;
  variant?: 'default' | 'destructive';
  closeOnPress?: boolean;
  disabled?: boolean;
  /** Needed where there is only an icon. */
  accessibilityLabel?: string;
  style?: StyleProp<ViewStyle>;
  /** An icon, or text. */
  children?: ReactNode;
}

/** From the trigger's centre to the action's. */
export function actionOffset(
  { variant, size, position, actionDistance }: Omit<FabState, 'open' | 'toggle' | 'close'>,
  index: number,
  total: number,
) {
  // The first action is `actionDistance` away and each further one its own size plus the gap: 62,
  // 118, 174 for the default size.
  if (variant === 'vertical') {
    const way = actionDistance + index * (sizes[size].action + GAP);
    // y grows downwards, so actions at the top open down and the others up.
    return { x: 0, y: position.startsWith('top') ? way : -way };
  }
  const [start, end] = arcs[position];
  // A single action takes the middle of the arc, which also avoids dividing 0 by 0. Three get the
  // shares 0, 0.5 and 1.
  const share = total === 1 ? 0.5 : index / (total - 1);
  // For 'bottom-right' a share of 0.5 gives -90 + 0.5 * -90 = -135 degrees, up and to the left,
  // here turned into radians.
  const angle = ((start + share * (end - start)) * Math.PI) / 180;
  return { x: Math.cos(angle) * actionDistance, y: Math.sin(angle) * actionDistance };
}

export function FabAction({
  onPress,
  variant = 'default',
  closeOnPress = true,
  disabled = false,
  accessibilityLabel,
  style,
  children,
}: FabActionProps) {
  const styled = useStyled();
  const fab = useFab();
  const { index, total } = useContext(ActionPlaceContext);
  const { trigger, action, actionIcon } = sizes[fab.size];
  const { x, y } = actionOffset(fab, index, total);
  // Keeps the same config object across renders, such as those for opening and closing, until the
  // action's place changes.
  const flight = useMemo<VynAnimConfig>(
    () => ({
      durationMs: 240,
      easing: 'easeInOut',
      props: [
        { p: 'opacity', from: 0, to: 1 },
        { p: 'translateX', from: 0, to: x },
        { p: 'translateY', from: 0, to: y },
        { p: 'scale', from: 0.5, to: 1 },
      ],
    }),
    [x, y],
  );
  const destructive = variant === 'destructive';
  // Centres the action on the trigger, from where the offsets are counted: (56 - 44) / 2 = 6.
  const inset = (trigger - action) / 2;
  // A closed action is still there at opacity 0, so it is also hidden from screen readers, taken
  // out of the focus order and closed to presses.
  return (
    <VynAnimatedView
      animConfig={flight}
      animateMount={false}
      progress={fab.open ? 1 : 0}
      aria-hidden={!fab.open}
      pointerEvents={fab.open ? 'box-none' : 'none'}
      style={[styles.action, { left: inset, top: inset }]}
    >
      <TouchableOpacity
        role="button"
        aria-label={accessibilityLabel}
        focusable={fab.open}
        activeOpacity={0.85}
        disabled={disabled}
        onPress={() => {
          // The action runs first; if it throws, the actions stay open.
          onPress();
          if (closeOnPress) fab.close();
        }}
        style={styled([
          styles.round,
          { width: action, height: action },
          destructive ? styles.destructive : styles.plain,
          disabled && styles.disabled,
          style,
        ])}
      >
        <IconClassContext
          value={({ colors }) => ({
            size: actionIcon,
            color: destructive ? colors['destructive-foreground'] : colors.text,
          })}
        >
          <TextClassContext value={actionText}>
            {typeof children === 'string' ? <Text numberOfLines={1}>{children}</Text> : children}
          </TextClassContext>
        </IconClassContext>
      </TouchableOpacity>
    </VynAnimatedView>
  );
}
FabAction.displayName = 'FabAction';

/**
 * Reaches text inside the action through the context, so a string and a caller's own `Text` can
 * look alike.
 */
const actionText = ({ theme, colors }: TokenStore) => ({
  fontSize: theme.fontSize.sm,
  fontWeight: theme.fontWeight.medium,
  color: colors['text-secondary'],
});

const styles = StyleSheet.create({
  root: { position: 'absolute', zIndex: 100, elevation: 100 },
  // Width and height are missing here because they depend on `size` and are added where the style
  // is used.
  round: ({ theme }) => ({
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: theme.borderRadius.full,
    boxShadow: theme.shadows.modal,
  }),
  trigger: ({ colors }) => ({ backgroundColor: colors.primary }),
  action: { position: 'absolute' },
  plain: ({ colors }) => ({ borderWidth: 1, borderColor: colors.border, backgroundColor: colors.surface }),
  destructive: ({ colors }) => ({ backgroundColor: colors.danger }),
  disabled: { opacity: 0.5 },
});

/**
 * Offsets from the parent's edges, which work because `root` is positioned absolutely.
 */
const placements = StyleSheet.create({
  'bottom-right': { right: 16, bottom: 24 },
  'bottom-left': { left: 16, bottom: 24 },
  'bottom-center': { left: '50%', bottom: 24 },
  'top-right': { right: 16, top: 24 },
  'top-left': { left: 16, top: 24 },
});
