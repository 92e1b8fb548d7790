/** The pictures and documents that were brought in for each drawing. */
import { uniqueTime } from '#/lib/time/uniqueTime';
import { createVynStore, type VynEngine } from '#/native-package';
import { contentKey, drawingStore } from '../drawingStore';

export interface MediaItem {
  id: string;
  /** A file; the server's address while a peer's picture isn't here yet. */
  uri: string;
  /** The file it was copied from. The canvas shows that one when the picture was placed before there was a copy. */
  pickedUri?: string;
  name?: string;
  width?: number;
  height?: number;
  createdAt: number;
  /** "" shows it in every drawing. */
  drawingId: string;
  /** What the room knows of it. */
  collabFileId?: string;
  remoteSrc?: string;
  uploadedBy?: string;
  sourceGroup?: string;
}

export interface MediaDoc {
  id: string;
  name: string;
  /** Its extension, in lower case. */
  kind: string;
  size?: number;
  pages: { id: string; uri: string }[];
  createdAt: number;
  drawingId: string;
}

/** Both lists oldest first. Add to them only after `whenHydrated`. */
export const mediaStore = createVynStore(
  'media',
  { media: [] as MediaItem[], docs: [] as MediaDoc[] },
  { persist: true },
);

export const mediaStoreSetMedia = (media: MediaItem[]) => mediaStore.set('media', media);

/** Pictures that came inside a document file. */
export function registerImportedMedia(
  entries: readonly Omit<MediaItem, 'id' | 'createdAt' | 'drawingId'>[],
  drawingId: string,
) {
  if (entries.length === 0) return;
  const createdAt = uniqueTime();
  const items = entries.map((entry, place) => ({
    ...entry,
    id: `m${createdAt.toString(36)}${place}`,
    createdAt,
    drawingId,
  }));
  mediaStoreSetMedia([...mediaStore.get('media'), ...items]);
}

/** Whether a gallery or any drawing still shows the picture. */
export async function isPictureInUse(engine: VynEngine, uri: string): Promise<boolean> {
  if (mediaStore.get('media').some((item) => item.uri === uri)) return true;
  // Drawings name files with and without their scheme.
  const path = uri.replace(/^file:\/\//, '');
  if (engine.getAllStrokesPayload?.().includes(path)) return true;
  for (const { id } of drawingStore.get('list')) {
    if ((await engine.kvGet?.(contentKey(id)))?.includes(path)) return true;
  }
  return false;
}

let offer: (item: MediaItem) => Promise<unknown> = async () => {};

/** Rooms know how to share a picture, and register that here. */
export function offerNewMediaWith(next: typeof offer) {
  offer = next;
}

/** Offers a new picture to the room; without one nothing happens. */
export function offerNewMedia(item: MediaItem) {
  offer(item).catch((error) => console.warn('[MediaSync] a picture was not shared', error));
}
