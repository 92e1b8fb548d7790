/** The examinations that the app's server holds. Every call fails with the client's own errors. */
import { apiJson, pathPart } from '#/lib/api';
import type {
  CbtAnswer,
  CbtExam,
  CbtMove,
  CbtPracticeFormat,
  CbtPracticeItem,
  CbtQuestion,
  CbtResult,
  CbtSitting,
  CbtSittingSetup,
} from './records';

async function call<T>(
  method: string,
  parts: readonly string[],
  body?: object,
  { query = '', ...options }: { query?: string; isLongWork?: boolean; signal?: AbortSignal } = {},
): Promise<T> {
  const path = parts.map((part) => `/${pathPart(part)}`).join('');
  return apiJson<T>(`/examinations${path}${query}`, { ...options, method, body: body && JSON.stringify(body) });
}

export const cbtJoin = (code: string) => call<CbtExam>('POST', ['join'], { code });

export const cbtMine = () => call<{ exams: CbtExam[] }>('GET', ['mine']);

/** Begins an attempt, or goes on with the one in progress. */
export const cbtStart = (examId: string, setup: CbtSittingSetup = {}) =>
  call<CbtSitting>('POST', [examId, 'start'], setup);

export const cbtServedQuestions = (examId: string, attemptId: string, first: number, count = 2, signal?: AbortSignal) =>
  call<{ questions: CbtQuestion[] }>('GET', [examId, 'attempts', attemptId, 'questions', String(first)], undefined, {
    query: `?count=${count}`,
    signal,
  });

/** `result` comes when the server has closed the attempt. */
export const cbtSaveAnswers = (
  examId: string,
  attemptId: string,
  answers: readonly CbtAnswer[],
  timeRemaining: number,
  events: readonly CbtMove[],
) =>
  call<{ timeRemaining: number; result?: CbtResult | null }>('PUT', [examId, 'attempts', attemptId, 'answers'], {
    answers,
    timeRemaining,
    events,
  });

export const cbtSubmit = (
  examId: string,
  attemptId: string,
  answers: readonly CbtAnswer[],
  timeTaken: number,
  reason: string,
  events: readonly CbtMove[],
) => call<CbtResult>('POST', [examId, 'submit'], { attemptId, answers, timeTaken, reason, events });

/** A result, once it has a `percentage`; before that, what was answered so far, on whatever device. */
export const cbtAttempt = (examId: string, attemptId: string) =>
  call<CbtResult | { id: string; percentage?: undefined; answers?: CbtAnswer[] }>('GET', [
    examId,
    'attempts',
    attemptId,
  ]);

export const cbtPracticeStart = (examId: string, attemptId: string, questionId: string, format: CbtPracticeFormat) =>
  call<CbtPracticeItem>(
    'POST',
    [examId, 'attempts', attemptId, 'questions', questionId, 'practice'],
    { format },
    { isLongWork: true },
  );

export const cbtPracticeAnswer = (practiceId: string, answer: string) =>
  call<CbtPracticeItem>('POST', ['practice', practiceId, 'answer'], { answer }, { isLongWork: true });
