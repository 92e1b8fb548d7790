/*
 * Checks the status line of an exam against one fixed moment, so that neither countdown nor
 * opening depends on when the tests run. Rows override a default exam with three unused attempts.
 */
import { expect, test } from 'vitest';
import type { CbtExam } from '#/lib/cbt/records';
import { formatDate } from './cbtTexts';
import { statusLine } from './examStatus';

const NOW = Date.parse('2027-03-05T10:00:00Z');
const inSeconds = (seconds: number) => new Date(NOW + seconds * 1000).toISOString();
const scheduled = (seconds: number) => ({ isPreset: true, examDate: inSeconds(seconds) });

// The used-up exam opens in 120 seconds, beyond the 60 of early entry, yet reads "done" because
// spent attempts are looked at first.
test.each([
  ['one attempt', { numberOfAttempts: 1 }, 'ready', 'Ready · 1 attempt'],
  [
    'a second try',
    { my: { attemptsLeft: 1, attemptsUsed: 1, lastPercentage: 66.5 } },
    'ready',
    'Ready · 1 left · last 67%',
  ],
  ['opening in half a minute', scheduled(30), 'ready', 'Ready · 3 attempts'],
  ['opening tomorrow', scheduled(86_400), 'locked', `Opens ${formatDate(inSeconds(86_400))}`],
  ['used up', { ...scheduled(120), my: { attemptsLeft: 0, attemptsUsed: 3 } }, 'done', 'Done · best 0%'],
  [
    'running',
    { fetchedAt: NOW - 90_000, my: { inProgressAttemptId: 'a', inProgressTimeRemaining: 95 } },
    'live',
    'In progress · 0:05 left',
  ],
  [
    'run out',
    { fetchedAt: NOW - 90_000, my: { inProgressAttemptId: 'a', inProgressTimeRemaining: 60 } },
    'live',
    'Time up · submitting…',
  ],
])('%s', (_, fields, tone, text) => {
  // The spread is shallow: a row's `my` replaces the default one whole.
  const exam = { numberOfAttempts: 3, my: { attemptsLeft: 3, attemptsUsed: 0 }, ...fields } as CbtExam;
  expect(statusLine(exam, NOW)).toEqual({ tone, text });
});
