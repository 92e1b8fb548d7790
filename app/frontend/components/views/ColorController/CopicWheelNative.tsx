/*
 * Draws the marker colours as a wheel inside a gesture handler and joins the two. The handler
 * turns the wheel itself; a tap on it goes through pickAt into a JSON slot, and the wheel reads
 * that slot as tapHit and reports the colour it finds through onColorChange. React therefore
 * passes on a position and never works out the colour.
 */
import { memo, useRef } from 'react';
import { COPIC_COLORS } from '#/lib/colors/copicColors';
import {
  useVynJsonState,
  type VynGestureEvent,
  VynGestureHandler,
  VynWheel,
  type VynWheelPick,
  type VynWheelProps,
} from '#/native-package';

interface CopicWheelProps
  extends Pick<
    VynWheelProps,
    'innerRadius' | 'outerRadius' | 'showLabels' | 'reveal' | 'revealBind' | 'selectedColor' | 'openBind' | 'colorOut'
  > {
  /** dp. */
  size?: number;
  /** Degrees. */
  initialRotation?: number;
  disabled?: boolean;
  onColorChange?(pick: VynWheelPick): void;
}

/** The marker colours on a wheel: a drag turns it, a tap picks a colour. */
export const CopicWheelNative = memo(
  ({
    size = 600,
    initialRotation = 0,
    disabled = false,
    onColorChange,
    showLabels = true,
    ...wheel
  }: CopicWheelProps) => {
    const [tapHit, setTapHit] = useVynJsonState<VynWheelProps['tapHit'] | null>('views:CopicWheelNative:tapHit', null);
    // Numbers the taps, so that a second tap on the same spot at the same rotation still gives a
    // new tapHit.
    const taps = useRef(0);
    const pickAt = ({ x, y, rotation }: VynGestureEvent) => {
      taps.current += 1;
      setTapHit({ x, y, rot: rotation, n: taps.current });
    };
    const { innerRadius, outerRadius } = wheel;
    // The ring between the two radii, as middle line and half width: 200 and 300 give r 250 and
    // tol 50.
    const ring = {
      cx: size / 2,
      cy: size / 2,
      r: (innerRadius + outerRadius) / 2,
      start: -180,
      end: 180,
      tol: (outerRadius - innerRadius) / 2,
      fudge: 0,
    };
    const square = { width: size, height: size };
    return (
      <VynGestureHandler
        collapsable={false}
        enabled={!disabled}
        rotary={!disabled}
        rotationDeg={initialRotation}
        trackArc={disabled ? undefined : ring}
        onTap={disabled ? undefined : pickAt}
        style={square}
      >
        <VynWheel
          {...wheel}
          colors={COPIC_COLORS}
          size={size}
          showLabels={showLabels}
          tapHit={tapHit ?? undefined}
          onColorPick={onColorChange}
          style={square}
        />
      </VynGestureHandler>
    );
  },
);
