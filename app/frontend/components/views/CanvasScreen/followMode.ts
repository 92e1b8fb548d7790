import { useEffect } from 'react';
import { getVynValue, setVynValue, type VynEngine } from '#/native-package';
import { DIALOG_ASSETS, DIALOG_EXPORT } from '#/state/canvas/uiSlots';
import { useCollabStore } from '#/state/collab/collabStore';
import { ANY_PANEL, CHAT_OPEN, COLLAB_SETTINGS_OPEN, PANEL_SLOTS, ROOM_OPEN } from '#/state/sidebarDock';
import { setLayersDetail } from './layerSync';
import { closePanels } from './panels';

/** The panels that belong to the room and not to the drawing. */
const ROOM_PANELS: readonly string[] = [ROOM_OPEN, CHAT_OPEN, COLLAB_SETTINGS_OPEN];
const isRoomPanelOpen = () => ROOM_PANELS.some((slot) => getVynValue(slot) === 1);

/** Who follows another's view watches: whatever edits the own canvas goes away. */
export function startFollowing(engine: VynEngine | null, cancelText: () => void) {
  for (const slot of PANEL_SLOTS) if (!ROOM_PANELS.includes(slot)) setVynValue(slot, 0);
  setVynValue(ANY_PANEL, isRoomPanelOpen() ? 1 : 0);
  setLayersDetail(engine, false);
  setVynValue(DIALOG_ASSETS, 0);
  setVynValue(DIALOG_EXPORT, 0);
  cancelText();
  try {
    engine?.selectionClear();
  } catch {
    // A selection that stays can't be touched: the chrome takes no touches meanwhile.
  }
}

/** A room's panels close when it is left; one that is opened to join a room stays. */
export function useRoomPanels(getEngine: () => VynEngine | null) {
  const inRoom = useCollabStore((room) => room.isInRoom);
  useEffect(() => {
    if (!inRoom && isRoomPanelOpen()) closePanels(getEngine());
  }, [inRoom, getEngine]);
}
