/*
 * Joins a slider and a number box that show the same value. The position lives in a native value
 * as a fraction from 0 to 1, which the slider moves and the text is bound to, so the number can
 * follow a drag without a React render. Pressing the number swaps it for a text input, and leaving
 * or submitting that input checks the entry, reports it through onValueChange and moves the thumb
 * to match. A change of the value from outside reaches the native value through an effect.
 */
import { useEffect, useMemo } from 'react';
import { Pressable, TextInput, View } from 'react-native';
import { Slider } from '#/components/ui/Slider';
import { settingsStyles as s } from '#/components/ui/settingsStyles';
import { Text } from '#/components/ui/Text';
import { readNumber } from '#/lib/text/readNumber';
import { setVynValue, useVynBoolState, useVynStringState, useVynValue, VynBind } from '#/native-package';
import { __LayoutView, StyleSheet, useStyled } from '#/styling';
import { useHeldValue } from '../controls/useHeldValue';

interface NumberSliderProps {
  value: number;
  minimumValue: number;
  maximumValue: number;
  step?: number;
  /** The unit. */
  suffix?: string;
  onValueChange(value: number): void;
  inputWidth?: number;
  disabled?: boolean;
  accessibilityLabel?: string;
}

/** A slider with its number beside it, which follows the thumb natively and can be typed. */
export function NumberSlider({
  value,
  minimumValue: min,
  maximumValue: max,
  step = 0,
  suffix = '',
  onValueChange,
  inputWidth = 56,
  disabled = false,
  accessibilityLabel,
}: NumberSliderProps) {
  const styled = useStyled();
  // Never zero, so a slider whose minimum equals its maximum does not divide by zero below.
  const range = Math.max(0.0001, max - min);
  const slot = useVynValue();
  const held = useHeldValue(value, onValueChange);
  const [isEditing, setEditing] = useVynBoolState('views:NumberSlider:editing', false);
  const [typed, setTyped] = useVynStringState('views:NumberSlider:draft', '');
  // Stores the value as its share of the range: 1050 between 100 and 2000 becomes 950 / 1900 =
  // 0.5.
  useEffect(() => setVynValue(slot, (value - min) / range), [slot, value, min, range]);

  // Ties the fraction back to a number between min and max, without decimals. The target must stay
  // equal to the testID of the Text below, or the number would no longer follow the thumb.
  // Memoized so that the binding keeps its identity until the slot or the range changes.
  const bind = useMemo(
    () => [{ value: slot, target: `${slot}-numText`, prop: 'text', min, max, decimals: 0 } as const],
    [slot, min, max],
  );
  // Closes the input first, so an entry that is no number just brings back the old value. A number
  // outside the range is clamped: 5000 with a maximum of 2000 becomes 2000.
  const finish = () => {
    setEditing(false);
    const number = readNumber(typed);
    if (!Number.isFinite(number)) return;
    const next = Math.min(max, Math.max(min, number));
    if (next !== value) onValueChange(next);
    // Written even if the value did not change, since the effect above does not run then.
    setVynValue(slot, (next - min) / range);
  };

  // The slider needs its length as a number, so it is drawn only once the layout has measured a
  // width above zero.
  return (
    <View style={styled(styles.row)}>
      <__LayoutView
        style={styles.track}
        __childFn={({ layout: { width } }) =>
          width > 0 && (
            <Slider
              {...held}
              size="sm"
              min={min}
              max={max}
              step={step}
              length={0.86 * width}
              valueBusName={slot}
              disabled={disabled}
              accessibilityLabel={accessibilityLabel}
            />
          )
        }
      />
      {isEditing ? (
        <TextInput
          autoFocus
          selectTextOnFocus
          value={typed}
          onChangeText={setTyped}
          onBlur={finish}
          onSubmitEditing={finish}
          keyboardType="numeric"
          accessibilityLabel={accessibilityLabel}
          style={styled([s.inputBox, styles.number, { width: inputWidth }])}
        />
      ) : (
        <VynBind bind={bind} style={disabled && styles.off}>
          <Pressable
            role="button"
            accessibilityLabel={accessibilityLabel && `Type ${accessibilityLabel}`}
            disabled={disabled}
            onPress={() => {
              // Starts from the exact value, while the box shows it rounded to a whole number.
              setTyped(String(value));
              setEditing(true);
            }}
            style={styled([s.inputBox, styles.box, { width: inputWidth }])}
          >
            <Text testID={`${slot}-numText`} style={styled(styles.text)}>
              {String(Math.round(value))}
            </Text>
          </Pressable>
        </VynBind>
      )}
      {!!suffix && <Text style={styled([s.rowDesc, disabled && styles.off])}>{suffix}</Text>}
    </View>
  );
}

const styles = StyleSheet.create({
  row: ({ theme }) => ({ flexDirection: 'row', alignItems: 'center', gap: theme.spacing.sm }),
  track: { flex: 1 },
  box: { alignItems: 'center', justifyContent: 'center' },
  number: { textAlign: 'center' },
  // Digits of equal width keep the number from jittering while it runs with the thumb.
  text: ({ theme }) => ({ fontSize: theme.fontSize.sm, fontVariant: ['tabular-nums'] }),
  off: { opacity: 0.5 },
});
