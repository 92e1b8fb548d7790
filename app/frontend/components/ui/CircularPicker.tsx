/*
 * Shows options as a row of round tiles that act as a radio group. The choice belongs to the
 * owner: a press hands the option's value to `onChange`, and the look changes when `value` does.
 * The rail around the tiles is told the index of the chosen one.
 */
import { memo } from 'react';
import { Pressable, View } from 'react-native';
import { StyleSheet, useStyled } from '#/styling';
import { Icon, type IconData } from './Icon';
import { settingsStyles } from './settingsStyles';
import { Text } from './Text';
import { TileRail } from './TileRail';

export interface CircularPickerOption<V> {
  /**
   * Its text is the tile's key, so the texts must differ within a list: 1 and '1' would clash.
   */
  value: V;
  label: string;
  icon: IconData;
  disabled?: boolean;
}

interface CircularPickerProps<V> {
  label?: string;
  options: readonly CircularPickerOption<V>[];
  /**
   * May match no option; then no tile is marked and the rail gets -1.
   */
  value: V;
  /**
   * Called for the chosen tile too. A new function with each render makes the memo useless, as
   * does a new `options` list.
   */
  onChange(value: V): void;
  disabled?: boolean;
}

/**
 * Generic in the value's type, which `memo` would lose; hence the cast where it is exported.
 */
function Picker<V>({ label, options, value, onChange, disabled = false }: CircularPickerProps<V>) {
  const styled = useStyled();
  return (
    <View role="radiogroup" aria-label={label} style={styles.root}>
      {!!label && (
        <Text numberOfLines={1} style={styled(settingsStyles.inputLabel)}>
          {label}
        </Text>
      )}
      <TileRail chosen={options.findIndex((option) => Object.is(option.value, value))} disabled={disabled}>
        {options.map((option) => {
          // Compared as by the rail's index above, so both agree. NaN matches itself, and objects
          // match only by identity.
          const chosen = Object.is(option.value, value);
          // A tile fades on its own account only while the picker as a whole is enabled; otherwise
          // the rail is told of the disabled state.
          return (
            <Pressable
              key={String(option.value)}
              role="radio"
              aria-checked={chosen}
              aria-label={option.label}
              hitSlop={4}
              disabled={disabled || option.disabled}
              onPress={() => onChange(option.value)}
              style={styled([settingsStyles.tile, option.disabled && !disabled && styles.faded])}
            >
              <View style={styled([settingsStyles.tileCircle, chosen && settingsStyles.tileCircleActive])}>
                <Icon
                  as={option.icon}
                  size={22}
                  color={({ colors }) => colors[chosen ? 'active-foreground' : 'text-muted']}
                />
              </View>
              <Text
                numberOfLines={2}
                style={styled([settingsStyles.tileLabel, chosen && settingsStyles.tileLabelActive])}
              >
                {option.label}
              </Text>
            </Pressable>
          );
        })}
      </TileRail>
    </View>
  );
}

/** One choice out of a few, each a round tile with an icon. */
export const CircularPicker = memo(Picker) as typeof Picker;

const styles = StyleSheet.create({ root: { gap: 6 }, faded: { opacity: 0.4 } });
