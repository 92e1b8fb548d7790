import type { ReactNode } from 'react';
import { PixelRatio } from 'react-native';
import { VynAnimatedView } from '#/native-package';
import { BOX, MARGIN } from './geometry';

/** How long after a stroke the puck stays out of the hand's way. */
export const STROKE_REST_MS = 800;

const FADE = { durationMs: 160, easing: 'easeOut', props: [{ p: 'opacity', from: 1, to: 0.2 }] } as const;

/** The box of the rings, which gives way to a pen that draws close by. */
export function FadeNearPen({ size, children }: { size: number; children: ReactNode }) {
  const margin = (MARGIN * size) / BOX;
  return (
    <VynAnimatedView
      progressBind="__strokeX"
      progressBind2="__strokeY"
      bindSelfCenter
      bindRadius={(size / 2 + 30) * PixelRatio.get()}
      bindSnap
      bindReleaseMs={STROKE_REST_MS}
      animateMount={false}
      animConfig={FADE}
      pointerEvents="box-none"
      style={{ position: 'absolute', left: margin, top: margin, width: size, height: size }}
    >
      {children}
    </VynAnimatedView>
  );
}
