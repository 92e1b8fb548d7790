/** Paints one item. Whoever calls has made the context draw in canvas units. */

import { IMAGE_FILTER } from '#/native-package/engineCodes';
import { type BrushShelf, type Inker, type Leaf, type Node, POINT_SIZE, type StrokeNode } from '../model.ts';
import { drawText } from '../text/draw.ts';
import type { Pictures } from './decodedPictures.ts';
import { clipRect, createPicture } from './frame.ts';
import { type LineArt, lineArtOf } from './lineArt.ts';
import { recolour } from './recolour.ts';

export type BoxedLeaf = Exclude<Leaf, StrokeNode>;

/**
 * Given by its centre because items turn and mirror about it.
 */
export interface Placement {
  centerX: number;
  centerY: number;
  width: number;
  height: number;
  rotation: number;
}

export const placementOf = (leaf: BoxedLeaf): Placement => ({
  centerX: leaf.x + leaf.width / 2,
  centerY: leaf.y + leaf.height / 2,
  width: leaf.width,
  height: leaf.height,
  rotation: leaf.rotation,
});

/** Whether it shows, and how strongly: groups pass both on to their members. */
export function strength(node: Node): number {
  // An item at 0.5 in a group at 0.5 comes to 0.25. One hidden group above is enough for 0.
  let opacity = 1;
  for (let at: Node | null = node; at; at = at.parent) {
    if (!at.visible) return 0;
    opacity *= at.opacity;
  }
  return opacity;
}

/** Strokes smaller than this many pixels are drawn as plain lines: nobody sees more of them. */
const TINY = 20;

/** Straight lines through some of a stroke's points. */
export function sketchStroke(context: CanvasRenderingContext2D, stroke: StrokeNode, scale: number, parts: number) {
  const { passingPoints: points, state } = stroke;
  const [r, g, b] = state.color;
  const last = points.length - POINT_SIZE;
  // Counted in array entries, so it has to be a multiple of POINT_SIZE to land on the start of a
  // point. 100 points in 10 parts give every tenth point; a stroke with few points keeps them all.
  const step = POINT_SIZE * Math.max(1, Math.round(points.length / POINT_SIZE / parts));
  // A line thinner than a pixel is drawn one pixel wide and fainter instead: a width of 0.5 at
  // scale 0.5 is a quarter of a pixel, so a quarter of the strength.
  context.globalAlpha = strength(stroke) * state.opacity * Math.min(1, state.width * scale);
  context.globalCompositeOperation = stroke.isEraser ? 'destination-out' : 'source-over';
  context.strokeStyle = `rgb(${r * 255} ${g * 255} ${b * 255})`;
  context.lineWidth = Math.max(state.width, 1 / scale);
  context.beginPath();
  context.moveTo(points[0], points[1]);
  // Stops before the last point, which is added separately, so the line reaches the stroke's end
  // whatever the step is.
  for (let i = step; i < last; i += step) context.lineTo(points[i], points[i + 1]);
  context.lineTo(points[last], points[last + 1]);
  context.stroke();
  // Put back by hand, because the overview calls this without saving the context.
  context.globalAlpha = 1;
  context.globalCompositeOperation = 'source-over';
}

/** About the origin. See-through or filtered, its lines are still one picture. */
function paintLineArt(
  context: CanvasRenderingContext2D,
  art: LineArt,
  { width, height }: Placement,
  filter: number,
  scale: number,
) {
  // Line art sets the alpha anew for each path, so it may go straight to the context only at full
  // strength. Otherwise the fading would be lost.
  if (context.globalAlpha === 1 && filter === IMAGE_FILTER.None) {
    context.translate(-width / 2, -height / 2);
    art(context, width, height);
    return;
  }
  // The caller has moved the origin to the item's centre, so `e` and `f` are that centre in
  // pixels.
  const place = context.getTransform();
  // Half the diagonal is enough for any rotation.
  const reach = (Math.hypot(width, height) / 2) * scale;
  const box = { minX: place.e - reach, minY: place.f - reach, maxX: place.e + reach, maxY: place.f + reach };
  const rect = clipRect(box, context.canvas.width, context.canvas.height);
  if (!rect) return;
  const picture = createPicture(rect.width, rect.height);
  // The same transform, then moved by the corner of the cut-out: each pixel comes out as it would
  // on the large canvas, but only the visible part needs memory.
  picture.setTransform(new DOMMatrix().translate(-rect.x, -rect.y).multiply(place));
  picture.translate(-width / 2, -height / 2);
  art(picture, width, height);
  recolour(picture, filter);
  // Pixels are copied one to one, so no transform may apply. The context's alpha is still set and
  // now fades the finished picture once.
  context.resetTransform();
  context.drawImage(picture.canvas, rect.x, rect.y);
}

export function createLeafPainter(inker: Inker, pictures: Pictures, shelf: BrushShelf) {
  function isTiny({ box, brushId }: StrokeNode, scale: number) {
    // Width and height together count: 300 by 100 at scale 0.04 makes 16 pixels, which is tiny.
    if ((box.maxX - box.minX + box.maxY - box.minY) * scale > TINY) return false;
    const brush = shelf.get(brushId);
    // Brushes of another type or with a grain keep their full painting even when tiny; an unknown
    // brush doesn't.
    return !brush || (brush.renderTypeName === 'Stroke' && !brush.grainTexture);
  }

  function paintBoxed(context: CanvasRenderingContext2D, leaf: BoxedLeaf, scale: number, placement: Placement) {
    // Move, turn, then mirror: in this order the flip follows the item's own axis, and everything
    // after it is drawn around the origin.
    context.translate(placement.centerX, placement.centerY);
    context.rotate(placement.rotation);
    if (leaf.mirrorY) context.scale(1, -1);
    const { width, height } = placement;
    if (leaf.kind === 'image') {
      const art = lineArtOf(leaf);
      const picture = pictures.of(leaf, scale);
      if (art) paintLineArt(context, art, placement, leaf.filter, scale);
      else if (picture) context.drawImage(picture, -width / 2, -height / 2, width, height);
      else paintEmptyBox(context, width, height, scale);
    } else {
      // Text is drawn at its own size and stretched to the placement, so its lines don't break
      // anew. At the usual placement both factors are 1; `|| 1` keeps an item without width or
      // height from dividing by zero.
      context.scale(width / (leaf.width || 1), height / (leaf.height || 1));
      context.translate(-leaf.width / 2, -leaf.height / 2);
      drawText(context, leaf);
    }
  }

  function paint(context: CanvasRenderingContext2D, leaf: Leaf, scale: number, opacity: number, placement?: Placement) {
    if (leaf.kind === 'stroke') {
      if (scale < 0.5 && isTiny(leaf, scale)) {
        sketchStroke(context, leaf, scale, TINY / 2);
        return;
      }
      const { brushId, state, points } = leaf;
      // The inker gets the strength through the state. A copy carries it, so the stroke in the
      // document keeps its own opacity.
      const faded = { brushId, points, state: { ...state, opacity: state.opacity * opacity } };
      inker.paint(context, opacity < 1 ? faded : leaf, scale);
      return;
    }
    context.globalAlpha = opacity;
    paintBoxed(context, leaf, scale, placement ?? placementOf(leaf));
  }

  const reported = new WeakSet<Leaf>();

  /** `scale` = pixels per canvas unit; `placement` shows a boxed item elsewhere than where it stands. */
  return function paintLeaf(context: CanvasRenderingContext2D, leaf: Leaf, scale: number, placement?: Placement) {
    const opacity = strength(leaf);
    if (opacity <= 0) return;
    context.save();
    try {
      paint(context, leaf, scale, opacity, placement);
      context.restore();
    } catch (error) {
      // Comes before the empty box, since the failed painting may have left any transform behind
      // and the bounds are in canvas units.
      context.restore();
      // An empty box, and never the end of a frame.
      paintEmptyBounds(context, leaf, scale);
      // The box is drawn at each attempt, but the error is logged once for each leaf object, not
      // in every frame.
      if (!reported.has(leaf)) console.error(`Item ${leaf.id} can't be painted`, error);
      reported.add(leaf);
    }
  };
}

export type PaintLeaf = ReturnType<typeof createLeafPainter>;

function paintEmptyBounds(context: CanvasRenderingContext2D, { bounds }: Leaf, scale: number) {
  const { minX, minY, maxX, maxY } = bounds;
  context.save();
  context.translate((minX + maxX) / 2, (minY + maxY) / 2);
  paintEmptyBox(context, maxX - minX, maxY - minY, scale);
  context.restore();
}

function paintEmptyBox(context: CanvasRenderingContext2D, width: number, height: number, scale: number) {
  context.fillStyle = 'rgba(128, 128, 128, 0.15)';
  context.fillRect(-width / 2, -height / 2, width, height);
  context.strokeStyle = 'rgba(128, 128, 128, 0.6)';
  // One pixel wide at any zoom.
  context.lineWidth = 1 / scale;
  context.strokeRect(-width / 2, -height / 2, width, height);
}
