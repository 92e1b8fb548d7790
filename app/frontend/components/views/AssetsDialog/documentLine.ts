/*
 * Turns a document's size, kind and page count into one line of text.
 */
import type { MediaDoc } from '#/state/media/mediaStore';

const KB = 1024;

export function formatBytes(bytes = 0): string {
  // Written as a negation so that NaN is caught along with zero and negative sizes.
  if (!(bytes > 0)) return '0 B';
  if (bytes < KB) return `${bytes} B`;
  if (bytes < KB * KB) return `${Math.round(bytes / KB)} KB`;
  return `${(bytes / KB / KB).toFixed(1)} MB`;
}

/** Size, kind and, where there are any, pages. */
export function documentLine({ size, kind, pages }: Pick<MediaDoc, 'size' | 'kind' | 'pages'>): string {
  const parts = [formatBytes(size), kind.toUpperCase()];
  if (pages.length > 0) parts.push(`${pages.length} pages`);
  return parts.join(' · ');
}
