/*
 * Draws the samples of a curve as bars over guide lines at 0 and 1, and reports which sample was
 * tapped. The guide lines, the bars and the tap lookup share the geometry from `graphGeometry`, so
 * a tap lands on the bar that is seen there. The component holds no state of its own: the
 * selection comes in as a prop and leaves through `onSelect`.
 */
import { useMemo } from 'react';
import { View } from 'react-native';
import { Line, Rect, Svg, Text } from 'react-native-svg';
import { UI_FONT_FAMILY } from '#/components/ui/fonts';
import { VynAnimatedView } from '#/native-package';
import { StyleSheet, useStyled } from '#/styling';
import { graphGeometry, SAMPLES } from './curves';

interface CurveGraphProps {
  /**
   * A sample missing from the list is drawn as 1, the value without effect.
   */
  points: readonly number[];
  /** The brush has none: what is drawn has no effect. */
  isIdentity: boolean;
  width: number;
  height: number;
  selectedIndex: number;
  onSelect(index: number): void;
}

/** A curve as bars, which can be tapped. */
export function CurveGraph({ points, isIdentity, width, height, selectedIndex, onSelect }: CurveGraphProps) {
  const styled = useStyled();
  // Worked out anew only when the size changes, not on the many renders during a drag of the
  // slider.
  const { left, right, yOf, bar, sampleAt } = useMemo(() => graphGeometry(width, height), [width, height]);
  // The order of the names must match the order of the returned colors.
  const [plain, selected, muted, border] = styled.prop(({ colors }) => [
    colors['active-foreground'],
    colors.destructive,
    colors['text-muted'],
    colors.border,
  ]);
  // The bars grow from this line, so it is also the pivot of the animation.
  const zero = yOf(0);
  // Keeps the same object between renders, so that a changed sample does not hand the animated
  // view a new configuration.
  const growth = useMemo(
    () => ({ durationMs: 360, easing: 'easeOut', pivotY: zero, props: [{ p: 'scaleY', from: 0, to: 1 }] }) as const,
    [zero],
  );
  const text = { fontFamily: UI_FONT_FAMILY, fontSize: 9, fill: muted };
  return (
    <View
      testID="curve"
      onStartShouldSetResponder={() => true}
      onResponderRelease={({ nativeEvent }) => {
        // Both drawings ignore pointers, so the touch belongs to the outer view and `locationX`
        // counts from its left edge. Beside the bars there is no sample; the check is against
        // `undefined` because index 0 is a valid choice.
        const index = sampleAt(nativeEvent.locationX);
        if (index !== undefined) onSelect(index);
      }}
      style={{ width, height }}
    >
      <Svg width={width} height={height} pointerEvents="none" style={StyleSheet.absoluteFill}>
        {[2, 1, 0].map((value) => (
          <Text key={value} {...text} x={18} y={yOf(value) + 3} textAnchor="end">
            {value}
          </Text>
        ))}
        <Line x1={left} x2={right} y1={yOf(1)} y2={yOf(1)} stroke={muted} strokeDasharray={[2, 3]} opacity={0.5} />
        <Line x1={left} x2={right} y1={zero} y2={zero} stroke={border} />
        {isIdentity && (
          <Text {...text} x={(left + right) / 2} y={18} textAnchor="middle">
            identity (no data)
          </Text>
        )}
      </Svg>
      <VynAnimatedView progress={1} animConfig={growth} pointerEvents="none" style={StyleSheet.absoluteFill}>
        <Svg width={width} height={height} opacity={isIdentity ? 0.35 : 1}>
          {Array.from({ length: SAMPLES }, (_, i) => (
            <Rect key={i} {...bar(i, points[i] ?? 1)} rx={1} fill={i === selectedIndex ? selected : plain} />
          ))}
        </Svg>
      </VynAnimatedView>
    </View>
  );
}
