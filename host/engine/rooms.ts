/** Builds the engine's rooms and shows them to each other. */
import { createBootRefresh } from './bootRefresh.ts';
import { createBrushShelf, createInker } from './brushes/index.ts';
import type { Context, Mode } from './context.ts';
import { mayChange } from './context.ts';
import { Drawing } from './document/drawing.ts';
import { estimator } from './document/estimate.ts';
import { layersText } from './document/layerList.ts';
import { createMaker } from './document/maker.ts';
import { wireOf } from './document/record.ts';
import { createDocuments } from './documents/documents.ts';
import { createCopies } from './edits/copies.ts';
import { createGrouping } from './edits/groups.ts';
import { createImages } from './edits/images.ts';
import { createLayers } from './edits/layers.ts';
import { createMoves } from './edits/moves.ts';
import { createOrdering } from './edits/order.ts';
import { createProperties } from './edits/properties.ts';
import { createStrokes } from './edits/strokes.ts';
import { createTexts } from './edits/texts.ts';
import { createEvents } from './events.ts';
import { createExports } from './exports.ts';
import { createHistory } from './history/history.ts';
import type { Core, Display, Node } from './model.ts';
import { createDisplay } from './render/createDisplay.ts';
import { createSelection } from './selection/selection.ts';
import { pictures } from './storage/pictures.ts';
import { createTextMeasurer } from './text/measure.ts';
import { createActiveBrush } from './tools/activeBrush.ts';
import { newQuality, newToolSettings } from './tools/settings.ts';
import { ViewState } from './view/view.ts';
import { createGuide } from './workspace/guide.ts';
import { createWorkspace } from './workspace/workspace.ts';

export type Rooms = ReturnType<typeof createRooms>;

/** Installed packs outlive every engine. */
const shelf = createBrushShelf();
/**
 * Shared by all engines, like the shelf, so closing one engine must leave both usable for the
 * others.
 */
const inker = createInker(shelf);

/**
 * The parts need each other in a circle, so many callbacks name constants that are declared
 * further down. That holds only while no such callback runs before its constant is set: calling
 * one during construction would throw.
 */
export function createRooms() {
  const events = createEvents();
  const overlayListeners = new Set<() => void>();
  const overlayChanged = () => {
    for (const listener of overlayListeners) listener();
  };

  // `told` is the last text handed to the event, kept to notice changes that leave the text the
  // same. `detail` can be switched from outside, as the object itself is returned.
  const list = { detail: false, told: '' };
  const listChanged = () =>
    events.afterTurn('layersChanged', () => {
      const text = layersText(drawing, list.detail);
      // The text is built when the callback runs, not when the change happens; null stands for
      // nothing new to tell.
      if (text === list.told) return null;
      list.told = text;
      return text;
    });
  const drawing = new Drawing((stroke) => inker.reach(stroke), listChanged);

  // The view counts in device pixels, and listeners get the sizes in CSS pixels too: a width of
  // 1600 at a `dpr` of 2 becomes a `cssW` of 800.
  const view = new ViewState(({ panX, panY, zoom, rotation, width, height, dpr }) => {
    events.emit('viewTransformChanged', {
      panX,
      panY,
      zoom,
      rotation,
      cssW: width / dpr,
      cssH: height / dpr,
      panCssX: panX / dpr,
      panCssY: panY / dpr,
    });
  });

  // `drawing.get` is passed without its object, so it has to work without `this`.
  const selection = createSelection(
    drawing.get,
    (node) => mayChange(context, node),
    () => {
      // Looks at the chosen items themselves: a chosen member of a group does not count as a
      // group.
      const hasGroup = selection.nodes().some(({ kind }) => kind === 'group');
      events.emit('selectionChanged', { ids: selection.ids, count: selection.ids.length, hasGroup });
      overlayChanged();
    },
  );

  // Without a DOM, text sizes are estimated; `openDisplay` makes the same check and then gives
  // false.
  const measurer = typeof document === 'undefined' ? estimator : createTextMeasurer();
  const mode: Mode = { remote: false, filling: false, user: '', enforced: false };
  const context: Context = {
    drawing,
    maker: createMaker(shelf, measurer),
    measurer,
    history: createHistory(),
    events,
    selection,
    view,
    shelf,
    pictures,
    mode,
  };

  const surroundingsChanged = (event: string) => {
    events.emit(event);
    overlayChanged();
  };
  const workspace = createWorkspace(surroundingsChanged);
  const guide = createGuide(surroundingsChanged);

  const tools = newToolSettings();
  const setToolMode = (next: number) => {
    // Anything but a new whole number from 0 to 4 is ignored without an event, so 2.5, 5 or the
    // current mode change nothing. The mode is set before the event, so listeners already read the
    // new one.
    if (next === tools.mode || !Number.isInteger(next) || next < 0 || next > 4) return;
    tools.mode = next;
    events.emit('toolModeChanged', { mode: next });
    overlayChanged();
  };
  const brush = createActiveBrush(shelf, tools, {
    setMode: setToolMode,
    changed: () => events.afterTurn('brushChanged', () => '{}'),
  });

  const moves = createMoves(context);
  const strokes = createStrokes(context);
  const texts = createTexts(context);
  const images = createImages(context);

  // The first callback gathers the state around the drawing at the time of the call. Its records
  // are paired with `drawing.layers` by index, so `layersText` must list the layers in that same
  // order; the `id` written after the spread replaces the record's own. The brush's alpha goes
  // behind its colour components.
  const documents = createDocuments(
    context,
    (layerId) => ({
      version: 3,
      viewport: { panX: view.panX, panY: view.panY, zoom: view.zoom, rotation: view.rotation },
      layers: JSON.parse(layersText(drawing, false)).map((record: object, index: number) => ({
        ...record,
        id: layerId(drawing.layers[index]),
      })),
      activeLayerId: layerId(drawing.activeLayer),
      workspace: workspace.state,
      brush: { id: brush.id, ...ownSettings(), color: [...brush.state.color, brush.alpha] },
      overlays: guide.overlays,
      selectedWireIds: selection.nodes().map(wireOf),
    }),
    (nodes) => {
      // Images ask for their SVG before the boot refresh hears that the document is in place.
      for (const node of nodes) if (node.kind === 'image') images.askForSvg(node);
      boot.documentApplied();
    },
  );
  // Picks these three alone, so that nothing else in the brush's state slips into the document.
  const ownSettings = () => {
    const { width, opacity, smoothness } = brush.state;
    return { width, opacity, smoothness };
  };

  // An object rather than a plain variable, so that whoever holds it sees the display come and go.
  const screen: { display: Display | null } = { display: null };
  // With no display there is nothing to refresh, so `done` is called at once and whoever waits for
  // it is not left hanging.
  const boot = createBootRefresh(events, (done) => (screen.display ? screen.display.refresh(done) : done()));

  /** Whether hands may touch it. */
  function reachable(node: Node): boolean {
    if (!node.layer.visible || node.layer.locked || !mayChange(context, node)) return false;
    // Starts at the node itself and climbs through its groups: a visible, unlocked item inside a
    // locked group is still out of reach.
    for (let at: Node | null = node; at; at = at.parent) if (!at.visible || at.locked) return false;
    return true;
  }

  const isReachable = (node: Node | undefined) => node !== undefined && reachable(node);

  // `workspace.state` and `guide.overlays` are read once here, so later changes reach the core
  // only if they are made in those same objects.
  const core: Core = {
    content: drawing,
    view,
    tools,
    workspace: workspace.state,
    overlays: guide.overlays,
    shelf,
    pictures,
    textures: workspace.textures,
    get unitsPerCm() {
      return workspace.unitsPerCm;
    },
    artboard: workspace.artboardBox,
    // A getter, because the selection puts a new array in place of the old one at each change; a
    // stored value would go stale.
    get selection() {
      return selection.ids;
    },
    select: selection.select,
    previews: moves.previews,
    // Joins two sources, overlay changes and the previews of moves, and the function it returns
    // must end both.
    onOverlayChange(listener) {
      overlayListeners.add(listener);
      const stop = moves.onPreview(listener);
      return () => {
        overlayListeners.delete(listener);
        stop();
      };
    },
    reachable,
    canDraw: () => drawing.activeLayer.visible && !drawing.activeLayer.locked,
    strokeBegan: strokes.began,
    strokeEnded: strokes.ended,
    replaceStrokes: strokes.replace,
    reshapeLive: strokes.nudge,
    reshapeDone: strokes.nudgeEnded,
    // Ids that are unknown or out of reach are dropped first, so `begin` may get fewer ids than
    // were asked for, even none.
    beginTransform: (ids) => moves.begin(ids.filter((id) => isReachable(drawing.get(id)))),
    fontsArrived: texts.measureAgain,
    // The position is scaled to device pixels, so x = 100 at a `dpr` of 2 gives 200; the rotation
    // passes unchanged.
    moveGuide: (x, y, rotation) => guide.set({ originX: x * view.dpr, originY: y * view.dpr, rotation }),
    colorPicked(r, g, b) {
      // A picked colour keeps the brush's present alpha.
      brush.setColor(r, g, b, brush.alpha);
      events.emit('colorPicked', { r, g, b });
    },
    emit: events.emit,
    setToolMode,
  };

  // The shelf outlives this engine, so `close` has to end this subscription; otherwise the shelf
  // would go on calling, and holding, a closed engine's brush and strokes.
  const stopShelf = shelf.onChange(() => {
    brush.packsChanged();
    strokes.brushesChanged();
  });

  return {
    context,
    core,
    list,
    listChanged,
    overlayChanged,
    workspace,
    guide,
    tools,
    quality: newQuality(),
    brush,
    inker,
    moves,
    strokes,
    texts,
    images,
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
        // A second call keeps the display that is there. If creation throws, the field stays null,
        // so a later call tries again.
        screen.display ??= createDisplay(core, inker);
        return true;
      } catch (error) {
        console.error(error);
        return false;
      }
    },
    close() {
      events.close();
      boot.stop();
      stopShelf();
      screen.display?.dispose();
      // With the field empty, a second `close` disposes of nothing twice, and a late refresh takes
      // the path without a display.
      screen.display = null;
    },
  };
}
