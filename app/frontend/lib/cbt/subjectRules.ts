/** What a candidate may choose before a sitting. App and server judge by the same rules. */
import type { CbtExam, CbtQuestionConfig, CbtSubject, CbtSubjectChoice } from './records';

export interface SubjectRules {
  /** Allowed numbers of questions, ascending. */
  options: number[] | null;
  /**
   * The smallest allowed number, or the low end of the range; null when neither is given.
   */
  min: number | null;
  max: number | null;
  /** The subject's fixed number of questions. */
  own: number | null;
  /**
   * True needs allowed numbers or a valid range as well as permission, so a stepper has limits
   * whenever it is shown as editable.
   */
  canEditCount: boolean;
  canToggle: boolean;
  shuffleQuestions: boolean;
  shuffleOptions: boolean;
}

/**
 * Drops duplicates and sorts a copy, which leaves the caller's list as it was.
 */
const ascending = (values: readonly number[]) => [...new Set(values)].sort((a, b) => a - b);

export interface StepperRules {
  min?: number | null;
  max?: number | null;
  /** When there are any, the only values, whatever the range. */
  allowed?: readonly number[] | null;
}

/**
 * Allowed values take precedence over the range. The strict comparison keeps the earlier, smaller
 * value on a tie: 7.5 between 5 and 10 gives 5. With NaN each comparison is false, so the smallest
 * value stays.
 */
export function clampStepperValue(value: number, { min, max, allowed }: StepperRules): number {
  if (allowed?.length) {
    const distance = (one: number) => Math.abs(one - value);
    return ascending(allowed).reduce((best, next) => (distance(next) < distance(best) ? next : best));
  }
  // NaN or an infinite value would pass through the limits below or end at the wrong one, so it is
  // replaced by the minimum first.
  const whole = Number.isFinite(value) ? Math.round(value) : (min ?? 0);
  // The maximum is applied last and therefore wins if the limits cross. A missing limit leaves
  // that side open.
  return Math.min(Math.max(whole, min ?? whole), max ?? Number.POSITIVE_INFINITY);
}

export function cbtSubjectRules(subject?: CbtSubject | null, config?: CbtQuestionConfig | null): SubjectRules {
  const rules = subject?.sitting ?? {};
  // Zero and negative numbers are dropped before it is decided whether there are options at all,
  // so a list of [0] counts as none.
  const options = ascending((rules.questionCountOptions ?? []).filter((count) => count > 0));
  const { minQuestions: low, maxQuestions: high } = rules;
  // Both ends are needed and must be in order: 20 to 10 gives no range, and the count can't be
  // edited unless there are options. A negative low end becomes 0.
  const range = low != null && high != null && high >= low ? { min: Math.max(0, low), max: high } : null;
  const isOpen = options.length > 0 || range !== null;
  // The first of the three names that has a value decides, and an explicit false counts as a
  // value, so it also overrides the exam's setting.
  const toggle = rules.shuffleToggle ?? rules.canToggleShuffle ?? rules.allowShuffleToggle;
  return {
    options: options.length > 0 ? options : null,
    min: options[0] ?? range?.min ?? null,
    max: options.at(-1) ?? range?.max ?? null,
    own: (rules.numberOfQuestions ?? 0) > 0 ? rules.numberOfQuestions! : null,
    canEditCount: isOpen && (rules.countEditable ?? rules.canEditCount ?? true),
    canToggle: toggle ?? config?.allowShuffleToggle ?? false,
    shuffleQuestions: rules.shuffleQuestions ?? config?.shuffleQuestions ?? false,
    shuffleOptions: rules.shuffleOptions ?? config?.shuffleOptions ?? false,
  };
}

/** Whether there is anything to choose before a sitting. */
export function cbtNeedsSetup({ questionConfig: config, subjects }: CbtExam): boolean {
  // Without a configuration the subjects' own rules aren't looked at.
  if (!config) return false;
  if ((config.subjectSelection?.choose ?? 0) > 0 || config.allowShuffleToggle) return true;
  return (subjects ?? []).some((subject) => {
    const rules = cbtSubjectRules(subject, config);
    return rules.canEditCount || rules.canToggle;
  });
}

/**
 * Names are the link between rules, picks and subjects, and may differ in case or outer spaces: '
 * english ' is 'English'.
 */
const sameName = (a: string, b: string) => a.trim().toLowerCase() === b.trim().toLowerCase();
const includesName = (names: readonly string[], name: string) => names.some((each) => sameName(each, name));

export interface SubjectPicks {
  compulsory: string[];
  optional: string[];
  /**
   * Never more than there are optional subjects: 5 asked for out of 4 gives 4.
   */
  toPick: number;
  /** The earlier combination that can't be changed any more. */
  isFixed: boolean;
  /**
   * In the exam's order when fixed, otherwise in the order of the picks. The number isn't cut to
   * `toPick`, so a caller has to compare the two.
   */
  chosen: string[];
}

/** Which subjects an exam asks for, and which of them the picks give. */
export function subjectPicks(exam: CbtExam, picks: readonly string[]): SubjectPicks {
  const rule = exam.questionConfig?.subjectSelection;
  const compulsory = (rule?.required ?? []).map((name) => name.trim()).filter(Boolean);
  // Keeps the exam's spelling, which picks must match exactly to be accepted; compulsory names and
  // earlier subjects are matched loosely.
  const optional = (exam.subjects ?? []).map(({ name }) => name).filter((name) => !includesName(compulsory, name));
  const mine = exam.mySubjects ?? [];
  // The lock needs an earlier combination: with none stored, the first choice is still free.
  const isFixed = Boolean(rule?.lockAfterFirst) && mine.length > 0;
  return {
    compulsory,
    optional,
    toPick: Math.min(rule?.choose ?? 0, optional.length),
    isFixed,
    chosen: isFixed
      ? optional.filter((name) => includesName(mine, name))
      : picks.filter((name) => optional.includes(name)),
  };
}

export interface SetupRow {
  name: string;
  rules: SubjectRules;
  count: number;
  shuffleQuestions: boolean;
  shuffleOptions: boolean;
  isCompulsory: boolean;
}

/** Even shares of a total. What a subject has too few questions for goes to the others. */
function shareOut(total: number, subjects: readonly (readonly [name: string, most: number])[]): Map<string, number> {
  // The remainder goes one by one to the first subjects: 50 among three is 17, 17 and 16.
  const share = (at: number) => Math.floor(total / subjects.length) + (at < total % subjects.length ? 1 : 0);
  // Ten questions among three subjects that have 2, 9 and 9 are first shared as 4, 3 and 3. The
  // first is short and gives its 2, and the other 8 are shared again as 4 and 4. Each round
  // removes at least one subject, so the recursion ends.
  const short = subjects.filter(([, most], at) => most < share(at));
  if (short.length === 0) return new Map(subjects.map(([name], at) => [name, share(at)]));
  const rest = short.reduce((left, [, most]) => left - most, total);
  const others = subjects.filter((subject) => !short.includes(subject));
  return new Map([...short, ...shareOut(rest, others)]);
}

/** The subjects of a sitting, with the number and order of questions that the candidate's choices give. */
export function setupRows(
  exam: CbtExam,
  { compulsory, chosen }: Pick<SubjectPicks, 'compulsory' | 'chosen'>,
  choices: Readonly<Record<string, CbtSubjectChoice>>,
): SetupRow[] {
  const config = exam.questionConfig;
  const subjects = exam.subjects ?? [];
  // With a selection rule, compulsory subjects come first and a name without a matching subject
  // still gets a row, with the exam's default rules. Without one, every subject of the exam is
  // shown.
  const names = config?.subjectSelection ? [...compulsory, ...chosen] : subjects.map(({ name }) => name);
  const shown = names.map((name) => {
    const subject = subjects.find((each) => sameName(each.name, name));
    return { name, subject, rules: cbtSubjectRules(subject, config) };
  });

  // The subjects without a number of their own share the questions evenly.
  const evens = shown.filter(({ rules }) => rules.own === null && !rules.canEditCount);
  // The configured number wins if it is above zero. The shares are taken from this whole total;
  // counts of subjects outside `evens` aren't subtracted.
  const total = (config?.numberOfQuestions ?? 0) > 0 ? config!.numberOfQuestions! : exam.totalQuestions;
  const shares = shareOut(
    total,
    evens.map(({ name, subject }) => [name, subject?.questionCount ?? total]),
  );

  return shown.map((row) => {
    const { name, subject, rules } = row;
    // Choices are keyed by subject name, and a plain lookup of a name such as 'constructor' would
    // find an inherited property.
    const choice = Object.hasOwn(choices, name) ? choices[name] : undefined;
    const limits = { min: rules.min, max: rules.max, allowed: rules.options };
    // An editable count starts from the choice, then the subject's own number, then the minimum,
    // and is clamped in each case, so a stale choice can't leave the limits. A row that isn't
    // editable and has no share must have an own number, which is what the assertions rely on; it
    // is capped by the questions available.
    const count = rules.canEditCount
      ? clampStepperValue(choice?.questionCount ?? rules.own ?? rules.min ?? 1, limits)
      : (shares.get(name) ?? Math.min(rules.own!, subject?.questionCount ?? rules.own!));
    // Stored shuffle choices are ignored where the candidate may not toggle.
    const toggled = rules.canToggle ? choice : undefined;
    return {
      name,
      rules,
      count,
      shuffleQuestions: toggled?.shuffleQuestions ?? rules.shuffleQuestions,
      shuffleOptions: toggled?.shuffleOptions ?? rules.shuffleOptions,
      isCompulsory: includesName(compulsory, name),
    };
  });
}
