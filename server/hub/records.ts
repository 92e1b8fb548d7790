/** Changes that last: who may make them, and how the others hear of them. */
import { CHAIN_GENESIS } from '#/lib/collab/chain';
import type { LayerOp, RecordStamp, WireItem } from '#/lib/collab/wire';
import { append, forgetStrokes, isBehind } from './recordLog';
import { isHost, type Room, type RoomMethods, type Seat } from './room';
import { isImageSource } from './shapes';

/** An old place in the chain says that a change is not taken; anything else would make the app send it again. */
export const refuse = (seat: Seat): RecordStamp =>
  // Until everything missed was told, the latest place would look like a new one.
  isBehind(seat) ? { seq: 0, chainHead: CHAIN_GENESIS } : seat.room.memory.last;

/** Whoever made the item, or is showing it while they draw or type it. */
export function ownerOf({ memory, seats }: Room, id: string): string | undefined {
  const owner = memory.owners.get(id);
  if (owner !== undefined) return owner;
  for (const { drafts, person } of seats.values()) if (drafts.has(id)) return person.id;
  return undefined;
}

/** The host may change everything, the others what is their own. */
export const mayChange = (seat: Seat, itemIds: string[]) =>
  isHost(seat) || itemIds.every((id) => (ownerOf(seat.room, id) ?? seat.person.id) === seat.person.id);

/** Whoever groups items changes them. */
const changedBy = (item: WireItem) => (item.kind === 'group' ? [item.id, ...item.children] : [item.id]);

/** Each one costs every window time. Beyond these only the host adds more. */
const MOST_LAYERS = 200;

/** The item as the others get it, or null when it may not be shown to them. */
function accept(seat: Seat, item: WireItem): WireItem | null {
  if (item.kind === 'media-library-item') return item;
  if (item.kind === 'image' && !item.pending && !isImageSource(item.src)) return null;
  const given = isHost(seat) ? item.owner || seat.person.id : seat.person.id;
  const owner = ownerOf(seat.room, item.id) ?? given;
  // Until the picture is uploaded, its source is a file on the sender's device.
  return { ...item, owner, ...(item.kind === 'image' && item.pending && { src: 'pending' }) } as WireItem;
}

function keepOwner({ room }: Seat, { id, owner }: { id: string; owner?: string }) {
  if (owner) room.memory.owners.set(id, owner);
  // Whoever is drawing it: a host may have cut it meanwhile, and it is an item from now on.
  for (const { drafts } of room.seats.values()) drafts.delete(id);
}

export const recordMethods = {
  SendStroke(seat, item) {
    const payload = accept(seat, item);
    if (!payload || !mayChange(seat, changedBy(item))) return refuse(seat);
    keepOwner(seat, payload);
    return append(seat, 'SendStroke', { payload, senderId: seat.person.id }, [item.id]);
  },
  RemoveStrokes(seat, itemIds) {
    if (!mayChange(seat, itemIds)) return refuse(seat);
    for (const id of itemIds) seat.drafts.delete(id);
    return append(seat, 'RemoveStrokes', { itemIds }, itemIds);
  },
  ReplaceItems(seat, { removed, added }) {
    const items = added.map((item) => accept(seat, item));
    const ids = [...removed, ...added.map(({ id }) => id)];
    if (items.includes(null) || !mayChange(seat, [...removed, ...added.flatMap(changedBy)])) return refuse(seat);
    const accepted = items as WireItem[];
    for (const item of accepted) keepOwner(seat, item);
    return append(seat, 'ReplaceItems', { removed, added: accepted, senderId: seat.person.id }, ids);
  },
  TextFinalized(seat, textId, box) {
    if (!mayChange(seat, [textId])) return refuse(seat);
    keepOwner(seat, { id: textId, owner: ownerOf(seat.room, textId) ?? seat.person.id });
    return append(seat, 'TextFinalized', { textId, box, senderId: seat.person.id }, [textId]);
  },
  TextRemoved(seat, textId) {
    if (!mayChange(seat, [textId])) return refuse(seat);
    seat.drafts.delete(textId);
    return append(seat, 'TextRemoved', { textId }, [textId]);
  },
  ImageAdded: (seat, image) => append(seat, 'ImageAdded', image, []),
  ItemTransformed(seat, itemId, transform) {
    if (!mayChange(seat, [itemId])) return refuse(seat);
    return append(seat, 'ItemTransformed', { itemId, transform, senderId: seat.person.id }, [itemId]);
  },
  ItemPropertyChanged(seat, itemId, property, value) {
    if (!mayChange(seat, [itemId])) return refuse(seat);
    return append(seat, 'ItemPropertyChanged', { itemId, property, value }, [itemId]);
  },
  ItemReordered(seat, itemId, action) {
    if (!mayChange(seat, [itemId])) return refuse(seat);
    return append(seat, 'ItemReordered', { itemId, action }, [itemId]);
  },
  ItemsFlipped(seat, itemIds, axis, centerX, centerY) {
    if (!mayChange(seat, itemIds)) return refuse(seat);
    return append(seat, 'ItemsFlipped', { itemIds, axis, centerX, centerY, senderId: seat.person.id }, itemIds);
  },
  ApplyItemsTransform(seat, itemIds, pivotX, pivotY, translateX, translateY, scaleX, scaleY, rotation) {
    if (!mayChange(seat, itemIds)) return refuse(seat);
    const move = { pivotX, pivotY, translateX, translateY, scaleX, scaleY, rotation };
    return append(seat, 'ApplyItemsTransform', { itemIds, ...move, senderId: seat.person.id }, itemIds);
  },
  LayerOp(seat, op: LayerOp) {
    const { layers } = seat.room.memory;
    const isTooMany = op.op === 'create' && !layers.has(op.layer) && layers.size >= MOST_LAYERS;
    if ((op.op === 'remove' || isTooMany) && !isHost(seat)) return refuse(seat);
    const items = op.op === 'moveItem' ? [op.item] : [];
    if (!mayChange(seat, items)) return refuse(seat);
    if (op.op === 'create') layers.add(op.layer);
    if (op.op === 'remove') layers.delete(op.layer);
    return append(seat, 'LayerOp', { payload: op }, [op.layer, ...items]);
  },
  ClearCanvas(seat) {
    if (!isHost(seat)) return refuse(seat);
    // Whoever is yet to hear what they missed needs the strokes, too: other things were moved to places between them.
    if (![...seat.room.seats.values()].some(isBehind)) forgetStrokes(seat);
    return append(seat, 'ClearCanvas', { senderId: seat.person.id }, []);
  },
} satisfies Partial<RoomMethods>;
