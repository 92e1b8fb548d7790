/** Layers as the engine lists them, and edits of such a list that show at once, before the engine reports its own again. */
import type { LayerRecord as EngineLayerRecord, LayerItem } from '#/native-package';
import { BLEND_MODE, type CodeOf } from '#/native-package/engineCodes';

export const LayerBlendMode = BLEND_MODE;
/** Layers bring it from files and peers. */
export type LayerBlendMode = number;

export const BLEND_MODE_LABELS: Readonly<Record<LayerBlendMode, string>> = {
  [LayerBlendMode.Normal]: 'Normal',
  [LayerBlendMode.Multiply]: 'Multiply',
  [LayerBlendMode.Screen]: 'Screen',
  [LayerBlendMode.Overlay]: 'Overlay',
  [LayerBlendMode.Darken]: 'Darken',
  [LayerBlendMode.Lighten]: 'Lighten',
  [LayerBlendMode.ColorDodge]: 'Color Dodge',
  [LayerBlendMode.ColorBurn]: 'Color Burn',
  [LayerBlendMode.HardLight]: 'Hard Light',
  [LayerBlendMode.SoftLight]: 'Soft Light',
  [LayerBlendMode.Difference]: 'Difference',
  [LayerBlendMode.Exclusion]: 'Exclusion',
} satisfies Record<CodeOf<typeof BLEND_MODE>, string>;

export const BLEND_MODE_LIST = Object.keys(BLEND_MODE_LABELS).map(Number) as LayerBlendMode[];

export type { LayerItem };

/** Groups of layers and the layers inside them stand in the same flat list, tied together by `parent_id`. */
export interface LayerRecord extends Omit<EngineLayerRecord, 'parent_id' | 'is_group'> {
  parent_id?: number;
  is_group: boolean;
  /** Names it in a room; saved drawings keep it. */
  wire?: string;
}

type Layers = LayerRecord[];

/** Each entry replaced by what `change` makes of it (null = gone); the very same list when nothing changed. */
function mapList<T>(list: T[], change: (entry: T) => T | null): T[] {
  let changed = false;
  const next = list.flatMap((entry) => {
    const result = change(entry);
    if (result !== entry) changed = true;
    return result === null ? [] : [result];
  });
  return changed ? next : list;
}

/** `Array.prototype.toSpliced`, which the phone's script engine may lack. */
const spliced = <T>(list: T[], at: number, dropped: number, ...added: T[]): T[] => [
  ...list.slice(0, at),
  ...added,
  ...list.slice(at + dropped),
];

const withChildren = <T extends { children?: LayerItem[] }>(parent: T, children: LayerItem[]): T =>
  children === parent.children ? parent : { ...parent, children };

/** Every item below a record, at any depth; what `change` has changed or dropped is not searched further. */
function mapItems(items: LayerItem[], change: (item: LayerItem) => LayerItem | null | undefined): LayerItem[] {
  return mapList(items, (item) => {
    const result = change(item);
    if (result !== undefined) return result;
    return item.children ? withChildren(item, mapItems(item.children, change)) : item;
  });
}

const mapChildren = (layers: Layers, change: (items: LayerItem[]) => LayerItem[]) =>
  mapList(layers, (layer) => withChildren(layer, change(layer.children)));

export function appendNewLayer(layers: Layers, id: number, name: string, isGroup = false): Layers {
  if (layers.some((layer) => layer.id === id)) return layers;
  const layer: LayerRecord = {
    id,
    name,
    visible: true,
    locked: false,
    opacity: 1,
    blend_mode: LayerBlendMode.Normal,
    parent_id: 0,
    is_group: isGroup,
    has_erasers: false,
    active: false,
    children: [],
  };
  return [...layers, layer];
}

export const removeLayerFromLayers = (layers: Layers, id: number): Layers =>
  mapList(layers, (layer) => (layer.id === id ? null : layer));

/** The engine says "blendMode", the panel "blend_mode". */
const LAYER_FIELDS = new Map<string, keyof LayerRecord>([
  ['visible', 'visible'],
  ['locked', 'locked'],
  ['opacity', 'opacity'],
  ['name', 'name'],
  ['blendMode', 'blend_mode'],
  ['blend_mode', 'blend_mode'],
]);

export function patchLayer(layers: Layers, id: number, property: string, value: unknown): Layers {
  const field = LAYER_FIELDS.get(property);
  if (!field) return layers;
  return mapList(layers, (layer) => (layer.id !== id || layer[field] === value ? layer : { ...layer, [field]: value }));
}

export type ItemChange = Partial<Pick<LayerItem, 'visible' | 'locked' | 'opacity'>>;

/** Many items at once take no longer than one. */
export function patchItems(layers: Layers, changes: ReadonlyMap<number, ItemChange>): Layers {
  const patch = (item: LayerItem): LayerItem => {
    const change = changes.get(item.id) ?? {};
    const isSame = Object.entries(change).every(([field, value]) => item[field as keyof LayerItem] === value);
    const patched = isSame ? item : { ...item, ...change };
    return patched.children ? withChildren(patched, mapList(patched.children, patch)) : patched;
  };
  return mapChildren(layers, (items) => mapList(items, patch));
}

/** Whatever else the engine tells of an item, the list doesn't show. */
export const itemChange = (property: string, value: unknown): ItemChange =>
  ['visible', 'locked', 'opacity'].includes(property) ? { [property]: value } : {};

export const patchItem = (layers: Layers, id: number, property: string, value: unknown): Layers =>
  patchItems(layers, new Map([[id, itemChange(property, value)]]));

export const removeItemsFromLayers = (layers: Layers, ids: ReadonlySet<number>): Layers =>
  mapChildren(layers, (items) => mapItems(items, (item) => (ids.has(item.id) ? null : undefined)));

export const removeItemFromLayers = (layers: Layers, id: number): Layers =>
  removeItemsFromLayers(layers, new Set([id]));

/** Groups are not copied. */
export function duplicateItemAfter(layers: Layers, sourceId: number, newId: number): Layers {
  const insert = (items: LayerItem[]): LayerItem[] => {
    const at = items.findIndex(({ id }) => id === sourceId);
    if (at < 0) return mapList(items, (item) => (item.children ? withChildren(item, insert(item.children)) : item));
    const { type, visible, locked, opacity } = items[at]!;
    if (type === 'group') return items;
    return spliced(items, at + 1, 0, { id: newId, type, visible, locked, opacity });
  };
  return mapChildren(layers, insert);
}

/** Only items that lie directly in one layer; the group takes the place of the last of them. */
export function groupItemsIntoNew(layers: Layers, ids: ReadonlySet<number>, groupId: number): Layers {
  if (ids.size < 2) return layers;
  const isMember = ({ id }: LayerItem) => ids.has(id);
  const home = layers.find(({ children }) => children.filter(isMember).length === ids.size);
  if (!home?.id) return layers;
  const members = home.children.filter(isMember);
  const others = home.children.filter((item) => !isMember(item));
  const place = home.children.indexOf(members.at(-1)!) - (members.length - 1);
  const group: LayerItem = {
    id: groupId,
    type: 'group',
    visible: true,
    locked: false,
    opacity: 1,
    children: members,
  };
  return mapList(layers, (layer) =>
    layer === home ? { ...layer, children: spliced(others, place, 0, group) } : layer,
  );
}

/** Only groups that lie directly in a layer. A group left with one member dissolves. */
export function moveItemOutOfGroupOnLayers(layers: Layers, itemId: number, groupId: number): Layers {
  return mapChildren(layers, (items) => {
    const at = items.findIndex(({ id, type }) => id === groupId && type === 'group');
    const group = items[at];
    const item = group?.children?.find(({ id }) => id === itemId);
    if (!group || !item) return items;
    const rest = group.children!.filter((member) => member !== item);
    return spliced(items, at, 1, ...(rest.length === 1 ? rest : [{ ...group, children: rest }]), item);
  });
}
