/*
 * Lets signed-in users join exams by code, sit them, and afterwards practise or chat about single
 * questions. Handlers for one exam first pass examOf, which settles access, and then find the
 * caller's attempt; saving, submitting and marking are left to the attempts object. Exams and
 * lists of joined exams live in the store, but practice questions are kept in a map in memory and
 * are gone after a restart.
 */
import { Hono } from 'hono';
import { stream } from 'hono/streaming';
import type { CbtPracticeFormat, CbtSittingSetup } from '#/lib/cbt/records';
import { createAttempts, newId } from '../exams/attempts';
import { markPractice, type PracticeQuestion, practiceQuestion } from '../exams/practice';
import { readMessages, tutorAnswer } from '../exams/tutor';
import type { Hub } from '../hub/hub';
import { needText, Refusal, readBody, reply } from '../replies';
import { requireAccount, type Sessions, type SignedIn } from '../sessions';
import type { Store } from '../store';

/**
 * Typed as unknown so that includes accepts whatever the body holds; satisfies still has the
 * compiler check the names against the real formats.
 */
const FORMATS: readonly unknown[] = ['mcq', 'short_answer', 'essay'] satisfies CbtPracticeFormat[];
const MOST_PRACTICE = 500;
/** Characters that the app's field takes. */
const LONGEST_PRACTICE = 2000;
/**
 * An answer of 100 characters goes out as 40, 40 and 20, with a pause after each piece.
 */
const TUTOR_CHUNK = 40;
const TUTOR_PAUSE_MS = 60;

/**
 * A function, so that each refusal is a new error with its own stack.
 */
const noAccess = () => new Refusal(403, "You don't have access to this.");

export function examinationRoutes(store: Store, sessions: Sessions, { wrongCodes, state: hubState }: Hub) {
  const { data, keep } = store;
  const routes = new Hono<SignedIn>();
  const attempts = createAttempts(store, hubState.lived);
  const practice = new Map<string, PracticeQuestion>();
  // These run before all routes here. The account has to be known before wake can be called for
  // it, and handlers then see the attempts as wake left them.
  routes.use(requireAccount(sessions), async (c, next) => {
    attempts.wake(c.var.account.id);
    await next();
  });

  const originOf = (address: string) => new URL(address).origin;
  const joinedBy = (userId: string) => data.joinedExams[userId] ?? [];

  /** The exam that the address names, for those who joined or own it. */
  const examOf = (userId: string, id: string) => {
    const exam = data.exams[id];
    if (!exam) throw new Refusal(404, 'This CBT is gone.');
    // An exam that exists but was not joined gives 403, unlike an unknown id, which gives 404.
    if (exam.ownerId !== userId && !joinedBy(userId).includes(id)) throw noAccess();
    return exam;
  };

  routes.post('/join', async (c) => {
    const userId = c.var.account.id;
    // Users with too many misses are stopped before their code is looked at. Just the wrong codes
    // are counted, further down.
    wrongCodes.check(userId);
    const code = needText(await readBody(c), 'code')
      .trim()
      .toUpperCase();
    // The input was trimmed and put in capitals, so ' ab12 ' finds 'AB12'. A stored code with
    // small letters would never match.
    const exam = Object.values(data.exams).find((each) => each.code === code);
    if (!exam) {
      wrongCodes.count(userId);
      throw new Refusal(404, 'No CBT has this code.');
    }
    const joined = joinedBy(userId);
    // Owners are not put on the joined list, or '/mine' would show their exam twice. Joining again
    // changes nothing.
    if (exam.ownerId !== userId && !joined.includes(exam.id)) {
      keep({ joinedExams: { [userId]: [exam.id, ...joined] } });
    }
    return reply(c, attempts.view(exam, userId));
  });

  routes.get('/mine', (c) => {
    const userId = c.var.account.id;
    // The empty list makes flatMap drop ids whose exam no longer exists.
    const joined = joinedBy(userId).flatMap((id) => data.exams[id] ?? []);
    const owned = Object.values(data.exams).filter((exam) => exam.ownerId === userId);
    return reply(c, { exams: [...joined, ...owned].map((exam) => attempts.view(exam, userId)) });
  });

  routes.post('/practice/:practice/answer', async (c) => {
    const question = practice.get(c.req.param('practice'));
    // A question that was pushed out of the map and one made for another user are refused alike.
    if (question?.userId !== c.var.account.id) throw new Refusal(404, 'This question is gone. Ask for another one.');
    // Text beyond the limit is cut off here, not refused. The question stays in the map, so it can
    // be answered again.
    return reply(c, markPractice(question, needText(await readBody(c), 'answer').slice(0, LONGEST_PRACTICE)));
  });

  routes.post('/:exam/start', async (c) => {
    const userId = c.var.account.id;
    const exam = examOf(userId, c.req.param('exam'));
    const setup: CbtSittingSetup = await readBody(c);
    return reply(c, attempts.start(exam, userId, setup, originOf(c.req.url)));
  });

  routes.post('/:exam/submit', async (c) => {
    const userId = c.var.account.id;
    const exam = examOf(userId, c.req.param('exam'));
    const body = await readBody(c);
    // Read from the inside out: find the attempt, save the answers sent along, then submit.
    // Submitting first would close it without those last answers.
    const attempt = attempts.submit(attempts.save(attempts.find(exam, userId, body.attemptId), body));
    return reply(c, attempts.result(exam, attempt, originOf(c.req.url)));
  });

  routes.get('/:exam/attempts/:attempt', (c) => {
    const userId = c.var.account.id;
    const exam = examOf(userId, c.req.param('exam'));
    const attempt = attempts.find(exam, userId, c.req.param('attempt'));
    // A closed attempt answers with its result; an open one gives back the saved answers, so that
    // a sitting can go on.
    if (attempt.closed) return reply(c, attempts.result(exam, attempt, originOf(c.req.url)));
    return reply(c, {
      id: attempt.id,
      examId: exam.id,
      status: 'in_progress',
      answers: Object.values(attempt.answers),
    });
  });

  routes.get('/:exam/attempts/:attempt/questions/:first', (c) => {
    const userId = c.var.account.id;
    const exam = examOf(userId, c.req.param('exam'));
    const attempt = attempts.find(exam, userId, c.req.param('attempt'));
    const first = Number(c.req.param('first'));
    const count = Number(c.req.query('count') ?? 2);
    // Text that is no number becomes NaN and fails here too; writing !(count >= 1) instead of
    // count < 1 is what catches it for the count. Large counts are allowed but yield at most two
    // questions.
    if (!Number.isInteger(first) || first < 0 || !(count >= 1)) throw new Refusal(400, 'There is no such question.');
    return reply(c, { questions: attempts.questions(exam, attempt, first, Math.min(count, 2), originOf(c.req.url)) });
  });

  routes.put('/:exam/attempts/:attempt/answers', async (c) => {
    const userId = c.var.account.id;
    const exam = examOf(userId, c.req.param('exam'));
    const body = await readBody(c);
    const attempt = attempts.save(attempts.find(exam, userId, c.req.param('attempt')), body);
    // The result is added if the attempt is closed once save returns; otherwise the spread of
    // false adds no field.
    return reply(c, {
      timeRemaining: attempts.secondsLeft(attempt),
      ...(attempt.closed && { result: attempts.result(exam, attempt, originOf(c.req.url)) }),
    });
  });

  /** A question of a marked attempt whose answers may be talked about. */
  const reviewed = (userId: string, examId: string, attemptId: string, questionId: string) => {
    const exam = examOf(userId, examId);
    const attempt = attempts.find(exam, userId, attemptId);
    // Both are needed: an open attempt would give answers away during the exam, and a closed one
    // does so only where the exam's settings show them.
    if (!attempt.closed || !exam.questionConfig?.showAnswer) throw noAccess();
    // The question must be on this attempt's own paper; being part of the exam is not enough.
    const isAsked = attempt.paper.some(({ id }) => id === questionId);
    const question = isAsked && exam.questions.find(({ id }) => id === questionId);
    if (!question) throw new Refusal(404, 'This question is gone.');
    return question;
  };

  routes.post('/:exam/attempts/:attempt/questions/:question/practice', async (c) => {
    const userId = c.var.account.id;
    const { exam, attempt, question: questionId } = c.req.param();
    const question = reviewed(userId, exam, attempt, questionId);
    const { format } = await readBody(c);
    if (!FORMATS.includes(format)) throw new Refusal(400, '"format" is not valid.');
    const made = practiceQuestion(newId(), userId, question, format as CbtPracticeFormat, [...practice.values()]);
    practice.set(made.item.id, made);
    // A Map keeps the order of insertion, so the first key is the oldest. The 501st question
    // pushes out the first, whose answer then gets a 404.
    if (practice.size > MOST_PRACTICE) practice.delete(practice.keys().next().value!);
    return reply(c, made.item);
  });

  routes.post('/:exam/attempts/:attempt/chat', async (c) => {
    const body = await readBody(c);
    const { exam, attempt } = c.req.param();
    const question = reviewed(c.var.account.id, exam, attempt, needText(body, 'questionId'));
    // Everything that can refuse comes before the stream, because the status can't change once the
    // answer is under way.
    const answer = tutorAnswer(question, readMessages(body.messages));
    c.header('Content-Type', 'text/plain; charset=utf-8');
    c.header('X-Content-Type-Options', 'nosniff');
    c.header('Cache-Control', 'no-store');
    return stream(c, async (page) => {
      // Checking aborted ends the loop early when the reader has gone, instead of writing on to
      // nobody.
      for (let at = 0; at < answer.length && !page.aborted; at += TUTOR_CHUNK) {
        await page.write(answer.slice(at, at + TUTOR_CHUNK));
        await page.sleep(TUTOR_PAUSE_MS);
      }
    });
  });

  return routes;
}
