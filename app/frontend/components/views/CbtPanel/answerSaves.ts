/** The answers' way to the server, where each one is a moment after it was given. */
import { ApiError } from '#/lib/api';
import { cbtAttempt, cbtSaveAnswers } from '#/lib/cbt/examinations';
import type { CbtResult, CbtSitting } from '#/lib/cbt/records';
import { createOwnedStore, rememberOwner } from '#/state/session/ownedStore';
import { type AnswerSheet, accountTime, withOthers } from './answerSheet';
import { describeApiError } from './cbtTexts';
import { correctClock, countedUntil, steadyNow } from './countdown';
import { stillWanted, useSitting } from './sittingState';

const FIRST_RETRY_MS = 1000;
const LAST_RETRY_MS = 8000;
const SAVE_FAILED = 'Autosave failed: ';
export const SUBMIT_FAILED = 'Submit failed: ';

const { getState, setState } = useSitting;

interface SentSheet extends Pick<AnswerSheet, 'answers' | 'timeLeft' | 'events'> {
  attempt: Pick<CbtSitting['attempt'], 'id' | 'examId'>;
}

/** What the server may not have yet outlives the app's end: without a connection that can be all of a test. */
const keptStore = createOwnedStore(
  'unsentAnswers',
  { sheet: null as SentSheet | null },
  { waitsForOwner: true, namesGuests: true },
);

const send = ({ attempt: { id, examId }, answers, timeLeft, events }: SentSheet) =>
  cbtSaveAnswers(examId, id, Object.values(answers), timeLeft, events);

/** For a sheet that had to wait: other devices may have gone on. */
async function sendLate(sheet: SentSheet) {
  const { id, examId } = sheet.attempt;
  const attempt = await cbtAttempt(examId, id);
  const isOpen = attempt.percentage === undefined;
  if (isOpen) await send({ ...sheet, answers: withOthers(sheet.answers, {}, attempt.answers ?? []) });
}

/** What saving asks of the sitting whose answers it saves. */
interface SavedSitting {
  onTimeUp(): void;
  /** The server has closed the attempt. */
  onClosed(result: CbtResult): void;
  onSaved(): void;
  /** Asks for what other devices have answered. */
  takeOthers(): Promise<void>;
}

export class AnswerSaves {
  /** The answers as the server last confirmed them. */
  confirmed: AnswerSheet['answers'] = {};
  /** The last answers of an attempt that was left, on their way. */
  parting: Promise<void> = Promise.resolve();
  private timer: ReturnType<typeof setTimeout> | undefined;
  private dueAt = 0;
  /** Failures in a row, and until when they keep the app from trying again. */
  private failures = 0;
  private calmUntil = 0;
  private running: Promise<void> | null = null;

  constructor(private readonly sitting: SavedSitting) {}

  /** The last try to reach the server failed. */
  get isCut() {
    return this.failures > 0;
  }

  begin(answers: AnswerSheet['answers']) {
    this.confirmed = answers;
    this.failures = this.calmUntil = 0;
  }

  /** A server in trouble gets a longer pause each time. */
  waitAfterFailure() {
    this.calmUntil = steadyNow() + Math.min(LAST_RETRY_MS, FIRST_RETRY_MS * 2 ** this.failures);
    this.failures += 1;
  }

  /** The server may answer again. */
  endWait() {
    this.calmUntil = 0;
  }

  /** Of two times the earlier holds: nobody who goes on writing puts the save off. */
  saveIn(delay: number) {
    const now = steadyNow();
    const at = Math.max(now + delay, this.calmUntil);
    if (this.timer && this.dueAt <= at) return;
    clearTimeout(this.timer);
    this.dueAt = at;
    this.timer = setTimeout(() => this.saveNow(), at - now);
  }

  stop() {
    clearTimeout(this.timer);
    this.timer = undefined;
  }

  /** Sends what is new; once the time is over, everything. */
  saveNow() {
    this.stop();
    const { phase, timeLeft } = getState();
    if (phase !== 'running') return;
    if (timeLeft === 0 && !this.running) this.sitting.onTimeUp();
    else this.start();
  }

  /** One at a time: it looks afterwards for what came meanwhile. */
  private start() {
    this.running ??= this.save().finally(() => {
      this.running = null;
      const { phase, dirty } = getState();
      if (phase === 'running' && dirty) this.saveIn(0);
    });
  }

  private async save() {
    const isWanted = stillWanted();
    setState({ saving: true });
    try {
      if (this.isCut) await this.sitting.takeOthers();
      if (!isWanted() || getState().phase !== 'running') return;
      const sheet = accountTime(getState(), countedUntil());
      const { answers, shownAt } = sheet;
      setState({ answers, shownAt });
      const reply = await send({ ...sheet, attempt: sheet.sitting!.attempt });
      this.failures = this.calmUntil = 0;
      if (!isWanted() || getState().phase !== 'running') return;
      this.confirmed = answers;
      if (getState().answers === answers) this.forget();
      setState((state) => ({
        dirty: state.answers !== answers,
        lastSavedAt: steadyNow(),
        error: state.error.startsWith(SAVE_FAILED) ? '' : state.error,
      }));
      this.sitting.onSaved();
      correctClock(reply.timeRemaining);
      if (reply.result) this.sitting.onClosed(reply.result);
    } catch (error) {
      this.waitAfterFailure();
      if (!isWanted() || getState().phase !== 'running') return;
      // Whoever wanted to hand in must not take the next "Saved" for it.
      setState((state) => ({
        error: state.error.startsWith(SUBMIT_FAILED) ? state.error : SAVE_FAILED + describeApiError(error),
      }));
    } finally {
      if (isWanted()) setState({ saving: false });
    }
  }

  /** For an attempt that is being left: what the server doesn't have yet goes out behind the save under way. */
  sendLast(sheet: AnswerSheet) {
    if (getState().dirty || this.running) this.parting = this.insist(sheet, this.running);
  }

  private async insist(sheet: AnswerSheet, before: Promise<void> | null) {
    const isForOwner = rememberOwner();
    await before;
    for (let pause = FIRST_RETRY_MS; pause <= LAST_RETRY_MS; pause *= 2) {
      try {
        await (this.isCut ? sendLate : send)({ ...sheet, attempt: sheet.sitting!.attempt });
        if (isForOwner()) this.forget();
        return;
      } catch {
        this.waitAfterFailure();
        await new Promise((resolve) => setTimeout(resolve, pause));
      }
    }
  }

  keep() {
    const { sitting, answers, timeLeft, events } = getState();
    const { id, examId } = sitting!.attempt;
    const unsent = Object.entries(answers).filter(([questionId, record]) => record !== this.confirmed[questionId]);
    keptStore.set('sheet', { attempt: { id, examId }, answers: Object.fromEntries(unsent), timeLeft, events });
  }

  forget() {
    keptStore.set('sheet', null);
  }

  /** Fails when the server can't be asked. What it refuses, it will never take. */
  async sendKept() {
    await keptStore.whenHydrated();
    const sheet = keptStore.get('sheet');
    if (!sheet) return;
    const isForOwner = rememberOwner();
    try {
      await sendLate(sheet);
    } catch (error) {
      const isRefused = error instanceof ApiError && error.status >= 400 && error.status < 500 && error.status !== 401;
      if (!isRefused) throw error;
    }
    if (isForOwner()) this.forget();
  }
}
