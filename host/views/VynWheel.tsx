/*
 * Draws a colour wheel of columns and bands as SVG and answers taps that arrive as JSON text in
 * tapHit. Colours are arranged into columns once per list; drawing, the outline of the selected
 * colour and the lookup of a tap share that arrangement and the same measures. A pick goes to a
 * value slot and to onColorPick, while the reveal writes to the svg directly.
 */
import { memo, useLayoutEffect, useMemo, useRef } from 'react';
import { View } from 'react-native';
import type { NativeEvent } from '#/native-package/views/nativeView';
import type { VynWheelPick } from '#/native-package/views/VynWheel';
import { valueSlots } from '../slots';
import type { NativeProps } from './element';
import { LABEL_FONT } from './element';
import { writeNatively } from './frameworkWrites';
import { pointAt, sectorPath } from './ring';
import { useReveal } from './useReveal';
import { BANDS, columnsOf, pickAt } from './wheel';

type Props = NativeProps & {
  colors: string;
  wheelSize: number;
  innerRadius: number;
  outerRadius: number;
  showLabels?: boolean;
  tapHit?: string;
  reveal?: number;
  revealBind?: string;
  selectedColor?: string;
  colorOut?: string;
  onColorPick?: (event: NativeEvent<VynWheelPick>) => void;
};

interface SwatchesProps {
  columns: VynWheelPick[][];
  size: number;
  inner: number;
  outer: number;
  labels: boolean;
}

/**
 * Geometry of one swatch; band 0 lies at the inner edge. With 36 columns each takes 10 degrees, so
 * column 2 spans 20 to 30 and its label stands at 25. The width returned is the arc at the
 * swatch's inner edge, its narrowest place: about 15.7 at a radius of 90.
 */
const place = ({ columns, size, inner, outer }: Omit<SwatchesProps, 'labels'>, column: number, band: number) => {
  const width = 360 / columns.length;
  const height = (outer - inner) / BANDS;
  const low = inner + band * height;
  return {
    path: sectorPath(size / 2, size / 2, low, low + height, column * width, (column + 1) * width),
    angle: (column + 0.5) * width,
    radius: low + height / 2,
    height,
    width: (low * width * Math.PI) / 180,
  };
};

/**
 * Weighs the channels by how bright they look, from 0 to 255. Pure red gives about 76 and gets
 * white text, white gives 255 and gets dark text. A text with fewer than three pairs of hex digits
 * ends in NaN and counts as dark.
 */
function isLight(color: string) {
  const [red, green, blue] = (color.match(/[0-9a-f]{2}/gi) ?? []).map((pair) => Number.parseInt(pair, 16));
  return 0.299 * red + 0.587 * green + 0.114 * blue > 153;
}

/** Hundreds of shapes: drawn again only when the wheel itself is another. */
const Swatches = memo(function Swatches({ labels, ...wheel }: SwatchesProps) {
  return wheel.columns.flatMap((column, i) =>
    column.map(({ color, code, family }, band) => {
      const { path, angle, radius, height, width } = place(wheel, i, band);
      const { x, y } = pointAt(wheel.size / 2, wheel.size / 2, radius, angle);
      // The font size is bounded by the band's height and by the arc: with a height of 20 and a
      // width of 15.7, three letters get about 7.3 instead of 10.
      const label = family + code;
      return (
        <g key={`${family} ${code}`}>
          <path d={path} fill={color} />
          {labels && (
            <text
              transform={`translate(${x} ${y}) rotate(${angle})`}
              fontSize={Math.min(height * 0.5, (width / label.length) * 1.4)}
              fill={isLight(color) ? '#1a1a2e' : '#ffffff'}
            >
              {label}
            </text>
          )}
        </g>
      );
    }),
  );
});

export function VynWheel(props: Props) {
  const { colors, wheelSize: size, innerRadius: inner, outerRadius: outer, showLabels = false } = props;
  const { tapHit, reveal = 1, revealBind, selectedColor, colorOut, onColorPick } = props;
  const svg = useRef<SVGSVGElement>(null);
  // Swatches is memoised and compares its props by identity, so the same colours have to give the
  // same array. A fresh one on each render would draw every shape again.
  const columns = useMemo(() => columnsOf(JSON.parse(colors)), [colors]);

  // With revealBind set, the JSX leaves the opacity undefined, so a render doesn't overwrite what
  // is written here.
  useReveal(svg, revealBind, (root, progress) => {
    const { style } = root as SVGSVGElement;
    writeNatively(() => {
      style.opacity = String(progress);
      // Its hundreds of shapes would still cost time in each frame.
      style.visibility = progress > 0 ? '' : 'hidden';
    });
  });

  // A tap already present on mount counts as answered. The effect runs after every render, and
  // this keeps one tap from being picked twice.
  const answered = useRef(tapHit);
  useLayoutEffect(() => {
    if (!tapHit || tapHit === answered.current) return;
    answered.current = tapHit;
    const pick = pickAt(columns, { size, inner, outer }, JSON.parse(tapHit));
    // A tap that hits no swatch is used up without a report.
    if (!pick) return;
    // Written before the callback, so a handler reading the slot finds the new colour. "#ff8000"
    // becomes 16744448.
    if (colorOut) valueSlots.set(colorOut, Number.parseInt(pick.color.slice(1), 16));
    onColorPick?.({ nativeEvent: pick });
  });

  const wanted = selectedColor?.toLowerCase();
  // Without a selected colour nothing matches, the index is -1 and no outline is drawn. If a
  // colour occurs twice, the first column that has it is outlined.
  const chosen = columns.findIndex((column) => column.some(({ color }) => color.toLowerCase() === wanted));
  const band = columns[chosen]?.findIndex(({ color }) => color.toLowerCase() === wanted);

  // The outline is drawn twice, a white line of 3 below a dark line of 1, so that it stands out on
  // light and dark swatches. It comes after the swatches because later SVG shapes lie on top.
  return (
    <View {...props}>
      <svg
        ref={svg}
        width={size}
        height={size}
        aria-hidden
        fontFamily={LABEL_FONT}
        textAnchor="middle"
        dominantBaseline="central"
        fontWeight={600}
        style={{ display: 'block', opacity: revealBind ? undefined : reveal }}
      >
        <Swatches {...{ columns, size, inner, outer }} labels={showLabels} />
        {chosen >= 0 && (
          <path
            d={place({ columns, size, inner, outer }, chosen, band).path}
            fill="none"
            stroke="#ffffff"
            strokeWidth={3}
          />
        )}
        {chosen >= 0 && (
          <path
            d={place({ columns, size, inner, outer }, chosen, band).path}
            fill="none"
            stroke="#1a1a2e"
            strokeWidth={1}
          />
        )}
      </svg>
    </View>
  );
}
