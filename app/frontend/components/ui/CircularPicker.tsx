import { memo, useRef } from 'react';
import { type LayoutChangeEvent, Pressable, ScrollView, View } from 'react-native';
import { StyleSheet, useStyled } from '#/styling';
import { Icon, type IconData } from './Icon';
import { settingsStyles, TILE_STEP } from './settingsStyles';
import { Text } from './Text';

export interface CircularPickerOption<V> {
  value: V;
  label: string;
  icon: IconData;
  disabled?: boolean;
}

interface CircularPickerProps<V> {
  label?: string;
  options: readonly CircularPickerOption<V>[];
  value: V;
  onChange(value: V): void;
  disabled?: boolean;
}

function Picker<V>({ label, options, value, onChange, disabled = false }: CircularPickerProps<V>) {
  const styled = useStyled();
  const rail = useRef<ScrollView>(null);
  const isShown = useRef(false);
  /** Once: what is chosen stands in sight when the panel opens. */
  const showChosen = ({ nativeEvent: { layout } }: LayoutChangeEvent) => {
    if (isShown.current || layout.width === 0) return;
    isShown.current = true;
    const place = options.findIndex((option) => Object.is(option.value, value));
    rail.current?.scrollTo({ x: (place + 0.5) * TILE_STEP - layout.width / 2, animated: false });
  };
  return (
    <View role="radiogroup" aria-label={label} style={styles.root}>
      {!!label && (
        <Text numberOfLines={1} style={styled(settingsStyles.inputLabel)}>
          {label}
        </Text>
      )}
      <ScrollView
        ref={rail}
        onLayout={showChosen}
        horizontal
        showsHorizontalScrollIndicator={false}
        scrollEnabled={!disabled}
        style={styled([settingsStyles.tileRailBleed, disabled && styles.faded])}
        contentContainerStyle={styled(settingsStyles.tileRail)}
      >
        {options.map((option) => {
          const chosen = Object.is(option.value, value);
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
      </ScrollView>
    </View>
  );
}

/** One choice out of a few, each a round tile with an icon. */
export const CircularPicker = memo(Picker) as typeof Picker;

const styles = StyleSheet.create({ root: { gap: 6 }, faded: { opacity: 0.4 } });
