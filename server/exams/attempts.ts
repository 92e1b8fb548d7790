/** The life of attempts: begun, saved, handed in, and closed by the server when their time is over. */
import { randomBytes } from 'node:crypto';
import {
  type CbtAnswer,
  type CbtExam,
  type CbtMove,
  type CbtMyStatus,
  type CbtSitting,
  type CbtSittingSetup,
  LONGEST_ANSWER,
} from '#/lib/cbt/records';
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
/**
 * What an invented attempt has left from the moment its candidate looks: ten minutes.
 */
const CLOCKS_SECONDS = 600;
/** Questions that the start reply holds, from the first unanswered one on. */
const SERVED_AT_START = 2;

/**
 * 128 random bits in 22 characters that can stand in an address as they are.
 */
export const newId = () => randomBytes(16).toString('base64url');

/**
 * Works for a text and for a list of options. A missing record, null, an empty text and an empty
 * list all count as unanswered.
 */
const isAnswered = (record: CbtAnswer | undefined) => !!record?.answer?.length;

export type Attempts = ReturnType<typeof createAttempts>;

/** `lived` counts the time of running attempts: the date tells it only at the start of the server. */
export function createAttempts({ data, keep, hold }: Store, lived: () => number) {
  // By attempt, the reading of `lived` at which its time is over. It is held in memory only and
  // worked out again from `endsAt` after a start.
  const ends = new Map<string, number>();
  // With `lived` at 5,000 and an end 60,000 ms from now, the entry is 65,000. Setting the
  // machine's clock afterwards moves no running attempt. A second call for the same attempt
  // replaces the entry, which `wake` needs.
  const run = ({ id, endsAt }: StoredAttempt) => ends.set(id, lived() + endsAt - Date.now());
  // Goes below zero once the time is over, which `allOf` and `submit` rely on. An attempt begun
  // since the start gets its entry at the first question for it.
  const msLeft = (attempt: StoredAttempt) => {
    if (!ends.has(attempt.id)) run(attempt);
    return ends.get(attempt.id)! - lived();
  };
  // Rounded to the nearest second, and 0 during the grace time, when answers are still taken.
  const secondsLeft = (attempt: StoredAttempt) =>
    attempt.closed ? 0 : Math.max(0, Math.round(msLeft(attempt) / 1000));

  /** The attempt as it is from now on. What comes about by looking `hold`s: nobody is refused a look, or the way back. */
  const change = (attempt: StoredAttempt, changes: Partial<StoredAttempt>, write = keep): StoredAttempt => {
    // The record is replaced, not altered: whoever goes on working must use the one returned, as
    // the one passed in is out of date.
    const changed = { ...attempt, ...changes };
    write({ attempts: { [attempt.id]: changed } });
    return changed;
  };

  const stored = Object.values(data.attempts);
  // An exam that comes back as the same object counts as unchanged and isn't written.
  const exams = Object.values(data.exams).map((exam) => openNextMorning(exam, stored, Date.now()));
  hold({
    exams: Object.fromEntries(exams.filter((exam) => exam !== data.exams[exam.id]).map((exam) => [exam.id, exam])),
  });
  // Invented attempts wait for their candidate, however long the server was off.
  for (const attempt of stored.filter(({ closed }) => !closed)) {
    // Only invented attempts have `isWaiting` at all. False means that the candidate had looked
    // before the server stopped, so the attempt is put back to waiting.
    if (attempt.isWaiting === undefined) run(attempt);
    else if (!attempt.isWaiting) change(attempt, { isWaiting: true }, hold);
  }

  /** All attempts as they stand now: those whose time is over are closed. */
  function allOf(exam: StoredExam): StoredAttempt[] {
    // No timer closes attempts; it happens here, whenever somebody looks. Code that reads
    // `data.attempts` directly may meet one whose time is long over.
    const attempts = Object.values(data.attempts).filter(({ examId }) => examId === exam.id);
    // The order by end is relied on: `view` takes the first and the last of a candidate's attempts
    // from it, and `result` the number of an attempt.
    return attempts
      .map((attempt) => {
        // With exactly 15 seconds overdue an attempt is still open; one millisecond more closes
        // it. A waiting one has no running clock and is passed over.
        const isOver = !attempt.closed && !attempt.isWaiting && msLeft(attempt) < -GRACE_MS;
        // Dated to the end of its time, not to now, since the look may come hours later.
        return isOver ? change(attempt, { closed: { at: attempt.endsAt, status: 'auto_submitted' } }, hold) : attempt;
      })
      .sort((a, b) => a.endsAt - b.endsAt);
  }

  const ownOf = (exam: StoredExam, userId: string) => allOf(exam).filter((attempt) => attempt.userId === userId);

  // Somebody else's attempt gets the same 404 as one that doesn't exist. What comes back has been
  // through `allOf`, so `save` and `submit` need only check `closed`.
  function find(exam: StoredExam, userId: string, attemptId: unknown): StoredAttempt {
    const attempt = ownOf(exam, userId).find(({ id }) => id === attemptId);
    if (!attempt) throw new Refusal(404, 'This attempt is gone.');
    return attempt;
  }

  function result(exam: StoredExam, attempt: StoredAttempt, origin: string) {
    const now = Date.now();
    // The number counts closed attempts of the same candidate from 1. The results to compare with
    // include the candidate's own other attempts.
    const closed = allOf(exam).filter((each) => each.closed);
    const standing = {
      attemptNumber:
        closed.filter(({ userId }) => userId === attempt.userId).findIndex(({ id }) => id === attempt.id) + 1,
      others: [
        ...exam.otherResults,
        ...closed.filter(({ id }) => id !== attempt.id).map((each) => percentageOf(exam, each, now)),
      ],
    };
    // Whoever has seen the result won't ask to resume.
    if (attempt.isOffered) change(attempt, { isOffered: false }, hold);
    return resultOf(exam, attempt, standing, origin, now);
  }

  /** The exam as this user sees it. */
  function view(exam: StoredExam, userId: string): CbtExam {
    // Everything not named here goes out to the candidate. A new field of `StoredExam` that is to
    // stay on the server must be added to this list.
    const { ownerId, code, questions: _, otherResults: __, opensNextMorning: ___, ...shown } = exam;
    const own = ownOf(exam, userId);
    // `isOffered` notes what the candidate was last told: true for an attempt that can be resumed.
    // Once a closed one has been shown as closed, `begin` needn't announce it.
    for (const attempt of own) {
      if (attempt.isOffered !== !attempt.closed) change(attempt, { isOffered: !attempt.closed }, hold);
    }
    const running = own.find(({ closed }) => !closed);
    const percentages = own.filter(({ closed }) => closed).map((attempt) => percentageOf(exam, attempt, Date.now()));
    // A running attempt counts as used: of three allowed, one closed and one running leave one.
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
    // The subjects of the first attempt then hold for later ones: `composePaper` works from this
    // view and so gets them too.
    const isLocked = exam.questionConfig?.subjectSelection?.lockAfterFirst && own.length > 0;
    return {
      ...shown,
      ...(isLocked && { mySubjects: own[0]!.subjects }),
      ...(ownerId === userId && { accessCode: code }),
      my,
    };
  }

  // Only builds the record; `start` stores it.
  function begin(exam: StoredExam, userId: string, setup: CbtSittingSetup): StoredAttempt {
    const own = ownOf(exam, userId);
    // The candidate still believes that this attempt is running, so a wish to resume must not use
    // up a new one. The refusal comes once, as the mark is cleared with it. This has to happen
    // before `view` is called below, which clears the mark as well.
    const ranOut = own.find(({ closed, isOffered }) => closed && isOffered);
    if (ranOut) {
      change(ranOut, { isOffered: false }, hold);
      throw new Refusal(409, 'Time is up. Your answers were submitted.');
    }
    if (own.length >= exam.numberOfAttempts) throw new Refusal(409, 'No attempts left.');
    if (exam.isPreset && exam.examDate && Date.now() < Date.parse(exam.examDate) - EARLY_MS) {
      throw new Refusal(409, 'This CBT is not open yet.');
    }
    const { subjects, paper } = composePaper(exam, view(exam, userId), setup);
    // `duration` is in minutes: 60 gives 3,600 seconds. The attempt keeps its own copy for the
    // reply of `start`.
    const durationSeconds = exam.duration * 60;
    return {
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
  }

  return {
    view,
    find,
    result,

    /** The clocks of invented attempts begin to run when their candidate looks. */
    wake(userId: string) {
      for (const attempt of Object.values(data.attempts)) {
        if (attempt.userId !== userId || !attempt.isWaiting) continue;
        const now = Date.now();
        const answers = Object.fromEntries(
          Object.entries(attempt.answers).map(([id, answer]) => [id, datedFrom(now, answer)]),
        );
        // `run` must get the changed attempt, with its new end. From here on it is closed like any
        // other when its time is over.
        run(change(attempt, { isWaiting: false, endsAt: now + CLOCKS_SECONDS * 1000, answers }, hold));
      }
    },

    /** Goes on with the attempt in progress, or begins a new one. */
    start(exam: StoredExam, userId: string, setup: CbtSittingSetup, origin: string): CbtSitting {
      const running = ownOf(exam, userId).find(({ closed }) => !closed);
      const begun = running ?? begin(exam, userId, setup);
      // `save` replaces `events` with what the device sends, so those of earlier sittings are
      // moved out of its way first.
      const earlierEvents = [...begun.earlierEvents, ...begun.events];
      // A new attempt has to be saved, or it doesn't begin; a resumed one goes on even if that
      // fails.
      const attempt = change(begun, { earlierEvents, events: [] }, running ? hold : keep);
      // With the first two of five answered this is 2, and the questions at 2 and 3 are sent in
      // full, the others as empty places marked `pending`. When all are answered, `findIndex`
      // gives -1 and the first two are sent.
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

    // Numbered before the slice, so a question keeps its place in the whole paper. Past the end
    // the list is empty.
    questions(exam: StoredExam, attempt: StoredAttempt, first: number, count: number, origin: string) {
      return paperOf(exam, attempt)
        .map((question, index) => served(question, index, origin))
        .slice(first, first + count);
    },

    /** What comes after the attempt was closed doesn't count. */
    save(attempt: StoredAttempt, body: Record<string, unknown>): StoredAttempt {
      if (attempt.closed) return attempt;
      const ids = new Set(attempt.paper.map(({ id }) => id));
      // A copy, because `take` writes into it: if saving fails, the stored attempt must be as it
      // was.
      const sheet: Sheet = { answers: { ...attempt.answers }, replaced: attempt.replaced };
      for (const answer of Array.isArray(body.answers) ? body.answers : []) {
        // Answers to questions that aren't on this paper are dropped, as are entries that are
        // null.
        if (ids.has(answer?.questionId)) take(sheet, readAnswer(answer));
      }
      // A list that was sent replaces the stored one; without a list the stored one stays.
      const events = Array.isArray(body.events) ? body.events.filter(isMove).slice(0, MOST_MOVES) : attempt.events;
      return change(attempt, { ...sheet, events });
    },

    submit(attempt: StoredAttempt): StoredAttempt {
      if (attempt.closed) return attempt;
      const left = msLeft(attempt);
      // Handing in during the grace time counts as closed by the clock.
      const status = left <= 0 ? 'auto_submitted' : 'submitted';
      // The end less what was left is the present by the attempt's own clock: 30 seconds before
      // the end, or 5 seconds after it when `left` is -5,000.
      return change(attempt, { closed: { at: attempt.endsAt - left, status } });
    },

    secondsLeft,
  };
}

/**
 * The fields are picked one by one, so whatever else a stored question holds stays on the server.
 */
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
  // A subject named twice counts once, so it can't fill two places.
  const given = Array.isArray(setup.subjects) ? [...new Set(setup.subjects)] : [];
  const picks = subjectPicks(seen, given);
  if (picks.chosen.length !== picks.toPick) {
    throw new Refusal(409, given.length ? `Pick ${picks.toPick} subjects.` : 'Pick your subjects first.');
  }
  // The second check is for null, whose type is "object" too.
  const choices = typeof setup.subjectChoices === 'object' && setup.subjectChoices ? setup.subjectChoices : {};
  const rows = setupRows(seen, picks, choices);
  const paper = rows.flatMap((row) => {
    const questions = exam.questions.filter(({ subject }) => subject === row.name);
    // Shuffled before the cut, so that 3 of 10 questions are drawn from all ten; unshuffled, they
    // are the first three. The order is stored with the attempt, and a resumed paper looks the
    // same.
    return (row.shuffleQuestions ? shuffled(questions) : questions).slice(0, row.count).map((question) => {
      const options = question.options.map((option) => option.id);
      return { id: question.id, options: row.shuffleOptions ? shuffled(options) : options };
    });
  });
  return { subjects: rows.map(({ name }) => name), paper };
}

interface Sheet {
  /**
   * `save` fills this for one request. `replaced` lists, for each question, the times of answers
   * that have since given way to another.
   */
  answers: StoredAttempt['answers'];
  replaced: StoredAttempt['replaced'];
}

/**
 * Each device sends its whole sheet, and knows nothing of what another one answered meanwhile: an answer that was here
 * before is an old one. Its time says which it is, not which is later, since clocks differ.
 */
function take(sheet: Sheet, sent: CbtAnswer) {
  const { questionId } = sent;
  const held = sheet.answers[questionId] ?? sent;
  const replaced = sheet.replaced?.[questionId] ?? [];
  // Say 10:05 is held and 10:00 was replaced. A sheet with 10:00 is old and changes no answer; one
  // with 10:03 is unknown and wins, though its time is earlier. An answer without a time only
  // fills a gap.
  const isNew = sent.answeredAt
    ? sent.answeredAt !== held.answeredAt && !replaced.includes(sent.answeredAt)
    : !isAnswered(held);
  // Noted before the answer is overwritten. Otherwise the next sheet of the device that gave it
  // would bring it back.
  if (isNew && held.answeredAt) {
    sheet.replaced = { ...sheet.replaced, [questionId]: [...replaced, held.answeredAt] };
  }
  const { answer, changes, answeredAt } = isNew ? sent : held;
  // Sheets come again and again with totals in them, so the larger number is kept: 40 and 25
  // seconds make 40, while a sum would grow with every save. The flag is always the one sent last.
  sheet.answers[questionId] = {
    ...sent,
    answer,
    changes,
    answeredAt,
    firstAnsweredAt: held.firstAnsweredAt ?? sent.firstAnsweredAt,
    timeSpent: Math.max(held.timeSpent, sent.timeSpent),
    visits: Math.max(held.visits, sent.visits),
  };
}

/** The answers of an invented attempt are dated back from the epoch, until its candidate looks. */
function datedFrom(now: number, answer: CbtAnswer): CbtAnswer {
  // Ten minutes before the epoch is -600,000, and becomes ten minutes before now. A missing time
  // gives NaN and stays null. Real dates are above zero, so waking an attempt again after a
  // restart doesn't move them.
  const dated = (time: string | null) => {
    const at = Date.parse(time ?? '');
    return at < 0 ? new Date(now + at).toISOString() : time;
  };
  return { ...answer, firstAnsweredAt: dated(answer.firstAnsweredAt), answeredAt: dated(answer.answeredAt) };
}

const MOST_MOVES = 5000;
const MOST_OPTIONS = 100;

/**
 * A pair of whole numbers, neither below zero.
 */
const isMove = (move: unknown): move is CbtMove =>
  Array.isArray(move) && move.length === 2 && move.every((part) => Number.isInteger(part) && part >= 0);

/**
 * Negative numbers, NaN and anything that isn't a number become 0; 12.6 becomes 13.
 */
const readCount = (value: unknown) => (typeof value === 'number' && value > 0 ? Math.round(value) : 0);
/**
 * The text is kept as sent, not rewritten, because `take` compares times letter by letter.
 */
const readTime = (value: unknown) => (typeof value === 'string' && !Number.isNaN(Date.parse(value)) ? value : null);

const readText = (value: unknown) => (typeof value === 'string' ? value.slice(0, LONGEST_ANSWER) : null);

/**
 * Built field by field, so nothing else from the request gets into the store. In a list, entries
 * that aren't text drop out, since `flatMap` dissolves the empty list put in their place.
 */
function readAnswer(given: Record<string, unknown> & { questionId: string }): CbtAnswer {
  const { answer } = given;
  return {
    questionId: given.questionId,
    answer: Array.isArray(answer)
      ? answer.slice(0, MOST_OPTIONS).flatMap((id) => readText(id) ?? [])
      : readText(answer),
    flagged: given.flagged === true,
    timeSpent: readCount(given.timeSpent),
    visits: readCount(given.visits),
    changes: readCount(given.changes),
    firstAnsweredAt: readTime(given.firstAnsweredAt),
    answeredAt: readTime(given.answeredAt),
  };
}
