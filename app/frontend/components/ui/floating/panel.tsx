import type { ReactNode } from 'react';
import { Pressable, type PressableProps, ScrollView, type StyleProp, type ViewStyle } from 'react-native';
import { VynAnimatedView } from '#/native-package';
import { StyleSheet, useStyled } from '#/styling';
import { useBackButton } from '../useBackButton';
import { useFloatingAnimation } from './animation';
import { type FloatingPlacement, useFloatingPosition } from './position';

/** A panel beside its trigger: where it stands, and whether and how it shows. */
export function useFloating(open: boolean, placement: FloatingPlacement) {
  const position = useFloatingPosition(open, placement);
  const animation = useFloatingAnimation({ open, measured: position.measured });
  return { open, ...position, ...animation };
}

interface FloatingPanelProps {
  floating: ReturnType<typeof useFloating>;
  /** The list scrolls beyond this height, and wherever the window has less room. */
  listHeight: number;
  /** Leaves the place to `style`. */
  unplaced?: boolean;
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
}

/** The panel of a select or menu, for use inside a portal. */
export function FloatingPanel({ floating, listHeight, unplaced, style, children }: FloatingPanelProps) {
  const styled = useStyled();
  const { open, posStyle, transformOrigin, maxHeight = listHeight, animConfig, progress, onLayout } = floating;
  const room = maxHeight - 2 * StyleSheet.hairlineWidth;
  return (
    <VynAnimatedView
      aria-modal={open}
      animConfig={animConfig}
      progress={progress}
      onLayout={onLayout}
      pointerEvents={open ? 'auto' : 'none'}
      style={styled([floatingStyles.panel, !unplaced && [posStyle, wholeWidth(posStyle)], style, { transformOrigin }])}
    >
      <ScrollView
        bounces={false}
        showsVerticalScrollIndicator={false}
        keyboardShouldPersistTaps="handled"
        style={{ maxHeight: Math.min(listHeight, room) }}
      >
        {children}
      </ScrollView>
    </VynAnimatedView>
  );
}

/** A browser gives a view no more width than is left beyond its offset; the opposite margin gives it the host's. */
export const wholeWidth = ({ left, right, maxWidth = '100%' }: ViewStyle): ViewStyle => ({
  maxWidth,
  ...(typeof left === 'number' && { marginRight: -left }),
  ...(typeof right === 'number' && { marginLeft: -right }),
});

/** Lies under an open panel, over everything else, and closes the panel. */
export function PressCatcher({ style, ...press }: PressableProps & { style?: StyleProp<ViewStyle> }) {
  const styled = useStyled();
  return (
    <Pressable role="button" accessibilityLabel="Dismiss" {...press} style={styled([floatingStyles.catcher, style])} />
  );
}

export interface PanelOverlayProps extends Omit<PressableProps, 'style'> {
  closeOnPress?: boolean;
  forceMount?: boolean;
  style?: StyleProp<ViewStyle>;
}

/** Catches presses beside a panel while that is open. */
export function PanelOverlay({
  open,
  close,
  closeOnPress = true,
  forceMount,
  onPress,
  ...props
}: PanelOverlayProps & { open: boolean; close(): void }) {
  useBackButton(open, close);
  if (!open && !forceMount) return null;
  return (
    <PressCatcher
      {...props}
      onPress={(event) => {
        if (closeOnPress) close();
        onPress?.(event);
      }}
    />
  );
}

export const floatingStyles = StyleSheet.create({
  catcher: { ...StyleSheet.absoluteFill, zIndex: 9998 },
  panel: ({ theme, colors }) => ({
    position: 'absolute',
    zIndex: 9999,
    overflow: 'hidden',
    backgroundColor: colors.surface,
    borderWidth: StyleSheet.hairlineWidth,
    borderColor: colors.border,
    borderRadius: theme.borderRadius.md,
    boxShadow: theme.shadows.overlay,
  }),
});
