/*
 * Draws a sitting as a chart in SVG, with time running across and question numbers running down
 * the side. All geometry in time and question comes from `layOutPace`, which gets the current
 * content width; the code here only paints its segments, labels and the positions from `xOf` and
 * `yOf`. Fixed heights such as BASE and MIDDLE belong to the frame around them.
 */
import { Fragment, memo } from 'react';
import { Circle, Line, Svg, Text as SvgText } from 'react-native-svg';
import { UI_FONT_FAMILY } from '#/components/ui/fonts';
import type { CbtMove } from '#/lib/cbt/records';
import { useStyled } from '#/styling';
import { formatClock } from './cbtTexts';
import { useContentWidth } from './contentWidth';
import { layOutPace, PLOT } from './pace';

const HEIGHT = 132;
/**
 * The time axis. Time labels have their baseline at 130, below this line and just inside HEIGHT,
 * so the three numbers move together.
 */
const BASE = 118;
const MIDDLE = 61;

interface PaceChartProps {
  /**
   * Each move is a pair of question index, counted from 0, and second.
   */
  events: readonly CbtMove[];
  answerPoints: readonly CbtMove[];
  /** Seconds allowed, and taken. */
  total: number;
  taken: number;
  /** Number of questions. */
  n: number;
}

/** When the candidate was at which question: rings are moves, dots are answers. */
export const PaceChart = memo(({ events, answerPoints, total, taken, n }: PaceChartProps) => {
  // `memo` compares the two arrays by reference, so a parent that builds new ones on each render
  // redraws the chart.
  const styled = useStyled();
  const width = useContentWidth();
  const { end, segments, labels, xOf, yOf } = layOutPace(events, answerPoints, { total, taken, n, width });
  // SVG props take a plain colour value and not a style, so the token is read out by name.
  const color = (name: 'text' | 'active-foreground' | 'border' | 'hover' | 'text-muted') =>
    styled.prop(({ colors }) => colors[name]);
  const [axis, grid, muted] = [color('border'), color('hover'), color('text-muted')];
  const label = { fontFamily: UI_FONT_FAMILY, fill: muted };
  const right = width - 6;
  // First, middle and last question. For n = 40 this is 0, 19 and 39, labelled 1, 20 and 40. For n
  // = 2 the middle is 0 again, and the Set drops it, which also keeps the keys distinct.
  const guides = n > 1 ? [...new Set([0, Math.floor((n - 1) / 2), n - 1])] : [0];
  // Later elements paint over earlier ones, so the answer dots lie on top of the rings. Rings are
  // keyed by position, which stays distinct even when a move repeats.
  return (
    <Svg width={width} height={HEIGHT}>
      {guides.map((index) => (
        <Fragment key={index}>
          <Line
            x1={PLOT.left}
            x2={right}
            y1={yOf(index)}
            y2={yOf(index)}
            stroke={grid}
            strokeWidth={1}
            strokeDasharray="2 4"
          />
          <SvgText {...label} x={14} y={yOf(index) + 3} fontSize={8} textAnchor="end">
            {String(index + 1)}
          </SvgText>
        </Fragment>
      ))}
      <Line x1={PLOT.left} x2={right} y1={BASE} y2={BASE} stroke={axis} strokeWidth={1} />
      {segments.map(({ kind, start, end: until, x, width: wide }) =>
        kind === 'active' ? (
          <Line key={start} x1={x} x2={x} y1={6} y2={BASE} stroke={grid} strokeWidth={1} />
        ) : (
          <Fragment key={start}>
            <Line x1={x} x2={x + wide} y1={MIDDLE} y2={MIDDLE} stroke={muted} strokeWidth={1} strokeDasharray="2 3" />
            <SvgText {...label} x={x + wide / 2} y={MIDDLE - 5} fontSize={8} textAnchor="middle">
              {formatClock(until - start)}
            </SvgText>
          </Fragment>
        ),
      )}
      {events.map(([index, second], at) => (
        <Circle
          key={at}
          cx={xOf(second)}
          cy={yOf(index)}
          r={2.6}
          fill="none"
          stroke={color('text')}
          strokeWidth={1.2}
        />
      ))}
      {answerPoints.map(([index, second]) => (
        <Circle key={`${index}:${second}`} cx={xOf(second)} cy={yOf(index)} r={3} fill={color('active-foreground')} />
      ))}
      <Line x1={xOf(end)} x2={xOf(end)} y1={8} y2={BASE} stroke={axis} strokeWidth={1} strokeDasharray="1 3" />
      {labels.map(({ x, text, anchor }) => (
        <SvgText key={x} {...label} x={x} y={130} fontSize={9} textAnchor={anchor}>
          {text}
        </SvgText>
      ))}
    </Svg>
  );
});
