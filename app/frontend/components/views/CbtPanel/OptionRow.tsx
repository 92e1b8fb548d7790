/*
 * Draws one pressable answer with a mark in front of its text, and exports that mark and the text
 * styles so that a marked question can be drawn with the same look. A row keeps no state of its
 * own: the parent passes `chosen` and has to change it in answer to `onPress`. Box, gap and text
 * width all hang on OPTION_INDENT.
 */
import { memo } from 'react';
import { Pressable, View } from 'react-native';
import { MathText } from '#/components/ui/MathText/MathText';
import { StyleSheet, type TokenStore, useStyled } from '#/styling';
import { useContentWidth } from './contentWidth';

/** From an option's left edge to its text. */
export const OPTION_INDENT = 40;

interface OptionRowProps {
  letter: string;
  text: string;
  chosen: boolean;
  /** Several options may be chosen. */
  multi: boolean;
  disabled?: boolean;
  onPress(): void;
  testID?: string;
}

/** One answer to choose. */
export function OptionRow({ letter, text, chosen, multi, disabled, onPress, testID }: OptionRowProps) {
  const styled = useStyled();
  const width = useContentWidth();
  return (
    <Pressable
      role={multi ? 'checkbox' : 'radio'}
      aria-checked={chosen}
      accessibilityLabel={`Option ${letter}: ${text}`}
      disabled={disabled}
      onPress={onPress}
      testID={testID}
      style={({ pressed }) => styled([styles.row, pressed && styles.pressed])}
    >
      <ChoiceBox chosen={chosen} />
      <MathText text={text} maxWidth={width - OPTION_INDENT} style={optionStyles.text} />
    </Pressable>
  );
}

/** The mark of a choice; `color` is that of a marked one. */
export const ChoiceBox = memo(({ chosen, color }: { chosen: boolean; color?: string }) => {
  // A given `color` comes last in both style lists, so it beats the theme's colours. With a colour
  // but no choice the border is coloured and the box stays empty.
  const styled = useStyled();
  return (
    <View style={styled([styles.box, chosen && styles.chosen, !!color && { borderWidth: 1.5, borderColor: color }])}>
      {chosen && <View style={styled([styles.fill, !!color && { backgroundColor: color }])} />}
    </View>
  );
});

const styles = StyleSheet.create({
  // The gap is what the 24 dp box leaves of the indent: 40 - 24 = 16. A content width of 300 thus
  // leaves 300 - 40 = 260 for the text.
  row: ({ theme }) => ({
    minHeight: 40,
    flexDirection: 'row',
    alignItems: 'center',
    gap: OPTION_INDENT - 24,
    paddingVertical: theme.spacing.xs,
    borderRadius: theme.borderRadius.sm,
  }),
  pressed: ({ colors }) => ({ backgroundColor: colors.hover }),
  box: ({ colors }) => ({
    width: 24,
    height: 24,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 1,
    borderColor: colors['text-secondary'],
    borderRadius: 4,
  }),
  chosen: ({ colors }) => ({ borderColor: colors.text }),
  fill: ({ colors }) => ({ width: 14, height: 14, borderRadius: 2, backgroundColor: colors.text }),
});

const textLook = ({ theme, colors }: TokenStore) =>
  ({ fontSize: theme.fontSize.sm, lineHeight: 18, color: colors.text }) as const;

/**
 * `own` sets no flex, for text whose parent does the stretching; `text` fills the rest of the row
 * itself.
 */
export const optionStyles = StyleSheet.create({
  own: textLook,
  /** Beside the box. */
  text: (tokens) => ({ flex: 1, ...textLook(tokens) }),
});
