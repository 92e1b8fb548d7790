/** Pictures of the canvas that are still on their way: to the room, or from it. Until then their places are empty. */
import { type RoomChange, writtenItems } from '#/lib/collab/changes';
import type { CollabHub } from '#/lib/collab/hub';
import type { WireImage, WireItem } from '#/lib/collab/wire';
import type { DocumentItem } from '#/native-package';
import { whenConnected } from '../collabStore';
import type { SharedCanvas } from './sharedCanvas';

export interface RoomImages {
  /** What the others can show the picture under; null for what is yet to be uploaded. */
  sharedSource(source: string): string | null;
  /**
   * Null, and the user knows why, when the picture can't be shared; undefined when it is no longer wanted by the time
   * that it is its turn.
   */
  upload(source: string, isWanted: () => Promise<boolean>): Promise<string | null | undefined>;
  /** The room has this picture of ours under another name. */
  remember?(source: string, shared: string): void;
  /** What this device has stored of the drawing. */
  stored?(): Promise<DocumentItem[]>;
  /** Settles when the picture is here. */
  fetch?(source: string): Promise<unknown>;
}

interface Parts {
  canvas: SharedCanvas;
  images: RoomImages;
  /** What the engine says of an item; null when it is gone. */
  read(local: number): Record<string, unknown> | null;
  /** The same in the words of the room. */
  describe(local: number, wire: string): WireItem | null;
  send(call: (hub: CollabHub) => Promise<unknown>): void;
}

export function createPictures({ canvas, images, read, describe, send }: Parts) {
  const { items, store } = canvas;
  /** The room has only their places. */
  const lacking = new Set<string>();
  const uploading = new Set<string>();
  const coming = new Set<string>();

  const look = (wire: string) => read(items.localOf(wire) ?? 0);
  const sourceOf = (wire: string) => look(wire)?.src as string | undefined;

  /** Nobody waits for the pictures of those who have left. They bring them when they come back. */
  function tell() {
    const here = new Set(store.getState().participants.map(({ userId }) => userId));
    const picturesUnderWay = [...lacking].filter((id) => here.has(look(id)?.owner as string)).length + coming.size;
    if (store.getState().picturesUnderWay !== picturesUnderWay) store.setState({ picturesUnderWay });
  }
  store.subscribe(({ participants }, before) => {
    if (participants !== before.participants) tell();
  });

  async function upload(wire: string) {
    const src = sourceOf(wire);
    if (!src || uploading.has(wire)) return;
    uploading.add(wire);
    const shared = await images.upload(src, async () => {
      await whenConnected(store);
      return lacking.has(wire) && look(wire) !== null;
    });
    uploading.delete(wire);
    // Where the canvas is being filled anew, it is asked for again.
    if (shared === undefined || !lacking.has(wire)) return;
    lacking.delete(wire);
    tell();
    const local = items.localOf(wire) ?? 0;
    const item = describe(local, wire) as WireImage | null;
    if (item && shared) send((hub) => hub.sendStroke({ ...item, src: shared }));
    else if (item) {
      send((hub) => hub.removeStrokes([wire]));
      canvas.keepHere(local);
    }
  }

  /** Who has left the room, and started the app again, comes back to an empty place of their own. */
  async function findStored() {
    for (const item of (await images.stored?.()) ?? []) {
      if (item.kind !== 'image' || !item.src || !lacking.has(item.id) || sourceOf(item.id)) continue;
      const local = items.localOf(item.id)!;
      canvas.apply((engine) => {
        engine.setItemImageSrc(local, item.src);
        engine.loadItemImageFile?.(local, item.src);
      });
    }
  }

  function hearOf({ id, src, pending }: WireImage) {
    if (pending) {
      lacking.add(id);
      // Somebody has removed the place of a picture that lies here, and brought it back.
      if (!canvas.isCatchingUp) void upload(id);
      return;
    }
    lacking.delete(id);
    const own = sourceOf(id);
    if (own && own !== src) images.remember?.(own, src);
    if (own !== src || !images.fetch || src.startsWith('lab://')) return;
    coming.add(id);
    const end = () => {
      coming.delete(id);
      tell();
    };
    images.fetch(src).then(end, end);
  }

  /** These items are gone. */
  function drop(ids: readonly string[]) {
    for (const id of ids) lacking.delete(id);
    tell();
  }

  return {
    /** The item as the room gets it at once: where nobody else can see the picture yet, with an empty place. */
    placeOf(item: WireImage): WireImage {
      const src = images.sharedSource(item.src);
      if (src) return { ...item, src };
      lacking.add(item.id);
      tell();
      return { ...item, pending: true };
    },
    upload,
    /** All that lie on this device, also those of an earlier run of the app. */
    async uploadAll() {
      const { localUserId, hostId } = store.getState();
      const isOwn = (id: string) => look(id)?.owner === localUserId;
      if ([...lacking].some((id) => isOwn(id) && !sourceOf(id))) await findStored();
      for (const id of lacking) if (localUserId === hostId || isOwn(id)) void upload(id);
    },
    /** Once the canvas shows it: the room may not know yet what was placed here. */
    hear(change: RoomChange) {
      for (const item of writtenItems(change)) if (item.kind === 'image') hearOf(item);
      drop([...lacking].filter((id) => !items.localOf(id)));
    },
    drop,
    reset() {
      lacking.clear();
      coming.clear();
      tell();
    },
  };
}
