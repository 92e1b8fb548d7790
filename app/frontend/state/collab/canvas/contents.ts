/** What single items look like: how a change of the room is made, taken back, and put beneath the user's own. */
import { type RoomChange, writtenItems } from '#/lib/collab/changes';
import { engineDpr } from '#/lib/collab/engineDpr';
import type { ItemsMoved } from '#/lib/collab/protocol';
import type { WireImage, WireItem } from '#/lib/collab/wire';
import { applyOneItem as addWhole, type StoredItem } from '#/lib/drawingDocument/applyItem';
import { attempt } from '#/lib/drawingDocument/attempt';
import { fillIfRemote, type ImageRecord } from '#/lib/drawingDocument/remoteImages';
import type { DocumentItem, ItemInfo, VynEngine } from '#/native-package';
import type { SharedCanvas } from './sharedCanvas';

const infoOf = (engine: VynEngine, local: number): Partial<ItemInfo> => JSON.parse(engine.getItemInfo(local) || '{}');

/** What any item may carry beside its shape. */
function setLooks(engine: VynEngine, local: number, item: WireItem) {
  if (item.kind === 'media-library-item') return;
  const { visible = true, locked = false, opacity = 1, mirrorY = 0 } = item;
  const now = infoOf(engine, local);
  if (now.visible !== Number(visible)) engine.setItemVisible(local, visible ? 1 : 0);
  if (now.locked !== Number(locked)) engine.setItemLocked(local, locked ? 1 : 0);
  if (now.opacity !== opacity) engine.setItemOpacity(local, opacity);
  const isBox = item.kind === 'text' || item.kind === 'richtext' || item.kind === 'image';
  if (!isBox) return;
  const ratio = engineDpr(engine);
  if (now.mirrorY !== mirrorY) engine.flipItem(local, 1, now.x! / ratio, now.y! / ratio);
  const { rotation = 0 } = item;
  if (infoOf(engine, local).rotation !== rotation) engine.setItemRotation(local, rotation);
}

function setBox(engine: VynEngine, local: number, item: { x: number; y: number; width: number; height: number }) {
  const ratio = engineDpr(engine);
  const { x = 0, y = 0, w = 0, h = 0 } = infoOf(engine, local);
  if (!(w > 0) || !(h > 0) || !(item.width > 0) || !(item.height > 0)) return;
  const [cx, cy] = [x / ratio, y / ratio];
  const [tx, ty] = [item.x + item.width / 2 - cx, item.y + item.height / 2 - cy];
  engine.applyItemTransform(local, cx, cy, tx, ty, (item.width * ratio) / w, (item.height * ratio) / h, 0);
}

/** A picture that needs no server. */
const liesHere = (src = '') => /^(\/|file:|content:|kv:)/i.test(src);

/** Everything about an item that is there already. */
function write(engine: VynEngine, local: number, item: WireItem) {
  switch (item.kind) {
    case undefined:
    case 'stroke':
      engine.peerStrokeFinalize?.(local, JSON.stringify(item.brushState), JSON.stringify(item.points));
      break;
    case 'text': {
      const { id, html = '', x = 0, y = 0, fontSize = 24, r = 0, g = 0, b = 0, a = 1, fontFamily = '' } = item;
      engine.peerTextApply?.(id, html, x, y, fontSize, r, g, b, a, fontFamily);
      break;
    }
    case 'richtext':
      engine.peerRichTextApply?.(item.id, JSON.stringify(item.paragraph), item.x, item.y);
      break;
    case 'image': {
      const { src } = infoOf(engine, local);
      if (!item.pending && !liesHere(src) && src !== item.src) {
        engine.setItemImageSrc(local, item.src);
        fillIfRemote(engine, local, item as ImageRecord);
      }
      engine.setItemImageFilter?.(local, item.filter ?? 0);
      setBox(engine, local, item);
      break;
    }
  }
  setLooks(engine, local, item);
}

const transform = (engine: VynEngine, local: number, move: ItemsMoved) => {
  const { pivotX, pivotY, translateX, translateY, scaleX, scaleY, rotation } = move;
  engine.applyItemTransform(local, pivotX, pivotY, translateX, translateY, scaleX, scaleY, rotation);
};

/** Leads back where `move` came from. */
const opposite = (move: ItemsMoved): ItemsMoved => ({
  ...move,
  pivotX: move.pivotX + move.translateX,
  pivotY: move.pivotY + move.translateY,
  translateX: -move.translateX,
  translateY: -move.translateY,
  scaleX: 1 / move.scaleX,
  scaleY: 1 / move.scaleY,
  rotation: -move.rotation,
});

function setProperty(engine: VynEngine, local: number, property: string, value: string) {
  const number = Number.parseFloat(value);
  if (property === 'visible') engine.setItemVisible(local, value === 'true' ? 1 : 0);
  if (property === 'locked') engine.setItemLocked(local, value === 'true' ? 1 : 0);
  if (property === 'opacity' && Number.isFinite(number)) engine.setItemOpacity(local, number);
  if (property === 'imageFilter' && Number.isFinite(number)) engine.setItemImageFilter?.(local, Math.trunc(number));
}

/** Makes the part of a change that is about this one item. */
function make(engine: VynEngine, { event, payload }: RoomChange, id: string, local: number) {
  if (event === 'ApplyItemsTransform') transform(engine, local, payload);
  if (event === 'ItemsFlipped') engine.flipItem(local, payload.axis === 'v' ? 1 : 0, payload.centerX, payload.centerY);
  if (event === 'ItemPropertyChanged') setProperty(engine, local, payload.property, payload.value);
  if (event === 'ItemTransformed') {
    const { x, y, rotation } = payload.transform;
    const ratio = engineDpr(engine);
    if (typeof x === 'number' && typeof y === 'number') engine.setItemPosition(local, x * ratio, y * ratio);
    if (typeof rotation === 'number') engine.setItemRotation(local, rotation);
  }
  const item = writtenItems({ event, payload } as RoomChange).find((each) => each.id === id);
  if (item) write(engine, local, item);
}

/** Only what depends on how the item stood before; any other change is simply made again. */
function takeBack(engine: VynEngine, change: RoomChange, local: number) {
  if (change.event === 'ApplyItemsTransform') transform(engine, local, opposite(change.payload));
  if (change.event === 'ItemsFlipped') make(engine, change, '', local);
}

/** The items whose looks or shapes the change is about. */
function itemsOf({ event, payload }: RoomChange): readonly string[] {
  if (event === 'ApplyItemsTransform' || event === 'ItemsFlipped') return payload.itemIds;
  return event === 'ItemTransformed' || event === 'ItemPropertyChanged' ? [payload.itemId] : [];
}

const isAbout = (change: RoomChange, id: string) =>
  itemsOf(change).includes(id) || writtenItems(change).some((item) => item.id === id);

/** Its picture is still on its way to the room. */
const place = (engine: VynEngine, { x, y, width, height, rotation = 0, opacity = 1 }: WireImage) =>
  engine.peerImagePlaceholder?.('pending', x, y, width, height, rotation, opacity) ?? 0;

/** Its picture lies on this device: nothing has to come from the room. */
function placeOwn(engine: VynEngine, { x, y, width, height, rotation = 0, opacity = 1 }: WireImage, src: string) {
  const local = engine.peerImageApply?.('data:,', x, y, width, height, rotation, opacity) ?? 0;
  if (local > 0) engine.setItemImageSrc(local, src);
  return local;
}

export function createContents(canvas: SharedCanvas) {
  const { items, drafts, store } = canvas;
  /** Where the pictures of this device lie, by the wire ids of their items. */
  const ownPictures = new Map<string, string>();

  function keepPicture(item: WireItem | DocumentItem) {
    if (item.kind === 'image' && liesHere(item.src)) ownPictures.set(item.id, item.src);
  }

  function addPicture(engine: VynEngine, item: WireItem): number | undefined {
    if (item.kind !== 'image') return undefined;
    const own = ownPictures.get(item.id);
    if (own) return placeOwn(engine, item, own);
    return item.pending ? place(engine, item) : undefined;
  }

  function add(engine: VynEngine, item: WireItem, senderId?: string) {
    const owner = ('owner' in item && item.owner) || senderId || store.getState().hostId || undefined;
    const local = addPicture(engine, item) ?? addWhole(engine, { ...item, owner } as StoredItem);
    if (!(local > 0)) return void console.warn('[collab] an item of the room could not be shown', item.id);
    items.record(local, item.id);
    if (item.kind === 'image' && owner) engine.setItemOwner?.(local, owner);
    canvas.shown.append(item.id, (item.kind ?? 'stroke') === 'stroke' ? 'stroke' : 'other', canvas.activeLayer());
    setLooks(engine, local, item);
    return local;
  }

  /** Puts a change of somebody else beneath the own ones about the same item. */
  function putBeneath(engine: VynEngine, change: RoomChange, id: string, own: readonly RoomChange[]) {
    const local = items.localOf(id);
    const mine = own.filter((each) => isAbout(each, id));
    // The own change says everything about the item, or it is gone here.
    if (!local || mine.some((each) => writtenItems(each).length > 0)) return;
    if (change.event === 'ItemPropertyChanged') {
      const { property } = change.payload;
      const isMine = mine.some((each) => each.event === change.event && each.payload.property === property);
      if (!isMine) make(engine, change, id, local);
      return;
    }
    const isWhole = writtenItems(change).length > 0;
    const shapes = isWhole ? mine : mine.filter(({ event }) => event !== 'ItemPropertyChanged');
    if (!isWhole) for (const each of shapes.toReversed()) takeBack(engine, each, local);
    make(engine, change, id, local);
    for (const each of shapes) make(engine, each, id, local);
  }

  return {
    /** Before the order changes: what it is about must be there. */
    receive(engine: VynEngine, change: RoomChange, own: readonly RoomChange[]) {
      const senderId = 'senderId' in change.payload ? change.payload.senderId : undefined;
      for (const item of writtenItems(change)) {
        if (item.kind === 'media-library-item') continue;
        if (item.kind === 'group') {
          canvas.groups.set(item.id, { ...item, owner: item.owner || senderId });
          continue;
        }
        if (items.localOf(item.id)) putBeneath(engine, change, item.id, own);
        else if (!canvas.room.has(item.id)) {
          const local = add(engine, item, senderId);
          // It was there before, went, and has come back.
          if (local) for (const each of own) if (isAbout(each, item.id)) make(engine, each, item.id, local);
        }
        drafts.delete(item.id);
      }
      const known = itemsOf(change).filter(canvas.room.has);
      const isShape = change.event !== 'ItemPropertyChanged';
      for (const id of isShape ? canvas.room.leaves(known) : known) putBeneath(engine, change, id, own);
    },
    takeBack,
    keepPicture,
    /** Before the canvas is emptied: what comes back need not be fetched, and may be yet to be uploaded. */
    keepPictures(engine: VynEngine) {
      const all: DocumentItem[] = attempt(() => JSON.parse(engine.getAllStrokesPayload?.() || '[]')) ?? [];
      for (const item of all) keepPicture(item);
    },
    /** Makes own changes anew on a canvas that has lost them, as far as they are about items that `isLost` names. */
    makeAgain(engine: VynEngine, own: readonly RoomChange[], isLost: (id: string) => boolean) {
      for (const change of own) {
        const written = writtenItems(change).filter(({ id, kind }) => kind !== 'group' && isLost(id));
        for (const item of written) if (!items.localOf(item.id)) add(engine, item, store.getState().localUserId!);
        for (const id of [...itemsOf(change), ...written.map((item) => item.id)]) {
          const local = items.localOf(id);
          if (local && isLost(id)) make(engine, change, id, local);
        }
      }
    },
  };
}
