/*
 * Building blocks for a placeholder, stacked and centred: a filling root, a header with media,
 * title and description, and a place for actions. They share no state and do not check their
 * nesting; each one merges its own style with the caller's, which comes last and so can override
 * it.
 */
import type { ReactNode } from 'react';
import { type StyleProp, type TextStyle, View, type ViewStyle } from 'react-native';
import { StyleSheet, useStyled } from '#/styling';
import { Text } from './Text';

interface BoxProps {
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
}

/**
 * Apart from `BoxProps` because these parts draw a `Text`, which takes text styles such as a
 * colour or font size.
 */
interface CopyProps {
  style?: StyleProp<TextStyle>;
  children?: ReactNode;
}

/** What a list shows when it has nothing to show. */
export function Empty({ style, children }: BoxProps) {
  const styled = useStyled();
  return <View style={styled([styles.root, style])}>{children}</View>;
}

/** Media, title and description. */
export function EmptyHeader({ style, children }: BoxProps) {
  const styled = useStyled();
  return <View style={styled([styles.column, style])}>{children}</View>;
}

/** With `variant` "icon" a tile around an icon. */
export function EmptyMedia({ variant = 'default', style, children }: BoxProps & { variant?: 'default' | 'icon' }) {
  const styled = useStyled();
  // With the default variant the middle entry is `false`, which adds no style.
  return <View style={styled([styles.media, variant === 'icon' && styles.tile, style])}>{children}</View>;
}

export function EmptyTitle({ style, children }: CopyProps) {
  const styled = useStyled();
  return <Text style={styled([styles.title, style])}>{children}</Text>;
}

export function EmptyDescription({ style, children }: CopyProps) {
  const styled = useStyled();
  return <Text style={styled([styles.description, style])}>{children}</Text>;
}

/** Actions below the header. */
export function EmptyContent({ style, children }: BoxProps) {
  const styled = useStyled();
  return <View style={styled([styles.column, style])}>{children}</View>;
}

const styles = StyleSheet.create({
  // `flex: 1` takes the free height of the parent, and without it there would be nothing to centre
  // the content in.
  root: ({ theme }) => ({
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    padding: theme.spacing['6'],
    gap: theme.spacing['4'],
  }),
  // Used by the header and by the actions, so a change here moves both.
  column: ({ theme }) => ({ alignItems: 'center', gap: theme.spacing.md }),
  media: ({ theme }) => ({ alignItems: 'center', justifyContent: 'center', marginBottom: theme.spacing.xs }),
  // Sets only size and look; the icon is centred by `media`, which is applied along with it.
  tile: ({ theme, colors }) => ({
    width: 56,
    height: 56,
    borderRadius: theme.borderRadius.lg,
    borderWidth: StyleSheet.hairlineWidth,
    borderColor: colors.border,
    backgroundColor: colors.muted,
  }),
  title: ({ theme, colors }) => ({
    fontSize: theme.fontSize.title,
    fontWeight: theme.fontWeight.semibold,
    color: colors.text,
    textAlign: 'center',
  }),
  // The width limit makes long text wrap into a narrow block in the middle of a wide window.
  description: ({ theme, colors }) => ({
    maxWidth: 320,
    fontSize: theme.fontSize.body,
    lineHeight: 18,
    color: colors['muted-foreground'],
    textAlign: 'center',
  }),
});
