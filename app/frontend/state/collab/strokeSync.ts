/** The sync between this app's canvas and the room it is in. */
import { useEffect } from 'react';
import { registerRoomTools } from '#/lib/collab/strokeSync';
import { addEngineEventListener, useEngine, type VynEngine } from '#/native-package';
import { onEngineReady } from '#/state/canvas/canvasSignals';
import { onRecoveryRestored } from '#/state/useEngineRecovery';
import { createCanvasSync } from './canvas/canvasSync';
import { roomDrawings, uploadRoomDocument } from './canvas/roomDrawings';
import { collabStore } from './collabStore';
import { roomClient } from './roomClient';

let getEngine: () => VynEngine | null = () => null;

export const canvasSync = createCanvasSync({
  store: collabStore,
  ownRecords: roomClient.ownRecords,
  getEngine: () => getEngine(),
  getHub: () => roomClient.hub,
  drawings: roomDrawings,
  upload: uploadRoomDocument,
});

registerRoomTools(canvasSync.tools);

/** Runs as long as the canvas is on the screen. */
export function useStrokeSync() {
  const holder = useEngine();
  useEffect(() => {
    getEngine = holder.getEngine;
    const removers = [
      addEngineEventListener(canvasSync.onEvent),
      onEngineReady(canvasSync.engineReady),
      onRecoveryRestored(({ wireIdToNewItemId, layerIdMap }) =>
        canvasSync.rebuildWireMapsAfterRestore(wireIdToNewItemId, layerIdMap),
      ),
      roomClient.registerHandlers(canvasSync.handlers),
    ];
    return () => {
      for (const remove of removers) remove();
      canvasSync.stop();
    };
  }, [holder]);
}
