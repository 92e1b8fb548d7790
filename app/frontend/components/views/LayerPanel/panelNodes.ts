/** The layer list as the tree that the layers panel shows. */
import type { LayerItem, LayerRecord } from '#/lib/layers/layerModel';
import { remember } from './lookups';

export interface LayerPanelNode {
  id: string;
  name: string;
  __kind: 'layer';
  __layer: LayerRecord;
  children: ItemPanelNode[];
}

export interface ItemPanelNode {
  id: string;
  __kind: 'item';
  __item: LayerItem;
  __layerId: number;
  /** Of an item inside a group. */
  __parentGroupId?: number;
  /** Of a group that has any. */
  children?: ItemPanelNode[];
}

export type PanelNode = LayerPanelNode | ItemPanelNode;

export const layerNodeId = (layerId: number) => `layer-${layerId}`;
export const itemNodeId = (itemId: number) => `item-${itemId}`;

/** The numbers behind the node ids of one kind, in their order. */
export const idsOf = (kind: PanelNode['__kind'], nodeIds: readonly string[]): number[] =>
  nodeIds.filter((id) => id.startsWith(`${kind}-`)).map((id) => Number(id.slice(kind.length + 1)));

/** Layers inside groups of layers are not shown. */
export const isTopLayer = (layer: LayerRecord) => !layer.parent_id;

function itemNode(item: LayerItem, layerId: number, parentGroupId?: number): ItemPanelNode {
  const node: ItemPanelNode = { id: itemNodeId(item.id), __kind: 'item', __item: item, __layerId: layerId };
  if (parentGroupId !== undefined) node.__parentGroupId = parentGroupId;
  if (item.children?.length) node.children = item.children.map((child) => itemNode(child, layerId, item.id));
  return node;
}

const layerNode = remember((layer: LayerRecord): LayerPanelNode => {
  // An engine may list a group's members beside it too.
  const grouped = new Set(
    layer.children.flatMap(({ type, children }) => (type === 'group' && children ? children.map(({ id }) => id) : [])),
  );
  return {
    id: layerNodeId(layer.id),
    name: layer.name,
    __kind: 'layer',
    __layer: layer,
    children: layer.children.filter(({ id }) => !grouped.has(id)).map((item) => itemNode(item, layer.id)),
  };
});

export const buildPanelTree = (layers: readonly LayerRecord[]): LayerPanelNode[] =>
  layers.filter(isTopLayer).map(layerNode);

export interface ItemPosition {
  layerId: number;
  /** 0: directly in the layer. */
  groupId: number;
  index: number;
}

type Located = readonly [item: LayerItem, position: ItemPosition];

/** Every item, a group's members right after it. */
function* everyItem(layers: readonly LayerRecord[]): Generator<Located> {
  function* walk(items: readonly LayerItem[], layerId: number, groupId: number): Generator<Located> {
    for (const [index, item] of items.entries()) {
      yield [item, { layerId, groupId, index }];
      if (item.children) yield* walk(item.children, layerId, item.id);
    }
  }
  for (const { id, children } of layers) yield* walk(children, id, 0);
}

function find(id: number, layers: readonly LayerRecord[]): Located | null {
  for (const located of everyItem(layers)) if (located[0].id === id) return located;
  return null;
}

export const findItemById = (layers: readonly LayerRecord[], id: number): LayerItem | undefined =>
  find(id, layers)?.[0];
export const findItemPosition = (id: number, layers: readonly LayerRecord[]): ItemPosition | null =>
  find(id, layers)?.[1] ?? null;

/** For whoever asks about many items. */
export const indexItems = remember(
  (layers: readonly LayerRecord[]): ReadonlyMap<number, Located> =>
    new Map([...everyItem(layers)].map((located) => [located[0].id, located])),
);
