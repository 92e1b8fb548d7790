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

async function findNamed(names: readonly string[]): Promise<Set<string>> {
  const named = new Set<string>();
  const take = (text: string, pattern: RegExp) => {
    for (const [, source] of text.matchAll(pattern)) named.add(plain(source));
  };
  const read = async (name: string) => textOf((await rows.read([name])).get(name));

  let stores = '';
  // One after the other: together they may be large.
  for (const name of names) {
    if (name.startsWith('text:store:') && name !== GALLERY) stores += await read(name);
    else if (name.startsWith('text:')) take(await read(name), SOURCES);
    else if (name.startsWith('head:')) {
      const { pictures } = JSON.parse((await read(name)) || '{}') as { pictures?: string[] };
      if (pictures) for (const source of pictures) named.add(plain(source));
      else {
        const key = name.slice('head:'.length);
        const pieces = await rows.read([], [`page:${key}:`, `item:${key}:`]);
        for (const piece of pieces.values()) take(textOf(piece), SOURCES);
      }
    }
  }
  take(stores, ADDRESSES);
  const gallery = await read(GALLERY);
  if (gallery)
    take(
      seenIn(gallery, (drawing) => stores.includes(drawing)),
      ADDRESSES,
    );
  return named;
}

export async function freeUnnamedPictures() {
  const names = await rows.names();
  const kept = names.filter((name) => KEPT.test(name));
  const files = FOLDERS.flatMap(listFiles);
  if (kept.length + files.length === 0) return;
  const named = await findNamed(names);
  const isNamed = (source: string) => named.has(plain(source)) || /["\\]/.test(source);
  rows.makeRoom(() => {
    for (const name of kept) {
      const source = name.slice(name.indexOf(':') + 1);
      if (!isNamed(name.startsWith('blob:') ? `kv://${source}` : source)) rows.delete(name);
    }
  });
  for (const file of files) if (!isNamed(file)) removeFile(file);
}
