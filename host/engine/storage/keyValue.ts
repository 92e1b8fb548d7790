/** The app's key-value store. A saved drawing reads as one text, like any other. */
import { fromBase64, toBase64 } from '../../base64.ts';
import { wholeText } from '../documents/wholeText.ts';
import { openEngineStore, rows } from './rows.ts';
import { forgetDrawing, savedDrawing } from './savedDrawings.ts';

export const keyValue = {
  async get(key: string): Promise<string | null> {
    await openEngineStore();
    const text = rows.get(`text:${key}`);
    if (typeof text === 'string') return text;
    const saved = savedDrawing(key);
    return saved ? wholeText(saved) : null;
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
    const bytes = rows.get(`blob:${key}`);
    return bytes instanceof Uint8Array ? toBase64(bytes) : '';
  },
  putBlob(key: string, base64: string) {
    try {
      rows.set(`blob:${key}`, fromBase64(base64));
    } catch (error) {
      console.error(`No Base64 for the blob "${key}"`, error);
    }
  },
};
