/*
 * Lays out one numbered chip for each question and jumps to that question on a press. Answers come
 * from the shared sitting state, so a change there redraws the chips, while the current position
 * comes from the parent as `index`. The chip width is worked out once for the whole grid from the
 * content width.
 */
import { Pressable, View } from 'react-native';
import { Text } from '#/components/ui/Text';
import type { CbtQuestion } from '#/lib/cbt/records';
import { StyleSheet, useStyled } from '#/styling';
import { hasAnswer } from './answerSheet';
import { useContentWidth } from './contentWidth';
import { goTo } from './sitting';
import { useSitting } from './sittingState';

const PALETTE_CHIP = 34;
const PALETTE_GAP = 6;
const FEWEST_COLUMNS = 4;

/** Chips that fill the rows evenly, in dp. */
function paletteChipWidth(width: number): number {
  // A row of k chips has only k - 1 gaps, so one gap is added to the width before dividing. A
  // width of 300 gives 306 / 40, thus 7 columns.
  const fitting = Math.floor((width + PALETTE_GAP) / (PALETTE_CHIP + PALETTE_GAP));
  // On a narrow panel the minimum wins and the chips get smaller than PALETTE_CHIP: a width of 120
  // would fit 3, but 4 are used, each 25 wide.
  const columns = Math.max(FEWEST_COLUMNS, fitting);
  // Rounded down, because a row even slightly too wide would wrap its last chip. For 300 and 7
  // columns: (300 - 36) / 7 gives 37, and the row takes 295.
  return Math.floor((width - (columns - 1) * PALETTE_GAP) / columns);
}

/** All questions at a glance. */
export function Palette({ questions, index }: { questions: readonly CbtQuestion[]; index: number }) {
  // A question that has not been touched may have no entry here, hence the optional access and the
  // `false` for its flag below.
  const answers = useSitting((state) => state.answers);
  const width = paletteChipWidth(useContentWidth());
  return (
    <View style={styles.grid}>
      {questions.map(({ id }, at) => (
        <PaletteChip
          key={id}
          n={at + 1}
          width={width}
          current={at === index}
          answered={hasAnswer(answers[id])}
          flagged={answers[id]?.flagged ?? false}
          onPress={() => goTo(at)}
        />
      ))}
    </View>
  );
}

interface PaletteChipProps {
  n: number;
  width: number;
  current: boolean;
  answered: boolean;
  flagged: boolean;
  onPress(): void;
}

function PaletteChip({ n, width, current, answered, flagged, onPress }: PaletteChipProps) {
  const styled = useStyled();
  // The order of the styles is their rank. The current question's border replaces that of a flag,
  // and a flag's border replaces that of an answer, while the answered fill stays under both.
  return (
    <Pressable
      role="button"
      accessibilityLabel={`Question ${n}`}
      testID={`cbt-pal-${n}`}
      onPress={onPress}
      style={styled([
        styles.chip,
        { width },
        answered && styles.answered,
        flagged && styles.flagged,
        current && styles.current,
        current && answered && styles.ringed,
      ])}
    >
      <Text style={styled([styles.number, answered && styles.onAnswered])}>{n}</Text>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  grid: { flexDirection: 'row', flexWrap: 'wrap', gap: PALETTE_GAP },
  chip: ({ theme, colors }) => ({
    height: 30,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.surface,
    borderWidth: StyleSheet.hairlineWidth,
    borderColor: colors.border,
    borderRadius: theme.borderRadius.sm,
  }),
  answered: ({ colors }) => ({ backgroundColor: colors.primary, borderColor: colors.primary }),
  flagged: { borderWidth: 1.5, borderColor: '#e6a700' },
  current: ({ colors }) => ({ borderWidth: 2, borderColor: colors['active-foreground'] }),
  // Its border has the colour of what it encloses.
  ringed: ({ colors }) => ({ boxShadow: `inset 0px 0px 0px 2px ${colors.surface}` }),
  number: ({ theme, colors }) => ({
    fontSize: theme.fontSize.meta,
    fontVariant: ['tabular-nums'],
    color: colors.text,
  }),
  onAnswered: ({ colors }) => ({ color: colors['primary-foreground'] }),
});
