/** Loading the list of tests, and the clock that its views follow. */
import { useEffect } from 'react';
import type { CbtExam } from '#/lib/cbt/records';
import { setVynData, setVynValue, useVynValueState } from '#/native-package';
import { inProgressLeft, refreshMyCbts } from '#/state/cbtStore';
import { hasAccount } from '#/state/session/ownedStore';
import { describeApiError } from './cbtTexts';
import { statusLine } from './examStatus';

export const LIST_BUSY = 'views:CbtPanel:listBusy';
export const LIST_ERROR = 'views:CbtPanel:listError';
/** Written to redraw what shows the time. */
const CLOCK = 'views:CbtPanel:clock';

const TICK_MS = 1000;
const OPENING_TICK_MS = 15_000;
/** The server closes an attempt this long after its time, for answers that are still on their way. */
const CLOSING_MS = 16_000;

export async function refreshList(): Promise<void> {
  setVynData(LIST_ERROR, '');
  // A guest has none.
  if (!hasAccount()) return;
  setVynValue(LIST_BUSY, 1);
  try {
    await refreshMyCbts();
  } catch (error) {
    setVynData(LIST_ERROR, `Couldn't load your CBTs: ${describeApiError(error)}`);
  }
  setVynValue(LIST_BUSY, 0);
}

/** Attempts whose end was met with a reload already. */
const reloadedFor = new Set<string>();

/** The present time, renewed while one of the exams counts down or waits for its opening. */
export function useExamClock(exams: readonly CbtExam[]): number {
  useVynValueState(CLOCK);
  const isRunning = exams.some(({ my }) => my.inProgressAttemptId);
  const pause = isRunning ? TICK_MS : exams.some((exam) => statusLine(exam).tone === 'locked') ? OPENING_TICK_MS : 0;
  useEffect(() => {
    if (!pause) return;
    const timer = setInterval(() => setVynValue(CLOCK, Date.now()), pause);
    return () => clearInterval(timer);
  }, [pause]);

  const now = Date.now();
  const ended = exams.find((exam) => {
    const id = exam.my.inProgressAttemptId;
    return id && !reloadedFor.has(id) && inProgressLeft(exam, now) === 0;
  });
  const { my, fetchedAt = now } = ended ?? {};
  const closedAt = fetchedAt + (my?.inProgressTimeRemaining ?? 0) * 1000 + CLOSING_MS;
  useEffect(() => {
    if (!my?.inProgressAttemptId) return;
    reloadedFor.add(my.inProgressAttemptId);
    setTimeout(refreshList, closedAt - Date.now());
  }, [my, closedAt]);
  return now;
}
