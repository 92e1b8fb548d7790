/** Copies of the pictures that items show: an image outlives its file, and a web picture is there again after a restart. */
import { fromBase64 } from '../../base64.ts';
import { loadFile } from '../../files.ts';
import type { PictureShelf } from '../model.ts';
import { rows } from './rows.ts';

const listeners = new Set<(src: string) => void>();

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

export const pictures: PictureShelf = {
  async read(src) {
    if (/^data:/i.test(src)) return fromDataUrl(src);
    if (src.startsWith('kv://')) return bytesAt(`blob:${src.slice(5)}`);
    const isFile = /^(file:\/\/)?\//.test(src);
    return (isFile ? await loadFile(src) : null) ?? bytesAt(`picture:${src}`);
  },
  keep(src, bytes) {
    if (!/^(data:|kv:\/\/)/i.test(src)) rows.set(`picture:${src}`, bytes);
    for (const listener of listeners) listener(src);
  },
  onChange(listener) {
    listeners.add(listener);
    return () => {
      listeners.delete(listener);
    };
  },
};
