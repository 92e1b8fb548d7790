/*
 * Draws the ring with the canvas readouts on one half and the two mode buttons on the other. The
 * modes are wedges that fill themselves and light up by the current mode. The readouts render only
 * placeholder texts; bindings then write pan, zoom and rotation into them by testID, without a
 * render for each movement. The turn of the ring decides which way round everything is written.
 */
import { memo, useMemo } from 'react';
import { G, Path, Svg, Text } from 'react-native-svg';
import { ArcText } from '#/components/ui/ArcText';
import { UI_FONT_FAMILY } from '#/components/ui/fonts';
import { VynAnimatedView, VynBind, type VynBinding } from '#/native-package';
import { RAD_TO_DEG, VIEW_PAN_X, VIEW_PAN_Y, VIEW_ROTATION, VIEW_ZOOM } from '#/native-package/viewSlots';
import { StyleSheet, useStyled } from '#/styling';
import { MODES, type PuckMode } from './entries';
import { arc, BOX, CENTER, isUpper, middleOf, sector, VALUE_RING } from './geometry';
import { faint, hairline } from './tints';
import { pressSlot } from './usePressFlash';
import { Wedge } from './Wedge';

/**
 * Angles grow clockwise from the right, so these quarters make up the upper half of an unturned
 * ring. The readouts own 0 to 180. Each wedge looks up its span by the entry's key.
 */
const MODE_SPANS = { draw: { start: 180, end: 270 }, tools: { start: 270, end: 360 } } as const;
const MODE_PRESS = [{ p: 'scale', from: 1, to: 0.94 }] as const;

interface ValueRingProps {
  mode: PuckMode;
  /** Degrees by which the ring is turned. */
  turn: number;
  scale: number;
}

export const ValueRing = memo(function ValueRing({ mode, turn, scale }: ValueRingProps) {
  // The readouts get a yes or no instead of the turn, so turns that leave them on the same side do
  // not render them again. 90 is the middle of their half.
  return (
    <>
      <Readouts isOnHead={isUpper(90 + turn)} scale={scale} />
      {MODES.map((entry) => (
        <Wedge
          key={entry.key}
          entry={entry}
          ring={VALUE_RING}
          span={MODE_SPANS[entry.key]}
          scale={scale}
          active={entry.key === mode}
          turn={turn}
          filled
          labelRadius={isUpper(middleOf(MODE_SPANS[entry.key]) + turn) ? 28 : 33}
          labelReach={27.9}
          labelSpacing={0.5}
          iconRadius={49}
          pressId={`mode:${entry.key}`}
          press={MODE_PRESS}
        />
      ))}
    </>
  );
});

/**
 * Each target must match a testID in the drawing below, or its text keeps the placeholder. The
 * slots are scaled for reading: a zoom of 1 shows as 100%, and RAD_TO_DEG takes the rotation from
 * radians to degrees.
 */
const READOUTS: readonly VynBinding[] = [
  {
    value: VIEW_PAN_X,
    value2: VIEW_PAN_Y,
    target: 'ccXY',
    prop: 'text',
    min: 0,
    max: 1,
    decimals: 0,
    prefix: '[',
    mid: ' : ',
    suffix: ']',
  },
  { value: VIEW_ZOOM, target: 'ccZoom', prop: 'text', min: 0, max: 100, decimals: 0, suffix: '%' },
  { value: VIEW_ROTATION, target: 'ccRot', prop: 'text', min: 0, max: RAD_TO_DEG, decimals: 0, suffix: '°' },
];

/** Where the view of the canvas is; written by the phone. */
const Readouts = memo(function Readouts({ isOnHead, scale }: { isOnHead: boolean; scale: number }) {
  const { prop } = useStyled();
  const color = prop(({ colors }) => colors.text);
  const muted = prop(({ colors }) => colors['text-muted']);
  const fill = prop(faint);
  const line = prop(hairline);
  // The animated view covers the whole box, so the pivot is given explicitly and in scaled
  // lengths, unlike the coordinates inside the drawing.
  const animConfig = useMemo(
    () => ({
      durationMs: 90,
      easing: 'easeOut' as const,
      pivotX: CENTER * scale,
      pivotY: 156 * scale,
      props: [{ p: 'scale' as const, from: 1, to: 0.95 }],
    }),
    [scale],
  );
  const text = { fontFamily: UI_FONT_FAMILY, fontWeight: '700', textAnchor: 'middle' } as const;
  const label = { ...text, fontSize: 6, letterSpacing: 1, fill: muted };
  const value = { ...text, fontSize: 8, fill: color };
  const size = BOX * scale;
  // The title stays above the coordinates either way. At the bottom it lies nearer the centre, 46
  // against 59; once the half is turned to the top, above means further out, 54 against 42.5. The
  // straight texts are instead rotated by 180 about y = 142, which moves a line at 137 to 147.
  const [title, place] = isOnHead ? [arc(54, 42, 138), arc(42.5, 40, 140)] : [arc(46, 138, 42), arc(59, 140, 40)];
  return (
    <VynAnimatedView
      progressBind={pressSlot('zone:src')}
      animateMount={false}
      animConfig={animConfig}
      pointerEvents="none"
      style={StyleSheet.absoluteFill}
    >
      <VynBind bind={READOUTS} style={StyleSheet.absoluteFill}>
        <Svg width={size} height={size} viewBox={`0 0 ${BOX} ${BOX}`}>
          <Path d={sector(VALUE_RING, { start: 0, end: 180 })} fill={fill} stroke={line} strokeWidth={1} />
          <ArcText path={title} text="COORDINATES" size={6} spacing={1} color={muted} />
          <ArcText path={place} text="[0:0]" size={8} spacing={0.75} color={color} testID="ccXY" />
          <G rotation={isOnHead ? 180 : 0} originX={CENTER} originY={142}>
            <Text x={84.5} y={137} {...label}>
              SCALE
            </Text>
            <Text x={84.5} y={150} testID="ccZoom" {...value}>
              100%
            </Text>
            <Text x={169.5} y={137} {...label}>
              ROTATION
            </Text>
            <Text x={169.5} y={150} testID="ccRot" {...value}>
              0°
            </Text>
          </G>
        </Svg>
      </VynBind>
    </VynAnimatedView>
  );
});
