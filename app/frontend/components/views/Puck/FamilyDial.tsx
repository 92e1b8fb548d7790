/*
 * Unfolds a turnable ring of brush families when the brush dock is open and no erasing goes on. A
 * tap comes back from the dial as an angle, becomes a family through the dock's sectors and is
 * shown by the dock. The turn at which the finger leaves the dial is kept here and passed to the
 * ring, which lays its names out anew.
 */
import { useState } from 'react';
import { VynAnimatedView } from '#/native-package';
import { canvasFloatShadow, useCanvasBgLuminance } from '#/state/canvas/canvasBackground';
import { StyleSheet } from '#/styling';
import { Dial } from './Dial';
import { Disc } from './Disc';
import { FamilyRing } from './FamilyRing';
import { familyAt } from './families';
import { CENTER, FAMILY_RING } from './geometry';
import type { Puck } from './usePuck';

const UNFOLD = {
  durationMs: 260,
  easing: 'easeOut',
  props: [
    { p: 'scale', from: 0.72, to: 1 },
    { p: 'opacity', from: 0, to: 1 },
  ],
} as const;

/** The brush families, while one can choose from the brush dock. */
export function FamilyDial({ puck, scale }: { puck: Puck; scale: number }) {
  const shadow = canvasFloatShadow(useCanvasBgLuminance(), 'high');
  const { brushDock } = puck;
  const [turn, setTurn] = useState(0);
  // Hidden, the ring stays mounted: progress runs back to 0, and pointerEvents of none keeps even
  // the solid disc from catching touches.
  const isShown = brushDock.isOpen && !puck.isErasing;
  return (
    <VynAnimatedView
      progress={isShown ? 1 : 0}
      animateMount={false}
      animConfig={UNFOLD}
      pointerEvents={isShown ? 'box-none' : 'none'}
      style={StyleSheet.absoluteFill}
    >
      <Disc radius={CENTER} scale={scale} shadow={shadow} solid />
      <Dial
        ring={FAMILY_RING}
        scale={scale}
        enabled={isShown}
        onTurned={setTurn}
        onTap={(angle) => brushDock.showFamily(familyAt(brushDock.sectors, angle))}
      >
        <FamilyRing
          sectors={brushDock.sectors}
          activeIndex={brushDock.activeFamily}
          lastIndex={brushDock.lastFamily.current}
          turn={turn}
          scale={scale}
        />
      </Dial>
    </VynAnimatedView>
  );
}
