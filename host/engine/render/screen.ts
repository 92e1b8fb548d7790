/**
 * The canvas that people look at. A frame moves finished pictures; what is missing or blurred is painted in slices between
 * the frames, and shown as the last picture scaled, over the overview, until then.
 */
import { join, NO_BOX } from '../document/geometry.ts';
import type { Box, Change, Core } from '../model.ts';
import type { Extra, PaintTools } from './composer.ts';
import { boxToPixels, clipRect, createPicture, type Frame, joinRects, meeting, type Rect, viewFrame } from './frame.ts';
import type { Overview } from './overview.ts';
import { liesOnTop, Sheet } from './tileCache.ts';
import { TILE } from './tilePicture.ts';

/** Time for painting between two frames: much while nothing moves, little while a hand is at work. */
const IDLE_SLICE = 12;
const BUSY_SLICE = 3;
/** A zoomed or turned view is drawn sharply once it has rested so long. */
const REST = 90;
/** Pixels beside the view that are painted while nobody waits for anything. */
const AHEAD = TILE / 2;
/** In each tile so many layers have pictures of their own, or more while all these fill no more than so many tiles. */
const FEWEST = 5;
const MOST_TILES = 96;
const EVERYWHERE: Box = { minX: -1e9, minY: -1e9, maxX: 1e9, maxY: 1e9 };
/** Tiles kept beyond those. */
const SPARE = 4;

export function createScreen(
  core: Core,
  canvas: HTMLCanvasElement,
  tools: PaintTools,
  overview: Overview,
  sketchBackdrop: PaintTools['paintBackdrop'],
  invalidate: () => void,
) {
  const context = canvas.getContext('2d', { alpha: false })!;
  let sheet: Sheet | null = null;
  /** What was shown when zoom or turn last changed. */
  let still: { picture: CanvasRenderingContext2D; frame: Frame } | null = null;
  let shown: Frame | null = null;
  let movedAt = 0;
  /** Ink that is not in the pictures yet, by who brings it; what is leaving stays until the pictures have it. */
  const extras = new Map<string, { list: readonly Extra[]; reach: Box; leaving: boolean }>();
  /** The parts of the canvas that only the extras change. */
  let touched: Rect[] = [];
  let everything = true;

  const area = (): Rect => ({ x: 0, y: 0, width: canvas.width, height: canvas.height });
  const fits = (frame: Frame) => sheet !== null && sheet.scale === frame.scale && sheet.rotation === frame.rotation;
  const fitsSharply = (frame: Frame) => fits(frame) && sheet!.cover(onSheet(frame, area())).every((tile) => tile.sharp);
  const onSheet = (frame: Frame, rect: Rect): Rect => ({ ...rect, x: rect.x - frame.x, y: rect.y - frame.y });
  /** With what the next pan will show. */
  const tilesAround = (frame: Frame) => {
    const { width, height } = canvas;
    const around = { x: -AHEAD, y: -AHEAD, width: width + 2 * AHEAD, height: height + 2 * AHEAD };
    return sheet!.cover(onSheet(frame, around));
  };
  const currentFrame = () => viewFrame(core.view, core.tools.renderScale);

  const rectOf = (box: Box) => clipRect(boxToPixels(currentFrame(), box), canvas.width, canvas.height);

  /** Several pens far from each other don't have all between them drawn anew. */
  function touch(rect: Rect | null) {
    if (!rect) return;
    const near = touched.filter((other) => meeting(rect, other));
    touched = touched.filter((other) => !near.includes(other));
    touched.push(near.reduce((all, other) => joinRects(all, other)!, rect));
  }

  /** The smaller the canvas, the more layers can have pictures of their own. */
  const mostPictures = () => Math.max(FEWEST, Math.floor((MOST_TILES * TILE ** 2) / (canvas.width * canvas.height)));

  /** Keeps what is shown now, with `over` on top of it, to stand in for pictures to come. */
  function keepStill(over?: (target: CanvasRenderingContext2D) => void, opacity = 1) {
    if (!shown) return;
    const picture = createPicture(canvas.width, canvas.height, { alpha: false });
    picture.drawImage(canvas, 0, 0);
    picture.globalAlpha = opacity;
    over?.(picture);
    still = { picture, frame: shown };
  }

  /** A drawing that was just opened shows at once, if only as thin lines. */
  function sketchFirst(frame: Frame) {
    const picture = overview.sketch(canvas.width, canvas.height, frame);
    if (picture) still = { picture, frame };
  }

  function renewSheet(frame: Frame) {
    sheet?.dispose();
    sheet = new Sheet(frame.scale, frame.rotation, tools, mostPictures);
  }

  /** What stands in for sharp pictures. */
  function drawStandIn(frame: Frame, rect: Rect) {
    context.save();
    context.beginPath();
    context.rect(rect.x, rect.y, rect.width, rect.height);
    context.clip();
    sketchBackdrop(context, frame, rect);
    overview.draw(context, frame);
    if (still) {
      const { picture, frame: old } = still;
      const grown = frame.scale / old.scale;
      const turned = frame.rotation - old.rotation;
      const cos = Math.cos(turned) * grown;
      const sin = Math.sin(turned) * grown;
      context.setTransform(cos, sin, -sin, cos, frame.x, frame.y);
      context.drawImage(picture.canvas, -old.x, -old.y);
    }
    context.restore();
  }

  /** Draws one frame; gives whether all of it is sharp and nothing but the pictures is needed for it. */
  function present(): boolean {
    const frame = currentFrame();
    if (!shown && overview.isMissing) sketchFirst(frame);
    if (!fits(frame)) {
      if (shown && fits(shown)) keepStill();
      if (!sheet || performance.now() - movedAt >= REST) renewSheet(frame);
    }
    let sharp = fits(frame);
    if (!sharp) {
      drawStandIn(frame, area());
    } else {
      takeOver(frame);
      const moved = everything || !shown || shown.x !== frame.x || shown.y !== frame.y || !fits(shown);
      for (const region of moved ? [area()] : touched) sharp = drawTiles(frame, region) && sharp;
      if (sharp && moved) still = null;
    }
    shown = frame;
    everything = false;
    touched = [];
    return sharp && ![...extras.values()].some((extra) => extra.leaving);
  }

  /** Brings small changes into the pictures; once they show everything, ink that was only waiting for them goes. */
  function takeOver(frame: Frame) {
    const tiles = sheet!.cover(onSheet(frame, area()));
    for (const tile of tiles) if (tile.sharp) sheet!.refresh(tile);
    sheet!.settle(tiles);
    const leaving = [...extras].filter(([, extra]) => extra.leaving);
    if (leaving.length === 0 || !tiles.every((tile) => sheet!.isComplete(tile))) return;
    for (const [owner] of leaving) extras.delete(owner);
    if (extras.size === 0) sheet!.endMixing();
    everything = true;
  }

  function drawTiles(frame: Frame, region: Rect): boolean {
    let sharp = true;
    const added = [...extras.values()].flatMap(({ list }) => list);
    const simply = added.every((extra) => !extra.erases && liesOnTop(core.content, extra.layer));
    const live = simply ? null : rectOf([...extras.values()].reduce((all, { reach }) => join(all, reach), NO_BOX));
    for (const tile of sheet!.cover(onSheet(frame, region))) {
      const x = frame.x + tile.column * TILE;
      const y = frame.y + tile.row * TILE;
      const left = Math.max(x, region.x);
      const top = Math.max(y, region.y);
      const width = Math.min(x + TILE, region.x + region.width) - left;
      const height = Math.min(y + TILE, region.y + region.height) - top;
      if (width <= 0 || height <= 0) continue;
      const rect = { x: left - x, y: top - y, width, height };
      if (!sheet!.isComplete(tile)) sharp = false;
      if (!tile.sharp) {
        drawStandIn(frame, { x: left, y: top, width, height });
        continue;
      }
      const mixed = live && meeting(rect, { ...live, x: live.x - x, y: live.y - y });
      const isMixed = mixed?.width === width && mixed.height === height;
      if (!isMixed) sheet!.draw(context, tile, rect, x, y);
      if (mixed) sheet!.composer.compose(context, tile, mixed, x, y, added);
    }
    if (simply && added.length > 0) {
      context.save();
      context.beginPath();
      context.rect(region.x, region.y, region.width, region.height);
      context.clip();
      for (const extra of added) {
        context.save();
        extra.paint(context, frame.x, frame.y, region);
        context.restore();
      }
      context.restore();
    }
    return sharp;
  }

  /** Paints missing pictures for one slice; true = the view is sharp and nothing waits. */
  function work(busy: boolean): boolean {
    const frame = currentFrame();
    const until = performance.now() + (busy ? BUSY_SLICE : IDLE_SLICE);
    // The first sketch stands in until the view moves on.
    const isSketched = still !== null && fits(frame) && still.frame.x === frame.x && still.frame.y === frame.y;
    if (overview.isMissing && !isSketched && !fitsSharply(frame) && !overview.work(until)) return false;
    if (overview.isNew() && !fitsSharply(frame)) {
      everything = true;
      return false;
    }
    if (!fits(frame)) {
      everything = true;
      return false;
    }
    const tiles = sheet!.cover(onSheet(frame, area()));
    for (const tile of tiles) {
      const done = sheet!.work(tile, until);
      // Its first flat picture, or a better one, is to be made.
      if (done && tile.stale) everything = true;
      if (!done || performance.now() > until) return false;
    }
    // The next frame shows together what waits for each other.
    if (tiles.some((tile) => tile.job)) everything = true;
    sheet!.trim(tilesAround(frame).length + SPARE, tiles);
    return true;
  }

  /** Paints beside the view, where the next pan will lead; true = nothing is left to do. */
  function workAhead(): boolean {
    const frame = currentFrame();
    if (!fits(frame)) return true;
    const until = performance.now() + IDLE_SLICE;
    if (!overview.work(until)) return false;
    const tiles = tilesAround(frame);
    for (const tile of tiles) {
      if (!tile.sharp && !tile.job && !sheet!.hasRoom) return true;
      const done = sheet!.work(tile, until);
      sheet!.settle([tile]);
      if (!done || performance.now() > until) return false;
    }
    return true;
  }

  return {
    canvas,
    /** Shows the present content now, sharply if the time allows. */
    finish(patience: number) {
      const until = performance.now() + patience;
      movedAt = 0;
      present();
      while (performance.now() < until && !work(false));
      present();
    },
    /** A canvas of a new size is empty, and the next frame would come too late to hide it. */
    resize(width: number, height: number) {
      const frame = currentFrame();
      if (!fits(frame)) {
        if (shown && fits(shown)) keepStill();
        renewSheet(frame);
      }
      Object.assign(canvas, { width, height });
      everything = true;
      present();
      invalidate();
    },
    present,
    work,
    workAhead,
    keepStill,
    /** The frame that the canvas shows, for whoever draws over it. */
    get frame(): Frame {
      return currentFrame();
    },
    viewMoved() {
      if (!fits(currentFrame())) movedAt = performance.now();
    },
    /** The canvas does not show yet what is painted. */
    get outdated() {
      return everything || touched.length > 0;
    },
    /** When a resting view is due to be drawn sharply. */
    get restsIn(): number {
      return fits(currentFrame()) ? 0 : Math.max(0, movedAt + REST - performance.now());
    },
    contentChanged(change: Change) {
      if (change.type === 'reset') {
        sheet?.dispose();
        sheet = null;
        still = null;
        shown = null;
      } else if (change.type === 'layers') sheet?.recompose();
      else if (change.type === 'appended') sheet?.append(change.node);
      else if (change.type === 'damaged') sheet?.damage(change.layer, change.box);
      everything = true;
    },
    backdropChanged() {
      sheet?.changePaper();
      everything = true;
    },
    /** All of it is drawn again in the next frame. */
    outdate() {
      everything = true;
      invalidate();
    },
    /** Shows ink that is not in the pictures yet, with the whole stack of layers around it; `box` = where it has changed. */
    setExtras(owner: string, list: readonly Extra[], box: Box | null) {
      const known = extras.get(owner);
      const reach = join(known && !known.leaving ? known.reach : NO_BOX, box ?? EVERYWHERE);
      extras.set(owner, { list, reach, leaving: false });
      if (box) touch(rectOf(box));
      else everything = true;
      if (box) for (const { layer } of list) sheet?.isDrawnOn(layer, box);
      invalidate();
    },
    /** The ink is in the content now, or gone. */
    releaseExtras(owner: string) {
      const extra = extras.get(owner);
      if (extra) extra.leaving = true;
      invalidate();
    },
    /** Pixels of the canvas that a box of the drawing covers. */
    rectOf,
  };
}

export type Screen = ReturnType<typeof createScreen>;
