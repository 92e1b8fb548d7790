/** The way of the open drawing between the canvas and the engine's key-value store. */
import { Alert } from 'react-native';
import { readBootView, writeBootPrefs } from '#/lib/bootPrefs';
import { applyDrawingDocument } from '#/lib/drawingDocument/apply';
import { attempt } from '#/lib/drawingDocument/attempt';
import { captureDrawingDocument, lacksItems } from '#/lib/drawingDocument/capture';
import { type DrawingDocument, parseDrawingPayload } from '#/lib/drawingDocument/document';
import { resetDocumentSurface } from '#/lib/drawingDocument/reset';
import { flushVynStores, type VynEngine } from '#/native-package';
import {
  contentKey,
  createDrawingMeta,
  type DrawingMeta,
  drawingStore,
  findDrawing,
  patchDrawings,
  unreadKey,
} from '../drawingStore';
import { pushNotification } from '../inbox/notifications';
import { saveBrushStates } from './brushStates';
import { requestThumbnail, requestVeilCapture } from './thumbnails';

/** The canvas that still waits for the open drawing. Saved now, it would take its place. */
let waiting: VynEngine | null = null;

export const isAwaitingDrawing = (engine: VynEngine) => waiting === engine;
export const isDrawingAwaited = () => waiting !== null;
export function awaitDrawing(engine: VynEngine) {
  waiting = engine;
}
export function stopAwaitingDrawing(engine: VynEngine) {
  if (waiting === engine) waiting = null;
}

/** The drawing on its way to the canvas. The one picked last opens, and only on the canvas for which it was picked. */
let picked: { id: string } | null = null;

export function forgetPick(id: string) {
  if (picked?.id === id) picked = null;
}

const isOnCanvas = (engine: VynEngine) => (engine.itemCount?.() ?? 0) > 0;

/** For a canvas that follows a failed one and was given what that showed. True when it must wait for the open drawing. */
export function succeedCanvas(engine: VynEngine): boolean {
  picked = null;
  if (!waiting && isOnCanvas(engine)) return false;
  awaitDrawing(engine);
  return true;
}

/** The drawing that was edited since it was opened: it alone may be saved empty. */
let editedId: string | null = null;

export function markCanvasActivity() {
  editedId = drawingStore.get('activeId');
}

/** What is stored of drawings that the canvas doesn't show, or not completely. */
const unshown = new Map<string, string>();

/** The drawings for which that is being read, and from where. */
const reading = new Map<string, VynEngine>();

/** Saving has to wait a moment: it would replace what is still needed. */
export const isSavingHeld = (engine: VynEngine) =>
  waiting === engine || reading.get(drawingStore.get('activeId')) === engine;

/** Keeps what the first save after an edit would replace. */
async function keepUnshown(engine: VynEngine, id: string, text?: string | null) {
  reading.set(id, engine);
  try {
    const content = text || (await engine.kvGet?.(contentKey(id)));
    if (content) unshown.set(id, content);
  } catch {
    // It can't be kept, so it must not be replaced.
    if (drawingStore.get('activeId') === id) attempt(() => standAlone(engine));
  } finally {
    if (reading.get(id) === engine) reading.delete(id);
  }
}

/** A room is to fill the canvas. Should it send nothing, a stroke must not take the stored drawing's place. */
export function expectFromRoom(engine: VynEngine, id: string) {
  editedId = null;
  void keepUnshown(engine, id);
}

function mayReplaceStored(engine: VynEngine, id: string): boolean {
  if (editedId === id) return true;
  if (unshown.has(id)) return false;
  return engine.itemCount?.() !== 0 || !findDrawing(id)?.itemCount;
}

/** Else what is stored says more of the drawing than the canvas: it is another one, or did not come yet. */
export const isShown = (engine: VynEngine, id: string) =>
  id === drawingStore.get('activeId') && waiting !== engine && (isOnCanvas(engine) || mayReplaceStored(engine, id));

function writeContent(engine: VynEngine, id: string) {
  const key = contentKey(id);
  const old = unshown.get(id);
  if (old) engine.kvSet!(unreadKey(id), old);
  unshown.delete(id);
  try {
    if (engine.saveDocumentToKv) return engine.saveDocumentToKv(key);
  } catch {
    // What the engine can't store its own way may still fit as a text.
  }
  const document = captureDrawingDocument(engine);
  if (lacksItems(engine, document)) throw new Error('The drawing could not be read from the canvas');
  engine.kvSet!(key, JSON.stringify(document));
}

function open(id: string) {
  editedId = null;
  drawingStore.set('activeId', id);
  patchDrawings([id], { lastOpenedAt: Date.now() });
}

function create(name?: string, folderId?: string) {
  const { id } = createDrawingMeta(name, folderId);
  drawingStore.set('activeId', id);
  // A phone may end the app any moment, and a drawing that is in no list is as good as lost.
  flushVynStores();
  return id;
}

/** Throws when the drawing could not be stored. The id of the open drawing, which is made when there is none. */
export function saveActiveDrawing(engine: VynEngine, thumbnail = false): string {
  if (isSavingHeld(engine)) return drawingStore.get('activeId');
  const id = drawingStore.get('activeId') || create();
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

/** Before the canvas shows another drawing, or the library lists them. */
export function storeCanvas(engine: VynEngine, thumbnail = false) {
  // Strokes for a drawing that is still on its way would else be lost.
  if (waiting === engine && isOnCanvas(engine)) standAlone(engine);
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
  const pick = { id };
  picked = pick;
  const isAwaited = waiting === engine && id === drawingStore.get('activeId');
  if (saveCurrent && !isAwaited) storeCanvas(engine, true);
  const key = contentKey(id);
  let document: DrawingDocument | null;
  let text: string | null | undefined;
  try {
    await engine.fetchDocument?.(key);
    document = readDocumentViaEngine(engine, key);
    if (!document) text = await engine.kvGet?.(key);
  } catch (error) {
    if (pick === picked) giveUpWaiting(engine);
    throw error;
  }
  if (pick !== picked) return;
  // What was drawn while the drawing was on its way.
  if (saveCurrent && !isAwaited) storeCanvas(engine);
  document ??= text ? parseDrawingPayload(text) : null;

  picked = null;
  const early = waiting === engine && isOnCanvas(engine) ? engine.getAllStrokesPayload?.() : '';
  resetDocumentSurface(engine);
  open(id);
  const isComplete = document ? !applyDrawingDocument(engine, document).itemsMissing : !text;
  stopAwaitingDrawing(engine);
  if (isComplete) {
    unshown.delete(id);
  } else {
    await keepUnshown(engine, id, text);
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
  if (waiting !== engine) return;
  // Should that fail too, the autosave goes on trying.
  attempt(() => standAlone(engine));
  pushNotification({
    kind: 'system',
    title: "Your last drawing couldn't be opened",
    body: 'It is still in the library. Open it from there.',
  });
}

/** For a drawing that is opened at once. */
function clearCanvas(engine: VynEngine) {
  resetDocumentSurface(engine);
  stopAwaitingDrawing(engine);
  picked = null;
}

export function newDrawing(engine: VynEngine, name = 'Untitled') {
  storeCanvas(engine, true);
  clearCanvas(engine);
  create(name, drawingStore.get('currentFolderId'));
}

export interface CollabRoom {
  roomId: string;
  drawingId?: string | null;
  inviteCode?: string | null;
  drawingName?: string | null;
}

function findRoomDrawing({ roomId, drawingId }: CollabRoom): DrawingMeta | undefined {
  const drawings = drawingStore.get('list').filter(({ deletedAt }) => !deletedAt);
  return (
    (drawingId && drawings.find(({ id }) => id === drawingId)) ||
    (drawingId && drawings.find(({ collabDrawingId }) => collabDrawingId === drawingId)) ||
    drawings.find(({ collabRoomId }) => collabRoomId === roomId)
  );
}

/** Opens the room's drawing on an empty canvas, which the room then fills. */
export function enterCollabDrawing(engine: VynEngine, room: CollabRoom): { id: string; previousId: string } {
  storeCanvas(engine, true);
  const previousId = drawingStore.get('activeId');
  clearCanvas(engine);
  const { roomId, drawingId, inviteCode, drawingName } = room;
  const known = findRoomDrawing(room);
  if (!known) {
    const id = create(drawingName || 'Shared drawing', drawingStore.get('currentFolderId'));
    patchDrawings([id], {
      collabRoomId: roomId,
      collabDrawingId: drawingId || undefined,
      collabPreJoinId: previousId,
      collabCode: inviteCode ?? null,
    });
    return { id, previousId };
  }
  open(known.id);
  expectFromRoom(engine, known.id);
  if (known.id !== drawingId) {
    patchDrawings([known.id], {
      collabRoomId: roomId,
      collabDrawingId: known.collabDrawingId || drawingId || undefined,
      collabPreJoinId: previousId && previousId !== known.id ? previousId : known.collabPreJoinId,
      collabCode: inviteCode ?? known.collabCode,
      name: drawingName && drawingName !== 'Untitled' ? drawingName : known.name,
    });
  }
  return { id: known.id, previousId };
}

let warned = false;

/** Told once: on this device drawings can't be kept. */
export function warnNoKv() {
  if (warned) return;
  warned = true;
  const title = 'Rebuild required';
  const body =
    "Saving/opening drawings needs the updated native build — metadata works, but canvas contents can't persist until the app is rebuilt.";
  Alert.alert(title, body);
  pushNotification({ kind: 'system', title, body });
}
