import { useId } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';
import { Defs, LinearGradient, Rect, Stop, Svg } from 'react-native-svg';
import { StyleSheet, useStyled } from '#/styling';

export interface GradientStop {
  /** 0 to 1 along the gradient. */
  offset: number;
  color: string;
  opacity?: number;
}

interface GradientBoxProps {
  stops: readonly GradientStop[];
  /** The gradient's line, in fractions of the box; from top to bottom without it. */
  x1?: string;
  y1?: string;
  x2?: string;
  y2?: string;
  radius?: number;
  style?: StyleProp<ViewStyle>;
}

/** Paints its parent, beneath what follows it there. */
export function GradientBox({ stops, x1 = '0', y1 = '0', x2 = '0', y2 = '1', radius = 0, style }: GradientBoxProps) {
  const styled = useStyled();
  const id = useId().replace(/[^a-z0-9]/gi, '');
  return (
    <Svg width="100%" height="100%" pointerEvents="none" style={styled([StyleSheet.absoluteFill, style])}>
      <Defs>
        <LinearGradient id={id} x1={x1} y1={y1} x2={x2} y2={y2}>
          {stops.map(({ offset, color, opacity = 1 }, at) => (
            <Stop key={at} offset={offset} stopColor={color} stopOpacity={opacity} />
          ))}
        </LinearGradient>
      </Defs>
      <Rect width="100%" height="100%" rx={radius} ry={radius} fill={`url(#${id})`} />
    </Svg>
  );
}
