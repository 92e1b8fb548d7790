/*
 * Shows the outcome of one finished test as totals, bars per subject, time per question and a pace
 * chart. AnalyticsTab derives the shared figures from the result first, with fallbacks for missing
 * lists and zero times, and then passes them to the sections. A section whose data is absent is
 * left out, while the totals are shown in any case. Small helpers below draw the subject rows, and
 * their legend uses the same fill styles as the bars.
 */
import { View } from 'react-native';
import { Text } from '#/components/ui/Text';
import type { CbtResult, CbtSubjectScore } from '#/lib/cbt/records';
import { StyleSheet, useStyled } from '#/styling';
import { counted, formatClock } from './cbtTexts';
import { PaceChart } from './PaceChart';
import { answerPoints } from './pace';
import { look, Section, StatRow } from './parts';
import { TimeColumns } from './TimeColumns';

interface AnalyticsTabProps {
  result: CbtResult;
  /**
   * Handed on to TimeColumns, which reports the tapped question through it.
   */
  onPick(questionId: string): void;
}

/**
 * An empty list gives 0, so callers that divide by the result need their own guard.
 */
const sum = (values: readonly number[]) => values.reduce((total, value) => total + value, 0);

export function AnalyticsTab({ result, onPick }: AnalyticsTabProps) {
  const styled = useStyled();
  const { needsMarking, showAnswer } = result;
  const subjects = result.subjectWiseScore ?? [];
  const corrections = result.corrections ?? [];
  const events = result.events ?? [];
  const taken = result.timeTaken || 0;
  // Without an allowed time the time taken stands in, and the result is never below 1. With 0
  // allowed and 90 taken it is 90; with both 0 it is 1. The pace chart gets the time taken capped
  // at this value, so 65 taken of 60 allowed is drawn as 60.
  const total = Math.max(1, result.timeAllowed || taken);
  const times = corrections.map(({ timeSpent }) => timeSpent);
  // The leading 1 keeps the scale of the columns above zero when no question took any time, and
  // keeps Math.max from returning -Infinity for an empty list.
  const longest = Math.max(1, ...times);
  const average = times.length > 0 ? sum(times) / times.length : 0;
  // The denominator of each subject's share of time. Subjects of 300 and 100 give 400, hence
  // shares of 0.75 and 0.25 and bars of 75% and 25%. When no time was recorded, the 1 makes every
  // share 0 instead of NaN.
  const subjectTime = sum(subjects.map(({ timeSpent }) => timeSpent)) || 1;
  // Without showAnswer the caption speaks only of answered and unanswered, so that it does not
  // promise colours for right and wrong.
  const colors = showAnswer ? 'green correct · red wrong · grey unanswered' : 'dark = answered · grey = unanswered';

  return (
    <>
      <Section>
        <StatRow
          stats={[
            [String(result.correctAnswers), 'Correct'],
            [String(result.wrongAnswers), 'Wrong'],
            [String(result.unansweredQuestions), 'Unanswered'],
            [formatClock(taken), `of ${formatClock(total)}`],
          ]}
        />
        {needsMarking > 0 && (
          <Text style={styled(look.body)}>
            {`${counted(needsMarking, 'written answer')} awaiting marking — not counted yet.`}
          </Text>
        )}
      </Section>
      {subjects.length > 0 && (
        <Section title="By subject" aside={<Legend />}>
          {subjects.map((row) => (
            <SubjectRow key={row.subjectId} row={row} timeShare={row.timeSpent / subjectTime} />
          ))}
        </Section>
      )}
      {corrections.length > 0 && (
        <Section
          title="Time per question"
          aside={
            <Text style={styled(look.meta)}>
              {`avg ${formatClock(Math.round(average))} · longest ${formatClock(longest)}`}
            </Text>
          }
        >
          <TimeColumns rows={corrections} maxT={longest} avgT={average} onPick={onPick} />
          <Text style={styled(look.meta)}>
            {`Tap a column to open that question in the review. Colours: ${colors}.`}
          </Text>
        </Section>
      )}
      {events.length > 1 && corrections.length > 0 && (
        <Section
          title="Pace"
          aside={
            <Text style={styled(look.meta)}>{`${events.length} moves · ${formatClock(result.timeUnused)} unused`}</Text>
          }
        >
          <PaceChart
            events={events}
            answerPoints={answerPoints(result)}
            total={total}
            taken={Math.min(taken, total)}
            n={corrections.length}
          />
          <Text style={styled(look.meta)}>
            Each question has its height: a ring is a visit, a dot an answer. Busy stretches share the width, and quiet
            ones shrink to a dashed break with its length on it. The dotted line at the end is the submit.
          </Text>
        </Section>
      )}
    </>
  );
}

/**
 * The squares take their colours from styles.accuracy and styles.time, which also fill the bars,
 * so a change there keeps legend and bars in step.
 */
function Legend() {
  const styled = useStyled();
  return (
    <View style={styled(styles.legend)}>
      <View style={styled([styles.square, styles.accuracy])} />
      <Text style={styled(look.meta)}>accuracy</Text>
      <View style={styled([styles.square, styles.time])} />
      <Text style={styled(look.meta)}>time</Text>
    </View>
  );
}

/**
 * timeShare is a fraction from 0 to 1 of the time spent on all subjects, not of the time allowed,
 * so the thin bars of all rows together make up about 100%.
 */
function SubjectRow({ row, timeShare }: { row: CbtSubjectScore; timeShare: number }) {
  const styled = useStyled();
  // Rounded first and then held within 0 to 100, because the same number is printed and used as a
  // bar width: 66.6 becomes 67, and -5 becomes 0.
  const accuracy = Math.min(100, Math.max(0, Math.round(row.percentage)));
  const facts = [
    `${row.correctAnswers}/${row.totalQuestions}`,
    `${accuracy}%`,
    formatClock(row.timeSpent),
    `${Math.round(row.avgTimePerQuestion)} s/q`,
  ];
  return (
    <View style={styled(styles.subject)}>
      <View style={styled(styles.subjectHead)}>
        <Text numberOfLines={1} style={styled(styles.subjectName)}>
          {row.subjectName}
        </Text>
        <Text style={styled(look.meta)}>{facts.join(' · ')}</Text>
      </View>
      <Bar height={6} percent={accuracy} look={styles.accuracy} />
      <Bar height={3} percent={Math.round(timeShare * 100)} look={styles.time} />
    </View>
  );
}

/**
 * The prop look is renamed to fill here, since look already names the shared styles imported from
 * parts. percent goes into the width unchecked, so the caller must keep it in range.
 */
function Bar({ height, percent, look: fill }: { height: number; percent: number; look: typeof styles.time }) {
  const styled = useStyled();
  return (
    <View style={styled([styles.track, { height, borderRadius: height / 2 }])}>
      <View style={styled([fill, { height, width: `${percent}%` }])} />
    </View>
  );
}

/**
 * Entries written as functions take their values from the current theme or colours; square depends
 * on neither and stays a plain object.
 */
const styles = StyleSheet.create({
  legend: ({ theme }) => ({ flexDirection: 'row', alignItems: 'center', gap: theme.spacing.xs }),
  square: { width: 8, height: 8, borderRadius: 1 },
  accuracy: ({ colors }) => ({ backgroundColor: colors.text }),
  time: ({ colors }) => ({ backgroundColor: colors['text-muted'] }),
  subject: ({ theme }) => ({ gap: theme.spacing.xs }),
  subjectHead: ({ theme }) => ({
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    columnGap: theme.spacing.md,
  }),
  subjectName: ({ theme, colors }) => ({
    flexGrow: 1,
    flexShrink: 1,
    fontSize: theme.fontSize.sm,
    fontWeight: theme.fontWeight.semibold,
    color: colors.text,
  }),
  // The hidden overflow clips the square-ended fill to the rounded ends of the track, whose radius
  // is half its height: 3 for the bar of height 6.
  track: ({ colors }) => ({ overflow: 'hidden', backgroundColor: colors.hover }),
});
