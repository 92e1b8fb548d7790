/*
 * Draws a pressable row whose variant and size decide three things: its own layout and colours,
 * the style of the texts inside and that of the icons. The first goes onto the view; the other two
 * go down by context, so children need no props for them. Sizes are looked up through one table
 * that maps button sizes to control sizes, which keeps label, icon and box in step.
 */
import { cloneElement, isValidElement, memo, type ReactElement, type ReactNode, type Ref, useMemo } from 'react';
import {
  type StyleProp,
  type TextStyle,
  TouchableOpacity,
  type TouchableOpacityProps,
  type View,
  type ViewStyle,
} from 'react-native';
import { type ColorName, StyleSheet, type TokenStore, useStyled } from '#/styling';
import { CONTROL_FONT, CONTROL_H, CONTROL_ICON, CONTROL_PAD_H, CONTROL_RADIUS, type ControlSize } from './controlSizes';
import { IconClassContext } from './Icon';
import { TextClassContext } from './Text';

export type ButtonVariant = 'default' | 'destructive' | 'outline' | 'secondary' | 'ghost' | 'link';
export type ButtonSize = ControlSize | 'icon' | 'icon-xs' | 'icon-sm' | 'icon-lg' | 'fit';

export interface ButtonProps extends Omit<TouchableOpacityProps, 'children' | 'style' | 'disabled'> {
  ref?: Ref<View>;
  variant?: ButtonVariant;
  size?: ButtonSize;
  disabled?: boolean;
  /** Gives press handling and looks to the single child instead of drawing a view around it. */
  asChild?: boolean;
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
}

/** A row that can be pressed. Texts and icons inside take its size and colour. */
export const Button = memo(
  ({ variant = 'default', size = 'default', asChild, style, children, ...press }: ButtonProps) => {
    const styled = useStyled();
    // Memoised because the variants return a new function on each call: a fresh context value
    // would render the texts inside again even when nothing had changed.
    const textStyle = useMemo(() => buttonTextVariants({ variant, size }), [variant, size]);
    const iconDefaults = useMemo(() => iconVariants({ variant, size }), [variant, size]);
    // Later entries win, so the caller's style can override the variant and the pale look.
    const look = styled([...buttonVariants({ variant, size }), press.disabled && styles.disabled, style]);
    const child = asChild && isValidElement(children) ? (children as ReactElement<ButtonProps>) : undefined;
    // A cloned child gets the press props over its own, but its style is placed after the look and
    // so wins.
    return (
      <IconClassContext value={iconDefaults}>
        <TextClassContext value={textStyle}>
          {child ? (
            cloneElement(child, { ...press, style: [look, child.props.style] as StyleProp<ViewStyle> })
          ) : (
            <TouchableOpacity role="button" {...press} style={look}>
              {children}
            </TouchableOpacity>
          )}
        </TextClassContext>
      </IconClassContext>
    );
  },
);

interface Look {
  variant: ButtonVariant;
  size: ButtonSize;
}

/**
 * The icon sizes share the measures of their control size. The entry for fit serves the texts and
 * icons, as its layout takes no measures.
 */
const controlSizes: Record<ButtonSize, ControlSize> = {
  xs: 'xs',
  sm: 'sm',
  default: 'default',
  lg: 'lg',
  icon: 'default',
  'icon-xs': 'xs',
  'icon-sm': 'sm',
  'icon-lg': 'lg',
  fit: 'default',
};

const labelColors: Record<ButtonVariant, ColorName> = {
  default: 'surface',
  destructive: 'surface',
  outline: 'text',
  secondary: 'secondary-foreground',
  ghost: 'text',
  link: 'primary',
};

/** Layout and colours. */
export const buttonVariants = ({ variant, size }: Look) => [layoutOf(variant, size), colorStyles[variant]] as const;

/**
 * The default button comes out 40 high with 12 at the sides, icon-sm 32 by 32 without padding. A
 * ghost or link keeps the height of its size but gets no side padding.
 */
function layoutOf(variant: ButtonVariant, size: ButtonSize): ViewStyle {
  // Height, padding and radius are left out here, so the content sets the size.
  if (size === 'fit') return styles.row;
  const control = controlSizes[size];
  const height = CONTROL_H[control];
  const square = size.startsWith('icon');
  const bare = square || variant === 'ghost' || variant === 'link';
  return {
    ...styles.row,
    height,
    ...(square && { width: height }),
    paddingHorizontal: bare ? 0 : CONTROL_PAD_H[control],
    borderRadius: CONTROL_RADIUS[control],
  };
}

/** The style of the texts inside. */
export const buttonTextVariants =
  ({ variant, size }: Look) =>
  ({ theme, colors }: TokenStore): TextStyle => ({
    fontSize: CONTROL_FONT[controlSizes[size]],
    fontWeight: theme.fontWeight.medium,
    color: colors[labelColors[variant]],
  });

const iconVariants =
  ({ variant, size }: Look) =>
  ({ colors }: TokenStore) => ({ size: CONTROL_ICON[controlSizes[size]], color: colors[labelColors[variant]] });

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', justifyContent: 'center', flexShrink: 0, gap: 8 },
  disabled: { opacity: 0.5 },
});

/**
 * The entries for ghost and link are empty but present, so that the lookup by variant finds one
 * for each.
 */
const colorStyles = StyleSheet.create({
  default: ({ colors }) => ({ backgroundColor: colors.primary }),
  destructive: ({ colors }) => ({ backgroundColor: colors.destructive }),
  outline: ({ theme, colors }) => ({
    backgroundColor: colors.background,
    borderWidth: theme.borderWidth.thin,
    borderColor: colors.border,
  }),
  secondary: ({ colors }) => ({ backgroundColor: colors.secondary }),
  ghost: {},
  link: {},
});
