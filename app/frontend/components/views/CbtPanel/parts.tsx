/** Small pieces that the views of the tests panel share. */
import type { ReactNode } from 'react';
import { View } from 'react-native';
import { settingsStyles } from '#/components/ui/settingsStyles';
import { Text } from '#/components/ui/Text';
import { LABS_PAD } from '#/components/views/SideBar/panelParts';
import { StyleSheet, type TokenStore, useStyled } from '#/styling';

/** Right answers, and results that pass: the ground of badges. */
export const RIGHT = '#2c7a3d';
/** Results that don't pass, and exams that can't be opened. */
export const FAILED = '#8a2a2a';
/** The same as letters and lines, which a dark panel would swallow. */
export const rightInk = ({ dark }: TokenStore) => (dark ? '#62c17b' : RIGHT);
export const failedInk = ({ dark }: TokenStore) => (dark ? '#e58f88' : FAILED);

interface SectionProps {
  title?: string;
  /** At the right end of the title's row. */
  aside?: ReactNode;
  children?: ReactNode;
}

/** One of the blocks that hairlines part. */
export function Section({ title, aside, children }: SectionProps) {
  const styled = useStyled();
  return (
    <View style={styled(styles.section)}>
      {title !== undefined && (
        <View style={styled(styles.titleRow)}>
          <Text style={styled([settingsStyles.sectionTitle, styles.title])}>{title}</Text>
          {aside}
        </View>
      )}
      {children}
    </View>
  );
}

/** How texts look that are no titles. */
export const look = StyleSheet.create({
  /** Figures and side notes. */
  meta: ({ theme, colors }) => ({ fontSize: theme.fontSize.label, color: colors['text-muted'] }),
  body: ({ theme, colors }) => ({ fontSize: theme.fontSize.sm, lineHeight: 18, color: colors['text-secondary'] }),
  warning: ({ theme, colors }) => ({ fontSize: theme.fontSize.sm, lineHeight: 17, color: colors.destructive }),
  subHeading: ({ theme, colors }) => ({
    fontSize: theme.fontSize.sm,
    fontWeight: theme.fontWeight.semibold,
    textTransform: 'uppercase',
    letterSpacing: 0.6,
    color: colors.text,
  }),
});

export function Tag({ text }: { text: string }) {
  const styled = useStyled();
  return (
    <View style={styled(styles.tag)}>
      <Text numberOfLines={1} style={styled(look.meta)}>
        {text}
      </Text>
    </View>
  );
}

/** A large value over a small caption. */
export function Stat({ big, small }: { big: string; small: string }) {
  const styled = useStyled();
  return (
    <View style={styles.stat}>
      <Text numberOfLines={1} style={styled(styles.big)}>
        {big}
      </Text>
      <Text numberOfLines={1} style={styled(look.meta)}>
        {small}
      </Text>
    </View>
  );
}

/** Figures side by side, split by thin rules. */
export function StatRow({ stats, isFramed }: { stats: readonly (readonly [string, string])[]; isFramed?: boolean }) {
  const styled = useStyled();
  return (
    <View style={styled([styles.stats, isFramed && styles.framed])}>
      {stats.map(([big, small], at) => (
        <View key={small} style={styled([styles.cell, at > 0 && styles.rule])}>
          <Stat big={big} small={small} />
        </View>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  section: ({ theme, colors }) => ({
    gap: theme.spacing.md,
    paddingHorizontal: LABS_PAD,
    paddingVertical: theme.spacing.lg,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: colors.border,
  }),
  titleRow: ({ theme }) => ({
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: theme.spacing.md,
  }),
  title: { flexShrink: 1 },
  tag: ({ theme, colors }) => ({
    maxWidth: 120,
    paddingHorizontal: theme.spacing.sm,
    paddingVertical: 1,
    borderWidth: theme.borderWidth.thin,
    borderColor: colors.border,
    borderRadius: theme.borderRadius.sm,
  }),
  stat: { alignItems: 'center', gap: 2 },
  big: ({ theme, colors }) => ({
    fontSize: theme.fontSize.title,
    fontWeight: theme.fontWeight.bold,
    fontVariant: ['tabular-nums'],
    color: colors.text,
  }),
  stats: { flexDirection: 'row' },
  framed: ({ theme, colors }) => ({
    borderWidth: theme.borderWidth.thin,
    borderColor: colors.border,
    borderRadius: theme.borderRadius.md,
  }),
  cell: ({ theme }) => ({ flex: 1, minWidth: 0, paddingVertical: theme.spacing.md }),
  rule: ({ colors }) => ({ borderLeftWidth: StyleSheet.hairlineWidth, borderLeftColor: colors.border }),
});
