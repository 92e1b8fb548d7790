/** What is stored of a drawing, and when the canvas may take its place. */

import { attempt } from '#/lib/drawingDocument/attempt';
import type { DocumentItem, VynEngine } from '#/native-package';
import {
  addDrawingMetas,
  contentKey,
  type DrawingMeta,
  drawingStore,
  findDrawing,
  newDrawingMeta,
} from '../drawingStore';
import { pushNotification } from '../inbox/notifications';
import { isAwaitingDrawing } from './awaitedDrawing';
import { copyThumbnail } from './thumbnails';

export const isOnCanvas = (engine: VynEngine) => (engine.itemCount?.() ?? 0) > 0;

/** The drawing that was edited since it was opened: it alone may be saved empty. */
let editedId: string | null = null;
let edits = 0;

/** Grows with every edit. */
export const countEdits = () => edits;

export function markCanvasActivity() {
  edits++;
  editedId = drawingStore.get('activeId');
}
export function forgetCanvasActivity() {
  editedId = null;
}

/** What is stored of drawings that the canvas doesn't show, or not completely. */
const unshown = new Map<string, string>();

/** The drawings for which that is being read, and from where. */
const reading = new Map<string, VynEngine>();

/** Whether a room has had an item as it is stored; undefined when it does not know it. */
export type HasHad = (item: DocumentItem) => boolean | undefined;

/** By the drawings that rooms have filled. */
const rooms = new Map<string, HasHad>();

/** The canvas that a room is filling. */
let filling: VynEngine | null = null;
/** What the user draws meanwhile waits no longer: what half a drawing then replaces becomes a copy. */
const LONGEST_FILL_MS = 10_000;

/** Nothing of the canvas is saved until the result is called, or the user has drawn and the room takes too long. */
export function holdSaving(engine: VynEngine, hasDrawn: () => boolean): (hasHad?: HasHad) => void {
  filling = engine;
  const release = (hasHad?: HasHad) => {
    clearInterval(limit);
    if (hasHad) rooms.set(drawingStore.get('activeId'), hasHad);
    if (filling !== engine) return;
    filling = null;
    // Half of a drawing, and nothing else, says less than what is stored.
    if (!hasHad && !hasDrawn()) forgetCanvasActivity();
  };
  const limit = setInterval(() => hasDrawn() && release(), LONGEST_FILL_MS);
  return release;
}

/** Saving has to wait a moment: it would replace what is still needed. */
export const isSavingHeld = (engine: VynEngine) =>
  filling === engine || isAwaitingDrawing(engine) || reading.get(drawingStore.get('activeId')) === engine;

/** Keeps what the first save after an edit would replace. `onUnreadable` = it can't be kept, so it must not be replaced. */
export async function keepUnshown(
  engine: VynEngine,
  id: string,
  text: string | null | undefined,
  onUnreadable: () => void,
) {
  reading.set(id, engine);
  rooms.delete(id);
  try {
    const content = text || (await engine.kvGet?.(contentKey(id)));
    if (content) unshown.set(id, content);
  } catch {
    onUnreadable();
  } finally {
    if (reading.get(id) === engine) reading.delete(id);
  }
}

/** The canvas shows the drawing whole. */
export function forgetUnshown(id: string) {
  unshown.delete(id);
}

/** Without the places of pictures that have not come. */
const readItems = (text: string) =>
  (JSON.parse(text) as DocumentItem[]).filter((item) => item.kind !== 'image' || item.src);

/** Whether everything that was stored stands on the canvas, too, or is a room's. */
function isWhollyShown(engine: VynEngine, content: string, hasHad?: HasHad): boolean {
  const isShown = attempt(() => {
    const shown = new Set(readItems(engine.getAllStrokesPayload!()).map(({ id }) => id));
    return readItems(JSON.parse(content).itemsPayloadJson).every((item) => hasHad?.(item) ?? shown.has(item.id));
  });
  return isShown ?? false;
}

/** Not in the list yet. Throws when it can't be stored: an empty copy would pass for a full one. */
export function storeCopy(
  engine: Partial<Pick<VynEngine, 'kvSet'>>,
  { name, folderId, itemCount }: Partial<DrawingMeta>,
  content: string | null | undefined,
): DrawingMeta {
  const copy = { ...newDrawingMeta(name, folderId), itemCount };
  if (content) engine.kvSet!(contentKey(copy.id), content);
  return copy;
}

const DAY_AND_TIME = new Intl.DateTimeFormat('en-GB', {
  day: 'numeric',
  month: 'short',
  hour: '2-digit',
  minute: '2-digit',
});

/** To be called right before a save: what that would replace, and the canvas lacks, becomes a drawing of its own. */
export function putUnshownAside(engine: VynEngine, id: string) {
  const old = unshown.get(id);
  if (old && !isWhollyShown(engine, old, rooms.get(id))) {
    const drawing = findDrawing(id);
    const name = `${drawing?.name ?? 'Untitled'}, ${DAY_AND_TIME.format(drawing?.updatedAt)}`;
    const copy = storeCopy(engine, { ...drawing, name }, old);
    addDrawingMetas([copy]);
    copyThumbnail(copy.id, drawing?.thumbnailUri);
    const body = `It is in the library as "${copy.name}".`;
    pushNotification({ kind: 'system', title: 'Your earlier version is kept', body });
  }
  unshown.delete(id);
}

export function mayReplaceStored(engine: VynEngine, id: string): boolean {
  if (editedId === id) return true;
  if (unshown.has(id)) return false;
  return engine.itemCount?.() !== 0 || !findDrawing(id)?.itemCount;
}

/** Else what is stored says more of the drawing than the canvas: it is another one, or did not come yet. */
export const isShown = (engine: VynEngine, id: string) =>
  id === drawingStore.get('activeId') &&
  !isAwaitingDrawing(engine) &&
  (isOnCanvas(engine) || mayReplaceStored(engine, id));
