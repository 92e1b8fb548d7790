import { type ReactNode, useMemo } from 'react';
import { useHiddenWhenOut } from '#/components/ui/useHiddenWhenOut';
import { VynAnimatedView, type VynAnimConfig, VynBind } from '#/native-package';
import { CHROME_RETRACT } from '#/state/canvas/uiSlots';
import { StyleSheet } from '#/styling';

/** A layer of chrome that slides by `way` (down, or up when negative) out of the window while a side panel covers it. */
export function RetractingLayer({ way, children }: { way: number; children: ReactNode }) {
  const slide = useMemo<VynAnimConfig>(
    () => ({ durationMs: 240, easing: 'easeOut', props: [{ p: 'translateY', from: 0, to: way }] }),
    [way],
  );
  const { valueOut, bind } = useHiddenWhenOut(1);
  return (
    <VynAnimatedView
      animConfig={slide}
      progressBind={CHROME_RETRACT}
      bindInMin={0.5}
      bindInMax={1.5}
      bindSnap
      animateMount={false}
      valueOut={valueOut}
      pointerEvents="box-none"
      style={styles.layer}
    >
      <VynBind bind={bind} pointerEvents="box-none" style={StyleSheet.absoluteFill}>
        {children}
      </VynBind>
    </VynAnimatedView>
  );
}

const styles = StyleSheet.create({ layer: { ...StyleSheet.absoluteFill, zIndex: 10 } });
