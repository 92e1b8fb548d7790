/**
 * Tells how long ago a time in milliseconds was, switching to the day and month after 24 hours.
 */
const DAY = new Intl.DateTimeFormat(undefined, { day: 'numeric', month: 'short' });

export function timeSince(ts: number, now = Date.now()): string {
  // A time in the future gives a negative number and reads "just now".
  const seconds = Math.round((now - ts) / 1000);
  if (seconds < 60) return 'just now';
  if (seconds < 3600) return `${Math.floor(seconds / 60)} min ago`;
  if (seconds < 86_400) return `${Math.floor(seconds / 3600)} h ago`;
  return DAY.format(ts);
}
