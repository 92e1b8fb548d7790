/*
 * Draws the segments as sectors of a ring between two angles, with a label in the middle of each.
 * React lays out the shapes, while opacity, label turning and the press animation are written
 * straight to the SVG elements. The reveal callback and the layout effects therefore rely on the
 * children of the svg being the segments in list order.
 */
import { useLayoutEffect, useRef } from 'react';
import { View } from 'react-native';
import type { VynSwatchSegment } from '#/native-package/views/VynSwatches';
import type { NativeProps } from './element';
import { LABEL_FONT } from './element';
import { writeNatively } from './frameworkWrites';
import { pointAt, sectorPath } from './ring';
import { useReveal } from './useReveal';

type Props = NativeProps & {
  segments: string;
  swatchSize: number;
  innerRadius: number;
  outerRadius: number;
  startAngle: number;
  endAngle: number;
  pressed?: string;
  revealBind?: string;
};

const PRESS_MS = 170;

/** The segments show one after the other; their labels are turned so that they read upright on the screen. */
function reveal(root: Element, progress: number) {
  const parts = [...root.children] as SVGGElement[];
  writeNatively(() => {
    for (const [i, part] of parts.entries()) {
      // With 4 segments and a progress of 0.6 the product is 2.4, so the opacities are 1, 1, 0.4
      // and 0.
      part.style.opacity = String(Math.min(1, Math.max(0, progress * parts.length - i)));
    }
  });
}

function turnLabels(root: SVGSVGElement) {
  const layer = root.getScreenCTM();
  // The screen matrix holds the turns of the ancestors too, so this is the angle in radians at
  // which the drawing really stands.
  const turned = layer ? Math.atan2(layer.b, layer.a) : 0;
  for (const label of root.querySelectorAll('text')) {
    const angle = Number(label.dataset.angle);
    // A label whose baseline would run to the left is turned by half a circle. At 180 degrees in
    // an unturned layer the cosine is -1 and it flips; with the layer itself at 180 the sum is a
    // full circle and it stays.
    const flip = Math.cos((angle * Math.PI) / 180 + turned) < 0 ? 180 : 0;
    label.setAttribute('transform', `${label.dataset.place} rotate(${angle + flip})`);
  }
}

export function VynSwatches(props: Props) {
  const { segments, swatchSize, innerRadius, outerRadius, startAngle, endAngle, pressed, revealBind, ...view } = props;
  const svg = useRef<SVGSVGElement>(null);
  const list: VynSwatchSegment[] = JSON.parse(segments);
  const centre = swatchSize / 2;
  const part = (endAngle - startAngle) / list.length;
  // Length of one segment's arc at the middle radius. A part of 30 degrees between the radii 40
  // and 80 has a room of about 31.4.
  const room = (Math.abs(part) * Math.PI * (innerRadius + outerRadius)) / 360;

  useReveal(svg, revealBind, (root, progress) => {
    // The layer may have been turned while nothing was to be seen.
    turnLabels(root as SVGSVGElement);
    reveal(root, progress);
  });
  // Runs after every render, because the transform is not in the JSX and a render may have changed
  // the angles or places it is made from.
  useLayoutEffect(() => turnLabels(svg.current!));

  // The value present on mount counts as played, so only a later, different text starts the
  // animation.
  const played = useRef(pressed);
  useLayoutEffect(() => {
    if (!pressed || pressed === played.current) return;
    played.current = pressed;
    const segment = svg.current!.children[JSON.parse(pressed).index];
    segment?.animate([{ scale: 1 }, { scale: 0.92 }, { scale: 1 }], PRESS_MS);
  }, [pressed]);

  return (
    <View {...view}>
      <svg
        ref={svg}
        width={swatchSize}
        height={swatchSize}
        aria-hidden
        fontFamily={LABEL_FONT}
        style={{ display: 'block', overflow: 'visible' }}
      >
        {list.map(({ color, label, textColor }, i) => {
          const from = startAngle + i * part;
          const middle = from + part / 2;
          const { x, y } = pointAt(centre, centre, (innerRadius + outerRadius) / 2, middle);
          // Limited by the ring's thickness and by the arc. With a thickness of 40 and a room of
          // 31.4, five letters get about 8.2 rather than 16. An empty label counts as one letter,
          // to avoid dividing by zero.
          const size = Math.min((outerRadius - innerRadius) * 0.4, (room / Math.max(1, label.length)) * 1.3);
          return (
            <g key={i} style={{ transformBox: 'fill-box', transformOrigin: 'center' }}>
              <path d={sectorPath(centre, centre, innerRadius, outerRadius, from, from + part)} fill={color} />
              <text
                data-angle={middle}
                data-place={`translate(${x} ${y})`}
                fill={textColor}
                fontSize={size}
                fontWeight={600}
                textAnchor="middle"
                dominantBaseline="central"
              >
                {label}
              </text>
            </g>
          );
        })}
      </svg>
    </View>
  );
}
