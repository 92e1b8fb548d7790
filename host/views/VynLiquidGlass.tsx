/*
 * Draws a glass pane from layers: a blurred and tinted backdrop, a broad sheen, a rim of 1 pixel
 * above it and then the children. `light` turns the stops into a gradient round the middle, and
 * `ring` leaves only a band of it along the edge.
 */
import { View } from 'react-native';
import type { NativeProps } from './element';

type Props = NativeProps & {
  blurRadius: number;
  saturation: number;
  lightAngle: number;
  /** One stop every 4 degrees from the light on, 0 and 360 included. */
  rimStops: readonly number[];
  sheenStops: readonly number[];
  /**
   * Bare channels such as `255, 255, 255`, since it is put inside `rgba()`.
   */
  tintColor: string;
  tintOpacity: number;
  cornerRadius: number;
};

function light(stops: readonly number[], lightAngle: number) {
  // Each stop is an alpha, clamped to 0 to 1. The colours carry no angles and spread evenly, so 91
  // of them lie 4 degrees apart.
  const colors = stops.map((stop) => `rgba(255, 255, 255, ${Math.min(1, Math.max(0, stop))})`);
  return `conic-gradient(from ${lightAngle}deg, ${colors.join(', ')})`;
}

/** The pane without its bending: the browser can't displace what lies behind an element. */
export function VynLiquidGlass(props: Props) {
  const { blurRadius, saturation, lightAngle, rimStops, sheenStops, tintColor, tintOpacity, cornerRadius } = props;
  const filter = `blur(${blurRadius}px) saturate(${saturation})`;
  // The padding is the width of the band. With a corner of 20 on a pane of 200 by 100 the sheen is
  // 0.45 times 20, so 9 pixels wide; its `cqw` and `cqh` need the `containerType` of the parent.
  const ring = (stops: readonly number[], width: string) => (
    <div
      style={{ ...fill, ...hollow, background: light(stops, lightAngle), padding: width, borderRadius: cornerRadius }}
    />
  );
  return (
    <View {...props}>
      <div
        style={{
          ...fill,
          borderRadius: cornerRadius,
          backdropFilter: filter,
          WebkitBackdropFilter: filter,
          backgroundColor: `rgba(${tintColor}, ${tintOpacity})`,
          containerType: 'size',
        }}
      >
        {ring(sheenStops, `max(2px, 0.45 * min(${cornerRadius}px, 50cqw, 50cqh))`)}
        {ring(rimStops, '1px')}
      </div>
      {props.children}
    </View>
  );
}

const fill = { position: 'absolute', inset: 0, boxSizing: 'border-box' } as const;

/** Only the padding is painted. */
const hollow = {
  mask: 'linear-gradient(#000 0 0) content-box exclude, linear-gradient(#000 0 0)',
} as const;
