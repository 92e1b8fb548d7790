/** Keeps the stored copy of the open drawing current without anybody asking. */
import { type RefObject, useEffect } from 'react';
import { AppState } from 'react-native';
import { isOwnCanvasChange } from '#/lib/drawingDocument/ownChanges';
import {
  addEngineEventListener,
  type EngineEventName,
  flushVynStores,
  readEngineEvent,
  type VynEngine,
} from '#/native-package';
import { drawingStore, patchDrawings } from '../drawingStore';
import { saveActiveDrawing } from './activeDrawing';
import { isBootRestoreSettled, settleBootRestore } from './bootRestore';
import { useKept } from './saveState';
import { isSavingHeld, markCanvasActivity } from './storedContent';
import { Timer } from './timer';

const EDIT_PAUSE_MS = 1500;
/** Edits of so many items that the engine tells of them in more characters: the phone may have no time left to save them. */
const MANY_EDITS = 10_000;
const MANY_EDITS_PAUSE_MS = 100;
const VIEW_PAUSE_MS = 2500;
/** The longest that an edit waits while more of them follow. */
const LONGEST_WAIT_MS = 5000;
const RETRY_MS = 2500;
const SETTLE_MS = 20_000;

const EDITS: ReadonlySet<EngineEventName> = new Set([
  'itemAdded',
  'itemRemoved',
  'itemsTransformed',
  'itemPropertyChanged',
  'itemReordered',
  'itemsFlipped',
  'itemsPasted',
  'selectionTransformCommit',
  'layerAdded',
  'layerRemoved',
  'layerReordered',
  'layerPropertyChanged',
  'activeLayerChanged',
  'backgroundChanged',
  'gridChanged',
  'artboardChanged',
  'canvasCleared',
]);
const VIEW_CHANGES: ReadonlySet<EngineEventName> = new Set(['viewTransformChanged', 'guideChanged']);

type EngineRef = RefObject<VynEngine | null>;

/** Runs as long as the canvas is on the screen; answers its end. */
export function startDrawingAutosave(engineRef: EngineRef): () => void {
  const timer = new Timer();
  /** When the oldest unsaved change was made, and in which drawing ("" = in none yet). */
  let unsaved: { since: number; drawingId: string } | null = null;
  /** How much the engine has told of edits since the last save. */
  let told = 0;

  const arm = (pauseMs: number) => {
    const now = Date.now();
    const drawingId = drawingStore.get('activeId');
    if (unsaved?.drawingId !== drawingId) unsaved = { since: now, drawingId };
    timer.start(Math.max(0, Math.min(pauseMs, unsaved.since + LONGEST_WAIT_MS - now)), flush);
  };

  const retry = (drawingId: string) => {
    unsaved = { since: Date.now(), drawingId };
    timer.start(RETRY_MS, flush);
  };

  const flush = (thumbnail = false) => {
    timer.cancel();
    told = 0;
    const engine = engineRef.current;
    const drawingId = drawingStore.get('activeId');
    if (!engine) return;
    // A drawing that was deleted took its changes along; they are no reason to start another.
    if (!drawingId && (!unsaved || unsaved.drawingId)) {
      unsaved = null;
      useKept.setState({ isSaved: true });
      return;
    }
    if (isSavingHeld(engine)) {
      if (unsaved) retry(drawingId);
      return;
    }
    unsaved = null;
    try {
      saveActiveDrawing(engine, thumbnail);
      useKept.setState({ isSaved: true });
    } catch (error) {
      retry(drawingId);
      if (useKept.getState().isSaved) console.error('The drawing was not saved', error);
      useKept.setState({ isSaved: false });
    }
  };

  const storageChanged = (isStored: boolean) => {
    const wasRefused = !useKept.getState().isStored;
    useKept.setState({ isStored });
    if (!isStored) return;
    const drawingId = drawingStore.get('activeId');
    // It was refused when it was saved, and is kept since now.
    if (wasRefused && drawingId) patchDrawings([drawingId], { updatedAt: Date.now() });
    // Whatever was refused meanwhile need not wait any longer.
    flushVynStores();
    if (!useKept.getState().isSaved) flush();
  };

  const removeListener = addEngineEventListener((name, payload) => {
    if (name === 'storageChanged') return storageChanged(readEngineEvent(name, payload).kept);
    if (!isBootRestoreSettled() || isOwnCanvasChange()) return;
    if (EDITS.has(name)) {
      markCanvasActivity();
      told += payload.length;
      arm(told > MANY_EDITS ? MANY_EDITS_PAUSE_MS : EDIT_PAUSE_MS);
    } else if (VIEW_CHANGES.has(name) && drawingStore.get('activeId')) {
      arm(VIEW_PAUSE_MS);
    }
  });
  const appState = AppState.addEventListener('change', (state) => {
    if (state !== 'background' && state !== 'inactive') return;
    flush(true);
    // The phone may end the app before the stores' own timers run.
    flushVynStores();
  });
  const settleTimer = setTimeout(settleBootRestore, SETTLE_MS);

  return () => {
    if (timer.isPending) flush(true);
    timer.cancel();
    clearTimeout(settleTimer);
    appState.remove();
    removeListener();
  };
}

export function useDrawingAutosave(engineRef: EngineRef) {
  useEffect(() => startDrawingAutosave(engineRef), [engineRef]);
}
