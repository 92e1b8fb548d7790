/*
 * Keeps the stored choices for an exam and derives from them what a form can show and what a start
 * can send. The picked names go through subjectPicks, and its result goes with the stored choices
 * into setupRows. The handlers only write stored values; the rest is worked out again from them.
 */
import { useMemo } from 'react';
import type { ComboboxOption } from '#/components/ui/Combobox';
import type { CbtExam, CbtSittingSetup, CbtSubjectChoice } from '#/lib/cbt/records';
import { cbtNeedsSetup, type SetupRow, setupRows, subjectPicks } from '#/lib/cbt/subjectRules';
import { useVynJsonState, useVynStringState } from '#/native-package';

export type SittingChoice = ReturnType<typeof useSittingChoice>;

/** What the candidate chooses for the next sitting: subjects, numbers of questions, their order. */
export function useSittingChoice(exam: CbtExam) {
  const [picked, setPicked] = useVynJsonState<string[]>(`views:CbtPanel:pick:${exam.id}`, []);
  const [choices, setChoices] = useVynJsonState<Record<string, CbtSubjectChoice>>(`views:CbtPanel:subj:${exam.id}`, {});
  const [query, setQuery] = useVynStringState(`views:CbtPanel:comboQ:${exam.id}`, '');
  const picks = useMemo(() => subjectPicks(exam, picked), [exam, picked]);
  const rows = useMemo(() => setupRows(exam, picks, choices), [exam, picks, choices]);
  const isNeeded = cbtNeedsSetup(exam);

  return {
    isNeeded,
    isComplete: !isNeeded || picks.chosen.length === picks.toPick,
    picks,
    rows,
    query,
    setQuery,
    options: optionsOf(exam, picks.optional, picks.chosen),
    setup: isNeeded ? setupOf(rows, picks.toPick > 0 ? picks.chosen : undefined) : undefined,
    // Adds to picks.chosen, not to the raw stored names, so the list written back is the one the
    // limit counts. With toPick at 3, a third name is taken and a fourth changes nothing.
    pick(name: string) {
      if (!picks.isFixed && picks.chosen.length < picks.toPick) setPicked([...picks.chosen, name]);
    },
    remove(name: string) {
      if (!picks.isFixed) setPicked(picks.chosen.filter((each) => each !== name));
    },
    // Merges into what the subject already has: a new count alone keeps its shuffle settings.
    change: (name: string, choice: CbtSubjectChoice) =>
      setChoices((all) => ({ ...all, [name]: { ...all[name], ...choice } })),
  };
}

const optionsOf = (exam: CbtExam, optional: string[], chosen: string[]): ComboboxOption[] =>
  optional
    .filter((name) => !chosen.includes(name))
    .map((name) => {
      // A count that is missing or 0 gives no second line.
      const count = exam.subjects?.find((subject) => subject.name === name)?.questionCount;
      return { value: name, label: name, sub: count ? `${count} questions` : undefined };
    });

/** Only what the candidate may choose is sent. */
function setupOf(rows: readonly SetupRow[], subjects: string[] | undefined): CbtSittingSetup {
  const choices = rows.flatMap(({ name, rules, count, shuffleQuestions, shuffleOptions }) => {
    // Spreading false adds nothing, so a row that allows neither change ends as {} and is dropped
    // below. With canEditCount alone and a count of 20 it is { questionCount: 20 }.
    const choice: CbtSubjectChoice = {
      ...(rules.canEditCount && { questionCount: count }),
      ...(rules.canToggle && { shuffleQuestions, shuffleOptions }),
    };
    return Object.keys(choice).length > 0 ? [[name, choice] as const] : [];
  });
  return {
    ...(subjects && { subjects }),
    ...(choices.length > 0 && { subjectChoices: Object.fromEntries(choices) }),
  };
}
