/*
 * Turns times, counts and errors into short texts to show; the functions keep no state.
 */
import { ApiError } from '#/lib/api';

/** How long ago; "" for no time. */
export function timeAgo(time: string): string {
  const since = (Date.now() - Date.parse(time)) / 1000;
  // An empty or unreadable time parses to NaN.
  if (Number.isNaN(since)) return '';
  const ago = (count: number, unit: string) => `${count} ${unit} ago`;
  const several = (count: number, unit: string) => ago(count, count === 1 ? unit : `${unit}s`);
  const minutes = Math.floor(since / 60);
  // A time ahead of this clock gives negative minutes and ends here too.
  if (minutes < 1) return 'just now';
  if (minutes < 60) return ago(minutes, 'min');
  const hours = Math.floor(minutes / 60);
  if (hours < 24) return ago(hours, 'h');
  const days = Math.floor(hours / 24);
  if (days < 30) return several(days, 'day');
  const months = Math.floor(days / 30);
  // Months have 30 days and years 12 of those: 400 days are 13 months, so "1 yr ago".
  return months < 12 ? several(months, 'month') : ago(Math.floor(months / 12), 'yr');
}

/** From a thousand on in thousands. */
export function formatCount(count: number): string {
  if (count < 1000) return String(count);
  // The decimals are chosen before rounding, so 9999 becomes "10.0k" and 12,500 "13k".
  return `${(count / 1000).toFixed(count < 10_000 ? 1 : 0)}k`;
}

/** Why the server did not do it, in words to show. */
export function errText(error: unknown): string {
  if (!(error instanceof ApiError)) return 'Network error — check your connection.';
  const told = error.body?.message;
  // The server's own words go before those for the status.
  if (typeof told === 'string' && told.trim()) return told.trim();
  if (error.status === 401) return 'Please sign in again.';
  if (error.status === 404 || error.status === 405) return "Ratings aren't available on this server yet.";
  // "API 500 Server trouble" loses its prefix; if nothing is left, the status is named.
  return error.message.replace(/^API \d+\s*/, '').trim() || `Request failed (${error.status}).`;
}
