/*
 * Draws a bar for the time spent on each question, coloured by its verdict, with a dashed line at
 * the average. The geometry is worked out on each render from the content width and the number of
 * rows. Drawing and pressing are separate layers: the SVG holds the picture, and a row of
 * invisible pressables with the same column width lies over it and reports the question's id.
 */
import { Pressable, View } from 'react-native';
import { G, Line, Rect, Svg, Text as SvgText } from 'react-native-svg';
import { UI_FONT_FAMILY } from '#/components/ui/fonts';
import type { CbtCorrection } from '#/lib/cbt/records';
import { StyleSheet, useStyled } from '#/styling';
import { formatClock } from './cbtTexts';
import { useContentWidth } from './contentWidth';
import { verdictColor } from './verdictColor';

const HEIGHT = 96;
/**
 * Bars live between y 6 and y 80; the numbers stand below them, with their baseline at 92.
 */
const TOP = 6;
const BASE = 80;
const LABEL_Y = 92;

/** Of many columns only some are numbered. */
const labelStep = (columns: number) => (columns <= 12 ? 1 : columns <= 30 ? 5 : 10);

interface TimeColumnsProps {
  rows: readonly CbtCorrection[];
  /** Seconds; the longest time is at least 1. */
  maxT: number;
  avgT: number;
  onPick(questionId: string): void;
}

/** A column per question for the time spent on it. */
export function TimeColumns({ rows, maxT, avgT, onPick }: TimeColumnsProps) {
  const styled = useStyled();
  const width = useContentWidth();
  const column = width / rows.length;
  // A bar takes 70% of its column, held between 3 and 22. At a width of 340, 20 rows give columns
  // of 17 and bars of 11.9.
  const bar = Math.min(22, Math.max(3, 0.7 * column));
  // Up to 12 rows are all numbered; 30 rows show 1, 5, 10 and so on, and 40 rows show 1, 10, 20.
  const step = labelStep(rows.length);
  // In SVG, y grows downwards, so the longest time maps to 6, half of it to 43 and zero to 80.
  // `maxT` must not be 0, as it is the divisor.
  const yOf = (seconds: number) => TOP + (1 - seconds / maxT) * (BASE - TOP);
  const muted = styled.prop(({ colors }) => colors['text-muted']);
  const axis = styled.prop(({ colors }) => colors.border);
  return (
    <View style={{ width, height: HEIGHT }}>
      <Svg width={width} height={HEIGHT}>
        <Line x1={0} x2={width} y1={BASE} y2={BASE} stroke={axis} strokeWidth={1} />
        <Line x1={0} x2={width} y1={yOf(avgT)} y2={yOf(avgT)} stroke={muted} strokeWidth={1} strokeDasharray="3 3" />
        {rows.map(({ questionId, timeSpent, verdict }, at) => {
          // At least 2 high, so a question without any time still shows its verdict's colour.
          const high = Math.max(2, BASE - yOf(timeSpent));
          const isNumbered = at === 0 || (at + 1) % step === 0;
          return (
            <G key={questionId}>
              <Rect
                x={at * column + (column - bar) / 2}
                y={BASE - high}
                width={bar}
                height={high}
                fill={styled.prop(verdictColor(verdict))}
              />
              {isNumbered && (
                <SvgText
                  x={(at + 0.5) * column}
                  y={LABEL_Y}
                  textAnchor="middle"
                  fontFamily={UI_FONT_FAMILY}
                  fontSize={9}
                  fill={muted}
                >
                  {String(at + 1)}
                </SvgText>
              )}
            </G>
          );
        })}
      </Svg>
      <View style={styles.hits}>
        {rows.map(({ questionId, index, timeSpent }) => (
          <Pressable
            key={questionId}
            role="button"
            accessibilityLabel={`Question ${index + 1}, ${formatClock(timeSpent)}`}
            onPress={() => onPick(questionId)}
            style={{ width: column, height: HEIGHT }}
          />
        ))}
      </View>
    </View>
  );
}

/**
 * Laid over the whole chart, so a press anywhere in a column counts, not just one on the narrow
 * bar.
 */
const styles = StyleSheet.create({
  hits: { ...StyleSheet.absoluteFill, flexDirection: 'row' },
});
