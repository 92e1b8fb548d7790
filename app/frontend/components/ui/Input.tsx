import type { Ref } from 'react';
import { TextInput, type TextInputProps } from 'react-native';
import { useVynBoolState } from '#/native-package';
import { StyleSheet, useStyled } from '#/styling';
import { CONTROL_FONT, CONTROL_H, CONTROL_RADIUS, type ControlSize } from './controlSizes';
import { UI_FONT_FAMILY } from './fonts';

export type InputSize = 'sm' | 'md' | 'lg';

export const inputControl: Record<InputSize, ControlSize> = { sm: 'sm', md: 'default', lg: 'lg' };

type FocusHandlers = Pick<TextInputProps, 'onFocus' | 'onBlur'>;

/** Handlers that tell a field's frame, and then the caller, whether the field has the focus. */
export const followFocus = (
  setFocused: (focused: boolean) => void,
  { onFocus, onBlur }: FocusHandlers,
): FocusHandlers => ({
  onFocus(event) {
    setFocused(true);
    onFocus?.(event);
  },
  onBlur(event) {
    setFocused(false);
    onBlur?.(event);
  },
});

export interface InputProps extends TextInputProps {
  ref?: Ref<TextInput>;
  size?: InputSize;
}

/** A bordered text field of its own. */
export function Input({ size = 'md', onFocus, onBlur, style, ...input }: InputProps) {
  const styled = useStyled();
  const [isFocused, setFocused] = useVynBoolState('ui:Input:isFocused', false);
  const control = inputControl[size];
  const height = CONTROL_H[control];
  return (
    <TextInput
      placeholderTextColor={styled.prop(({ colors }) => colors['text-muted'])}
      {...input}
      {...followFocus(setFocused, { onFocus, onBlur })}
      style={styled([
        styles.input,
        input.multiline ? { minHeight: height, textAlignVertical: 'center' } : { height },
        { fontSize: CONTROL_FONT[control], borderRadius: CONTROL_RADIUS[control] },
        isFocused && styles.focused,
        input.editable === false && styles.off,
        style,
      ])}
    />
  );
}

const styles = StyleSheet.create({
  input: ({ theme, colors, dark }) => ({
    width: '100%',
    minWidth: 0,
    paddingHorizontal: theme.spacing.lg,
    paddingVertical: theme.spacing.md,
    fontFamily: UI_FONT_FAMILY,
    color: colors.text,
    backgroundColor: dark ? `${colors.card}80` : colors.surface,
    borderWidth: StyleSheet.hairlineWidth,
    borderColor: colors.border,
    outlineWidth: 0,
    // A browser takes the width only with a style of ours.
    outlineStyle: 'solid',
  }),
  focused: ({ colors }) => ({ borderColor: colors['active-foreground'] }),
  off: { opacity: 0.5 },
});
