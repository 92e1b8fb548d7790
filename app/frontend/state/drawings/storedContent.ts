/**
 * What is stored of the open drawing, and when the canvas may take its place. All that decides it stands in one record:
 * there is one canvas, which another engine shows after a fault.
 */
import type { DocumentItem, VynEngine } from '#/native-package';
import { contentKey, drawingStore, findDrawing } from '../drawingStore';

/** Whether a room has had an item as it is stored; undefined when it does not know it. */
export type HasHad = (item: DocumentItem) => boolean | undefined;

/** While it lasts, a save of this engine's canvas would replace what is still needed. */
interface Hold {
  engine: VynEngine;
  /** The only drawing that it concerns. */
  drawingId?: string;
}

const canvas = {
  /** The drawing on its way to it. */
  picked: null as { id: string } | null,
  /** The engine that waits for the open drawing. */
  awaitedBy: null as VynEngine | null,
  /** What else holds saving. */
  holds: new Set<Hold>(),
  /** Grows with every edit. */
  edits: 0,
  /** The drawing that was edited since it was opened: it alone may be saved empty. */
  editedId: null as string | null,
  /** What is stored of a drawing that the canvas doesn't show, or not completely. */
  unshown: null as { drawingId: string; content: string } | null,
  /** What the room that filled it knows. */
  hasHad: undefined as HasHad | undefined,
};

export const isOnCanvas = (engine: VynEngine) => (engine.itemCount?.() ?? 0) > 0;

// ---------------------------------------------------------------- its drawing

/** Of several drawings the one picked last opens. The result tells whether that still is this one. */
export function pickDrawing(id: string): () => boolean {
  const pick = { id };
  canvas.picked = pick;
  return () => canvas.picked === pick;
}
export const isPicked = (id: string) => canvas.picked?.id === id;
export function forgetPick() {
  canvas.picked = null;
}

/** The open drawing is still on its way. Saved now, the canvas would take its place. */
export const isAwaitingDrawing = (engine: VynEngine) => canvas.awaitedBy === engine;
export const isDrawingAwaited = () => canvas.awaitedBy !== null;
export function awaitDrawing(engine: VynEngine) {
  canvas.awaitedBy = engine;
}
export function stopAwaitingDrawing(engine: VynEngine) {
  if (isAwaitingDrawing(engine)) canvas.awaitedBy = null;
}

/** For a canvas that follows a failed one and was given what that showed. True when it must wait for the open drawing. */
export function succeedCanvas(engine: VynEngine): boolean {
  forgetPick();
  if (!isDrawingAwaited() && isOnCanvas(engine)) return false;
  awaitDrawing(engine);
  return true;
}

// ---------------------------------------------------------------- its edits

export const countEdits = () => canvas.edits;

export function markCanvasActivity() {
  canvas.edits++;
  canvas.editedId = drawingStore.get('activeId');
}
export function forgetCanvasActivity() {
  canvas.editedId = null;
}

// ---------------------------------------------------------------- what holds saving

/** Saving has to wait a moment: it would replace what is still needed. */
export function isSavingHeld(engine: VynEngine): boolean {
  const openId = drawingStore.get('activeId');
  return (
    isAwaitingDrawing(engine) ||
    [...canvas.holds].some((hold) => hold.engine === engine && (hold.drawingId ?? openId) === openId)
  );
}

/** What the user draws meanwhile waits no longer: what half a drawing then replaces becomes a copy. */
const LONGEST_FILL_MS = 10_000;

/**
 * For a canvas that a room fills. Nothing of it is saved until the result is called, or the user has drawn and the room
 * takes too long.
 */
export function holdSaving(engine: VynEngine, hasDrawn: () => boolean): (hasHad?: HasHad) => void {
  const hold: Hold = { engine };
  canvas.holds.add(hold);
  const release = (hasHad?: HasHad) => {
    clearInterval(limit);
    if (hasHad) canvas.hasHad = hasHad;
    if (!canvas.holds.delete(hold)) return;
    // Half of a drawing, and nothing else, says less than what is stored.
    if (!hasHad && !hasDrawn()) forgetCanvasActivity();
  };
  const limit = setInterval(() => hasDrawn() && release(), LONGEST_FILL_MS);
  return release;
}

// ---------------------------------------------------------------- what is stored but not shown

/** Keeps what the first save after an edit would replace. `onUnreadable` = it can't be kept, so it must not be replaced. */
export async function keepUnshown(
  engine: VynEngine,
  drawingId: string,
  text: string | null | undefined,
  onUnreadable: () => void,
) {
  const hold: Hold = { engine, drawingId };
  canvas.holds.add(hold);
  canvas.hasHad = undefined;
  try {
    const content = text || (await engine.kvGet?.(contentKey(drawingId)));
    if (content && drawingStore.get('activeId') === drawingId) canvas.unshown = { drawingId, content };
  } catch {
    onUnreadable();
  } finally {
    canvas.holds.delete(hold);
  }
}

/** With what the room knows that has filled the canvas since. */
export const findUnshown = (drawingId: string) =>
  canvas.unshown?.drawingId === drawingId ? { content: canvas.unshown.content, hasHad: canvas.hasHad } : null;

/** The canvas shows the drawing whole. */
export function forgetUnshown(drawingId: string) {
  if (canvas.unshown?.drawingId === drawingId) canvas.unshown = null;
}

// ---------------------------------------------------------------- the answer

export function mayReplaceStored(engine: VynEngine, id: string): boolean {
  if (canvas.editedId === id) return true;
  if (findUnshown(id)) return false;
  return engine.itemCount?.() !== 0 || !findDrawing(id)?.itemCount;
}

/** Else what is stored says more of the drawing than the canvas: it is another one, or did not come yet. */
export const isShown = (engine: VynEngine, id: string) =>
  id === drawingStore.get('activeId') &&
  !isAwaitingDrawing(engine) &&
  (isOnCanvas(engine) || mayReplaceStored(engine, id));
