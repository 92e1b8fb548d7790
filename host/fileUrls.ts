/**
 * Lets the page show files of the phone's store, and pictures that others have put on the web: each is looked through, and
 * gets an address that the browser can load.
 */
import { isPictureBearable } from './engine/document/bearablePicture';
import { holdFile, isFile, loadFile, normalizeUri, onFileChange } from './files';
import { mimeOf } from './mime';

/** Long enough for whoever has the old address to finish loading it. */
const GRACE_MS = 10_000;
/** Stands for a picture that is missing, or refused: the view tells that it can't be loaded. */
export const NO_PICTURE = 'data:,';

const isFileAddress = (uri: string) => /^(file:|content:|\/vyn\/)/.test(uri);

/** What the app brings along itself needs no look; anybody in a room may have put the rest there. */
function isForeign(uri: string): boolean {
  if (!/^https?:/i.test(uri) || !URL.canParse(uri)) return false;
  const { origin, pathname } = new URL(uri);
  return origin !== location.origin || pathname.startsWith('/files/download/');
}

/** Undefined for what would end the page. */
const addressOf = (bytes: Uint8Array, type: string) =>
  isPictureBearable(bytes) ? URL.createObjectURL(new Blob([bytes as BlobPart], { type })) : undefined;

/** Somebody may still be loading from it. */
function letGo(url: string | undefined) {
  if (url) setTimeout(() => URL.revokeObjectURL(url), GRACE_MS);
}

/** A view of the phone opens the file before the "?", which lists add so that a picture loads again. */
const fileNameOf = (uri: string) => normalizeUri(isFile(uri) ? uri : uri.replace(/\?[^/]*$/, ''));

/** The picture's one address for `showPicture`; undefined when the browser may load it as it is. */
export function pictureNameOf(uri: string): string | undefined {
  if (isFileAddress(uri)) return fileNameOf(uri);
  return isForeign(uri) ? uri : undefined;
}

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
 * Tells the address under which the browser finds a file, and again after each change; undefined while there is none, or
 * one that would end the page. It holds until the answer is called.
 */
function showFile(name: string, show: (url: string | undefined) => void): () => void {
  let url: string | undefined;
  let isShown = true;
  const update = async () => {
    if (!isShown) return;
    const bytes = await loadFile(name);
    if (!isShown) return;
    letGo(url);
    url = bytes ? addressOf(bytes, mimeOf(name)) : undefined;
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

function showForeign(uri: string, show: (url: string | undefined) => void): () => void {
  let url: string | undefined;
  let isShown = true;
  const load = async () => {
    const reply = await fetch(uri, { credentials: 'omit', referrerPolicy: 'no-referrer' });
    const bytes = new Uint8Array(await reply.arrayBuffer());
    if (reply.ok && isShown) url = addressOf(bytes, reply.headers.get('Content-Type') ?? '');
  };
  // Out of reach is as good as missing.
  const end = () => isShown && show(url);
  load().then(end, end);
  return () => {
    isShown = false;
    letGo(url);
  };
}

export const showPicture = (name: string, show: (url: string | undefined) => void) =>
  isFileAddress(name) ? showFile(name, show) : showForeign(name, show);

/** For one use. Any other address stays as it is. */
export async function withFileUrl<T>(uri: string, use: (url: string) => Promise<T>): Promise<T> {
  const name = pictureNameOf(uri);
  if (name === undefined) return use(uri);
  let end = () => {};
  const url = await new Promise<string | undefined>((found) => {
    end = showPicture(name, found);
  });
  return use(url ?? NO_PICTURE).finally(end);
}
