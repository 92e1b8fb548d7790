import { mimeOf } from '../mime';
import { isAborted, shareFile } from '../modules/sharing';

/** A text or a link goes to the browser's share dialog, else to the clipboard; a file where files go. */
export const Share = {
  sharedAction: 'sharedAction' as const,
  dismissedAction: 'dismissedAction' as const,
  async share({ title, message, url }: { title?: string; message?: string; url?: string }) {
    if (url && /^(content|file):/.test(url)) {
      await shareFile(url, mimeOf(url), title ?? null);
    } else if ('share' in navigator) {
      try {
        await navigator.share({ title, text: message, url });
      } catch (error) {
        if (isAborted(error)) return { action: Share.dismissedAction };
        throw error;
      }
    } else {
      await (navigator as Navigator).clipboard.writeText([message, url].filter(Boolean).join('\n'));
    }
    return { action: Share.sharedAction };
  },
};
