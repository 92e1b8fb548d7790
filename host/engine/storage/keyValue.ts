/** The app's key-value store. A saved drawing reads as one text, like any other. */
import { fromBase64, toBase64 } from '../../base64.ts';
import { wholeText } from '../wholeDrawings/wholeText.ts';
import { rows } from './rows.ts';
import { fetchDrawing, forgetDrawing, peekDrawing } from './savedDrawings.ts';

/**
 * Blobs that a drawing in memory names: whoever packs it asks for them without waiting. They are few, since pictures
 * come as files.
 */
const blobs = new Map<string, Uint8Array>();

async function fetchBlobs(texts: Iterable<string>) {
  const names = new Set<string>();
  for (const text of texts) {
    for (const [, key] of text.matchAll(/kv:\/\/([^"\\]+)/g)) if (!blobs.has(key)) names.add(`blob:${key}`);
  }
  if (names.size === 0) return;
  for (const [name, bytes] of await rows.read([...names])) blobs.set(name.slice(5), bytes as Uint8Array);
}

export const keyValue = {
  async get(key: string): Promise<string | null> {
    const name = `text:${key}`;
    const text = (await rows.read([name])).get(name);
    if (typeof text === 'string') {
      await fetchBlobs([text]);
      return text;
    }
    const saved = await peekDrawing(key);
    if (!saved) return null;
    const whole = wholeText(saved);
    await fetchBlobs([whole]);
    return whole;
  },
  /** Reads a saved drawing in, so that it can be opened at once; false when there is none of the engine's own form. */
  async fetch(key: string): Promise<boolean> {
    const saved = await fetchDrawing(key);
    if (saved) await fetchBlobs(saved.texts());
    return saved !== null;
  },
  set(key: string, text: string) {
    rows.mustAccept();
    rows.set(`text:${key}`, String(text));
    forgetDrawing(key);
  },
  /** Always taken. */
  delete(key: string) {
    rows.makeRoom(() => {
      rows.delete(`text:${key}`);
      forgetDrawing(key);
    });
  },
  getBlob(key: string): string {
    const bytes = blobs.get(key);
    return bytes ? toBase64(bytes) : '';
  },
  putBlob(key: string, base64: string) {
    try {
      const bytes = fromBase64(base64);
      blobs.set(key, bytes);
      rows.set(`blob:${key}`, bytes);
    } catch (error) {
      console.error(`No Base64 for the blob "${key}"`, error);
    }
  },
};
