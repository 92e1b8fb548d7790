/** A room's drawing comes onto the canvas, or the canvas into the room. */
import { inBatches, MOST_CHARACTERS } from '#/lib/collab/batches';
import type { RoomChange } from '#/lib/collab/changes';
import type { CollabRoom, WireItem } from '#/lib/collab/wire';
import { genWireId } from '#/lib/collab/wireId';
import type { VynEngine } from '#/native-package';
import type { HasHad } from '#/state/drawings/storedContent';
import type { CollabHandlers } from '../handlers';
import type { RoomImages } from './pictures';
import { createRoomPast } from './roomPast';
import type { SharedCanvas } from './sharedCanvas';
import type { Shipping } from './shipping';
import type { Views } from './views';

export interface RoomDrawings {
  /** This device has opened a room for the drawing on the canvas, where everything has its name by now. */
  opened?(engine: VynEngine, room: CollabRoom): void;
  /** Opens the room's drawing on an empty canvas. */
  enter(engine: VynEngine, room: CollabRoom): void;
  /** Empties the canvas, which the room then fills anew. */
  refill(engine: VynEngine): void;
  /**
   * Nothing is stored of a canvas that is being filled, until the result is called: with what the room has had, once it
   * is all there. The user may have drawn on it meanwhile.
   */
  hold?(engine: VynEngine, hasDrawn: () => boolean): (hasHad?: HasHad) => void;
  /** The names of what undo has taken from the canvas since its host left the room. Kept until the return. */
  keepUndone?(names: string[]): void;
  undone?(): string[];
  /** Brings back what was open before; false when the canvas stays as it is. */
  leave?(engine: VynEngine): boolean;
}

export interface EnteringParts {
  drawings: RoomDrawings;
  /** Leaves a room whose drawing can't be opened, and says so. */
  giveUp(): void;
  /** Hands the drawing, as it stands when this is called, to the room once that is `ready`. */
  upload(engine: VynEngine, roomId: string, ready: Promise<unknown>): Promise<void>;
  /** A new room has its drawing. Pictures may still be on their way. */
  onShared?(): void;
}

interface Parts extends EnteringParts {
  canvas: SharedCanvas;
  shipping: Shipping;
  views: Pick<Views, 'publish'>;
  afterLeaving: { begin(): void };
  images: RoomImages;
  /** Own changes that are still on their way, on a canvas that was emptied. */
  redrawOwn(): void;
}

export function createEntering(parts: Parts) {
  const { canvas, shipping, images, views, afterLeaving, redrawOwn, drawings, giveUp, upload, onShared } = parts;
  const { items, store } = canvas;
  const { pictures } = shipping;

  let endFilling: ((hasHad?: HasHad) => void) | undefined;
  let past = createRoomPast(null);

  /** The room that the canvas belongs to. */
  let enteredId: string | null = null;
  /** Grows whenever it gets another one: what was on its way to the former goes into no other. */
  let entries = 0;
  function enter(roomId: string | null) {
    enteredId = roomId;
    entries += 1;
    isAstray = false;
    isAsking = false;
    isShared = true;
    endFilling?.();
    canvas.reset();
    pictures.reset();
  }

  /** Everything on the canvas gets the name that it will have on all devices, and an owner. */
  function nameAll(engine: VynEngine) {
    const { localUserId } = store.getState();
    shipping.dissolveRests();
    for (const { id } of canvas.readLayers()) shipping.ensureLayerWire(id);
    for (const { id, owner } of canvas.readItems()) {
      const kept = canvas.nameOf(id);
      items.record(id, kept && !items.localOf(kept) ? kept : genWireId());
      if (!owner && localUserId) engine.setItemOwner?.(id, localUserId);
    }
  }

  /** What the user changes meanwhile waits: the room must know first what it is about. */
  async function share(engine: VynEngine, roomId: string, isNew = false) {
    const items = shipping.describeAll();
    const isLarge = isTooLarge(items);
    // Items that go by themselves bring no layers.
    const ready = isNew || isLarge ? shipping.publishLayers() : Promise.resolve();
    const release = canvas.getHub()?.ownRecords.hold();
    isShared = false;
    const entry = entries;
    const isOver = () => entries !== entry;
    try {
      if (isLarge) await uploadItems(items);
      else if (items.length > 0) {
        await upload(engine, roomId, ready).catch((error) => {
          if (isOver()) return;
          console.warn('[StrokeSync] room document upload failed — falling back to per-item upload', error);
          return uploadItems(items);
        });
      }
      if (!isOver()) isShared = true;
    } catch (error) {
      // The next return to the room tries again.
      console.warn('[StrokeSync] uploadCanvasItems failed', error);
    }
    release?.();
    if (isOver()) return;
    // The connection may be another one by now.
    await canvas.getHub()?.replayDetached();
    complete();
    if (isNew) onShared?.();
  }

  /** One file with everything in it would keep the others before an empty canvas for minutes. */
  function isTooLarge(items: readonly WireItem[]): boolean {
    const sources = items.flatMap((item) => (item.kind === 'image' ? item.src : []));
    // Only that file can bring pictures that have none of their own.
    if (sources.some((source) => /^(kv|data|blob):/i.test(source))) return false;
    const isFile = (source: string) => images.sharedSource(source) !== source;
    return sources.some(isFile) || JSON.stringify(items).length > MOST_CHARACTERS;
  }

  async function uploadItems(items: readonly WireItem[]) {
    // Whose picture has not come yet brings it to the next session.
    const placed = items.map((item) => (item.kind === 'image' ? pictures.placeOf(item) : item));
    for (const batch of inBatches(placed)) await canvas.getHub()?.uploadCanvasItems(batch);
  }

  function receiveAll(engine: VynEngine) {
    endFilling?.();
    endFilling = drawings.hold?.(engine, shipping.isWaiting);
    past = createRoomPast(store.getState().localUserId);
    canvas.reset();
    pictures.reset();
    canvas.begin(false);
  }

  /** The canvas has something on it that the room did not take, or lacks what it took. */
  let isAstray = false;
  let isAsking = false;
  /** False while the room lacks what the host has brought: then there is nothing to be had from it. */
  let isShared = true;
  function reload() {
    const hub = canvas.getHub();
    if (!isAstray || isAsking || !isShared || !hub || !canvas.isInRoom()) return;
    isAsking = true;
    // Whoever comes back to the room asks again.
    hub.resyncFrom(-1).catch(() => {
      isAsking = false;
    });
  }

  function refill() {
    isAstray = true;
    reload();
  }

  /** Room and canvas get what they still lack. */
  function complete() {
    // Only then is it known which pictures the room has from an earlier run of the app.
    if (isAstray) reload();
    else if (isShared) pictures.uploadAll();
  }

  const handlers: CollabHandlers = {
    onRoomCreated(room) {
      enter(room.roomId);
      const engine = canvas.getEngine();
      if (!engine) return;
      nameAll(engine);
      drawings.opened?.(engine, room);
      canvas.begin(true);
      views.publish();
      void share(engine, room.roomId, true);
    },
    onRoomRejoined(room) {
      const { roomId, hostId } = room;
      const engine = canvas.getEngine();
      if (!engine) return;
      isAsking = false;
      if (roomId === enteredId) return isShared ? undefined : void share(engine, roomId);
      // The host's app has started again, or the host had left. The drawing may hold more than the room knows, and less:
      // the room gets it, and gives back the whole. Meanwhile somebody else may have become the host.
      enter(roomId);
      const undone = drawings.undone?.() ?? [];
      nameAll(engine);
      drawings.opened?.(engine, room);
      canvas.begin(true);
      isAstray = true;
      if (hostId !== store.getState().localUserId) return reload();
      void share(engine, roomId);
      // It waits like all that is changed meanwhile.
      if (undone.length > 0) void canvas.getHub()?.removeStrokes(undone);
    },
    onRoomJoined(room) {
      enter(room.roomId);
      const engine = canvas.getEngine();
      if (!engine) return;
      try {
        drawings.enter(engine, room);
      } catch (error) {
        // What is on the canvas is not the room's, and nobody in it may see or change it.
        console.warn('[collab] the drawing of the room could not be opened', error);
        return giveUp();
      }
      receiveAll(engine);
      if (room.hostId === store.getState().localUserId) views.publish(room);
    },
    onResyncFull() {
      const engine = canvas.getEngine();
      if (!engine) return;
      const { roomId, hostId, localUserId } = store.getState();
      if (hostId === localUserId && !isAsking) return void share(engine, roomId!);
      isAstray = false;
      isAsking = false;
      isShared = true;
      // Own changes that have their place in the chain are part of what comes now.
      canvas.getHub()?.ownRecords.passed(Number.POSITIVE_INFINITY);
      drawings.refill(engine);
      receiveAll(engine);
    },
    onCaughtUp() {
      if (canvas.isCatchingUp) {
        canvas.isCatchingUp = false;
        redrawOwn();
        shipping.flush();
        // What the user has drawn meanwhile lies above what the room had, here too.
        canvas.apply(canvas.settle);
        endFilling?.(past.has);
      }
      complete();
    },
    onRecordRefused: refill,
  };

  store.subscribe(({ roomId }, { roomId: before }) => {
    if (roomId || !before) return;
    afterLeaving.begin();
    enter(null);
    const engine = canvas.getEngine();
    if (engine) drawings.leave?.(engine);
  });

  return {
    handlers,
    refill,
    hear(change: RoomChange) {
      if (canvas.isCatchingUp) past.hear(change);
    },
  };
}
