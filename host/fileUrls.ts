/** Lets the page show files of the phone's store: an address of the store becomes one that the browser can load. */
import { isPictureBearable } from './engine/document/bearablePicture';
import { holdFile, isFile, loadFile, normalizeUri, onFileChange } from './files';
import { mimeOf } from './mime';

/** Long enough for whoever has the old address to finish loading it. */
const GRACE_MS = 10_000;

export const isFileAddress = (uri: string) => /^(file:|content:|\/vyn\/)/.test(uri);

/** A view of the phone opens the file before the "?", which lists add so that a picture loads again. */
export const fileNameOf = (uri: string) => normalizeUri(isFile(uri) ? uri : uri.replace(/\?[^/]*$/, ''));

/** A list that scrolls fast asks for more than anybody sees: what is no longer wanted when its turn comes is left out. */
const AT_ONCE = 4;
const waiting: (() => Promise<void>)[] = [];
let running = 0;

async function inTurn(load: () => Promise<void>) {
  waiting.push(load);
  if (running >= AT_ONCE) return;
  running++;
  // What was asked for last is most likely in sight.
  for (let next = waiting.pop(); next; next = waiting.pop()) await next();
  running--;
}

/**
 * Tells the address under which the browser finds a file, and again after each change; undefined while there is none,
 * or one that would end the page.
 * It holds until the answer is called.
 */
export function showFile(name: string, show: (url: string | undefined) => void): () => void {
  let url: string | undefined;
  let isShown = true;
  const letGo = (old: string | undefined) => {
    if (old) setTimeout(() => URL.revokeObjectURL(old), GRACE_MS);
  };
  const update = async () => {
    if (!isShown) return;
    const bytes = await loadFile(name);
    if (!isShown) return;
    letGo(url);
    const isShowable = bytes && isPictureBearable(bytes);
    url = isShowable ? URL.createObjectURL(new Blob([bytes as BlobPart], { type: mimeOf(name) })) : undefined;
    show(url);
  };
  const release = holdFile(name);
  const stop = onFileChange((changed) => changed === name && void update());
  void inTurn(update);
  return () => {
    isShown = false;
    stop();
    release();
    letGo(url);
  };
}

/** For one use. Any other address, and that of a missing file, stays as it is. */
export async function withFileUrl<T>(uri: string, use: (url: string) => Promise<T>): Promise<T> {
  if (!isFileAddress(uri)) return use(uri);
  let end = () => {};
  const url = await new Promise<string | undefined>((found) => {
    end = showFile(fileNameOf(uri), found);
  });
  return use(url ?? uri).finally(end);
}
