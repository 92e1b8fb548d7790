/*
 * Draws a short text on a rounded, raised surface; the status role lets screen readers announce it
 * without taking the focus.
 */
import { View } from 'react-native';
import { Text } from '#/components/ui/Text';
import { StyleSheet, useStyled } from '#/styling';

/** A short text in the middle of the canvas. */
export function CanvasNote({ text }: { text: string }) {
  const styled = useStyled();
  return (
    <View style={styled(styles.note)} role="status">
      <Text style={styled(styles.text)}>{text}</Text>
    </View>
  );
}

const styles = StyleSheet.create({
  // Sets no position, so the parent has to place it; long texts wrap within nine tenths of the
  // parent's width.
  note: ({ theme, colors }) => ({
    maxWidth: '90%',
    paddingHorizontal: theme.spacing['4'],
    paddingVertical: theme.spacing.md,
    borderRadius: theme.borderRadius.full,
    backgroundColor: colors.surface,
    boxShadow: theme.shadows['floating-edge'],
  }),
  text: ({ colors }) => ({ color: colors.text, textAlign: 'center' }),
});
