/*
 * Puts the drawing surface on screen and wires the app's state and chrome to the engine behind it.
 * When the surface is ready, its engine goes through useCanvasRecovery to bootCanvasEngine, which
 * fills the brush list and the drawing-allowed flag that the render reads. A new canvasKey mounts
 * a fresh surface with a new engine, so handlers ask getEngine at the moment they run instead of
 * keeping an engine. The chrome shares one layer with the canvas, and DrawingScreen is a sibling
 * of that layer.
 */
import { type ReactNode, useCallback, useDeferredValue, useEffect, useLayoutEffect, useRef } from 'react';
import { View } from 'react-native';
import { loadTheRest } from '#/components/ui/later';
import { Once } from '#/components/ui/Once';
import { loadAccount } from '#/components/views/AccountDialog/accountStore';
import { DrawingScreen } from '#/components/views/DrawingScreen/DrawingScreen';
import { FloatingClassVideo } from '#/components/views/FloatingClassVideo/FloatingClassVideo';
import { FollowBanner } from '#/components/views/FollowBanner/FollowBanner';
import { LabHandles } from '#/components/views/LabsPanel/LabHandles';
import { MenuDropdown } from '#/components/views/MenuDropdown/MenuDropdown';
import CanvasController from '#/components/views/Puck/CanvasController';
import { ReactionFloatLayer } from '#/components/views/Reactions/ReactionFloatLayer';
import { useNeedsChrome } from '#/components/views/SideBar/chromeRetract';
import ToolContextActions from '#/components/views/ToolContextActions/ToolContextActions';
import type { BrushRow } from '#/lib/brushCatalog';
import { TOOL_SELECT, TOOL_TEXT } from '#/lib/canvas/toolModes';
import { BootMount, useGate, whenGate } from '#/lib/startup/bootGates';
import { setSystemBars } from '#/lib/systemActions';
import { setVynValue, useEngine, useVynBoolState, useVynJsonState } from '#/native-package';
import { useBrushPreviewPrime } from '#/state/brushes/brushPreviews';
import { FIRST_INK } from '#/state/canvas/canvasBackground';
import { emitCanvasTouch } from '#/state/canvas/canvasSignals';
import { PUCK_CORNER_CODE, puckDiameterFor, puckStartCorner } from '#/state/canvas/chromeGeometry';
import { PUCK_CORNER } from '#/state/canvas/uiSlots';
import { useCollabStore } from '#/state/collab/collabStore';
import { useStrokeSync } from '#/state/collab/strokeSync';
import { useDrawingManagerOpen } from '#/state/drawingStore';
import { useDrawingAutosave } from '#/state/drawings/autosave';
import { LayerPanelProvider } from '#/state/LayerPanelContext';
import { puckStore } from '#/state/puckStore';
import { hasAccount } from '#/state/session/ownedStore';
import {
  cbtSittingHoldsPanel,
  INSPECTOR_OPEN,
  LAYERS_OPEN,
  MEASURE_OPEN,
  type PanelSlot,
  ROOM_OPEN,
  SETTINGS_OPEN,
} from '#/state/sidebarDock';
import { getSettledWindow, StyleSheet, usePlivex, useStyled } from '#/styling';
import { bootCanvasEngine } from './bootCanvasEngine';
import { CanvasNote } from './CanvasNote';
import { CanvasPanels } from './CanvasPanels';
import { saveDrawingAs, toggleGuide } from './drawingActions';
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
  // A component cannot read a context from a provider it renders itself, so the provider wraps
  // Canvas from outside and the hooks in Canvas can reach it too.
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
  // Empty until bootCanvasEngine has read the catalog from the engine; filled again whenever the
  // brush packs change.
  const [brushes, setBrushes] = useVynJsonState<BrushRow[]>('screen:Canvas:brushes', []);
  // bootCanvasEngine sets this to false while a stored drawing is being opened. It turns true
  // again when that ends, fails or has taken 20 seconds, and only if the same engine is still the
  // current one.
  const [isDrawingAllowed, setDrawingAllowed] = useVynBoolState('screen:Canvas:drawingAllowed', true);
  const { activeBrushId, toolMode, getToolMode, setToolMode, switchTool, selection, text, pasteMenu, onEngineEvent } =
    useCanvasTools(getEngine);

  // One array for the whole life of the screen. Each boot first runs and removes what the previous
  // boot left here, then pushes its own removers, so it must be emptied in place and never
  // replaced.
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
  // The empty dependency list makes this run at unmount only; between two engines,
  // bootCanvasEngine does the same clearing itself.
  useEffect(
    () => () => {
      // splice(0) empties the array before the first remover runs, so no remover can be called a
      // second time from here.
      for (const clean of cleanups.current.splice(0)) clean();
    },
    [],
  );

  // A layout effect runs before the first paint, so chrome that reads the slot does not visibly
  // jump aside afterwards.
  useLayoutEffect(() => {
    // The other blocks of chrome make room for the puck before it is there.
    const { width, height } = getSettledWindow();
    // Stores the corner as its code from PUCK_CORNER_CODE, worked out from the settled window size
    // at mount; later size changes do not run this again.
    setVynValue(PUCK_CORNER, PUCK_CORNER_CODE[puckStartCorner(width, height)]);
  }, []);
  useEffect(() => setSystemBars('immersive'), []);
  // Waits for the 'extras' gate so that this loading does not compete with the start, and asks for
  // the account only where there is one.
  useEffect(() => {
    void whenGate('extras').then(() => {
      loadTheRest();
      if (hasAccount()) void loadAccount();
    });
  }, []);
  useStartNotices();
  useBrushPreviewPrime(brushes);
  // Takes the holder's ref rather than an engine, so it can follow along when recovery puts
  // another engine in.
  useDrawingAutosave(holder.ref);
  useStrokeSync();
  useRoomPanels(getEngine);
  const isInRoom = useCollabStore((room) => room.isInRoom);
  // Either reason alone is enough: being in a room, or editing text outside one.
  useNeedsChrome(isInRoom || text.isEditing);
  // Reduced to a boolean, so going straight from following one user to another leaves it at true
  // and does not by itself run the effect below again.
  const isFollowing = useCollabStore((room) => Boolean(room.followingUserId));
  useEffect(() => {
    // The callback reads the tool mode when it is called, not when following began, and cancels
    // text only if the text tool is active at that moment.
    if (isFollowing) startFollowing(getEngine(), () => getToolMode() === TOOL_TEXT && text.tool.cancel());
  }, [isFollowing, getEngine, getToolMode, text.tool]);

  // Bound to both touch start and pointer down, so a platform that reports both runs it twice for
  // one press; whatever is added here must bear that.
  const touch = () => {
    // A sitting that holds its panel keeps the panels open, but the touch is still announced to
    // the listeners.
    if (!cbtSittingHoldsPanel()) closePanels(getEngine());
    emitCanvasTouch();
  };
  // Depends on getEngine alone, so the callbacks built on it keep their identity across renders
  // while still reaching the current engine.
  const toggle = useCallback((slot: PanelSlot) => togglePanel(getEngine(), slot), [getEngine]);
  const toggleInspector = useCallback(() => toggle(INSPECTOR_OPEN), [toggle]);
  const toggleMeasure = useCallback(() => toggle(MEASURE_OPEN), [toggle]);
  // Only 'collab' is handled here, and it opens the room panel rather than toggling it; for other
  // tools nothing happens.
  const onTool = useCallback((tool: string) => tool === 'collab' && openPanel(getEngine(), ROOM_OPEN), [getEngine]);
  const switchGuide = useCallback(() => toggleGuide(getEngine()), [getEngine]);
  const isGuideOn = puckStore.use('guideOn');
  const { width, height } = usePlivex().settled;

  // The pen first, then all that stands around it, made while the splash screen still covers the window. Should the canvas
  // never get ready, the splash screen goes nonetheless.
  const isSplashGone = useGate('splash');
  // Deferring lets the canvas render first and the chrome follow in a later, interruptible render.
  // While recovering with the splash still up this is false; either the end of recovery or the
  // splash going makes it true.
  const hasChrome = useDeferredValue(!recovering || isSplashGone);

  return (
    <View style={styled(styles.screen)}>
      <BeneathLibrary>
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
          {(recovering || !isDrawingAllowed) && <StartVeil />}
          {unrecoverable !== null && <CanvasFailure />}
        </View>
        <Once when={hasChrome}>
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
            onOpenInspector={toggleInspector}
            onGuide={switchGuide}
            guideOn={isGuideOn}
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

          <CanvasPanels activeBrushId={activeBrushId} />

          <BootMount gate="chrome">
            <CanvasController
              color={FIRST_INK}
              brushes={brushes}
              size={puckDiameterFor(width, height)}
              isWatching={isFollowing}
              collabActive={isInRoom}
              onToolMode={switchTool}
              onTool={onTool}
              onToggleMeasure={toggleMeasure}
            />
          </BootMount>
        </Once>
      </BeneathLibrary>
      <Once when={hasChrome}>
        <DrawingScreen />
      </Once>
    </View>
  );
}

/** The open library covers all of it, from screen readers too. */
function BeneathLibrary({ children }: { children: ReactNode }) {
  // With box-none the full-size wrapper takes no touches itself but its children still do.
  // DrawingScreen is rendered outside it, so hiding this layer from screen readers leaves the
  // library readable.
  return (
    <View aria-hidden={useDrawingManagerOpen()} pointerEvents="box-none" style={StyleSheet.absoluteFill}>
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  // A style that is a function of the theme must pass through styled(); the plain objects below
  // can be handed to a view directly.
  screen: ({ colors }) => ({ flex: 1, backgroundColor: colors.app }),
  canvas: { ...StyleSheet.absoluteFill, overflow: 'hidden' },
  cover: { ...StyleSheet.absoluteFill },
  centred: { alignItems: 'center', justifyContent: 'center' },
});
