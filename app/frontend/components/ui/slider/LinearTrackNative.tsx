/*
 * Draws a slider track with one thumb, whose movement is left to native bindings. The gesture
 * handler writes the place to `bus` and the bubble's visibility to `reveal`, and the bindings turn
 * both into transforms, text and opacity of the views below. `useSingleThumb` reports values to
 * the owner and, at the end of a drag, puts the snapped place back on the bus.
 */
import { useMemo } from 'react';
import { View } from 'react-native';
import { VynBind, type VynBinding, VynGestureHandler } from '#/native-package';
import { StyleSheet } from '#/styling';
import { BUBBLE, BubbleShape, BubbleText } from './Bubble';
import { readableTextColor } from './colors';
import { insetOf, type LinearTrackProps, reachOf, useSingleThumb } from './track';
import { decimalsOf, formatValue } from './values';

/** A straight track with one thumb, which never renders during a drag. */
export function LinearTrackNative(props: LinearTrackProps) {
  const { values, min, max, step, length, trackWidth, trackGap, thumbRadius, thumbColor, showDragBubble } = props;
  const { bus, reveal, fraction, onTrackValue } = useSingleThumb(props);
  const inset = insetOf(thumbRadius);
  const reach = reachOf(props);
  const width = length + 2 * inset;
  // The track with its two round ends, each half a track width beyond the length.
  const bar = length + trackWidth;

  // Each target has to match the testID of a view below. The memo keeps the same list until a
  // measure or slot changes.
  const bind = useMemo(() => {
    const along = (target: string, from: number): VynBinding => ({
      value: bus,
      target,
      prop: 'translateX',
      from,
      to: from + length,
    });
    const bubble = 'vyn-slider-bubble';
    // Fill and tint are full bars that slide inside a clipping box, so their round ends are never
    // stretched. With length 200, track width 4 and gap 8, the bar is 204 and the fill moves from
    // -6 to 194. Halfway its right end is 8 dp before the thumb's centre, and the tint starts 8 dp
    // after it.
    const moves = [
      along('vyn-slider-fill', trackWidth / 2 - trackGap),
      along('vyn-slider-tint', trackWidth / 2 + trackGap - bar),
      along('vyn-slider-thumb', 0),
    ];
    // Without the bubble its views are not drawn, so nothing may be bound to them.
    if (!showDragBubble) return moves;
    return [
      ...moves,
      along(bubble, inset - BUBBLE.width / 2),
      { value: bus, target: 'vyn-slider-bubble-text', prop: 'text', min, max, decimals: decimalsOf(step) },
      { value: reveal, target: bubble, prop: 'opacity', from: 0, to: 1 },
      { value: reveal, target: bubble, prop: 'scale', from: 0.5, to: 1 },
    ] satisfies VynBinding[];
  }, [bus, reveal, length, trackWidth, trackGap, bar, inset, min, max, step, showDragBubble]);

  // Shared by the clipping box and both bars, which must be equally long for the offsets above to
  // work out.
  const line = { width: bar, height: trackWidth, borderRadius: trackWidth / 2 };
  return (
    <VynGestureHandler
      enabled={!props.disabled}
      track="linearX"
      trackInset={inset}
      value={fraction}
      valueOut={bus}
      revealOut={reveal}
      onTrackValue={onTrackValue}
      style={{ width, height: 2 * thumbRadius + 1.5 * reach }}
    >
      <VynBind bind={bind} style={StyleSheet.absoluteFill}>
        <View
          pointerEvents="none"
          style={[styles.lines, line, { left: inset - trackWidth / 2, top: reach + thumbRadius - trackWidth / 2 }]}
        >
          <View
            testID="vyn-slider-tint"
            collapsable={false}
            style={[styles.part, line, { left: bar, backgroundColor: props.trackTintColor }]}
          />
          <View
            testID="vyn-slider-fill"
            collapsable={false}
            style={[styles.part, line, { left: -bar, backgroundColor: props.trackColor }]}
          />
        </View>
        <View
          testID="vyn-slider-thumb"
          collapsable={false}
          style={[
            styles.part,
            { left: 0, top: reach, width: 2 * inset, height: 2 * thumbRadius },
            { borderRadius: thumbRadius, backgroundColor: thumbColor },
          ]}
        />
        {showDragBubble && (
          <View
            testID="vyn-slider-bubble"
            collapsable={false}
            pointerEvents="none"
            style={[styles.part, styles.hidden, BUBBLE, { left: 0, top: reach - BUBBLE.height }]}
          >
            <BubbleShape color={thumbColor} />
            <BubbleText
              testID="vyn-slider-bubble-text"
              value={formatValue(Math.min(Math.max(values[0] ?? min, min), max), step)}
              color={readableTextColor(thumbColor)}
            />
          </View>
        )}
      </VynBind>
    </VynGestureHandler>
  );
}

/**
 * The bubble starts out invisible, until `reveal` raises its opacity.
 */
const styles = StyleSheet.create({
  lines: { position: 'absolute', overflow: 'hidden' },
  part: { position: 'absolute' },
  hidden: { opacity: 0 },
});
