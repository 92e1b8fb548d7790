/** The drawing: layers of nodes, found by id, by wire id and by place. Every change of the content goes through here. */
import RBush from 'rbush';
import { BLEND_MODE } from '#/native-package/engineCodes';
import type { Item, Layer, Wire } from '#/native-package/engineTypes';
import {
  type Box,
  type Change,
  type Content,
  type GroupNode,
  type ImageNode,
  type LayerNode,
  type Leaf,
  type Node,
  POINT_SIZE,
  type StrokeNode,
} from '../model.ts';
import { isEmpty, join, NO_BOX, pointsBox } from './geometry.ts';
import { layerIds, skipWire } from './ids.ts';
import { listAllAnew, listAnew } from './listedItems.ts';
import { forgetGroupBounds, leafBounds } from './nodes.ts';
import {
  comparePainting,
  indexOfOrder,
  leavesOf,
  membersFirst,
  orderAt,
  type Place,
  siblingsAt,
  withMembers,
} from './order.ts';
import { joinPoints } from './points.ts';

class LeafIndex extends RBush<Leaf> {
  override toBBox(leaf: Leaf) {
    return leaf.bounds;
  }
  override compareMinX(a: Leaf, b: Leaf) {
    return a.bounds.minX - b.bounds.minX;
  }
  override compareMinY(a: Leaf, b: Leaf) {
    return a.bounds.minY - b.bounds.minY;
  }
}

/** Of all items: so many are put in order faster by going through the whole drawing than by comparing two at a time. */
const PART_TO_WALK = 10;

export const newLayer = (name: string): LayerNode => ({
  id: layerIds.take(),
  wire: '',
  revision: 0,
  name,
  visible: true,
  locked: false,
  opacity: 1,
  blendMode: BLEND_MODE.Normal,
  children: [],
});

export class Drawing implements Content {
  readonly layers: LayerNode[] = [newLayer('Layer 1')];
  activeLayer: LayerNode = this.layers[0];
  /** Items whose record is new, different or gone since whoever saves has last looked. */
  readonly edited = new Set<Item>();

  /** In the order in which items appeared or came back. */
  readonly #nodes = new Map<Item, Node>();
  readonly #wires = new Map<Wire, Node>();
  /** Pictures on the canvas. */
  readonly images = new Set<ImageNode>();
  readonly #emptied = new Set<GroupNode>();
  readonly #erasers = new WeakMap<LayerNode, number>();
  readonly #index = new LeafIndex();
  readonly #listeners = new Set<(change: Change) => void>();
  #damage: Map<LayerNode, Box> | null = null;
  readonly #reach: (stroke: StrokeNode) => number;

  /** `listChanged` runs when the list of layers or items may read differently. */
  constructor(
    reach: (stroke: StrokeNode) => number,
    readonly listChanged: () => void = () => {},
  ) {
    this.#reach = reach;
  }

  get size() {
    return this.#nodes.size;
  }

  get = (id: Item) => this.#nodes.get(id);
  has = (node: Node) => this.#nodes.get(node.id) === node;
  byWire = (wire: Wire) => this.#wires.get(wire);
  nodes = (): Iterable<Node> => this.#nodes.values();
  layer = (id: Layer) => this.layers.find((layer) => layer.id === id);
  hasErasers = (layer: LayerNode) => (this.#erasers.get(layer) ?? 0) > 0;

  search(box: Box, sorted = false): Leaf[] {
    const found = this.#index.search(box);
    if (!sorted || found.length < 2) return found;
    if (found.length > this.size / PART_TO_WALK) {
      const wanted = new Set(found);
      return this.layers.flatMap((layer) => layer.children.flatMap(leavesOf)).filter((leaf) => wanted.has(leaf));
    }
    const ranks = new Map(this.layers.map((layer, rank) => [layer, rank]));
    return found.sort((a, b) =>
      a.layer === b.layer ? comparePainting(a, b) : ranks.get(a.layer)! - ranks.get(b.layer)!,
    );
  }

  subscribe(listener: (change: Change) => void) {
    this.#listeners.add(listener);
    return () => {
      this.#listeners.delete(listener);
    };
  }

  /** Many changes at once: whoever draws hears of one box for each layer. */
  batch<T>(work: () => T): T {
    if (this.#damage) return work();
    const damage = new Map<LayerNode, Box>();
    this.#damage = damage;
    try {
      return work();
    } finally {
      this.#damage = null;
      for (const [layer, box] of damage) this.tell({ type: 'damaged', layer, box });
    }
  }

  tell(change: Change) {
    if (this.#damage && (change.type === 'damaged' || change.type === 'appended')) {
      const { layer, box } = change.type === 'damaged' ? change : { layer: change.node.layer, box: change.node.bounds };
      this.#damage.set(layer, join(this.#damage.get(layer) ?? NO_BOX, box));
      return;
    }
    if (change.type === 'damaged') change.layer.revision++;
    else if (change.type === 'appended') change.node.layer.revision++;
    // While a line grows or bends nobody wants the whole list at every move.
    if (change.type !== 'grown' && !('live' in change && change.live)) this.listChanged();
    for (const listener of this.#listeners) listener(change);
  }

  // ------------------------------------------------------------- places

  /** A place at that index among the siblings; makes room when their orders have grown too close. */
  placeAt(layer: LayerNode, parent: GroupNode | null, index: number): Place {
    const siblings = siblingsAt({ layer, parent });
    const at = Math.max(0, Math.min(index, siblings.length));
    let order = orderAt(siblings, at);
    if (order === null) {
      siblings.forEach((sibling, place) => {
        sibling.order = place + 1;
        this.edited.add(sibling.id);
      });
      listAllAnew(siblings);
      order = orderAt(siblings, at)!;
    }
    return { layer, parent, order };
  }

  placeOnTop = (layer: LayerNode): Place => this.placeAt(layer, null, layer.children.length);

  /** Where the node stands, to bring it back later. */
  placeOf = ({ layer, parent, order }: Node): Place => ({ layer, parent, order });

  /** The groups that have lost their last member since the last call. */
  takeEmptied(): GroupNode[] {
    const emptied = [...this.#emptied].filter((group) => this.has(group) && group.children.length === 0);
    this.#emptied.clear();
    return emptied;
  }

  // ------------------------------------------------------------- nodes

  /** Adds a node with all its members. */
  insert(node: Node, place: Place) {
    this.#attach(node, this.#standing(place));
    // What it held when it went may lie elsewhere by now, or be gone.
    if (node.kind === 'group' && node.children.length === 0) this.#emptied.add(node);
    for (const each of membersFirst(node)) this.#enter(each);
    for (const leaf of leavesOf(node)) this.#indexLeaf(leaf);
    const onTop = node.parent === null && node.layer.children.at(-1) === node;
    this.tell(onTop ? { type: 'appended', node } : { type: 'damaged', layer: node.layer, box: node.bounds });
  }

  /** Adds a whole document's nodes at once, each in painting order on top of its layer. */
  load(nodes: readonly { node: Node; layer: LayerNode }[]) {
    const leaves: Leaf[] = [];
    for (const { node, layer } of nodes) {
      const last = layer.children.at(-1);
      if (last && !(node.order > last.order)) node.order = Math.floor(last.order) + 1;
      layer.children.push(node);
      layer.revision++;
      for (const each of withMembers(node)) each.layer = layer;
      listAnew(node);
      for (const each of membersFirst(node)) this.#enter(each);
      for (const leaf of leavesOf(node)) {
        leaf.bounds = leafBounds(leaf, this.#reach);
        if (!isEmpty(leaf.bounds)) leaves.push(leaf);
      }
    }
    this.#index.load(leaves);
    this.tell({ type: 'reset' });
  }

  /** Takes a node that is there off the canvas, with all its members. */
  remove(node: Node) {
    const { layer, bounds } = node;
    this.#detach(node);
    for (const each of withMembers(node)) this.#leave(each);
    for (const leaf of leavesOf(node)) this.#index.remove(leaf);
    this.tell({ type: 'damaged', layer, box: bounds });
  }

  move(node: Node, place: Place) {
    const from = node.layer;
    this.#detach(node);
    for (const each of withMembers(node)) this.#countEraser(each, -1);
    this.#attach(node, this.#standing(place));
    for (const each of withMembers(node)) {
      this.#countEraser(each, 1);
      if (node.layer !== from) this.edited.add(each.id);
    }
    this.edited.add(node.id);
    if (node.layer !== from) this.tell({ type: 'damaged', layer: from, box: node.bounds });
    this.tell({ type: 'damaged', layer: node.layer, box: node.bounds });
  }

  /** Changes that leave the bounds alone. */
  alter<N extends Node>(node: N, fields: Partial<Omit<N, 'id' | 'kind' | 'bounds' | 'wire'>>) {
    Object.assign(node, fields);
    this.edited.add(node.id);
    listAnew(node);
    this.tell({ type: 'damaged', layer: node.layer, box: node.bounds });
  }

  /** Changes after which the leaf may lie elsewhere. */
  reshape(leaf: Leaf, fields: object, live = false) {
    this.refresh(leaf, fields, live);
    this.edited.add(leaf.id);
  }

  /** The same for what no text tells: a brush has come, and the stroke looks different. */
  refresh(leaf: Leaf, fields: object, live = false) {
    const before = leaf.bounds;
    this.#index.remove(leaf);
    this.#countEraser(leaf, -1);
    Object.assign(leaf, fields);
    this.#countEraser(leaf, 1);
    this.#indexLeaf(leaf);
    forgetGroupBounds(leaf.parent);
    this.tell({ type: 'damaged', layer: leaf.layer, box: join(before, leaf.bounds), live, leaf });
  }

  /** More points at the end of a stroke that somebody else is drawing. */
  extend(stroke: StrokeNode, points: Float64Array) {
    this.#index.remove(stroke);
    stroke.points = joinPoints(stroke.points, points);
    stroke.box = join(stroke.box, pointsBox(points));
    this.#indexLeaf(stroke);
    forgetGroupBounds(stroke.parent);
    this.edited.add(stroke.id);
    this.tell({ type: 'grown', stroke, count: points.length / POINT_SIZE });
  }

  name(node: Node, wire: Wire) {
    if (this.#wires.get(node.wire) === node) this.#wires.delete(node.wire);
    node.wire = wire;
    this.#keepWire(node);
    this.edited.add(node.id);
    if (node.parent) this.edited.add(node.parent.id);
  }

  /** Lists tell whose it is; on the canvas nothing needs drawing anew. */
  give(node: Node, owner: string) {
    node.owner = owner;
    this.edited.add(node.id);
    listAnew(node);
    node.layer.revision++;
    this.listChanged();
  }

  // ------------------------------------------------------------- layers

  insertLayer(layer: LayerNode, index = this.layers.length) {
    this.layers.splice(index, 0, layer);
    for (const child of layer.children) {
      for (const each of membersFirst(child)) this.#enter(each);
      for (const leaf of leavesOf(child)) this.#indexLeaf(leaf);
    }
    this.tell({ type: 'layers' });
    const box = layer.children.reduce((all, child) => join(all, child.bounds), NO_BOX as Box);
    if (!isEmpty(box)) this.tell({ type: 'damaged', layer, box });
  }

  /** The layer keeps its nodes, so that it can come back with them. */
  removeLayer(layer: LayerNode) {
    this.layers.splice(this.layers.indexOf(layer), 1);
    for (const child of layer.children) {
      for (const each of withMembers(child)) this.#leave(each);
      for (const leaf of leavesOf(child)) this.#index.remove(leaf);
    }
    this.tell({ type: 'layers' });
  }

  moveLayer(layer: LayerNode, index: number) {
    this.layers.splice(this.layers.indexOf(layer), 1);
    this.layers.splice(Math.max(0, Math.min(index, this.layers.length)), 0, layer);
    this.tell({ type: 'layers' });
  }

  alterLayer(layer: LayerNode, fields: Partial<Omit<LayerNode, 'id' | 'children'>>) {
    Object.assign(layer, fields);
    this.tell({ type: 'layers' });
  }

  /** One new, empty layer in place of everything. */
  reset() {
    for (const id of this.#nodes.keys()) this.edited.add(id);
    this.#nodes.clear();
    this.images.clear();
    this.#wires.clear();
    this.#index.clear();
    this.activeLayer = newLayer('Layer 1');
    this.layers.splice(0, this.layers.length, this.activeLayer);
    this.tell({ type: 'reset' });
  }

  // ------------------------------------------------------------- upkeep

  /** A place whose layer or group has gone since falls back to what is there. */
  #standing(place: Place): Place {
    if (place.parent && this.has(place.parent)) {
      return { ...place, layer: place.parent.layer };
    }
    const layer = this.layers.includes(place.layer) ? place.layer : this.activeLayer;
    if (!place.parent && layer === place.layer) return place;
    return this.placeOnTop(layer);
  }

  #attach(node: Node, { layer, parent, order }: Place) {
    const siblings = siblingsAt({ layer, parent });
    const index = indexOfOrder(siblings, order);
    node.order = siblings[index]?.order === order ? this.placeAt(layer, parent, index + 1).order : order;
    siblings.splice(indexOfOrder(siblings, node.order), 0, node);
    node.parent = parent;
    for (const each of withMembers(node)) each.layer = layer;
    if (parent) this.edited.add(parent.id);
    forgetGroupBounds(parent);
    listAnew(node);
  }

  #detach(node: Node) {
    listAnew(node);
    const siblings = siblingsAt(node);
    const place = indexOfOrder(siblings, node.order);
    siblings.splice(siblings[place] === node ? place : siblings.indexOf(node), 1);
    if (node.parent) this.edited.add(node.parent.id);
    if (node.parent?.children.length === 0) this.#emptied.add(node.parent);
    forgetGroupBounds(node.parent);
  }

  #enter(node: Node) {
    this.#nodes.set(node.id, node);
    if (node.kind === 'image') this.images.add(node);
    this.#keepWire(node);
    this.edited.add(node.id);
    this.#countEraser(node, 1);
  }

  #keepWire(node: Node) {
    if (!node.wire) return;
    this.#wires.set(node.wire, node);
    skipWire(node.wire);
  }

  #leave(node: Node) {
    this.#nodes.delete(node.id);
    if (node.kind === 'image') this.images.delete(node);
    if (this.#wires.get(node.wire) === node) this.#wires.delete(node.wire);
    this.edited.add(node.id);
    this.#countEraser(node, -1);
  }

  #countEraser(node: Node, by: number) {
    if (node.kind !== 'stroke' || !node.isEraser) return;
    this.#erasers.set(node.layer, (this.#erasers.get(node.layer) ?? 0) + by);
  }

  #indexLeaf(leaf: Leaf) {
    leaf.bounds = leafBounds(leaf, this.#reach);
    if (!isEmpty(leaf.bounds)) this.#index.insert(leaf);
  }
}
