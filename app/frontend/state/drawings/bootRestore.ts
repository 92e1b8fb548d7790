/** Brings the open drawing back when the app starts, and onto each new canvas after a fault. */
import type { VynEngine } from '#/native-package';
import { collabStore } from '../collab/collabStore';
import { drawingStore } from '../drawingStore';
import { hasRecoverableItems } from '../useEngineRecovery';
import { expectFromRoom, loadDrawing, standAlone } from './activeDrawing';
import { restoreBrushStates } from './brushStates';
import { awaitDrawing, isAwaitingDrawing, isDrawingAwaited, stopAwaitingDrawing, succeedCanvas } from './storedContent';

/** Once per run. */
let started = false;
let settled = false;

export const isBootRestoreSettled = () => settled;

/** Also when the restore still runs: whoever waits for it goes on. Its drawing stays safe until it is there. */
export function settleBootRestore() {
  settled = true;
}

async function openActiveDrawing(engine: VynEngine) {
  // Somebody may have opened another one meanwhile.
  if (!isAwaitingDrawing(engine)) return;
  const id = drawingStore.get('activeId');
  const isInRoom = collabStore.getState().isInRoom;
  if (id && !isInRoom) return loadDrawing(engine, id, { saveCurrent: false });
  stopAwaitingDrawing(engine);
  if (id) expectFromRoom(engine, id);
}

/** Only the first call of a run restores. Nothing should be drawn before `isBootRestoreSettled`. */
export async function bootRestoreActiveDrawing(engine: VynEngine) {
  if (started) return;
  started = true;
  // Asked now: what appears while the storage answers was drawn too early, and joins the drawing.
  const isShown = hasRecoverableItems() || (engine.itemCount?.() ?? 0) > 0;
  if (!isShown && engine.kvSet) awaitDrawing(engine);
  try {
    await restoreFromStorage(engine);
  } finally {
    settleBootRestore();
    try {
      engine.setProgressiveFill?.(false);
    } catch {
      // The engine is gone, and its filling with it.
    }
  }
}

async function restoreFromStorage(engine: VynEngine) {
  if (!engine.kvSet) return;
  await untilListIsRead(engine);
  // The library starts closed, and at its root.
  if (drawingStore.get('managerOpen')) drawingStore.set('managerOpen', false);
  drawingStore.set('currentFolderId', '');
  await restoreBrushStates(engine);
  await openActiveDrawing(engine);
}

/** The list tells the last run's open drawing: what was begun on the canvas before that must not take its place. */
async function untilListIsRead(engine: VynEngine) {
  const wasAwaited = isAwaitingDrawing(engine);
  await drawingStore.whenHydrated();
  // Should the list have been refused, what it names later is not on this canvas.
  drawingStore.set('activeId', drawingStore.get('activeId'));
  if (wasAwaited && !isDrawingAwaited()) standAlone(engine);
}

/**
 * For every later engine, in the turn in which it is adopted and after the recovery: when that brought nothing, the
 * stored drawing is opened again.
 */
export async function reopenAfterFault(engine: VynEngine) {
  if (!engine.kvSet || !succeedCanvas(engine)) return;
  try {
    await untilListIsRead(engine);
    await openActiveDrawing(engine);
  } finally {
    // The restore may have ended with the canvas for which it ran.
    settleBootRestore();
  }
}
