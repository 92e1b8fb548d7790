/** What lies under a finger. */
import { transformPoint } from '../document/geometry.ts';
import { type Box, type Core, type Leaf, type Node, POINT_SIZE, type StrokeNode } from '../model.ts';
import { createPicture } from '../render/frame.ts';
import { lineArtOf } from '../render/lineArt.ts';

/** CSS pixels beside a thin line that still mean the line. */
const REACH = 8;
/** Pixels of the side of a look at what is under the finger. */
const LOOK = 16;

function onStroke({ points, state }: StrokeNode, x: number, y: number, reach: number): boolean {
  const near = (state.width / 2 + reach) ** 2;
  const last = points.length - POINT_SIZE;
  for (let i = 0; i <= last; i += POINT_SIZE) {
    const next = Math.min(i + POINT_SIZE, last);
    const dx = points[next] - points[i];
    const dy = points[next + 1] - points[i + 1];
    const length = dx * dx + dy * dy;
    const t = length && Math.max(0, Math.min(1, ((x - points[i]) * dx + (y - points[i + 1]) * dy) / length));
    if ((points[i] + t * dx - x) ** 2 + (points[i + 1] + t * dy - y) ** 2 <= near) return true;
  }
  return false;
}

/** From the middle of a box, along its sides. */
function within(leaf: Exclude<Leaf, StrokeNode>, x: number, y: number) {
  const cx = leaf.x + leaf.width / 2;
  const cy = leaf.y + leaf.height / 2;
  return transformPoint({ cx, cy, tx: -cx, ty: -cy, sx: 1, sy: 1, rotation: -leaf.rotation }, x, y);
}

function isOnLeaf(leaf: Leaf, x: number, y: number, reach: number): boolean {
  if (leaf.kind === 'stroke') return !leaf.isEraser && onStroke(leaf, x, y, reach);
  const at = within(leaf, x, y);
  return Math.abs(at.x) <= leaf.width / 2 + reach && Math.abs(at.y) <= leaf.height / 2 + reach;
}

/** Whether it shows there: apparatus is drawn with lines and leaves much of its box empty. */
function isSeenAt(leaf: Leaf, x: number, y: number, reach: number): boolean {
  const art = leaf.kind === 'image' && lineArtOf(leaf);
  if (!art) return true;
  const at = within(leaf, x, y);
  const look = createPicture(LOOK, LOOK);
  look.scale(LOOK / (2 * reach), LOOK / (2 * reach));
  look.translate(reach - at.x, reach - at.y);
  if (leaf.mirrorY) look.scale(1, -1);
  look.translate(-leaf.width / 2, -leaf.height / 2);
  art(look, leaf.width, leaf.height);
  return look.getImageData(0, 0, LOOK, LOOK).data.some((value) => value > 0);
}

/** Groups are touched as a whole. */
export function outermost(node: Node): Node {
  let top = node;
  while (top.parent) top = top.parent;
  return top;
}

export const aroundPoint = (x: number, y: number, reach: number): Box => ({
  minX: x - reach,
  minY: y - reach,
  maxX: x + reach,
  maxY: y + reach,
});

/** The topmost leaf at a surface point that hands may touch. */
export function hitLeaf(core: Core, at: { x: number; y: number }, accepts: (leaf: Leaf) => boolean = () => true) {
  const { x, y } = core.view.toCanvas(at.x, at.y);
  const reach = REACH / core.view.zoom;
  const leaves = core.content.search(aroundPoint(x, y, reach), true);
  const touched = leaves.filter((leaf) => accepts(leaf) && core.reachable(leaf) && isOnLeaf(leaf, x, y, reach));
  // What shows in the empty part of a large box, such as a wire's round a circuit, comes before the box.
  return touched.findLast((leaf) => isSeenAt(leaf, x, y, reach)) ?? touched.at(-1) ?? null;
}

export function hitItem(core: Core, at: { x: number; y: number }): Node | null {
  const leaf = hitLeaf(core, at);
  return leaf && outermost(leaf);
}
