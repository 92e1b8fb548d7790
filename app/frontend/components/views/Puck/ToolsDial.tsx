import { type ReactNode, useState } from 'react';
import { getVynValue, VynAnimatedView } from '#/native-package';
import { canvasFloatShadow, useCanvasBgLuminance } from '#/state/canvas/canvasBackground';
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

/** Out of sight while a stroke is drawn. */
const Foldable = ({ children }: { children: ReactNode }) => (
  <VynAnimatedView
    progressBind="__strokeActive"
    bindInMin={0.25}
    bindInMax={0.75}
    bindSnap
    bindReleaseMs={STROKE_REST_MS}
    animateMount={false}
    animConfig={FOLD_AWAY}
    pointerEvents="box-none"
    style={StyleSheet.absoluteFill}
  >
    {children}
  </VynAnimatedView>
);

/**
 * Slots or tools. While they are folded their place stays theirs: a hand that rests there does not draw, and who wants
 * to undo a stroke at once need not wait.
 */
export function ToolsDial({ puck, scale, collabActive }: { puck: Puck; scale: number; collabActive: boolean }) {
  const shadow = canvasFloatShadow(useCanvasBgLuminance(), 'high');
  const [turn, setTurn] = useState(0);
  return (
    <>
      <Foldable>
        <Disc radius={103} scale={scale} shadow={shadow} solid />
      </Foldable>
      <Dial
        ring={TOOLS_RING}
        scale={scale}
        onTurned={setTurn}
        onTap={(angle) => {
          if (getVynValue('__strokeActive') < 0.5) puck.onToolsTap(toolIndexAt(angle));
        }}
      >
        <Foldable>
          <ToolsRing
            entries={puck.entries}
            activeIndex={puck.activeIndex}
            lastIndex={puck.lastTool.current}
            collabActive={collabActive}
            turn={turn}
            scale={scale}
          />
        </Foldable>
      </Dial>
    </>
  );
}
