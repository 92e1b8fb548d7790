/** The plain controls of the settings' sections. They show what they are given and hold no setting. */
import { createContext, memo, type ReactNode, useContext } from 'react';
import { Pressable, View } from 'react-native';
import { Slider } from '#/components/ui/Slider';
import { settingsStyles as s } from '#/components/ui/settingsStyles';
import { Text } from '#/components/ui/Text';
import { __LayoutView, StyleSheet, useStyled } from '#/styling';
import { useHeldValue } from './useHeldValue';

/**
 * An empty description takes no room, as it is left out altogether.
 */
export function SectionHeader({ title, description }: { title: string; description?: string }) {
  const styled = useStyled();
  return (
    <View style={styled(s.sectionHead)}>
      <Text role="heading" aria-level={2} style={styled(s.sectionTitle)}>
        {title}
      </Text>
      {!!description && <Text style={styled(s.sectionDesc)}>{description}</Text>}
    </View>
  );
}

/**
 * True by default, so a control outside any `Available` can be used.
 */
const AvailableContext = createContext(true);

/** Faded and out of reach while something else has to be switched on first. */
export function Available({ when, children }: { when: boolean; children: ReactNode }) {
  // Two barriers: the view stops touches, and the context lets the controls disable themselves,
  // which also covers ways of reaching them other than touch. The fading is done here once for the
  // whole block.
  return (
    <AvailableContext value={when}>
      <View pointerEvents={when ? 'auto' : 'none'} style={[styles.block, !when && styles.faded]}>
        {children}
      </View>
    </AvailableContext>
  );
}

/**
 * `min`, `max` and `step` go to the slider untouched.
 */
interface SliderRowProps {
  label: string;
  value: number;
  min: number;
  max: number;
  step?: number;
  unit?: string;
  /** In place of the number and its unit. */
  renderValue?(value: number): string;
  onChange(value: number): void;
}

/**
 * The text and the slider take different values during a drag: the text follows the setting, while
 * the slider is given the held one from before the drag. When the drag ends, the next render gives
 * the slider the setting again.
 */
export function SliderRow({ label, value, unit = '', renderValue, onChange, ...range }: SliderRowProps) {
  const styled = useStyled();
  // NaN or an infinite value shows as the minimum; the setting itself is not changed by that.
  const current = Number.isFinite(value) ? value : range.min;
  const held = useHeldValue(current, onChange);
  const isAvailable = useContext(AvailableContext);
  // Two decimals below 1 in size, else one: 0.25 gives "0.25" and 12 gives "12.0", followed by the
  // unit.
  const text = renderValue ? renderValue(current) : current.toFixed(Math.abs(current) < 1 ? 2 : 1) + unit;
  // The slider needs its length in numbers, so it waits until the row has been measured; until
  // then the width is not above 0. A row of 300 gets a slider of 276.
  return (
    <__LayoutView
      style={styled(s.sliderRow)}
      __childFn={({ layout: { width } }) => (
        <>
          <View style={s.sliderHead}>
            <Text style={styled(s.rowLabel)}>{label}</Text>
            <Text style={styled(s.sliderValue)}>{text}</Text>
          </View>
          {width > 0 && (
            <Slider
              {...range}
              {...held}
              size="sm"
              length={0.92 * width}
              showDragBubble
              disabled={!isAvailable}
              accessibilityLabel={label}
            />
          )}
        </>
      )}
    />
  );
}

interface SegmentedProps<V> {
  /**
   * `value` is also the key, so two options must not share one.
   */
  options: readonly { value: V; label: string }[];
  value: V;
  onChange(value: V): void;
  disabled?: boolean;
}

/**
 * Only the control's own `disabled` fades the chips. Inside a closed `Available` they are disabled
 * but not faded again, as 0.4 of 0.4 would leave 0.16.
 */
function Segments<V extends string | number>({ options, value, onChange, disabled = false }: SegmentedProps<V>) {
  const styled = useStyled();
  const isAvailable = useContext(AvailableContext);
  return (
    <View role="radiogroup" style={styled(s.segGroup)}>
      {options.map((option) => {
        // Compared strictly: 1 and "1" differ, and a value that matches no option leaves all of
        // them unmarked.
        const isActive = option.value === value;
        return (
          <Pressable
            key={option.value}
            role="radio"
            aria-checked={isActive}
            disabled={disabled || !isAvailable}
            onPress={() => onChange(option.value)}
            style={styled([s.segChip, isActive && s.segChipActive, disabled && styles.faded])}
          >
            <Text numberOfLines={1} style={styled([s.segChipTxt, isActive && s.segChipTxtActive])}>
              {option.label}
            </Text>
          </Pressable>
        );
      })}
    </View>
  );
}

/** One choice out of a few words that share a row. */
export const Segmented = memo(Segments) as typeof Segments;

interface PresetGridProps<V> {
  presets: readonly { value: V; label: string; sublabel?: string }[];
  /**
   * May match no preset, for example a size of one's own; then none is marked.
   */
  selected: V;
  onSelect(value: V): void;
  disabled?: boolean;
}

/**
 * Works as `Segments` does, with a second line for presets that have a `sublabel`. Pressing the
 * active preset reports it again, so `onSelect` has to bear repeats.
 */
function Presets<V extends string | number>({ presets, selected, onSelect, disabled = false }: PresetGridProps<V>) {
  const styled = useStyled();
  const isAvailable = useContext(AvailableContext);
  return (
    <View role="radiogroup" style={styled(s.presetRow)}>
      {presets.map(({ value, label, sublabel }) => {
        const isActive = value === selected;
        return (
          <Pressable
            key={value}
            role="radio"
            aria-checked={isActive}
            aria-label={label}
            disabled={disabled || !isAvailable}
            onPress={() => onSelect(value)}
            style={styled([s.presetChip, isActive && s.presetChipActive, disabled && styles.faded])}
          >
            <Text numberOfLines={1} style={styled([s.presetChipTxt, isActive && s.presetChipTxtActive])}>
              {label}
            </Text>
            {!!sublabel && (
              <Text numberOfLines={1} style={styled(s.presetChipSub)}>
                {sublabel}
              </Text>
            )}
          </Pressable>
        );
      })}
    </View>
  );
}

/**
 * `memo` loses the type parameter; the cast brings it back, so that `onSelect` receives the same
 * type as the presets' values. A new `presets` array or handler at each render makes the memo
 * useless.
 */
export const PresetGrid = memo(Presets) as typeof Presets;

const styles = StyleSheet.create({ block: { gap: 12 }, faded: { opacity: 0.4 } });
