/** What the strips of tabs and swatches share: a band of equal parts that answers a touch when it is lifted. */
import { type ReactNode, useMemo } from 'react';
import { VynBind, VynGestureHandler } from '#/native-package';

/** Lengths in dp, angles in degrees clockwise from the top. */
export interface Band {
  /** Side of the square in whose middle the band's centre lies. */
  size: number;
  /** Of the band's centre line. */
  radius: number;
  thickness: number;
  startAngle: number;
  endAngle: number;
}

export interface BandProps extends Band {
  /** The slot that fades it in, and from where to where. */
  fade: { value: string; inMin: number; inMax: number };
  disabled?: boolean;
}

interface ArcBandProps extends BandProps {
  /** The number of equal parts. */
  parts: number;
  onPress(part: number): void;
  children: ReactNode;
}

export function ArcBand(props: ArcBandProps) {
  const { size, radius, thickness, startAngle, endAngle, fade, disabled = false, parts, onPress, children } = props;
  const { value, inMin, inMax } = fade;
  const bind = useMemo(
    () => [{ value, target: 'self', prop: 'opacity', inMin, inMax } as const],
    [value, inMin, inMax],
  );
  const track = {
    track: 'angular',
    trackArc: {
      cx: size / 2,
      cy: size / 2,
      r: radius,
      start: startAngle,
      end: endAngle,
      tol: thickness / 2 + 8,
      fudge: 4,
    },
  } as const;
  const square = { position: 'absolute', left: 0, top: 0, width: size, height: size } as const;
  return (
    <VynGestureHandler
      enabled={!disabled}
      {...(!disabled && track)}
      onTrackValue={(way, phase) => {
        if (phase === 'end') onPress(Math.min(parts - 1, Math.max(0, Math.floor(way * parts))));
      }}
      pointerEvents={disabled ? 'none' : 'auto'}
      style={square}
    >
      <VynBind bind={bind} pointerEvents="none" style={square}>
        {children}
      </VynBind>
    </VynGestureHandler>
  );
}
