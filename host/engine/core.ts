/** The engine without its canvas, as the drawing side sees it. */
import type { Item } from '#/native-package/engineTypes';
import { type Context, mayChange } from './context.ts';
import type { Moves } from './edits/moves.ts';
import { present } from './edits/reports.ts';
import type { Strokes } from './edits/strokes.ts';
import type { Texts } from './edits/texts.ts';
import type { Joints } from './labs/joints.ts';
import type { Core, Node, ResizeCaps, ToolSettings } from './model.ts';
import type { ActiveBrush } from './tools/activeBrush.ts';
import type { GuideState } from './workspace/guide.ts';
import type { WorkspaceState } from './workspace/workspace.ts';

/**
 * The modules the core is put together from. `resizeCaps` and `overlay` are described only by the
 * one method used here, so any object of that shape will do.
 */
interface Modules {
  context: Context;
  workspace: WorkspaceState;
  guide: GuideState;
  tools: ToolSettings;
  brush: ActiveBrush;
  moves: Moves;
  strokes: Strokes;
  texts: Texts;
  joints: Joints;
  resizeCaps: { of(id: Item): ResizeCaps | undefined };
  overlay: { subscribe(listener: () => void): () => void };
  setToolMode(mode: number): void;
}

/**
 * Plain fields are read once, when the core is built, so an object such as `workspace.state` has
 * to be changed in place: a replacement would not show up here. Methods are handed over without
 * their module, so they must not rely on being called on it.
 */
export function createCore(modules: Modules): Core {
  const { context, workspace, guide, tools, brush, moves, strokes, texts, joints, resizeCaps, overlay, setToolMode } =
    modules;
  const { drawing, events, selection, view, shelf, pictures } = context;

  // Ownership is asked of the node alone, while hiding and locking count for its layer and all
  // groups around it: an unlocked shape in a locked group can't be reached.
  function reachable(node: Node): boolean {
    if (!node.layer.visible || node.layer.locked || !mayChange(context, node)) return false;
    for (let at: Node | null = node; at; at = at.parent) if (!at.visible || at.locked) return false;
    return true;
  }

  return {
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
    // A getter, so that each read gives the present ids and not those from when the core was
    // built.
    get selection() {
      return selection.ids;
    },
    select: selection.select,
    previews: moves.previews,
    // Two sources feed one listener; the function given back takes it off both.
    onOverlayChange(listener) {
      const removers = [overlay.subscribe(listener), moves.onPreview(listener)];
      return () => {
        for (const remove of removers) remove();
      };
    },
    reachable,
    // Null means that ink is welcome. A layer both locked and hidden is reported as locked.
    inkRefused() {
      const { id, locked, visible } = drawing.activeLayer;
      return locked || !visible ? { layer: id, why: locked ? 'locked' : 'hidden' } : null;
    },
    strokeBegan: strokes.began,
    strokeEnded: strokes.ended,
    replaceStrokes: strokes.replace,
    reshapeLive: strokes.nudge,
    reshapeDone: strokes.nudgeEnded,
    // Unreachable items are dropped one by one, so the rest of a mixed selection still moves.
    beginTransform: (ids: readonly Item[]) =>
      moves.begin(
        present(context, ids)
          .filter(reachable)
          .map(({ id }) => id),
      ),
    joinDragged: joints.join,
    dragEnded: joints.dropped,
    resizeCaps: resizeCaps.of,
    fontsArrived: texts.measureAgain,
    // Lengths are scaled by the density, the angle is not: at a density of 2, x = 30 is kept as
    // 60.
    moveGuide: (x, y, rotation) => guide.set({ originX: x * view.dpr, originY: y * view.dpr, rotation }),
    moveArtboard: (x, y) => workspace.setArtboard({ x: x * view.dpr, y: y * view.dpr }),
    // Keeps the artboard and guide at the same place in points: from density 1 to 2 the factor is
    // 2, and an artboard at 100 goes to 200. With an unchanged density it returns early, and
    // `width` and `height` are not passed on either.
    moveToDensity(dpr, width, height) {
      const factor = dpr / view.dpr;
      if (factor === 1) return;
      const { artboard } = workspace.state;
      const { originX, originY } = guide.overlays.guide;
      // Whoever hears of one of them finds the others in place.
      const told = events.gather(() => {
        workspace.state.dpr = dpr;
        // What stays at the corner doesn't move: an untouched canvas is no edited one.
        if (artboard.x || artboard.y) workspace.setArtboard({ x: artboard.x * factor, y: artboard.y * factor });
        if (originX || originY) guide.set({ originX: originX * factor, originY: originY * factor });
        view.moveToDensity(dpr, width, height);
        events.emit('viewportSizeChanged');
      });
      // Sent only now, when workspace, guide and view all hold the new density.
      for (const event of told) events.emit(...event);
    },
    // The brush keeps its opacity, and has the new colour before listeners hear of it.
    colorPicked(r, g, b) {
      brush.setColor(r, g, b, brush.alpha);
      events.emit('colorPicked', { r, g, b });
    },
    emit: events.emit,
    setToolMode,
  };
}
