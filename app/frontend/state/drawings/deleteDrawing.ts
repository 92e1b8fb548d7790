import { resetDocumentSurface } from '#/lib/drawingDocument/reset';
import { flushVynStores, type VynEngine } from '#/native-package';
import { contentKey, drawingStore, patchDrawings, removeDrawingMeta, unreadKey } from '../drawingStore';
import { forgetPick, saveActiveDrawing, stopAwaitingDrawing } from './activeDrawing';

function closeDrawing(engine: VynEngine, id: string) {
  forgetPick(id);
  if (drawingStore.get('activeId') !== id) return;
  stopAwaitingDrawing(engine);
  drawingStore.set('activeId', '');
  resetDocumentSurface(engine);
}

/** Into the trash, with the last strokes: it may be wanted back. */
export function softDeleteDrawing(engine: VynEngine, id: string) {
  if (drawingStore.get('activeId') === id) {
    try {
      saveActiveDrawing(engine);
    } catch {
      // A full device must still let go of its drawings.
    }
  }
  patchDrawings([id], { deletedAt: Date.now() });
  closeDrawing(engine, id);
}

export function bulkSoftDelete(engine: VynEngine, ids: readonly string[]) {
  for (const id of ids) softDeleteDrawing(engine, id);
}

/** For good. */
export function deleteDrawing(engine: VynEngine, id: string) {
  removeDrawingMeta(id);
  closeDrawing(engine, id);
  if (!engine.kvSet) return;
  // Should the app end here, a record without content would come back as an empty drawing.
  flushVynStores();
  engine.kvDelete(contentKey(id));
  engine.kvDelete(unreadKey(id));
}

export function emptyTrash(engine: VynEngine) {
  for (const { id, deletedAt } of drawingStore.get('list')) if (deletedAt) deleteDrawing(engine, id);
}
