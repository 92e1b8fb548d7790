/*
 * Holds the wordings for failed calls and remaining seconds to exact texts. The failure rows cover
 * a server message, an HTTP reason, a bare status and a missing connection.
 */
import { expect, test } from 'vitest';
import { ApiError } from '#/lib/api';
import { describeApiError, formatClock } from './cbtTexts';

test.each([
  [new ApiError('API 409 x', 409, { success: false, message: '  No attempts left. ' }), 'No attempts left.'],
  [new ApiError('API 404 Not Found', 404, null), "The CBT service isn't available on this server yet."],
  [new ApiError('API 500 Out of paper', 500, null), 'Out of paper'],
  [new ApiError('', 502, null), 'Request failed (502).'],
  [new TypeError('Failed to fetch'), 'Network error — check your connection.'],
  [new Error('Network error'), 'Network error'],
  [undefined, 'Network error — check your connection.'],
])('%s is told as "%s"', (error, text) => expect(describeApiError(error)).toBe(text));

test('the clock', () => {
  // Fractions are cut, not rounded, and hours show only from 3600 seconds.
  expect([-5, 59.9, 65, 3599, 3725].map(formatClock)).toEqual(['0:00', '0:59', '1:05', '59:59', '1:02:05']);
});
