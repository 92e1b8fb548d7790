import { resetDocumentSurface } from '#/lib/drawingDocument/reset';
import { flushVynStores, type VynEngine } from '#/native-package';
import { emitDrawingLeft } from '../canvas/canvasSignals';
import { contentKey, drawingStore, findDrawing, patchDrawings, removeDrawingMetas } from '../drawingStore';
import { saveActiveDrawing, stopOpening } from './activeDrawing';
import { stopAwaitingDrawing } from './storedContent';
import { removeThumbnails } from './thumbnails';

function closeDrawing(engine: VynEngine, id: string) {
  stopOpening(engine, id);
  if (drawingStore.get('activeId') !== id) return;
  stopAwaitingDrawing(engine);
  drawingStore.set('activeId', '');
  resetDocumentSurface(engine);
  emitDrawingLeft();
}

/** Into the trash; the open one with its last strokes: it may be wanted back. */
export function bulkSoftDelete(engine: VynEngine, ids: readonly string[]) {
  if (ids.includes(drawingStore.get('activeId'))) {
    try {
      saveActiveDrawing(engine);
    } catch {
      // A full device must still let go of its drawings.
    }
  }
  patchDrawings(ids, { deletedAt: Date.now() });
  for (const id of ids) closeDrawing(engine, id);
}

export const softDeleteDrawing = (engine: VynEngine, id: string) => bulkSoftDelete(engine, [id]);

/** For good. */
function deleteDrawings(engine: VynEngine, ids: readonly string[]) {
  for (const id of ids) {
    const drawing = findDrawing(id);
    if (drawing) removeThumbnails(drawing);
  }
  removeDrawingMetas(ids);
  for (const id of ids) closeDrawing(engine, id);
  if (!engine.kvSet) return;
  // Should the app end here, a record without content would come back as an empty drawing.
  flushVynStores();
  for (const id of ids) engine.kvDelete(contentKey(id));
}

export const deleteDrawing = (engine: VynEngine, id: string) => deleteDrawings(engine, [id]);

export const emptyTrash = (engine: VynEngine) =>
  deleteDrawings(
    engine,
    drawingStore.get('list').flatMap(({ id, deletedAt }) => (deletedAt ? id : [])),
  );
