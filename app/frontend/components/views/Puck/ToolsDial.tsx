import { useMemo } from 'react';
import { canvasFloatShadow, useCanvasBgLuminance } from '#/lib/canvasBackground';
import { getVynValue, useVynSlot, VynAnimatedView, VynBind } from '#/native-package';
import { StyleSheet } from '#/styling';
import { Dial } from './Dial';
import { Disc } from './Disc';
import { STROKE_REST_MS } from './FadeNearPen';
import { TOOLS_RING, toolIndexAt } from './geometry';
import { ToolsRing } from './ToolsRing';
import type { Puck } from './usePuck';

const FOLD_AWAY = {
  durationMs: 260,
  easing: 'easeOut',
  props: [
    { p: 'scale', from: 1, to: 0.72 },
    { p: 'opacity', from: 1, to: 0 },
  ],
} as const;

/** Slots or tools. Folds away while a stroke is drawn, and leaves its place to the pen. */
export function ToolsDial({ puck, scale, collabActive }: { puck: Puck; scale: number; collabActive: boolean }) {
  const shadow = canvasFloatShadow(useCanvasBgLuminance(), 'high');
  const folded = useVynSlot('chrome:CanvasController:folded');
  const bind = useMemo(
    () => [{ value: folded, target: 'self', prop: 'visible', inMin: 0.9, inMax: 1, from: 1, to: 0 } as const],
    [folded],
  );
  return (
    <VynBind bind={bind} pointerEvents="box-none" style={StyleSheet.absoluteFill}>
      <VynAnimatedView
        progressBind="__strokeActive"
        bindInMin={0.25}
        bindInMax={0.75}
        bindSnap
        bindReleaseMs={STROKE_REST_MS}
        valueOut={folded}
        animateMount={false}
        animConfig={FOLD_AWAY}
        pointerEvents="box-none"
        style={StyleSheet.absoluteFill}
      >
        <Disc radius={103} scale={scale} shadow={shadow} solid />
        <Dial
          ring={TOOLS_RING}
          scale={scale}
          onTap={(angle) => {
            if (getVynValue('__strokeActive') < 0.5) puck.onToolsTap(toolIndexAt(angle));
          }}
        >
          <ToolsRing
            entries={puck.entries}
            activeIndex={puck.activeIndex}
            lastIndex={puck.lastTool.current}
            collabActive={collabActive}
            scale={scale}
          />
        </Dial>
      </VynAnimatedView>
    </VynBind>
  );
}
