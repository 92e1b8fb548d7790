/*
 * Mounts the canvas's panels and dialogs side by side and connects each to the slot that says
 * whether it is open. The slots are handed on and not read here, so opening a panel doesn't by
 * itself render this list again. Panels close through `closePanels`, which gets the engine,
 * whereas the dialogs just set their own slot to 0. Apart from the settings panel, which is
 * imported directly, their modules are fetched by dynamic imports inside `onceOpened`.
 */
import { memo, useCallback } from 'react';
import { onceOpened } from '#/components/ui/later';
import { SettingsPanel } from '#/components/views/SettingsPanel/SettingsPanel';
import { setVynValue, useEngine } from '#/native-package';
import { DIALOG_ASSETS, DIALOG_EXPORT, DIALOG_INBOX } from '#/state/canvas/uiSlots';
import {
  CBT_OPEN,
  CHAT_OPEN,
  COLLAB_SETTINGS_OPEN,
  EXTENSIONS_OPEN,
  INSPECTOR_OPEN,
  LAB_PROPS_OPEN,
  LABS_OPEN,
  LAYERS_OPEN,
  MEASURE_OPEN,
  type PanelSlot,
  ROOM_OPEN,
  SETTINGS_OPEN,
} from '#/state/sidebarDock';
import { placeImage } from './drawingActions';
import { closePanels, togglePanel } from './panels';

/**
 * The import sits inside a function, so this module can load without the panel's code. A static
 * import of the same panel here would undo that.
 */
const LayerPanel = onceOpened(async () => (await import('#/components/views/LayerPanel/LayerPanel')).LayerPanel);
const RoomPanel = onceOpened(async () => (await import('#/components/views/RoomPanel/RoomPanel')).RoomPanel);
const MeasurePanel = onceOpened(
  async () => (await import('#/components/views/MeasurePanel/MeasurePanel')).MeasurePanel,
);
const InspectorPanel = onceOpened(
  async () => (await import('#/components/views/InspectorPanel/InspectorPanel')).InspectorPanel,
);
/**
 * Opened by the slot `DIALOG_ASSETS`. A picked image is handed to `placeImage` by its uri, and
 * nothing here waits for the result.
 */
const ImportDialog = onceOpened(
  async () => (await import('#/components/views/AssetsDialog/ImportDialog')).ImportDialog,
);
const ExportDialog = onceOpened(
  async () => (await import('#/components/views/ExportDialog/ExportDialog')).ExportDialog,
);
/**
 * Takes the default export, unlike its neighbours, which pick a named one.
 */
const InboxDialog = onceOpened(async () => (await import('#/components/views/InboxDialog/InboxDialog')).default);
const ExtensionsPanel = onceOpened(
  async () => (await import('#/components/views/ExtensionsPanel/ExtensionsPanel')).ExtensionsPanel,
);
const LabsPanel = onceOpened(async () => (await import('#/components/views/LabsPanel/LabsPanel')).LabsPanel);
const LabPropertiesPanel = onceOpened(
  async () => (await import('#/components/views/LabsPanel/LabPropertiesPanel')).LabPropertiesPanel,
);
const CbtPanel = onceOpened(async () => (await import('#/components/views/CbtPanel/CbtPanel')).CbtPanel);
const ChatPanel = onceOpened(async () => (await import('#/components/views/ChatPanel/ChatPanel')).ChatPanel);
const CollabSettingsPanel = onceOpened(
  async () => (await import('#/components/views/CollabSettingsPanel/CollabSettingsPanel')).CollabSettingsPanel,
);

/** All panels and dialogs that the canvas opens. */
export const CanvasPanels = memo(({ activeBrushId }: { activeBrushId: string | null }) => {
  // The getter is kept instead of an engine, so each callback reaches the engine that is current
  // when it runs, even after a restart of the canvas.
  const { getEngine } = useEngine();
  // One stable function serves all the panels, as closing doesn't need to know which of them
  // asked.
  const closeAll = useCallback(() => closePanels(getEngine()), [getEngine]);
  // Goes to the settings panel alone, which can switch other panels by their slot.
  const toggle = useCallback((slot: PanelSlot) => togglePanel(getEngine(), slot), [getEngine]);
  return (
    <>
      <ImportDialog
        openBind={DIALOG_ASSETS}
        onClose={() => setVynValue(DIALOG_ASSETS, 0)}
        onPickImage={({ uri }) => void placeImage(getEngine(), uri)}
      />
      <ExportDialog openBind={DIALOG_EXPORT} onClose={() => setVynValue(DIALOG_EXPORT, 0)} />
      <LayerPanel openBind={LAYERS_OPEN} onClose={closeAll} />
      <InboxDialog openBind={DIALOG_INBOX} onClose={() => setVynValue(DIALOG_INBOX, 0)} />
      <InspectorPanel openBind={INSPECTOR_OPEN} onClose={closeAll} activeBrushId={activeBrushId} />
      <MeasurePanel openBind={MEASURE_OPEN} onClose={closeAll} />
      <ExtensionsPanel openBind={EXTENSIONS_OPEN} onClose={closeAll} />
      <LabsPanel openBind={LABS_OPEN} onClose={closeAll} />
      <LabPropertiesPanel openBind={LAB_PROPS_OPEN} onClose={closeAll} />
      <CbtPanel openBind={CBT_OPEN} onClose={closeAll} />
      <SettingsPanel openBind={SETTINGS_OPEN} onClose={closeAll} onTogglePanel={toggle} />
      <RoomPanel openBind={ROOM_OPEN} onClose={closeAll} />
      <ChatPanel openBind={CHAT_OPEN} onClose={closeAll} />
      <CollabSettingsPanel openBind={COLLAB_SETTINGS_OPEN} onClose={closeAll} />
    </>
  );
});
