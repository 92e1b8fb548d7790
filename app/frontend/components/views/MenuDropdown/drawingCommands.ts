/** What the top bar does to the open drawing, for a room too. */
import { toast } from '#/components/ui/app/Toast';
import type { CollabHub } from '#/lib/collab/hub';
import { withCollabShippingSuppressed } from '#/lib/collab/roomTools';
import { readName } from '#/lib/text/readName';
import type { VynEngine } from '#/native-package';
import { collabStore, isRoomHost } from '#/state/collab/collabStore';
import { createDrawingMeta, drawingStore, renameDrawing } from '#/state/drawingStore';

/** Gives the open drawing a name, or starts a record under it; answers the name. */
export async function renameOpenDrawing(typed: string, hub: CollabHub | null): Promise<string> {
  const name = readName(typed) || 'Untitled';
  // Until then the list is not there yet, and would take the place of a new one.
  await drawingStore.whenHydrated();
  const openId = drawingStore.get('activeId');
  if (openId) renameDrawing(openId, name);
  else drawingStore.set('activeId', createDrawingMeta(name).id);

  const room = collabStore.getState();
  if (room.isInRoom && isRoomHost(room) && hub) {
    room.setDrawingName(name);
    // The others see the old name until the next change.
    hub.updateDrawingName(name, drawingStore.get('activeId') || null).catch(() => {});
  }
  return name;
}

/** Removes every stroke. In a room nothing changes here unless it changes for everyone. */
export async function resetCanvas(engine: VynEngine | null, hub: CollabHub | null) {
  if (!collabStore.getState().isInRoom) return engine?.clear();
  try {
    if (!hub) throw new Error('no connection to the room');
    await hub.clearCanvas();
  } catch (error) {
    console.warn('[canvas] the room was not reset', error);
    toast.error("Couldn't reset the canvas");
    return;
  }
  withCollabShippingSuppressed(() => engine?.clear());
}
