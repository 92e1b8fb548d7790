import { type ReactNode, useMemo } from 'react';
import type { ViewStyle } from 'react-native';
import { CHROME_GAP, CHROME_INSET, chromeBottomInset, SEG_H } from '#/components/ui/chromeMetrics';
import { VynAnimatedView, type VynAnimConfig } from '#/native-package';
import { CHROME_RETRACT } from '#/state/uiSlots';
import { StyleSheet, usePlivex } from '#/styling';

/** Slides out of the window while a side panel covers the chrome. */
export function RetractingGroup({ atBottom, children }: { atBottom: boolean; children: ReactNode }) {
  const { insets } = usePlivex();
  const inset = atBottom ? chromeBottomInset(insets) : insets.top;
  const way = (SEG_H + CHROME_INSET + CHROME_GAP + 12 + inset) * (atBottom ? 1 : -1);
  const slide = useMemo<VynAnimConfig>(
    () => ({ durationMs: 240, easing: 'easeOut', props: [{ p: 'translateY', from: 0, to: way }] }),
    [way],
  );
  return (
    <VynAnimatedView
      animConfig={slide}
      progressBind={CHROME_RETRACT}
      bindInMin={0.5}
      bindInMax={1.5}
      bindSnap
      animateMount={false}
      pointerEvents="box-none"
      style={styles.layer}
    >
      {children}
    </VynAnimatedView>
  );
}

/** Where chrome stands at the upper and the lower edge of the window. */
export function useEdges(): { top: ViewStyle; bottom: { bottom: number } } {
  const { insets } = usePlivex();
  return { top: { top: insets.top + CHROME_INSET }, bottom: { bottom: chromeBottomInset(insets) + CHROME_INSET } };
}

const styles = StyleSheet.create({ layer: { ...StyleSheet.absoluteFill, zIndex: 10 } });
