/*
 * Lets a student generate a new question for the reviewed one, answer it and see it marked.
 * `usePractice` holds all the state; the components pass its object down and choose what to draw
 * from `status` and from the format of the item. A multiple choice question is answered by one
 * tap, a written one by a draft and a submit button. Once the status is `done`, the same card
 * shows the marked answer and the explanation.
 */
import { __iconData as sparkleIcon } from 'lucide-react-native/icons/sparkles';
import { View } from 'react-native';
import { Button } from '#/components/ui/Button';
import { Icon } from '#/components/ui/Icon';
import { Input } from '#/components/ui/Input';
import { useLineCap } from '#/components/ui/InputGroup';
import { MathText } from '#/components/ui/MathText/MathText';
import { Text } from '#/components/ui/Text';
import { OptionTabs } from '#/components/views/SideBar/panelParts';
import type { CbtPracticeItem } from '#/lib/cbt/records';
import { StyleSheet, useStyled } from '#/styling';
import { optionLetter } from './cbtTexts';
import { useContentWidth } from './contentWidth';
import { OptionRow } from './OptionRow';
import { look, rightInk, Section } from './parts';
import { usePractice } from './practice';
import { ReviewOption } from './ReviewQuestion';
import { SparkleHeading } from './TutorChat';

/**
 * `as const` keeps each value a literal type, so that `setFormat` gets one of these three and not
 * any string.
 */
const FORMATS = [
  { value: 'mcq', label: 'Multiple choice', testID: 'cbt-practice-mcq' },
  { value: 'short_answer', label: 'Short answer', testID: 'cbt-practice-short_answer' },
  { value: 'essay', label: 'Theory', testID: 'cbt-practice-essay' },
] as const;
/**
 * Counted on the draft as typed, before the spaces around it are trimmed.
 */
const LONGEST_ANSWER = 2000;

interface PracticeBlockProps {
  examId: string;
  attemptId: string;
  questionId: string;
}

/**
 * Taken from the hook itself, so the props below follow its shape without a second declaration.
 */
type Practice = ReturnType<typeof usePractice>;

/** New questions on the matter of the reviewed one. */
export function PracticeBlock({ examId, attemptId, questionId }: PracticeBlockProps) {
  const styled = useStyled();
  const practice = usePractice(examId, attemptId, questionId);
  // `item` and `status` are separate: while a new question is being written, the label goes by
  // `loading` first, and a card is drawn for as long as there is an item.
  const { status, format, item, error, isBusy } = practice;
  return (
    <Section>
      <SparkleHeading text="Practise this concept" />
      {!item && (
        <Text style={styled(look.body)}>
          A new question from the same topic, taken from a different angle each time, in the format you choose. Answers
          show as you go; written answers are marked for you.
        </Text>
      )}
      <OptionTabs value={format} options={FORMATS} onChange={practice.setFormat} />
      <Button
        variant="outline"
        size="sm"
        accessibilityLabel={item ? 'Another question' : 'Generate a question'}
        testID="cbt-practice-go"
        disabled={isBusy}
        onPress={practice.generate}
      >
        <Icon as={sparkleIcon} />
        <Text>{status === 'loading' ? 'Writing a question…' : item ? 'Another one' : 'Generate a question'}</Text>
      </Button>
      {!!error && <Text style={styled(look.warning)}>{error}</Text>}
      {item && <PracticeCard practice={practice} item={item} />}
    </Section>
  );
}

interface CardProps {
  practice: Practice;
  item: CbtPracticeItem;
}

/**
 * Which body is drawn goes by `item.format`, not by the format picked in the tabs, so picking
 * another tab leaves the present question's layout as it is.
 */
function PracticeCard({ practice, item }: CardProps) {
  const styled = useStyled();
  // The padding lies on both sides of the card, so a content width of 300 leaves 300 - 24 = 276
  // for formulas and text.
  const width = useContentWidth() - 2 * CARD_PAD;
  return (
    <View testID="cbt-practice-card" style={styled(styles.card)}>
      {!!item.topic && <Text style={styled(look.meta)}>{[item.topic, item.angle].filter(Boolean).join(' · ')}</Text>}
      <MathText testID="cbt-practice-stem" text={item.question} maxWidth={width} style={styles.stem} />
      {item.format === 'mcq' ? (
        <Choice practice={practice} item={item} />
      ) : practice.status === 'done' ? (
        <MarkedText item={item} width={width} />
      ) : (
        <WrittenAnswer practice={practice} item={item} />
      )}
      {practice.status === 'done' && <Explained title="Explanation" text={item.explanation} width={width} />}
    </View>
  );
}

function Choice({ practice, item }: CardProps) {
  // Before this is true the rows are pressable and none is shown as chosen, since a tap answers at
  // once. Afterwards they are replaced by plain marked rows, so the answer can't be changed there.
  const isDone = practice.status === 'done';
  return (
    <>
      <View>
        {item.options?.map(({ id, text }, at) =>
          isDone ? (
            <ReviewOption
              key={id}
              letter={optionLetter(at)}
              text={text}
              chosen={item.answer === id}
              correct={item.correctId === id}
              showAnswer
            />
          ) : (
            <OptionRow
              key={id}
              letter={optionLetter(at)}
              text={text}
              chosen={false}
              multi={false}
              testID={`cbt-practice-opt-${at}`}
              onPress={() => practice.answer(id)}
            />
          ),
        )}
      </View>
      {isDone && (
        <MathText
          text={item.correct ? 'You are correct' : `Not quite — the answer is ${item.correctText ?? ''}`}
          style={item.correct ? styles.right : styles.wrong}
        />
      )}
    </>
  );
}

/**
 * The field can be edited only in the `ready` status, so the text stays fixed while it is being
 * marked.
 */
function WrittenAnswer({ practice, item }: CardProps) {
  const styled = useStyled();
  const growing = useLineCap('views:CbtPanel:practiceLine', 6, 6);
  const { draft, status } = practice;
  // The trimmed text is what is sent and what enables the button; the field keeps the raw draft,
  // or a space typed between two words would vanish at once. A draft of spaces only can't be
  // submitted.
  const text = draft.trim();
  return (
    <>
      <Input
        multiline
        size="sm"
        value={draft}
        onChangeText={practice.setDraft}
        placeholder={item.format === 'essay' ? 'Write your answer…' : 'Your short answer…'}
        maxLength={LONGEST_ANSWER}
        editable={status === 'ready'}
        onContentSizeChange={growing.onContentSizeChange}
        testID="cbt-practice-answer"
        style={styled([styles.input, growing.style])}
      />
      <Button
        size="sm"
        accessibilityLabel="Submit answer"
        testID="cbt-practice-submit"
        disabled={!text || practice.isBusy}
        onPress={() => practice.answer(text)}
      >
        <Text>{status === 'grading' ? 'Marking…' : 'Submit answer'}</Text>
      </Button>
    </>
  );
}

function MarkedText({ item, width }: { item: CbtPracticeItem; width: number }) {
  const styled = useStyled();
  const { score, maxScore } = item;
  // The fallbacks differ on purpose of the result: with neither number given, 0 >= 1 is false and
  // the line keeps its plain colour. A score of 4 of 5 is plain too, and 5 of 5 gets the colour of
  // a right answer.
  const isFull = (score ?? 0) >= (maxScore ?? 1);
  return (
    <>
      <Explained title="Your answer" isTyped text={item.answer} width={width} />
      <Text style={styled([look.subHeading, isFull && { color: styled.prop(rightInk) }])}>
        {`Score ${score ?? 0} of ${maxScore ?? 0}`}
      </Text>
      {!!item.feedback && <MathText text={item.feedback} maxWidth={width} style={styles.text} />}
      <Explained title="Model answer" text={item.modelAnswer} width={width} />
    </>
  );
}

interface ExplainedProps {
  title: string;
  text?: string | null;
  isTyped?: boolean;
  width: number;
}

function Explained({ title, text, isTyped, width }: ExplainedProps) {
  const styled = useStyled();
  // Null, missing and empty text all end here, so a heading never stands without its text. Callers
  // can pass optional fields unchecked.
  if (!text) return null;
  return (
    <>
      <Text style={styled(look.subHeading)}>{title}</Text>
      <MathText isTyped={isTyped} text={text} maxWidth={width} style={styles.text} />
    </>
  );
}

/**
 * Used both by the card's style and by the width of its content, which would no longer agree if
 * only one were changed. Components above may use it because they run after the module has loaded.
 */
const CARD_PAD = 12;

const styles = StyleSheet.create({
  card: ({ theme, colors }) => ({
    gap: theme.spacing.md,
    padding: CARD_PAD,
    borderWidth: theme.borderWidth.thin,
    borderColor: colors.border,
    borderRadius: theme.borderRadius.md,
  }),
  stem: ({ theme, colors }) => ({ fontSize: theme.fontSize.body, lineHeight: 22, color: colors.text }),
  text: ({ theme, colors }) => ({ fontSize: theme.fontSize.sm, lineHeight: 18, color: colors.text }),
  // Takes the whole token store, because `rightInk` needs it to work out its colour.
  right: (tokens) => ({
    fontSize: tokens.theme.fontSize.sm,
    fontWeight: tokens.theme.fontWeight.semibold,
    color: rightInk(tokens),
  }),
  wrong: ({ theme, colors }) => ({
    fontSize: theme.fontSize.sm,
    fontWeight: theme.fontWeight.semibold,
    color: colors.destructive,
  }),
  input: { paddingVertical: 6 },
});
