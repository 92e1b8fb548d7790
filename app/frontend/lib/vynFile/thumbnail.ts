import { type VynEngine, VynFs } from '#/native-package';
import { base64ToBytes, bytesToBase64 } from '../base64';
import { uniqueTime } from '../time/uniqueTime';

const LONGEST_SIDE = 640;
const WEBP_QUALITY = 55;
const AVIF_QUALITY = 45;
/** In base64 characters. A larger picture is not worth its place in the file. */
const LARGEST = 40_000;

const BASE64 = { encoding: 'base64' } as const;

async function asWebp(uri: string): Promise<string> {
  if (uri.startsWith('data:')) return '';
  const file = `${await VynFs.cacheDirectoryAsync()}vyn-thumb-${uniqueTime().toString(36)}.webp`;
  const options = { format: 'webp', quality: WEBP_QUALITY, maxDim: LONGEST_SIDE };
  if (!(await VynFs.transcodeImageAsync(uri, file, options))) return '';
  try {
    return await VynFs.readAsStringAsync(file, BASE64);
  } finally {
    await VynFs.deleteAsync(file);
  }
}

function asAvif(engine: Pick<VynEngine, 'transcodeToAvif'>, thumbnail: string): string {
  const avif = engine.transcodeToAvif?.(base64ToBytes(thumbnail), AVIF_QUALITY, LONGEST_SIDE);
  return avif?.byteLength ? bytesToBase64(new Uint8Array(avif)) : '';
}

/** The drawing's picture for its file, as small as this device can make it; undefined without one. */
export async function readThumbnail(engine: Pick<VynEngine, 'transcodeToAvif'>, uri: string | undefined) {
  if (!uri) return undefined;
  let thumbnail: string;
  try {
    thumbnail = uri.startsWith('data:') ? uri.slice(uri.indexOf(',') + 1) : await VynFs.readAsStringAsync(uri, BASE64);
  } catch {
    return undefined; // Its file is gone; the drawing is what matters.
  }
  try {
    const smaller = (await asWebp(uri)) || asAvif(engine, thumbnail);
    if (smaller && smaller.length < thumbnail.length) thumbnail = smaller;
  } catch {
    // The picture as it is serves as well.
  }
  return thumbnail.length <= LARGEST ? thumbnail || undefined : undefined;
}
