/** How the library writes times, sizes and where a thumbnail lies. */

const DAY_MS = 86_400_000;

const ago = (count: number, unit: string) => `${count} ${unit}${count === 1 ? '' : 's'} ago`;

/** How long ago a time was; after a month its date. */
export function relTime(ms: number): string {
  const seconds = Math.max(0, Math.floor((Date.now() - ms) / 1000));
  if (seconds < 60) return 'just now';
  const minutes = Math.floor(seconds / 60);
  if (minutes < 60) return ago(minutes, 'min');
  const hours = Math.floor(minutes / 60);
  if (hours < 24) return ago(hours, 'hour');
  const days = Math.floor(hours / 24);
  return days < 30 ? ago(days, 'day') : new Date(ms).toLocaleDateString();
}

/** The heading under which a list that is sorted by time shows it. Days have 24 hours, counted from today's midnight. */
export function dateBucket(ms: number): string {
  const today = new Date().setHours(0, 0, 0, 0);
  if (ms >= today) return 'Today';
  if (ms >= today - DAY_MS) return 'Yesterday';
  if (ms >= today - 7 * DAY_MS) return 'Last week';
  return ms >= today - 28 * DAY_MS ? 'Last 28 days' : 'Older';
}

export function formatBytes(bytes: number): string {
  if (bytes < 1024) return `${bytes} B`;
  if (bytes < 1024 ** 2) return `${Math.round(bytes / 1024)} KB`;
  return `${(bytes / 1024 ** 2).toFixed(1)} MB`;
}

/** A changed drawing has a new address, so that its picture loads again. */
export function thumbSrc(uri: string | undefined, updatedAt: number): string {
  if (!uri) return '';
  return uri.startsWith('data:') ? uri : `${uri}?t=${updatedAt}`;
}
