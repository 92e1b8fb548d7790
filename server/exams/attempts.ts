/** The life of attempts: begun, saved, handed in, and closed by the server when their time is over. */
import { randomBytes } from 'node:crypto';
import type { CbtAnswer, CbtExam, CbtMove, CbtMyStatus, CbtSitting, CbtSittingSetup } from '#/lib/cbt/records';
import { setupRows, subjectPicks } from '#/lib/cbt/subjectRules';
import { Refusal } from '../replies';
import type { Store } from '../store';
import { paperOf, percentageOf, resultOf } from './marking';
import { shuffled } from './random';
import type { StoredAttempt, StoredExam, StoredQuestion } from './records';
import { openNextMorning } from './seeds';

/** Answers on their way when the time ends still count. */
const GRACE_MS = 15_000;
/** A scheduled exam may be begun this long before its time. */
const EARLY_MS = 60_000;
const CLOCKS_SECONDS = 600;
/** Questions that the start reply holds, from the first unanswered one on. */
const SERVED_AT_START = 2;

export const newId = () => randomBytes(16).toString('base64url');

const secondsLeft = (attempt: StoredAttempt, now = Date.now()) =>
  attempt.closed ? 0 : Math.max(0, Math.round((attempt.endsAt - now) / 1000));

const isAnswered = (record: CbtAnswer | undefined) => !!record?.answer?.length;

export type Attempts = ReturnType<typeof createAttempts>;

export function createAttempts({ data, changed }: Store) {
  const stored = Object.values(data.attempts);
  for (const exam of Object.values(data.exams)) openNextMorning(exam, stored, Date.now());
  // Invented attempts wait for their candidate, however long the server was off.
  for (const attempt of stored) if (attempt.isWaiting !== undefined && !attempt.closed) attempt.isWaiting = true;

  function close(attempt: StoredAttempt, status: 'submitted' | 'auto_submitted', at: number) {
    attempt.closed = { at, status };
    changed();
  }

  /** All attempts as they stand now: those whose time is over are closed. */
  function allOf(exam: StoredExam, now = Date.now()): StoredAttempt[] {
    const attempts = Object.values(data.attempts).filter(({ examId }) => examId === exam.id);
    for (const attempt of attempts) {
      const isOver = !attempt.closed && !attempt.isWaiting && now > attempt.endsAt + GRACE_MS;
      if (isOver) close(attempt, 'auto_submitted', attempt.endsAt);
    }
    return attempts.sort((a, b) => a.endsAt - b.endsAt);
  }

  const ownOf = (exam: StoredExam, userId: string) => allOf(exam).filter((attempt) => attempt.userId === userId);

  function find(exam: StoredExam, userId: string, attemptId: unknown): StoredAttempt {
    const attempt = ownOf(exam, userId).find(({ id }) => id === attemptId);
    if (!attempt) throw new Refusal(404, 'This attempt is gone.');
    return attempt;
  }

  function result(exam: StoredExam, attempt: StoredAttempt, origin: string) {
    const now = Date.now();
    const closed = allOf(exam).filter((each) => each.closed);
    const standing = {
      attemptNumber: closed.filter(({ userId }) => userId === attempt.userId).indexOf(attempt) + 1,
      others: [
        ...exam.otherResults,
        ...closed.filter((each) => each !== attempt).map((each) => percentageOf(exam, each, now)),
      ],
    };
    // Whoever has seen the result won't ask to resume.
    attempt.isOffered = false;
    return resultOf(exam, attempt, standing, origin, now);
  }

  /** The exam as this user sees it. */
  function view(exam: StoredExam, userId: string): CbtExam {
    const { ownerId, code, questions: _, otherResults: __, opensNextMorning: ___, ...shown } = exam;
    const own = ownOf(exam, userId);
    for (const attempt of own) attempt.isOffered = !attempt.closed;
    const running = own.find(({ closed }) => !closed);
    const percentages = own.filter(({ closed }) => closed).map((attempt) => percentageOf(exam, attempt, Date.now()));
    const my: CbtMyStatus = {
      attemptsUsed: own.length,
      attemptsLeft: Math.max(0, exam.numberOfAttempts - own.length),
      ...(percentages.length > 0 && {
        bestPercentage: Math.max(...percentages),
        lastPercentage: percentages.at(-1),
        lastAttemptId: own.findLast(({ closed }) => closed)!.id,
      }),
      ...(running && { inProgressAttemptId: running.id, inProgressTimeRemaining: secondsLeft(running) }),
    };
    const isLocked = exam.questionConfig?.subjectSelection?.lockAfterFirst && own.length > 0;
    return {
      ...shown,
      ...(isLocked && { mySubjects: own[0]!.subjects }),
      ...(ownerId === userId && { accessCode: code }),
      my,
    };
  }

  function begin(exam: StoredExam, userId: string, setup: CbtSittingSetup): StoredAttempt {
    const own = ownOf(exam, userId);
    const ranOut = own.find(({ closed, isOffered }) => closed && isOffered);
    if (ranOut) {
      ranOut.isOffered = false;
      changed();
      throw new Refusal(409, 'Time is up. Your answers were submitted.');
    }
    if (own.length >= exam.numberOfAttempts) throw new Refusal(409, 'No attempts left.');
    if (exam.isPreset && exam.examDate && Date.now() < Date.parse(exam.examDate) - EARLY_MS) {
      throw new Refusal(409, 'This CBT is not open yet.');
    }
    const { subjects, paper } = composePaper(exam, view(exam, userId), setup);
    const durationSeconds = exam.duration * 60;
    const attempt: StoredAttempt = {
      id: newId(),
      examId: exam.id,
      userId,
      subjects,
      paper,
      durationSeconds,
      endsAt: Date.now() + durationSeconds * 1000,
      answers: {},
      events: [],
      earlierEvents: [],
      closed: null,
      isOffered: true,
    };
    data.attempts[attempt.id] = attempt;
    return attempt;
  }

  return {
    view,
    find,
    result,

    /** The clocks of invented attempts begin to run when their candidate looks. */
    wake(userId: string) {
      for (const attempt of Object.values(data.attempts)) {
        if (attempt.userId !== userId || !attempt.isWaiting) continue;
        attempt.isWaiting = false;
        attempt.endsAt = Date.now() + CLOCKS_SECONDS * 1000;
        changed();
      }
    },

    /** Goes on with the attempt in progress, or begins a new one. */
    start(exam: StoredExam, userId: string, setup: CbtSittingSetup, origin: string): CbtSitting {
      const running = ownOf(exam, userId).find(({ closed }) => !closed);
      const attempt = running ?? begin(exam, userId, setup);
      attempt.earlierEvents.push(...attempt.events);
      attempt.events = [];
      changed();
      const firstOpen = Math.max(
        0,
        attempt.paper.findIndex(({ id }) => !isAnswered(attempt.answers[id])),
      );
      return {
        exam: view(exam, userId),
        attempt: {
          id: attempt.id,
          examId: exam.id,
          answers: Object.values(attempt.answers),
          timeRemaining: secondsLeft(attempt),
          durationSeconds: attempt.durationSeconds,
        },
        questions: paperOf(exam, attempt).map((question, index) =>
          index >= firstOpen && index < firstOpen + SERVED_AT_START
            ? served(question, index, origin)
            : { id: question.id, index, type: question.type, question: '', options: [], points: 0, pending: true },
        ),
      };
    },

    questions(exam: StoredExam, attempt: StoredAttempt, first: number, count: number, origin: string) {
      return paperOf(exam, attempt)
        .map((question, index) => served(question, index, origin))
        .slice(first, first + count);
    },

    /** What comes after the attempt was closed doesn't count. */
    save(attempt: StoredAttempt, body: Record<string, unknown>) {
      if (attempt.closed) return;
      const ids = new Set(attempt.paper.map(({ id }) => id));
      for (const answer of Array.isArray(body.answers) ? body.answers : []) {
        if (ids.has(answer?.questionId)) take(attempt, readAnswer(answer));
      }
      if (Array.isArray(body.events)) attempt.events = body.events.filter(isMove).slice(0, MOST_MOVES);
      changed();
    },

    submit(attempt: StoredAttempt) {
      if (attempt.closed) return;
      const now = Date.now();
      close(attempt, now >= attempt.endsAt ? 'auto_submitted' : 'submitted', now);
    },

    secondsLeft,
  };
}

const served = ({ media, ...question }: StoredQuestion, index: number, origin: string) => ({
  id: question.id,
  index,
  type: question.type,
  question: question.question,
  options: question.options,
  points: question.points,
  subject: question.subject,
  tag: question.tag,
  mediaUrl: media && origin + media,
  pending: false,
});

/** The questions of a new attempt, by the exam's rules and the candidate's choices. */
function composePaper(exam: StoredExam, seen: CbtExam, setup: CbtSittingSetup) {
  const given = Array.isArray(setup.subjects) ? [...new Set(setup.subjects)] : [];
  const picks = subjectPicks(seen, given);
  if (picks.chosen.length !== picks.toPick) {
    throw new Refusal(409, given.length ? `Pick ${picks.toPick} subjects.` : 'Pick your subjects first.');
  }
  const choices = typeof setup.subjectChoices === 'object' && setup.subjectChoices ? setup.subjectChoices : {};
  const rows = setupRows(seen, picks, choices);
  const paper = rows.flatMap((row) => {
    const questions = exam.questions.filter(({ subject }) => subject === row.name);
    return (row.shuffleQuestions ? shuffled(questions) : questions).slice(0, row.count).map((question) => {
      const options = question.options.map((option) => option.id);
      return { id: question.id, options: row.shuffleOptions ? shuffled(options) : options };
    });
  });
  return { subjects: rows.map(({ name }) => name), paper };
}

/**
 * Each device sends its whole sheet, and knows nothing of what another one answered meanwhile: an answer that was here
 * before is an old one. Its time says which it is, not which is later, since clocks differ.
 */
function take(attempt: StoredAttempt, sent: CbtAnswer) {
  const { questionId } = sent;
  const held = attempt.answers[questionId] ?? sent;
  const replaced = attempt.replaced?.[questionId] ?? [];
  const isNew = sent.answeredAt
    ? sent.answeredAt !== held.answeredAt && !replaced.includes(sent.answeredAt)
    : !isAnswered(held);
  if (isNew && held.answeredAt) {
    attempt.replaced = { ...attempt.replaced, [questionId]: [...replaced, held.answeredAt] };
  }
  const { answer, changes, answeredAt } = isNew ? sent : held;
  attempt.answers[questionId] = {
    ...sent,
    answer,
    changes,
    answeredAt,
    firstAnsweredAt: held.firstAnsweredAt ?? sent.firstAnsweredAt,
    timeSpent: Math.max(held.timeSpent, sent.timeSpent),
    visits: Math.max(held.visits, sent.visits),
  };
}

const MOST_MOVES = 5000;
const LONGEST_ANSWER = 20_000;

const isMove = (move: unknown): move is CbtMove =>
  Array.isArray(move) && move.length === 2 && move.every((part) => Number.isInteger(part) && part >= 0);

const readCount = (value: unknown) => (typeof value === 'number' && value > 0 ? Math.round(value) : 0);
const readTime = (value: unknown) => (typeof value === 'string' && !Number.isNaN(Date.parse(value)) ? value : null);

function readAnswer(given: Record<string, unknown> & { questionId: string }): CbtAnswer {
  const { answer } = given;
  return {
    questionId: given.questionId,
    answer: Array.isArray(answer)
      ? answer.filter((id) => typeof id === 'string')
      : typeof answer === 'string'
        ? answer.slice(0, LONGEST_ANSWER)
        : null,
    flagged: given.flagged === true,
    timeSpent: readCount(given.timeSpent),
    visits: readCount(given.visits),
    changes: readCount(given.changes),
    firstAnsweredAt: readTime(given.firstAnsweredAt),
    answeredAt: readTime(given.answeredAt),
  };
}
