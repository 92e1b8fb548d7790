import { resetDocumentSurface } from '#/lib/drawingDocument/reset';
import type { VynEngine } from '#/native-package';
import { contentKey, drawingStore, patchDrawings, unreadKey } from '../drawingStore';
import { saveActiveDrawing } from './activeDrawing';

function closeDrawing(engine: VynEngine, id: string) {
  if (drawingStore.get('activeId') !== id) return;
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
  const list = drawingStore.get('list');
  drawingStore.set(
    'list',
    list.filter((drawing) => drawing.id !== id),
  );
  closeDrawing(engine, id);
  if (!engine.kvSet) return;
  engine.kvDelete(contentKey(id));
  engine.kvDelete(unreadKey(id));
}

export function emptyTrash(engine: VynEngine) {
  for (const { id, deletedAt } of drawingStore.get('list')) if (deletedAt) deleteDrawing(engine, id);
}
