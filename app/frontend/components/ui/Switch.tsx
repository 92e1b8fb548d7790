/*
 * Draws a switch from three nested layers and offers a settings row around it. The outer layer is
 * the coloured track, the middle one slides with `value`, and the inner one stretches while
 * pressed. The slide writes its progress to a slot that the track's colour is bound to, so colour
 * and position move together without renders in between. A press just reports the opposite state;
 * the slide waits for the owner to pass it back.
 */
import { memo, useMemo, useState } from 'react';
import { Pressable, View } from 'react-native';
import { useVynValue, VynAnimatedView, type VynAnimConfig, VynBind, type VynBinding } from '#/native-package';
import { StyleSheet, useStyled } from '#/styling';
import { CONTROL_H } from './controlSizes';
import { settingsStyles } from './settingsStyles';
import { Text } from './Text';

/** Between the thumb and the track's edge. */
const INSET = 3;

/**
 * Derives all measures and animations from a row height. For 32 the track is 19 high and 30 wide,
 * the thumb is 13, and it slides from 3 to 30 - 13 - 3 = 14. The vertical offset runs from 3 to 3,
 * which simply holds the thumb in the middle.
 */
function measure(rowHeight: number) {
  const height = Math.round(0.6 * rowHeight);
  const width = Math.round(1.6 * height);
  const thumb = height - 2 * INSET;
  // For a track 19 high this is 7.6. Scaling widens the thumb by 3.8 on both sides, and the shift
  // by half the growth puts the outer edge back where it was.
  const growth = 0.4 * height;
  const slide: VynAnimConfig = {
    durationMs: 300,
    easing: 'backOut',
    props: [
      { p: 'translateX', from: INSET, to: width - thumb - INSET },
      { p: 'translateY', from: INSET, to: INSET },
    ],
  };
  /** The thumb's outer edge stays in place: it grows towards the side it will travel to. */
  const stretch = (side: 1 | -1): VynAnimConfig => ({
    durationMs: 300,
    easing: 'easeOut',
    props: [
      { p: 'scaleX', from: 1, to: (thumb + growth) / thumb },
      { p: 'translateX', from: 0, to: (side * growth) / 2 },
    ],
  });
  return {
    track: { width, height, borderRadius: height / 2 },
    thumb: { width: thumb, height: thumb },
    slide,
    stretchFromOff: stretch(1),
    stretchFromOn: stretch(-1),
  };
}

/**
 * Computed once on loading, so every render of a size passes the same animation objects.
 */
const sizes = { sm: measure(CONTROL_H.sm), md: measure(CONTROL_H.default), lg: measure(CONTROL_H.lg) };

export interface SwitchProps {
  value: boolean;
  /** Gets the other state. The switch moves when `value` follows. */
  onValueChange?(value: boolean): void;
  size?: keyof typeof sizes;
  disabled?: boolean;
  trackColorOn?: string;
  trackColorOff?: string;
  thumbColor?: string;
  /** What a screen reader says. */
  accessibilityLabel?: string;
}

export function Switch({
  value,
  onValueChange,
  size = 'md',
  disabled = false,
  trackColorOn,
  trackColorOff,
  thumbColor,
  accessibilityLabel,
}: SwitchProps) {
  const styled = useStyled();
  const on = trackColorOn ?? styled.prop(({ colors }) => colors.primary);
  const off = trackColorOff ?? styled.prop(({ colors }) => colors.border);
  // Runs from 0 for off to 1 for on. The slide below writes it and the colour binding reads it.
  const progress = useVynValue();
  const [pressed, setPressed] = useState(false);
  // The side on which the press began. The owner may flip `value` at the release, while the thumb
  // is still shrinking; going by `value` would then swap the stretch for the opposite one midway.
  const [wasOn, setWasOn] = useState(value);
  // Gives the track its right colour on the first draw. It is not updated later, so that renders
  // don't compete with the binding, which makes every later change of colour.
  const [firstColor] = useState(value ? on : off);
  const { track, thumb, slide, stretchFromOn, stretchFromOff } = sizes[size];
  // Rebuilt only for a new slot or new colours, not when a press causes a render.
  const bind = useMemo<VynBinding[]>(
    () => [{ value: progress, target: 'self', prop: 'backgroundColor', fromColor: off, toColor: on }],
    [progress, off, on],
  );
  return (
    <Pressable
      role="switch"
      aria-checked={value}
      aria-label={accessibilityLabel}
      disabled={disabled}
      hitSlop={6}
      onPressIn={() => {
        setWasOn(value);
        setPressed(true);
      }}
      onPressOut={() => setPressed(false)}
      onPress={() => onValueChange?.(!value)}
    >
      <VynBind
        bind={bind}
        needsOffscreenAlphaCompositing={disabled}
        style={[styles.track, track, { backgroundColor: firstColor }, disabled && styles.disabled]}
      >
        <VynAnimatedView
          animConfig={slide}
          animateMount={false}
          progress={value ? 1 : 0}
          valueOut={progress}
          style={[styles.place, thumb]}
        >
          <VynAnimatedView
            animConfig={wasOn ? stretchFromOn : stretchFromOff}
            animateMount={false}
            progress={pressed ? 1 : 0}
            style={styled([
              styles.thumb,
              !disabled && styles.raised,
              thumb,
              thumbColor && { backgroundColor: thumbColor },
            ])}
          />
        </VynAnimatedView>
      </VynBind>
    </Pressable>
  );
}

/**
 * The label is both the visible text and the switch's accessible name. The row is memoized, so it
 * skips renders only if the owner keeps onCheckedChange the same function.
 */
interface SettingsToggleProps {
  label: string;
  description?: string;
  checked: boolean;
  onCheckedChange(checked: boolean): void;
  disabled?: boolean;
}

/** A row of the settings with a switch at its end. */
export const SettingsToggle = memo(
  ({ label, description, checked, onCheckedChange, disabled = false }: SettingsToggleProps) => {
    const styled = useStyled();
    return (
      <View style={styled(settingsStyles.row)}>
        <View style={styles.copy}>
          <Text style={styled([settingsStyles.rowLabel, styles.label])}>{label}</Text>
          {!!description && <Text style={styled(settingsStyles.rowDesc)}>{description}</Text>}
        </View>
        <Switch
          size="sm"
          value={checked}
          onValueChange={onCheckedChange}
          disabled={disabled}
          accessibilityLabel={label}
        />
      </View>
    );
  },
);

/**
 * A disabled track is half transparent and composited as one picture, so that it doesn't show
 * through the thumb lying on it. The thumb also loses its shadow then.
 */
const styles = StyleSheet.create({
  track: { flexDirection: 'row', alignItems: 'center', flexShrink: 0 },
  disabled: { opacity: 0.5 },
  place: { position: 'absolute', left: 0, top: 0 },
  thumb: ({ theme, colors }) => ({ borderRadius: theme.borderRadius.full, backgroundColor: colors.surface }),
  raised: ({ theme }) => ({ boxShadow: theme.shadows.sm }),
  copy: { flex: 1 },
  // Above a description it takes its own height.
  label: { flex: 0 },
});
