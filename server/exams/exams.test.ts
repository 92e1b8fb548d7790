/*
 * Drives the server's exam routes with HTTP requests, from joining by code through starting,
 * saving and handing in to results, tutor chat and practice. `visit` opens a session for a user on
 * a store and wraps an app around it; a second `visit` on the same store puts another user, or a
 * restarted server, before the same data. Time is faked, so a test moves it with `later` and then
 * asks the server what has become of the attempt. Right answers are read straight from the store,
 * because a running sitting doesn't carry its keys.
 */
import { tmpdir } from 'node:os';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type CbtAnswer, type CbtExam, type CbtResult, type CbtSitting, LONGEST_ANSWER } from '#/lib/cbt/records';
import { createServerApp } from '../app';
import { createSessions } from '../sessions';
import { memoryStore } from '../store';

const SECOND = 1000;

// Only the date and `setInterval` are faked. Promises and the other timers stay real, so a request
// awaited in a test still gets its reply without the test having to move the time.
beforeEach(() => void vi.useFakeTimers({ now: Date.parse('2027-03-05T15:00:00Z'), toFake: ['Date', 'setInterval'] }));
afterEach(() => vi.useRealTimers());

/**
 * Moves the date forward and fires the intervals that fall due on the way, so the server's own
 * ticking sees the time pass too.
 */
const later = (seconds: number) => vi.advanceTimersByTime(seconds * SECOND);

/**
 * The session is written to the store before the app is built on it, and the app finds it there by
 * its token. Without a `store` the visitor gets a fresh one, so tests don't share attempts; pass
 * the store of another visitor to let two users meet in one exam.
 */
async function visit(userId: string, store = memoryStore()) {
  const { sessionToken } = await createSessions(store).open(userId);
  const app = createServerApp({ store, filesFolder: tmpdir() });
  // Gives the bare response, for replies that are plain text or whose status is what matters.
  // Without a body the request carries `undefined`, as a GET must not have one.
  const send = (method: string, path: string, body?: object) =>
    app.request(`http://localhost:5208/examinations${path}`, {
      method,
      headers: { Authorization: `Bearer ${sessionToken}` },
      body: body && JSON.stringify(body),
    });
  // Unwraps `data` from a JSON reply and turns a refusal into an error such as "404 No CBT has
  // this code.", so that a test can match the status, the message or both with `toThrow`.
  const call = async <T = unknown>(method: string, path: string, body?: object): Promise<T> => {
    const reply = await send(method, path, body);
    // Read before the status is checked, since the message of a refusal is in the body as well.
    const { message, data } = await reply.json();
    if (!reply.ok) throw new Error(`${reply.status} ${message}`);
    return data;
  };
  // Looks among the exams the user already has, so an exam not yet joined comes back as
  // `undefined` in spite of the `!`.
  const exam = async (code: string) =>
    (await call<{ exams: CbtExam[] }>('GET', '/mine')).exams.find(({ id }) => id === `exam-${code.toLowerCase()}`)!;
  // Exam ids are made from the code in small letters: 'WELCOME' starts `/exam-welcome/start`. The
  // same call opens a new attempt or resumes a running one.
  const start = (code: string, setup = {}) => call<CbtSitting>('POST', `/exam-${code.toLowerCase()}/start`, setup);
  return { store, send, call, exam, start };
}

/**
 * Has no `answeredAt`, so an answer made here reaches the server without a stamp unless the test
 * adds one.
 */
const given = (questionId: string, answer: CbtAnswer['answer']) => ({ questionId, answer, timeSpent: 5, visits: 1 });

/** The right answers to the first questions of a sitting. */
function solve({ store }: Awaited<ReturnType<typeof visit>>, sitting: CbtSitting, count = 99) {
  // The keys are taken from the stored exam, by way of the id, because the sitting holds its own
  // selection and order of questions.
  const { questions } = store.data.exams[sitting.attempt.examId]!;
  return sitting.questions.slice(0, count).map(({ id }) => {
    const { key, type } = questions.find((each) => each.id === id)!;
    // A question with several right options needs its whole key as a list; for the other types the
    // first accepted answer is enough.
    return given(id, type === 'multiple_select' ? key : key[0]!);
  });
}

test('an exam is joined by its code, whoever owns it sees the code, and nobody finds one by trying', async () => {
  const musa = await visit('u-musa');
  // The exam exists, but without joining it first a candidate can't start it.
  await expect(musa.start('WELCOME')).rejects.toThrow('403');
  const joined = await musa.call<CbtExam>('POST', '/join', { code: 'welcome' });
  // The code works in small letters too. What comes back describes the exam without its code and
  // its questions, which the next two checks make sure of.
  expect(joined).toMatchObject({ name: 'First steps', totalQuestions: 5, my: { attemptsLeft: 9, attemptsUsed: 0 } });
  expect(joined).not.toHaveProperty('accessCode');
  expect(joined).not.toHaveProperty('questions');
  await musa.call('POST', '/join', { code: 'MOTION' });
  // The exam joined last stands first.
  expect((await musa.call<{ exams: CbtExam[] }>('GET', '/mine')).exams.map(({ name }) => name)).toEqual([
    'Motion and forces',
    'First steps',
  ]);
  // Works on the store of the first user, so both see the same exam, but this one is shown its
  // code.
  const tola = await visit('u-tola', musa.store);
  expect((await tola.exam('WELCOME')).accessCode).toBe('WELCOME');

  // Ten different wrong codes, each refused as unknown. Together they use up the tries, so that
  // next even a code that exists is turned away with 429.
  for (let i = 0; i < 10; i++) {
    await expect(musa.call('POST', '/join', { code: `NONE${i}` })).rejects.toThrow('404 No CBT has this code.');
  }
  await expect(musa.call('POST', '/join', { code: 'ESSAY1' })).rejects.toThrow('429');
  // A little over a minute frees the user to join again, and the code that was just refused goes
  // through.
  later(61);
  await musa.call('POST', '/join', { code: 'ESSAY1' });
});

test('an attempt is resumed with its answers and its time, and handed in once', async () => {
  const musa = await visit('u-musa');
  await musa.call('POST', '/join', { code: 'WELCOME' });
  const first = await musa.start('WELCOME');
  // A sitting opens with the content of its first two questions; the others are marked as pending.
  expect(first.questions.map(({ pending }) => pending)).toEqual([false, false, true, true, true]);
  // A pending question keeps its place in the list but comes without text and options, so nobody
  // can read ahead from the reply.
  expect(first.questions[4]).toMatchObject({ question: '', options: [] });
  const path = `/exam-welcome/attempts/${first.attempt.id}`;
  // Sends answers and events together. The default events belong to the first save; the later
  // saves pass lists of their own.
  const save = (answers: object[], events = [[0, 0]]) => musa.call('PUT', `${path}/answers`, { answers, events });

  later(60);
  // The exam lasts 300 s and 60 have gone, which leaves 240.
  expect(await save(solve(musa, first, 2))).toEqual({ timeRemaining: 240 });
  // Starting again while an attempt runs gives back the same attempt: the same id, the saved
  // answers, and a clock that has not been set back.
  const resumed = await musa.start('WELCOME');
  expect(resumed.attempt).toMatchObject({ id: first.attempt.id, timeRemaining: 240 });
  expect(resumed.attempt.answers).toHaveLength(2);
  // The two questions with content are now the third and fourth, the first ones without an answer.
  // Those already answered are pending again.
  expect(resumed.questions.map(({ pending }) => pending)).toEqual([true, true, false, false, true]);
  await save([], [[2, 60]]);
  await save(
    [],
    [
      [2, 60],
      [3, 70],
    ],
  );

  // Stamps four hours ahead of the server, though the attempt is one minute old. The result must
  // pull them back to the moment of handing in, 15:01.
  const answers = solve(musa, first, 4).map((answer) => ({ ...answer, answeredAt: '2027-03-05T19:00:00.000Z' }));
  const body = { attemptId: first.attempt.id, answers, events: [[2, 60]] };
  const result = await musa.call<CbtResult>('POST', '/exam-welcome/submit', body);
  // Of a phone whose clock was wrong.
  expect(result.corrections![3]!.answeredAt).toBe('2027-03-05T15:01:00.000Z');
  // Four right out of five make 80 %. The store already has two other attempts at this exam, one
  // of them above 80 %, hence second of three.
  expect(result).toMatchObject({ percentage: 80, status: 'submitted', timeTaken: 60, rank: 2, attemptsInExam: 3 });
  // The event sent before the resume is kept, and [2, 60], which was sent three times after it,
  // stands once. A list sent later takes the place of the one before it instead of being added.
  expect(result.events).toEqual([
    [0, 0],
    [2, 60],
  ]);
  // A reply that got lost costs nothing, and changes nothing.
  const again = await musa.call<CbtResult>('POST', '/exam-welcome/submit', { ...body, answers: solve(musa, first) });
  // The second try carries all five right answers and still gets the first result with its 80 %. A
  // client may therefore repeat a submit whose reply it never saw.
  expect(again).toEqual(result);
  expect(await musa.call('GET', path)).toEqual(result);
  // Saving to a closed attempt is no error either: the reply brings the result, from which the
  // client learns that it is over.
  expect(await save(solve(musa, first))).toEqual({ timeRemaining: 0, result });
});

test('an answer gives way to a newer one only, from whichever device and by whatever clock', async () => {
  const musa = await visit('u-musa');
  await musa.call('POST', '/join', { code: 'WELCOME' });
  const { attempt, questions } = await musa.start('WELCOME');
  const [one, two] = questions.map(({ id }) => id) as [string, string];
  // Without an hour the stamp is `undefined`, which `JSON.stringify` leaves out, so the server
  // gets an answer with no time at all.
  const on = (questionId: string, answer: string | null, hour?: string) => ({
    ...given(questionId, answer),
    answeredAt: hour && `2027-03-05T${hour}:00:00.000Z`,
  });
  const path = `/exam-welcome/attempts/${attempt.id}`;
  // Saves, then reads the attempt back, so that what is compared is what the server kept. A
  // question that was never saved gives `undefined`, an answer that was cleared gives null.
  const held = async (...answers: object[]) => {
    await musa.call('PUT', `${path}/answers`, { answers });
    const { answers: all } = await musa.call<{ answers: CbtAnswer[] }>('GET', path);
    return [one, two].map((id) => all.find(({ questionId }) => questionId === id)?.answer);
  };
  // The first device stamps 'a' with 15:00, the hour the faked clock shows.
  expect(await held(on(one, 'a', '15'))).toEqual(['a', undefined]);
  // Another device, whose clock is three hours slow.
  expect(await held(on(one, null), on(two, 'b', '12'))).toEqual(['a', 'b']);
  // 'c' replaces 'a' although its stamp is three hours earlier. Comparing the stamps of two
  // devices by the hour alone would lose this answer.
  expect(await held(on(one, 'c', '12'), on(two, 'b', '12'))).toEqual(['c', 'b']);
  // The first one still has its old sheet.
  expect(await held(on(one, 'a', '15'), on(two, null))).toEqual(['c', 'b']);
  // An empty answer clears the old one when it comes with a new stamp. The empty ones above had
  // none and changed nothing.
  expect(await held(on(one, null, '16'))).toEqual([null, 'b']);
});

test('nobody reads, changes or hands in what somebody else answers', async () => {
  const musa = await visit('u-musa');
  await musa.call('POST', '/join', { code: 'MOTION' });
  const { attempt, questions } = await musa.start('MOTION');
  const path = `/exam-motion/attempts/${attempt.id}`;
  // Both users work on the same store as the owner of the attempt, so the refusals come from whose
  // attempt it is and not from missing data.
  for (const userId of ['u-bisi', 'u-tola']) {
    const other = await visit(userId, musa.store);
    // Answered with 404 rather than 403, so the reply doesn't tell that such an attempt exists.
    // Reading a single question, saving and submitting are refused in the same way.
    await expect(other.call('GET', path)).rejects.toThrow('404');
    await expect(other.call('GET', `${path}/questions/0`)).rejects.toThrow('404');
    await expect(other.call('PUT', `${path}/answers`, { answers: [given(questions[0]!.id, 'a')] })).rejects.toThrow(
      '404',
    );
    await expect(other.call('POST', '/exam-motion/submit', { attemptId: attempt.id })).rejects.toThrow('404');
  }
  // The refused calls must have left no trace: the attempt still runs and holds no answer.
  expect(await musa.call('GET', path)).toMatchObject({ status: 'in_progress', answers: [] });
});

test('the time left is counted by what the server lives through, whatever happens to the date', async () => {
  const musa = await visit('u-musa');
  await musa.call('POST', '/join', { code: 'WELCOME' });
  const { attempt } = await musa.start('WELCOME');
  const path = `/exam-welcome/attempts/${attempt.id}/answers`;
  // Each pair is a jump of the date in minutes and the seconds that should be left afterwards. One
  // minute really passes per turn, so 300 becomes 240 and then 180.
  for (const [minutes, left] of [
    [50, 240],
    [-50, 180],
  ] as const) {
    // Moves the date without firing the intervals, as when somebody sets the clock. Fifty minutes
    // are ten times the length of this exam, so an attempt timed by the date would be over after
    // the first jump.
    vi.setSystemTime(Date.now() + minutes * 60 * SECOND);
    later(60);
    const { timeRemaining } = await musa.call<{ timeRemaining: number }>('PUT', path, {});
    // The tick after a jump may count for two, or for none.
    expect(Math.abs(timeRemaining - left)).toBeLessThan(2);
  }
});

test('answers count until 15 s after the end of the time; then the server hands in what it has', async () => {
  const musa = await visit('u-musa');
  await musa.call('POST', '/join', { code: 'WELCOME' });
  const sitting = await musa.start('WELCOME');
  const path = `/exam-welcome/attempts/${sitting.attempt.id}/answers`;
  // 314 s are 14 past the end of the 300, within the 15 that are allowed for late answers.
  later(314);
  // No time is left, yet the three answers are taken: the reply has no result in it, so the
  // attempt is still open.
  expect(await musa.call('PUT', path, { answers: solve(musa, sitting, 3) })).toEqual({ timeRemaining: 0 });
  // Now 316 s have passed, one more than the 315 up to which answers count.
  later(2);
  // The list still offers to resume it: that must not open a new attempt.
  await expect(musa.start('WELCOME')).rejects.toThrow('409 Time is up. Your answers were submitted.');
  // All the right answers come too late here. The 60 % are the three out of five that were saved
  // in time, and the time taken stops at 300 s although the attempt closed later.
  const { result } = await musa.call<{ result: CbtResult }>('PUT', path, { answers: solve(musa, sitting) });
  expect(result).toMatchObject({ percentage: 60, status: 'auto_submitted', timeTaken: 300, timeUnused: 0 });
  // Once the candidate has been told that the time was up, the next start does open a new attempt.
  expect((await musa.start('WELCOME')).attempt.id).not.toBe(sitting.attempt.id);
});

test('nobody sends more than can be typed, not in a list either', async () => {
  const bisi = await visit('u-bisi');
  const { attempt, questions } = await bisi.start('MOTION');
  const path = `/exam-motion/attempts/${attempt.id}`;
  // Twice the limit, sent once as a text and once inside a list, since a check of texts alone
  // would let the list through.
  const long = 'a'.repeat(2 * LONGEST_ANSWER);
  const [one, two] = questions.map(({ id }) => id) as [string, string];
  await bisi.call('PUT', `${path}/answers`, { answers: [given(one, long), given(two, [long])] });
  const { answers } = await bisi.call<{ answers: CbtAnswer[] }>('GET', path);
  // `flat` brings both forms to a list with one text. Answers that are too long are cut to the
  // limit and not refused.
  expect(answers.map(({ answer }) => [answer].flat()[0]!.length)).toEqual([LONGEST_ANSWER, LONGEST_ANSWER]);
});

test('a choice of subjects is asked for, fitted to the rules, and then stays', async () => {
  const bisi = await visit('u-bisi');
  await expect(bisi.start('MIXED4')).rejects.toThrow('409 Pick your subjects first.');
  await expect(bisi.start('MIXED4', { subjects: ['Physics'] })).rejects.toThrow('409 Pick 3 subjects.');
  // English Language is not among the three chosen subjects, and Chemistry comes without a wish
  // for a number.
  const { questions } = await bisi.start('MIXED4', {
    subjects: ['Mathematics', 'Physics', 'Chemistry'],
    subjectChoices: { Mathematics: { questionCount: 12 }, Physics: { questionCount: 99 } },
  });
  const counts = new Map<string, number>();
  const { questions: bank } = bisi.store.data.exams['exam-mixed4']!;
  for (const { id } of questions) {
    // The subject is looked up in the stored exam by the id of each question that was dealt.
    const { subject } = bank.find((each) => each.id === id)!;
    counts.set(subject, (counts.get(subject) ?? 0) + 1);
  }
  // The wishes are fitted to the exam: 12 for Mathematics becomes 10 and 99 for Physics becomes
  // 15. Chemistry gets 10 without asking, and English Language comes with its 20 in any case.
  expect(Object.fromEntries(counts)).toEqual({
    'English Language': 20,
    Mathematics: 10,
    Physics: 15,
    Chemistry: 10,
  });
  expect((await bisi.exam('MIXED4')).mySubjects).toContain('Chemistry');
});

test('the seed exams are as their candidates expect them', async () => {
  const bisi = await visit('u-bisi');
  expect((await bisi.exam('MOTION')).my).toMatchObject({ attemptsLeft: 2, lastPercentage: 66.7 });
  expect((await bisi.exam('CLOCKS')).my).toMatchObject({ inProgressTimeRemaining: 600 });
  // Resumes the attempt that the seed data left running, which is why it has an answer already.
  // That answer must be dated within the last 600 s, or it would be older than the attempt may
  // look.
  const clocks = await bisi.start('CLOCKS');
  expect(new Date(clocks.attempt.answers[0]!.answeredAt!).getTime()).toBeGreaterThan(Date.now() - 600 * SECOND);
  const sunday = await bisi.exam('SUNDAY');
  // Months count from 0 here, so this is nine o'clock on 6 March in local time, the day after the
  // faked date. Until then a start is refused.
  expect(new Date(sunday.examDate!)).toEqual(new Date(2027, 2, 6, 9));
  await expect(bisi.start('SUNDAY')).rejects.toThrow('409 This CBT is not open yet.');

  // What the exam hides stays hidden.
  const sealed = await bisi.exam('SEALED');
  const result = await bisi.call<CbtResult>('GET', `/${sealed.id}/attempts/${sealed.my.lastAttemptId}`);
  // With the answers hidden, a verdict is given for skipped questions only, and `filter(Boolean)`
  // drops the corrections without one.
  expect(result.corrections!.map(({ verdict }) => verdict).filter(Boolean)).toEqual(['skipped']);
  // The quotes and the colon make the pattern hit names of fields, so a question whose text has
  // the word "correct" in it does no harm.
  expect(JSON.stringify(result.corrections)).not.toMatch(/"(correct|correctText|earned|explanation)":/);
  const { questionId } = result.corrections![0]!;
  const chat = `/${sealed.id}/attempts/${result.attemptId}/chat`;
  // The tutor would give away the solution, so for this exam it is closed even after the end.
  await expect(bisi.call('POST', chat, { questionId, messages: [] })).rejects.toThrow('403');
  await expect(bisi.start('SEALED')).rejects.toThrow('409 No attempts left.');

  // After a start of the server the waiting clock begins anew.
  later(3600);
  // A second app on the same store stands for the restarted server.
  const restarted = await visit('u-bisi', bisi.store);
  // An hour has gone by, yet the attempt has its 600 s again, and it still counts as one attempt
  // used.
  expect((await restarted.exam('CLOCKS')).my).toMatchObject({ inProgressTimeRemaining: 600, attemptsUsed: 1 });
});

test('essays are marked a minute after the others', async () => {
  const bisi = await visit('u-bisi');
  const sitting = await bisi.start('ESSAY1');
  const answers = solve(bisi, sitting);
  // Full-width digits, a stray space and mixed case: marking has to see the same answer as in the
  // key.
  answers[2]!.answer = ' １２０ｗh';
  // The same for an answer written in TeX.
  answers[4]!.answer = String.raw`$\mathrm{W}$`;
  const submit = { attemptId: sitting.attempt.id, answers };
  const result = await bisi.call<CbtResult>('POST', '/exam-essay1/submit', submit);
  // The three essays have no marks yet and are left out of the total as well, so two right short
  // answers make 4 of 4 and not 4 of 24.
  expect(result).toMatchObject({ needsMarking: 3, correctAnswers: 2, score: 4, totalScore: 4 });
  later(61);
  const path = `/exam-essay1/attempts/${sitting.attempt.id}`;
  // The essays were answered with their own keys, so they bring the 20 marks that lift the total
  // from 4 to 24.
  expect(await bisi.call('GET', path)).toMatchObject({ needsMarking: 0, correctAnswers: 5, totalScore: 24 });
});

test('tutor and practice help with a question whose answers are shown', async () => {
  const bisi = await visit('u-bisi');
  const { my } = await bisi.exam('MOTION');
  const path = `/exam-motion/attempts/${my.lastAttemptId}`;
  const { corrections } = await bisi.call<CbtResult>('GET', path);
  // The store keeps the path alone; the address in front is the one the request was sent to.
  expect(corrections![1]!.mediaUrl).toBe('http://localhost:5208/static/questions/ramp.png');
  const { questionId, explanation } = corrections![0]!;
  // An empty list of messages opens the talk. `send` is used because the tutor replies in plain
  // text, which `call` could not parse.
  const chat = await bisi.send('POST', `${path}/chat`, { questionId, messages: [] });
  expect(chat.headers.get('Content-Type')).toBe('text/plain; charset=utf-8');
  const content = await chat.text();
  expect(content.endsWith(explanation!)).toBe(true);
  const messages = [
    { role: 'assistant', content },
    { role: 'user', content: 'Why?' },
  ];
  // The client sends the whole talk so far with each question. On a follow-up the tutor says that
  // it has nothing beyond the solution.
  const more = await bisi.send('POST', `${path}/chat`, { questionId, messages });
  expect(await more.text()).toContain('only the solution above');

  const practise = `${path}/questions/${questionId}/practice`;
  // Two exercises in a row for one question must come at it from different angles.
  const one = await bisi.call<{ id: string; angle: string }>('POST', practise, { format: 'mcq' });
  const other = await bisi.call<{ id: string; angle: string }>('POST', practise, { format: 'mcq' });
  expect(one.angle).not.toBe(other.angle);
  // The right option isn't known before answering, so 'a' is a guess, and the check holds whether
  // it hits or misses.
  const marked = await bisi.call<{ correctId: string }>('POST', `/practice/${one.id}/answer`, { answer: 'a' });
  expect(marked).toMatchObject({ ...one, answer: 'a', correct: marked.correctId === 'a' });
});

test('a test of even shares has as many questions as it promises', async () => {
  const musa = await visit('u-musa');
  // The number promised on joining and the paper dealt at the start have to agree; shares rounded
  // one by one could add up to more or fewer.
  const { totalQuestions } = await musa.call<CbtExam>('POST', '/join', { code: 'SEALED' });
  expect((await musa.start('SEALED')).questions).toHaveLength(totalQuestions);
});

test('a wrong answer costs marks where it should, and a right option sent three times is one', async () => {
  const bisi = await visit('u-bisi');
  const sitting = await bisi.start('MIXED4', { subjects: ['Mathematics', 'Physics', 'Chemistry'] });
  const answers = solve(bisi, sitting, 4);
  // Turns the third and fourth answers into wrong ones: 'a' becomes 'b', and whatever else was
  // right becomes 'a'.
  const wrong = answers.slice(2).map((answer) => ({ ...answer, answer: answer.answer === 'a' ? 'b' : 'a' }));
  const submit = { attemptId: sitting.attempt.id, answers: [...answers.slice(0, 2), ...wrong] };
  // Before the end the tutor is silent, whatever the test shows later.
  const chat = `/exam-mixed4/attempts/${sitting.attempt.id}/chat`;
  const ask = { questionId: sitting.questions[0]!.id, messages: [] };
  await expect(bisi.call('POST', chat, ask)).rejects.toThrow('403');
  const result = await bisi.call<CbtResult>('POST', '/exam-mixed4/submit', submit);
  // The two wrong answers take marks away from what the two right ones earned.
  expect(result).toMatchObject({ score: 1.5, correctAnswers: 2, wrongAnswers: 2 });
  // Two right out of 20 give 10 %: the share of a subject leaves out what the wrong answers cost.
  expect(result.subjectWiseScore![0]).toMatchObject({ subjectName: 'English Language', percentage: 10 });
  // The same request that got 403 during the attempt is answered once it is handed in.
  expect((await bisi.send('POST', chat, ask)).status).toBe(200);

  const motion = await bisi.start('MOTION');
  // If the copies were counted, three times 'a' could pass for three right options. Taken as one,
  // it falls short of the key and is wrong.
  const vectors = { ...given('motion-3', ['a', 'a', 'a']) };
  const marked = await bisi.call<CbtResult>('POST', '/exam-motion/submit', {
    attemptId: motion.attempt.id,
    answers: [vectors],
  });
  expect(marked).toMatchObject({ correctAnswers: 0, wrongAnswers: 1 });
});

test('every question made from a topic has one right option and others that differ', () => {
  // Runs through the questions of all exams in a fresh store, without a server or a session.
  for (const { questions } of Object.values(memoryStore().data.exams)) {
    for (const { type, options, question, key } of questions) {
      if (type !== 'multiple_choice') continue;
      // Both facts are compared in one list, and the text of the question is given as the message,
      // so a failure names the question at fault.
      expect([key.length, options.some(({ id }) => id === key[0])], question).toEqual([1, true]);
      // Options with the same text would leave a candidate two equal choices of which one is
      // marked wrong.
      expect(new Set(options.map(({ text }) => text)).size, question).toBe(options.length);
      expect(options.length, question).toBeGreaterThanOrEqual(4);
    }
  }
});
