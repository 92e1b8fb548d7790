/*
 * Shows the result of a marked attempt: a header with the score, buttons to leave or retake, and
 * two tabs. The parent's `view` holds the result, the open tab and the picked question, so nothing
 * is kept here. ScoreHeader turns the result into one of three outcomes, and OUTCOMES supplies the
 * words and colours for it.
 */
import { View } from 'react-native';
import { Button } from '#/components/ui/Button';
import { Tabs, TabsList, TabsTrigger } from '#/components/ui/Tabs';
import { Text } from '#/components/ui/Text';
import { EqualRow } from '#/components/views/SideBar/panelParts';
import type { CbtExam, CbtResult } from '#/lib/cbt/records';
import { cbtNeedsSetup } from '#/lib/cbt/subjectRules';
import { StyleSheet, type TokenStore, useStyled } from '#/styling';
import { AnalyticsTab } from './AnalyticsTab';
import { HandScore } from './HandScore';
import { FAILED, failedInk, look, RIGHT, rightInk, Section } from './parts';
import { ReviewTab } from './ReviewTab';
import type { ResultView } from './resultView';
import { leaveSitting } from './sitting';

interface ResultBodyProps {
  view: ResultView;
  /**
   * May be missing; the result is then still shown, only without a retake button.
   */
  exam?: CbtExam;
  onStart(examId: string): void;
}

/** A marked attempt: the score, and what lies behind it. */
export function ResultBody({ view, exam, onStart }: ResultBodyProps) {
  const { result, tab } = view;
  // Draws nothing as long as the view has no result.
  if (!result) return null;
  // Without an exam this is 0 and the retake button isn't drawn. The `exam!` in `retake` relies on
  // that: a count above 0 can only have come from an exam.
  const attemptsLeft = exam?.my.attemptsLeft ?? 0;
  // An exam with choices asks for them first.
  const retake = () => (cbtNeedsSetup(exam!) ? leaveSitting() : onStart(exam!.id));
  // Any tab other than `analytics` falls to the review, which gets the whole view and not just the
  // result.
  return (
    <>
      <Section>
        <ScoreHeader result={result} />
        <EqualRow>
          <Button variant="outline" size="sm" testID="cbt-result-done" style={styles.equal} onPress={leaveSitting}>
            <Text>Done</Text>
          </Button>
          {attemptsLeft > 0 && (
            <Button size="sm" testID="cbt-retake" style={styles.equal} onPress={retake}>
              <Text>{`Retake · ${attemptsLeft} left`}</Text>
            </Button>
          )}
        </EqualRow>
        <Tabs value={tab} onValueChange={view.setTab} size="sm">
          <TabsList>
            <TabsTrigger value="analytics" testID="cbt-tab-analytics">
              Analytics
            </TabsTrigger>
            <TabsTrigger value="review" testID="cbt-tab-review">
              {result.showAnswer ? 'Answer review' : 'Your answers'}
            </TabsTrigger>
          </TabsList>
        </Tabs>
      </Section>
      {tab === 'analytics' ? <AnalyticsTab result={result} onPick={view.pick} /> : <ReviewTab view={view} />}
    </>
  );
}

function ScoreHeader({ result }: { result: CbtResult }) {
  const styled = useStyled();
  const { score, totalScore, passingScore, rank, attemptsInExam, attemptNumber, status } = result;
  // For display only. The outcome below uses `result.passed`, so rounding 49.6 up to 50 doesn't
  // turn a failed attempt into a passed one.
  const percent = Math.round(result.percentage);
  // Marking still to be done comes before everything else: with `needsMarking` at 2 the outcome is
  // `awaiting`, even when `passed` is already true.
  const outcome = OUTCOMES[result.needsMarking > 0 ? 'awaiting' : result.passed ? 'passed' : 'failed'];
  // Joined to one line, such as "12 of 20 marks · rank 3 of 25 · attempt 1". The spread adds the
  // last part only when it applies, so no empty entry leaves a stray dot at the end.
  const standing = [
    `${score} of ${totalScore} marks`,
    `rank ${rank} of ${attemptsInExam}`,
    `attempt ${attemptNumber}`,
    ...(status === 'auto_submitted' ? ['time ran out'] : []),
  ];
  // `outcome.ink` is a function of the tokens, which `styled.prop` resolves to a colour. The label
  // for screen readers puts score, percentage and outcome into one sentence.
  return (
    <View style={styled(styles.header)}>
      <HandScore
        score={score}
        max={totalScore}
        size={84}
        color={styled.prop(outcome.ink)}
        accessibilityLabel={`${score} of ${totalScore} marks, ${percent} percent, ${outcome.text.toLowerCase()}`}
        testID="cbt-hand-score"
      />
      <View style={styled(styles.headline)}>
        <View style={styled([styles.badge, outcome.badge])}>
          <Text
            style={styled([styles.badgeText, outcome.badgeText])}
          >{`${outcome.text} · pass mark ${passingScore}%`}</Text>
        </View>
        <Text testID="cbt-result-pct" style={styled(styles.percent)}>{`${percent}%`}</Text>
        <Text style={styled(look.meta)}>{standing.join(' · ')}</Text>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  equal: { flex: 1 },
  header: ({ theme }) => ({ flexDirection: 'row', alignItems: 'center', gap: theme.spacing.lg }),
  headline: ({ theme }) => ({ flex: 1, alignItems: 'flex-start', gap: theme.spacing.xs }),
  badge: ({ theme }) => ({
    paddingHorizontal: theme.spacing.sm,
    paddingVertical: 2,
    borderRadius: theme.borderRadius.sm,
  }),
  // White suits the two filled badges. The awaiting one has a hover background and overrides this
  // with the text colour.
  badgeText: ({ theme }) => ({
    fontSize: theme.fontSize.label,
    fontWeight: theme.fontWeight.semibold,
    color: '#fff',
  }),
  passed: { backgroundColor: RIGHT },
  failed: { backgroundColor: FAILED },
  awaiting: ({ colors }) => ({ backgroundColor: colors.hover }),
  awaitingText: ({ colors }) => ({ color: colors.text }),
  percent: ({ theme, colors }) => ({
    fontSize: theme.fontSize.display,
    fontWeight: theme.fontWeight.bold,
    color: colors.text,
  }),
});

/**
 * Has to stand after `styles`, whose entries it reads while the module loads. ScoreHeader may use
 * it from above because it only runs later. A null `badgeText` leaves the white of the base style.
 */
const OUTCOMES = {
  passed: { text: 'Passed', ink: rightInk, badge: styles.passed, badgeText: null },
  failed: { text: 'Not passed', ink: failedInk, badge: styles.failed, badgeText: null },
  /** Its marks may still change the rest. */
  awaiting: {
    text: 'Awaiting marking',
    ink: ({ colors }: TokenStore) => colors.text,
    badge: styles.awaiting,
    badgeText: styles.awaitingText,
  },
};
