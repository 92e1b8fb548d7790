/*
 * Draws a ring centred on a point and fills it as a shared animated value runs from 0 to 1.
 * Mounting starts that run, and the bindings turn the value into visibility and arc length. The
 * drawing is turned by −90 degrees, so the arc starts at the top.
 */
import { useMemo } from 'react';
import { Circle, Svg } from 'react-native-svg';
import { VynBind, type VynBinding, VynTiming } from '#/native-package';
import { usePlivex } from '#/styling';
import type { Point } from './hold';

const SIDE = 50;
const RADIUS = 22;
/**
 * The circumference, about 138. The arc is one dash of this length: shifted by all of it nothing
 * shows, shifted by 0 the ring is full.
 */
const LENGTH = 2 * Math.PI * RADIUS;

interface HoldRingProps {
  /** Its centre. */
  at: Point;
  /** Runs from 0 to 1 while the press is held. */
  progressSlot: string;
  holdMs: number;
}

/** A ring under the finger that fills until the menu opens. */
export function HoldRing({ at, progressSlot, holdMs }: HoldRingProps) {
  const { colors } = usePlivex();
  const bind = useMemo<VynBinding[]>(
    () => [
      // Nothing shows below 0.02.
      { value: progressSlot, target: 'self', prop: 'visible', inMin: 0, inMax: 0.04 },
      { value: progressSlot, target: 'holdArc', prop: 'strokeDashoffset', from: LENGTH, to: 0 },
    ],
    [progressSlot],
  );
  // With half the stroke the ring reaches 23.5 from the centre, inside the 25 that `SIDE` leaves.
  const circle = { cx: SIDE / 2, cy: SIDE / 2, r: RADIUS, strokeWidth: 3 };
  return (
    <VynBind
      bind={bind}
      pointerEvents="none"
      style={{ position: 'absolute', left: at.x - SIDE / 2, top: at.y - SIDE / 2, width: SIDE, height: SIDE }}
    >
      <Svg width={SIDE} height={SIDE} style={{ transform: [{ rotate: '-90deg' }] }}>
        <Circle {...circle} stroke={colors['active-bg']} fill={colors['primary-foreground']} fillOpacity={0.45} />
        <Circle
          {...circle}
          testID="holdArc"
          stroke={colors['active-foreground']}
          fill="none"
          strokeLinecap="round"
          strokeDasharray={LENGTH}
          strokeDashoffset={LENGTH}
        />
      </Svg>
      <VynTiming value={progressSlot} target={1} durationMs={holdMs} easing="linear" animateMount />
    </VynBind>
  );
}
