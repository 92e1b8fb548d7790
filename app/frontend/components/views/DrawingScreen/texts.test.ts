/*
 * Checks the library's texts on both sides of their limits, where a wrong comparison or rounding
 * would show. The clock is frozen at 15:00 on a fixed local day, so ages and day headings come out
 * the same at every run.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { dateBucket, formatBytes, relTime, thumbSrc } from './texts';

const NOW = new Date(2026, 4, 20, 15).getTime();
const SECOND = 1000;
const MINUTE = 60 * SECOND;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;

beforeEach(() => void vi.useFakeTimers({ now: NOW }));
afterEach(() => void vi.useRealTimers());

// A negative age lies in the future and counts as 0 seconds. Units are rounded down: 119 seconds
// are 1 minute.
test.each([
  [-HOUR, 'just now'],
  [59 * SECOND, 'just now'],
  [119 * SECOND, '1 min ago'],
  [HOUR - SECOND, '59 mins ago'],
  [HOUR, '1 hour ago'],
  [DAY - MINUTE, '23 hours ago'],
  [30 * DAY - HOUR, '29 days ago'],
  [30 * DAY, new Date(NOW - 30 * DAY).toLocaleDateString()],
])('%i ms before now is "%s"', (age, text) => expect(relTime(NOW - age)).toBe(text));

// Kilobytes round to whole numbers, so 1.5 becomes 2.
test.each([
  [1023, '1023 B'],
  [1536, '2 KB'],
  [1024 ** 2 - 1, '1024 KB'],
  [1.5 * 1024 ** 2, '1.5 MB'],
])('%i bytes are "%s"', (bytes, text) => expect(formatBytes(bytes)).toBe(text));

// Limits belong to the younger heading: exactly 28 days still count, one millisecond more does
// not.
test.each([
  [0, 'Today'],
  [1, 'Yesterday'],
  [DAY, 'Yesterday'],
  [7 * DAY, 'Last week'],
  [28 * DAY, 'Last 28 days'],
  [28 * DAY + 1, 'Older'],
])('%i ms before midnight stands under "%s"', (before, label) =>
  expect(dateBucket(new Date(2026, 4, 20).getTime() - before)).toBe(label),
);

test('a thumbnail has a new address after each change, unless it is the picture itself', () => {
  expect([thumbSrc('file:///a.png', 7), thumbSrc('data:,x', 7), thumbSrc(undefined, 7)]).toEqual([
    'file:///a.png?t=7',
    'data:,x',
    '',
  ]);
});
