/** The look of the cards that stand in the room panel. */
import { StyleSheet } from '#/styling';

/**
 * The entries are functions of the theme, so sizes and colours are looked up when a style is used
 * and none is fixed here.
 */
export const cardStyles = StyleSheet.create({
  card: ({ theme, colors }) => ({
    gap: theme.spacing.md,
    padding: theme.spacing.lg,
    borderRadius: theme.borderRadius.sm,
    borderWidth: theme.borderWidth.thin,
    borderColor: colors.border,
    backgroundColor: colors.card,
  }),
  // Aligned on the baseline, since texts of different sizes would otherwise seem to stand at
  // different heights.
  head: ({ theme }) => ({
    flexDirection: 'row',
    alignItems: 'baseline',
    justifyContent: 'space-between',
    gap: theme.spacing.md,
  }),
  // Keeps its full width when the line is tight, so that its neighbour gives way instead.
  label: ({ theme, colors }) => ({
    flexShrink: 0,
    fontSize: theme.fontSize.sm,
    fontWeight: theme.fontWeight.semibold,
    color: colors['text-secondary'],
  }),
  note: ({ theme, colors }) => ({ fontSize: theme.fontSize.sm, lineHeight: 18, color: colors['text-muted'] }),
  // Digits of equal width keep the text from jerking as its numbers change.
  small: ({ theme, colors }) => ({
    fontSize: theme.fontSize.meta,
    fontVariant: ['tabular-nums'],
    color: colors['text-muted'],
  }),
  // Wraps, so what does not fit moves to a new line instead of being squeezed.
  row: ({ theme }) => ({ flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: theme.spacing.md }),
});
