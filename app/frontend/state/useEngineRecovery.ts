/** Gives a new engine the drawing that its predecessor showed when the canvas failed. */
import { applyDrawingDocument } from '#/lib/drawingDocument/apply';
import { captureSelectionFrom } from '#/lib/drawingDocument/capture';
import { resetDocumentSurface } from '#/lib/drawingDocument/reset';
import { restoreOverlays } from '#/lib/workspaceSnapshot';
import { addEngineEventListener, type VynEngine } from '#/native-package';
import { collabStore } from './collab/collabStore';
import { drawingStore } from './drawingStore';
import { EngineMirror } from './drawings/engineMirror';

export interface RecoveryRestoredEvent {
  engine: VynEngine;
  wireIdToNewItemId: Map<string, number>;
  layerIdMap: Map<number, number>;
}

const mirror = new EngineMirror();
const listeners = new Set<(event: RecoveryRestoredEvent) => void>();
let listening = false;

captureSelectionFrom(() => mirror.selectedItemIds);

/** The mirror follows every engine of this run. */
export function ensureEngineRecoverySink() {
  if (listening) return;
  listening = true;
  addEngineEventListener(mirror.onEvent);
}

export const hasRecoverableItems = () => mirror.items.hasAny();

export function hasRecoverableSnapshot(): boolean {
  const { layers, viewport, overlays, workspace } = mirror;
  const { guide, copic, knob } = overlays;
  return (
    hasRecoverableItems() ||
    layers.length > 1 ||
    viewport !== null ||
    [guide, copic, knob].some((overlay) => overlay?.visible) ||
    Boolean(workspace.grid || workspace.background || workspace.artboard)
  );
}

export function onRecoveryRestored(listener: (event: RecoveryRestoredEvent) => void): () => void {
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
  };
}

/** Call with each new engine. True when it was given what the one before had shown. */
export function restoreRecoverySnapshot(engine: VynEngine): boolean {
  // An engine that lost its surface goes on answering with its last state: no event is still missing there.
  mirror.readAll();
  const isRecoverable = hasRecoverableSnapshot();
  mirror.bind(engine);
  if (!isRecoverable) return false;

  const { items, viewport, layers, activeLayerId, workspace, overlays } = mirror;
  const selectedWireIds = items.wiresOf(mirror.selectedItemIds);
  const { wireIdToNewItemId, layerIdMap, itemsMissing } = applyDrawingDocument(engine, {
    version: 2,
    itemsPayloadJson: items.text(),
    viewport,
    layers,
    activeLayerId,
    workspace,
    selectedWireIds,
  });
  if (itemsMissing && drawingStore.get('activeId') && !collabStore.getState().isInRoom) {
    // Saved, a part would take the place of the whole: the stored drawing comes instead.
    resetDocumentSurface(engine);
    mirror.readAll();
    return false;
  }
  restoreOverlays(engine, overlays);
  mirror.selectedItemIds = selectedWireIds.flatMap((wire) => wireIdToNewItemId.get(wire) ?? []);
  mirror.readAll();

  for (const listener of [...listeners]) {
    try {
      listener({ engine, wireIdToNewItemId, layerIdMap });
    } catch (error) {
      // The others must still learn the new ids.
      console.warn('After a canvas fault: a listener failed', error);
    }
  }
  return true;
}
