/** Items under a running transform: taken out of the pictures, and drawn where they go. */
import type { Item } from '#/native-package/engineTypes';
import { isEmpty, join, NO_BOX, transformPoint, type Vec } from '../document/geometry.ts';
import { comparePainting, leavesOf } from '../document/order.ts';
import { nextTurn } from '../export/paint.ts';
import type { Box, Core, LayerNode, Leaf, Transform } from '../model.ts';
import type { Extra } from './composer.ts';
import { applyFrame, createPicture, type Frame, finishDrawing } from './frame.ts';
import { createPace } from './pace.ts';
import { type BoxedLeaf, type PaintLeaf, placementOf, sketchStroke } from './paintItem.ts';
import type { Screen } from './screen.ts';

interface Moving {
  leaf: Leaf;
  transform: Transform;
}

interface Picture {
  picture: CanvasRenderingContext2D;
  frame: Frame;
  scale: number;
}

/** Strokes that move together are painted once and then moved as one picture, at most this large a side. */
const LARGEST = 4096;
/** So many items are drawn one by one in their right order while they move. */
const FEW = 60;
/** More strokes than this are painted in slices, after thin lines that stand in for them. */
const AT_ONCE = 150;
const SLICE = 12;
/** Enlarged more than this, a picture is blurred. */
const COARSE = 1.25;

function multiply(context: CanvasRenderingContext2D, { cx, cy, tx, ty, sx, sy, rotation }: Transform) {
  context.translate(cx + tx, cy + ty);
  context.rotate(rotation);
  context.scale(sx, sy);
  context.translate(-cx, -cy);
}

/** Of the item's bounds, one after the other round it, where they are now. */
function cornersOf({ leaf, transform }: Moving): Vec[] {
  const { minX, minY, maxX, maxY } = leaf.bounds;
  return [
    transformPoint(transform, minX, minY),
    transformPoint(transform, maxX, minY),
    transformPoint(transform, maxX, maxY),
    transformPoint(transform, minX, maxY),
  ];
}

export function createPreviews(core: Core, paintLeaf: PaintLeaf, screen: Screen, lifted: Set<Item>) {
  /** Strokes that move together, as one picture. */
  let pictures = new Map<string, Picture>();
  /** Of pictures that have become too coarse for what they show. */
  const renewal = createPace(() => core.tools.rates.resize);

  function pictureOf(key: string, leaves: readonly Leaf[], { sx, sy }: Transform) {
    const known = pictures.get(key);
    const scale = screen.frame.scale * Math.max(1, Math.abs(sx), Math.abs(sy));
    const isCoarse = known && scale > COARSE * known.scale && leaves.length <= FEW;
    if (known && !(isCoarse && renewal.wait() === 0)) return known;
    renewal.took();
    const box = leaves.reduce((all: Box, leaf) => join(all, leaf.bounds), NO_BOX);
    if (isEmpty(box)) return null;
    const longest = Math.max(box.maxX - box.minX, box.maxY - box.minY) * scale;
    const fitted = scale * Math.min(1, LARGEST / longest);
    // Whole pixels, so that nothing is blurred by its first move.
    const frame = { x: -Math.floor(box.minX * fitted), y: -Math.floor(box.minY * fitted), scale: fitted, rotation: 0 };
    const start = () => {
      const picture = createPicture(Math.ceil(box.maxX * fitted) + frame.x, Math.ceil(box.maxY * fitted) + frame.y);
      applyFrame(picture, frame);
      return picture;
    };
    const made = { picture: start(), frame, scale };
    pictures.set(key, made);
    if (leaves.length > AT_ONCE) void paintSlowly(made, start, leaves);
    else for (const leaf of leaves) paintLeaf(made.picture, leaf, fitted);
    return made;
  }

  /** The first slice is painted at once; each one shows, until the sharp picture takes the place of the thin lines. */
  async function paintSlowly(made: Picture, start: () => CanvasRenderingContext2D, leaves: readonly Leaf[]) {
    const wanted = pictures;
    const inSlices = async (picture: CanvasRenderingContext2D, paint: (leaf: Leaf) => void) => {
      let sliceEnd = performance.now() + SLICE;
      for (const [i, leaf] of leaves.entries()) {
        paint(leaf);
        if (i % 24 < 23) continue;
        finishDrawing(picture);
        if (performance.now() < sliceEnd) continue;
        if (picture === made.picture) screen.outdate();
        await nextTurn();
        if (pictures !== wanted) return false;
        sliceEnd = performance.now() + SLICE;
      }
      return true;
    };
    const { scale } = made.frame;
    const sketch = (leaf: Leaf) => leaf.kind === 'stroke' && sketchStroke(made.picture, leaf, scale, 4 + 30 * scale);
    if (!(await inSlices(made.picture, sketch))) return;
    screen.outdate();
    const sharp = start();
    if (!(await inSlices(sharp, (leaf) => paintLeaf(sharp, leaf, scale)))) return;
    made.picture = sharp;
    screen.outdate();
  }

  function paintBoxed(context: CanvasRenderingContext2D, at: Frame, leaf: BoxedLeaf, transform: Transform) {
    const place = placementOf(leaf);
    const center = transformPoint(transform, place.centerX, place.centerY);
    // Letters are never squeezed: a text takes the mean of both scales.
    const growth = Math.sqrt(transform.sx * transform.sy);
    const [sx, sy] = leaf.kind === 'image' ? [transform.sx, transform.sy] : [growth, growth];
    applyFrame(context, at);
    paintLeaf(context, leaf, at.scale, {
      centerX: center.x,
      centerY: center.y,
      width: place.width * sx,
      height: place.height * sy,
      rotation: place.rotation + transform.rotation,
    });
  }

  function paintStrokes(context: CanvasRenderingContext2D, at: Frame, leaves: readonly Leaf[], transform: Transform) {
    const made = pictureOf(`${leaves[0].id} ${leaves.length}`, leaves, transform);
    if (!made) return;
    context.save();
    applyFrame(context, at);
    multiply(context, transform);
    context.scale(1 / made.frame.scale, 1 / made.frame.scale);
    context.drawImage(made.picture.canvas, -made.frame.x, -made.frame.y);
    context.restore();
  }

  /** In painting order, with `above`: what stands still over something that moves. */
  function paintInOrder(context: CanvasRenderingContext2D, at: Frame, moving: readonly Moving[], above: Leaf[]) {
    const transforms = new Map(moving.map(({ leaf, transform }) => [leaf, transform]));
    const covered = new Path2D();
    for (const each of moving) {
      const [a, b, c, d] = cornersOf(each);
      covered.moveTo(a.x, a.y);
      for (const { x, y } of [b, c, d]) covered.lineTo(x, y);
      covered.closePath();
    }
    for (const leaf of [...transforms.keys(), ...above].sort(comparePainting)) {
      const transform = transforms.get(leaf);
      if (!transform) {
        context.save();
        applyFrame(context, at);
        // The picture below shows it already: beside what moves, see-through ink would lie there twice.
        context.clip(covered);
        paintLeaf(context, leaf, at.scale);
        context.restore();
      } else if (leaf.kind === 'stroke') paintStrokes(context, at, [leaf], transform);
      else paintBoxed(context, at, leaf, transform);
    }
  }

  /** On top of the layer, which is near enough where much moves. */
  function paintOnTop(context: CanvasRenderingContext2D, at: Frame, moving: readonly Moving[]) {
    // What moves together has the very same transform.
    const strokes = new Map<Transform, Leaf[]>();
    for (const { leaf, transform } of moving) {
      if (leaf.kind !== 'stroke') continue;
      const together = strokes.get(transform);
      if (together) together.push(leaf);
      else strokes.set(transform, [leaf]);
    }
    for (const [transform, leaves] of strokes) paintStrokes(context, at, leaves, transform);
    for (const { leaf, transform } of moving) if (leaf.kind !== 'stroke') paintBoxed(context, at, leaf, transform);
  }

  function extraFor(layer: LayerNode, moving: readonly Moving[]): Extra {
    const lowest = moving.map(({ leaf }) => leaf).reduce((low, leaf) => (comparePainting(leaf, low) < 0 ? leaf : low));
    const still = (leaf: Leaf) => leaf.layer === layer && !lifted.has(leaf.id) && comparePainting(leaf, lowest) > 0;
    const above = moving.length > FEW ? [] : core.content.search(reachOf(moving)).filter(still);
    const inOrder = above.length > 0 && above.length <= FEW;
    return {
      layer,
      // An eraser above goes on erasing what moves below it.
      erases: inOrder && above.some((leaf) => leaf.kind === 'stroke' && leaf.isEraser),
      paint(context, x, y) {
        const { scale, rotation } = screen.frame;
        const at = { x, y, scale, rotation };
        if (inOrder) paintInOrder(context, at, moving, above);
        else paintOnTop(context, at, moving);
      },
    };
  }

  /** Where everything that moves is now, so that the next frame draws that part anew. */
  function reachOf(moving: readonly Moving[]): Box {
    const box = { ...NO_BOX };
    for (const each of moving) {
      for (const { x, y } of cornersOf(each)) {
        box.minX = Math.min(box.minX, x);
        box.minY = Math.min(box.minY, y);
        box.maxX = Math.max(box.maxX, x);
        box.maxY = Math.max(box.maxY, y);
      }
    }
    return box;
  }

  /** Of many items only the box round them. */
  function damage(ids: readonly Item[]) {
    const leaves = ids.map((id) => core.content.get(id)).filter((leaf) => leaf !== undefined);
    const boxes = new Map<LayerNode, Box>();
    for (const { layer, bounds } of leaves) {
      if (leaves.length > FEW) boxes.set(layer, join(boxes.get(layer) ?? NO_BOX, bounds));
      else screen.contentChanged({ type: 'damaged', layer, box: bounds });
    }
    for (const [layer, box] of boxes) screen.contentChanged({ type: 'damaged', layer, box });
  }

  let before: Box = NO_BOX;

  return {
    update() {
      if (core.previews.size === 0 && lifted.size === 0) return;
      const moving = new Map<LayerNode, Moving[]>();
      const now = new Set<Item>();
      for (const [id, transform] of core.previews) {
        const node = core.content.get(id);
        if (!node) continue;
        for (const leaf of leavesOf(node)) {
          // A member's own transform counts for it, not the group's.
          if (now.has(leaf.id) || (leaf !== node && core.previews.has(leaf.id))) continue;
          now.add(leaf.id);
          const list = moving.get(leaf.layer) ?? [];
          list.push({ leaf, transform });
          moving.set(leaf.layer, list);
        }
      }
      if (lifted.size === 0) pictures = new Map();
      const changed = [...now].filter((id) => !lifted.has(id)).concat([...lifted].filter((id) => !now.has(id)));
      lifted.clear();
      for (const id of now) lifted.add(id);
      damage(changed);
      if (now.size === 0) {
        pictures = new Map();
        before = NO_BOX;
        screen.releaseExtras('moving');
        return;
      }
      const extras = [...moving].map(([layer, list]) => extraFor(layer, list));
      const reach = [...moving.values()].map(reachOf).reduce(join, NO_BOX);
      const touched = join(before, reach);
      before = reach;
      screen.setExtras('moving', extras, isEmpty(touched) ? null : touched);
    },
  };
}
