/** Builds the engine's modules and shows them to each other. */
import { TOOL_MODE } from '#/native-package/engineCodes';
import type { BareEventName } from '#/native-package/engineEventTypes';
import { createBootRefresh } from './bootRefresh.ts';
import { createBrushShelf, createInker } from './brushes/index.ts';
import { type Context, type Mode, mayChange } from './context.ts';
import { createCore } from './core.ts';
import { Drawing } from './document/drawing.ts';
import { estimator } from './document/estimate.ts';
import { createLayerList } from './document/layerList.ts';
import { createMaker } from './document/maker.ts';
import { createCopies } from './edits/copies.ts';
import { createGrouping } from './edits/groups.ts';
import { createImages } from './edits/images.ts';
import { createLayers } from './edits/layers.ts';
import { createMoves } from './edits/moves.ts';
import { createProperties } from './edits/properties.ts';
import { createOrdering } from './edits/reorder.ts';
import { createStrokes } from './edits/strokes.ts';
import { createTexts } from './edits/texts.ts';
import { createEvents, type Events } from './events.ts';
import { createExports } from './exports.ts';
import { createHistory } from './history/history.ts';
import { createJoints } from './labs/joints.ts';
import { createLiveLooks } from './labs/liveLooks.ts';
import { createResizeCaps } from './labs/resizeCaps.ts';
import type { Display } from './model.ts';
import { createDisplay } from './render/createDisplay.ts';
import { createSelection } from './selection/selection.ts';
import { pictures } from './storage/keptPictures.ts';
import { rows } from './storage/rows.ts';
import { createTextMeasurer } from './text/measure.ts';
import { createActiveBrush } from './tools/activeBrush.ts';
import { newToolSettings } from './tools/settings.ts';
import { ViewState } from './view/view.ts';
import { createDocuments } from './wholeDrawings/documents.ts';
import { describeDrawing } from './wholeDrawings/head.ts';
import { createGuide } from './workspace/guide.ts';
import { createWorkspace } from './workspace/workspace.ts';

/**
 * Derived from what `createModules` returns, so a module added there is known here without a
 * second list.
 */
export type Modules = ReturnType<typeof createModules>;

/** Installed packs outlive every engine. */
const shelf = createBrushShelf();
/**
 * Shared like the shelf: every call of `createModules` hands out this same one.
 */
const inker = createInker(shelf);

/** Somebody draws what lies over the content. */
function createOverlay() {
  // A set, so a function that subscribes twice is called once, and a single unsubscribing removes
  // it.
  const listeners = new Set<() => void>();
  return {
    changed() {
      for (const listener of listeners) listener();
    },
    subscribe(listener: () => void) {
      listeners.add(listener);
      return () => {
        listeners.delete(listener);
      };
    },
  };
}

/**
 * Tells the view in device pixels and again in CSS pixels. With a `dpr` of 3, a `width` of 1170
 * becomes a `cssW` of 390 and a `panX` of 30 a `panCssX` of 10; zoom and rotation are passed on as
 * they are.
 */
const reportView = (events: Events) => (view: ViewState) => {
  const { panX, panY, zoom, rotation, width, height, dpr } = view;
  const css = { cssW: width / dpr, cssH: height / dpr, panCssX: panX / dpr, panCssY: panY / dpr };
  events.emit('viewTransformChanged', { panX, panY, zoom, rotation, ...css });
};

/**
 * Some callbacks name constants that are declared further down, such as `drawing` and `context`.
 * That works as long as they are not called before those lines have run; a call during
 * construction would throw.
 */
export function createModules() {
  const events = createEvents();
  const overlay = createOverlay();
  // The list and the drawing need each other. The list gets a function that fetches the drawing
  // later, because `layerList.changed` is needed at once in the next line.
  const layerList = createLayerList(events, () => drawing);
  const drawing = new Drawing((stroke) => inker.reach(stroke), layerList.changed);
  // Where there is no page, text sizes come from the estimator.
  const measurer = typeof document === 'undefined' ? estimator : createTextMeasurer();
  const mode: Mode = { remote: false, filling: false, user: '', enforced: false };

  const selection = createSelection(
    drawing.get,
    (node) => mayChange(context, node),
    () => {
      // Worked out anew at each change from the selected nodes themselves; one group among them is
      // enough.
      const hasGroup = selection.nodes().some(({ kind }) => kind === 'group');
      events.emit('selectionChanged', { ids: selection.ids, count: selection.ids.length, hasGroup });
      overlay.changed();
    },
  );
  // The edits below all get this one object, so they share one history, one selection and one
  // `mode`.
  const context: Context = {
    drawing,
    maker: createMaker(shelf, measurer),
    measurer,
    history: createHistory(),
    events,
    selection,
    view: new ViewState(reportView(events)),
    shelf,
    pictures,
    mode,
  };

  // For events without a payload; whoever draws the overlay hears of the change right after.
  const reportSurroundings = (event: BareEventName) => {
    events.emit(event);
    overlay.changed();
  };
  const workspace = createWorkspace(reportSurroundings);
  const guide = createGuide(reportSurroundings);

  const tools = newToolSettings();
  // Ignores the mode already set and whatever is no whole number from 0 to `TOOL_MODE.Measure`,
  // without an event or an error. A mode with a higher code than `Measure` would be turned down
  // here.
  const setToolMode = (next: number) => {
    if (next === tools.mode || !Number.isInteger(next) || next < 0 || next > TOOL_MODE.Measure) return;
    // Set before the event, so that a listener that looks at `tools` finds the new mode.
    tools.mode = next;
    events.emit('toolModeChanged', { mode: next });
    overlay.changed();
  };
  const brush = createActiveBrush(shelf, tools, {
    setMode: setToolMode,
    changed: () => events.afterTurn('brushChanged', () => '{}'),
  });

  const looks = createLiveLooks(context);
  const joints = createJoints(context);
  const resizeCaps = createResizeCaps();
  // `looks` must exist before `moves`, and both before `images`, as they are handed over directly.
  const moves = createMoves(context, looks);
  const strokes = createStrokes(context);
  const texts = createTexts(context);
  const images = createImages(context, looks, moves);

  // An object rather than a plain variable: the boot refresh, `openDisplay`, `close` and whoever
  // holds the modules all see the same current display.
  const screen: { display: Display | null } = { display: null };
  // Without a display there is nothing to refresh, and `done` is called at once so that nobody
  // waits for it.
  const boot = createBootRefresh(events, (done) => (screen.display ? screen.display.refresh(done) : done()));
  const documents = createDocuments(
    context,
    (layerId) => describeDrawing({ context, workspace, guide, brush }, layerId),
    (nodes) => {
      // Asked for before the boot refresh hears that the document is applied.
      for (const node of nodes) if (node.kind === 'image') images.askForSvg(node);
      boot.documentApplied();
    },
  );

  const core = createCore({
    context,
    workspace,
    guide,
    tools,
    brush,
    moves,
    strokes,
    texts,
    joints,
    resizeCaps,
    overlay,
    setToolMode,
  });

  // Undefined until something was told, so the first report goes out whether it is true or false.
  let isKept: boolean | undefined;
  const stopStorage = rows.onSaved((kept) => {
    // A canvas that follows another one tells its script anew.
    if (kept === isKept || !events.isHeard('storageChanged')) return;
    // Remembered only when somebody was listening. If `kept` is true while nobody listens, a later
    // true is still told.
    isKept = kept;
    events.emit('storageChanged', { kept });
  });
  // The shelf outlives this engine, so `close` has to end this subscription.
  const stopShelf = shelf.onChange(() => {
    brush.packsChanged();
    strokes.brushesChanged();
  });

  return {
    context,
    core,
    layerList,
    overlay,
    workspace,
    guide,
    tools,
    brush,
    inker,
    moves,
    strokes,
    texts,
    images,
    looks,
    joints,
    resizeCaps,
    documents,
    boot,
    layers: createLayers(context),
    properties: createProperties(context),
    ordering: createOrdering(context),
    grouping: createGrouping(context),
    copies: createCopies(context),
    exports: createExports(context, workspace.artboardBox),
    screen,
    /** False: there is no canvas to draw on. */
    openDisplay(): boolean {
      if (typeof document === 'undefined') return false;
      try {
        // A second call keeps the display that is there. When creation throws, `screen.display`
        // stays null and a later call tries again.
        screen.display ??= createDisplay(core, inker);
        return true;
      } catch (error) {
        console.error(error);
        return false;
      }
    },
    // Ends what ties this engine to the shelf and the stored rows, which live on and would
    // otherwise keep calling it.
    close() {
      events.close();
      boot.stop();
      stopShelf();
      stopStorage();
      screen.display?.dispose();
      // A second `close` then disposes of nothing twice, and `openDisplay` would create a new
      // display.
      screen.display = null;
    },
  };
}
