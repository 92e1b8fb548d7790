import type { VynEngine } from '#/native-package';
import { collabStore } from '#/state/collab/collabStore';
import { findDrawing, patchDrawings, restoreDrawing } from '#/state/drawingStore';
import { loadDrawing } from '#/state/drawings/activeDrawing';
import { isShown } from '#/state/drawings/storedContent';
import { pushNotification } from '#/state/inbox/notifications';

/** In a room the canvas belongs to everybody. True, and a word to the user, when it must stay as it is. */
export function isCanvasShared(): boolean {
  if (!collabStore.getState().isInRoom) return false;
  pushNotification({
    kind: 'collab',
    title: 'Leave the room first',
    body: 'Opening another drawing would leave the shared session.',
  });
  return true;
}

/** Out of the trash first: there it could be deleted while somebody draws on it. */
export async function openDrawing(engine: VynEngine, id: string) {
  if (findDrawing(id)?.deletedAt) restoreDrawing(id);
  // Who comes back to the open drawing keeps its undo steps.
  if (isShown(engine, id)) patchDrawings([id], { lastOpenedAt: Date.now() });
  else await loadDrawing(engine, id);
}
