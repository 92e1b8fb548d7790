/** Making nodes, and the boxes that follow from them. */
import type { Cu, Item } from '#/native-package/engineTypes';
import type { Box, GroupNode, Leaf, Node, StrokeNode } from '../model.ts';
import { grow, join, NO_BOX, pointsBox, strayOf, turnedBox } from './geometry.ts';
import { itemIds } from './ids.ts';
import { leavesOf } from './order.ts';
import { PackedPoints } from './packed.ts';

type Own = 'id' | 'layer' | 'parent' | 'order' | 'bounds';
type Common = 'wire' | 'owner' | 'visible' | 'locked' | 'opacity' | 'mirrorY';
/** What tells a new node apart; all else starts at its default. */
export type NodeFields<N extends Node> = Omit<N, Own | Common | 'box' | 'passingPoints' | 'stray'> &
  Partial<Pick<N, Common>>;

const defaults = () => ({
  wire: '',
  owner: '',
  // A node has its layer once the drawing holds it.
  layer: null as never,
  parent: null,
  order: 0,
  visible: true,
  locked: false,
  opacity: 1,
  mirrorY: false,
  bounds: NO_BOX,
});

export function newLeaf<N extends Exclude<Leaf, StrokeNode>>(fields: NodeFields<N>, id: Item = itemIds.take()): N {
  return { id, ...defaults(), ...fields } as unknown as N;
}

/** What a saved drawing gave stays packed until somebody changes it. */
class Stroke {
  #points: Float64Array | PackedPoints = new Float64Array(0);

  get points(): Float64Array {
    return this.#points instanceof PackedPoints ? this.#points.points : this.#points;
  }
  set points(points: Float64Array | PackedPoints) {
    this.#points = points;
  }
  get passingPoints(): Float64Array {
    return this.#points instanceof PackedPoints ? this.#points.passing : this.#points;
  }
  get stray(): Cu {
    return this.#points instanceof PackedPoints ? this.#points.stray : strayOf(this.#points);
  }
}

type StrokeFields = Omit<NodeFields<StrokeNode>, 'kind' | 'points'> & { points: Float64Array | PackedPoints };

export function newStroke(fields: StrokeFields, id: Item = itemIds.take()): StrokeNode {
  const box = fields.points instanceof PackedPoints ? fields.points.box : pointsBox(fields.points);
  return Object.assign(new Stroke(), { id, ...defaults(), kind: 'stroke' as const, ...fields, box }) as StrokeNode;
}

const groupBounds = new WeakMap<GroupNode, Box>();

/** The bounds of a group are worked out when somebody asks, and kept until a member changes. */
export function newGroup(children: Node[], id: Item = itemIds.take()): GroupNode {
  return {
    id,
    ...defaults(),
    kind: 'group',
    children,
    get bounds() {
      let box = groupBounds.get(this);
      if (!box) {
        box = leavesOf(this).reduce((all, leaf) => join(all, leaf.bounds), NO_BOX as Box);
        groupBounds.set(this, box);
      }
      return box;
    },
  };
}

export function forgetGroupBounds(from: GroupNode | null) {
  for (let group = from; group; group = group.parent) groupBounds.delete(group);
}

/** How far letters may swing out of the room that they take, over their size. */
const SWASH = 0.3;

/** Where its ink may lie. */
export function leafBounds(leaf: Leaf, reach: (stroke: StrokeNode) => number): Box {
  if (leaf.kind !== 'stroke') {
    const box = turnedBox(leaf.x, leaf.y, leaf.width, leaf.height, leaf.rotation);
    return leaf.kind === 'image' ? box : grow(box, SWASH * (leaf.kind === 'text' ? leaf.fontSize : leaf.height));
  }
  const by = reach(leaf) + leaf.stray;
  const { minX, minY, maxX, maxY } = leaf.box;
  return { minX: minX - by, minY: minY - by, maxX: maxX + by, maxY: maxY + by };
}

/** The box that the script knows: unturned for texts and pictures, without the width of the line for strokes. */
export function ownBox(node: Node): Box {
  if (node.kind === 'stroke') return node.box;
  if (node.kind === 'group') return boxOf(node.children);
  return { minX: node.x, minY: node.y, maxX: node.x + node.width, maxY: node.y + node.height };
}

/** The same as it lies on the canvas, turned. */
export function coveredBox(node: Node): Box {
  if (node.kind === 'stroke' || node.kind === 'group') return ownBox(node);
  return turnedBox(node.x, node.y, node.width, node.height, node.rotation);
}

/** The box round all of them. */
export const boxOf = (nodes: readonly Node[]) =>
  nodes.reduce((all, node) => join(all, coveredBox(node)), NO_BOX as Box);

export const rotationOf = (node: Node) => (node.kind === 'stroke' || node.kind === 'group' ? 0 : node.rotation);
