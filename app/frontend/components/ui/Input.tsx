import { type Ref, useEffectEvent, useLayoutEffect, useRef } from 'react';
import { type BlurEvent, type FocusEvent, TextInput, type TextInputProps } from 'react-native';
import { useVynBoolState } from '#/native-package';
import { StyleSheet, useStyled } from '#/styling';
import { CONTROL_FONT, CONTROL_H, CONTROL_RADIUS, type ControlSize } from './controlSizes';
import { UI_FONT_FAMILY } from './fonts';

export type InputSize = 'sm' | 'md' | 'lg';

export const inputControl: Record<InputSize, ControlSize> = { sm: 'sm', md: 'default', lg: 'lg' };

type FocusHandlers = Pick<TextInputProps, 'onFocus' | 'onBlur'>;

/**
 * Handlers that tell a field's frame, and then the caller, whether the field has the focus. Of a field that is taken away
 * in use no platform tells the end: both hear of it all the same, with the event of its beginning.
 */
export function useFocusHandlers(setFocused: (focused: boolean) => void, { onFocus, onBlur }: FocusHandlers) {
  const begun = useRef<FocusEvent>(null);
  const end = (event: BlurEvent) => {
    begun.current = null;
    setFocused(false);
    onBlur?.(event);
  };
  const endIfBegun = useEffectEvent(() => {
    if (begun.current) end(begun.current);
  });
  // Before the field that takes its place gets the focus.
  useLayoutEffect(() => () => endIfBegun(), []);
  return {
    onFocus(event: FocusEvent) {
      begun.current = event;
      setFocused(true);
      onFocus?.(event);
    },
    onBlur: end,
  };
}

/** For what is pressed beside a field in use: a browser would take the focus from the field before the press ends. */
export const keepFocus = { onMouseDown: (event: { preventDefault(): void }) => event.preventDefault() };

export interface InputProps extends TextInputProps {
  ref?: Ref<TextInput>;
  size?: InputSize;
}

/** A bordered text field of its own. */
export function Input({ size = 'md', onFocus, onBlur, style, ...input }: InputProps) {
  const styled = useStyled();
  const [isFocused, setFocused] = useVynBoolState('ui:Input:isFocused', false);
  const focusHandlers = useFocusHandlers(setFocused, { onFocus, onBlur });
  const control = inputControl[size];
  const height = CONTROL_H[control];
  return (
    <TextInput
      placeholderTextColor={styled.prop(({ colors }) => colors['text-muted'])}
      {...input}
      {...focusHandlers}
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
