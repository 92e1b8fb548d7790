import { View } from 'react-native';
import { VynAnimatedView, VynBind } from '#/native-package';
import { PEN_COLOR } from '#/state/canvas/uiSlots';
import { StyleSheet, useStyled } from '#/styling';
import { CENTER, CENTER_RADIUS } from './geometry';
import { pressSlot } from './usePressFlash';

/** Units. */
export const DOT = 18;

const DOT_COLOR = [{ value: PEN_COLOR, target: 'ccDotInner', prop: 'backgroundColor', packed: true }] as const;
const DOT_PRESS = { durationMs: 90, easing: 'easeOut', props: [{ p: 'scale', from: 1, to: 0.88 }] } as const;

/** Shows the colour one draws with; the puck is dragged and opened by it. */
export function CenterDot({ color, scale }: { color: string; scale: number }) {
  const styled = useStyled();
  const touched = CENTER_RADIUS * scale;
  const dot = DOT * scale;
  const round = (radius: number, around: number) => ({
    position: 'absolute' as const,
    left: around - radius,
    top: around - radius,
    width: 2 * radius,
    height: 2 * radius,
    borderRadius: radius,
  });
  return (
    <View testID="puck-center" style={round(touched, CENTER * scale)}>
      <VynAnimatedView
        progressBind={pressSlot('center')}
        animateMount={false}
        animConfig={DOT_PRESS}
        pointerEvents="none"
        style={StyleSheet.absoluteFill}
      >
        <VynBind bind={DOT_COLOR} style={StyleSheet.absoluteFill}>
          <View
            testID="ccDotInner"
            style={[
              // In the puck's own colour it would leave a dark pen unseen on a dark puck, and a light one on a light puck.
              styled(({ colors, theme }) => ({
                borderColor: colors['text-muted'],
                boxShadow: theme.shadows.md,
              })),
              styles.dot,
              round(dot, touched),
              { backgroundColor: color },
            ]}
          />
        </VynBind>
      </VynAnimatedView>
    </View>
  );
}

const styles = StyleSheet.create({
  dot: { borderWidth: 2, elevation: 5 },
});
