import { useCallback, useEffect, useLayoutEffect, useRef } from 'react';
import { View } from 'react-native';
import { ImportDialog } from '#/components/views/AssetsDialog/ImportDialog';
import { CbtPanel } from '#/components/views/CbtPanel/CbtPanel';
import { ChatPanel } from '#/components/views/ChatPanel/ChatPanel';
import { CollabSettingsPanel } from '#/components/views/CollabSettingsPanel/CollabSettingsPanel';
import { DrawingScreen } from '#/components/views/DrawingScreen/DrawingScreen';
import { ExportDialog } from '#/components/views/ExportDialog/ExportDialog';
import { ExtensionsPanel } from '#/components/views/ExtensionsPanel/ExtensionsPanel';
import { FloatingClassVideo } from '#/components/views/FloatingClassVideo/FloatingClassVideo';
import { FollowBanner } from '#/components/views/FollowBanner/FollowBanner';
import InboxDialog from '#/components/views/InboxDialog/InboxDialog';
import { InspectorPanel } from '#/components/views/InspectorPanel/InspectorPanel';
import { LabHandles } from '#/components/views/LabsPanel/LabHandles';
import { LabPropertiesPanel } from '#/components/views/LabsPanel/LabPropertiesPanel';
import { LabsPanel } from '#/components/views/LabsPanel/LabsPanel';
import { LayerPanel } from '#/components/views/LayerPanel/LayerPanel';
import { MeasurePanel } from '#/components/views/MeasurePanel/MeasurePanel';
import { MenuDropdown } from '#/components/views/MenuDropdown/MenuDropdown';
import CanvasController from '#/components/views/Puck/CanvasController';
import { ReactionFloatLayer } from '#/components/views/Reactions/ReactionFloatLayer';
import { RoomPanel } from '#/components/views/RoomPanel/RoomPanel';
import { SettingsPanel } from '#/components/views/SettingsPanel/SettingsPanel';
import ToolContextActions from '#/components/views/ToolContextActions/ToolContextActions';
import type { BrushRow } from '#/lib/brushCatalog';
import { TOOL_SELECT, TOOL_TEXT } from '#/lib/canvas/toolModes';
import { BootMount } from '#/lib/startup/bootGates';
import { setSystemBars } from '#/lib/systemActions';
import { setVynValue, useEngine, useVynBoolState, useVynJsonState } from '#/native-package';
import { useBrushPreviewPrime } from '#/state/brushes/brushPreviews';
import { emitCanvasTouch } from '#/state/canvas/canvasSignals';
import { PUCK_CORNER_CODE, puckDiameterFor, puckStartCorner } from '#/state/canvas/chromeGeometry';
import { DIALOG_ASSETS, DIALOG_EXPORT, DIALOG_INBOX, PUCK_CORNER } from '#/state/canvas/uiSlots';
import { useCollabStore } from '#/state/collab/collabStore';
import { useStrokeSync } from '#/state/collab/strokeSync';
import { useDrawingAutosave } from '#/state/drawings/autosave';
import { LayerPanelProvider } from '#/state/LayerPanelContext';
import { puckStore } from '#/state/puckStore';
import {
  CBT_OPEN,
  CHAT_OPEN,
  COLLAB_SETTINGS_OPEN,
  cbtSittingHoldsPanel,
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
import { getSettledWindow, StyleSheet, usePlivex, useStyled } from '#/styling';
import { bootCanvasEngine } from './bootCanvasEngine';
import { CanvasNote } from './CanvasNote';
import { placeImage, saveDrawingAs, toggleGuide } from './drawingActions';
import { startFollowing, useRoomPanels } from './followMode';
import { PasteMenu } from './PasteMenu';
import { closePanels, openPanel, togglePanel } from './panels';
import { CanvasFailure, StartVeil } from './StartVeil';
import { useCanvasRecovery } from './useCanvasRecovery';
import { useCanvasTools } from './useCanvasTools';
import { useStartNotices } from './useStartNotices';
import VynCanvasWebGPU from './VynCanvasWebGPU';

/** The main screen: the drawing canvas, and the chrome around it. */
export function CanvasScreen() {
  return (
    <LayerPanelProvider>
      <Canvas />
    </LayerPanelProvider>
  );
}

function Canvas() {
  const styled = useStyled();
  const holder = useEngine();
  const { getEngine } = holder;
  const [brushes, setBrushes] = useVynJsonState<BrushRow[]>('screen:Canvas:brushes', []);
  const [isDrawingAllowed, setDrawingAllowed] = useVynBoolState('screen:Canvas:drawingAllowed', true);
  const { activeBrushId, toolMode, getToolMode, setToolMode, switchTool, selection, text, pasteMenu, onEngineEvent } =
    useCanvasTools(getEngine);

  const cleanups = useRef<(() => void)[]>([]);
  const { canvasKey, recovering, unrecoverable, onReady, onFault } = useCanvasRecovery((engine) =>
    bootCanvasEngine(engine, {
      holder,
      cleanups: cleanups.current,
      getToolMode,
      setToolMode,
      setBrushes,
      onEngineEvent,
      setDrawingAllowed,
    }),
  );
  useEffect(
    () => () => {
      for (const clean of cleanups.current.splice(0)) clean();
    },
    [],
  );

  useLayoutEffect(() => {
    // The other blocks of chrome make room for the puck before it is there.
    const { width, height } = getSettledWindow();
    setVynValue(PUCK_CORNER, PUCK_CORNER_CODE[puckStartCorner(width, height)]);
  }, []);
  useEffect(() => setSystemBars('immersive'), []);
  useStartNotices();
  useBrushPreviewPrime(brushes);
  useDrawingAutosave(holder.ref);
  useStrokeSync();
  useRoomPanels(getEngine);
  const isInRoom = useCollabStore((room) => room.isInRoom);
  const isFollowing = useCollabStore((room) => Boolean(room.followingUserId));
  useEffect(() => {
    if (isFollowing) startFollowing(getEngine(), () => getToolMode() === TOOL_TEXT && text.tool.cancel());
  }, [isFollowing, getEngine, getToolMode, text.tool]);

  const touch = () => {
    if (!cbtSittingHoldsPanel()) closePanels(getEngine());
    emitCanvasTouch();
  };
  const closeAll = useCallback(() => closePanels(getEngine()), [getEngine]);
  const toggle = useCallback((slot: PanelSlot) => togglePanel(getEngine(), slot), [getEngine]);
  const { width, height } = usePlivex().settled;

  return (
    <View style={styled(styles.screen)}>
      {/* A browser reports a mouse as pointer only. */}
      <View style={styled(styles.canvas)} onTouchStart={touch} onPointerDown={touch}>
        <PasteMenu
          enabled={toolMode === TOOL_SELECT && selection.clipboardHas}
          openRef={pasteMenu}
          shouldOpenAfterDelay={() => !getEngine()?.isAnyGestureActive()}
          onPaste={selection.pasteAt}
        >
          <VynCanvasWebGPU key={canvasKey} onReady={onReady} onFault={onFault} />
        </PasteMenu>
        {/* A stroke drawn before the stored drawing is there would take its place. */}
        {!isDrawingAllowed && <View style={styles.cover} />}
        {recovering && <StartVeil />}
        {unrecoverable !== null && <CanvasFailure />}
      </View>
      <ReactionFloatLayer />
      <FollowBanner />
      <FloatingClassVideo />

      <MenuDropdown
        onOpenSettings={() => toggle(SETTINGS_OPEN)}
        onToggleLayers={() => toggle(LAYERS_OPEN)}
        onShareVyn={() => void saveDrawingAs(getEngine())}
        followLock={isFollowing}
      />
      <LabHandles />
      <ToolContextActions
        toolMode={toolMode}
        collabActive={isInRoom}
        onOpenInspector={useCallback(() => toggle(INSPECTOR_OPEN), [toggle])}
        onGuide={useCallback(() => toggleGuide(getEngine()), [getEngine])}
        guideOn={puckStore.use('guideOn')}
        textActive={text.isEditing}
        textEditKey={text.editKey}
        textInitialHtml={text.initialHtml}
        {...text.pillProps}
        {...selection.pillProps}
      />
      {toolMode === TOOL_TEXT && !text.isEditing && (
        <View style={[styles.cover, styles.centred]} pointerEvents="none">
          <CanvasNote text="Tap to place text" />
        </View>
      )}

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

      <BootMount gate="chrome">
        <CanvasController
          color="#1a1a2e"
          brushes={brushes}
          size={puckDiameterFor(width, height)}
          isWatching={isFollowing}
          collabActive={isInRoom}
          onToolMode={switchTool}
          onTool={useCallback((tool: string) => tool === 'collab' && openPanel(getEngine(), ROOM_OPEN), [getEngine])}
          onToggleMeasure={useCallback(() => toggle(MEASURE_OPEN), [toggle])}
        />
      </BootMount>

      <DrawingScreen />
    </View>
  );
}

const styles = StyleSheet.create({
  screen: ({ colors }) => ({ flex: 1, backgroundColor: colors.app }),
  canvas: { ...StyleSheet.absoluteFill, overflow: 'hidden' },
  cover: { ...StyleSheet.absoluteFill },
  centred: { alignItems: 'center', justifyContent: 'center' },
});
