import { type ReactNode, useMemo } from 'react';
import { type VynGestureEvent, VynGestureHandler } from '#/native-package';
import { StyleSheet } from '#/styling';
import { CENTER, type Ring, ringPoint } from './geometry';

interface DialProps {
  ring: Ring;
  scale: number;
  enabled?: boolean;
  /** Degrees at which it rests. */
  rest?: number;
  /** Left alone for so long, it returns to its rest. */
  idleMs?: number;
  /** The turn at which the finger left it. */
  onTurned?(degrees: number): void;
  /** Where a tap landed, in the ring's own frame. */
  onTap(angle: number): void;
  children: ReactNode;
}

/** A ring that the finger turns. The phone turns it: nothing renders meanwhile. */
export function Dial({ ring, scale, enabled = true, rest = 0, idleMs, onTurned, onTap, children }: DialProps) {
  const trackArc = useMemo(
    () => ({
      cx: CENTER * scale,
      cy: CENTER * scale,
      r: ((ring.inner + ring.outer) / 2) * scale,
      start: 0,
      end: 360,
      tol: ((ring.outer - ring.inner) / 2) * scale,
      fudge: 0,
    }),
    [ring, scale],
  );
  return (
    <VynGestureHandler
      rotary
      enabled={enabled}
      rotationDeg={rest}
      rotaryIdleResetMs={idleMs}
      trackArc={trackArc}
      onPanEnd={({ rotation }) => onTurned?.(rotation)}
      onTap={(event: VynGestureEvent) => onTap(ringPoint(event, scale).angle)}
      style={StyleSheet.absoluteFill}
    >
      {children}
    </VynGestureHandler>
  );
}
