/** Nodes from the items of a document, with their groups, order and layers. */
import type { Layer, Wire } from '#/native-package/engineTypes';
import { itemIds, skipWire } from '../document/ids.ts';
import type { Maker } from '../document/maker.ts';
import { fraction, isRecord, number, text } from '../document/members.ts';
import { newGroup } from '../document/nodes.ts';
import type { GroupNode, LayerNode, Node } from '../model.ts';

export type Element = Record<string, unknown>;

interface Built {
  node: Node;
  element: Element;
}

/** Back first. One without an order of its own stays right above the one listed before it. */
function inOrder(siblings: Built[]): Built[] {
  let last = Number.NEGATIVE_INFINITY;
  const keyed = siblings.map((built) => {
    last = number(built.element.order, last);
    return { built, key: last };
  });
  // Two without any order differ by NaN, which must count as none.
  keyed.sort((a, b) => a.key - b.key || 0);
  return keyed.map(({ built }) => built);
}

/** Beyond it two numbers in a row are the same, and nothing could be laid on top. */
const HIGHEST_ORDER = 2 ** 48;

/** Orders as given wherever they rise, so that a saved text stays as it is. */
function numbered(siblings: Built[]): Node[] {
  let last = Number.NEGATIVE_INFINITY;
  return siblings.map(({ node, element }) => {
    const next = Number.isFinite(last) ? Math.floor(last) + 1 : 1;
    const given = number(element.order, next);
    last = given > last && Math.abs(given) < HIGHEST_ORDER ? given : next;
    node.order = last;
    return node;
  });
}

export function buildNodes(elements: readonly unknown[], maker: Maker, layerOf: (id: Layer) => LayerNode) {
  const records = elements.filter(isRecord);
  // New ids must lie above every one that the document names.
  for (const element of records) {
    itemIds.skip(element.lid);
    skipWire(text(element.id));
  }

  const built: Built[] = [];
  const byWire = new Map<Wire, Built>();
  for (const element of records) {
    const node = element.kind === 'group' ? newGroup([]) : maker.read(element);
    if (!node) continue;
    const wire = text(element.id);
    const entry = { node, element };
    built.push(entry);
    if (wire && !byWire.has(wire)) {
      byWire.set(wire, entry);
      node.wire = wire;
    }
    node.owner = text(element.owner);
    node.visible = element.visible !== false;
    node.locked = element.locked === true;
    node.mirrorY = element.mirrorY === 1;
    node.opacity = fraction(element.opacity, 1);
  }

  const members = new Map<Node, Built[]>();
  const groupOf = new Map<Node, Node>();
  /** A list of members that leads back to the group itself is not followed. */
  const isWithin = (group: Node, node: Node) => {
    for (let at: Node | undefined = group; at; at = groupOf.get(at)) if (at === node) return true;
    return false;
  };
  for (const { node, element } of built) {
    if (node.kind !== 'group' || !Array.isArray(element.children)) continue;
    const found = [...new Set(element.children)].flatMap((wire) => byWire.get(wire) ?? []);
    const free = found.filter((member) => !groupOf.has(member.node) && !isWithin(node, member.node));
    members.set(node, free);
    for (const member of free) groupOf.set(member.node, node);
  }

  /** Groups without anything in them are left out. */
  const filled = new Set<Node>();
  for (const { node } of built) {
    if (node.kind === 'group') continue;
    for (let at = groupOf.get(node); at && !filled.has(at); at = groupOf.get(at)) filled.add(at);
  }
  const isMade = ({ node }: Built) => node.kind !== 'group' || filled.has(node);
  for (const [node, list] of members) {
    const group = node as GroupNode;
    group.children.push(...numbered(inOrder(list.filter(isMade))));
    for (const child of group.children) child.parent = group;
  }

  const layers = new Map<LayerNode, Built[]>();
  for (const entry of built) {
    if (groupOf.has(entry.node) || !isMade(entry)) continue;
    const layer = layerOf(number(entry.element.layerId, 0));
    const list = layers.get(layer);
    if (list) list.push(entry);
    else layers.set(layer, [entry]);
  }
  const tops = [...layers].flatMap(([layer, list]) => numbered(inOrder(list)).map((node) => ({ node, layer })));
  const made = built.filter(isMade);
  return { tops, made };
}
