/** The pictures that travel inside a document file. */
import { type VynEngine, VynFs } from '#/native-package';
import { base64ToBytes, bytesToBase64 } from '../base64';
import type { StoredItem } from '../drawingDocument/applyItem';
import { parseElementsWith } from '../drawingDocument/elements';
import type { VynAssets } from './body';

const KV = 'kv://';

/**
 * What an item of a received file may name as its picture. Anything else lies on this device, and sharing the drawing
 * would read it: private files would leave with the next copy.
 */
export const isForeignSourceAllowed = (src: string) => /^(lab|collab|https?):\/\/|^data:/i.test(src);

const startsWith = (bytes: Uint8Array, at: number, ...expected: number[]) =>
  expected.every((byte, place) => bytes[at + place] === byte);

/** By the first bytes; "png" for what is unknown. */
export function sniffImageExt(base64: string): { ext: string; type: string } {
  const bytes = base64ToBytes(base64.slice(0, 32));
  if (bytes.length >= 12 && startsWith(bytes, 4, 0x66, 0x74, 0x79, 0x70)) return { ext: 'avif', type: 'image/avif' };
  if (startsWith(bytes, 0, 0x89, 0x50)) return { ext: 'png', type: 'image/png' };
  if (startsWith(bytes, 0, 0x52, 0x49) && startsWith(bytes, 8, 0x57, 0x45)) return { ext: 'webp', type: 'image/webp' };
  if (startsWith(bytes, 0, 0xff, 0xd8)) return { ext: 'jpg', type: 'image/jpeg' };
  return { ext: 'png', type: 'image/png' };
}

function isImage(base64: string): boolean {
  const bytes = base64ToBytes(base64.slice(0, 32));
  const isGif = startsWith(bytes, 0, 0x47, 0x49, 0x46, 0x38);
  const isBmp = startsWith(bytes, 0, 0x42, 0x4d);
  return isGif || isBmp || startsWith(bytes, 0, 0x89, 0x50) || sniffImageExt(base64).ext !== 'png';
}

const plainPath = (uri: string) => uri.replace(/^file:\/\//i, '');

/** An item may name any file of this device: only pictures that the app keeps itself go along. */
async function readImageFile(src: string): Promise<string> {
  const path = plainPath(src);
  const folders = [`${await VynFs.documentDirectoryAsync()}media/`, await VynFs.cacheDirectoryAsync()].map(plainPath);
  const leavesFolder = /(^|[/\\])(\.|%2e)+([/\\]|%2f|$)/i.test(path);
  if (leavesFolder || !folders.some((folder) => path.startsWith(folder))) return '';
  const base64 = await VynFs.readAsStringAsync(`file://${path}`, { encoding: 'base64' });
  return isImage(base64) ? base64 : '';
}

async function readImage(src: string): Promise<string> {
  if (!/^(data|blob):/i.test(src)) return readImageFile(src);
  const reply = await fetch(src);
  return bytesToBase64(new Uint8Array(await reply.arrayBuffer()));
}

/** What cannot be read stays behind: the item keeps its source, and a server or lab may still know it. */
export async function collectImageAssets(
  engine: Pick<VynEngine, 'kvGetBlobBase64'>,
  document: { itemsPayloadJson: string },
): Promise<VynAssets> {
  const images = new Map<string, string>();
  const kv = new Map<string, string>();
  const items = parseElementsWith<StoredItem>(document.itemsPayloadJson, /"kind":\s*"image"/);
  const sources = new Set(items.flatMap(({ src }) => src || []));
  for (const src of sources) {
    try {
      const isBlob = src.startsWith(KV);
      const base64 = isBlob ? engine.kvGetBlobBase64?.(src.slice(KV.length)) : await readImage(src);
      if (base64) isBlob ? kv.set(src.slice(KV.length), base64) : images.set(src, base64);
    } catch {
      // Left out, as above.
    }
  }
  return { images: Object.fromEntries(images), kv: Object.fromEntries(kv) };
}
