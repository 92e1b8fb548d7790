/** The way of the open drawing between the canvas and the engine's key-value store. */
import { readBootView, writeBootPrefs } from '#/lib/bootPrefs';
import { withLastingBrush } from '#/lib/canvas/heldBrush';
import { applyDrawingDocument } from '#/lib/drawingDocument/apply';
import { attempt } from '#/lib/drawingDocument/attempt';
import { captureDrawingDocument, lacksItems } from '#/lib/drawingDocument/capture';
import { type DrawingDocument, parseDrawingPayload } from '#/lib/drawingDocument/document';
import { resetDocumentSurface } from '#/lib/drawingDocument/reset';
import { flushVynStores, type VynEngine } from '#/native-package';
import { emitDrawingLeft } from '../canvas/canvasSignals';
import { contentKey, createDrawingMeta, drawingStore, patchDrawings } from '../drawingStore';
import { pushNotification } from '../inbox/notifications';
import { saveBrushStates } from './brushStates';
import { putUnshownAside } from './copies';
import {
  countEdits,
  forgetCanvasActivity,
  forgetPick,
  forgetUnshown,
  isAwaitingDrawing,
  isOnCanvas,
  isPicked,
  isSavingHeld,
  keepUnshown,
  markCanvasActivity,
  mayReplaceStored,
  pickDrawing,
  stopAwaitingDrawing,
} from './storedContent';
import { requestThumbnail, requestVeilCapture } from './thumbnails';
import { warnNoKv } from './warnNoKv';

/** The drawing is gone. A canvas that still waited for the one before gets that after all. */
export function stopOpening(engine: VynEngine, id: string) {
  if (!isPicked(id)) return;
  forgetPick();
  const activeId = drawingStore.get('activeId');
  if (!isAwaitingDrawing(engine) || !activeId || activeId === id) return;
  loadDrawing(engine, activeId, { saveCurrent: false }).catch(() => {
    // The user has been told, and what is drawn is a drawing of its own.
  });
}

function writeContent(engine: VynEngine, id: string) {
  const key = contentKey(id);
  putUnshownAside(engine, id);
  try {
    if (engine.saveDocumentToKv) return withLastingBrush(() => engine.saveDocumentToKv!(key));
  } catch {
    // What the engine can't store its own way may still fit as a text.
  }
  const document = captureDrawingDocument(engine);
  if (lacksItems(engine, document)) throw new Error('The drawing could not be read from the canvas');
  engine.kvSet!(key, JSON.stringify(document));
}

/** It is the drawing that is worked on from now on. */
export function markOpen(id: string) {
  forgetCanvasActivity();
  drawingStore.set('activeId', id);
  patchDrawings([id], { lastOpenedAt: Date.now() });
}

/** A new drawing, which is open from now on. */
export function createOpen(name?: string, folderId?: string) {
  const { id } = createDrawingMeta(name, folderId);
  drawingStore.set('activeId', id);
  // A phone may end the app any moment, and a drawing that is in no list is as good as lost.
  flushVynStores();
  return id;
}

/** Throws when the drawing could not be stored. The id of the open drawing, which is made when there is none. */
export function saveActiveDrawing(engine: VynEngine, thumbnail = false): string {
  if (isSavingHeld(engine)) return drawingStore.get('activeId');
  const id = drawingStore.get('activeId') || createOpen();
  if (!mayReplaceStored(engine, id)) return id;

  if (engine.kvSet) {
    writeContent(engine, id);
    const veilLastView = readBootView(engine);
    if (veilLastView) void writeBootPrefs({ veilLastView });
    requestVeilCapture(engine);
    saveBrushStates(engine);
  } else {
    warnNoKv();
  }
  patchDrawings([id], { itemCount: engine.itemCount?.(), updatedAt: Date.now() });
  if (thumbnail) requestThumbnail(engine, id, true);
  return id;
}

/** What is on the canvas becomes a drawing of its own, like all that follows; the one that was open stays as it is stored. */
export function standAlone(engine: VynEngine) {
  stopAwaitingDrawing(engine);
  drawingStore.set('activeId', '');
  if (isOnCanvas(engine)) saveActiveDrawing(engine);
}

/** For a drawing that the canvas doesn't show, or not completely: what is stored of it outlives the next save. */
const keepStored = (engine: VynEngine, id: string, text?: string | null) =>
  keepUnshown(engine, id, text, () => {
    if (drawingStore.get('activeId') === id) attempt(() => standAlone(engine));
  });

/** A room is to fill the canvas. Should it send nothing, a stroke must not take the stored drawing's place. */
export function expectFromRoom(engine: VynEngine, id: string) {
  forgetCanvasActivity();
  void keepStored(engine, id);
}

/** Before the canvas shows another drawing, or the library lists them. */
export function storeCanvas(engine: VynEngine, thumbnail = false) {
  // Strokes for a drawing that is still on its way would else be lost.
  if (isAwaitingDrawing(engine) && isOnCanvas(engine)) standAlone(engine);
  // An empty canvas that belongs to no drawing is none.
  if (drawingStore.get('activeId') || isOnCanvas(engine)) saveActiveDrawing(engine, thumbnail);
}

/** A drawing in the engine's own form; it applies the items itself. */
export function readDocumentViaEngine(engine: VynEngine, key: string): DrawingDocument | null {
  if (!engine.loadDocumentMeta || !engine.applyDocumentItemsFromKv) return null;
  try {
    const head: Partial<DrawingDocument> = JSON.parse(engine.loadDocumentMeta(key) || 'null');
    if (!head || typeof head !== 'object' || Object.keys(head).length === 0) return null;
    return {
      version: 3,
      viewport: null,
      layers: [],
      activeLayerId: 0,
      workspace: {},
      ...head,
      itemsPayloadJson: '',
      itemsKvKey: key,
    };
  } catch {
    return null;
  }
}

/**
 * Rejects, and leaves the canvas as it is, when the open drawing can't be stored or the other one can't be read.
 */
export async function loadDrawing(engine: VynEngine, id: string, { saveCurrent = true } = {}) {
  if (!engine.kvSet) return warnNoKv();
  const isStillPicked = pickDrawing(id);
  const isAwaited = isAwaitingDrawing(engine) && id === drawingStore.get('activeId');
  if (saveCurrent && !isAwaited) storeCanvas(engine, true);
  const editsBefore = countEdits();
  const key = contentKey(id);
  let document: DrawingDocument | null;
  let text: string | null | undefined;
  try {
    await engine.fetchDocument?.(key);
    document = readDocumentViaEngine(engine, key);
    if (!document) text = await engine.kvGet?.(key);
  } catch (error) {
    if (isStillPicked()) giveUpWaiting(engine);
    throw error;
  }
  if (!isStillPicked()) return;
  // What was drawn while the drawing was on its way.
  if (saveCurrent && !isAwaited && countEdits() !== editsBefore) storeCanvas(engine);
  document ??= text ? parseDrawingPayload(text) : null;

  forgetPick();
  const early = isAwaitingDrawing(engine) && isOnCanvas(engine) ? engine.getAllStrokesPayload?.() : '';
  resetDocumentSurface(engine);
  if (id !== drawingStore.get('activeId')) emitDrawingLeft();
  markOpen(id);
  const isComplete = document ? !applyDrawingDocument(engine, document).itemsMissing : !text;
  stopAwaitingDrawing(engine);
  if (isComplete) {
    forgetUnshown(id);
  } else {
    await keepStored(engine, id, text);
    pushNotification({
      kind: 'system',
      title: "This drawing couldn't be opened completely",
      body: 'What was saved is kept, also when you draw on.',
    });
  }
  if (early) addEarlyItems(engine, early);
}

/** Somebody drew before the drawing was there. */
function addEarlyItems(engine: VynEngine, items: string) {
  engine.applyDocumentItems?.(items, '{}');
  markCanvasActivity();
  saveActiveDrawing(engine);
}

/** The open drawing will not come. */
function giveUpWaiting(engine: VynEngine) {
  if (!isAwaitingDrawing(engine)) return;
  // Should that fail too, the autosave goes on trying.
  attempt(() => standAlone(engine));
  pushNotification({
    kind: 'system',
    title: "Your last drawing couldn't be opened",
    body: 'It is still in the library. Open it from there.',
  });
}

/** For a drawing that is opened at once. */
export function clearCanvas(engine: VynEngine) {
  resetDocumentSurface(engine);
  stopAwaitingDrawing(engine);
  forgetPick();
}

export function newDrawing(engine: VynEngine, name = 'Untitled') {
  storeCanvas(engine, true);
  clearCanvas(engine);
  emitDrawingLeft();
  createOpen(name, drawingStore.get('currentFolderId'));
}
