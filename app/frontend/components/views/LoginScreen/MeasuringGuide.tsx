/*
 * Draws a measuring overlay from a guide whose geometry is already worked out; the components here
 * only place and colour it. Rulers and sector share one still drawing as large as the layer, and
 * the dial lies above it in a view of its own, so that it can turn without the rest being drawn
 * again. The turning view puts its value out to a slot, and the dial's labels are separate views
 * under a binding element, which lets them be moved one by one.
 */
import { memo } from 'react';
import { View } from 'react-native';
import { Circle, G, Line, Path, Svg, Text as SvgText } from 'react-native-svg';
import { UI_FONT_FAMILY } from '#/components/ui/fonts';
import { Text } from '#/components/ui/Text';
import { VynAnimatedView, type VynAnimConfig, VynBind } from '#/native-package';
import { StyleSheet, usePlivex, useStyled } from '#/styling';
import { DIAL_SLOT, type Guide } from './buildGuide';

/**
 * Violet goes with the first radius and its arc, green with the second; red joins the two handles
 * and blue marks the centre. These four stay the same in every theme, unlike the colours taken
 * from the hook.
 */
const VIOLET = '#8b5cf6';
const GREEN = '#10b981';
const RED = '#ef4444';
const BLUE = '#6495ED';

/**
 * One turn a minute, 6 degrees a second. As 360 looks the same as 0, the loop has no visible seam.
 * Being a constant, it is the same object on every render.
 */
const TURNING: VynAnimConfig = {
  loop: true,
  durationMs: 60000,
  easing: 'linear',
  props: [{ p: 'rotate', from: 0, to: 360 }],
};

interface MeasuringGuideProps {
  guide: Guide;
  /** Side of the square layer that it lies in. */
  side: number;
  /**
   * When false, the dial gets no animation config.
   */
  moves: boolean;
}

/**
 * The memo compares by identity, so a changed guide must come as a new object; one altered in
 * place would not be drawn again.
 */
export const MeasuringGuide = memo(({ guide, side, moves }: MeasuringGuideProps) => (
  <>
    <Svg width={side} height={side} style={StyleSheet.absoluteFill}>
      <Rulers guide={guide} />
      <Sector guide={guide} />
    </Svg>
    <Dial guide={guide} moves={moves} />
  </>
));

function Rulers({ guide: { line, tick, cm, labelPx } }: { guide: Guide }) {
  const { colors } = usePlivex();
  const muted = colors['text-muted'];
  // Ticks of one rank share a single path, which keeps the element count small. SVG text sits on
  // its baseline, hence the shift by 0.35 of the size: at 10 px the baseline lies 3.5 px below the
  // point, and the digits look centred on it.
  return (
    <>
      {line.map(({ x0, y0, x1, y1 }, i) => (
        <Line key={i} x1={x0} y1={y0} x2={x1} y2={y1} stroke={muted} strokeWidth={0.5} opacity={0.55} />
      ))}
      <Path d={tick.minor} stroke={muted} strokeWidth={0.4} opacity={0.45} />
      <Path d={tick.mid} stroke={colors.text} strokeWidth={0.65} opacity={0.7} />
      <Path d={tick.major} stroke={colors.text} strokeWidth={0.9} opacity={0.9} />
      {cm.map(({ x, y, t }, i) => (
        <SvgText
          key={i}
          x={x}
          y={y + labelPx * 0.35}
          fontSize={labelPx}
          fontFamily={UI_FONT_FAMILY}
          textAnchor="middle"
          fill={colors.text}
        >
          {t}
        </SvgText>
      ))}
    </>
  );
}

function Sector({ guide }: { guide: Guide }) {
  const { colors } = usePlivex();
  const { cx, cy, r1, r2, arc1, arc2, handles, readout, labelPx } = guide;
  // Order matters: the first handle is where the red line starts, the second where it ends.
  const [inner, outer] = handles;
  const circle = { fill: 'none', strokeWidth: 1.4, strokeDasharray: '16 16', opacity: 0.45 };
  const arc = { fill: 'none', strokeWidth: 1.4, opacity: 0.85 };
  // The group is moved to the centre, so all coordinates inside are measured from there. Handles
  // come after the lines, and their background-coloured discs cover the line ends. The readout is
  // right-aligned to the left of the centre, one row every 1.3 sizes: at 10 px the baselines are
  // 22, 35 and so on.
  return (
    <G transform={`translate(${cx} ${cy})`}>
      <Circle r={r1} stroke={VIOLET} {...circle} />
      <Circle r={r2} stroke={GREEN} {...circle} />
      <Path d={arc1} stroke={VIOLET} {...arc} />
      <Path d={arc2} stroke={GREEN} {...arc} />
      <Line x1={inner.x} y1={inner.y} x2={outer.x} y2={outer.y} stroke={RED} strokeWidth={1.5} opacity={0.75} />
      {handles.map(({ x, y }, i) => (
        <Line key={i} x1={0} y1={0} x2={x} y2={y} stroke={colors.text} strokeWidth={1.2} opacity={0.8} />
      ))}
      {handles.map(({ x, y }, i) => (
        <G key={i}>
          <Circle cx={x} cy={y} r={5.5} fill={colors.background} stroke={colors.text} strokeWidth={1.2} />
          <Circle cx={x} cy={y} r={3} fill={colors.text} />
        </G>
      ))}
      <Circle r={4} fill={BLUE} opacity={0.9} />
      {readout.map((text, i) => (
        <SvgText
          key={i}
          x={-14}
          y={14 + labelPx * (0.8 + 1.3 * i)}
          fontSize={labelPx}
          fontFamily={UI_FONT_FAMILY}
          textAnchor="end"
          fill={colors['text-muted']}
          opacity={0.85}
        >
          {text}
        </SvgText>
      ))}
    </G>
  );
}

function Dial({ guide, moves }: { guide: Guide; moves: boolean }) {
  const { colors } = usePlivex();
  const { cx, cy, pR, deg, labels, north, labelBinds, labelPx, dialD } = guide;
  // Puts the origin in the middle of the square: a diameter of 200 gives a view box from -100 to
  // 100, and a turn about the middle leaves the centre where the sector has it.
  const half = dialD / 2;
  // The outer view, the turning view and the drawing must share this size, or their centres part.
  const size = { width: dialD, height: dialD };
  const line = { fill: 'none', stroke: colors.text, opacity: 0.7 };
  // Touches pass through to what lies below. Each label's id carries its index, with a fixed one
  // for north, because bindings find their targets by test id. North is larger by 14/11, so labels
  // of 11 px go with an N of 14 px.
  return (
    <View pointerEvents="none" style={[{ position: 'absolute', left: cx - half, top: cy - half }, size]}>
      <VynAnimatedView animConfig={moves ? TURNING : undefined} valueOut={DIAL_SLOT} style={size}>
        <Svg {...size} viewBox={`${-half} ${-half} ${dialD} ${dialD}`} style={StyleSheet.absoluteFill}>
          <Circle r={pR} strokeWidth={1} {...line} />
          <Path d={deg.minor} strokeWidth={0.8} {...line} />
          <Path d={deg.major} strokeWidth={0.8} {...line} />
        </Svg>
        <VynBind bind={labelBinds} style={StyleSheet.absoluteFill}>
          {labels.map(({ x, y, t, cardinal }, i) => (
            <DialLabel
              key={i}
              id={`dl${i}`}
              guide={guide}
              x={x}
              y={y}
              text={t}
              size={labelPx}
              opacity={cardinal ? 1 : 0.8}
            />
          ))}
          <DialLabel id="dlN" guide={guide} x={north.x} y={north.y} size={labelPx * (14 / 11)} text="N" opacity={1} />
        </VynBind>
      </VynAnimatedView>
    </View>
  );
}

interface DialLabelProps {
  id: string;
  guide: Guide;
  /**
   * Middle of the label, measured from the dial's centre; y grows downwards.
   */
  x: number;
  y: number;
  size: number;
  opacity: number;
  text: string;
}

function DialLabel({ id, guide, x, y, size, opacity, text }: DialLabelProps) {
  const styled = useStyled();
  const { dialD, lblW, lblH } = guide;
  // From a middle measured at the centre to a top left corner: with a diameter of 200, a width of
  // 30 and an x of 50, the left is 100 + 50 - 15 = 135.
  const place = { left: dialD / 2 + x - lblW / 2, top: dialD / 2 + y - lblH / 2, width: lblW, height: lblH };
  // Without collapsable set to false, Android may flatten the view away and leave the binding no
  // target. The line height equals the box height, which centres the text vertically.
  return (
    <View testID={id} collapsable={false} style={[{ position: 'absolute' }, place]}>
      <Text style={styled([styles.label, { fontSize: size, lineHeight: lblH, opacity }])}>{text}</Text>
    </View>
  );
}

const styles = StyleSheet.create({
  label: ({ colors }) => ({ textAlign: 'center', color: colors.text }),
});
