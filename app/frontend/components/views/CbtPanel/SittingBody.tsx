/*
 * Draws a test while it is being sat, choosing by the store's phase between a loading notice, an
 * error with a way back, and the paper. The paper looks up the current question and its answer
 * record and hands them to sections for the question, the navigation and the submission. Presses
 * and typing call actions of the sitting module, and their effect comes back through the store, so
 * no component keeps a copy of an answer. The number of answered questions travels separately, as
 * the value `CBT_ANSWERED`. Handing in takes two presses, with a double-tap guard between them.
 */
import { __iconData as previousIcon } from 'lucide-react-native/icons/chevron-left';
import { __iconData as nextIcon } from 'lucide-react-native/icons/chevron-right';
import { __iconData as flagIcon } from 'lucide-react-native/icons/flag';
import { __iconData as paletteIcon } from 'lucide-react-native/icons/layout-grid';
import { useEffect } from 'react';
import { Image, View } from 'react-native';
import { Button, type ButtonProps } from '#/components/ui/Button';
import { guardDoubleTap } from '#/components/ui/DoubleTapGuard';
import { Icon, type IconData } from '#/components/ui/Icon';
import { Input } from '#/components/ui/Input';
import { MathText } from '#/components/ui/MathText/MathText';
import { Text } from '#/components/ui/Text';
import { EqualRow } from '#/components/views/SideBar/panelParts';
import { type CbtAnswer, type CbtQuestion, LONGEST_ANSWER } from '#/lib/cbt/records';
import { useVynValueState } from '#/native-package';
import { StyleSheet, useStyled } from '#/styling';
import { isChosen } from './answerSheet';
import { counted, optionLetter } from './cbtTexts';
import { useContentWidth } from './contentWidth';
import { OptionRow } from './OptionRow';
import { Palette } from './Palette';
import { look, Section, Tag } from './parts';
import {
  CBT_ANSWERED,
  isAnswerable,
  leaveSitting,
  loadAgain,
  nextQuestion,
  prevQuestion,
  setAnswer,
  setConfirmSubmit,
  submitSitting,
  toggleFlag,
  toggleOption,
  togglePalette,
} from './sitting';
import { useSitting } from './sittingState';

/** A test while it is being sat. All that it shows stands in the sitting's store. */
export function SittingBody() {
  const styled = useStyled();
  // One selector per field, so a change elsewhere in the store need not render the whole body
  // again.
  const phase = useSitting((state) => state.phase);
  const sitting = useSitting((state) => state.sitting);
  const error = useSitting((state) => state.error);
  if (phase === 'loading') {
    return (
      <Section>
        <Text style={styled(look.body)}>Preparing your CBT…</Text>
      </Section>
    );
  }
  // Must follow the loading check, since a sitting that is still missing would otherwise be shown
  // as a failure. An error text alone does not lead here: with a usable sitting and another phase
  // the paper stays, and `SaveState` shows the text.
  if (phase === 'error' || !sitting || sitting.questions.length === 0) {
    // The store's own text comes first. Without one, an empty sitting and a missing sitting get
    // different messages.
    const text = error || (sitting ? 'This CBT has no questions yet.' : 'Could not load the CBT');
    return (
      <Section>
        <Text testID="cbt-error" style={styled(look.warning)}>
          {text}
        </Text>
        <Button variant="outline" size="sm" onPress={leaveSitting}>
          <Text>Back</Text>
        </Button>
      </Section>
    );
  }
  return <Paper questions={sitting.questions} />;
}

function Paper({ questions }: { questions: readonly CbtQuestion[] }) {
  // Caps a stored index that lies past the end: 12 in a list of 10 questions becomes 9. The list
  // must not be empty, or the index would be -1; `SittingBody` returns before that can happen.
  const index = Math.min(
    useSitting((state) => state.index),
    questions.length - 1,
  );
  const question = questions[index]!;
  // Undefined as long as the store has no record for this question, which is why `record` is
  // optional further down.
  const record = useSitting((state) => state.answers)[question.id];
  return (
    <>
      <QuestionSection question={question} record={record} index={index} count={questions.length} />
      <NavigationSection question={question} record={record} index={index} questions={questions} />
      <SubmitSection count={questions.length} />
    </>
  );
}

interface QuestionProps {
  question: CbtQuestion;
  record?: CbtAnswer;
  index: number;
}

function QuestionSection({ question, record, index, count }: QuestionProps & { count: number }) {
  const styled = useStyled();
  const width = useContentWidth();
  const answered = useVynValueState(CBT_ANSWERED);
  const facts = [`${answered} answered`, counted(question.points, 'mark'), question.subject];
  // The bar's width is a rounded percentage: 3 of 8 answered gives 37.5 and so 38%. While a
  // question is pending, its text, image and answer control give way to a retry for this index;
  // the navigation lies in another section and stays usable.
  return (
    <Section>
      <View style={styled(styles.head)}>
        <Text style={styled(styles.number)}>{`Question ${index + 1} of ${count}`}</Text>
        <Text style={styled([look.meta, styles.facts])}>{facts.filter(Boolean).join(' · ')}</Text>
        {!!question.tag && <Tag text={question.tag} />}
      </View>
      <View style={styled(styles.track)}>
        <View style={styled([styles.progress, { width: `${Math.round((answered / count) * 100)}%` }])} />
      </View>
      {question.pending ? (
        <View style={styled(styles.waiting)}>
          <Text style={styled(look.body)}>Loading question…</Text>
          <Button variant="ghost" size="sm" testID="cbt-q-retry" onPress={() => loadAgain(index)}>
            <Text>Retry</Text>
          </Button>
        </View>
      ) : (
        <>
          <MathText
            testID="cbt-stem"
            text={question.question}
            maxWidth={width}
            selectable={false}
            style={styles.stem}
          />
          <QuestionImage uri={question.mediaUrl} />
          <AnswerControl question={question} record={record} />
        </>
      )}
    </Section>
  );
}

/**
 * A missing or empty address gives nothing at all, so no blank space of the image's fixed height
 * is left under the question.
 */
export function QuestionImage({ uri }: { uri?: string | null }) {
  if (!uri) return null;
  return <Image source={{ uri }} accessibilityLabel="Question image" resizeMode="contain" style={styles.image} />;
}

/**
 * Short answers and essays share one text field. Every other type falls through to the list of
 * options, where only `multiple_select` lets several be chosen.
 */
function AnswerControl({ question: { id, type, options }, record }: Omit<QuestionProps, 'index'>) {
  const styled = useStyled();
  // Locks the text field and the options alike, while what was answered stays visible.
  const isOpen = useSitting(isAnswerable);
  if (type === 'short_answer' || type === 'essay') {
    const isEssay = type === 'essay';
    // Each change of the text goes to the store and returns as `value`. A stored answer that is
    // not a string shows as an empty field.
    return (
      <Input
        // Each question's field begins with its own history of typing.
        key={id}
        value={typeof record?.answer === 'string' ? record.answer : ''}
        onChangeText={(text) => setAnswer(id, text)}
        placeholder={isEssay ? 'Write your answer' : 'Type your answer'}
        multiline={isEssay}
        numberOfLines={isEssay ? 5 : undefined}
        maxLength={LONGEST_ANSWER}
        editable={isOpen}
        autoCorrect={false}
        testID="cbt-free-answer"
        style={isEssay && styles.essay}
      />
    );
  }
  const multi = type === 'multiple_select';
  // The role tells assistive technology whether one option or several can be chosen.
  return (
    <View role={multi ? 'group' : 'radiogroup'}>
      {options.map((option, at) => {
        // In a single choice, pressing the option already chosen sends null and so clears the
        // answer. With several choices, adding or removing is left to `toggleOption`.
        const chosen = isChosen(record, option.id);
        return (
          <OptionRow
            key={option.id}
            letter={optionLetter(at)}
            text={option.text}
            chosen={chosen}
            multi={multi}
            disabled={!isOpen}
            testID={`cbt-opt-${at}`}
            onPress={() => (multi ? toggleOption(id, option.id) : setAnswer(id, chosen ? null : option.id))}
          />
        );
      })}
      {multi && <Text style={styled(look.meta)}>Select every correct option.</Text>}
    </View>
  );
}

function NavigationSection({
  question,
  record,
  index,
  questions,
}: QuestionProps & { questions: readonly CbtQuestion[] }) {
  const isPaletteOpen = useSitting((state) => state.paletteOpen);
  // No record counts as not flagged. The toggle needs only the question's id, so a question
  // without an answer can be flagged too.
  const isFlagged = record?.flagged ?? false;
  // The ends of the list disable the arrows. They go by the capped index, so "Next" is off on the
  // last question even if the stored index lies further on.
  return (
    <Section>
      <EqualRow>
        <NavigationButton
          icon={previousIcon}
          accessibilityLabel="Previous question"
          testID="cbt-prev"
          disabled={index === 0}
          onPress={prevQuestion}
        />
        <NavigationButton
          icon={flagIcon}
          variant={isFlagged ? 'default' : 'outline'}
          accessibilityLabel={isFlagged ? 'Unflag question' : 'Flag question for review'}
          testID="cbt-flag"
          onPress={() => toggleFlag(question.id)}
        />
        <NavigationButton
          icon={paletteIcon}
          variant={isPaletteOpen ? 'secondary' : 'outline'}
          accessibilityLabel="Question palette"
          testID="cbt-palette"
          onPress={togglePalette}
        />
        <NavigationButton
          icon={nextIcon}
          accessibilityLabel="Next question"
          testID="cbt-next"
          disabled={index >= questions.length - 1}
          onPress={nextQuestion}
        />
      </EqualRow>
      {isPaletteOpen && <Palette questions={questions} index={index} />}
      <SaveState />
    </Section>
  );
}

/**
 * `variant` has a default and can be replaced, which lets the flag and palette buttons show their
 * state. `size` and `style` come after the spread and stay fixed, so the buttons in the row share
 * its width equally.
 */
function NavigationButton({ icon, variant = 'outline', ...button }: ButtonProps & { icon: IconData }) {
  return (
    <Button {...button} variant={variant} size="sm" style={styles.equal}>
      <Icon as={icon} size={16} />
    </Button>
  );
}

function SaveState() {
  const styled = useStyled();
  // Saving goes before unsaved: if both are set, the text reads "Saving…". The selector returns
  // the finished words, so changes that leave them the same give the same value.
  const state = useSitting(({ saving, dirty }) => (saving ? 'Saving…' : dirty ? 'Unsaved changes' : 'Saved'));
  const error = useSitting((sitting) => sitting.error);
  return (
    <Text testID="cbt-save-state" style={styled(look.meta)}>
      {error ? `${state} · ${error}` : state}
    </Text>
  );
}

function SubmitSection({ count }: { count: number }) {
  const styled = useStyled();
  const phase = useSitting((state) => state.phase);
  // Whether the confirmation is open is kept in the store and not in this component, so it
  // outlasts a remount of the section.
  const isAsking = useSitting((state) => state.confirmSubmit);
  const answered = useVynValueState(CBT_ANSWERED);
  // Any phase other than `running` disables the button, and during `submitting` its text changes
  // as well.
  if (!isAsking) {
    return (
      <Section>
        <Button testID="cbt-submit" disabled={phase !== 'running'} onPress={() => setConfirmSubmit(true)}>
          <Text>{phase === 'submitting' ? 'Submitting…' : 'Submit'}</Text>
        </Button>
      </Section>
    );
  }
  // With 37 of 40 answered the question includes "3 unanswered"; with all answered that part is
  // left out.
  const open = count - answered;
  const missing = open > 0 ? ` — ${open} unanswered` : '';
  return (
    <Section>
      <Text style={styled(look.body)}>
        {`Submit ${answered} of ${count} answered${missing}? You cannot change answers afterwards.`}
      </Text>
      <EqualRow>
        <Button
          variant="outline"
          size="sm"
          testID="cbt-submit-cancel"
          style={styles.equal}
          onPress={() => setConfirmSubmit(false)}
        >
          <Text>Keep going</Text>
        </Button>
        <SubmitNow />
      </EqualRow>
    </Section>
  );
}

/** It appears where "Submit" was pressed: the second half of a double tap must not hand the test in. */
function SubmitNow() {
  // The guard is the effect itself, and the empty list makes it run on mount. This button is a
  // component of its own so that its mount falls together with its appearance; in `SubmitSection`,
  // an effect like this would run too early, while "Submit" is still shown.
  useEffect(guardDoubleTap, []);
  return (
    <Button
      variant="destructive"
      size="sm"
      testID="cbt-submit-confirm"
      style={styles.equal}
      onPress={() => submitSitting('submitted')}
    >
      <Text>Submit now</Text>
    </Button>
  );
}

const styles = StyleSheet.create({
  head: ({ theme }) => ({ flexDirection: 'row', alignItems: 'center', gap: theme.spacing.md }),
  number: ({ theme, colors }) => ({
    fontSize: theme.fontSize.sm,
    fontWeight: theme.fontWeight.semibold,
    color: colors.text,
  }),
  facts: { flex: 1, textAlign: 'right' },
  // Clipping keeps the fill inside the rounded ends of the track, even when it is very narrow.
  track: ({ colors }) => ({ height: 6, borderRadius: 3, overflow: 'hidden', backgroundColor: colors.hover }),
  progress: ({ colors }) => ({ height: 6, borderRadius: 3, backgroundColor: colors.text }),
  // The minimum height keeps the section from shrinking to a single line while the question loads.
  waiting: ({ theme }) => ({ minHeight: 120, alignItems: 'center', justifyContent: 'center', gap: theme.spacing.md }),
  stem: ({ theme, colors }) => ({ fontSize: theme.fontSize.body, lineHeight: 22, color: colors.text }),
  image: { width: '100%', height: 160 },
  essay: { minHeight: 110, textAlignVertical: 'top' },
  equal: { flex: 1 },
});
