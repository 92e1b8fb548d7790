/*
 * Checks the edits of the layer list by two promises: the tree gets the expected form, and
 * whatever an edit doesn't touch stays the very same object. Small builders make layers from
 * items, and `shapes` reduces the result to nested ids for comparison. `toBe` tests identity,
 * `toEqual` only content.
 */
import { expect, test } from 'vitest';
import {
  appendNewLayer,
  duplicateItemAfter,
  groupItemsIntoNew,
  type LayerItem,
  type LayerRecord,
  moveItemOutOfGroupOnLayers,
  patchItem,
  patchLayer,
  removeItemFromLayers,
  removeLayerFromLayers,
} from './layerModel';

const stroke = (id: number): LayerItem => ({ id, type: 'stroke', visible: true, locked: false, opacity: 0.5 });
const group = (id: number, ...children: LayerItem[]): LayerItem => ({ ...stroke(id), type: 'group', children });

/**
 * Layers get the ids 1, 2 and so on by position. Items may carry the same numbers, since edits
 * look for layers and items separately.
 */
function layersOf(...children: LayerItem[][]): LayerRecord[] {
  const layers = children.reduce<LayerRecord[]>((list, _, place) => appendNewLayer(list, place + 1, 'Layer'), []);
  return layers.map((layer, place) => ({ ...layer, children: children[place]! }));
}

/**
 * A plain item is its id, a group a list led by its own id; an emptied group is thus `[8]`, not 8.
 */
type Shape = number | [number, ...Shape[]];
const shape = ({ id, children }: LayerItem): Shape => (children ? [id, ...children.map(shape)] : id);
const shapes = (layers: LayerRecord[]) => layers.map(({ children }) => children.map(shape));

// In the first case members 2 and 4 stand at 1 and 3, so the group goes to 3 - 1 = 2 among the
// remaining 1, 3, 5. In the second, 3 is left alone and takes the place of group 9, with 2 right
// after it.
test.each<[string, LayerItem[], (layers: LayerRecord[]) => LayerRecord[], Shape[]]>([
  [
    'a group takes the place of its last member',
    [1, 2, 3, 4, 5].map(stroke),
    (layers) => groupItemsIntoNew(layers, new Set([2, 4]), 9),
    [1, 3, [9, 2, 4], 5],
  ],
  [
    'a group left with one member dissolves',
    [stroke(1), group(9, stroke(2), stroke(3)), stroke(4)],
    (layers) => moveItemOutOfGroupOnLayers(layers, 2, 9),
    [1, 3, 2, 4],
  ],
  [
    'an item leaves a larger group to stand after it',
    [stroke(1), group(9, stroke(2), stroke(3), stroke(4)), stroke(5)],
    (layers) => moveItemOutOfGroupOnLayers(layers, 3, 9),
    [1, [9, 2, 4], 3, 5],
  ],
  [
    'a copy stands right after its source, also inside groups',
    [group(9, stroke(1), stroke(2))],
    (layers) => duplicateItemAfter(layers, 1, 7),
    [[9, 1, 7, 2]],
  ],
  [
    'a removed group takes its members along',
    [stroke(1), group(8, group(9, stroke(2)))],
    (layers) => removeItemFromLayers(layers, 9),
    [1, [8]],
  ],
])('%s', (_, items, edit, expected) => {
  const layers = layersOf(items, [stroke(100)]);
  const next = edit(layers);
  expect(shapes(next)).toEqual([expected, [100]]);
  // The edit must not write into the list it was given.
  expect(shapes(layers)[0]).toEqual(items.map(shape));
  expect(next[1]).toBe(layers[1]);
});

test('a change copies only the path down to it', () => {
  const layers = layersOf([stroke(1), group(8, stroke(2), group(9, stroke(3), stroke(4)))], [stroke(5)]);
  const next = patchItem(layers, 3, 'visible', false);
  // Leads through group 8 to the children of group 9, two levels below the layer.
  const inner = (list: LayerRecord[]) => list[0]!.children[1]!.children![1]!.children!;
  expect(inner(next)[0]).toEqual({ ...stroke(3), visible: false });
  expect(inner(next)[1]).toBe(inner(layers)[1]);
  expect(next[0]!.children[0]).toBe(layers[0]!.children[0]);
  expect(next[1]).toBe(layers[1]);
  expect(patchLayer(layers, 2, 'blendMode', 3)[1]!.blend_mode).toBe(3);
});

test('an edit that changes nothing gives the very same list', () => {
  const layers = layersOf([stroke(1), group(9, stroke(2), stroke(3))], [stroke(4)]);
  // Each edit fails for its own reason: an id already taken or not found, a field that can't be
  // patched, a value already set, a group as the source of a copy, members in two layers, a single
  // member, or an item outside the group.
  const edits = [
    appendNewLayer(layers, 2, 'Again'),
    removeLayerFromLayers(layers, 3),
    patchLayer(layers, 1, 'parent_id', 2),
    patchLayer(layers, 1, 'visible', true),
    patchItem(layers, 1, 'name', 'x'),
    patchItem(layers, 2, 'locked', false),
    removeItemFromLayers(layers, 7),
    duplicateItemAfter(layers, 9, 10),
    groupItemsIntoNew(layers, new Set([1, 4]), 10),
    groupItemsIntoNew(layers, new Set([1]), 10),
    moveItemOutOfGroupOnLayers(layers, 1, 9),
  ];
  for (const result of edits) expect(result).toBe(layers);
});
