/*
 * Draws a score over its maximum as one vector picture, exposed to screen readers as a single
 * image with a spoken label.
 */
import { memo } from 'react';
import { View } from 'react-native';
import { Line, Path, Svg, Text as SvgText } from 'react-native-svg';
import { HAND_FONT_FAMILY } from '#/components/ui/fonts';

interface HandScoreProps {
  score: number;
  max: number;
  /**
   * Sets only the outer size. The drawing keeps its 52-unit grid, so at 104 each unit is two
   * points wide and the strokes and digits double with it.
   */
  size?: number;
  color: string;
  /**
   * If left out, it is built from the numbers, so 7 and 10 are announced as "7 of 10".
   */
  accessibilityLabel?: string;
  testID?: string;
}

/** A score as a teacher writes it on a paper: over a stroke, in a loose ring. */
export const HandScore = memo(
  ({ score, max, size = 52, color, accessibilityLabel = `${score} of ${max}`, testID }: HandScoreProps) => {
    // Shared by both numbers so that they line up: 26 is the middle of the 52-unit grid, and the
    // middle anchor centres any number of digits on it.
    const written = { x: 26, fontFamily: HAND_FONT_FAMILY, fontSize: 14, fontWeight: '700', fill: color } as const;
    return (
      <View role="img" accessibilityLabel={accessibilityLabel} testID={testID} style={{ width: size, height: size }}>
        <Svg width={size} height={size} viewBox="0 0 52 52">
          <Path
            d="M26,5 C37,4 48,13 49,25 C50,38 41,49 28,49 C15,50 4,40 4,27 C3,14 13,5 25,5"
            fill="none"
            stroke={color}
            strokeWidth={2.2}
            strokeLinecap="round"
          />
          <SvgText {...written} y={20} textAnchor="middle">
            {String(score)}
          </SvgText>
          <Line x1={13} y1={28} x2={39} y2={24} stroke={color} strokeWidth={1.4} strokeLinecap="round" />
          <SvgText {...written} y={42} textAnchor="middle">
            {String(max)}
          </SvgText>
        </Svg>
      </View>
    );
  },
);
