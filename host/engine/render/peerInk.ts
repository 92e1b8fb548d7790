/**
 * Strokes under other people's pens. In each frame only the place where they have grown is drawn; the drawing's pictures
 * take them over once, when they are finished.
 */
import type { Item } from '#/native-package/engineTypes';
import { grow, meet, pointsBox } from '../document/geometry.ts';
import { comparePainting } from '../document/order.ts';
import { type Box, type Change, type Core, type Inker, POINT_SIZE, type StrokeNode } from '../model.ts';
import { applyFrame, pixelsToBox } from './frame.ts';
import { strength } from './leaves.ts';
import type { Screen } from './screen.ts';

interface Growing {
  /** Numbers of its points that have been drawn. */
  drawn: number;
  /** Takes it as finished when its pen has stood still for long: whoever held it may be gone. */
  rest: ReturnType<typeof setTimeout>;
}

const REST = 3000;
/** So many points before and after a place have a say in how the line looks there. */
const CONTEXT = 12 * POINT_SIZE;
/** Strokes that take long to draw wait so many times as long for the next time. */
const SHARE = 8;
/** The own pen comes first: while it draws, others have every third frame, or one after so many milliseconds. */
const FRAMES = 3;
const PAUSE = 50;

export function createPeerInk({ content, shelf }: Core, inker: Inker, screen: Screen, invalidate: () => void) {
  const strokes = new Map<StrokeNode, Growing>();
  const grown = new Set<StrokeNode>();
  let freeAt = 0;
  let skipped = 0;
  let later: ReturnType<typeof setTimeout> | undefined;
  const ownerOf = (stroke: StrokeNode) => `peer ${stroke.id}`;

  /** How far the ink reaches beyond the points. */
  const reachOf = ({ box, bounds }: StrokeNode) => box.minX - bounds.minX;

  /** The points that a region needs; grain and stamps are laid from the beginning of the stroke on. */
  function pointsIn(stroke: StrokeNode, region: Box): Float64Array {
    const { points } = stroke;
    const brush = shelf.get(stroke.brushId);
    if (brush && (brush.renderTypeName !== 'Stroke' || brush.grainTexture)) return points;
    const near = grow(region, reachOf(stroke));
    let [first, end] = [points.length, 0];
    for (let at = 0; at < points.length; at += POINT_SIZE) {
      if (!meet(pointsBox(points.subarray(Math.max(0, at - POINT_SIZE), at + POINT_SIZE)), near)) continue;
      first = Math.min(first, at);
      end = at + POINT_SIZE;
    }
    return first < end ? points.subarray(Math.max(0, first - CONTEXT), end + CONTEXT) : points.subarray(0, 0);
  }

  function draw(stroke: StrokeNode, growing: Growing) {
    const changed = stroke.points.subarray(Math.max(0, growing.drawn - CONTEXT));
    growing.drawn = stroke.points.length;
    const extra = {
      layer: stroke.layer,
      erases: stroke.isEraser,
      paint(target: CanvasRenderingContext2D, x: number, y: number, rect: Parameters<typeof pixelsToBox>[1]) {
        const began = performance.now();
        const frame = { ...screen.frame, x, y };
        const points = pointsIn(stroke, pixelsToBox(frame, rect));
        const opacity = stroke.state.opacity * strength(stroke);
        if (points.length === 0 || opacity <= 0) return;
        applyFrame(target, frame);
        inker.paint(target, { brushId: stroke.brushId, state: { ...stroke.state, opacity }, points }, frame.scale);
        const now = performance.now();
        freeAt = Math.max(freeAt, now + SHARE * (now - began));
      },
    };
    screen.setExtras(ownerOf(stroke), [extra], grow(pointsBox(changed), reachOf(stroke)));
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
      strokes.set(stroke, { drawn: known?.drawn ?? 0, rest });
      grown.add(stroke);
      // What it had before is in the pictures.
      if (!known && stroke.points.length > count * POINT_SIZE)
        screen.contentChanged({ type: 'damaged', layer: stroke.layer, box: stroke.bounds });
      invalidate();
    },
    /** Once for each frame, however many points have come. */
    update(isDrawing: boolean) {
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
