/** The gallery of a shared drawing: everybody in the room has the same pictures to place. */
import type { CollabHub } from '#/lib/collab/hub';
import {
  COLLAB_FILE_SCHEME,
  collabFileUrl,
  fetchCollabImage,
  isRemoteImageSrc,
  uploadCollabImage,
} from '#/lib/collab/media/roomImages';
import type { GalleryItem } from '#/lib/collab/wire';
import { drawingStore } from '#/state/drawingStore';
import { type MediaItem, mediaStore, mediaStoreSetMedia } from '#/state/media/mediaStore';
import { collabStore, whenConnected } from './collabStore';

const TYPES: Record<string, string> = {
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  png: 'image/png',
  gif: 'image/gif',
  webp: 'image/webp',
  heic: 'image/heic',
  heif: 'image/heif',
  avif: 'image/avif',
  bmp: 'image/bmp',
  svg: 'image/svg+xml',
};

/**
 * Drops a query, then looks up what follows the last dot, in lower case: 'cat.PNG?v=2' becomes
 * 'cat.PNG', then 'png', then 'image/png'. A missing name or an unknown ending counts as JPEG.
 */
export const mimeFromName = (name = '') =>
  TYPES[/\.([^.]+)$/.exec(name.split('?')[0]!)?.[1]?.toLowerCase() ?? ''] ?? 'image/jpeg';

/**
 * An item without a drawing counts as part of whichever drawing is active.
 */
const isHere = ({ drawingId }: MediaItem) => !drawingId || drawingId === drawingStore.get('activeId');
const change = (edit: (media: MediaItem[]) => MediaItem[]) => mediaStoreSetMedia(edit(mediaStore.get('media')));
const patch = (id: string, fields: Partial<MediaItem>) =>
  change((media) => media.map((item) => (item.id === id ? { ...item, ...fields } : item)));

/**
 * Ids of pictures on their way to the room. A second call for the same picture returns at once
 * instead of uploading it again.
 */
const announcing = new Set<string>();

/**
 * Tells the room of a picture, once it lies where everybody can get it. What is on the canvas goes first. Meanwhile
 * another connection may have taken the place of the first.
 */
export async function announceMediaAdded(
  getHub: () => CollabHub | null,
  item: MediaItem,
  refuse: (reason: string) => void,
  { republish = false } = {},
) {
  const { isInRoom, roomId, localUserId } = collabStore.getState();
  // A collabFileId marks a picture that has been announced before; only `republish` sends such a
  // one again.
  if (!isInRoom || announcing.has(item.id) || (item.collabFileId && !republish)) return;
  if (!item.remoteSrc && (!item.uri || item.uri.startsWith('kv://'))) return;
  announcing.add(item.id);
  try {
    // Waits out a lost connection, then checks that this is still the room of the start and that
    // the picture is still in the gallery. The upload gets this check too, and it runs once more
    // afterwards, because either may have changed in the meantime.
    const isWanted = async () => {
      await whenConnected(collabStore);
      return collabStore.getState().roomId === roomId && mediaStore.get('media').some(({ id }) => id === item.id);
    };
    // A picture that already has a remote address is announced with it and not uploaded.
    const known = [item.remoteSrc, item.uri].find(isRemoteImageSrc);
    const fileUrl =
      known ?? (await uploadCollabImage(item.uri, { refuse, isWanted, canWait: true, twin: item.pickedUri }));
    if (!fileUrl || !(await isWanted())) return;
    // The id is what follows the scheme; an address with another scheme serves as the id in full.
    const fileId = fileUrl.startsWith(COLLAB_FILE_SCHEME) ? fileUrl.slice(COLLAB_FILE_SCHEME.length) : fileUrl;
    const uploadedBy = localUserId ?? '';
    // Written before the message goes. Should sending fail, the picture still counts as announced,
    // and only a call with `republish` tries again.
    patch(item.id, { collabFileId: fileId, remoteSrc: fileUrl, uploadedBy });
    const { id, name = 'image.jpg', sourceGroup, width, height } = item;
    const picture = { id, name, fileUrl, fileId, mimeType: mimeFromName(item.name), uploadedBy };
    await getHub()?.mediaLibraryItemAdded({ kind: 'media-library-item', ...picture, sourceGroup, width, height });
  } catch (error) {
    console.warn('[MediaSync] announce failed', error);
  } finally {
    announcing.delete(item.id);
  }
}

export async function publishMediaLibrary(getHub: () => CollabHub | null, refuse: (reason: string) => void) {
  await mediaStore.whenHydrated();
  // Goes through the list as it was at the start, one picture after another, so at most one upload
  // of this loop runs at a time.
  for (const item of mediaStore.get('media').filter(isHere)) {
    await announceMediaAdded(getHub, item, refuse, { republish: true });
  }
}

export async function applyPeerMediaItem(item: GalleryItem, senderId = '') {
  const { fileId, fileUrl, name, width, height, sourceGroup } = item;
  // Anything else would name a file of this device.
  if (!fileId || !isRemoteImageSrc(fileUrl)) return;
  await mediaStore.whenHydrated();
  // The same file may already lie in other drawings. Nothing is awaited between this look and the
  // adding below, so two deliveries of one picture can not both add it.
  const same = mediaStore.get('media').filter(({ collabFileId }) => collabFileId === fileId);
  if (same.some(isHere)) return;
  const address = collabFileUrl(fileUrl);
  // A copy that another drawing has on this device is used again, which saves the download.
  const local = same.find(({ uri }) => !isRemoteImageSrc(uri))?.uri;
  const added: MediaItem = {
    id: `pm${Date.now().toString(36)}${Math.random().toString(36).slice(2, 7)}`,
    uri: local ?? address,
    name,
    width,
    height,
    sourceGroup,
    createdAt: Date.now(),
    drawingId: drawingStore.get('activeId'),
    collabFileId: fileId,
    remoteSrc: fileUrl,
    uploadedBy: item.uploadedBy || senderId,
  };
  // Added with the server's address first, so the picture shows while its file is still being
  // fetched.
  change((media) => [...media, added]);
  if (local) return;
  // Without it the gallery shows the picture from the server.
  const path = await fetchCollabImage(fileUrl).catch(() => null);
  // Finds the item by id, so nothing happens if it was removed during the download.
  if (path) patch(added.id, { uri: `file://${path}` });
}

/** Only from the room's own drawing: a private gallery is nobody else's business. */
export function applyPeerMediaRemoved(fileId: string) {
  const activeId = drawingStore.get('activeId');
  // Stricter than isHere: while a drawing is active, an item without a drawing stays.
  const isGone = (item: MediaItem) => item.collabFileId === fileId && item.drawingId === activeId;
  if (mediaStore.get('media').some(isGone)) change((media) => media.filter((item) => !isGone(item)));
}

export function applyPeerMediaRenamed(fileId: string, name: string) {
  if (!fileId || !name) return;
  // Unlike a removal, a new name reaches the copies in all drawings.
  change((media) => media.map((item) => (item.collabFileId === fileId ? { ...item, name } : item)));
}
