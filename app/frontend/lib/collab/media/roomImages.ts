/** Pictures on a shared canvas lie on the server: who adds one uploads it once, everybody else downloads it once. */
import { API_BASE_URL, ApiError, apiJson } from '#/lib/api';
import { bytesToBase64 } from '#/lib/base64';
import { download } from '#/lib/download';
import type { ImageRecord } from '#/lib/drawingDocument/remoteImages';
import { pause, systemClock } from '#/lib/time/clock';
import { type VynEngine, VynFs } from '#/native-package';
import { fnv1a64Hex } from '../chain';

export const COLLAB_FILE_SCHEME = 'collab://files/';
const LARGEST_IMAGE = 7 * 1024 * 1024;

const TYPES: Record<string, string> = {
  png: 'image/png',
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  webp: 'image/webp',
  gif: 'image/gif',
  avif: 'image/avif',
  bmp: 'image/bmp',
};

/** On a server that everybody in the room can reach. */
export const isRemoteImageSrc = (source: string | null | undefined): boolean =>
  Boolean(source) && (source!.startsWith(COLLAB_FILE_SCHEME) || /^https?:\/\//i.test(source!));

export const collabFileUrl = (source: string) =>
  source.startsWith(COLLAB_FILE_SCHEME)
    ? // The id comes from a peer and must not lead to another path.
      `${API_BASE_URL}/files/download/${encodeURIComponent(source.slice(COLLAB_FILE_SCHEME.length))}`
    : source;

const extensionOf = (path: string) => /\.([a-z0-9]{2,5})$/i.exec(path.split('?')[0]!)?.[1]?.toLowerCase() ?? '';

function extensionFor(contentType: string | null, otherwise = 'img'): string {
  const type = (contentType ?? '').toLowerCase();
  const known = ['png', 'jpeg', 'jpg', 'webp', 'gif', 'avif', 'bmp'].find((each) => type.includes(each));
  return known === 'jpeg' ? 'jpg' : (known ?? otherwise);
}

/** Drawings name a file without its scheme, the gallery with it. */
const pathOf = (source: string) => source.replace(/^file:\/\//, '');

/** From files of this device to where the room finds them. */
const uploaded = new Map<string, string>();

/** What everybody in the room can show under; null for what is yet to be uploaded. */
export const sharedSource = (source: string): string | null =>
  isRemoteImageSrc(source) || source.startsWith('lab://') ? source : (uploaded.get(pathOf(source)) ?? null);

/** An earlier run of the app has uploaded it. */
export const rememberShared = (source: string, shared: string) => void uploaded.set(pathOf(source), shared);

export interface Upload {
  /** Why a picture stays on this device, in words to show. */
  refuse(reason: string): void;
  /** Answers once the room can be reached: by then the picture may be gone, or the room left. */
  isWanted(): Promise<boolean>;
  /** Goes when nothing else does. */
  canWait?: boolean;
  /** Another file with the same picture: one of them is enough. */
  twin?: string;
}

type Work = () => Promise<unknown>;
const waiting: Work[] = [];
const waitingLonger: Work[] = [];
const takeNext = () => waiting.shift() ?? waitingLonger.shift();
let isUploading = false;

async function uploadAll() {
  if (isUploading) return;
  isUploading = true;
  for (let next = takeNext(); next; next = takeNext()) await next().catch(() => {});
  isUploading = false;
}

/**
 * Uploads go one after another: side by side, all of them would come late. Null when the picture can't be shared,
 * undefined when nobody wants it any more.
 */
export function uploadCollabImage(source: string, options: Upload): Promise<string | null | undefined> {
  return new Promise((resolve) => {
    const work = () => {
      const result = upload(source, options);
      resolve(result);
      return result;
    };
    (options.canWait ? waitingLonger : waiting).push(work);
    void uploadAll();
  });
}

async function upload(source: string, { refuse, isWanted, twin = source }: Upload) {
  if (!(await isWanted())) return undefined;
  const known = sharedSource(source) ?? sharedSource(twin);
  if (known) return known;
  if (source.startsWith('kv://')) {
    refuse("Pasted images can't be shared yet. Import it as a file to share.");
    return null;
  }
  try {
    const base64Content = await VynFs.readAsStringAsync(`file://${pathOf(source)}`, { encoding: 'base64' });
    if (!base64Content) return null;
    if (Math.floor((base64Content.length * 3) / 4) > LARGEST_IMAGE) {
      refuse('Larger than 7 MB. Use a smaller image to share it in the room.');
      return null;
    }
    const extension = extensionOf(source) || 'png';
    const contentType = TYPES[extension] ?? 'application/octet-stream';
    const file = { fileName: `image.${extension}`, contentType, base64Content };
    const body = JSON.stringify({ ...file, storageType: 1, accessLevel: 1, category: 'collab-images' });
    const send = async () => {
      const reply = await apiJson<{ fileId?: string } | undefined>('/files/upload', { method: 'POST', body });
      return reply?.fileId ?? null;
    };
    const fileId = await persist(send, isWanted);
    if (fileId === undefined) return undefined;
    if (!fileId) throw new Error('The server gave no file id');
    rememberShared(source, COLLAB_FILE_SCHEME + fileId);
    return COLLAB_FILE_SCHEME + fileId;
  } catch (error) {
    console.warn('[collab] an image was not uploaded', error);
    refuse('Upload to the room failed. Check the connection and re-add the image.');
    return null;
  }
}

const MOST_TRIES = 5;
/** A connection that is lost may look as if it stood for half a minute. */
const RETRY_MS = 10_000;

/** Tries again where no answer came. Undefined when nobody wants it any more. */
async function persist<T>(request: () => Promise<T>, isWanted = async () => true): Promise<T | undefined> {
  for (let tries = 1; ; tries += 1) {
    try {
      return await request();
    } catch (error) {
      if (error instanceof ApiError || tries === MOST_TRIES) throw error;
      await pause(systemClock, RETRY_MS);
      if (!(await isWanted())) return undefined;
    }
  }
}

/** Files by key, and the address that each key stands for. */
const downloaded = new Map<string, { address: string; path: Promise<string> }>();

/** Web addresses often differ only at their beginning. */
function keyOf(source: string, address: string): string {
  if (source.startsWith(COLLAB_FILE_SCHEME)) return encodeURIComponent(source.slice(COLLAB_FILE_SCHEME.length));
  const key = encodeURIComponent(address).slice(-64);
  const holder = downloaded.get(key);
  return holder && holder.address !== address ? `${key}-${fnv1a64Hex(address)}` : key;
}

/** The path of the picture's file, once it is here: the canvas and the gallery share it. */
export function fetchCollabImage(source: string): Promise<string> {
  const address = collabFileUrl(source);
  const key = keyOf(source, address);
  const known = downloaded.get(key);
  if (known) return known.path;
  const path = downloadTo(key, address);
  downloaded.set(key, { address, path });
  path.catch(() => downloaded.delete(key));
  return path;
}

async function downloadTo(key: string, address: string): Promise<string> {
  const reply = await persist(() => download(address));
  if (!reply?.ok) throw new Error(`The picture was not found: ${reply?.status}`);
  const extension = extensionFor(reply.headers.get('Content-Type'), extensionOf(address) || 'png');
  const folder = `${await VynFs.cacheDirectoryAsync()}collab/`;
  // It may be there already.
  await VynFs.makeDirectoryAsync(folder, { intermediates: true }).catch(() => {});
  const file = `${folder}${key}.${extension}`;
  await VynFs.writeAsStringAsync(file, bytesToBase64(new Uint8Array(await reply.arrayBuffer())), {
    encoding: 'base64',
  });
  return pathOf(file);
}

/** False: the item stays an empty box. */
export async function fillRemoteImage(engine: VynEngine, itemId: number, { src }: Pick<ImageRecord, 'src'>) {
  if (!(itemId > 0) || !engine.loadItemImageFile) return false;
  return engine.loadItemImageFile(itemId, await fetchCollabImage(src)) > 0;
}
