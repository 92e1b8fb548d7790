/**
 * The pictures that items show, each kept once: in the app's own file while there is one, else here. So an image outlives
 * its file, and a web picture is there again after a restart.
 */
import { fromBase64 } from '../../base64.ts';
import { DOCUMENTS, keepFilesAgain, listFiles, loadFile, normalizeUri } from '../../files.ts';
import type { PictureShelf } from '../model.ts';
import { rows } from './rows.ts';

const listeners = new Set<(src: string) => void>();

/** Bytes of a picture, by its source. */
const OWN = 'picture:';
/** The file that holds a picture, by its source. */
const IN_FILE = 'shown:';

function fromDataUrl(src: string): Uint8Array | null {
  const comma = src.indexOf(',');
  const content = src.slice(comma + 1);
  try {
    return /;base64$/i.test(src.slice(0, comma))
      ? fromBase64(content)
      : new TextEncoder().encode(decodeURIComponent(content));
  } catch {
    // A broken address has no picture.
    return null;
  }
}

async function bytesAt(row: string): Promise<Uint8Array | null> {
  const bytes = (await rows.read([row])).get(row);
  return bytes instanceof Uint8Array ? bytes : null;
}

async function keptFor(src: string): Promise<Uint8Array | null> {
  const own = await bytesAt(OWN + src);
  if (own) return own;
  const file = (await rows.read([IN_FILE + src])).get(IN_FILE + src);
  return typeof file === 'string' ? loadFile(file) : null;
}

export const pictures: PictureShelf = {
  async read(src) {
    if (/^data:/i.test(src)) return fromDataUrl(src);
    if (src.startsWith('kv://')) return bytesAt(`blob:${src.slice(5)}`);
    const isFile = /^(file:\/\/)?\//.test(src);
    return (isFile ? await loadFile(src) : null) ?? keptFor(src);
  },
  keep(src, bytes, file) {
    if (file && normalizeUri(file).startsWith(DOCUMENTS)) {
      rows.set(IN_FILE + src, file);
      rows.delete(OWN + src);
    } else if (!/^(data:|kv:\/\/)/i.test(src)) rows.set(OWN + src, bytes);
    for (const listener of listeners) listener(src);
  },
  onChange(listener) {
    listeners.add(listener);
    return () => {
      listeners.delete(listener);
    };
  },
};

rows.onCleared(keepFilesAgain);

/** Before the app removes a file or folder: pictures that some item may still show stay. */
export async function takeOverPictures(uri: string) {
  const going = new Set([normalizeUri(uri), ...listFiles(uri)]);
  for (const [row, file] of await rows.read([], [IN_FILE])) {
    if (typeof file !== 'string' || !going.has(normalizeUri(file))) continue;
    const bytes = await loadFile(file);
    if (bytes) rows.set(OWN + row.slice(IN_FILE.length), bytes);
    rows.delete(row);
  }
}
