/**
 * Pictures that nothing names any more. They are looked for at the start of the app, when there is neither an undo step nor
 * a clipboard that could bring them back.
 */
import { CACHE, DOCUMENTS, listFiles, removeFile } from '../../files.ts';
import { type Row, rows } from './rows.ts';

/** Where the app keeps the pictures of its gallery, and what was picked for it. */
const FOLDERS = [`${DOCUMENTS}media/`, `${CACHE}picked/`];
const KEPT = /^(?:picture|shown|blob):/;
const GALLERY = 'text:store:media';

/** In a store: anything that a picture can be found under. */
const ADDRESSES = /((?:[a-z]+:\/\/|\/)[^"\\]+)/gi;
/** In a drawing, which may be a text within a text. */
const SOURCES = /"src\\*":\\*"([^"\\]+)/g;
const plain = (source: string) => source.replace(/^file:\/\//, '');

interface GalleryEntry {
  uri?: unknown;
  drawingId?: unknown;
}

/** Entries of a drawing that is gone for good stay in the gallery's list, but nobody sees them. */
function seenIn(gallery: string, isThere: (drawing: string) => boolean): string {
  const { media = [] }: { media?: GalleryEntry[] } = JSON.parse(gallery);
  return JSON.stringify(media.filter(({ drawingId }) => !drawingId || isThere(String(drawingId))));
}

const textOf = (row: Row | undefined) => (typeof row === 'string' ? row : row && 'start' in row ? row.start : '');

/** Nobody waits for it, and the app is just starting. */
const quietMoment = () =>
  new Promise<void>((resolve) => {
    if (typeof requestIdleCallback === 'function') requestIdleCallback(() => resolve());
    else setTimeout(resolve);
  });

/** Null when somebody has changed a drawing before it was looked at: an undo step may name what it named. */
async function findNamed(names: readonly string[]): Promise<Set<string> | null> {
  const named = new Set<string>();
  const take = (text: string, pattern: RegExp) => {
    for (const [, source] of text.matchAll(pattern)) named.add(plain(source));
  };
  const old: string[] = [];
  for (const [name, head] of await rows.read([], ['head:'])) {
    const { pictures } = JSON.parse(textOf(head) || '{}') as { pictures?: string[] };
    if (pictures) for (const source of pictures) named.add(plain(source));
    else old.push(name.slice('head:'.length));
  }
  const stored = await rows.read([], ['text:store:']);
  const gallery = textOf(stored.get(GALLERY));
  stored.delete(GALLERY);
  const stores = [...stored.values()].map(textOf).join('\n');
  take(stores, ADDRESSES);
  if (gallery)
    take(
      seenIn(gallery, (drawing) => stores.includes(drawing)),
      ADDRESSES,
    );

  // Whole drawings, one after the other: there may be a thousand.
  for (const key of old) {
    await quietMoment();
    const pieces = await rows.read([], [`page:${key}:`, `item:${key}:`]);
    for (const piece of pieces.values()) take(textOf(piece), SOURCES);
  }
  for (const name of names) {
    if (!name.startsWith('text:') || name.startsWith('text:store:')) continue;
    await quietMoment();
    const text = (await rows.read([name])).get(name);
    if (text === undefined) return null;
    take(textOf(text), SOURCES);
  }
  return named;
}

export async function freeUnnamedPictures() {
  const names = await rows.names();
  const kept = names.filter((name) => KEPT.test(name));
  const files = FOLDERS.flatMap(listFiles);
  if (kept.length + files.length === 0) return;
  const named = await findNamed(names);
  if (!named) return;
  const isNamed = (source: string) => named.has(plain(source)) || /["\\]/.test(source);
  rows.makeRoom(() => {
    for (const name of kept) {
      const source = name.slice(name.indexOf(':') + 1);
      if (!isNamed(name.startsWith('blob:') ? `kv://${source}` : source)) rows.delete(name);
    }
  });
  for (const file of files) if (!isNamed(file)) removeFile(file);
}
