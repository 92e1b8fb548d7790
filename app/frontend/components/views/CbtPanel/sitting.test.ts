/** Sittings against the app's server, in a time of their own. */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { toast } from '#/components/ui/toast/toast';
import { cbtSaveAnswers, cbtSubmit } from '#/lib/cbt/examinations';
import { API_BASE_URL } from '#/lib/startup/buildSettings';
import { attachVynStoreKv, getVynData, getVynValue } from '#/native-package';
import { cbtStore, refreshMyCbts } from '#/state/cbtStore';
import { leaveNothing, setOwner } from '#/state/session/ownedStore';
import { createServerApp } from '../../../../../server/app';
import { between, seededRandom } from '../../../../../server/exams/random';
import { createHub, type Hub } from '../../../../../server/hub/hub';
import { createSessions } from '../../../../../server/sessions';
import { memoryStore, type Store } from '../../../../../server/store';
import { CBT_TIMER_TEXT } from './countdown';
import { statusLine } from './examStatus';
import {
  CBT_ANSWERED,
  goTo,
  leaveSitting,
  loadAgain,
  openResult,
  setAnswer,
  startSitting,
  submitSitting,
  toggleFlag,
  toggleOption,
} from './sitting';
import { useSitting } from './sittingState';

/**
 * Vitest moves the `vi.mock` calls above the imports, so what their factories use must be hoisted
 * as well. Tests change this object later, and the mocks read it when they are called.
 */
const phone = vi.hoisted(() => ({ token: '', listeners: [] as ((state: string) => void)[] }));
// The rest of the module stays as it is. Listeners are collected so that `turnTo` can play the
// app's changes between foreground and background; `remove` does nothing, so they stay in the list
// from one test to the next.
vi.mock('react-native', async (original) => ({
  ...(await original<object>()),
  AppState: {
    currentState: 'active',
    addEventListener: (_: string, listener: (state: string) => void) => {
      phone.listeners.push(listener);
      return { remove() {} };
    },
  },
}));
vi.mock('#/lib/session/accessToken', () => ({
  getAccessToken: async () => phone.token,
  refreshTokenNow: async () => null,
  parseJson: JSON.parse,
}));

// Reads find nothing and writes are dropped, so no test starts with values that an earlier one
// stored this way.
attachVynStoreKv({ kvGet: async () => null, kvSet: async () => {} });

/** The way to the server. */
let net: {
  /**
   * Milliseconds for the whole round trip: one half passes before the server gets the request, the
   * other before its reply arrives.
   */
  latency: number;
  /**
   * Requests fail before the server sees them, and don't appear in `calls`.
   */
  isCut: boolean;
  /**
   * The server has done its work, but the caller gets a network error.
   */
  losesReplies: boolean;
  /** Replies get lost without a word. */
  isSilent: boolean;
  /**
   * Milliseconds added to the `Date` header of replies. The server itself runs on the same faked
   * clock as the app.
   */
  serverAhead: number;
  calls: string[];
};
let store: Store;
let server: Hub;
/**
 * Requests that the server is working on. `pass` doesn't move the clock on while there are some.
 */
let pending = 0;

const { getState } = useSitting;
const ids = () => getState().sitting!.questions.map(({ id }) => id);
const attempt = () => Object.values(store.data.attempts).at(-1)!;
const exam = (code: string) => cbtStore.get('list').find(({ id }) => id === `exam-${code}`)!;
const turnTo = (state: string) => {
  for (const listener of phone.listeners) listener(state);
};

/** Lets so many seconds go by, with everything that the server has to do in them. */
async function pass(seconds: number) {
  // Small steps let a timer that is set in one step fire in a later one, as in real time. The step
  // at 0 finishes work that is ready before the clock moves.
  for (let ms = 0; ms <= seconds * 1000; ms += 100) {
    if (ms > 0) vi.advanceTimersByTime(100);
    // `setImmediate` is not faked, so this gives the real event loop a turn, at least one per
    // step, until the server has answered.
    do await new Promise((resolve) => setImmediate(resolve));
    while (pending > 0);
  }
}

async function refreshList() {
  // Not awaited, because the reply needs the faked clock to move, and that happens in `pass`. The
  // tests start their other requests with `void` for the same reason.
  void refreshMyCbts();
  await pass(0.3);
}

/**
 * Runs on the faked `setTimeout`, so latency costs no real time.
 */
const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

beforeEach(async () => {
  // Faked before the store, the server and the session are made, so that they begin at this time
  // too. `performance` is on the list because the tests move the date and the steady clock apart.
  vi.useFakeTimers({
    now: Date.parse('2027-03-05T15:00:00Z'),
    toFake: ['Date', 'performance', 'setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'],
  });
  net = { latency: 0, isCut: false, losesReplies: false, isSilent: false, serverAhead: 0, calls: [] };
  store = memoryStore();
  server = createHub({ store });
  const app = createServerApp({ store, hub: server, filesFolder: '.' });
  phone.token = (await createSessions(store).open('u-bisi')).sessionToken;
  setOwner('u-bisi');
  vi.stubGlobal('fetch', async (address: string, init: RequestInit) => {
    // Read once, so a change of latency doesn't touch requests under way. The other switches count
    // as they stand when the request gets to them.
    const { latency } = net;
    await pause(latency / 2);
    if (net.isCut) throw new TypeError('Failed to fetch');
    net.calls.push(`${init.method} ${address.split('/').at(-1)}`);
    pending += 1;
    // Goes straight into the server app, without a socket. The signal is left out, so the server
    // finishes its work even if the caller gives up.
    const reply = await app.request(address.replace(API_BASE_URL, 'http://localhost:5208'), {
      ...init,
      signal: undefined,
    });
    pending -= 1;
    reply.headers.set('Date', new Date(Date.now() + net.serverAhead).toUTCString());
    await pause(latency / 2);
    if (net.losesReplies) throw new TypeError('Failed to fetch');
    // Never resolves. It ends by rejecting when the caller aborts, so a test sees the app's own
    // time limit at work.
    if (net.isSilent) await new Promise((_, reject) => init.signal!.addEventListener('abort', reject));
    return reply;
  });
  // `exam` looks its entries up in this list, so it has to be loaded before a test begins.
  await refreshList();
});

afterEach(async () => {
  // Cut first, so that nothing sent from here on reaches the server. What is still waiting then
  // gets 40 seconds to end while the timers are still faked.
  net.isCut = true;
  leaveSitting();
  await pass(40);
  leaveNothing();
  setOwner('');
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

async function start(seconds = 0.5) {
  void startSitting('exam-motion');
  // `seconds` must be longer than the round trip, or the phase is not "running" yet: a latency of
  // 4000 needs 5 seconds.
  await pass(seconds);
  expect(getState()).toMatchObject({ phase: 'running', error: '' });
}

/** On another device, while this one's connection is cut. */
function answerElsewhere(questionId: string, answer: string) {
  // The question must have a saved answer already, as the copy takes its other fields from it. The
  // tests therefore save one before they cut the connection.
  const { answers } = attempt();
  const given = { ...answers[questionId]!, answer, answeredAt: new Date().toISOString() };
  store.keep({ attempts: { [attempt().id]: { ...attempt(), answers: { ...answers, [questionId]: given } } } });
}

test('an answer is with the server two seconds later, whatever follows it', async () => {
  net.latency = 200;
  await start();
  const [first, second] = ids();
  const writing = 'A long answer, written without a pause.'.split('');
  let text = '';
  for (const letter of writing) {
    text += letter;
    setAnswer(first!, text);
    // The letters come closer together than two seconds, so a save that waited for a pause would
    // not go out while the writing lasts.
    await pass(0.3);
  }
  toggleFlag(second!);
  // At most 7 letters may be missing. At 0.3 seconds each that is 2.1 seconds: two of waiting, and
  // 0.1 for the way to the server.
  expect(String(attempt().answers[first!]!.answer).length).toBeGreaterThan(text.length - 8);
  await pass(1.7);
  // The last letter is now 0.3 + 1.7 = 2 seconds old, and the flag set in between has not put its
  // save off. The first letter is no change, hence one less than the length.
  expect(attempt().answers[first!]).toMatchObject({ answer: text, changes: text.length - 1 });
  expect(getState().dirty).toBe(false);
});

test('what is given while a slow save is under way is sent behind it', async () => {
  net.latency = 4000;
  await start(5);
  const [first, second] = ids();
  setAnswer(first!, 'a');
  await pass(2);
  setAnswer(second!, 'b');
  await pass(3);
  // "b" was given 3 seconds ago and a round trip takes 4, so no reply can have confirmed it. The
  // reply to the first save must not clear the mark.
  expect(getState()).toMatchObject({ dirty: true });
  await pass(5);
  expect(attempt().answers[second!]!.answer).toBe('b');
  expect(getState().dirty).toBe(false);
});

test('answers given while the connection is cut arrive when it returns, without a storm of requests', async () => {
  await start();
  const [first, second] = ids();
  setAnswer(second!, 'a');
  await pass(2);
  net.isCut = true;
  setAnswer(first!, 'a');
  setAnswer(second!, 'b');
  await pass(60);
  // Stamped a minute after this device's "b", so it has to win when the two meet on the server.
  answerElsewhere(second!, 'later');
  await pass(60);
  expect(getState().error).toBe('Autosave failed: Network error — check your connection.');
  net.isCut = false;
  net.calls = [];
  await pass(10);
  expect(attempt().answers).toMatchObject({ [first!]: { answer: 'a' }, [second!]: { answer: 'later' } });
  expect(getState()).toMatchObject({ dirty: false, error: '', answers: { [second!]: { answer: 'later' } } });
  // Two minutes of failed tries must not have piled up: what waits goes out in one or two
  // requests.
  expect(net.calls.length).toBeLessThan(3);
});

test('what was answered without a connection is there when the test is gone on with, however late', async () => {
  await start();
  const [first, second, third] = ids();
  setAnswer(first!, 'a');
  await pass(2);
  net.isCut = true;
  setAnswer(first!, 'older');
  setAnswer(second!, 'b');
  goTo(4);
  await pass(3);
  // The text of this question could not be fetched without a connection.
  expect(getState().sitting!.questions[4]!.pending).toBe(true);
  leaveSitting();
  await pass(60);
  answerElsewhere(first!, 'later');
  net.isCut = false;
  await start(1);
  expect(getState().answers).toMatchObject({ [first!]: { answer: 'later' }, [second!]: { answer: 'b' } });

  net.isCut = true;
  setAnswer(third!, 'c');
  goTo(4);
  await pass(3);
  net.isCut = false;
  await pass(20);
  // Nobody asked for the text again; it is fetched once the connection is back.
  expect(getState().sitting!.questions[4]!.pending).toBe(false);
});

test('lives that end anywhere: the server has every answer given up to two seconds before', async () => {
  // The forty lives share one attempt. Each can take about 85 seconds, together almost an hour,
  // and the usual 15 minutes would run out on the way.
  store.keep({ exams: { 'exam-motion': { ...store.data.exams['exam-motion']!, duration: 600 } } });
  for (let seed = 1; seed <= 40; seed++) {
    // The same seed gives the same life again, so a failure can be repeated from the number in its
    // message.
    const random = seededRandom(seed);
    net.isCut = false;
    net.latency = between(random, 20, 300);
    await start(2);
    const given = new Map<string, { answer: string; at: number }[]>();
    const end = Date.now() + between(random, 3, 40) * 1000;
    while (Date.now() < end) {
      const id = ids()[between(random, 0, 11)]!;
      const answer = `answer ${Math.floor(random() * 1e6)}`;
      setAnswer(id, answer);
      given.set(id, [...(given.get(id) ?? []), { answer, at: Date.now() }]);
      if (random() < 0.3) goTo(between(random, 0, 11));
      if (random() < 0.2) toggleFlag(id);
      await pass(between(random, 1, 30) / 10);
    }
    // Half of them see their window go first, as when another app is opened.
    if (seed % 2) {
      turnTo('background');
      await pass(net.latency / 1000 + 0.1);
    }
    net.isCut = true;
    // For odd seeds, about the moment when the app went to the background. What was given by then
    // must have been saved on the way out, so the two seconds of grace are left to the even seeds.
    const endedAt = Date.now() - (seed % 2 ? net.latency + 100 : 0);
    for (const [id, answers] of given) {
      // The last answer that has to be on the server. An answer given 1.5 seconds before an even
      // life ends may be lost, one given 2.5 seconds before may not.
      const safe = answers.findLastIndex(({ at }) => at <= endedAt - (seed % 2 ? 0 : 2000));
      if (safe < 0) continue;
      // A newer answer than the required one is fine. If the server has none of this life's
      // answers, this is -1 and the check fails.
      const kept = answers.findIndex(({ answer }) => answer === attempt().answers[id]?.answer);
      expect(kept, `life ${seed}`).toBeGreaterThanOrEqual(safe);
    }
    leaveSitting();
    await pass(40);
  }
});

test('the time goes on in the background, and the end of it hands the answers in', async () => {
  await start();
  const [first, second] = ids();
  expect(getVynData(CBT_TIMER_TEXT)).toBe('15:00');
  await pass(10);
  expect(getVynData(CBT_TIMER_TEXT)).toBe('14:50');
  // A phone that sleeps runs no timers, and its steady clock stands still. The server lives on.
  for (let second = 0; second < 600; second++) {
    // Moves the date alone: no timer fires and `performance.now()` stays where it is.
    vi.setSystemTime(Date.now() + 1000);
    server.state.lived();
  }
  turnTo('active');
  await pass(0.2);
  // 900 seconds less 10 awake and 600 asleep leave about 290.
  expect(getState().timeLeft).toBeLessThan(300);
  setAnswer(first!, 'b');
  net.isCut = true;
  await pass(295);
  expect(getState()).toMatchObject({
    phase: 'running',
    timeLeft: 0,
    error: 'Submit failed: Network error — check your connection.',
  });
  setAnswer(second!, 'a');
  toggleFlag(second!);
  // After the end neither answers nor flags are taken, even though the attempt could not be handed
  // in yet.
  expect(getState().answers[second!]).toBeUndefined();
  net.isCut = false;
  await pass(8);
  expect(getState()).toMatchObject({ phase: 'submitted', result: { status: 'auto_submitted', timeTaken: 900 } });
  // The 10 seconds before the sleep and some 290 after it count as time spent, the 600 asleep do
  // not. A precision of -1 allows a difference of less than 5.
  expect(attempt().answers[first!]!).toMatchObject({ answer: 'b', timeSpent: expect.closeTo(300, -1) });
});

test('whoever comes back too long after the end is told which answers did not count', async () => {
  const said = vi.spyOn(toast, 'warning').mockReturnValue('');
  await start();
  const [first, second] = ids();
  setAnswer(first!, 'a');
  await pass(2);
  net.isCut = true;
  setAnswer(second!, 'b');
  // Outlasts the 900 seconds of the test while the second answer is still waiting. The first was
  // saved in time, so just one is reported.
  await pass(930);
  net.isCut = false;
  await pass(10);
  expect(getState()).toMatchObject({ phase: 'submitted', result: { status: 'auto_submitted' } });
  expect(said.mock.calls).toEqual([['1 answer came after the time was over and did not count.']]);
});

test('a date that is set ahead hands nothing in, whether or not the server can be asked', async () => {
  await start();
  net.isCut = true;
  // 50 minutes ahead, far beyond the end of a test of 15. The steady clock doesn't jump, and the
  // time left has to follow that one.
  vi.setSystemTime(Date.now() + 3_000_000);
  await pass(5);
  expect(getState()).toMatchObject({ phase: 'running', timeLeft: expect.closeTo(895, -1) });
  net.isCut = false;
  await pass(8);
  expect(getState()).toMatchObject({ phase: 'running', timeLeft: expect.closeTo(887, -1), dirty: false });
});

test('a phone whose clock is an hour slow opens a test in time, and stamps its answers as the server would', async () => {
  const hour = 3_600_000;
  net.serverAhead = hour;
  await start();
  // Starts now by the server's clock, but in an hour by the phone's. It is "ready" only if the
  // difference learnt from the replies is added.
  const begun = { ...exam('sunday'), examDate: new Date(Date.now() + hour).toISOString() };
  expect(statusLine(begun).tone).toBe('ready');
  setAnswer(ids()[0]!, 'a');
  // A precision of -4 allows almost 5 seconds either way, as the `Date` header carries whole
  // seconds.
  expect(Date.parse(getState().answers[ids()[0]!]!.answeredAt!)).toBeCloseTo(Date.now() + hour, -4);
});

test('answers from another device are there when somebody comes back to this one, and its own ones stay', async () => {
  await start();
  const [first, second, third] = ids();
  setAnswer(first!, 'a');
  await pass(2);
  const elsewhere = { ...attempt().answers[first!]!, answer: 'b', answeredAt: '2027-03-05T14:00:00.000Z' };
  // Sent past the sitting, which therefore knows nothing of these answers until it asks the
  // server.
  void cbtSaveAnswers('exam-motion', attempt().id, [elsewhere, { ...elsewhere, questionId: second! }], 600, []);
  await pass(0.3);
  // Not saved yet when the app comes to the front, so the answers that are fetched then must not
  // wipe it out.
  setAnswer(third!, 'c');
  turnTo('active');
  await pass(2);
  expect(
    ids()
      .slice(0, 3)
      .map((id) => getState().answers[id]?.answer),
  ).toEqual(['b', 'b', 'c']);
  expect(getVynValue(CBT_ANSWERED)).toBe(3);
  expect(attempt().answers[third!]!.answer).toBe('c');
});

test('a question whose text got lost on its way comes when it is asked for again', async () => {
  await start();
  const isPending = () => getState().sitting!.questions[3]!.pending;
  net.isSilent = true;
  goTo(3);
  await pass(1);
  net.isSilent = false;
  // The first request is still waiting for its reply at this point. The new one must not be held
  // up by it.
  void loadAgain(3);
  await pass(1);
  expect(isPending()).toBe(false);
  // The one that was given up says nothing of it.
  await pass(20);
  expect(getState().error).toBe('');
});

test('a test whose start got no answer can be begun again', async () => {
  net.isSilent = true;
  void startSitting('exam-motion');
  await pass(21);
  expect(getState()).toMatchObject({ phase: 'error', error: expect.stringContaining('does not answer') });
  net.isSilent = false;
  await start();
});

test('a result whose reply got lost is fetched, and does not leave anybody in a finished exam', async () => {
  await start();
  net.losesReplies = true;
  void submitSitting();
  await pass(0);
  net.losesReplies = false;
  await pass(1);
  expect(getState()).toMatchObject({ phase: 'submitted', error: '' });
  // The list counts this attempt next to the earlier one, `attempt-motion-1`.
  expect(exam('motion').my).toMatchObject({ lastAttemptId: attempt().id, attemptsUsed: 2 });
});

test('whoever could not hand in is told so until it is done, also when the answers are saved', async () => {
  await start();
  net.isCut = true;
  void submitSitting();
  await pass(10);
  const error = 'Submit failed: Network error — check your connection.';
  expect(getState()).toMatchObject({ phase: 'running', error });
  net.isCut = false;
  await pass(10);
  // The autosave has worked again, but it must not clear the message about handing in, which is
  // still to be done.
  expect(getState()).toMatchObject({ phase: 'running', dirty: false, error });
});

test('whoever goes back while a start is under way stays there, and finds the attempt to resume', async () => {
  net.latency = 1000;
  void startSitting('exam-motion');
  await pass(0.2);
  // After 0.2 seconds the request is still on its way; it reaches the server at 0.5. The server
  // begins the attempt all the same, and the late reply must not bring the sitting back.
  leaveSitting();
  await pass(3);
  expect(getState().phase).toBe('idle');
  expect(exam('motion').my.inProgressAttemptId).toBe(attempt().id);
});

test('an attempt that was left goes on at its first open question, with what was just answered', async () => {
  net.latency = 400;
  await start();
  const [first, second] = ids();
  setAnswer(first!, 'b');
  toggleOption(second!, 'a');
  toggleOption(second!, 'c');
  toggleOption(second!, 'a');
  leaveSitting();
  // No time has passed since leaving, so the list was changed on the phone itself, without waiting
  // for the server.
  expect(exam('motion').my).toMatchObject({ inProgressAttemptId: attempt().id, inProgressTimeRemaining: 900 });
  void startSitting('exam-motion');
  await pass(2);
  // "a" was switched on and off again, which leaves "c". With two questions answered, the first
  // open one has index 2.
  expect(getState()).toMatchObject({ phase: 'running', index: 2, answers: { [second!]: { answer: ['c'] } } });
  expect(getVynValue(CBT_ANSWERED)).toBe(2);
});

test('the last result is shown as the server has it now', async () => {
  const seen = async () => {
    void openResult(exam('motion'));
    await pass(0.3);
    return getState().result?.attemptId;
  };
  expect(await seen()).toBe('attempt-motion-1');
  net.isCut = true;
  // Without a connection, the result fetched before is shown.
  expect(await seen()).toBe('attempt-motion-1');
  net.isCut = false;

  const { rank } = getState().result!;
  const first = store.data.attempts['attempt-motion-1']!;
  // Answers everything correctly: a question with several right options gets the whole key, the
  // others its first entry.
  const answers = Object.fromEntries(
    store.data.exams['exam-motion']!.questions.map(({ id, type, key }) => [
      id,
      { ...Object.values(first.answers)[0]!, questionId: id, answer: type === 'multiple_select' ? key : key[0]! },
    ]),
  );
  store.keep({ attempts: { better: { ...first, id: 'better', userId: 'u-musa', answers } } });
  await seen();
  // The better attempt of somebody else pushes this one down by one place, so a result shown from
  // memory alone would fail here.
  expect(getState().result!.rank).toBe(rank + 1);

  // Another phone has handed in a later attempt.
  const later = { ...store.data.attempts['attempt-motion-1']!, id: 'later', endsAt: Date.now() };
  store.keep({ attempts: { later: { ...later, closed: { at: Date.now(), status: 'submitted' } } } });
  net.isCut = false;
  // `openResult` is given the entry of the list, which has to learn of the later attempt first.
  await refreshList();
  expect(await seen()).toBe('later');
});

test('going on with a test that another device has handed in shows its result and begins no further attempt', async () => {
  await start();
  leaveSitting();
  // Plays the other device by calling the server directly, so the sitting here doesn't hear of it.
  void cbtSubmit('exam-motion', attempt().id, [], 5, 'submitted', []);
  await pass(0.3);
  void startSitting('exam-motion');
  await pass(0.5);
  expect(getState()).toMatchObject({ phase: 'submitted', result: { attemptNumber: 2 } });
  expect(exam('motion').my).toMatchObject({ attemptsUsed: 2, attemptsLeft: 1 });
});

test('whoever leaves a result whose essays were marked meanwhile finds the new marks in the list', async () => {
  void startSitting('exam-essay1');
  await pass(0.5);
  setAnswer(ids()[0]!, 'The chemical energy becomes heat when the gas burns.');
  void submitSitting();
  await pass(61);
  // The list still has the mark from the time of handing in. It is fetched again when the result
  // is left.
  expect(exam('essay1').my.lastPercentage).toBe(0);
  leaveSitting();
  await pass(0.5);
  expect(exam('essay1').my.lastPercentage).toBe(25);
});

test('the next person on this phone finds nothing of the last one', async () => {
  await start();
  // The sitting is still open when the owner changes. Neither leaving it afterwards nor a late
  // reply may write into the lists of the new person.
  leaveNothing();
  setOwner('u-musa');
  leaveSitting();
  await pass(2);
  expect([cbtStore.get('list'), cbtStore.get('results')]).toEqual([[], {}]);
});
