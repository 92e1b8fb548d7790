/** Moves what a node is made of: points, boxes, members. No events, no history. */
import type { Rad } from '#/native-package/engineTypes';
import type { Context } from '../context.ts';
import { pointsBox, transformPoint, transformPoints } from '../document/geometry.ts';
import { type Leaf, type Node, POINT_SIZE, type Transform } from '../model.ts';

/**
 * Takes the middle, not the corner: 100, 50 with a size of 40 by 20 gives a corner at 80, 40.
 */
const around = (x: number, y: number, width: number, height: number) => ({
  x: x - width / 2,
  y: y - height / 2,
  width,
  height,
});

/** A turn there and back leaves no noise behind. */
const settled = (rotation: Rad) => (Math.abs(rotation) < 1e-12 ? 0 : rotation);

export function transformNodes(context: Context, nodes: readonly Node[], t: Transform) {
  context.drawing.batch(() => {
    for (const node of nodes) transformNode(context, node, t);
  });
}

/**
 * Only leaves are reshaped; a group passes the transform down to its children.
 */
function transformNode(context: Context, node: Node, t: Transform) {
  if (node.kind === 'group') for (const child of node.children) transformNode(context, child, t);
  else context.drawing.reshape(node, transformed(context, node, t));
}

/** The same for a node that is not on the canvas yet. */
export function shapeBeforehand(context: Context, node: Node, t: Transform) {
  // Writes straight into the node, as the drawing doesn't hold it yet.
  if (node.kind === 'group') for (const child of node.children) shapeBeforehand(context, child, t);
  else Object.assign(node, transformed(context, node, t));
}

function transformed({ measurer }: Context, leaf: Leaf, t: Transform): object {
  // One factor for what can't stretch by axis: scales of 4 and 1 give 2, while 2 and 0.5 give 1.
  const growth = Math.sqrt(t.sx * t.sy);
  if (leaf.kind === 'stroke') {
    const points = transformPoints(t, leaf.points);
    // The texts of looks are cached by state object, so a new width needs a new object, and an
    // unchanged look keeps its old one.
    const state = growth === 1 ? leaf.state : { ...leaf.state, width: leaf.state.width * growth };
    return { points, box: pointsBox(points), state };
  }
  // Boxes are kept unrotated, so the middle is moved and the box laid around it again.
  const middle = transformPoint(t, leaf.x + leaf.width / 2, leaf.y + leaf.height / 2);
  const rotation = settled(leaf.rotation + t.rotation);
  if (leaf.kind === 'image') {
    return { ...around(middle.x, middle.y, leaf.width * t.sx, leaf.height * t.sy), rotation };
  }
  if (growth === 1) return { ...around(middle.x, middle.y, leaf.width, leaf.height), rotation };
  // Text grows by its font size and is then measured anew, since its box follows from its letters.
  const look = leaf.kind === 'text' ? { fontSize: leaf.fontSize * growth } : { paragraph: scaledRuns(leaf, growth) };
  const size = measurer.measure({ ...leaf, ...look } as typeof leaf);
  return { ...look, ...around(middle.x, middle.y, size.width, size.height), rotation };
}

/**
 * A run without a size counts as 24, so a growth of 1.5 writes 36 into it.
 */
function scaledRuns({ paragraph }: Leaf & { kind: 'richtext' }, growth: number) {
  const runs = paragraph.runs.map((run) => ({ ...run, size: (run.size ?? 24) * growth }));
  return { ...paragraph, runs };
}

/** A mirror image about a point: top and bottom change places, or left and right. */
export function flipNodes(context: Context, nodes: readonly Node[], vertical: boolean, cx: number, cy: number) {
  context.drawing.batch(() => {
    for (const node of nodes) flipNode(context, node, vertical, cx, cy);
  });
}

function flipNode(context: Context, node: Node, vertical: boolean, cx: number, cy: number) {
  if (node.kind === 'group') {
    for (const child of node.children) flipNode(context, child, vertical, cx, cy);
  } else if (node.kind === 'stroke') {
    // A copy, so the node's own points stay as they were until reshape gets the new ones.
    const points = node.points.slice();
    // Mirroring is twice the centre less the value: about 50, a point at 30 lands on 70. The
    // offset picks the column, x or y.
    const [offset, double] = vertical ? [1, 2 * cy] : [0, 2 * cx];
    for (let i = offset; i < points.length; i += POINT_SIZE) points[i] = double - points[i];
    context.drawing.reshape(node, { points, box: pointsBox(points) });
  } else {
    // There is only one mirror flag, for top and bottom. Left and right change places by that flag
    // and a half turn, so an upright item ends at a rotation of pi.
    context.drawing.reshape(node, {
      x: vertical ? node.x : 2 * cx - node.x - node.width,
      y: vertical ? 2 * cy - node.y - node.height : node.y,
      rotation: settled(vertical ? -node.rotation : Math.PI - node.rotation),
      mirrorY: !node.mirrorY,
    });
  }
}
