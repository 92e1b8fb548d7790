/*
 * Resolves sizes, colours and value state, then hands one set of track props to one of three
 * tracks: an arc, a straight track with one thumb, or a straight track with several. Whatever
 * picks a value ends in the shared onCommit, which stores it and then tells the owner. Keys and
 * screen reader actions for a single value come in through `adjust`, not through the track.
 */
import { View } from 'react-native';
import { setVynValue, useVynJsonState } from '#/native-package';
import { useStyled } from '#/styling';
import { adjustable } from './adjustable';
import { CircularTrackNative, type CircularTrackProps } from './CircularSlider';
import { useControllable } from './controllable';
import { LinearTrack } from './slider/LinearTrack';
import { LinearTrackNative } from './slider/LinearTrackNative';
import type { LinearTrackProps } from './slider/track';
import { fractionOf, stepFrom } from './slider/values';

/**
 * The first number is read without a check, so a given array must hold at least one.
 */
type Values = readonly number[];

export interface SliderProps extends Partial<Omit<LinearTrackProps & CircularTrackProps, 'values' | 'onCommit'>> {
  variant?: 'linear' | 'circular';
  size?: keyof typeof sizes;
  /** One number for each thumb. */
  value?: Values;
  /**
   * Starts the slider's own state, ahead of `value` if both are given.
   */
  defaultValue?: Values;
  /** On release, as is `onValueCommit`; during a drag there is `onValueChangeLive`. */
  onValueChange?(values: number[]): void;
  onValueCommit?(values: number[]): void;
  /** Straight tracks: least distance between neighbouring thumbs, in steps. */
  minStepsBetweenThumbs?: number;
  /** What a screen reader says. */
  accessibilityLabel?: string;
}

/**
 * Fallbacks for single measures: a prop that is given wins over its entry here. The gap and the
 * hit slops then follow from the thumb radius in use, for example 8 * 1.6 + 4 = 16.8 for the
 * default gap.
 */
const sizes = {
  sm: { thumbRadius: 5, trackWidth: 3, length: 80, radius: 60 },
  default: { thumbRadius: 8, trackWidth: 4, length: 140, radius: 96 },
  lg: { thumbRadius: 11, trackWidth: 5, length: 200, radius: 132 },
};

/** Chooses one or more numbers, on a straight track or on an arc. */
export function Slider({
  variant = 'linear',
  size = 'default',
  value,
  defaultValue,
  onValueChange,
  onValueCommit,
  min = 0,
  max = 100,
  step = 0,
  minStepsBetweenThumbs = 0,
  disabled = false,
  length = sizes[size].length,
  radius = sizes[size].radius,
  trackWidth = sizes[size].trackWidth,
  thumbRadius = sizes[size].thumbRadius,
  startAngle = 0,
  endAngle = 359.9,
  endInset = 0,
  trackColor,
  trackTintColor,
  thumbColor,
  thumbBorderWidth = 0,
  trackGap = thumbRadius * 1.6 + 4,
  thumbHitSlop = thumbRadius * 4,
  trackHitSlop = thumbRadius * 2.5,
  showDragBubble = false,
  valueTweenMs = 0,
  accessibilityLabel,
  ...optional
}: SliderProps) {
  const styled = useStyled();
  const [values, setValues] = useSliderState(value, defaultValue, min);
  const track = {
    ...optional,
    values,
    // Stores first, then reports the change, then the commit, all with the same array.
    onCommit(next: number[]) {
      setValues(next);
      onValueChange?.(next);
      onValueCommit?.(next);
    },
    min,
    max,
    step,
    disabled,
    trackWidth,
    thumbRadius,
    trackColor: trackColor ?? styled.prop(({ colors }) => colors.primary),
    trackTintColor: trackTintColor ?? styled.prop(({ colors }) => colors.border),
    thumbColor: thumbColor ?? styled.prop(({ colors }) => colors.primary),
    trackGap,
    trackHitSlop,
    showDragBubble,
  };
  const straight = { ...track, length, thumbHitSlop };
  // An arc counts as one slider even if it is given more numbers; its accessible value is the
  // first.
  const several = variant === 'linear' && values.length > 1;
  // Does for a key press what a drag does in stages: works out the new value, moves the slot,
  // reports it live and commits it.
  const adjust = (steps: number) => {
    const next = stepFrom(values[0], steps, track);
    // The slot holds a share of the range, not the value itself, so 3 on a range from 0 to 4 would
    // be written as 0.75.
    if (optional.valueBusName) setVynValue(optional.valueBusName, fractionOf(next, track));
    optional.onValueChangeLive?.([next]);
    track.onCommit([next]);
  };
  // With several thumbs the outer view is just a named group without a value or key handling, and
  // the label goes on to the track.
  return (
    <View
      accessible
      aria-label={accessibilityLabel}
      aria-disabled={disabled}
      {...(several
        ? { role: 'group' }
        : {
            role: 'slider',
            'aria-valuemin': min,
            'aria-valuemax': max,
            'aria-valuenow': values[0],
            ...adjustable(adjust, disabled),
          })}
      pointerEvents="box-none"
    >
      {variant === 'circular' ? (
        <CircularTrackNative
          {...track}
          {...{ radius, startAngle, endAngle, endInset, thumbBorderWidth, valueTweenMs }}
        />
      ) : several ? (
        <LinearTrack {...straight} label={accessibilityLabel} minStepsBetweenThumbs={minStepsBetweenThumbs} />
      ) : (
        <LinearTrackNative {...straight} />
      )}
    </View>
  );
}

function useSliderState(value: Values | undefined, defaultValue: Values | undefined, min: number) {
  const own = useVynJsonState<Values>('ui:Slider:uncontrolled', defaultValue ?? value ?? [min]);
  const [values, setValues] = useControllable(value, own);
  // Keeps the tracks from getting no array at all: a slider without any value rests at its
  // minimum.
  return [values ?? [min], setValues] as const;
}
