/** Hands files of the phone's store over to the person at the browser. */
import { readFile } from '../files';
import { showableUrl } from '../fileUrls';

/** The person closed the dialog. */
export const isAborted = (error: unknown) => error instanceof DOMException && error.name === 'AbortError';

function nameOf(uri: string) {
  return uri.slice(uri.lastIndexOf('/') + 1);
}

function stored(uri: string): Uint8Array {
  const bytes = readFile(uri);
  if (!bytes) throw new Error(`Can't read ${uri}`);
  return bytes;
}

export function download(uri: string, name: string) {
  stored(uri);
  const link = document.createElement('a');
  link.href = showableUrl(uri);
  link.download = name;
  link.click();
}

/** The browser's share dialog when it takes files, else a download, named by the title when that has an extension. */
export async function shareFile(uri: string, mime: string, title: string | null) {
  const name = title && /\.\w+$/.test(title) ? title : nameOf(uri);
  const files = [new File([stored(uri) as BlobPart], name, { type: mime })];
  if (navigator.canShare?.({ files })) {
    try {
      return await navigator.share({ files, title: title ?? undefined });
    } catch (error) {
      if (isAborted(error)) return;
      // Refused, for instance because the press that led here is too long ago.
    }
  }
  download(uri, name);
}
