/*
 * Shares the open state of a menu and the measured place of its trigger with the parts through a
 * context. A press on the trigger measures it first and opens the menu after that, and the content
 * then places a floating panel by the measured rectangle. The content is drawn through a portal,
 * where the context is provided again for the overlay and the entries. Both of these close the
 * menu through the same `closeMenu`.
 */
import {
  cloneElement,
  createContext,
  isValidElement,
  type ReactElement,
  type ReactNode,
  type Ref,
  type RefObject,
  useContext,
} from 'react';
import { type StyleProp, View, type ViewProps, type ViewStyle } from 'react-native';
import { useVynBoolState } from '#/native-package';
import { StyleSheet, usePlivex, useStyled } from '#/styling';
import { Button, type ButtonProps } from './Button';
import { useControllable } from './controllable';
import { FloatingPanel, PanelOverlay, type PanelOverlayProps, useFloating } from './floating/panel';
import type { FloatingPlacement } from './floating/position';
import { useTrigger } from './floating/trigger';
import { Portal } from './Portal';
import { isPlainText } from './plainText';
import type { HostRect } from './portalHost';
import { Text } from './Text';

interface DropdownMenuRoot {
  open: boolean;
  /**
   * Sets the state directly; `openMenu` is the way that also measures the trigger and respects
   * `disabled`.
   */
  onOpenChange(open: boolean): void;
  openMenu(): void;
  closeMenu(): void;
  triggerRef: RefObject<View | null>;
  /**
   * While this is null, the content draws nothing.
   */
  triggerPos: HostRect | null;
  disabled?: boolean;
}

const nothing = () => {};

/**
 * What a part gets outside a `DropdownMenu`: a closed menu whose functions do nothing, so it does
 * not throw.
 */
const RootContext = createContext<DropdownMenuRoot>({
  open: false,
  onOpenChange: nothing,
  openMenu: nothing,
  closeMenu: nothing,
  triggerRef: { current: null },
  triggerPos: null,
});

export const useDropdownMenuRootContext = () => useContext(RootContext);

export interface DropdownMenuProps {
  open?: boolean;
  defaultOpen?: boolean;
  onOpenChange?(open: boolean): void;
  disabled?: boolean;
  children?: ReactNode;
}

/** A menu of actions that drops from its trigger. */
export function DropdownMenu({
  open: given,
  defaultOpen = false,
  onOpenChange,
  disabled,
  children,
}: DropdownMenuProps) {
  const own = useVynBoolState('ui:DropdownMenu:uncontrolled', defaultOpen);
  const [open = false, setOpen] = useControllable(given, own, onOpenChange);
  const { triggerRef, triggerPos, measureTrigger } = useTrigger('ui:DropdownMenu:triggerPos', open);
  const openMenu = () => {
    // Opening waits in the callback, because the content needs the trigger's place to draw at all.
    // `disabled` is checked here and not for closing, so a menu disabled while open can still be
    // closed.
    if (!disabled) measureTrigger(() => setOpen(true));
  };
  const root = {
    open,
    onOpenChange: setOpen,
    openMenu,
    closeMenu: () => setOpen(false),
    triggerRef,
    triggerPos,
    disabled,
  };
  return <RootContext value={root}>{children}</RootContext>;
}

interface TriggerChildProps {
  ref?: Ref<View>;
  onPress?(): void;
  disabled?: boolean;
}

export interface DropdownMenuTriggerProps {
  /** The single child opens the menu itself; it must hand its ref to a view. */
  asChild?: boolean;
  disabled?: boolean;
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
}

export function DropdownMenuTrigger({ asChild, disabled, style, children }: DropdownMenuTriggerProps) {
  const root = useContext(RootContext);
  // With `??` a false on the trigger itself outranks the root's value; `openMenu` checks the
  // root's again on its own.
  const off = disabled ?? root.disabled;
  // Text or several children are not one element, so they fall through to the button below even
  // with `asChild`.
  if (asChild && isValidElement(children)) {
    const child = children as ReactElement<TriggerChildProps>;
    // These props replace the child's own `ref` and `onPress`, so a handler set on the child does
    // not run. Its `disabled` is kept and combined with the one here.
    return cloneElement(child, {
      ref: root.triggerRef,
      onPress: off ? undefined : root.openMenu,
      disabled: off || child.props.disabled,
    });
  }
  // The ref sits on a view around the button, and it is this view that gets measured.
  return (
    <View ref={root.triggerRef}>
      <Button variant="ghost" size="sm" disabled={off} aria-expanded={root.open} onPress={root.openMenu} style={style}>
        {children}
      </Button>
    </View>
  );
}

/** To the window's sides. */
const MARGIN = 8;

export interface DropdownMenuContentProps extends Omit<FloatingPlacement, 'triggerPos' | 'insets'> {
  maxHeight?: number;
  forceMount?: boolean;
  hostName?: string;
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
}

export function DropdownMenuContent({
  maxHeight = 320,
  forceMount,
  hostName,
  style,
  children,
  ...placement
}: DropdownMenuContentProps) {
  const root = useContext(RootContext);
  const { top, bottom, left, right } = usePlivex().insets;
  // The margin is added to the sides only: a left inset of 0 becomes 8, one of 20 becomes 28.
  const insets = { top, bottom, left: left + MARGIN, right: right + MARGIN };
  // `insets` and `triggerPos` come after the spread, so a placement cannot replace them.
  const floating = useFloating(root.open, { ...placement, insets, triggerPos: root.triggerPos });
  // `forceMount` keeps the content without an open menu, but not before the trigger has been
  // measured.
  if (!root.triggerPos || !(floating.mounted || forceMount)) return null;
  // The root is provided again inside the portal, because children drawn by a host elsewhere would
  // read the context around that host. The overlay comes before the panel, so that the panel lies
  // above it and its entries can be pressed.
  return (
    <Portal hostName={hostName}>
      <RootContext value={root}>
        <DropdownMenuOverlay />
        <FloatingPanel floating={floating} listHeight={maxHeight} style={style}>
          <View>{children}</View>
        </FloatingPanel>
      </RootContext>
    </Portal>
  );
}

export function DropdownMenuOverlay(props: PanelOverlayProps) {
  const { open, closeMenu } = useContext(RootContext);
  // `open` and `close` stand after the spread and so hold against whatever was passed in.
  return <PanelOverlay {...props} open={open} close={closeMenu} />;
}

/**
 * `onPress` is left out because the entry needs it itself; callers use `onSelect`.
 */
export interface DropdownMenuItemProps extends Omit<ButtonProps, 'variant' | 'size' | 'asChild' | 'onPress'> {
  variant?: 'default' | 'destructive';
  closeOnPress?: boolean;
  onSelect?(): void;
}

export function DropdownMenuItem({
  variant = 'default',
  closeOnPress = true,
  onSelect,
  style,
  children,
  ...button
}: DropdownMenuItemProps) {
  const styled = useStyled();
  const { closeMenu } = useContext(RootContext);
  // The action runs before the closing, so it still finds the menu open, and if it throws, the
  // menu stays.
  const press = () => {
    onSelect?.();
    if (closeOnPress) closeMenu();
  };
  // The button is a ghost for both variants; `destructive` changes the label alone. Children that
  // are not plain text are drawn as they are and get neither the label's style nor that colour.
  return (
    <Button {...button} variant="ghost" onPress={press} style={styled([styles.item, style])}>
      {isPlainText(children) ? (
        <Text numberOfLines={1} style={styled([styles.label, variant === 'destructive' && styles.destructive])}>
          {children}
        </Text>
      ) : (
        children
      )}
    </Button>
  );
}

export function DropdownMenuGroup(props: ViewProps) {
  return <View {...props} />;
}

export function DropdownMenuSeparator({ style }: Pick<ViewProps, 'style'>) {
  const styled = useStyled();
  return <View style={styled([styles.separator, style])} />;
}

const styles = StyleSheet.create({
  item: ({ theme }) => ({
    justifyContent: 'flex-start',
    gap: theme.spacing.md,
    paddingHorizontal: 10,
    borderRadius: theme.borderRadius.xs,
  }),
  // Shrinking together with the single line cuts a long name off instead of letting it widen the
  // entry.
  label: ({ theme, colors }) => ({
    flexGrow: 1,
    flexShrink: 1,
    textAlign: 'left',
    fontSize: theme.fontSize.body,
    color: colors['text-secondary'],
  }),
  // Stands after `label` in the style list, so its colour replaces the label's.
  destructive: ({ theme, colors }) => ({ color: colors.destructive, fontWeight: theme.fontWeight.medium }),
  separator: ({ colors }) => ({ height: StyleSheet.hairlineWidth, backgroundColor: colors.border }),
});
