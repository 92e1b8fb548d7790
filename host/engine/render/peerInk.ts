/**
 * Strokes under other people's pens. In each frame only the place where they have grown is drawn; the drawing's pictures
 * take them over once, when they are finished.
 */
import type { Item } from '#/native-package/engineTypes';
import { grow, meet, pointsBox } from '../document/geometry.ts';
import { comparePainting } from '../document/order.ts';
import { type Box, type Change, type Core, type Inker, POINT_SIZE, type StrokeNode } from '../model.ts';
import { applyFrame, createPicture, type Frame, meeting, pixelsToBox, type Rect } from './frame.ts';
import { GrowingInk } from './growingInk.ts';
import { strength } from './paintItem.ts';
import type { Screen } from './screen.ts';

/** A part of the sheet on which the view lies, in its pixels. */
interface Kept {
  area: Rect;
  frame: Frame;
  body: CanvasRenderingContext2D;
  tip: CanvasRenderingContext2D;
  ink: GrowingInk;
  /** Numbers of the points that the ink has. */
  drawn: number;
}

interface Growing {
  /** Numbers of its points that have been drawn. */
  drawn: number;
  kept?: Kept;
  /** Takes it as finished when its pen has stood still for long: whoever held it may be gone. */
  rest: ReturnType<typeof setTimeout>;
}

const REST = 3000;
/** So many points before and after a place have a say in how the line looks there. */
const CONTEXT = 12 * POINT_SIZE;
/** Pixels around a stroke that is kept. */
const LEAST_ROOM = 128;
/** Strokes that together take long to draw wait so many times as long for the next time. */
const SHARE = 8;
/** The own pen comes first: while it draws, others have every third frame, or one after so many milliseconds. */
const FRAMES = 3;
const PAUSE = 50;

function isWithin(rect: Rect, area: Rect) {
  const common = meeting(rect, area);
  return common?.width === rect.width && common.height === rect.height;
}

export function createPeerInk({ content, shelf }: Core, inker: Inker, screen: Screen, invalidate: () => void) {
  const strokes = new Map<StrokeNode, Growing>();
  const grown = new Set<StrokeNode>();
  let freeAt = 0;
  /** Milliseconds that this frame has cost so far. */
  let spent = { lines: 0, kept: 0 };
  let skipped = 0;
  let later: ReturnType<typeof setTimeout> | undefined;
  const ownerOf = (stroke: StrokeNode) => `peer ${stroke.id}`;

  /** How far the ink reaches beyond the points. */
  const reachOf = ({ box, bounds }: StrokeNode) => box.minX - bounds.minX;

  /** The points that a region needs. */
  function pointsIn(stroke: StrokeNode, region: Box): Float64Array {
    const { points } = stroke;
    const near = grow(region, reachOf(stroke));
    let [first, end] = [points.length, 0];
    for (let at = 0; at < points.length; at += POINT_SIZE) {
      if (!meet(pointsBox(points.subarray(Math.max(0, at - POINT_SIZE), at + POINT_SIZE)), near)) continue;
      first = Math.min(first, at);
      end = at + POINT_SIZE;
    }
    return first < end ? points.subarray(Math.max(0, first - CONTEXT), end + CONTEXT) : points.subarray(0, 0);
  }

  function paintLine(target: CanvasRenderingContext2D, stroke: StrokeNode, frame: Frame, rect: Rect) {
    const points = pointsIn(stroke, pixelsToBox(frame, rect));
    const opacity = stroke.state.opacity * strength(stroke);
    if (points.length === 0 || opacity <= 0) return;
    applyFrame(target, frame);
    inker.paint(target, { brushId: stroke.brushId, state: { ...stroke.state, opacity }, points }, frame.scale);
  }

  /** Canvases for what of the stroke is in view, with room to grow. */
  function keep(stroke: StrokeNode, seen: Rect): Kept {
    const { x, y, scale, rotation } = screen.frame;
    const room = Math.max(LEAST_ROOM, Math.ceil(Math.max(seen.width, seen.height) / 2));
    const around = { x: seen.x - room, y: seen.y - room, width: seen.width + 2 * room, height: seen.height + 2 * room };
    // Not far beyond the screen: just so that the view can move a little before new canvases are needed.
    const { width, height } = screen.canvas;
    const beside = {
      x: -x - LEAST_ROOM,
      y: -y - LEAST_ROOM,
      width: width + 2 * LEAST_ROOM,
      height: height + 2 * LEAST_ROOM,
    };
    const area = meeting(around, beside)!;
    const [body, tip] = [0, 1].map(() => createPicture(area.width, area.height));
    const frame = { x: -area.x, y: -area.y, scale, rotation };
    return { area, frame, body, tip, drawn: 0, ink: new GrowingInk(body, tip, inker, stroke, frame) };
  }

  /** Grain and stamps are laid from the beginning of the stroke on: its canvases keep what is there. */
  function paintKept(target: CanvasRenderingContext2D, stroke: StrokeNode, growing: Growing, x: number, y: number) {
    const { frame } = screen;
    const view = screen.rectOf(stroke.bounds);
    if (!view) return;
    const seen = { ...view, x: view.x - frame.x, y: view.y - frame.y };
    const { kept: old } = growing;
    const stands =
      old?.frame.scale === frame.scale && old.frame.rotation === frame.rotation && isWithin(seen, old.area);
    const kept = stands ? old : keep(stroke, seen);
    growing.kept = kept;
    const added = (stroke.points.length - kept.drawn) / POINT_SIZE;
    if (added > 0) kept.ink.extend(stroke.points, added);
    kept.drawn = stroke.points.length;
    target.globalAlpha = kept.ink.opacity * strength(stroke);
    target.globalCompositeOperation = kept.ink.erases ? 'destination-out' : 'source-over';
    for (const { canvas } of [kept.body, kept.tip]) target.drawImage(canvas, x + kept.area.x, y + kept.area.y);
  }

  function draw(stroke: StrokeNode, growing: Growing) {
    const changed = stroke.points.subarray(Math.max(0, growing.drawn - CONTEXT));
    growing.drawn = stroke.points.length;
    const brush = shelf.get(stroke.brushId);
    const isLine = !brush || (brush.renderTypeName === 'Stroke' && !brush.grainTexture);
    const extra = {
      layer: stroke.layer,
      erases: stroke.isEraser,
      paint(target: CanvasRenderingContext2D, x: number, y: number, rect: Rect) {
        const began = performance.now();
        if (isLine) paintLine(target, stroke, { ...screen.frame, x, y }, rect);
        else paintKept(target, stroke, growing, x, y);
        const now = performance.now();
        spent[isLine ? 'lines' : 'kept'] += now - began;
        // Lines cost the same each time. A kept stroke is dear only when its canvases are made: a short wait will do.
        freeAt = Math.max(freeAt, now + SHARE * spent.lines + Math.min(PAUSE, SHARE * spent.kept));
      },
    };
    const redraws = brush?.renderTypeName === 'Fill';
    screen.setExtras(ownerOf(stroke), [extra], redraws ? stroke.bounds : grow(pointsBox(changed), reachOf(stroke)));
  }

  /** The pictures take it over: on top of its layer, or between what others have drawn there meanwhile. */
  function finish(stroke: StrokeNode): Change {
    clearTimeout(strokes.get(stroke)?.rest);
    strokes.delete(stroke);
    grown.delete(stroke);
    screen.releaseExtras(ownerOf(stroke));
    const { layer, bounds } = stroke;
    const isAbove = (other: Parameters<typeof comparePainting>[0]) =>
      other.layer === layer && other !== stroke && comparePainting(other, stroke) > 0;
    const isOnTop = !stroke.parent && !content.search(bounds).some(isAbove);
    return isOnTop ? { type: 'appended', node: stroke } : { type: 'damaged', layer, box: bounds };
  }

  return {
    has(id: Item) {
      const node = strokes.size > 0 ? content.get(id) : undefined;
      return node !== undefined && node.kind === 'stroke' && strokes.has(node);
    },
    grew(stroke: StrokeNode, count: number) {
      const known = strokes.get(stroke);
      clearTimeout(known?.rest);
      const rest = setTimeout(() => screen.contentChanged(finish(stroke)), REST);
      strokes.set(stroke, Object.assign(known ?? { drawn: 0 }, { rest }));
      grown.add(stroke);
      // What it had before is in the pictures.
      if (!known && stroke.points.length > count * POINT_SIZE)
        screen.contentChanged({ type: 'damaged', layer: stroke.layer, box: stroke.bounds });
      invalidate();
    },
    /** Once for each frame, however many points have come. */
    update(isDrawing: boolean) {
      spent = { lines: 0, kept: 0 };
      if (grown.size === 0) return;
      const wait = freeAt - performance.now();
      skipped++;
      if (wait > 0 || (isDrawing && skipped < FRAMES)) {
        later ??= setTimeout(
          () => {
            later = undefined;
            skipped = FRAMES;
            invalidate();
          },
          Math.max(wait, PAUSE),
        );
        return;
      }
      skipped = 0;
      for (const stroke of grown) draw(stroke, strokes.get(stroke)!);
      grown.clear();
    },
    /** What the drawing's pictures have to do about a change. */
    forPictures(change: Change): Change {
      for (const stroke of strokes.keys()) if (content.get(stroke.id) !== stroke) finish(stroke);
      if (change.type !== 'damaged' || change.leaf?.kind !== 'stroke' || !strokes.has(change.leaf)) return change;
      return finish(change.leaf);
    },
    dispose() {
      clearTimeout(later);
      for (const { rest } of strokes.values()) clearTimeout(rest);
    },
  };
}
