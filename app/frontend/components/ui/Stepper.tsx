/*
 * Edits a whole number by two buttons or by typing, within a range or along a list of allowed
 * values. The owner holds the number; the only local state is the raw text while someone types, so
 * that the field isn't rewritten under their hands. Buttons, typing and leaving the field all end
 * in onChange with a permitted number.
 */
import { __iconData as minusIcon } from 'lucide-react-native/icons/minus';
import { __iconData as plusIcon } from 'lucide-react-native/icons/plus';
import { useState } from 'react';
import { View } from 'react-native';
import { clampStepperValue } from '#/lib/cbt/subjectRules';
import { StyleSheet, useStyled } from '#/styling';
import { IconButton } from './IconButton';
import { Input } from './Input';

interface StepperProps {
  value: number;
  onChange(value: number): void;
  min?: number | null;
  max?: number | null;
  /**
   * Has no effect when there are allowed values: a press then goes to the next one in the list.
   */
  step?: number;
  /** The only values, whatever the range. */
  allowed?: readonly number[] | null;
  disabled?: boolean;
  accessibilityLabel?: string;
  testID?: string;
}

/** A whole number to be typed or stepped. */
export function Stepper({
  value,
  onChange,
  min,
  max,
  step = 1,
  allowed,
  disabled = false,
  accessibilityLabel = 'Number',
  testID,
}: StepperProps) {
  const styled = useStyled();
  /** What is typed, and the number before that, until the field is left. */
  const [typing, setTyping] = useState<{ text: string; before: number } | null>(null);
  const rules = { min, max, allowed };
  // The copy keeps the owner's array unsorted. Duplicates must go: in 5, 5, 10 a press from 5
  // would land on the second 5 and never get further. An empty list counts as none.
  const values = allowed?.length ? [...new Set(allowed)].sort((a, b) => a - b) : null;
  // The ends at which the buttons are disabled. Without a list or a limit this is null or
  // undefined, and that button stays enabled.
  const low = values?.[0] ?? min;
  const high = values?.at(-1) ?? max;

  const press = (way: 1 | -1) => {
    // The field may still have the focus, and old text would hide the new number.
    setTyping(null);
    if (!values) return onChange(clampStepperValue(value + way * step, rules));
    // The value may lie off the list, so it is first moved onto it: with 5, 10, 20 a 7 counts as
    // 5, and one step up gives 10.
    const at = values.indexOf(clampStepperValue(value, rules)) + way;
    onChange(values[Math.min(Math.max(0, at), values.length - 1)]!);
  };
  // It counts at once: on a phone the next press takes no focus from the field.
  const type = (text: string) => {
    // Kept from the first keystroke on, because `value` changes with each one. Who types 1 over a
    // 7 and then deletes it gets back 7, not 1.
    const { before } = typing ?? { before: value };
    setTyping({ text, before });
    // Drops all but digits and minus signs, so "4 or so" is 4. An empty text or a lone minus gives
    // NaN.
    const typed = Number.parseInt(text.replace(/[^\d-]/g, ''), 10);
    onChange(clampStepperValue(Number.isNaN(typed) ? before : typed, rules));
  };
  // Shows the owner's number again in place of the text. It reports even if nothing was typed,
  // which corrects a value that broke the rules from the start.
  const leave = () => {
    setTyping(null);
    onChange(clampStepperValue(value, rules));
  };
  const part = (name: string) => testID && `${testID}-${name}`;

  return (
    <View style={styled([styles.row, disabled && styles.off])}>
      <IconButton
        icon={minusIcon}
        size="sm"
        accessibilityLabel={`${accessibilityLabel}: fewer`}
        testID={part('minus')}
        disabled={disabled || (low != null && value <= low)}
        onPress={() => press(-1)}
        style={styled(styles.button)}
      />
      <Input
        size="sm"
        value={typing?.text ?? String(value)}
        onChangeText={type}
        // The return key leaves the field, too.
        onBlur={leave}
        editable={!disabled}
        keyboardType="number-pad"
        returnKeyType="done"
        selectTextOnFocus
        accessibilityLabel={accessibilityLabel}
        testID={part('field')}
        style={styled(styles.field)}
      />
      <IconButton
        icon={plusIcon}
        size="sm"
        accessibilityLabel={`${accessibilityLabel}: more`}
        testID={part('plus')}
        disabled={disabled || (high != null && value >= high)}
        onPress={() => press(1)}
        style={styled(styles.button)}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  row: ({ theme }) => ({ flexDirection: 'row', alignItems: 'center', gap: theme.spacing.xs }),
  off: { opacity: 0.55 },
  button: ({ theme, colors }) => ({
    borderWidth: theme.borderWidth.thin,
    borderColor: colors.border,
    borderRadius: theme.borderRadius.sm,
  }),
  field: ({ theme }) => ({
    width: 44,
    height: 28,
    paddingHorizontal: 0,
    paddingVertical: 0,
    fontSize: theme.fontSize.sm,
    textAlign: 'center',
  }),
});
