/*
 * Draws a slider on an arc: a track in two parts or in a gradient, a thumb, and a bubble with the
 * value. The gesture handler turns a touch into a position and writes it to the slot `bus`, and
 * whether the bubble shows to `reveal`. Bindings carry both slots to the drawn parts by their ids,
 * so a drag moves them without a render. Rendering gives the parts their first state from
 * `fraction`, and for the track this must follow the same formula as the bindings.
 */
import { memo, useId, useMemo } from 'react';
import { View } from 'react-native';
import { Defs, LinearGradient, Path, Stop, Svg } from 'react-native-svg';
import { VynBind, type VynBinding, VynGestureHandler } from '#/native-package';
import { StyleSheet } from '#/styling';
import { type Arc, arcPath, gradientSegments } from './slider/arc';
import { BubbleText } from './slider/Bubble';
import { readableAlong, readableTextColor } from './slider/colors';
import { type TrackProps, useSingleThumb } from './slider/track';
import { decimalsOf, formatValue } from './slider/values';

export interface CircularTrackProps extends TrackProps {
  /**
   * Of the middle of the track's line, not of its outer edge.
   */
  radius: number;
  /** Degrees clockwise from the top. */
  startAngle: number;
  endAngle: number;
  /** The thumb stays this far from both ends of the arc. */
  endInset: number;
  thumbBorderColor?: string;
  /**
   * Comes on top of the thumb's size, on each side.
   */
  thumbBorderWidth: number;
  /** Colours along the arc. Thumb and bubble take the one beneath them. */
  trackGradient?: readonly string[];
  /**
   * For thumb and track; the bubble turns without a tween.
   */
  valueTweenMs: number;
  /** Fades the whole control with a slot. */
  fade?: { value: string; inMin?: number; inMax?: number };
}

/** A thumb on an arc, which never renders during a drag. */
export function CircularTrackNative(props: CircularTrackProps) {
  const { min, max, step, radius, trackWidth, thumbRadius, startAngle, endAngle, endInset, trackGap } = props;
  const { trackHitSlop, thumbColor, thumbBorderWidth, trackGradient, valueTweenMs, showDragBubble } = props;
  // Without `fade` the slot is undefined and no binding for it is made.
  const { value: fadeSlot, inMin, inMax } = props.fade ?? {};
  const { bus, reveal, fraction, onTrackValue } = useSingleThumb(props);
  // Leaves room for the thumb outside the ring: a radius of 100 and a thumb radius of 10 give a
  // centre at 110 and a square of 220.
  const center = radius + thumbRadius;
  const side = 2 * center;
  // The thumb's range, which the gesture uses too. An arc from -135 to 135 with an inset of 5 lets
  // it go from -130 to 130.
  const from = startAngle + endInset;
  const to = endAngle - endInset;
  // The same object between renders, without which the memo of `GradientRing` would never hold.
  const arc = useMemo(() => ({ center, radius }), [center, radius]);
  // The track's length along the arc: a radius of 100 over 270 degrees gives about 471. The lower
  // bound keeps it above zero when the end isn't past the start.
  const length = (radius * Math.max(endAngle - startAngle, 0.0001) * Math.PI) / 180;
  // A text stays the same where owners give a new list with each render.
  const gradient = trackGradient?.length ? trackGradient.join() : undefined;

  const bind = useMemo(() => {
    // The thumb's frame is as large as the whole control with the thumb at its top, so turning the
    // frame moves the thumb along the ring.
    const turn = (target: string, tweenMs: number): VynBinding => ({
      value: bus,
      target,
      prop: 'rotate',
      from,
      to,
      tweenMs,
    });
    const dash = (target: string, first: number, last: number): VynBinding => ({
      value: bus,
      target,
      prop: 'strokeDashoffset',
      from: first,
      to: last,
      tweenMs: valueTweenMs,
    });
    // The colours are joined and split at commas, so none may contain one itself, as rgb(1,2,3)
    // does.
    const colors = gradient?.split(',');
    const color = (target: string): VynBinding => ({ value: bus, target, prop: 'backgroundColor', colors });
    const list = [turn('vyn-arc-thumb', valueTweenMs)];
    if (colors) list.push(color('vyn-arc-thumb-fill'));
    else {
      // The fill runs from the start and the tint from the end, each one dash as long as the arc,
      // pushed back by its offset. With a length of 400, a gap of 6 and a fraction of 0.25, the
      // fill's offset is 306 and it covers the first 94; the tint's is 106 and it covers the last
      // 294. That leaves 12 free around the thumb at 100, less the round ends. The space of twice
      // the length in the dash array keeps the next dash out of sight.
      list.push(dash('vyn-arc-fill', length + trackGap, trackGap), dash('vyn-arc-tint', trackGap, length + trackGap));
    }
    // The first text comes from the render, with the value held between `min` and `max`, or `min`
    // where there is none. From then on the binding writes it, with as many decimals as the step
    // calls for.
    if (showDragBubble) {
      const text = 'vyn-arc-bubble-text';
      if (colors) {
        list.push(color('vyn-arc-bubble-fill'), color('vyn-arc-bubble-tail'));
        // The text's colour has to change along with the bubble's, to stay readable on each colour
        // beneath it. `colorDriven` is set in this same case.
        list.push({ value: bus, target: text, prop: 'color', colors: readableAlong(colors) });
      }
      list.push(
        turn('vyn-arc-bubble', 0),
        { value: bus, target: text, prop: 'text', min, max, decimals: decimalsOf(step), colorDriven: !!colors },
        { value: reveal, target: 'vyn-arc-bubble', prop: 'opacity', from: 0, to: 1 },
      );
    }
    // Aimed at the bound view itself, so that track, thumb and bubble fade together.
    if (fadeSlot) list.push({ value: fadeSlot, target: 'self', prop: 'opacity', inMin, inMax });
    return list;
  }, [
    bus,
    reveal,
    from,
    to,
    length,
    trackGap,
    valueTweenMs,
    gradient,
    showDragBubble,
    min,
    max,
    step,
    fadeSlot,
    inMin,
    inMax,
  ]);

  // Wider than high: a thumb radius of 10 with a border of 2 gives 36 by 24.
  const pill = {
    width: 3.2 * thumbRadius + 2 * thumbBorderWidth,
    height: 2 * thumbRadius + 2 * thumbBorderWidth,
  };
  const box = { width: side, height: side };
  // The fraction is handed on only when the owner hasn't named a bus. `fudge` is the hit slop as
  // an angle, but at least 6 degrees: a slop of 20 at a radius of 100 gives about 11.5, while a
  // slop of 5 would give 2.9 and so becomes 6.
  return (
    <VynGestureHandler
      enabled={!props.disabled}
      track="angular"
      trackArc={{
        cx: center,
        cy: center,
        r: radius,
        start: from,
        end: to,
        tol: trackHitSlop,
        fudge: Math.max(6, ((trackHitSlop / Math.max(1, radius)) * 180) / Math.PI),
      }}
      value={props.valueBusName ? undefined : fraction}
      valueOut={bus}
      revealOut={reveal}
      onTrackValue={onTrackValue}
      style={box}
    >
      <VynBind bind={bind} style={box}>
        <Svg width={side} height={side} style={styles.ring} pointerEvents="none">
          {gradient ? (
            <GradientRing {...{ arc, startAngle, endAngle, from, to, trackWidth, gradient }} />
          ) : (
            <>
              <Path
                id="vyn-arc-tint"
                testID="vyn-arc-tint"
                d={arcPath(arc, endAngle, startAngle)}
                stroke={props.trackTintColor}
                strokeWidth={trackWidth}
                strokeLinecap="round"
                strokeDasharray={[length, 2 * length]}
                strokeDashoffset={length * fraction + trackGap}
                fill="none"
              />
              <Path
                id="vyn-arc-fill"
                testID="vyn-arc-fill"
                d={arcPath(arc, startAngle, endAngle)}
                stroke={props.trackColor}
                strokeWidth={trackWidth}
                strokeLinecap="round"
                strokeDasharray={[length, 2 * length]}
                strokeDashoffset={length * (1 - fraction) + trackGap}
                fill="none"
              />
            </>
          )}
        </Svg>
        <View testID="vyn-arc-thumb" collapsable={false} pointerEvents="none" style={[styles.part, box]}>
          <View
            testID="vyn-arc-thumb-fill"
            collapsable={false}
            style={[
              styles.part,
              pill,
              {
                left: center - pill.width / 2,
                top: center - radius - pill.height / 2,
                borderRadius: pill.height / 2,
                borderWidth: thumbBorderWidth,
                borderColor: props.thumbBorderColor,
                backgroundColor: thumbColor,
              },
            ]}
          />
        </View>
        {showDragBubble && (
          <Bubble
            box={side}
            thumbRadius={thumbRadius}
            color={thumbColor}
            text={formatValue(Math.min(Math.max(props.values[0] ?? min, min), max), step)}
          />
        )}
      </VynBind>
    </VynGestureHandler>
  );
}

/** Degrees by which the round ends reach under the colours. On a closed ring they lie beneath them and don't show. */
const UNDER = 0.5;

interface GradientRingProps {
  arc: Arc;
  startAngle: number;
  endAngle: number;
  /** Between these angles the colours run; what lies beyond is closed with the outermost ones. */
  from: number;
  to: number;
  trackWidth: number;
  /** Separated by commas. */
  gradient: string;
}

/**
 * Takes the colours as one text, since the memo compares by identity and a new list would draw the
 * ring again.
 */
const GradientRing = memo(({ arc, startAngle, endAngle, from, to, trackWidth, gradient }: GradientRingProps) => {
  // The id goes into `url(#…)`, where the punctuation of React's ids could do harm. It differs for
  // each ring, so two on a page don't share gradients.
  const id = useId().replace(/\W/g, '');
  const colors = gradient.split(',');
  // An SVG gradient runs in a straight line, so the arc is cut into segments, each with a gradient
  // from its own start to its end.
  const segments = gradientSegments(arc, from, to, colors);
  const cap = (start: number, end: number, color: string) => (
    <Path d={arcPath(arc, start, end)} stroke={color} strokeWidth={trackWidth} strokeLinecap="round" fill="none" />
  );
  // The order matters: the round ends are painted first and the segments over them, which hides
  // the half degree of overlap and the inner half of each round end.
  return (
    <>
      <Defs>
        {segments.map(({ start, end, stops }, at) => (
          <LinearGradient
            key={at}
            id={`${id}-${at}`}
            gradientUnits="userSpaceOnUse"
            x1={start.x}
            y1={start.y}
            x2={end.x}
            y2={end.y}
          >
            {stops.map(({ offset, color }) => (
              <Stop key={offset} offset={offset} stopColor={color} />
            ))}
          </LinearGradient>
        ))}
      </Defs>
      {cap(startAngle, from + UNDER, colors[0])}
      {cap(to - UNDER, endAngle, colors[colors.length - 1])}
      {segments.map(({ path }, at) => (
        <Path key={at} d={path} stroke={`url(#${id}-${at})`} strokeWidth={trackWidth} fill="none" />
      ))}
    </>
  );
});

/** Rides outside the ring above the thumb: a frame around the ring's centre, which the binding turns. */
function Bubble({ box, thumbRadius, color, text }: { box: number; thumbRadius: number; color: string; text: string }) {
  // All measures are given for a thumb radius of 8 and grow with it.
  const k = thumbRadius / 8;
  const body = { width: 22 * k, height: 16 * k };
  const height = body.height + 4 * k;
  // The same on all four sides, so the frame's centre stays on the ring's. With a thumb radius of
  // 8 it is 8 + 3 + 20 + 11 = 42, and a control of 200 gets a frame of 284. The bubble then lies
  // from 19 to 39 in it, 3 above the control's upper edge.
  const margin = thumbRadius + 3 * k + height + 11 * k;
  const side = box + 2 * margin;
  // The side of a square that is turned by 45 degrees, with its centre on the body's lower edge.
  // Its diagonal is about 12 times `k`; the upper half vanishes behind the body, which is drawn
  // after it.
  const tail = 4 * k * 2.12;
  return (
    <View
      testID="vyn-arc-bubble"
      collapsable={false}
      pointerEvents="none"
      style={[styles.part, styles.hidden, { left: -margin, top: -margin, width: side, height: side }]}
    >
      <View
        style={[
          styles.part,
          { left: (side - body.width) / 2, top: margin - 3 * k - height, width: body.width, height },
        ]}
      >
        <View
          testID="vyn-arc-bubble-tail"
          collapsable={false}
          style={[
            styles.part,
            styles.tail,
            { left: (body.width - tail) / 2, top: body.height - tail / 2, width: tail, height: tail },
            { borderRadius: tail * 0.22, backgroundColor: color },
          ]}
        />
        <View
          testID="vyn-arc-bubble-fill"
          collapsable={false}
          style={[styles.part, body, { borderRadius: 5 * k, backgroundColor: color }]}
        >
          <BubbleText
            testID="vyn-arc-bubble-text"
            value={text}
            w={body.width}
            h={body.height}
            fontSize={8 * k}
            color={readableTextColor(color)}
          />
        </View>
      </View>
    </View>
  );
}

/**
 * The ring may draw past its square, or a track wider than the thumb would be cut off at the
 * edges.
 */
const styles = StyleSheet.create({
  ring: { position: 'absolute', left: 0, top: 0, overflow: 'visible' },
  part: { position: 'absolute' },
  hidden: { opacity: 0 },
  tail: { transform: [{ rotate: '45deg' }] },
});
