/** What is stored of a drawing, and when the canvas may take its place. */

import { attempt } from '#/lib/drawingDocument/attempt';
import type { VynEngine } from '#/native-package';
import {
  contentKey,
  createDrawingMeta,
  type DrawingMeta,
  drawingStore,
  findDrawing,
  patchDrawings,
  removeDrawingMetas,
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

/** The canvas that a room is filling. */
let filling: VynEngine | null = null;
/** After that, half a drawing is better than none; what it would replace becomes a copy. */
const LONGEST_FILL_MS = 10_000;

/** Nothing of the canvas is saved until the result is called, or for as long as a room may take to fill it. */
export function holdSaving(engine: VynEngine): () => void {
  filling = engine;
  const release = () => {
    clearTimeout(limit);
    if (filling === engine) filling = null;
  };
  const limit = setTimeout(release, LONGEST_FILL_MS);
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

/** Whether everything that was stored stands on the canvas, too. */
function isWhollyShown(engine: VynEngine, content: string): boolean {
  const wiresOf = (items: string) => (JSON.parse(items) as { id: string }[]).map(({ id }) => id);
  const isShown = attempt(() => {
    const shown = new Set(wiresOf(engine.getAllStrokesPayload!()));
    return wiresOf(JSON.parse(content).itemsPayloadJson).every((wire) => shown.has(wire));
  });
  return isShown ?? false;
}

/** Throws, and leaves no copy, when it can't be stored: an empty one would pass for a full one. */
export function storeCopy(
  engine: Partial<Pick<VynEngine, 'kvSet'>>,
  { name = 'Untitled', folderId, itemCount, thumbnailUri }: Partial<DrawingMeta>,
  content: string | null | undefined,
) {
  const copy = createDrawingMeta(`${name} copy`, folderId);
  patchDrawings([copy.id], { itemCount });
  try {
    if (content) engine.kvSet!(contentKey(copy.id), content);
  } catch (error) {
    removeDrawingMetas([copy.id]);
    throw error;
  }
  copyThumbnail(copy.id, thumbnailUri);
  return copy;
}

/** To be called right before a save: what that would replace, and the canvas lacks, becomes a drawing of its own. */
export function putUnshownAside(engine: VynEngine, id: string) {
  const old = unshown.get(id);
  if (old && !isWhollyShown(engine, old)) {
    const copy = storeCopy(engine, findDrawing(id) ?? {}, old);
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
