/*
 * Shows a row of colours as swatches on an arc and turns a touch into the index of a colour.
 * ArcBand finds the touched part; the press is kept in a slot for VynSwatches to show, and the
 * index goes to the owner.
 */
import { useMemo } from 'react';
import { readableTextColor } from '#/components/ui/slider/colors';
import { useVynJsonState, VynSwatches } from '#/native-package';
import { ArcBand, type BandProps } from './arcBand';

interface RecentsArcProps extends BandProps {
  /** Colour texts. */
  colors: readonly string[];
  onPick(index: number): void;
  /** Slot that reveals the swatches one after the other. */
  revealBind: string;
}

const recentLabel = (color: string) => color.replace('#', '').toUpperCase();

/** Colours to take again, side by side on an arc. */
export function RecentsArc({ colors, onPick, revealBind, ...band }: RecentsArcProps) {
  const [pressed, setPressed] = useVynJsonState<{ index: number; n: number } | null>('chrome:RecentsArc:pressed', null);
  const { size, radius, thickness, startAngle, endAngle } = band;
  // Label and readable text colour are worked out again only for a new colors array, so the owner
  // should keep the array's identity while nothing changes.
  const segments = useMemo(
    () => colors.map((color) => ({ color, label: recentLabel(color), textColor: readableTextColor(color) })),
    [colors],
  );
  return (
    <ArcBand
      {...band}
      parts={Math.max(1, colors.length)}
      onPress={(index) => {
        // n rises with each press, so pressing the same swatch twice still changes the slot.
        setPressed((last) => ({ index, n: (last?.n ?? 0) + 1 }));
        onPick(index);
      }}
    >
      <VynSwatches
        segments={segments}
        size={size}
        innerRadius={radius - thickness / 2}
        outerRadius={radius + thickness / 2}
        startAngle={startAngle}
        endAngle={endAngle}
        pressed={pressed ?? undefined}
        revealBind={revealBind}
      />
    </ArcBand>
  );
}
