/** The sync between this app's canvas and the room it is in. */
import { useEffect } from 'react';
import {
  fetchCollabImage,
  fillRemoteImage,
  rememberShared,
  sharedSource,
  uploadCollabImage,
} from '#/lib/collab/media/roomImages';
import { registerRoomTools } from '#/lib/collab/roomTools';
import type { LayerOp } from '#/lib/collab/wire';
import { readLayers } from '#/lib/drawingDocument/capture';
import { fillRemoteImagesWith } from '#/lib/drawingDocument/remoteImages';
import { addEngineEventListener, getVynValue, subscribeVynValue, useEngine, type VynEngine } from '#/native-package';
import { onDrawingLeft, onEngineReady } from '#/state/canvas/canvasSignals';
import { drawingStore, setDrawingCollabHost } from '#/state/drawingStore';
import { pushNotification } from '#/state/inbox/notifications';
import { offerNewMediaWith } from '#/state/media/mediaStore';
import { onRecoveryRestored } from '#/state/useEngineRecovery';
import { createCanvasSync } from './canvas/canvasSync';
import { returnToRoom } from './canvas/returning';
import { roomDrawings, sharedNames, storedItems, uploadRoomDocument } from './canvas/roomDrawings';
import { COLLAB_ENGINE_READY_SLOT, collabStore } from './collabStore';
import type { CollabHandlers } from './handlers';
import {
  announceMediaAdded,
  applyPeerMediaItem,
  applyPeerMediaRemoved,
  applyPeerMediaRenamed,
  publishMediaLibrary,
} from './mediaSync';
import { roomClient } from './roomClient';

/**
 * Answers null until startStrokeSync puts in the accessor it is given, so whatever calls it has to
 * cope with a missing engine.
 */
let getEngine: () => VynEngine | null = () => null;

/**
 * Asked anew at each use, because the hub can change while this module lives; a stored hub would
 * go stale.
 */
const getHub = () => roomClient.hub;
const refuseImage = (body: string) => pushNotification({ kind: 'collab', title: 'Image not shared', body });

export const canvasSync = createCanvasSync({
  store: collabStore,
  ownRecords: roomClient.ownRecords,
  // The wrapping arrow reads the variable at call time. Passing `getEngine` itself would hand over
  // the first function, which answers null for good.
  getEngine: () => getEngine(),
  getHub,
  images: {
    sharedSource,
    upload: (source, isWanted) => uploadCollabImage(source, { isWanted, refuse: refuseImage }),
    remember: rememberShared,
    // A failed read counts as an empty list, so the caller gets a list either way.
    stored: () => storedItems(getEngine()).catch(() => []),
    fetch: fetchCollabImage,
  },
  names: sharedNames,
  showPicture: (item) => void applyPeerMediaItem(item),
  drawings: roomDrawings,
  // Leaving is started but not awaited, so the notice appears even while the room is still being
  // left.
  giveUp() {
    void roomClient.leaveRoom();
    pushNotification({ kind: 'collab', title: "Couldn't join the room", body: 'Its drawing could not be opened.' });
  },
  upload: uploadRoomDocument,
  onShared: () => void publishMediaLibrary(getHub, refuseImage),
});

// This and the next line run once at import. They are not among the removers of startStrokeSync,
// so they outlast each run of it.
registerRoomTools(canvasSync.tools);
offerNewMediaWith((item) => announceMediaAdded(getHub, item, refuseImage));

/** The pen leaves nothing on a hidden or locked layer. Nobody would know why who has not closed it. */
function tellClosed(op: LayerOp) {
  // Only closing a layer counts: an op 'visible' with `visible: true` leaves both flags false, and
  // the function returns below.
  const isHidden = op.op === 'visible' && !op.visible;
  const isLocked = op.op === 'locked' && op.locked;
  const engine = getEngine();
  if (!engine || !(isHidden || isLocked)) return;
  const active = engine.activeLayerId();
  // The op names the layer by the id the room shares, while the engine's active id is local, so
  // the two are compared through getLayerCollabId. An engine without that method gives undefined
  // and no notice.
  if (engine.getLayerCollabId?.(active) !== op.layer) return;
  const name = readLayers(engine).find(({ id }) => id === active)?.name ?? 'Your layer';
  pushNotification({
    kind: 'collab',
    title: `"${name}" was ${isHidden ? 'hidden' : 'locked'}`,
    body: 'To go on drawing, choose another layer.',
  });
}

/**
 * The spread comes first, so the entries below replace the canvas handlers of the same name. That
 * is why onLayerOp and onHostChanged call the canvas version themselves; without that call the
 * canvas would miss the change.
 */
const handlers: CollabHandlers = {
  ...canvasSync.handlers,
  onLayerOp(change) {
    canvasSync.handlers.onLayerOp?.(change);
    tellClosed(change.payload);
  },
  onHostChanged(hostId) {
    canvasSync.handlers.onHostChanged?.(hostId);
    // The host is noted on the drawing that is active now. With none active there is no drawing to
    // note it on.
    const id = drawingStore.get('activeId');
    if (id) setDrawingCollabHost(id, hostId);
  },
  onMediaLibraryItemAdded: ({ payload, senderId }) => void applyPeerMediaItem(payload, senderId),
  onMediaLibraryItemRemoved: ({ fileId }) => applyPeerMediaRemoved(fileId),
  onMediaLibraryItemRenamed: ({ fileId, newName }) => applyPeerMediaRenamed(fileId, newName),
};
fillRemoteImagesWith(fillRemoteImage);

/** Runs as long as the canvas is on the screen; answers its end. */
export function startStrokeSync(engineOf: () => VynEngine | null): () => void {
  // Set before the subscriptions, so that a callback which fires early already reaches the new
  // engine.
  getEngine = engineOf;
  // Two signals lead here, a new hub and a change of the slot, and they may come in either order.
  // A hub that comes first is turned away by the check, and the slot turning 1 later calls this
  // again.
  const comeBack = () => {
    // Before that, the drawing of the last run may still be on its way.
    if (getVynValue(COLLAB_ENGINE_READY_SLOT) !== 1) return;
    void returnToRoom({ engine: getEngine(), hub: roomClient.hub, joinRoom: roomClient.joinRoom });
  };
  const removers = [
    roomClient.onHubChanged(comeBack),
    subscribeVynValue(COLLAB_ENGINE_READY_SLOT, comeBack),
    addEngineEventListener(canvasSync.onEvent),
    onEngineReady(canvasSync.engineReady),
    onDrawingLeft(canvasSync.drawingLeft),
    onRecoveryRestored(({ wireIdToNewItemId, layerIdMap }) =>
      canvasSync.rebuildWireMapsAfterRestore(wireIdToNewItemId, layerIdMap),
    ),
    roomClient.registerHandlers(handlers),
  ];
  // The listeners go first and the sync stops last, so events no longer reach it once it has
  // stopped.
  return () => {
    for (const remove of removers) remove();
    canvasSync.stop();
  };
}

export function useStrokeSync() {
  const { getEngine } = useEngine();
  // A new `getEngine` ends the old run before starting the next, so two sets of listeners are not
  // active at once.
  useEffect(() => startStrokeSync(getEngine), [getEngine]);
}
