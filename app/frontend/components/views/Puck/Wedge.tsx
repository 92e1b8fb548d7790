/*
 * Draws one entry of a ring with its label on an arc and its icon, in a view no larger than the
 * wedge's bounding box. Geometry is computed in the ring's units, and the scale is applied only
 * when views are laid out. The ring's turn is never applied here; label and icon merely allow for
 * it. Pressing runs through the slot derived from pressId, so a press needs no render.
 */
import { memo, useMemo } from 'react';
import { View } from 'react-native';
import { Path, Svg } from 'react-native-svg';
import { ArcText } from '#/components/ui/ArcText';
import { Icon } from '#/components/ui/Icon';
import { VynAnimatedView, type VynAnimProp } from '#/native-package';
import { StyleSheet, useStyled } from '#/styling';
import type { RingEntry } from './entries';
import { arc, isUpper, middleOf, pointAt, type Ring, type Span, sector, wedgeBBox } from './geometry';
import { faint, hairline } from './tints';
import { pressSlot } from './usePressFlash';

/**
 * In ring units; multiplied by the scale where it is drawn.
 */
const ICON = 16;

interface WedgeProps {
  entry: RingEntry;
  ring: Ring;
  span: Span;
  scale: number;
  active: boolean;
  /** Degrees by which the whole ring is turned: labels are read where it rests. */
  turn: number;
  /** Fills the wedge itself; without it the wedge lies on what its ring draws. */
  filled?: boolean;
  /**
   * Chosen by the ring to suit the half in which the label rests, since the letters stand on
   * opposite sides of the line there.
   */
  labelRadius: number;
  /** Degrees on both sides of the middle. */
  labelReach: number;
  labelSpacing?: number;
  iconRadius: number;
  /** What a tap presses, and how. */
  pressId: string;
  press: readonly VynAnimProp[];
}

/** One entry of a ring, in a drawing of its own, so that it can be pressed by itself. */
export const Wedge = memo(function Wedge(props: WedgeProps) {
  const { entry, ring, span, scale, active, turn, filled, labelReach, labelSpacing, iconRadius } = props;
  const { labelRadius, pressId, press } = props;
  const styled = useStyled();
  const { box, middle, outline, label, icon } = useMemo(() => {
    const at = middleOf(span);
    // A negative reach swaps the arc's ends. For a middle of 225 and a reach of 27.9 the label
    // runs from 197.1 to 252.9 in the upper half, and from 252.9 to 197.1 once the turn brings it
    // into the lower one.
    const reach = isUpper(at + turn) ? labelReach : -labelReach;
    return {
      box: wedgeBBox(ring, span),
      middle: at,
      outline: sector(ring, span),
      label: arc(labelRadius, at - reach, at + reach),
      icon: pointAt(iconRadius, at),
    };
  }, [ring, span, turn, labelRadius, labelReach, iconRadius]);
  // Upright icons undo the ring's turn and stay level. The others stand along the radius: at a
  // middle of 270 and no turn, 270 + 90 = 360 is level; with the ring turned by 180, 270 - 90 plus
  // those 180 is level again.
  const iconTurn = entry.upright ? -turn : middle + (isUpper(middle + turn) ? 90 : -90);
  const animConfig = useMemo(() => ({ durationMs: 90, easing: 'easeOut' as const, props: press }), [press]);

  // The active colours are meant for a primary ground. A wedge that is not filled gets that ground
  // from the highlight its ring draws.
  const labelColor = styled.prop(({ colors }) => colors[active ? 'primary-foreground' : 'muted-foreground']);
  const iconColor = styled.prop(({ colors }) => colors[active ? 'primary-foreground' : 'text-secondary']);
  const fill = styled.prop(active ? ({ colors }) => `${colors.primary}f2` : faint);
  const line = styled.prop(hairline);
  // The viewBox begins at the box's corner, so the paths keep ring coordinates. The icon is a view
  // outside the drawing and must subtract that corner itself: for an icon at 100 and a box at 80
  // with a scale of 2, left is (100 - 80 - 8) × 2 = 24.
  return (
    <VynAnimatedView
      testID={`puck-${pressId}`}
      progressBind={pressSlot(pressId)}
      animateMount={false}
      animConfig={animConfig}
      pointerEvents="none"
      style={{
        position: 'absolute',
        left: box.x * scale,
        top: box.y * scale,
        width: box.w * scale,
        height: box.h * scale,
      }}
    >
      <Svg width={box.w * scale} height={box.h * scale} viewBox={`${box.x} ${box.y} ${box.w} ${box.h}`}>
        {filled && <Path d={outline} fill={fill} stroke={line} strokeWidth={1} />}
        <ArcText path={label} text={entry.label} size={7} color={labelColor} spacing={labelSpacing} />
      </Svg>
      <View
        style={[
          styles.icon,
          {
            left: (icon.x - box.x - ICON / 2) * scale,
            top: (icon.y - box.y - ICON / 2) * scale,
            transform: [{ rotate: `${iconTurn}deg` }],
          },
        ]}
      >
        <Icon as={entry.icon} size={ICON * scale} color={iconColor} strokeWidth={1.8} />
      </View>
    </VynAnimatedView>
  );
});

const styles = StyleSheet.create({
  icon: { position: 'absolute' },
});
