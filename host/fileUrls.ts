/** Lets the page show files of the phone's store: an address of the store becomes one that the browser can load. */
import { normalizeUri, onFileChange, readFile } from './files';
import { mimeOf } from './mime';

const urls = new Map<string, string>();
/** Long enough for whoever has the old address to finish loading it. */
const GRACE_MS = 60_000;

onFileChange((name) => {
  const url = urls.get(name);
  if (!url) return;
  urls.delete(name);
  setTimeout(() => URL.revokeObjectURL(url), GRACE_MS);
});

/** Any other address, and that of a missing file, comes back as it is. */
export function showableUrl(uri: string): string {
  if (!/^(file:|content:|\/vyn\/)/.test(uri)) return uri;
  // A view of the phone opens the file before the "?", which lists add so that a picture loads again.
  const name = normalizeUri(readFile(uri) ? uri : uri.replace(/\?[^/]*$/, ''));
  const known = urls.get(name);
  if (known) return known;
  const bytes = readFile(name);
  if (!bytes) return uri;
  const url = URL.createObjectURL(new Blob([bytes as BlobPart], { type: mimeOf(name) }));
  urls.set(name, url);
  return url;
}
