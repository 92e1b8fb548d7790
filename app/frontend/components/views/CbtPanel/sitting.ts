/**
 * The attempt that is being sat, or the result that is being looked at. The server keeps the attempt: leaving it ends
 * nothing, and its clock decides. Every answer is on its way there a moment after it was given.
 */
import { AppState } from 'react-native';
import { byServerClock } from '#/lib/api';
import { cbtAttempt, cbtSaveAnswers, cbtServedQuestions, cbtStart, cbtSubmit } from '#/lib/cbt/examinations';
import type { CbtAnswerValue, CbtExam, CbtResult, CbtSitting, CbtSittingSetup } from '#/lib/cbt/records';
import { setSecureScreen } from '#/lib/systemActions';
import { withTimeLimit } from '#/lib/time/timeLimit';
import { create, setVynData, setVynValue } from '#/native-package';
import { cbtStore, keepResult, patchCbt, refreshMyCbts } from '#/state/cbtStore';
import { rememberOwner } from '#/state/session/ownedStore';
import { CBT_QUIZ_ACTIVE } from '#/state/sidebarDock';
import {
  type AnswerSheet,
  accountTime,
  countAnswered,
  openSheet,
  visit,
  withAnswer,
  withFlag,
  withOthers,
} from './answerSheet';
import { describeApiError, formatClock } from './cbtTexts';

export interface SittingState extends AnswerSheet {
  phase: 'idle' | 'loading' | 'running' | 'submitting' | 'submitted' | 'error';
  examId: string;
  result: CbtResult | null;
  /** The last failure, in words for the user. */
  error: string;
  /** There is something that the server doesn't have yet. */
  dirty: boolean;
  saving: boolean;
  lastSavedAt: number;
  paletteOpen: boolean;
  confirmSubmit: boolean;
}

const IDLE: SittingState = {
  phase: 'idle',
  examId: '',
  sitting: null,
  index: 0,
  answers: {},
  timeLeft: 0,
  result: null,
  error: '',
  dirty: false,
  saving: false,
  lastSavedAt: 0,
  paletteOpen: false,
  confirmSubmit: false,
  shownAt: 0,
  events: [],
};

export const useSitting = create<SittingState>(() => IDLE);
const { getState, setState } = useSitting;

/** The countdown's text, its seconds, and the number of answered questions. */
export const CBT_TIMER_TEXT = 'cbt:timerText';
export const CBT_TIME_LEFT = 'cbt:timeLeft';
export const CBT_ANSWERED = 'cbt:answered';

const ANSWER_PAUSE_MS = 1500;
const FLAG_PAUSE_MS = 3000;
const LONGEST_UNSAVED_MS = 15_000;
/** Server and device may differ by this much before the countdown jumps. */
const CLOCK_TOLERANCE = 3;
const ANSWER_LIMIT_MS = 15_000;
const FIRST_RETRY_MS = 1000;
const LAST_RETRY_MS = 8000;

const SAVE_FAILED = 'Autosave failed: ';
const LOAD_FAILED = 'Could not load the question: ';

/** Nobody can set this clock, but it may stand still while the phone sleeps. */
const steadyNow = () => performance.now();

let ticker: ReturnType<typeof setInterval> | undefined;
/** By the steady clock, as all times here that are not sent. */
let endsAt = 0;
/** What the date is ahead of the steady clock. */
let dateAhead = 0;
/** The answers as the server last confirmed them. */
let confirmed: AnswerSheet['answers'] = {};
/** Questions whose text is on its way. */
const loading = new Set<number>();
/** The last answers of an attempt that was left, on their way. */
let parting: Promise<void> = Promise.resolve();
/** Grows with each reset: what was asked for before is no longer wanted. */
let resets = 0;
let isForOwner = rememberOwner();

/** To be called before a request: whether its reply still concerns what is on the screen. */
const stillWanted = () => {
  const own = resets;
  return () => own === resets && isForOwner();
};

function reset(next: Partial<SittingState>) {
  stopTimers();
  loading.clear();
  resets += 1;
  isForOwner = rememberOwner();
  setState({ ...IDLE, ...next });
  return stillWanted();
}

// ---------------------------------------------------------------- clock

function publishTimer(seconds: number) {
  setVynData(CBT_TIMER_TEXT, formatClock(seconds));
  setVynValue(CBT_TIME_LEFT, seconds);
}

/** The time goes on while the phone lets no timer run. */
function readClock(): number {
  const timeLeft = Math.max(0, Math.round((endsAt - steadyNow()) / 1000));
  setState({ timeLeft });
  publishTimer(timeLeft);
  return timeLeft;
}

/** Looking at a question after the end takes none of the attempt's time. */
const countedUntil = () => Math.min(steadyNow(), endsAt);

function setClock(seconds: number) {
  endsAt = steadyNow() + seconds * 1000;
  readClock();
}

/** The phone slept, or somebody set its date: only the server knows how late it is. */
function hasLeapt(): boolean {
  const ahead = Date.now() - steadyNow();
  if (Math.abs(ahead - dateAhead) <= CLOCK_TOLERANCE * 1000) return false;
  dateAhead = ahead;
  return true;
}

function tick() {
  const { phase, dirty, lastSavedAt } = getState();
  if (phase !== 'running') return stopTicker();
  if (readClock() === 0) return void submitSitting('auto_submitted');
  if (hasLeapt()) {
    // Until a reply has come.
    setState({ dirty: true });
    saveIn(0);
  } else if (dirty && steadyNow() - lastSavedAt > LONGEST_UNSAVED_MS) saveIn(0);
}

function startTicker() {
  stopTicker();
  ticker = setInterval(tick, 1000);
}

function stopTicker() {
  clearInterval(ticker);
  ticker = undefined;
}

// ---------------------------------------------------------------- saving

let saveTimer: ReturnType<typeof setTimeout> | undefined;
let saveAt = 0;
/** Failures in a row, and until when they keep the app from trying again. */
let failures = 0;
let calmUntil = 0;
let running: Promise<void> | null = null;

/** A server in trouble gets a longer pause each time. */
function waitAfterFailure() {
  calmUntil = steadyNow() + Math.min(LAST_RETRY_MS, FIRST_RETRY_MS * 2 ** failures);
  failures += 1;
}

/** Of two times the earlier holds: nobody who goes on writing puts the save off. */
function saveIn(delay: number) {
  const now = steadyNow();
  const at = Math.max(now + delay, calmUntil);
  if (saveTimer && saveAt <= at) return;
  clearTimeout(saveTimer);
  saveAt = at;
  saveTimer = setTimeout(autosave, at - now);
}

function stopTimers() {
  stopTicker();
  clearTimeout(saveTimer);
  saveTimer = undefined;
}

/** Sends what is new; once the time is over, everything. */
function autosave() {
  clearTimeout(saveTimer);
  saveTimer = undefined;
  const { phase, timeLeft } = getState();
  if (phase !== 'running') return;
  if (timeLeft === 0 && !running) void submitSitting('auto_submitted');
  else startSave();
}

/** One at a time: it looks afterwards for what came meanwhile. */
function startSave() {
  running ??= save().finally(() => {
    running = null;
    const { phase, dirty } = getState();
    if (phase === 'running' && dirty) saveIn(0);
  });
}

async function save() {
  const isWanted = stillWanted();
  const { answers, shownAt, sitting, timeLeft, events } = accountTime(getState(), countedUntil());
  setState({ answers, shownAt, saving: true });
  const { id, examId } = sitting!.attempt;
  try {
    const reply = await withTimeLimit(ANSWER_LIMIT_MS, (signal) =>
      cbtSaveAnswers(examId, id, Object.values(answers), timeLeft, events, signal),
    );
    failures = calmUntil = 0;
    if (!isWanted() || getState().phase !== 'running') return;
    confirmed = answers;
    setState((state) => ({
      dirty: state.answers !== answers,
      lastSavedAt: steadyNow(),
      error: state.error.startsWith(SAVE_FAILED) ? '' : state.error,
    }));
    if (Math.abs(reply.timeRemaining - getState().timeLeft) > CLOCK_TOLERANCE) setClock(reply.timeRemaining);
    if (reply.result) finish(reply.result);
  } catch (error) {
    waitAfterFailure();
    if (isWanted() && getState().phase === 'running') setState({ error: SAVE_FAILED + describeApiError(error) });
  } finally {
    if (isWanted()) setState({ saving: false });
  }
}

/** What the server doesn't have yet of an attempt that is being left. It goes out behind the save under way. */
async function sendLast({ sitting, answers, timeLeft, events }: AnswerSheet, before: Promise<void> | null) {
  await before;
  const { id, examId } = sitting!.attempt;
  for (let pause = FIRST_RETRY_MS; pause <= LAST_RETRY_MS; pause *= 2) {
    try {
      await withTimeLimit(ANSWER_LIMIT_MS, (signal) =>
        cbtSaveAnswers(examId, id, Object.values(answers), timeLeft, events, signal),
      );
      return;
    } catch {
      await new Promise((resolve) => setTimeout(resolve, pause));
    }
  }
}

AppState.addEventListener('change', (state) => {
  if (getState().phase !== 'running') return;
  if (state === 'active') {
    calmUntil = 0;
    if (ticker) tick();
    void lookAgain();
  }
  // Out of sight, the system may end the app without a word.
  if (getState().dirty) autosave();
});

// ---------------------------------------------------------------- the attempt

/** Begins an attempt, or goes on with the one in progress. */
export async function startSitting(examId: string, setup?: CbtSittingSetup): Promise<void> {
  const { phase, examId: current } = getState();
  if (phase === 'running' && current === examId) return;
  if (phase === 'running') leaveSitting();
  const isWanted = reset({ phase: 'loading', examId });
  try {
    await parting;
    const sitting = await cbtStart(examId, setup);
    // Nobody waits for it any more: the list offers to resume it.
    if (isWanted()) run(examId, sitting);
  } catch (error) {
    if (isWanted()) fail(error);
  }
  refreshQuietly();
}

function run(examId: string, sitting: CbtSitting) {
  const now = steadyNow();
  setState({ ...IDLE, ...openSheet(sitting, now), phase: 'running', examId, lastSavedAt: now });
  failures = calmUntil = 0;
  confirmed = getState().answers;
  hasLeapt();
  setVynValue(CBT_QUIZ_ACTIVE, 1);
  setVynValue(CBT_ANSWERED, countAnswered(confirmed));
  setClock(sitting.attempt.timeRemaining);
  startTicker();
  if (sitting.exam?.securitySettings?.preventScreenshot) void setSecureScreen(true);
  void ensureLoaded(getState().index);
}

/** Whoever comes back to a test may have gone on with it on another device. */
export async function lookAgain(): Promise<void> {
  const { phase, sitting } = getState();
  if (phase !== 'running') return;
  const isWanted = stillWanted();
  const knew = confirmed;
  const { id, examId } = sitting!.attempt;
  // Without a reply all stays as it is.
  const attempt = await withTimeLimit(ANSWER_LIMIT_MS, (signal) => cbtAttempt(examId, id, signal)).catch(() => null);
  if (!attempt || !isWanted() || getState().phase !== 'running') return;
  if (attempt.percentage !== undefined) return finish(attempt);
  const answers = withOthers(getState().answers, knew, attempt.answers ?? []);
  setState({ answers });
  setVynValue(CBT_ANSWERED, countAnswered(answers));
}

function fail(error: unknown) {
  setState({ phase: 'error', error: describeApiError(error) });
  setVynValue(CBT_QUIZ_ACTIVE, 0);
  void setSecureScreen(false);
}

const refreshQuietly = () => {
  refreshMyCbts().catch(() => {
    // The list stays as it is, and is loaded anew when the panel opens.
  });
};

export function goTo(index: number) {
  const state = getState();
  const count = state.sitting?.questions.length ?? 0;
  if (count === 0) return;
  const to = Math.min(Math.max(0, index), count - 1);
  setState({ ...visit(state, to, countedUntil()), paletteOpen: false, dirty: true });
  void ensureLoaded(to);
}
export const nextQuestion = () => goTo(getState().index + 1);
export const prevQuestion = () => goTo(getState().index - 1);

/** Asks for the question and the next one, where their texts are missing. */
export async function ensureLoaded(index: number): Promise<void> {
  const { sitting, phase } = getState();
  if (!sitting || phase !== 'running') return;
  const wanted = [index, index + 1].filter((at) => sitting.questions[at]?.pending && !loading.has(at));
  if (wanted.length === 0) return;
  const isWanted = stillWanted();
  for (const at of wanted) loading.add(at);
  try {
    const { id, examId } = sitting.attempt;
    const { questions } = await cbtServedQuestions(examId, id, wanted[0]!, wanted.at(-1)! - wanted[0]! + 1);
    if (!isWanted()) return;
    const served = new Map(questions.map((question) => [question.index, { ...question, pending: false }]));
    setState(({ sitting: now, error }) => ({
      sitting: now && { ...now, questions: now.questions.map((question, at) => served.get(at) ?? question) },
      error: error.startsWith(LOAD_FAILED) ? '' : error,
    }));
  } catch (error) {
    if (isWanted()) setState({ error: LOAD_FAILED + describeApiError(error) });
  } finally {
    if (isWanted()) for (const at of wanted) loading.delete(at);
  }
}

/** Once the time is over, the answers stand. */
export const isAnswerable = ({ phase, timeLeft }: SittingState) => phase === 'running' && timeLeft > 0;

export function setAnswer(questionId: string, answer: CbtAnswerValue) {
  const state = getState();
  const answers = isAnswerable(state)
    ? withAnswer(state.answers, questionId, answer, byServerClock(Date.now()))
    : state.answers;
  if (answers === state.answers) return;
  setState({ answers, dirty: true });
  setVynValue(CBT_ANSWERED, countAnswered(answers));
  saveIn(ANSWER_PAUSE_MS);
}

/** Adds an option to the chosen ones, or takes it out. */
export function toggleOption(questionId: string, optionId: string) {
  const given = getState().answers[questionId]?.answer;
  const chosen = Array.isArray(given) ? given : [];
  const others = chosen.filter((id) => id !== optionId);
  setAnswer(questionId, others.length < chosen.length ? others : [...chosen, optionId]);
}

export function toggleFlag(questionId: string) {
  const state = getState();
  if (!isAnswerable(state)) return;
  setState({ answers: withFlag(state.answers, questionId), dirty: true });
  saveIn(FLAG_PAUSE_MS);
}

export const togglePalette = () => setState(({ paletteOpen }) => ({ paletteOpen: !paletteOpen }));
export function setConfirmSubmit(confirmSubmit: boolean) {
  setState({ confirmSubmit });
  // The question says how many answers there are.
  if (confirmSubmit) void lookAgain();
}

export async function submitSitting(reason = 'submitted'): Promise<void> {
  const before = getState();
  if (before.phase !== 'running' || !before.sitting) return;
  stopTimers();
  const sheet = accountTime(before, countedUntil());
  setState({ ...sheet, phase: 'submitting', confirmSubmit: false, error: '' });
  const isWanted = stillWanted();
  const { id, examId, durationSeconds } = before.sitting.attempt;
  const timeTaken = durationSeconds - Math.max(0, sheet.timeLeft);
  try {
    const result = await withTimeLimit(ANSWER_LIMIT_MS, (signal) =>
      cbtSubmit(examId, id, Object.values(sheet.answers), timeTaken, reason, sheet.events, signal),
    );
    if (isWanted()) finish(result);
  } catch (error) {
    // Perhaps only the reply got lost.
    const attempt = await withTimeLimit(ANSWER_LIMIT_MS, (signal) => cbtAttempt(examId, id, signal)).catch(() => null);
    if (!isWanted()) return;
    if (attempt?.percentage !== undefined) return finish(attempt);
    waitAfterFailure();
    setState({ phase: 'running', error: `Submit failed: ${describeApiError(error)}`, dirty: true });
    if (readClock() > 0) startTicker();
    saveIn(0);
  }
}

function finish(result: CbtResult) {
  stopTimers();
  const { sitting } = getState();
  setState({ phase: 'submitted', result, dirty: false, confirmSubmit: false, paletteOpen: false });
  setVynValue(CBT_QUIZ_ACTIVE, 0);
  void setSecureScreen(sitting?.exam?.securitySettings?.preventScreenshot ?? false);
  publishTimer(0);
  keepResult(result.examId, result);
  patchCbt(result.examId, (exam) => ({
    ...exam,
    my: {
      ...exam.my,
      lastAttemptId: result.attemptId,
      lastPercentage: result.percentage,
      inProgressAttemptId: null,
      inProgressTimeRemaining: null,
    },
  }));
  refreshQuietly();
}

/** Back to the exam, from a sitting or a result. An attempt in progress goes on at the server. */
export function leaveSitting() {
  const state = getState();
  const { phase, sitting, examId } = state;
  if (phase === 'running' && sitting && isForOwner()) {
    const sheet = accountTime(state, countedUntil());
    if (state.dirty || running) parting = sendLast(sheet, running);
    patchCbt(examId, (exam) => ({
      ...exam,
      fetchedAt: Date.now(),
      my: { ...exam.my, inProgressAttemptId: sitting.attempt.id, inProgressTimeRemaining: Math.max(0, state.timeLeft) },
    }));
  }
  reset({});
  setVynValue(CBT_QUIZ_ACTIVE, 0);
  void setSecureScreen(false);
}

/** Shows what the exam's last attempt came to. */
export async function openResult({ id: examId, my, securitySettings }: CbtExam): Promise<void> {
  const attemptId = my.lastAttemptId;
  if (!attemptId) return;
  const known = cbtStore.get('results')[examId];
  const kept = known?.attemptId === attemptId ? known : null;
  const show = (result: CbtResult) => {
    setState({ phase: 'submitted', result });
    void setSecureScreen(securitySettings?.preventScreenshot ?? false);
  };
  const isWanted = reset({ phase: 'loading', examId });
  if (kept && !kept.needsMarking) return show(kept);
  try {
    const attempt = await withTimeLimit(ANSWER_LIMIT_MS, (signal) => cbtAttempt(examId, attemptId, signal));
    if (!isWanted()) return;
    if (attempt.percentage === undefined) return leaveSitting();
    keepResult(examId, attempt);
    show(attempt);
  } catch (error) {
    if (!isWanted()) return;
    if (kept) show(kept);
    else fail(error);
  }
}
