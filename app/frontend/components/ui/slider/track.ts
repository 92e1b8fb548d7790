import { setVynValue, useVynValue } from '#/native-package';
import { fractionOf, type SliderRange, valueAt } from './values';

/** What every kind of track gets from the slider; lengths in dp. */
export interface TrackProps extends SliderRange {
  values: readonly number[];
  onCommit(values: number[]): void;
  onValueChangeLive?(values: number[]): void;
  valueBusName?: string;
  disabled: boolean;
  trackWidth: number;
  thumbRadius: number;
  trackColor: string;
  trackTintColor: string;
  thumbColor: string;
  /** From the thumb's centre to the lines on both sides of it. */
  trackGap: number;
  /** How far beyond the track a touch still counts. */
  trackHitSlop: number;
  showDragBubble: boolean;
}

export interface LinearTrackProps extends TrackProps {
  length: number;
  thumbHitSlop: number;
}

/** A track keeps this much free at both ends, for a thumb that rests there. */
export const insetOf = (thumbRadius: number) => thumbRadius * 1.6;

/** Room for touches above the thumbs of a straight track. */
export const reachOf = ({ thumbHitSlop, thumbRadius, trackHitSlop }: LinearTrackProps) =>
  Math.max(thumbHitSlop - thumbRadius, trackHitSlop, 0);

/** Slots and reports of a track with one thumb, which moves without the script. */
export function useSingleThumb({ values, onCommit, onValueChangeLive, valueBusName, min, max, step }: TrackProps) {
  const own = useVynValue();
  const bus = valueBusName ?? own;
  const reveal = useVynValue();
  const range = { min, max, step };
  const onTrackValue = (fraction: number, phase: 'begin' | 'change' | 'end') => {
    const value = valueAt(fraction, range);
    if (phase !== 'end') return onValueChangeLive?.([value]);
    // The owner may hold this value already and pass nothing new: the thumb would rest beside it.
    setVynValue(bus, fractionOf(value, range));
    onCommit([value]);
  };
  return { bus, reveal, fraction: fractionOf(values[0] ?? min, range), onTrackValue };
}
