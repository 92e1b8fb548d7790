/*
 * Wraps a block of panel content in the common padding and gap, under an optional heading and
 * above a hairline that the last block leaves out.
 */
import type { ReactNode } from 'react';
import { View } from 'react-native';
import { settingsStyles } from '#/components/ui/settingsStyles';
import { Text } from '#/components/ui/Text';
import { LABS_PAD } from '#/components/views/SideBar/panelParts';
import { StyleSheet, useStyled } from '#/styling';

interface SectionProps {
  title?: string;
  /** In place of a title. */
  head?: ReactNode;
  /** No line below. */
  last?: boolean;
  children?: ReactNode;
}

/**
 * A head that is null or undefined falls back to the title; with neither, the children stand
 * alone.
 */
export function Section({ title, head, last = false, children }: SectionProps) {
  const styled = useStyled();
  return (
    <View style={styled([styles.section, !last && styles.line])}>
      {head ?? (title && <Text style={styled(settingsStyles.sectionTitle)}>{title}</Text>)}
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  section: ({ theme }) => ({ gap: theme.spacing.md, padding: LABS_PAD }),
  line: ({ colors }) => ({ borderBottomWidth: StyleSheet.hairlineWidth, borderBottomColor: colors.border }),
});
