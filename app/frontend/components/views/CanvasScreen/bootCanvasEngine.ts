import { defaultBrush } from '#/components/views/Puck/brushSlots';
import { seedInteractionToEngine, seedSettingsFromEngine } from '#/components/views/SettingsPanel/engineSeeding';
import {
  applyPersistedPerfToEngine,
  attachSettingsPersistence,
} from '#/components/views/SettingsPanel/settingsPersistence';
import { type BrushRow, initBrushPacks, readBrushCatalog } from '#/lib/brushCatalog';
import { TOOL_DRAW } from '#/lib/canvas/toolModes';
import { applyEngineColor } from '#/lib/colors/engineColor';
import { installLabsHooks } from '#/lib/labs/hooks';
import {
  addEngineEventListener,
  attachVynStoreKv,
  type EngineEventName,
  type EngineHolder,
  installEngineEventMux,
  subscribeBrushPacks,
  type VynEngine,
} from '#/native-package';
import { seedSliceSettingsToEngine } from '#/state/brushes/sliceSettings';
import { FIRST_INK } from '#/state/canvas/canvasBackground';
import { emitEngineReady } from '#/state/canvas/canvasSignals';
import { markCollabEngineReady } from '#/state/collab/collabStore';
import { bootRestoreActiveDrawing, reopenAfterFault } from '#/state/drawings/bootRestore';
import { ensureEngineRecoverySink, hasRecoverableSnapshot, restoreRecoverySnapshot } from '#/state/useEngineRecovery';
import { resyncLayers } from './layerSync';

const RESEED_MS = 300;
/** A storage that never answers must not keep the pen away for ever. */
const RESTORE_LIMIT_MS = 20_000;
const WORKSPACE_EVENTS: ReadonlySet<EngineEventName> = new Set(['backgroundChanged', 'gridChanged', 'artboardChanged']);

/** What the boot shares with the screen that runs it. */
export interface CanvasBoot {
  holder: EngineHolder;
  /** Removers that run before the next engine is adopted and when the screen unmounts. */
  cleanups: (() => void)[];
  getToolMode(): number;
  setToolMode(mode: number): void;
  setBrushes(brushes: BrushRow[]): void;
  onEngineEvent(name: EngineEventName, payload: string): void;
  /** False while a stored drawing is on its way: a stroke drawn now would take its place. */
  setDrawingAllowed(allowed: boolean): void;
}

let engines = 0;

/** Brings a new engine and the app into step. Runs in one turn; only stored things arrive later. */
export function bootCanvasEngine(engine: VynEngine, screen: CanvasBoot) {
  for (const clean of screen.cleanups.splice(0)) clean();
  const { holder } = screen;
  const isCurrent = () => holder.getEngine() === engine;
  const isFirst = engines++ === 0;
  holder.setEngine(engine);

  bootBrushes(engine, screen);
  applyEngineColor(engine, FIRST_INK);
  engine.setWidth(8);
  engine.setOpacity(1);
  engine.setSmoothness(0);
  if (!hasRecoverableSnapshot()) screen.setToolMode(TOOL_DRAW);
  engine.setToolMode(screen.getToolMode() as Parameters<VynEngine['setToolMode']>[0]);

  try {
    restoreRecoverySnapshot(engine);
  } catch (error) {
    console.error('[canvas] restoring what the last engine showed failed', error);
  }
  resyncLayers(engine);
  installEngineEventMux(engine);
  installLabsHooks(holder.ref);
  attachVynStoreKv(engine);

  const restored = restoreDrawing(engine, screen, isFirst);
  ensureEngineRecoverySink();
  screen.cleanups.push(addEngineEventListener(screen.onEngineEvent));

  // A later engine starts with defaults of its own; the user's choice is in the settings.
  if (!isFirst) applyPersistedPerfToEngine(engine);
  seedSettingsFromEngine(engine);
  screen.cleanups.push(reseedOnWorkspaceChange(holder));
  void attachSettings(engine, isCurrent, restored);

  try {
    engine.setEventForwardedToJs('viewTransformChanged', false);
    engine.setViewStreamLive?.(false);
  } catch {
    // More events than needed, no harm.
  }
  emitEngineReady();
}

function bootBrushes(engine: VynEngine, screen: CanvasBoot) {
  try {
    initBrushPacks();
    const brushes = readBrushCatalog(engine);
    screen.setBrushes(brushes);
    screen.cleanups.push(subscribeBrushPacks(() => screen.setBrushes(readBrushCatalog(engine))));
    const pen = defaultBrush(brushes);
    if (pen) engine.selectBrush(pen.id);
  } catch (error) {
    console.error('[canvas] the brushes are not ready', error);
  }
}

/** The stored drawing at the start of a run; later too, when the engine before had left nothing to show. */
async function restoreDrawing(engine: VynEngine, screen: CanvasBoot, isFirst: boolean) {
  screen.setDrawingAllowed(false);
  const allow = () => {
    if (screen.holder.getEngine() !== engine) return;
    screen.setDrawingAllowed(true);
    // The veil waits for it, also over a canvas that got nothing to show.
    engine.requestBootRefresh?.();
  };
  const limit = setTimeout(allow, RESTORE_LIMIT_MS);
  try {
    await (isFirst ? bootRestoreActiveDrawing(engine) : reopenAfterFault(engine));
  } catch (error) {
    console.error('[canvas] opening the last drawing failed', error);
  } finally {
    clearTimeout(limit);
    allow();
  }
}

function reseedOnWorkspaceChange(holder: EngineHolder): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const remove = addEngineEventListener((name) => {
    if (!WORKSPACE_EVENTS.has(name)) return;
    clearTimeout(timer);
    timer = setTimeout(() => seedSettingsFromEngine(holder.getEngine()), RESEED_MS);
  });
  return () => {
    clearTimeout(timer);
    remove();
  };
}

async function attachSettings(engine: VynEngine, isCurrent: () => boolean, restored: Promise<void>) {
  const wereStored = await attachSettingsPersistence(engine);
  if (!isCurrent()) return;
  if (wereStored) applyPersistedPerfToEngine(engine);
  void restored.then(() => {
    if (isCurrent()) markCollabEngineReady();
  });
  seedInteractionToEngine(engine);
  void seedSliceSettingsToEngine(engine);
}
