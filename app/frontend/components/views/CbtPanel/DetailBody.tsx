/*
 * Shows one test from its facts down to its schedule, with a single button that starts or resumes
 * it. The status decides what the button says, and together with the sitting choice it decides
 * whether the button can be pressed. The setup section edits that same choice object, so a pick
 * made there reaches the button on the next render and goes out through `onStart`. The remaining
 * sections only read the test and leave out what it does not define.
 */
import { View } from 'react-native';
import { Button } from '#/components/ui/Button';
import { Combobox } from '#/components/ui/Combobox';
import { Text } from '#/components/ui/Text';
import { BulletRow, ChipRow } from '#/components/views/SideBar/panelParts';
import type { CbtExam, CbtSittingSetup } from '#/lib/cbt/records';
import { StyleSheet, useStyled } from '#/styling';
import { counted, formatDate, typeLabel } from './cbtTexts';
import { useExamClock } from './examList';
import { statusLine } from './examStatus';
import { look, Section, StatRow, Tag } from './parts';
import { SubjectSlot } from './SubjectSlot';
import { openResult } from './sitting';
import { type SittingChoice, useSittingChoice } from './useSittingChoice';

interface DetailBodyProps {
  exam: CbtExam;
  /**
   * `setup` is left undefined when an attempt is resumed, as its subjects and counts were settled
   * when it began.
   */
  onStart(examId: string, setup?: CbtSittingSetup): void;
}

/** One test: what it asks for, and the way into it. */
export function DetailBody({ exam, onStart }: DetailBodyProps) {
  const styled = useStyled();
  // The clock hook takes a list of tests, hence the array of one. The status is worked out anew on
  // each render, so the button can change as time passes.
  const status = statusLine(exam, useExamClock([exam]));
  // Called on every render, even if the test needs no setup, because a hook may not be skipped;
  // `isNeeded` then decides whether the section shows.
  const choice = useSittingChoice(exam);
  const { my, subjects, questionConfig, instructions } = exam;
  const isLive = status.tone === 'live';
  // Both must hold. A test that is open but still lacks a subject shows its start label on a
  // disabled button.
  const isReady = status.tone === 'ready' && choice.isComplete;
  // One label for each tone. A locked test shows the status text itself, so the button gives the
  // reason it cannot be pressed.
  const label = {
    live: 'Resume CBT',
    ready: my.attemptsUsed > 0 ? 'Start another attempt' : 'Start CBT',
    done: 'No attempts left',
    locked: status.text,
  }[status.tone];
  // Empty entries are filtered out before joining, so a missing category leaves no stray dot. A
  // category such as `mock_exam` is shown as "mock exam".
  const facts = [typeLabel(exam.type), exam.category?.replaceAll('_', ' '), exam.isPreset ? 'scheduled' : ''];
  return (
    <>
      <Section>
        <Text style={styled(styles.name)}>{exam.name}</Text>
        <Text style={styled(look.meta)}>{facts.filter(Boolean).join(' · ')}</Text>
        {!!exam.description && <Text style={styled(look.body)}>{exam.description}</Text>}
        <StatRow
          isFramed
          stats={[
            [String(exam.totalQuestions), 'Questions'],
            [String(exam.duration), 'Minutes'],
            [`${my.attemptsLeft}/${exam.numberOfAttempts}`, 'Attempts left'],
          ]}
        />
        <Button
          accessibilityLabel={label}
          testID="cbt-start"
          disabled={!isLive && !isReady}
          onPress={() => onStart(exam.id, isLive ? undefined : choice.setup)}
        >
          <Text>{label}</Text>
        </Button>
        {my.attemptsUsed > 0 && !!my.lastAttemptId && (
          <Button variant="outline" size="sm" testID="cbt-last-result" onPress={() => openResult(exam)}>
            <Text>{`View last result · ${Math.round(my.lastPercentage ?? 0)}%`}</Text>
          </Button>
        )}
      </Section>
      {choice.isNeeded && !isLive && <SetupSection exam={exam} choice={choice} />}
      {!!subjects?.length && !questionConfig?.subjectSelection && (
        <Section title="Subjects">
          <ChipRow>
            {subjects.map(({ id, name, questionCount }) => (
              <Tag key={id} text={questionCount ? `${name} · ${questionCount}` : name} />
            ))}
          </ChipRow>
        </Section>
      )}
      <RulesSection exam={exam} />
      {!!instructions && (
        <Section title="Instructions">
          <Text style={styled(look.body)}>{instructions}</Text>
        </Section>
      )}
      <ScheduleSection exam={exam} />
    </>
  );
}

/**
 * Covers two needs that can occur apart: picking subjects under a selection rule, and settings for
 * single subjects. Without a rule there is no rule text and no row can be removed.
 */
function SetupSection({ exam, choice }: { exam: CbtExam; choice: SittingChoice }) {
  const styled = useStyled();
  const { picks, rows } = choice;
  const rule = exam.questionConfig?.subjectSelection;
  // With two subjects to pick, Physics and Art fill the quota, and the search stays disabled until
  // one of them is removed.
  const isFull = picks.chosen.length >= picks.toPick;
  return (
    <Section title="Set up your sitting">
      {!!rule && <Text style={styled(look.body)}>{picksText(choice, Boolean(rule.lockAfterFirst))}</Text>}
      {picks.toPick > 0 && !picks.isFixed && (
        <Combobox
          testID="cbt-subject-combo"
          options={choice.options}
          onPick={choice.pick}
          query={choice.query}
          onQueryChange={choice.setQuery}
          disabled={isFull}
          placeholder={isFull ? `All ${picks.toPick} subjects picked` : 'Search subjects…'}
          emptyText="No subject matches"
        />
      )}
      <View>
        {rows.map((row, at) => (
          <SubjectSlot
            key={row.name}
            {...row}
            removable={!!rule && !row.isCompulsory && !picks.isFixed}
            last={at === rows.length - 1}
            onChange={choice.change}
            onRemove={choice.remove}
          />
        ))}
      </View>
    </Section>
  );
}

/**
 * Puts the selection rule into words. With English compulsory, two to pick and one chosen, it says
 * that English is compulsory, then asks for the picks with (1/2), and warns of the lock if there
 * is one.
 */
function picksText({ picks }: SittingChoice, locksAfterFirst: boolean): string {
  const { compulsory, toPick, chosen, isFixed } = picks;
  // A fixed combination leaves nothing to pick, so the other sentences would only mislead.
  if (isFixed) return 'Your subject combination was fixed by your first sitting.';
  // A sentence that does not apply becomes `false` and is filtered out; if none applies, the text
  // is empty.
  const sentences = [
    compulsory.length > 0 && `${compulsory.join(', ')} ${compulsory.length === 1 ? 'is' : 'are'} compulsory.`,
    toPick > 0 && `Pick ${counted(toPick, 'more subject')} (${chosen.length}/${toPick}).`,
    locksAfterFirst && 'Your combination is locked after your first sitting.',
  ];
  return sentences.filter(Boolean).join(' ');
}

function RulesSection({ exam }: { exam: CbtExam }) {
  const styled = useStyled();
  const { questionConfig: config, securitySettings: security, proctorSettings: proctor } = exam;
  // Explanations are mentioned only if answers are shown, so `showExplanation` by itself changes
  // nothing.
  const answers = !config?.showAnswer
    ? 'Answers not shown'
    : config.showExplanation
      ? 'Answers and explanations shown after'
      : 'Answers shown after';
  // The filter keeps strings only, which drops undefined, `false` and a time per question of 0.
  // Without a config only the pass mark is left. `??` gives 50 for a missing score but keeps a
  // real 0.
  const rules = [
    config && answers,
    config?.negativeMarking?.enabled && `Negative marking −${config.negativeMarking.points} per wrong answer`,
    config?.timePerQuestion && `${config.timePerQuestion} s per question`,
    `Pass mark ${exam.passingScore ?? 50}%`,
  ].filter((rule) => typeof rule === 'string');
  // The camera is mentioned only under enabled proctoring; a camera setting on its own adds no
  // flag.
  const flags = [
    security?.lockdownMode && 'Lockdown mode',
    security?.preventScreenshot && 'Screenshots blocked',
    security?.preventCopyPaste && 'Copy/paste disabled',
    security?.browserMode && 'Browser mode',
    security?.requireBatteryCharging && 'Charger required',
    proctor?.enabled && (proctor.streamCamera ? 'Proctored · camera on' : 'Proctored'),
  ].filter(Boolean);
  return (
    <Section title="Rules">
      {rules.map((rule) => (
        <BulletRow key={rule} text={rule} />
      ))}
      {flags.length > 0 && <Text style={styled(look.meta)}>{flags.join(' · ')}</Text>}
    </Section>
  );
}

/**
 * Date and start window are independent, so a test without a date can read "Available any time"
 * and still name a window.
 */
function ScheduleSection({ exam: { schedule, accessCode } }: { exam: CbtExam }) {
  const styled = useStyled();
  const date = schedule?.examDate;
  // The time is shown only beside a date; a time without one is ignored.
  const opening = date ? [formatDate(date), schedule.examTime].filter(Boolean).join(' · ') : 'Available any time';
  const window = schedule?.startWindow;
  return (
    <Section title="Schedule">
      <Text style={styled(look.body)}>
        {opening + (window ? ` · window ${formatDate(window.start)} → ${formatDate(window.end)}` : '')}
      </Text>
      {!!accessCode && (
        <Text style={styled(look.body)}>
          {'Access code '}
          <Text style={styled(styles.accessCode)}>{accessCode}</Text>
          {' — share it with your candidates.'}
        </Text>
      )}
    </Section>
  );
}

const styles = StyleSheet.create({
  name: ({ theme, colors }) => ({
    fontSize: theme.fontSize.display,
    fontWeight: theme.fontWeight.bold,
    color: colors.text,
  }),
  // The wide letter spacing keeps the characters of a code apart, as it has to be read out or
  // copied by hand.
  accessCode: ({ theme, colors }) => ({
    fontSize: theme.fontSize.sm,
    fontWeight: theme.fontWeight.bold,
    letterSpacing: 2,
    color: colors.text,
  }),
});
