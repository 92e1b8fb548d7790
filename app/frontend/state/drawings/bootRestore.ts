/** Brings the open drawing back when the app starts, and onto each new canvas after a fault. */
import type { VynEngine } from '#/native-package';
import { collabStore } from '../collabStore';
import { drawingStore } from '../drawingStore';
import { hasRecoverableItems } from '../useEngineRecovery';
import { awaitDrawing, isAwaitingDrawing, loadDrawing, stopAwaitingDrawing } from './activeDrawing';
import { restoreBrushStates } from './brushStates';

/** The one restore of this run. */
let restore: Promise<void> | null = null;
let isRestored = false;
let settled = false;

export const isBootRestoreSettled = () => settled;

/** Also when the restore still runs: whoever waits for it goes on. Its drawing stays safe until it is there. */
export function settleBootRestore() {
  settled = true;
}

const isOnCanvas = (engine: VynEngine) => (engine.itemCount?.() ?? 0) > 0;

async function openActiveDrawing(engine: VynEngine) {
  // Somebody may have opened another one meanwhile.
  if (!isAwaitingDrawing(engine)) return;
  const id = drawingStore.get('activeId');
  if (id && !collabStore.getState().isInRoom) await loadDrawing(engine, id, { saveCurrent: false });
  else stopAwaitingDrawing(engine);
}

/** Only the first call of a run restores. Nothing should be drawn before `isBootRestoreSettled`. */
export async function bootRestoreActiveDrawing(engine: VynEngine) {
  if (restore) return;
  // Asked now: what appears while the storage answers was drawn too early, and joins the drawing.
  const isShown = hasRecoverableItems() || isOnCanvas(engine);
  if (!isShown && engine.kvSet) awaitDrawing(engine);
  restore = restoreFromStorage(engine).finally(() => {
    isRestored = true;
    settleBootRestore();
    try {
      engine.setProgressiveFill?.(false);
    } catch {
      // The engine is gone, and its filling with it.
    }
  });
  await restore;
}

async function restoreFromStorage(engine: VynEngine) {
  if (!engine.kvSet) return;
  await drawingStore.whenHydrated();
  await restoreBrushStates(engine);
  if (drawingStore.get('managerOpen')) drawingStore.set('managerOpen', false);
  await openActiveDrawing(engine);
}

/**
 * For every later engine, in the turn in which it is adopted and after the recovery: when that brought nothing, the
 * stored drawing is opened again.
 */
export async function reopenAfterFault(engine: VynEngine) {
  if (!restore || !engine.kvSet || (isRestored && isOnCanvas(engine))) return;
  awaitDrawing(engine);
  await restore.catch(() => {});
  await openActiveDrawing(engine);
}
