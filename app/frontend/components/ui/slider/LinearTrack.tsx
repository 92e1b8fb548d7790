/*
 * Draws a slider track with several thumbs and moves them by rendering from its own state. A touch
 * arrives as a fraction of the track, picks the nearest thumb and runs through `moveThumb`, which
 * snaps it and stops it at its neighbours. The result goes to the live values, the bubble and the
 * live callback; the owner hears of it as a commit when the finger lifts. Values from the owner
 * flow back in only while no thumb is held.
 */
import { useEffect, useRef } from 'react';
import { View } from 'react-native';
import { useVynJsonState, VynGestureHandler, type VynTrackPhase } from '#/native-package';
import { StyleSheet } from '#/styling';
import { adjustable } from '../adjustable';
import { BUBBLE, BubbleShape, BubbleText } from './Bubble';
import { readableTextColor } from './colors';
import { insetOf, type LinearTrackProps, reachOf } from './track';
import { formatValue, fractionOf, moveThumb, nearestThumb, rawValueAt, stepFrom } from './values';

interface Props extends LinearTrackProps {
  label?: string;
  minStepsBetweenThumbs: number;
}

/** A straight track with several thumbs, which can't pass each other. Only this part renders while one is dragged. */
export function LinearTrack(props: Props) {
  const { values, min, max, step, length, trackWidth, trackGap, thumbRadius, thumbColor } = props;
  const [live, setLive] = useVynJsonState<readonly number[]>('ui:LinearTrack:live', values);
  const [bubble, setBubble] = useVynJsonState('ui:LinearTrack:bubble', { visible: false, x: 0, text: '' });
  /** The thumb under the finger, and the values so far. */
  const drag = useRef<{ thumb: number; values: readonly number[] }>(null);
  const range = { min, max, step };
  const inset = insetOf(thumbRadius);
  const reach = reachOf(props);
  // Where a value's thumb has its centre, from the left edge. With an inset of 16, a length of 200
  // and a range of 0 to 100, the value 25 is at 16 + 0.25 * 200 = 66.
  const placeOf = (value: number) => inset + fractionOf(value, range) * length;

  // Compared as text, because an owner may pass a new array with the same numbers on each render,
  // and that must not reset the thumbs.
  const given = JSON.stringify(values);
  useEffect(() => {
    if (!drag.current) setLive(JSON.parse(given));
  }, [given, setLive]);

  const onTrackValue = (fraction: number, phase: VynTrackPhase) => {
    // The thumb is chosen once, so a drag keeps it even when it comes closer to another. The touch
    // then goes on below and moves the thumb at once.
    if (phase === 'begin') drag.current = { thumb: nearestThumb(live, rawValueAt(fraction, range)), values: live };
    const held = drag.current;
    if (!held) return;
    // Commits the values of the last move; the fraction that comes with the end is not used.
    if (phase === 'end') {
      drag.current = null;
      setBubble((last) => ({ ...last, visible: false }));
      return props.onCommit([...held.values]);
    }
    const next = moveThumb(held.values, held.thumb, fraction, range, props.minStepsBetweenThumbs);
    // Kept in the ref as well, so that the next move builds on it without waiting for a render.
    held.values = next;
    setLive(next);
    const value = next[held.thumb];
    if (props.showDragBubble) setBubble({ visible: true, x: placeOf(value), text: formatValue(value, step) });
    props.onValueChangeLive?.(next);
  };

  // Steps from assistive technology take the same way as a drag, back through a fraction, so the
  // neighbours' limits hold. From 20 with a step of 5, one step on gives 25, or less if the next
  // thumb is in the way.
  const adjust = (thumb: number, steps: number) => {
    const place = fractionOf(stepFrom(live[thumb], steps, range), range);
    const next = moveThumb(live, thumb, place, range, props.minStepsBetweenThumbs);
    setLive(next);
    props.onValueChangeLive?.(next);
    props.onCommit(next);
  };

  const low = placeOf(Math.min(...live));
  const high = placeOf(Math.max(...live));
  const end = inset + length;
  // The round ends reach half the track's width beyond `from` and `to`. Pieces shorter than 0.5 dp
  // are left out.
  const line = (from: number, to: number, color: string) =>
    to - from >= 0.5 && (
      <View
        style={[
          styles.part,
          { left: from - trackWidth / 2, top: reach + thumbRadius - trackWidth / 2 },
          { width: to - from + trackWidth, height: trackWidth, borderRadius: trackWidth / 2, backgroundColor: color },
        ]}
      />
    );

  return (
    <VynGestureHandler
      enabled={!props.disabled}
      track="linearX"
      trackInset={inset}
      onTrackValue={onTrackValue}
      style={{ width: length + 2 * inset, height: 2 * thumbRadius + 2 * reach }}
    >
      {/* A line may vanish beneath the finger, and the touch with it if the line had taken it. */}
      <View pointerEvents="none" style={StyleSheet.absoluteFill}>
        {line(Math.min(end, low + trackGap), Math.max(inset, high - trackGap), props.trackColor)}
        {line(inset, Math.max(inset, low - trackGap), props.trackTintColor)}
        {line(Math.min(end, high + trackGap), end, props.trackTintColor)}
        {live.map((value, at) => (
          <View
            key={at}
            role="slider"
            aria-label={[props.label, at === 0 ? 'from' : 'to'].filter(Boolean).join(', ')}
            aria-valuemin={min}
            aria-valuemax={max}
            aria-valuenow={value}
            {...adjustable((steps) => adjust(at, steps), props.disabled)}
            style={[
              styles.part,
              { left: placeOf(value) - inset, top: reach, width: 2 * inset, height: 2 * thumbRadius },
              { borderRadius: thumbRadius, backgroundColor: thumbColor },
            ]}
          />
        ))}
        {bubble.visible && (
          <View style={[styles.part, BUBBLE, { left: bubble.x - BUBBLE.width / 2, top: reach - BUBBLE.height }]}>
            <BubbleShape color={thumbColor} />
            <BubbleText value={bubble.text} color={readableTextColor(thumbColor)} />
          </View>
        )}
      </View>
    </VynGestureHandler>
  );
}

const styles = StyleSheet.create({ part: { position: 'absolute' } });
