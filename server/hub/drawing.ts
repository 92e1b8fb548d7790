/** What a room shares of its drawing as a whole. */
import type { LayerOp, WireItem } from '#/lib/collab/wire';
import { addUpload } from './recordLog';
import { inviteWith, isHost, needHost, type RoomMethods, type Seat, tellAll, tellOthers, UNTITLED } from './room';
import { stillThere } from './seats';
import { isImageSource, isItem } from './shapes';

/** Takes over what a host has on its canvas, as far as it can be read and shown to others. */
export function takeUpload(seat: Seat, given: unknown[], layers: LayerOp[] = []): WireItem[] {
  const items = (given.filter(isItem) as WireItem[]).flatMap((item) => {
    if (item.kind !== 'image' || isImageSource(item.src)) return item;
    // The picture follows. Until then its source is a file on the host's device.
    return item.pending ? { ...item, src: 'pending' } : [];
  });
  if (seat.catchUp) {
    const { known } = seat.catchUp;
    const ids = [...items.map(({ id }) => id), ...layers.map(({ layer }) => layer)];
    seat.catchUp.known = new Set([...(known ?? []), ...ids]);
  }
  addUpload(seat, items, layers);
  return items;
}

export const drawingMethods = {
  UpdateDrawingName(seat, name, drawingId) {
    needHost(seat);
    const { invite, hubState } = seat.room;
    const drawing = { drawingName: name.trim() || UNTITLED, drawingId: drawingId || invite.drawingId };
    hubState.store.hold(inviteWith(seat.room, drawing));
    // The host's own list of rooms learns the name from this, too.
    tellAll(seat.room, 'DrawingNameChanged', drawing);
  },
  UploadWorkspaceState(seat, json) {
    needHost(seat);
    seat.room.workspace = json;
    tellOthers(seat, 'WorkspaceStateChanged', { json });
  },
  UploadCanvasItems(seat, items) {
    needHost(seat);
    takeUpload(seat, items);
    stillThere(seat);
    const { seq, chainHead } = seat.room.memory.last;
    // A position given before everything missed was told would hide it.
    return seat.catchUp ? null : { seq, chainHead };
  },
  MediaLibraryItemAdded(seat, payload) {
    const { gallery } = seat.room;
    // It stays with whoever has announced it first.
    if (gallery.has(payload.fileId) && !mayChangePicture(seat, payload.fileId)) return;
    const item = { payload, senderId: gallery.get(payload.fileId)?.senderId ?? seat.person.id };
    gallery.set(payload.fileId, item);
    tellOthers(seat, 'MediaLibraryItemAdded', item);
  },
  MediaLibraryItemRemoved(seat, fileId) {
    if (!mayChangePicture(seat, fileId)) return;
    seat.room.gallery.delete(fileId);
    tellOthers(seat, 'MediaLibraryItemRemoved', { fileId });
  },
  MediaLibraryItemRenamed(seat, fileId, newName) {
    if (!mayChangePicture(seat, fileId)) return;
    const item = seat.room.gallery.get(fileId)!;
    seat.room.gallery.set(fileId, { ...item, payload: { ...item.payload, name: newName } });
    tellOthers(seat, 'MediaLibraryItemRenamed', { fileId, newName });
  },
} satisfies Partial<RoomMethods>;

function mayChangePicture(seat: Seat, fileId: string): boolean {
  const item = seat.room.gallery.get(fileId);
  return item !== undefined && (isHost(seat) || item.senderId === seat.person.id);
}
