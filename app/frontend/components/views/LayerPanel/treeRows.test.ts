/*
 * Checks which rows a tree yields for a set of unfolded ids, and how a toggled check spreads
 * through it. The trees are made by the real model and panel builders from tiny items, so the node
 * ids are the prefixed ones, such as layer-1 and item-9.
 */
import { expect, test } from 'vitest';
import { appendNewLayer, type LayerItem } from '#/lib/layers/layerModel';
import { buildPanelTree } from './panelNodes';
import { flattenTree, toggleCheck } from './treeRows';

const stroke = (id: number): LayerItem => ({ id, type: 'stroke', visible: true, locked: false, opacity: 1 });
const group = (id: number, ...children: LayerItem[]): LayerItem => ({ ...stroke(id), type: 'group', children });
const treeOf = (...children: LayerItem[]) =>
  buildPanelTree(appendNewLayer([], 1, 'Layer').map((layer) => ({ ...layer, children })));

// The layer itself is always a row. With 24 items, just at FOLD_THRESHOLD, all stay in the list as
// hidden rows, 1 + 24 = 25; one more item and only the layer's row is left.
test.each([
  [24, 25, 24],
  [25, 1, 0],
])('a folded layer of %i items has %i rows, %i of them hidden', (count, rows, hidden) => {
  const tree = treeOf(...Array.from({ length: count }, (_, i) => stroke(i + 1)));
  const flat = flattenTree(tree, new Set());
  expect([flat.length, flat.filter((row) => row.hidden).length]).toEqual([rows, hidden]);
  expect(flattenTree(tree, new Set(['layer-1'])).filter((row) => !row.hidden)).toHaveLength(count + 1);
});

test('an item that is listed beside its group too is shown once', () => {
  const rows = flattenTree(treeOf(stroke(2), group(9, stroke(2), stroke(3))), new Set(['layer-1', 'item-9']));
  expect(rows.map(({ node, level }) => [node.id, level])).toEqual([
    ['layer-1', 0],
    ['item-9', 1],
    ['item-2', 2],
    ['item-3', 2],
  ]);
});

test('checks spread down to everything below and up while all below is checked', () => {
  const tree = treeOf(stroke(2), group(9, stroke(3), stroke(4)));
  let checked: string[] = [];
  const toggle = (id: string) => {
    checked = toggleCheck(checked, id, tree);
    return checked;
  };
  expect(toggle('layer-1')).toEqual(['layer-1', 'item-2', 'item-9', 'item-3', 'item-4']);
  expect(toggle('item-3')).toEqual(['item-2', 'item-4']);
  // The order counts here: a Set keeps the order of insertion, so what was unchecked and checked
  // again comes last, the item first and then its ancestors from the inside out.
  expect(toggle('item-3')).toEqual(['item-2', 'item-4', 'item-3', 'item-9', 'layer-1']);
});
