/*
 * Draws a marked question with its image, the answer given, the right answer where it may be
 * shown, and the explanation. ReviewQuestion picks a written or a chosen layout, and the chosen
 * one draws a row for each option and then repeats the answers in words. `showAnswer` is passed
 * down the whole way, and each level uses it to hold back what is right. ReviewOption is also used
 * for finished practice questions.
 */
import { memo } from 'react';
import { View } from 'react-native';
import { MathText } from '#/components/ui/MathText/MathText';
import { Text } from '#/components/ui/Text';
import type { CbtCorrection, CbtOption, CbtResult } from '#/lib/cbt/records';
import { StyleSheet, useStyled } from '#/styling';
import { optionLetter } from './cbtTexts';
import { useContentWidth } from './contentWidth';
import { ChoiceBox, OPTION_INDENT, optionStyles } from './OptionRow';
import { look, rightInk } from './parts';
import { QuestionImage } from './SittingBody';
import { verdictColor } from './verdictColor';

/** A marked question: what was asked, what was answered, and what is right where that may be told. */
export function ReviewQuestion({ c, result }: { c: CbtCorrection; result: CbtResult }) {
  const styled = useStyled();
  const width = useContentWidth();
  // A question without options counts as written whatever its type, since there would be no rows
  // to draw. This is also what allows `c.options!` in the other branch.
  const isWritten = c.type === 'short_answer' || c.type === 'essay' || !c.options?.length;
  return (
    <>
      <MathText testID="cbt-review-stem" text={c.question} maxWidth={width} style={styles.stem} />
      <QuestionImage uri={c.mediaUrl} />
      {isWritten ? (
        <WrittenAnswer c={c} showAnswer={result.showAnswer} />
      ) : (
        <ChosenAnswer c={c} options={c.options!} showAnswer={result.showAnswer} />
      )}
      {!!c.explanation && (
        <>
          <Text style={styled(look.subHeading)}>Explanation</Text>
          <MathText text={c.explanation} maxWidth={width} style={styles.text} />
        </>
      )}
      {c.answerSource?.startsWith('ai') && (
        <Text style={styled(look.meta)}>Answer keyed by AI — the paper came without one.</Text>
      )}
    </>
  );
}

interface AnswerProps {
  c: CbtCorrection;
  showAnswer: boolean;
}

function WrittenAnswer({ c, showAnswer }: AnswerProps) {
  const width = useContentWidth();
  // Several accepted answers become one line. A missing or empty list gives an empty string, which
  // hides the line below; so does the verdict `correct`, where it would only repeat the answer.
  const correct = (c.correctText ?? []).join(', ');
  return (
    <>
      <MathText isTyped text={`Your answer: ${c.yoursText.join(', ') || '—'}`} maxWidth={width} style={styles.text} />
      {showAnswer && !!correct && c.verdict !== 'correct' && (
        <MathText text={`Correct: ${correct}`} maxWidth={width} style={styles.text} />
      )}
    </>
  );
}

/** "B · text", for each of the chosen options. */
const labelOf = (options: readonly CbtOption[], ids: readonly string[]) =>
  options.flatMap(({ id, text }, at) => (ids.includes(id) ? [`${optionLetter(at)} · ${text}`] : [])).join(';  ');

function ChosenAnswer({ c, options, showAnswer }: AnswerProps & { options: readonly CbtOption[] }) {
  const styled = useStyled();
  const width = useContentWidth();
  // The right answer comes as one id, a list of ids or nothing, and is made a list here so that
  // the rest needs only `includes`.
  const right = typeof c.correct === 'string' ? [c.correct] : (c.correct ?? []);
  // `labelOf` goes through the options and not the ids, so the letters follow the order on screen:
  // ids for C and A still read "A · …;  C · …". With no match it returns an empty string, and a
  // dash takes its place.
  const yours = labelOf(options, c.yours) || (c.verdict === 'skipped' ? '— skipped' : '—');
  // Left empty when answers are withheld, which drops the heading and the text together.
  const correct = showAnswer ? labelOf(options, right) : '';
  // Verdicts other than wrong and correct, such as a skipped question, keep the plain text colour.
  const tone = c.verdict === 'wrong' ? styles.wrong : c.verdict === 'correct' ? styles.right : styles.text;
  return (
    <>
      <View>
        {options.map(({ id, text }, at) => (
          <ReviewOption
            key={id}
            letter={optionLetter(at)}
            text={text}
            chosen={c.yours.includes(id)}
            correct={showAnswer && right.includes(id)}
            showAnswer={showAnswer}
          />
        ))}
      </View>
      <Text style={styled(look.subHeading)}>Your answer</Text>
      <MathText text={yours} maxWidth={width} style={tone} />
      {!!correct && (
        <>
          <Text style={styled(look.subHeading)}>Correct answer</Text>
          <MathText text={correct} maxWidth={width} style={styles.right} />
        </>
      )}
    </>
  );
}

interface ReviewOptionProps {
  letter: string;
  text: string;
  chosen: boolean;
  /**
   * The caller must pass false here when answers are withheld, because the tag and the colour
   * follow it without a look at `showAnswer`.
   */
  correct: boolean;
  showAnswer: boolean;
}

/** One option as marked. */
export const ReviewOption = memo(({ letter, text, chosen, correct, showAnswer }: ReviewOptionProps) => {
  const styled = useStyled();
  const width = useContentWidth();
  // With answers withheld `correct` is false for every option, so without the last test each
  // chosen one would be marked wrong.
  const isWrong = chosen && !correct && showAnswer;
  // Chosen and right gives "Your answer · correct", chosen and wrong "Your answer · wrong", and
  // right but not chosen "Correct answer". The rest get an empty tag, and so neither a line of
  // their own nor a comma in the spoken label.
  const tag = [chosen && 'Your answer', correct && (chosen ? 'correct' : 'Correct answer'), isWrong && 'wrong']
    .filter(Boolean)
    .join(' · ');
  // Undefined leaves the box in the theme's colours. A right option that wasn't chosen gets a
  // coloured border without a fill.
  const color = correct || isWrong ? styled.prop(verdictColor(correct ? 'correct' : 'wrong')) : undefined;
  // `accessible` makes the row one element for screen readers, which then read the label and not
  // the box and texts one by one.
  return (
    <View accessible accessibilityLabel={`Option ${letter}: ${text}${tag && `, ${tag}`}`} style={styled(styles.option)}>
      <ChoiceBox chosen={chosen} color={color} />
      <View style={styles.optionText}>
        <MathText text={text} maxWidth={width - OPTION_INDENT} style={optionStyles.own} />
        {!!tag && <Text style={styled([look.meta, !!color && { color }])}>{tag}</Text>}
      </View>
    </View>
  );
});

const styles = StyleSheet.create({
  stem: ({ theme, colors }) => ({ fontSize: theme.fontSize.body, lineHeight: 22, color: colors.text }),
  text: ({ theme, colors }) => ({ fontSize: theme.fontSize.sm, lineHeight: 18, color: colors.text }),
  right: (tokens) => ({ fontSize: tokens.theme.fontSize.sm, lineHeight: 18, color: rightInk(tokens) }),
  wrong: ({ theme, colors }) => ({ fontSize: theme.fontSize.sm, lineHeight: 18, color: colors.destructive }),
  // Same height, gap and padding as a row in OptionRow, so an option keeps its place when a
  // practice question turns from open to marked.
  option: ({ theme }) => ({
    minHeight: 40,
    flexDirection: 'row',
    alignItems: 'center',
    gap: OPTION_INDENT - 24,
    paddingVertical: theme.spacing.xs,
  }),
  optionText: { flex: 1 },
});
