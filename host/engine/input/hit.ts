/** What lies under a finger. */
import { transformPoint } from '../document/geometry.ts';
import { type Box, type Core, type Leaf, type Node, POINT_SIZE, type StrokeNode } from '../model.ts';

/** CSS pixels beside a thin line that still mean the line. */
const REACH = 8;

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

function isOnLeaf(leaf: Leaf, x: number, y: number, reach: number): boolean {
  if (leaf.kind === 'stroke') return !leaf.isEraser && onStroke(leaf, x, y, reach);
  const cx = leaf.x + leaf.width / 2;
  const cy = leaf.y + leaf.height / 2;
  const turned = transformPoint({ cx, cy, tx: 0, ty: 0, sx: 1, sy: 1, rotation: -leaf.rotation }, x, y);
  return Math.abs(turned.x - cx) <= leaf.width / 2 + reach && Math.abs(turned.y - cy) <= leaf.height / 2 + reach;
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
  return leaves.findLast((leaf) => accepts(leaf) && core.reachable(leaf) && isOnLeaf(leaf, x, y, reach)) ?? null;
}

export function hitItem(core: Core, at: { x: number; y: number }): Node | null {
  const leaf = hitLeaf(core, at);
  return leaf && outermost(leaf);
}
