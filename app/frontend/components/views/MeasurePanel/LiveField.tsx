import { type KeyboardTypeOptions, Pressable } from 'react-native';
import { InputGroupInput } from '#/components/ui/InputGroup';
import { Text } from '#/components/ui/Text';
import { readNumber } from '#/lib/text/readNumber';
import { StyleSheet, useStyled } from '#/styling';

export interface LiveFieldProps {
  /** Of the text, which the caller's bindings keep current; the area to tap adds "Tap", the input "Input". */
  testID: string;
  /** The current value as text. */
  seed(): string;
  editing: boolean;
  onFocusField(): void;
  onBlurField(): void;
  /** Gets NaN for what is no number. */
  onCommit(value: number): void;
  keyboardType?: KeyboardTypeOptions;
  disabled?: boolean;
}

/** A number that follows the canvas until it is tapped, and can be typed then. */
export function LiveField({
  testID,
  seed,
  editing,
  onFocusField,
  onBlurField,
  onCommit,
  keyboardType = 'numeric',
  disabled = false,
}: LiveFieldProps) {
  const styled = useStyled();
  if (editing) {
    return (
      <InputGroupInput
        testID={`${testID}Input`}
        autoFocus
        defaultValue={seed()}
        keyboardType={keyboardType}
        returnKeyType="done"
        onSubmitEditing={({ nativeEvent: { text } }) => onCommit(readNumber(text))}
        onBlur={onBlurField}
      />
    );
  }
  return (
    <Pressable testID={`${testID}Tap`} role="button" disabled={disabled} onPress={onFocusField} style={styles.tap}>
      <Text testID={testID} selectable={false} style={styled([styles.value, disabled && styles.off])}>
        {seed()}
      </Text>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  tap: { flex: 1, alignSelf: 'stretch', justifyContent: 'center' },
  value: ({ theme }) => ({ fontSize: theme.fontSize.sm, fontVariant: ['tabular-nums'] }),
  off: ({ colors }) => ({ color: colors['text-muted'] }),
});
