import { type ReactNode, useMemo } from 'react';
import { useVynValue, VynAnimatedView, type VynAnimConfig, VynBind, type VynBinding } from '#/native-package';
import { CHROME_RETRACT } from '#/state/canvas/uiSlots';
import { StyleSheet } from '#/styling';

/** A layer of chrome that slides by `way` (down, or up when negative) out of the window while a side panel covers it. */
export function RetractingLayer({ way, children }: { way: number; children: ReactNode }) {
  const slide = useMemo<VynAnimConfig>(
    () => ({ durationMs: 240, easing: 'easeOut', props: [{ p: 'translateY', from: 0, to: way }] }),
    [way],
  );
  // Once it has slid out, nothing in it can be focused or read out.
  const away = useVynValue();
  const whileThere = useMemo<VynBinding[]>(
    () => [{ value: away, target: 'self', prop: 'visible', inMin: 0.99, inMax: 1, from: 1, to: 0 }],
    [away],
  );
  return (
    <VynAnimatedView
      animConfig={slide}
      progressBind={CHROME_RETRACT}
      bindInMin={0.5}
      bindInMax={1.5}
      bindSnap
      animateMount={false}
      valueOut={away}
      pointerEvents="box-none"
      style={styles.layer}
    >
      <VynBind bind={whileThere} pointerEvents="box-none" style={StyleSheet.absoluteFill}>
        {children}
      </VynBind>
    </VynAnimatedView>
  );
}

const styles = StyleSheet.create({ layer: { ...StyleSheet.absoluteFill, zIndex: 10 } });
