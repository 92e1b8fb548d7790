/*
 * Layout and text styles whose spacing, font sizes and colours come from the theme rather than
 * from fixed numbers, so that rows built with them follow the colour scheme.
 */
import { StyleSheet } from '#/styling';

/** What the rows of the panel share. */
export const rowStyles = StyleSheet.create({
  row: ({ theme }) => ({ flexDirection: 'row', alignItems: 'center', gap: theme.spacing.md, minHeight: 32 }),
  stack: ({ theme }) => ({ gap: theme.spacing.sm }),
  copy: { flex: 1 },
  label: ({ theme, colors }) => ({ flex: 1, fontSize: theme.fontSize.sm, color: colors.text }),
  /** Above its control. */
  heading: ({ theme, colors }) => ({ fontSize: theme.fontSize.sm, color: colors.text }),
  sub: ({ theme, colors }) => ({ fontSize: theme.fontSize.meta, color: colors['text-muted'] }),
});
