import { useMemo } from 'react';
import { Path, Svg } from 'react-native-svg';
import { VynAnimatedView } from '#/native-package';
import { StyleSheet, useStyled } from '#/styling';
import { BOX, type Ring, type Span, sector } from './geometry';

/** 1 from the puck's first moment on: a highlight that appears later runs to its place. */
export const HIGHLIGHT_GO = 'puck_pill_go';

interface HighlightProps {
  ring: Ring;
  span: Span;
  size: number;
  /** Degrees by which it starts off its place. Give it a new key when it moves. */
  from?: number;
}

export function Highlight({ ring, span, size, from = 0 }: HighlightProps) {
  const fill = useStyled().prop(({ colors }) => colors.primary);
  const animConfig = useMemo(
    () => ({
      durationMs: 280,
      easing: 'easeOut' as const,
      pivotX: size / 2,
      pivotY: size / 2,
      props: [
        { p: 'rotate' as const, from, to: 0 },
        { p: 'opacity' as const, from: 0.65, to: 1 },
      ],
    }),
    [from, size],
  );
  return (
    <VynAnimatedView
      progressBind={HIGHLIGHT_GO}
      animConfig={animConfig}
      pointerEvents="none"
      style={StyleSheet.absoluteFill}
    >
      <Svg width={size} height={size} viewBox={`0 0 ${BOX} ${BOX}`}>
        <Path d={sector(ring, span)} fill={fill} />
      </Svg>
    </VynAnimatedView>
  );
}
