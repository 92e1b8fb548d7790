/** The time that an attempt still has. It goes on while the phone lets no timer run. */
import { setVynData, setVynValue } from '#/native-package';
import { formatClock } from './cbtTexts';
import { useSitting } from './sittingState';

/** The countdown's text, and its seconds. */
export const CBT_TIMER_TEXT = 'cbt:timerText';
export const CBT_TIME_LEFT = 'cbt:timeLeft';

/** Server and device may differ by this much before the countdown jumps. */
const CLOCK_TOLERANCE = 3;

/** Nobody can set this clock, but it may stand still while the phone sleeps. */
export const steadyNow = () => performance.now();

/** By the steady clock. */
let endsAt = 0;
/** What the date is ahead of the steady clock. */
let dateAhead = 0;
let ticker: ReturnType<typeof setInterval> | undefined;

export function publishTimer(seconds: number) {
  setVynData(CBT_TIMER_TEXT, formatClock(seconds));
  setVynValue(CBT_TIME_LEFT, seconds);
}

export function readClock(): number {
  const timeLeft = Math.max(0, Math.round((endsAt - steadyNow()) / 1000));
  useSitting.setState({ timeLeft });
  publishTimer(timeLeft);
  return timeLeft;
}

export function setClock(seconds: number) {
  endsAt = steadyNow() + seconds * 1000;
  readClock();
}

/** To what the server says. */
export function correctClock(seconds: number) {
  if (Math.abs(seconds - useSitting.getState().timeLeft) > CLOCK_TOLERANCE) setClock(seconds);
}

/** Looking at a question after the end takes none of the attempt's time. */
export const countedUntil = () => Math.min(steadyNow(), endsAt);

/** The phone slept, or somebody set its date: only the server knows how late it is. */
export function hasLeapt(): boolean {
  const ahead = Date.now() - steadyNow();
  if (Math.abs(ahead - dateAhead) <= CLOCK_TOLERANCE * 1000) return false;
  dateAhead = ahead;
  return true;
}

export function startTicker(tick: () => void) {
  stopTicker();
  ticker = setInterval(tick, 1000);
}

export function stopTicker() {
  clearInterval(ticker);
  ticker = undefined;
}

export const isTicking = () => ticker !== undefined;
