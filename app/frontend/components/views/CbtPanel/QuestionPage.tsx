/*
 * Shows one marked question between buttons to the previous and next one. When the result allows
 * answers to be shown, practice and a tutor chat follow it. One `useTutor` object is shared by the
 * scroll view, the chat and the composer, so all three work on the same conversation. Moving to
 * another question is left to the parent through `onNav`.
 */
import { __iconData as previousIcon } from 'lucide-react-native/icons/chevron-left';
import { __iconData as nextIcon } from 'lucide-react-native/icons/chevron-right';
import { ScrollView, View } from 'react-native';
import { Text } from '#/components/ui/Text';
import type { CbtCorrection, CbtResult } from '#/lib/cbt/records';
import { StyleSheet, useStyled } from '#/styling';
import { counted, formatClock } from './cbtTexts';
import { PracticeBlock } from './PracticeBlock';
import { look, Section, Tag } from './parts';
import { ReviewQuestion } from './ReviewQuestion';
import { PageButton } from './ReviewTab';
import { TutorChat, TutorComposer } from './TutorChat';
import { useTutor } from './useTutor';

/**
 * Verdicts not listed here, and a missing one, give undefined, and the title then shows the
 * subject alone.
 */
const VERDICTS: Readonly<Record<string, string>> = {
  correct: 'Correct',
  wrong: 'Wrong',
  skipped: 'Skipped',
  needs_marking: 'Awaiting marking',
};

interface QuestionPageProps {
  result: CbtResult;
  c: CbtCorrection;
  onNav(questionId: string): void;
}

/** One marked question in full, with practice on its matter and a tutor to ask. */
export function QuestionPage({ result, c, onNav }: QuestionPageProps) {
  const { examId, attemptId, showAnswer } = result;
  // Called even when answers are withheld, because React needs the same hooks in the same order on
  // every render. Only the drawing depends on `showAnswer`.
  const tutor = useTutor(examId, attemptId, c.questionId);
  // The composer stands outside the scroll view, so it keeps its place while the page scrolls.
  // With `handled`, a button in the page gets its tap even while the keyboard is open.
  return (
    <>
      <ScrollView {...tutor.scrollProps} keyboardShouldPersistTaps="handled" style={styles.scroll}>
        <Navigation corrections={result.corrections ?? []} c={c} onNav={onNav} />
        <Section>
          <ReviewQuestion c={c} result={result} />
        </Section>
        {showAnswer && (
          <>
            <PracticeBlock examId={examId} attemptId={attemptId} questionId={c.questionId} />
            <TutorChat tutor={tutor} />
          </>
        )}
      </ScrollView>
      {showAnswer && <TutorComposer tutor={tutor} />}
    </>
  );
}

interface NavigationProps {
  corrections: readonly CbtCorrection[];
  c: CbtCorrection;
  onNav(questionId: string): void;
}

function Navigation({ corrections, c, onNav }: NavigationProps) {
  const styled = useStyled();
  // Looked up by id and not by object, so `c` needn't be the same instance as the one in the list.
  const at = corrections.findIndex(({ questionId }) => questionId === c.questionId);
  // At the first question this reads index -1, which is undefined in an array and disables the
  // button. The last question ends the same way one past the end, and an empty list disables both.
  const previous = corrections[at - 1];
  const next = corrections[at + 1];
  // Plural goes by the points to be had, not by those earned: "1 of 2 marks", "0 of 1 mark".
  // Without an earned value only the points are given, as in "2 marks"; an earned 0 still counts
  // as a value.
  const marks = `${c.earned == null ? c.points : `${c.earned} of ${c.points}`} mark${c.points === 1 ? '' : 's'}`;
  const facts = [marks, `${formatClock(c.timeSpent)} on screen`, counted(c.visits, 'visit')];
  return (
    <Section>
      <View style={styled(styles.navigation)}>
        <PageButton
          icon={previousIcon}
          accessibilityLabel="Previous question"
          testID="cbt-q-prev"
          disabled={!previous}
          onPress={() => onNav(previous!.questionId)}
        />
        <View style={styles.middle}>
          <View style={styled(styles.titleRow)}>
            <Text numberOfLines={1} style={styled(styles.title)}>
              {[c.subject, VERDICTS[c.verdict ?? '']].filter(Boolean).join(' · ')}
            </Text>
            {!!c.tag && <Tag text={c.tag} />}
          </View>
          <Text style={styled([look.meta, styles.centred])}>{facts.join(' · ')}</Text>
        </View>
        <PageButton
          icon={nextIcon}
          accessibilityLabel="Next question"
          testID="cbt-q-next"
          disabled={!next}
          onPress={() => onNav(next!.questionId)}
        />
      </View>
    </Section>
  );
}

/**
 * `scroll` takes the height of its content and shrinks when there is too little room, which leaves
 * space for the composer below it.
 */
const styles = StyleSheet.create({
  scroll: { flexGrow: 0, flexShrink: 1 },
  navigation: ({ theme }) => ({ flexDirection: 'row', alignItems: 'center', gap: theme.spacing.md }),
  middle: { flex: 1, alignItems: 'center', gap: 2 },
  titleRow: ({ theme }) => ({ flexDirection: 'row', alignItems: 'center', gap: theme.spacing.sm }),
  // The title may shrink to one cut line, so that a long subject leaves room for the tag beside
  // it.
  title: ({ theme, colors }) => ({
    flexShrink: 1,
    fontSize: theme.fontSize.sm,
    fontWeight: theme.fontWeight.semibold,
    color: colors.text,
  }),
  centred: { textAlign: 'center' },
});
