/*
 * Shows the time left as a small chip that turns red in the last minute. The text and the seconds
 * are two separate values read from the native package, so the component runs no clock of its own.
 */
import { __iconData as clockIcon } from 'lucide-react-native/icons/clock';
import { View } from 'react-native';
import { Icon } from '#/components/ui/Icon';
import { Text } from '#/components/ui/Text';
import { useVynDataState, useVynValueState } from '#/native-package';
import { StyleSheet, type TokenStore, useStyled } from '#/styling';
import { CBT_TIME_LEFT, CBT_TIMER_TEXT } from './countdown';

const LAST_SECONDS = 60;

/** The countdown of the running sitting. */
export function Timer() {
  const styled = useStyled();
  const text = useVynDataState(CBT_TIMER_TEXT);
  const left = useVynValueState(CBT_TIME_LEFT);
  // Both bounds are strict: 59 is low, while 60 and 0 are not.
  const isLow = left > 0 && left < LAST_SECONDS;
  // Shared by the icon and the text, so both change colour together.
  const color = ({ colors }: TokenStore) => (isLow ? colors.destructive : colors.text);
  return (
    <View role="timer" testID="cbt-timer" style={styled([styles.chip, isLow && styles.low])}>
      <Icon as={clockIcon} size={14} color={color} />
      <Text style={styled([styles.text, (tokens: TokenStore) => ({ color: color(tokens) })])}>{text || '--:--'}</Text>
    </View>
  );
}

const styles = StyleSheet.create({
  chip: ({ theme, colors }) => ({
    flexDirection: 'row',
    alignItems: 'center',
    gap: theme.spacing.xs,
    paddingHorizontal: theme.spacing.md,
    paddingVertical: theme.spacing.xs,
    backgroundColor: colors.hover,
    borderRadius: theme.borderRadius.sm,
  }),
  low: { backgroundColor: 'rgba(200,40,40,0.15)' },
  // Digits of equal width keep the chip from changing size as the seconds tick.
  text: ({ theme }) => ({
    fontSize: theme.fontSize.body,
    fontWeight: theme.fontWeight.semibold,
    fontVariant: ['tabular-nums'],
  }),
});
