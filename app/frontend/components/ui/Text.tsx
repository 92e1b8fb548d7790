/*
 * Draws text in the app's font, with a named variant for size, weight and colour. Styles are
 * layered from the font through the variant and the enclosing context to the caller's own, and a
 * later layer wins. The result goes either to a platform text or, with `asChild`, onto the single
 * child, whose own props and style then win over everything passed down. Heading variants also
 * carry their role and level for accessibility.
 */
import { cloneElement, createContext, isValidElement, type ReactElement, type Ref, useContext } from 'react';
import {
  Text as PlatformText,
  type TextProps as PlatformTextProps,
  type StyleProp,
  type TextStyle,
} from 'react-native';
import { StyleSheet, type TokenStore, useStyled } from '#/styling';
import { UI_FONT_FAMILY } from './fonts';

export type TextVariant = keyof typeof variants;

export interface TextProps extends PlatformTextProps {
  ref?: Ref<PlatformText>;
  variant?: TextVariant;
  /** Gives style and props to the single child instead of drawing a text view. */
  asChild?: boolean;
}

/** Restyles every text inside a container. */
export const TextClassContext = createContext<StyleProp<TextStyle> | ((tokens: TokenStore) => TextStyle)>(undefined);

/**
 * Variants missing here get no heading role.
 */
const headingLevels: Partial<Record<TextVariant, number>> = { h1: 1, h2: 2, h3: 3, h4: 4 };

/** Text in the app's font. */
export function Text({ variant = 'default', asChild, style, ...props }: TextProps) {
  const styled = useStyled();
  const inherited = useContext(TextClassContext);
  // The order is the precedence: a container can override the variant, and the text's own `style`
  // overrides the container.
  const composed = styled([styles.base, variants[variant], inherited, style]);
  const level = headingLevels[variant];
  // The caller's props come last, so a given `role` or `aria-level` replaces the one derived from
  // the variant.
  const all = level ? { role: 'heading' as const, 'aria-level': level, ...props } : props;

  if (!asChild) return <PlatformText {...all} style={composed} />;
  const child = props.children;
  // With `asChild`, a plain string, several children or none at all draw nothing.
  if (!isValidElement(child)) return null;
  // Left in, `children` would make a child that has none of its own contain itself.
  const { children: _, ...own } = all;
  const element = child as ReactElement<{ style?: StyleProp<TextStyle> }>;
  // `style` has to follow the child's props, or the child's own style would replace the composed
  // one instead of being laid over it.
  return cloneElement(element, { ...own, ...element.props, style: [composed, element.props.style].filter(Boolean) });
}

const styles = StyleSheet.create({
  base: { fontFamily: UI_FONT_FAMILY },
});

/**
 * The keys make up `TextVariant`, so a new entry is at once a valid variant; a new heading needs
 * its level in `headingLevels` too. Each entry sets a colour, while `p` and `blockquote` leave the
 * font size to the container, the caller or the platform.
 */
const variants = StyleSheet.create({
  default: ({ theme, colors }) => ({ fontSize: theme.fontSize.base, color: colors.text }),
  h1: ({ colors }) => ({
    fontSize: 36,
    fontWeight: '800',
    textAlign: 'center',
    letterSpacing: -0.5,
    color: colors.text,
  }),
  h2: ({ theme, colors }) => ({
    fontSize: 30,
    fontWeight: theme.fontWeight.semibold,
    letterSpacing: -0.25,
    borderBottomWidth: 1,
    borderColor: colors.border,
    paddingBottom: theme.spacing.md,
    color: colors.text,
  }),
  h3: ({ theme, colors }) => ({
    fontSize: 24,
    fontWeight: theme.fontWeight.semibold,
    letterSpacing: -0.25,
    color: colors.text,
  }),
  h4: ({ theme, colors }) => ({
    fontSize: theme.fontSize.xl,
    fontWeight: theme.fontWeight.semibold,
    letterSpacing: -0.25,
    color: colors.text,
  }),
  p: ({ theme, colors }) => ({ marginTop: theme.spacing.lg, lineHeight: 28, color: colors.text }),
  blockquote: ({ theme, colors }) => ({
    marginTop: theme.spacing['4'],
    borderLeftWidth: 2,
    borderColor: colors.border,
    paddingLeft: theme.spacing.lg,
    fontStyle: 'italic',
    color: colors.text,
  }),
  code: ({ theme, colors }) => ({
    fontSize: theme.fontSize.sm,
    fontWeight: theme.fontWeight.semibold,
    backgroundColor: colors.muted,
    borderRadius: 4,
    paddingHorizontal: 5,
    paddingVertical: 3,
    color: colors['muted-foreground'],
  }),
  lead: ({ theme, colors }) => ({ fontSize: theme.fontSize.xl, color: colors['muted-foreground'] }),
  large: ({ theme, colors }) => ({ fontSize: 18, fontWeight: theme.fontWeight.semibold, color: colors.text }),
  // The line is only as high as the font size, so wrapped lines stand close together.
  small: ({ theme, colors }) => ({
    fontSize: theme.fontSize.sm,
    fontWeight: theme.fontWeight.medium,
    lineHeight: theme.fontSize.sm,
    color: colors.text,
  }),
  muted: ({ theme, colors }) => ({ fontSize: theme.fontSize.sm, color: colors['muted-foreground'] }),
});
