import { Circle, Svg } from 'react-native-svg';
import { ArcText } from '#/components/ui/ArcText';
import { arcPath } from '#/components/ui/slider/arc';
import { useStyled } from '#/styling';
import type { PickerGeometry } from './pickerGeometry';

interface RotateHintProps {
  geometry: PickerGeometry;
  scale: number;
  /** Degrees clockwise from the top. */
  angle: number;
}

const REACH = 37;

/** Shows where a drag turns the rings. */
export function RotateHint({ geometry: { size, band, thumb }, scale, angle }: RotateHintProps) {
  const styled = useStyled();
  const center = size / 2;
  // Upright above and below the centre, and downwards on both sides of it.
  const isClockwise = Math.cos(((angle - 45) * Math.PI) / 180) > 0;
  const ends = [angle - REACH, angle + REACH];
  const [from, to] = isClockwise ? ends : ends.reverse();
  return (
    <Svg width={size} height={size}>
      <Circle
        cx={center}
        cy={center}
        r={band.radius}
        fill="none"
        stroke={styled.prop(({ colors }) => colors.border)}
        strokeWidth={2 * band.reach}
      />
      <ArcText
        text="DRAG TO ROTATE"
        path={arcPath({ center, radius: band.radius }, from, to)}
        size={1.5 * thumb}
        weight="600"
        spacing={2 * scale}
        color={styled.prop(({ colors }) => colors['muted-foreground'])}
      />
    </Svg>
  );
}
