import { byServerClock } from '#/lib/api';
import type { CbtExam } from '#/lib/cbt/records';
import { inProgressLeft } from '#/state/cbtStore';
import { counted, formatClock, formatDate } from './cbtTexts';

export interface CbtStatus {
  text: string;
  tone: 'ready' | 'live' | 'done' | 'locked';
}

/** A scheduled exam may be opened a little early: people are at their places, and clocks differ. */
const EARLY_MS = 60_000;

/** What can be done with the exam now. */
export function statusLine(exam: CbtExam, now = Date.now()): CbtStatus {
  const { my, isPreset, examDate, numberOfAttempts } = exam;
  if (my.inProgressAttemptId) {
    const left = inProgressLeft(exam, now);
    return { tone: 'live', text: left > 0 ? `In progress · ${formatClock(left)} left` : 'Time up · submitting…' };
  }
  if (my.attemptsLeft <= 0) return { tone: 'done', text: `Done · best ${Math.round(my.bestPercentage ?? 0)}%` };
  if (isPreset && examDate && Date.parse(examDate) > byServerClock(now) + EARLY_MS) {
    return { tone: 'locked', text: `Opens ${formatDate(examDate)}` };
  }
  const text =
    my.attemptsUsed > 0
      ? `Ready · ${my.attemptsLeft} left · last ${Math.round(my.lastPercentage ?? 0)}%`
      : `Ready · ${counted(numberOfAttempts, 'attempt')}`;
  return { tone: 'ready', text };
}
