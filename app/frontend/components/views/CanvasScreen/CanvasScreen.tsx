import { useEffect, useRef, useState } from 'react';
import { View } from 'react-native';
import { EngineSync } from '#/components/views/SettingsPanel/EngineSync';
import ToolContextActions from '#/components/views/ToolContextActions/ToolContextActions';
import type { BrushRow } from '#/lib/brushCatalog';
import { PUCK_CORNER_CODE, puckStartCorner } from '#/lib/chromeGeometry';
import { setSystemBars } from '#/lib/systemActions';
import { setVynValue, useEngine, useVynBoolState, useVynJsonState } from '#/native-package';
import { useDrawingAutosave } from '#/state/autosave';
import { emitCanvasTouch } from '#/state/canvasSignals';
import { useCollabStore } from '#/state/collabStore';
import { LayerPanelProvider } from '#/state/LayerPanelContext';
import { TOOL_TEXT } from '#/state/layerModel';
import { puckStore } from '#/state/puckStore';
import { cbtSittingHoldsPanel, INSPECTOR_OPEN } from '#/state/sidebarDock';
import { PUCK_CORNER } from '#/state/uiSlots';
import { getSettledWindow, StyleSheet, useStyled } from '#/styling';
import { bootCanvasEngine } from './bootCanvasEngine';
import { CanvasNote } from './CanvasNote';
import { toggleGuide } from './drawingActions';
import { startFollowing, useIsFollowing, useRoomPanels } from './followMode';
import { PasteMenu } from './PasteMenu';
import { closePanels, togglePanel } from './panels';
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
  const [, setBrushes] = useVynJsonState<BrushRow[]>('screen:Canvas:brushes', []);
  const [, setActiveBrushId] = useVynJsonState<string | null>('screen:Canvas:activeBrushId', null);
  const [isDrawingAllowed, setDrawingAllowed] = useVynBoolState('screen:Canvas:drawingAllowed', true);
  const { toolMode, getToolMode, setToolMode, selection, text, pasteMenu, onEngineEvent } = useCanvasTools(getEngine);

  const cleanups = useRef<(() => void)[]>([]);
  const { canvasKey, recovering, unrecoverable, onReady, onFault } = useCanvasRecovery((engine) =>
    bootCanvasEngine(engine, {
      holder,
      cleanups: cleanups.current,
      getToolMode,
      setToolMode,
      setBrushes,
      setActiveBrushId,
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

  useState(() => {
    // The other blocks of chrome make room for the puck before it is there.
    const { width, height } = getSettledWindow();
    setVynValue(PUCK_CORNER, PUCK_CORNER_CODE[puckStartCorner(width, height)]);
  });
  useEffect(() => setSystemBars('immersive'), []);
  useStartNotices();
  useDrawingAutosave(holder.ref);
  useRoomPanels(getEngine);
  const isFollowing = useIsFollowing();
  useEffect(() => {
    if (isFollowing) startFollowing(getEngine(), () => getToolMode() === TOOL_TEXT && text.tool.cancel());
  }, [isFollowing, getEngine, getToolMode, text.tool]);

  const touch = () => {
    if (!cbtSittingHoldsPanel()) closePanels(getEngine());
    emitCanvasTouch();
  };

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
        {!isDrawingAllowed && <View style={styled(styles.cover)} />}
        {recovering && <StartVeil />}
        {unrecoverable !== null && <CanvasFailure />}
      </View>
      <ToolContextActions
        toolMode={toolMode}
        collabActive={useCollabStore((room) => room.isInRoom)}
        onOpenInspector={() => togglePanel(getEngine(), INSPECTOR_OPEN)}
        onGuide={() => toggleGuide(getEngine())}
        guideOn={puckStore.use('guideOn')}
        textActive={text.isEditing}
        textEditKey={text.editKey}
        textInitialHtml={text.initialHtml}
        onTextSubmit={(html) => text.tool.submit(html)}
        onTextLiveChange={(html) => text.tool.change(html)}
        onTextCancel={() => text.tool.cancel()}
        {...selection.pillProps}
      />
      {toolMode === TOOL_TEXT && !text.isEditing && (
        <View style={styled([styles.cover, styles.centred])} pointerEvents="none">
          <CanvasNote text="Tap to place text" />
        </View>
      )}
      <EngineSync />
    </View>
  );
}

const styles = StyleSheet.create({
  screen: ({ colors }) => ({ flex: 1, backgroundColor: colors.app }),
  canvas: { ...StyleSheet.absoluteFill, overflow: 'hidden' },
  cover: { position: 'absolute', top: 0, right: 0, bottom: 0, left: 0 },
  centred: { alignItems: 'center', justifyContent: 'center' },
});
