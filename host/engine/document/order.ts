/** Siblings stand in an array, back first, and each holds a rising number: so places are found and compared fast. */
import { DEEPEST_GROUP } from '#/native-package/bearable';
import type { GroupNode, LayerNode, Leaf, Node } from '../model.ts';

export interface Place {
  layer: LayerNode;
  parent: GroupNode | null;
  order: number;
}

export const siblingsAt = (place: Pick<Place, 'layer' | 'parent'>) => place.parent?.children ?? place.layer.children;

/** How many siblings stand behind that order. */
export function indexOfOrder(siblings: readonly Pick<Node, 'order'>[], order: number): number {
  let low = 0;
  let high = siblings.length;
  while (low < high) {
    const middle = (low + high) >> 1;
    if (siblings[middle].order < order) low = middle + 1;
    else high = middle;
  }
  return low;
}

export const siblingIndex = (node: Node) => indexOfOrder(siblingsAt(node), node.order);

/** An order between the siblings at index − 1 and index; null when no number fits between them any more. */
export function orderAt(siblings: readonly Node[], index: number): number | null {
  const below = siblings[index - 1]?.order;
  const above = siblings[index]?.order;
  if (above === undefined) return below === undefined ? 1 : Math.floor(below) + 1;
  if (below === undefined) return Math.ceil(above) - 1;
  const middle = (below + above) / 2;
  return middle > below && middle < above ? middle : null;
}

const depthOf = (node: Node) => {
  let steps = 0;
  for (let at = node.parent; at; at = at.parent) steps++;
  return steps;
};

/** Painting order inside one layer: negative when `a` is painted first. A group counts as painted after its members. */
export function comparePainting(a: Node, b: Node): number {
  if (a.parent === b.parent) return a.order - b.order;
  let depthA = depthOf(a);
  let depthB = depthOf(b);
  const deeper = depthB - depthA;
  while (depthA > depthB) {
    a = a.parent!;
    depthA--;
  }
  while (depthB > depthA) {
    b = b.parent!;
    depthB--;
  }
  if (a === b) return deeper;
  while (a.parent !== b.parent) {
    a = a.parent!;
    b = b.parent!;
  }
  return a.order - b.order;
}

/** The node and all below it; a group comes before its members. However deep groups lie in one another. */
export function withMembers(node: Node): Node[] {
  if (node.kind !== 'group') return [node];
  const found: Node[] = [];
  const ahead: Node[] = [node];
  for (let next = ahead.pop(); next; next = ahead.pop()) {
    found.push(next);
    if (next.kind === 'group') for (let i = next.children.length - 1; i >= 0; i--) ahead.push(next.children[i]);
  }
  return found;
}

/** The same with a group after its members, as documents list them. */
export function membersFirst(node: Node): Node[] {
  if (node.kind !== 'group') return [node];
  const found: Node[] = [];
  const ahead: Node[] = [node];
  // Backwards a group comes before its members, the last one first.
  for (let next = ahead.pop(); next; next = ahead.pop()) {
    found.push(next);
    if (next.kind === 'group') for (const child of next.children) ahead.push(child);
  }
  return found.reverse();
}

/** Without the groups. */
export const leavesOf = (node: Node): Leaf[] => withMembers(node).filter((each) => each.kind !== 'group');

/** Whether groups would lie deeper in one another than anybody needs and the canvas bears. */
export function isTooDeep(nodes: readonly Node[], inside: GroupNode | null): boolean {
  const outer = inside ? depthOf(inside) + 1 : 0;
  return nodes.some((node) => {
    const own = depthOf(node);
    return withMembers(node).some((each) => each.kind === 'group' && depthOf(each) - own + outer >= DEEPEST_GROUP);
  });
}

export function isInside(node: Node, group: Node): boolean {
  for (let at: Node | null = node; at; at = at.parent) if (at === group) return true;
  return false;
}

/** Without the members of groups that are listed too. */
export function topmost(nodes: Iterable<Node>): Node[] {
  const listed = new Set(nodes);
  return [...listed].filter((node) => {
    for (let at = node.parent; at; at = at.parent) if (listed.has(at)) return false;
    return true;
  });
}
