/** Marks answers, and makes the result that a candidate may see. */
import { type CbtAnswerValue, type CbtCorrection, type CbtResult, NO_ANSWER } from '#/lib/cbt/records';
import { sameWords } from '#/lib/text/sameForm';
import type { StoredAttempt, StoredExam, StoredQuestion } from './records';
import { withoutTex } from './topics/topic';

/** Essays wait this long for their marks, as if somebody read them. */
const ESSAY_MARKING_MS = 60_000;
/**
 * In percent, for exams that set no passing score of their own.
 */
const PASS_MARK = 50;

/**
 * The form in which short answers are compared. It must be applied to the key and to the answer
 * alike, and it drops all white space, so '120 Wh' and '120Wh' are the same.
 */
const plain = (text: string) => sameWords(withoutTex(text)).replace(/\s+/g, '');

/**
 * `== null` covers a missing answer and a cleared one. A text of blanks is empty too, and so is a
 * list without items.
 */
const isEmpty = (answer: CbtAnswerValue | undefined) =>
  answer == null || (typeof answer === 'string' ? !answer.trim() : answer.length === 0);

/**
 * Brings the forms of an answer to one, so that the code after it deals with lists alone.
 */
const asList = (answer: CbtAnswerValue | undefined): string[] =>
  isEmpty(answer) ? [] : typeof answer === 'string' ? [answer] : answer!;

/** The share of the marks, from 0 to 1, that a text earns by what it mentions. */
function essayShare(text: string, keywords: readonly string[][]): number {
  // Keywords are looked for as parts of the text, so 'force' is also found in 'forces'. A group
  // holds words of equal worth and counts once, however many of them occur: with two of three
  // groups met the share is 2/3.
  const words = sameWords(text);
  if (keywords.length === 0) return words.trim().length > 20 ? 1 : 0;
  return keywords.filter((group) => group.some((word) => words.includes(word))).length / keywords.length;
}

/**
 * `earned` is below zero for a wrong answer where the exam takes marks off.
 */
interface Mark {
  verdict: 'correct' | 'wrong' | 'skipped' | 'needs_marking';
  /** None while nobody has marked it. */
  earned: number | null;
}

/**
 * Expects `penalty` as a positive number and takes it off for wrong answers to questions other
 * than essays.
 */
function mark(
  question: StoredQuestion,
  answer: CbtAnswerValue | undefined,
  penalty: number,
  essaysRead: boolean,
): Mark {
  // Comes first, so a question left empty costs nothing and an empty essay doesn't wait for
  // marking.
  if (isEmpty(answer)) return { verdict: 'skipped', earned: 0 };
  // Without the `Set`, a right option sent several times would match the length of a longer key.
  const given = [...new Set(asList(answer))];
  if (question.type === 'essay') {
    if (!essaysRead) return { verdict: 'needs_marking', earned: null };
    // Rounded to whole marks: two of three groups at 10 points give 6.67, so 7. An essay is right
    // from half of its points on, and 2 × 7 ≥ 10 holds.
    const earned = Math.round(essayShare(given[0]!, question.keywords ?? []) * question.points);
    return { verdict: 2 * earned >= question.points ? 'correct' : 'wrong', earned };
  }
  // Short answers match one of the accepted texts. For choices the order doesn't matter: the same
  // number of options, each found in the key, means the same set, so a partly right choice counts
  // as wrong.
  const isRight =
    question.type === 'short_answer'
      ? question.key.some((accepted) => plain(accepted) === plain(given[0]!))
      : given.length === question.key.length && given.every((id) => question.key.includes(id));
  return isRight ? { verdict: 'correct', earned: question.points } : { verdict: 'wrong', earned: -penalty };
}

const sum = (values: readonly number[]) => values.reduce((total, value) => total + value, 0);
/**
 * Rounds to one decimal, so 2 of 3 gives 66.7. With nothing to earn it gives 0 instead of dividing
 * by zero.
 */
const percent = (part: number, whole: number) => (whole > 0 ? Math.round((part / whole) * 1000) / 10 : 0);

/** The questions in the attempt's order, with its order of options. */
export function paperOf(exam: StoredExam, attempt: StoredAttempt): StoredQuestion[] {
  // The paper names questions by id; the map saves a search through the whole exam for each of
  // them.
  const byId = new Map(exam.questions.map((question) => [question.id, question]));
  return attempt.paper.flatMap(({ id, options }) => {
    const question = byId.get(id);
    // A question that is no longer in the exam drops out of the paper, and so out of the marks.
    if (!question) return [];
    // Spreads into a new object, so the order of options in the stored exam stays as it is. Each
    // option id on the paper must still exist in the question.
    return [{ ...question, options: options.map((option) => question.options.find((each) => each.id === option)!) }];
  });
}

/**
 * Needs a closed attempt, as the wait for the essays is counted from its closing. Nothing is
 * stored: marks are worked out anew for the given `now`, so the same attempt can have more of them
 * a minute later.
 */
function markAll(exam: StoredExam, attempt: StoredAttempt, now: number) {
  const negative = exam.questionConfig?.negativeMarking;
  const penalty = negative?.enabled ? negative.points : 0;
  const essaysRead = now >= attempt.closed!.at + ESSAY_MARKING_MS;
  return paperOf(exam, attempt).map((question) => {
    // A question nobody touched has no record, so it gets a blank one and is marked as skipped.
    const record = attempt.answers[question.id] ?? { questionId: question.id, ...NO_ANSWER };
    return { question, record, ...mark(question, record.answer, penalty, essaysRead) };
  });
}
type Marked = ReturnType<typeof markAll>;

/** Marks earned and available; what nobody has marked yet is in neither. */
function score(marked: Marked) {
  // An essay in waiting must not count as lost marks: 4 earned with three essays open is 4 of 4,
  // not 4 of 24.
  const counted = marked.filter(({ earned }) => earned !== null);
  const total = sum(counted.map(({ question }) => question.points));
  // The floor is put under the sum and not under each question, so penalties do eat into earned
  // marks but can't push the whole below zero.
  const earned = Math.max(0, sum(counted.map((each) => each.earned!)));
  return { earned, total, percentage: percent(earned, total) };
}

export const percentageOf = (exam: StoredExam, attempt: StoredAttempt, now: number) =>
  score(markAll(exam, attempt, now)).percentage;

export interface Standing {
  /** Which of the candidate's own attempts this is, from 1. */
  attemptNumber: number;
  /** What every other attempt at the exam reached, in percent. */
  others: number[];
}

/** A closed attempt, as far as its exam lets the candidate see. `origin` is the server's address. */
export function resultOf(
  exam: StoredExam,
  attempt: StoredAttempt,
  { attemptNumber, others }: Standing,
  origin: string,
  now = Date.now(),
): CbtResult {
  // Marked once; the totals, the counts, the subjects and the corrections below are drawn from
  // this one list and so agree with each other.
  const marked = markAll(exam, attempt, now);
  // The rank counts the others that are strictly higher, so equal results share a place: 80 beside
  // 100 and 60 is second.
  const { earned, total, percentage } = score(marked);
  const count = (verdict: Mark['verdict']) => marked.filter((each) => each.verdict === verdict).length;
  const passingScore = exam.passingScore ?? PASS_MARK;
  // An attempt may be closed some seconds after its time, to let late answers in. Those seconds
  // are not charged: 316 s of 300 end at 300.
  const endedAt = Math.min(attempt.closed!.at, attempt.endsAt);
  // Worked back from the end: an attempt ending at 15:05 with 300 s began at 15:00.
  const startedAt = attempt.endsAt - attempt.durationSeconds * 1000;
  // Kept between 0 and the time allowed, so the unused time can't become negative.
  const timeTaken = Math.min(attempt.durationSeconds, Math.max(0, Math.round((endedAt - startedAt) / 1000)));
  // An exam without settings shows neither answers nor explanations.
  const { showAnswer = false, showExplanation = false } = exam.questionConfig ?? {};
  /** Answers are stamped by phones, whose clocks may be set in the middle. */
  const within = (time: string | null) =>
    time && new Date(Math.min(Math.max(Date.parse(time), startedAt), endedAt)).toISOString();

  // Puts together what was asked, what was answered and, if the exam allows it, what was right.
  // With the answers hidden, a verdict is still given for skipped questions, since that tells
  // candidates nothing they don't know.
  const correction = ({ question, record, verdict, earned }: Marked[number], index: number): CbtCorrection => {
    const yours = asList(record.answer);
    const isChoice = question.options.length > 0;
    // Goes through the options and not the ids, so the texts come in the order in which the
    // candidate saw them.
    const texts = (ids: string[]) => question.options.filter(({ id }) => ids.includes(id)).map(({ text }) => text);
    // Takes the raw answer out of the record; the rest is passed on, and the answer itself goes
    // out as `yours` and `yoursText`.
    const { answer: _, ...counters } = record;
    return {
      ...counters,
      firstAnsweredAt: within(counters.firstAnsweredAt),
      answeredAt: within(counters.answeredAt),
      index,
      question: question.question,
      type: question.type,
      options: question.options,
      mediaUrl: question.media && origin + question.media,
      subject: question.subject,
      tag: question.tag,
      points: question.points,
      yours: isChoice ? yours : [],
      yoursText: isChoice ? texts(yours) : yours,
      ...(showAnswer
        ? {
            earned,
            verdict,
            correct: isChoice ? question.key : undefined,
            correctText: isChoice ? texts(question.key) : question.key.slice(0, 1),
            answerSource: question.answerSource,
          }
        : verdict === 'skipped' && { verdict }),
      ...(showExplanation && { explanation: question.explanation }),
    };
  };

  // In the order in which the subjects first appear on the paper.
  const subjects = [...new Set(marked.map(({ question }) => question.subject))];
  return {
    id: `result-${attempt.id}`,
    examId: exam.id,
    attemptId: attempt.id,
    examName: exam.name,
    percentage,
    score: earned,
    totalScore: total,
    passed: percentage >= passingScore,
    passingScore,
    rank: 1 + others.filter((other) => other > percentage).length,
    attemptsInExam: 1 + others.length,
    attemptNumber,
    status: attempt.closed!.status,
    timeTaken,
    timeAllowed: attempt.durationSeconds,
    timeUnused: attempt.durationSeconds - timeTaken,
    startTime: new Date(startedAt).toISOString(),
    showAnswer,
    correctAnswers: count('correct'),
    wrongAnswers: count('wrong'),
    unansweredQuestions: count('skipped'),
    needsMarking: count('needs_marking'),
    subjectWiseScore: subjects.map((name) => {
      // Has at least one question, because the names come from the same list, so the average time
      // below never divides by zero.
      const own = marked.filter(({ question }) => question.subject === name);
      const timeSpent = sum(own.map(({ record }) => record.timeSpent));
      return {
        subjectId: exam.subjects?.find((subject) => subject.name === name)?.id ?? name,
        subjectName: name,
        correctAnswers: own.filter(({ verdict }) => verdict === 'correct').length,
        totalQuestions: own.length,
        // Of what was right; what wrong answers cost shows in the marks.
        percentage: score(own.map((each) => ({ ...each, earned: each.earned && Math.max(0, each.earned) }))).percentage,
        timeSpent,
        avgTimePerQuestion: timeSpent / own.length,
      };
    }),
    corrections: marked.map(correction),
    events: [...attempt.earlierEvents, ...attempt.events],
  };
}
