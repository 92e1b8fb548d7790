/** Hands files of the phone's store over to the person at the browser. */
import { loadFile } from '../files';
import { mimeOf } from '../mime';

/** Until the browser has taken the download over. */
const TAKEN_MS = 60_000;

/** The person closed the dialog. */
export const isAborted = (error: unknown) => error instanceof DOMException && error.name === 'AbortError';

function nameOf(uri: string) {
  return uri.slice(uri.lastIndexOf('/') + 1);
}

async function stored(uri: string): Promise<Uint8Array> {
  const bytes = await loadFile(uri);
  if (!bytes) throw new Error(`Can't read ${uri}`);
  return bytes;
}

export async function download(uri: string, name: string) {
  const link = document.createElement('a');
  link.href = URL.createObjectURL(new Blob([(await stored(uri)) as BlobPart], { type: mimeOf(name) }));
  link.download = name;
  link.click();
  setTimeout(() => URL.revokeObjectURL(link.href), TAKEN_MS);
}

/** The browser's share dialog when it takes files, else a download, named by the title when that has an extension. */
export async function shareFile(uri: string, mime: string, title: string | null) {
  const name = title && /\.\w+$/.test(title) ? title : nameOf(uri);
  const files = [new File([(await stored(uri)) as BlobPart], name, { type: mime })];
  if (navigator.canShare?.({ files })) {
    try {
      return await navigator.share({ files, title: title ?? undefined });
    } catch (error) {
      if (isAborted(error)) return;
      // Refused, for instance because the press that led here is too long ago.
    }
  }
  await download(uri, name);
}
