/*
 * Lays out a settings group as a column with the title first and the caller's children under it;
 * the theme's medium spacing is the gap between the title and each child.
 */
import type { ReactNode } from 'react';
import { View } from 'react-native';
import { StyleSheet, useStyled } from '#/styling';
import { settingsStyles } from './settingsStyles';
import { Text } from './Text';

/** Choices of one kind, below their title. */
export function SettingsSection({ title, children }: { title: string; children: ReactNode }) {
  const styled = useStyled();
  return (
    <View style={styled(styles.section)}>
      <Text style={styled(settingsStyles.sectionTitle)}>{title}</Text>
      {children}
    </View>
  );
}

const styles = StyleSheet.create({ section: ({ theme }) => ({ gap: theme.spacing.md }) });
