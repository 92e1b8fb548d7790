/** What a candidate's moves do to the answers, as pure functions. */
import type { CbtAnswer, CbtAnswerValue, CbtMove, CbtSitting } from '#/lib/cbt/records';
import { NO_ANSWER } from '#/lib/cbt/records';

export interface AnswerSheet {
  sitting: CbtSitting | null;
  /** The current question, from 0. */
  index: number;
  /** By question id. */
  answers: Readonly<Record<string, CbtAnswer>>;
  timeLeft: number;
  /** From when on the current question's time on screen is still to be counted, in ms of the steady clock. */
  shownAt: number;
  /** The moves since this start or resume of the attempt. */
  events: readonly CbtMove[];
}

const blank = (questionId: string): CbtAnswer => ({ questionId, ...NO_ANSWER });

export const isAnswered = (answer: CbtAnswerValue | undefined) => answer != null && answer.length > 0;
export const hasAnswer = (record?: CbtAnswer) => isAnswered(record?.answer);
export const isChosen = (record: CbtAnswer | undefined, optionId: string) =>
  Array.isArray(record?.answer) ? record.answer.includes(optionId) : record?.answer === optionId;

/** The order of several options says nothing. */
const isSame = (one: CbtAnswerValue, other: CbtAnswerValue) =>
  Array.isArray(one) && Array.isArray(other)
    ? one.length === other.length && one.every((id) => other.includes(id))
    : one === other;

export const countAnswered = (answers: AnswerSheet['answers']) => Object.values(answers).filter(hasAnswer).length;

const change = (
  answers: AnswerSheet['answers'],
  questionId: string,
  fields: (record: CbtAnswer) => Partial<CbtAnswer>,
) => {
  const record = answers[questionId] ?? blank(questionId);
  return { ...answers, [questionId]: { ...record, ...fields(record) } };
};

/** Counts the current question's time on screen. Parts of a second wait for the next time. */
export function accountTime<S extends AnswerSheet>(sheet: S, now: number): S {
  const question = sheet.sitting?.questions[sheet.index];
  const seconds = sheet.shownAt ? Math.round((now - sheet.shownAt) / 1000) : 0;
  if (!question || seconds <= 0) return sheet;
  const answers = change(sheet.answers, question.id, ({ timeSpent }) => ({ timeSpent: timeSpent + seconds }));
  return { ...sheet, answers, shownAt: sheet.shownAt + seconds * 1000 };
}

/** Shows a question: the one before gets its time, this one a visit. */
export function visit<S extends AnswerSheet>(sheet: S, index: number, now: number): S {
  const question = sheet.sitting?.questions[index];
  if (!question) return sheet;
  const counted = accountTime(sheet, now);
  const second = Math.max(0, sheet.sitting!.attempt.durationSeconds - sheet.timeLeft);
  return {
    ...counted,
    index,
    shownAt: now,
    answers: change(counted.answers, question.id, ({ visits }) => ({ visits: visits + 1 })),
    events: [...sheet.events, [index, second]],
  };
}

/** The same answers when nothing changes. */
export function withAnswer(
  answers: AnswerSheet['answers'],
  questionId: string,
  answer: CbtAnswerValue,
  now: number,
): AnswerSheet['answers'] {
  const before = answers[questionId]?.answer ?? null;
  if (isSame(before, answer)) return answers;
  const answeredAt = new Date(now).toISOString();
  return change(answers, questionId, ({ changes, firstAnsweredAt }) => ({
    answer,
    changes: changes + (isAnswered(before) ? 1 : 0),
    firstAnsweredAt: firstAnsweredAt ?? answeredAt,
    answeredAt,
  }));
}

export const withFlag = (answers: AnswerSheet['answers'], questionId: string) =>
  change(answers, questionId, ({ flagged }) => ({ flagged: !flagged }));

/**
 * With the answers that the server holds from other devices. One that was given here since the server last `knew` this
 * device's answers is still on its way there, and gives way to a later one only: all times are the server's.
 */
export function withOthers(
  answers: AnswerSheet['answers'],
  knew: AnswerSheet['answers'],
  held: readonly CbtAnswer[],
): AnswerSheet['answers'] {
  const all = { ...answers };
  for (const record of held) {
    const own = answers[record.questionId];
    const { answer, changes, firstAnsweredAt, answeredAt } = record;
    const isOnItsWay = (own?.answeredAt ?? null) !== (knew[record.questionId]?.answeredAt ?? null);
    if (isOnItsWay && (own?.answeredAt ?? '') >= (answeredAt ?? '')) continue;
    all[record.questionId] = { ...(own ?? record), answer, changes, firstAnsweredAt, answeredAt };
  }
  return all;
}

/** The sheet of a sitting that begins or goes on, at its first open question. */
export function openSheet(sitting: CbtSitting, now: number): AnswerSheet {
  const answers = Object.fromEntries(
    sitting.attempt.answers.map((record) => [
      record.questionId,
      { ...blank(record.questionId), ...record, answer: record.answer ?? null },
    ]),
  );
  const firstOpen = sitting.questions.findIndex(({ id }) => !hasAnswer(answers[id]));
  const timeLeft = sitting.attempt.timeRemaining;
  return visit({ sitting, index: 0, answers, timeLeft, shownAt: 0, events: [] }, Math.max(0, firstOpen), now);
}
