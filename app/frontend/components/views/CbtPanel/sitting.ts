/**
 * The attempt that is being sat, or the result that is being looked at. The server keeps the attempt: leaving it ends
 * nothing, and its clock decides. Every answer is on its way there a moment after it was given.
 */
import { AppState } from 'react-native';
import { toast } from '#/components/ui/toast/toast';
import { byServerClock } from '#/lib/api';
import { cbtAttempt, cbtServedQuestions, cbtStart, cbtSubmit } from '#/lib/cbt/examinations';
import type { CbtAnswerValue, CbtExam, CbtResult, CbtSitting, CbtSittingSetup } from '#/lib/cbt/records';
import { setSecureScreen } from '#/lib/systemActions';
import { setVynValue } from '#/native-package';
import { cbtStore, keepResult, patchCbt, refreshMyCbts } from '#/state/cbtStore';
import { CBT_QUIZ_ACTIVE } from '#/state/sidebarDock';
import { AnswerSaves, SUBMIT_FAILED } from './answerSaves';
import { accountTime, countAnswered, openSheet, visit, withAnswer, withFlag, withOthers } from './answerSheet';
import { counted, describeApiError } from './cbtTexts';
import {
  countedUntil,
  hasLeapt,
  isTicking,
  publishTimer,
  readClock,
  setClock,
  startTicker,
  steadyNow,
  stopTicker,
} from './countdown';
import { beginAnew, IDLE, isForOwner, type SittingState, stillWanted, useSitting } from './sittingState';

const { getState, setState } = useSitting;

/** The number of answered questions. */
export const CBT_ANSWERED = 'cbt:answered';

const ANSWER_PAUSE_MS = 1500;
const FLAG_PAUSE_MS = 3000;
const LONGEST_UNSAVED_MS = 15_000;

const LOAD_FAILED = 'Could not load the question: ';

const saves = new AnswerSaves({
  onTimeUp: () => void submitSitting('auto_submitted'),
  onClosed: finish,
  // The shown question's text can't be loaded while the connection is cut.
  onSaved: () => void ensureLoaded(getState().index),
  takeOthers,
});
/** Questions whose text is on its way, and what ends their request. */
const loading = new Map<number, AbortController>();

function stopTimers() {
  stopTicker();
  saves.stop();
}

function reset(next: Partial<SittingState>) {
  stopTimers();
  loading.clear();
  beginAnew(next);
  return stillWanted();
}

function tick() {
  const { phase, dirty, lastSavedAt } = getState();
  if (phase !== 'running') return stopTicker();
  if (readClock() === 0) return void submitSitting('auto_submitted');
  if (hasLeapt()) {
    // Until a reply has come.
    setState({ dirty: true });
    saves.saveIn(0);
  } else if (dirty && steadyNow() - lastSavedAt > LONGEST_UNSAVED_MS) saves.saveIn(0);
}

AppState.addEventListener('change', (state) => {
  if (getState().phase !== 'running') return;
  if (state === 'active') {
    saves.endWait();
    if (isTicking()) tick();
    void lookAgain();
  }
  // Out of sight, the system may end the app without a word.
  if (getState().dirty) saves.saveNow();
});

/** Begins an attempt, or goes on with the one in progress. */
export async function startSitting(examId: string, setup?: CbtSittingSetup): Promise<void> {
  const { phase, examId: current } = getState();
  if (phase === 'running' && current === examId) return;
  if (phase === 'running') leaveSitting();
  const isWanted = reset({ phase: 'loading', examId });
  try {
    await saves.parting;
    await saves.sendKept();
    const exam = cbtStore.get('list').find(({ id }) => id === examId);
    const ended = exam && (await endedElsewhere(exam));
    if (ended) {
      if (isWanted()) show(exam, ended);
    } else {
      const sitting = await cbtStart(examId, setup);
      // Nobody waits for it any more: the list offers to resume it.
      if (isWanted()) run(examId, sitting);
    }
  } catch (error) {
    if (isWanted()) fail(error);
  }
  refreshQuietly();
}

/** What another device has handed in is still offered here, and to go on with it would begin the next attempt. */
async function endedElsewhere({ id, my }: CbtExam): Promise<CbtResult | null> {
  if (!my.inProgressAttemptId) return null;
  const attempt = await cbtAttempt(id, my.inProgressAttemptId);
  return attempt.percentage === undefined ? null : attempt;
}

function show({ id, securitySettings }: CbtExam, result: CbtResult) {
  keepResult(id, result);
  setState({ phase: 'submitted', result });
  void setSecureScreen(securitySettings?.preventScreenshot ?? false);
}

function run(examId: string, sitting: CbtSitting) {
  const now = steadyNow();
  setState({ ...IDLE, ...openSheet(sitting, now), phase: 'running', examId, lastSavedAt: now });
  const { answers, index } = getState();
  saves.begin(answers);
  hasLeapt();
  setVynValue(CBT_QUIZ_ACTIVE, 1);
  setVynValue(CBT_ANSWERED, countAnswered(answers));
  setClock(sitting.attempt.timeRemaining);
  startTicker(tick);
  if (sitting.exam?.securitySettings?.preventScreenshot) void setSecureScreen(true);
  void ensureLoaded(index);
}

/** Whoever comes back to a test may have gone on with it on another device. */
export async function lookAgain(): Promise<void> {
  if (getState().phase !== 'running') return;
  await takeOthers().catch(() => {
    // Without a reply all stays as it is.
  });
}

async function takeOthers(): Promise<void> {
  const { phase, sitting } = getState();
  const isWanted = stillWanted();
  const knew = saves.confirmed;
  const { id, examId } = sitting!.attempt;
  const attempt = await cbtAttempt(examId, id);
  if (!isWanted() || getState().phase !== phase) return;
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
  const request = new AbortController();
  for (const at of wanted) loading.set(at, request);
  try {
    const { id, examId } = sitting.attempt;
    const count = wanted.at(-1)! - wanted[0]! + 1;
    const { questions } = await cbtServedQuestions(examId, id, wanted[0]!, count, request.signal);
    if (!isWanted()) return;
    const served = new Map(questions.map((question) => [question.index, { ...question, pending: false }]));
    setState(({ sitting: now, error }) => ({
      sitting: now && { ...now, questions: now.questions.map((question, at) => served.get(at) ?? question) },
      error: error.startsWith(LOAD_FAILED) ? '' : error,
    }));
  } catch (error) {
    if (isWanted() && !request.signal.aborted) setState({ error: LOAD_FAILED + describeApiError(error) });
  } finally {
    for (const at of wanted) if (loading.get(at) === request) loading.delete(at);
  }
}

/** For whoever waits no longer for an answer that may have got lost. */
export function loadAgain(index: number): Promise<void> {
  // Browsers hold back a second request for the same as long as the first one lasts.
  loading.get(index)?.abort();
  loading.delete(index);
  return ensureLoaded(index);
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
  saves.keep();
  saves.saveIn(ANSWER_PAUSE_MS);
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
  saves.saveIn(FLAG_PAUSE_MS);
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
    if (saves.isCut) await takeOthers();
    if (!isWanted() || getState().phase !== 'submitting') return;
    const result = await cbtSubmit(examId, id, Object.values(getState().answers), timeTaken, reason, sheet.events);
    if (isWanted()) finish(result);
  } catch (error) {
    // Perhaps only the reply got lost.
    const attempt = await cbtAttempt(examId, id).catch(() => null);
    if (!isWanted()) return;
    if (attempt?.percentage !== undefined) return finish(attempt);
    saves.waitAfterFailure();
    setState({ phase: 'running', error: SUBMIT_FAILED + describeApiError(error), dirty: true });
    if (readClock() > 0) startTicker(tick);
    saves.saveIn(0);
  }
}

/** Whoever comes back long after the time has ended: the server closed the attempt with what it had. */
function tellOfLost({ unansweredQuestions }: CbtResult) {
  const { sitting, answers } = getState();
  // Nothing but blanks is no answer to whoever marks it.
  const given = Object.values(answers).filter(({ answer }) => String(answer ?? '').trim());
  const lost = unansweredQuestions + given.length - sitting!.questions.length;
  if (lost > 0) toast.warning(`${counted(lost, 'answer')} came after the time was over and did not count.`);
}

function finish(result: CbtResult) {
  stopTimers();
  tellOfLost(result);
  const { sitting } = getState();
  setState({ phase: 'submitted', result, dirty: false, confirmSubmit: false, paletteOpen: false });
  saves.forget();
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
    saves.sendLast(accountTime(state, countedUntil()));
    patchCbt(examId, (exam) => ({
      ...exam,
      fetchedAt: Date.now(),
      my: { ...exam.my, inProgressAttemptId: sitting.attempt.id, inProgressTimeRemaining: Math.max(0, state.timeLeft) },
    }));
  }
  // Essays may have got their marks meanwhile.
  if (phase === 'submitted' && isForOwner()) refreshQuietly();
  reset({});
  setVynValue(CBT_QUIZ_ACTIVE, 0);
  void setSecureScreen(false);
}

/** Shows what the exam's last attempt came to. */
export async function openResult(exam: CbtExam): Promise<void> {
  const examId = exam.id;
  const attemptId = exam.my.lastAttemptId;
  if (!attemptId) return;
  const known = cbtStore.get('results')[examId];
  const kept = known?.attemptId === attemptId ? known : null;
  const isWanted = reset({ phase: 'loading', examId });
  // Essays may have got their marks meanwhile, and others have handed in: the rank is another one.
  if (kept) show(exam, kept);
  try {
    const attempt = await cbtAttempt(examId, attemptId);
    if (!isWanted()) return;
    if (attempt.percentage === undefined) return leaveSitting();
    show(exam, attempt);
  } catch (error) {
    if (isWanted() && !kept) fail(error);
  }
}
