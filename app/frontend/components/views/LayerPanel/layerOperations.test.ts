/*
 * Runs the panel's operations against an engine made by `createEngine`, with sending to peers and
 * toast warnings mocked. An operation changes `layerMirror` at once; `sync` then replaces the
 * mirror with the engine's own list, so looking at `shown()` on both sides of it tells whether the
 * two agree. Before each test the same drawing is built anew, along with a plain `state` object
 * that the operations read and change through callbacks.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { toast } from '#/components/ui/toast/toast';
import { shipLayerOp } from '#/lib/collab/roomTools';
import { captureSelectionFrom } from '#/lib/drawingDocument/capture';
import type { LayerItem } from '#/lib/layers/layerModel';
import type { VynEngine } from '#/native-package';
import { collabStore } from '#/state/collab/collabStore';
import { layerMirror, setLayers } from '#/state/layerPanelStore';
import { createEngine } from '../../../../../host/engine/createEngine';
import { addStroke } from '../../../../../host/engine/testKit';
import { buildItemLabels, type DupRelations } from './itemLabels';
import { createLayerOperations, type LayerOperations, type PanelState } from './layerOperations';
import { findItemById, itemNodeId, layerNodeId } from './panelNodes';

// Vitest hoists this above the imports, so the operations under test get the mocked module too.
vi.mock('#/lib/collab/roomTools');

let engine: VynEngine;
let panel: LayerOperations;
let state: PanelState;
let relations: DupRelations;
/** By the names of the tests: a, b and c directly on the first layer, d and e in a group there, f on the second. */
let ids: Record<string, number>;

/** As the canvas does when the engine tells of its layers. */
const sync = () => setLayers(JSON.parse(engine.getLayersJson()));

/**
 * A group is a list with its own name first: `['group', 'd', 'e']`.
 */
type Shape = string | [string, ...Shape[]];
/**
 * Whatever a test creates has no entry in `ids` and is called "new".
 */
const nameOf = (id: number) => Object.keys(ids).find((name) => ids[name] === id) ?? 'new';
const shapeOf = ({ id, children }: LayerItem): Shape =>
  children ? [nameOf(id), ...children.map(shapeOf)] : nameOf(id);
/**
 * One list for each layer, without the layer's name; an empty layer gives `[]`.
 */
const shown = () => layerMirror.layers.map((layer) => layer.children.map(shapeOf));

beforeEach(() => {
  vi.clearAllMocks();
  vi.spyOn(toast, 'warning').mockReturnValue('');
  collabStore.setState({ isInRoom: false, localUserId: null, hostId: null });
  engine = createEngine();
  engine.setLayerTreeDetail!(true);
  const one = engine.activeLayerId();
  // The order of creation sets both the stacking and the numbers in labels: c comes last here, so
  // the group of d and e ends up between b and c, and b is stroke #2.
  ids = Object.fromEntries(['a', 'b', 'd', 'e', 'c'].map((name) => [name, addStroke(engine)]));
  engine.selectionAddItem(ids.d);
  engine.selectionAddItem(ids.e);
  ids.group = engine.groupSelectedItems();
  // The new layer becomes the one that is drawn on, so f lands there.
  const two = engine.createLayer('Sketch');
  ids = { ...ids, one, two, f: addStroke(engine) };
  state = { clipboard: null, checkedIds: [], activeLayerId: two };
  relations = new Map();
  panel = createLayerOperations({
    getEngine: () => engine,
    getState: () => state,
    setClipboard: (clipboard) => Object.assign(state, { clipboard }),
    setCheckedIds: (checkedIds) => Object.assign(state, { checkedIds }),
    // Takes a function of the old relations, so copies made in a row build on one another.
    setRelations: (change) => {
      relations = change(relations);
    },
    expand: () => {},
    animate: () => {},
  });
  sync();
  // Checks the starting drawing itself, so that a change in the engine's setup shows here and not
  // as a puzzling result later.
  expect(shown()).toEqual([['a', 'b', ['group', 'd', 'e'], 'c'], ['f']]);
});

/**
 * For items only, and in place of what was checked before; layers need `layerNodeId`.
 */
const check = (...names: string[]) => Object.assign(state, { checkedIds: names.map((name) => itemNodeId(ids[name])) });

// The actions are functions because the table is built before `beforeEach` has filled `ids`.
// Moving d out leaves a group of one, which dissolves: e takes the group's place and d follows it.
test.each<[string, () => void, Shape[][]]>([
  ['delete an item', () => panel.onDeleteItem(ids.b), [['a', ['group', 'd', 'e'], 'c'], ['f']]],
  ['duplicate', () => panel.onCopyItem(ids.a), [['a', 'new', 'b', ['group', 'd', 'e'], 'c'], ['f']]],
  ['out of a group of two', () => panel.onMoveOutOfGroup(ids.d, ids.group), [['a', 'b', 'e', 'd', 'c'], ['f']]],
  [
    'group',
    () => {
      check('a', 'c');
      panel.onGroupChecked();
    },
    [['b', ['group', 'd', 'e'], ['new', 'a', 'c']], ['f']],
  ],
  ['delete a layer', () => panel.onDeleteLayer(ids.one), [['f']]],
  ['new layer', () => panel.onNewLayer(), [['a', 'b', ['group', 'd', 'e'], 'c'], ['f'], []]],
  [
    'delete a layer and an item that is checked with it',
    () => {
      check('f', 'a');
      // Added after `check`, which would overwrite it. f lies on this layer and is checked as
      // well, so it is covered twice.
      Object.assign(state, { checkedIds: [layerNodeId(ids.two), ...state.checkedIds] });
      panel.onDeleteChecked();
    },
    [['b', ['group', 'd', 'e'], 'c']],
  ],
])('%s: shows at once what the engine then makes of it', (_, act, result) => {
  act();
  expect(shown()).toEqual(result);
  sync();
  expect(shown()).toEqual(result);
  // One step takes all of it back, but for a new layer.
  engine.undoLayerOp!();
  sync();
  // Only the case of the new layer ends with three layers, and it is left out here.
  if (result.length < 3) expect(shown()).toEqual([['a', 'b', ['group', 'd', 'e'], 'c'], ['f']]);
});

test('what is cut goes where it is pasted, but never into itself', () => {
  panel.onCutItem(ids.group);
  // d is inside the cut group, so nothing moves. The clipboard stays filled, which is why the next
  // paste needs no second cut.
  panel.onPasteAbove(ids.d);
  sync();
  expect(shown()[0]).toEqual(['a', 'b', ['group', 'd', 'e'], 'c']);
  panel.onPasteAbove(ids.a);
  sync();
  expect([shown()[0], state.clipboard]).toEqual([[['group', 'd', 'e'], 'a', 'b', 'c'], null]);
  panel.onCutItem(ids.a);
  panel.onPasteBelow(ids.d);
  sync();
  // Below means the next place in the same list: a lands after d, inside the group.
  expect(shown()[0]).toEqual([['group', 'd', 'a', 'e'], 'b', 'c']);
  panel.onCutItem(ids.d);
  panel.onPasteToLayer(ids.two);
  sync();
  expect(shown()).toEqual([
    [['group', 'a', 'e'], 'b', 'c'],
    ['f', 'd'],
  ]);
  // f holds index 0 on that layer, so peers are told 1 for d.
  expect(vi.mocked(shipLayerOp).mock.lastCall).toEqual([{ op: 'moveItem', layer: ids.two, item: ids.d, index: 1 }]);
});

test('a checked group stands for its members', () => {
  check('group', 'd', 'e');
  panel.onOpacity(0.5);
  sync();
  const opacity = (name: string) => findItemById(layerMirror.layers, ids[name])!.opacity;
  // The group alone takes the opacity; its members keep 1 although they are checked too.
  expect(['group', 'd', 'e', 'a'].map(opacity)).toEqual([0.5, 1, 1, 1]);
  expect(panel.shownOpacity()).toBe(0.5);
  // Group, d and e amount to a single thing here, so no further group is put around them.
  panel.onGroupChecked();
  sync();
  expect(shown()[0]).toEqual(['a', 'b', ['group', 'd', 'e'], 'c']);
});

test('of what is selected, only what is deleted leaves the selection, all at once', () => {
  const selections: number[][] = [];
  // Records each selection the engine reports; the latest one then serves as the current
  // selection.
  engine.setOnEvent((name, text) => name === 'selectionChanged' && selections.push(JSON.parse(text).ids));
  captureSelectionFrom(() => selections.at(-1)!);
  engine.selectItems!([ids.a, ids.b, ids.c]);
  check('a', 'c');
  panel.onDeleteChecked();
  // The first entry is the selecting, the second the deletion. Removing a and c one after the
  // other would leave a state such as b and c in between.
  expect(selections).toEqual([[ids.a, ids.b, ids.c], [ids.b]]);
});

test('the last layer stays, here and for peers', () => {
  Object.assign(state, { checkedIds: [ids.one, ids.two].map(layerNodeId) });
  panel.onDeleteChecked();
  expect(shown()).toEqual([['f']]);
  panel.onDeleteLayer(ids.two);
  expect(shown()).toEqual([['f']]);
  // One warning comes from deleting what is checked, the other from deleting the layer directly.
  expect(vi.mocked(toast.warning).mock.calls.flat()).toEqual(Array(2).fill("The last layer can't be deleted"));
  expect(vi.mocked(shipLayerOp).mock.calls).toEqual([[{ op: 'remove', layer: ids.one }]]);
});

// The highest number in a name of the exact form "Layer n" leads to the next: 7 gives 8, and
// "Layer 07" counts as 7. Lower case, a trailing word or a missing number don't count. Four layers
// without any number give 5.
test.each([
  [['Layer 1', 'Layer 7', 'Sketch'], 'Layer 8'],
  [['Layer 07', 'layer 9', 'Layer 9 copy', 'Layer'], 'Layer 8'],
  [['a', 'b', 'c', 'd'], 'Layer 5'],
])('beside %j a new layer is called %s', (names, name) => {
  const [layer] = layerMirror.layers;
  // Only the mirror gets these names; the engine keeps its two layers.
  setLayers(names.map((each, id) => ({ ...layer, id: id + 1, name: each })));
  panel.onNewLayer();
  expect(vi.mocked(shipLayerOp).mock.lastCall).toMatchObject([{ op: 'create', name, index: names.length }]);
});

test('a name that was typed for a layer comes too late when that is gone', () => {
  panel.onDeleteLayer(ids.two);
  // Forgets the call for the deletion, so that the next check is about the renaming alone.
  vi.mocked(shipLayerOp).mockClear();
  panel.onRenameLayer(ids.two, 'Sky');
  expect(shipLayerOp).not.toHaveBeenCalled();
  panel.onRenameLayer(ids.one, 'Sky');
  expect(shipLayerOp).toHaveBeenCalledWith({ op: 'rename', layer: ids.one, name: 'Sky' });
});

test('a guest of a room changes the looks of layers and what is theirs, and no order', () => {
  engine.setItemOwner!(ids.b, 'me');
  engine.setItemOwner!(ids.a, 'host');
  sync();
  const before = shown();
  collabStore.setState({ isInRoom: true, localUserId: 'me', hostId: 'host' });
  // Refused one by one: deleting a layer, then copying and cutting even the guest's own b, moving
  // d, and deleting the host's a.
  panel.onDeleteLayer(ids.one);
  panel.onCopyItem(ids.b);
  panel.onCutItem(ids.b);
  panel.onMoveOutOfGroup(ids.d, ids.group);
  panel.onDeleteItem(ids.a);
  expect([shown(), state.clipboard]).toEqual([before, null]);
  // Of these three only b belongs to the guest, so it alone is deleted.
  Object.assign(state, { checkedIds: [layerNodeId(ids.one), itemNodeId(ids.a), itemNodeId(ids.b)] });
  panel.onDeleteChecked();
  panel.onRenameLayer(ids.one, 'Mine');
  sync();
  expect(shown()[0]).toEqual(['a', ['group', 'd', 'e'], 'c']);
  expect(layerMirror.layers[0].name).toBe('Mine');
});

test('copies are called after their source, and not counted', () => {
  const label = (id: number) => buildItemLabels(layerMirror.layers, relations)(id, 'stroke');
  // Has to be worked out before copying: the copies take the next three item ids in turn.
  const [first, second, third] = [1, 2, 3].map((n) => engine.peekNextItemId() + n - 1);
  panel.onCopyItem(ids.b);
  panel.onCopyItem(ids.b);
  panel.onCopyItem(first);
  sync();
  const last = addStroke(engine);
  sync();
  // `last` is the tenth stroke by id; less the three copies, that makes #7.
  expect([ids.f, ids.b, first, second, third, last].map(label)).toEqual([
    'stroke #6',
    'stroke #2',
    'stroke #2[1]',
    'stroke #2[2]',
    'stroke #2[1][1]',
    'stroke #7',
  ]);
  // No `sync` is needed, as labels read the mirror. With b gone its copy has no source to be named
  // after, and f moves from #6 to #5.
  panel.onDeleteItem(ids.b);
  expect([first, ids.f].map(label)).toEqual(['?[1]', 'stroke #5']);
});
