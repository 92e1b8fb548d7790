/**
 * What the layers panel does to layers and items. An edit shows in the panel at once; the engine's own list, which follows,
 * takes its place.
 */
import { toast } from '#/components/ui/toast/toast';
import { selectItems } from '#/lib/canvas/selectItems';
import { ensureLayerWire, shipLayerOp } from '#/lib/collab/roomTools';
import { selectedItems } from '#/lib/drawingDocument/capture';
import {
  appendNewLayer,
  duplicateItemAfter,
  groupItemsIntoNew,
  LayerBlendMode,
  type LayerItem,
  type LayerRecord,
  moveItemOutOfGroupOnLayers,
  patchItem,
  patchItems,
  patchLayer,
  removeItemFromLayers,
  removeItemsFromLayers,
  removeLayerFromLayers,
} from '#/lib/layers/layerModel';
import type { LayerOp } from '#/lib/layers/layerOp';
import type { Flag, VynEngine } from '#/native-package';
import { collabStore } from '#/state/collab/collabStore';
import type { PanelClipboard } from '#/state/LayerPanelContext';
import { layerMirror, setLayers, storeActiveLayerId } from '#/state/layerPanelStore';
import type { DupRelations } from './itemLabels';
import { findItemById, findItemPosition, idsOf, indexItems, layerNodeId } from './panelNodes';
import { canEdit, isGuestOfRoom } from './roomRules';

/** The panel's own state, as it is at this moment. */
export interface PanelState {
  clipboard: PanelClipboard | null;
  checkedIds: readonly string[];
  activeLayerId: number;
}

/**
 * Operations fetch the engine and the state through these functions each time they run, so one set
 * of operations stays right while the panel's state changes. The engine may be null, and each
 * operation that needs it has to cope with that.
 */
export interface PanelTools {
  getEngine(): VynEngine | null;
  getState(): PanelState;
  setClipboard(clipboard: PanelClipboard | null): void;
  setCheckedIds(ids: string[]): void;
  setRelations(change: (relations: DupRelations) => DupRelations): void;
  expand(nodeId: string): void;
  /** The next change of the list moves. */
  animate(): void;
}

export type LayerOperations = ReturnType<typeof createLayerOperations>;

const flag = (on: boolean): Flag => (on ? 1 : 0);

/** The item and all that it holds. */
export function idsWithin({ id, children = [] }: LayerItem, ids = new Set<number>()): Set<number> {
  // One set goes down through the whole recursion; a caller that passes none gets a fresh one. For
  // a group 7 that holds 8 and 9 the answer is 7, 8 and 9.
  ids.add(id);
  for (const child of children) idsWithin(child, ids);
  return ids;
}

function nextLayerName(layers: readonly LayerRecord[]): string {
  // A name of any other form counts as 0. The list's length takes part too: "Layer 1", "Sky" and
  // "Layer 5" give max(3, 1, 0, 5) + 1, so "Layer 6", and an empty list gives "Layer 1".
  const numbers = layers.map(({ name }) => Number(/^Layer (\d+)$/.exec(name)?.[1] ?? 0));
  return `Layer ${Math.max(layers.length, ...numbers) + 1}`;
}

export function createLayerOperations(tools: PanelTools) {
  const { getEngine, getState, setClipboard, setCheckedIds, expand, animate } = tools;
  // Several operations can run before the panel renders again.
  const layers = () => layerMirror.layers;
  const canReorder = () => !isGuestOfRoom(collabStore.getState());

  function canEditItemById(id: number): boolean {
    const room = collabStore.getState();
    if (!isGuestOfRoom(room)) return true;
    const item = findItemById(layers(), id);
    // An id that the list doesn't hold passes for a guest too, as there is no owner to compare.
    // toggleItem still stops then, because its own search finds nothing.
    return !item || canEdit(room, item);
  }

  /** The checked items that may be changed, in that order, without those inside others of them: a group stands for all. */
  function checkedItems(): number[] {
    const items = indexItems(layers());
    const room = collabStore.getState();
    // Checked ids can outlive their items, so `has` must come first: it makes the lookups here and
    // below sure to find an entry.
    const ids = idsOf('item', getState().checkedIds).filter((id) => items.has(id) && canEdit(room, items.get(id)![0]));
    // Made of the editable ids only. If a guest checks someone else's group and an own item inside
    // it, the group drops out and the item still counts.
    const wanted = new Set(ids);
    // Climbs from group to group up to the layer, where groupId is 0. With 7 holding 8 and 8
    // holding 9, checking 7 and 9 leaves only 7, though 8 itself isn't checked.
    const isInAnother = (id: number): boolean => {
      const { groupId } = items.get(id)![1];
      return groupId !== 0 && (wanted.has(groupId) || isInAnother(groupId));
    };
    return ids.filter((id) => !isInAnother(id));
  }

  // The common path of a layer's edits: the list first, then the engine, then the op for the room.
  // `value`, `change` and `op` must all carry the same new value, as nothing here compares them.
  // Without an engine the list still changes and the op is still handed on.
  function setLayer(
    layer: number,
    field: keyof LayerRecord,
    value: unknown,
    change: (engine: VynEngine) => void,
    op: LayerOp,
  ) {
    setLayers((list) => patchLayer(list, layer, field, value));
    const engine = getEngine();
    if (engine) change(engine);
    shipLayerOp(op);
  }

  function setLayerOpacity(layer: number, opacity: number) {
    const change = (engine: VynEngine) => engine.setLayerOpacity(layer, opacity);
    setLayer(layer, 'opacity', opacity, change, { op: 'opacity', layer, opacity });
  }

  // Unlike setLayer, this hands on no layer op; it touches the list and the engine only. A refused
  // edit and an unknown id both end at the same check.
  function toggleItem(id: number, field: 'visible' | 'locked', change: (engine: VynEngine, on: Flag) => void) {
    const item = canEditItemById(id) && findItemById(layers(), id);
    if (!item) return;
    // Worked out once, before the list changes, so that list and engine get the same value instead
    // of each flipping its own.
    const on = !item[field];
    setLayers((list) => patchItem(list, id, field, on));
    const engine = getEngine();
    if (engine) change(engine, flag(on));
  }

  /** False: it is the last one. */
  function removeLayer(engine: VynEngine, layer: number): boolean {
    // The engine decides, and 0 means that it kept the layer. Callers therefore ask here first and
    // call forgetLayer only after a true; otherwise the panel would lose a layer that the engine
    // still has.
    if (engine.removeLayer(layer) === 0) {
      toast.warning("The last layer can't be deleted");
      return false;
    }
    return true;
  }

  function forgetLayer(layer: number) {
    setLayers((list) => removeLayerFromLayers(list, layer));
    shipLayerOp({ op: 'remove', layer });
  }

  /** `group` 0: directly into the layer. */
  function moveItem(engine: VynEngine, item: number, layer: number, group: number, index: number) {
    // The list isn't patched here. A caller that wants the move to show before the engine's list
    // arrives has to patch it first, as onCopyItem and onMoveOutOfGroup do.
    engine.moveItemToParent(item, layer, group, index);
    shipLayerOp({ op: 'moveItem', layer, item, index });
  }

  function canPasteAt(target: number): boolean {
    const { clipboard } = getState();
    const cut = clipboard && findItemById(layers(), clipboard.itemId);
    // Refuses a place beside the cut item or beside anything within it, since a group can't be
    // moved into itself. It also refuses when the cut item has gone from the list since.
    return Boolean(cut) && !idsWithin(cut!).has(target);
  }

  function paste(layer: number, group: number, index: number) {
    const engine = getEngine();
    const { clipboard } = getState();
    if (!engine || !clipboard || !canReorder()) return;
    moveItem(engine, clipboard.itemId, layer, group, index);
    expand(layerNodeId(layer));
    // A cut can be pasted once. The early return above leaves the clipboard as it is, so a refused
    // paste can be tried again.
    setClipboard(null);
  }

  function pasteBeside(target: number, after: 0 | 1) {
    const position = canPasteAt(target) && findItemPosition(target, layers());
    // The index counts in the list as it stands before the move: beside a target at index 2, above
    // gives 2 and below gives 3. The group is the target's own, so pasting beside a member lands
    // in its group.
    if (position) paste(position.layerId, position.groupId, position.index + after);
  }

  return {
    expand,
    checkedItems,
    /** Of what the opacity arc changes. */
    shownOpacity(): number {
      // The last of the editable checked items speaks for all of them; with none, the active layer
      // does. An item without an opacity of its own shows 1, not the layer's value.
      const last = checkedItems().at(-1);
      const subject = last === undefined ? undefined : findItemById(layers(), last);
      const active = layers().find(({ id }) => id === getState().activeLayerId);
      return (subject ?? active)?.opacity ?? 1;
    },

    onNewLayer() {
      const engine = getEngine();
      if (!engine) return;
      // Index and name are read before the list grows: with three layers the new one gets index 3.
      const index = layers().length;
      const name = nextLayerName(layers());
      // Only peeked: the list, the active layer and the op all use this id before or beside
      // createLayer, which is counted on to give out the same one. No other layer may be created
      // in between.
      const layer = engine.peekNextLayerId();
      setLayers((list) => appendNewLayer(list, layer, name));
      storeActiveLayerId(layer);
      expand(layerNodeId(layer));
      engine.createLayer(name);
      ensureLayerWire(layer);
      const look = { visible: true, locked: false, opacity: 1, blend: LayerBlendMode.Normal };
      shipLayerOp({ op: 'create', layer, name, index, ...look });
    },
    onSelectLayer(layer: number) {
      storeActiveLayerId(layer);
      getEngine()?.setActiveLayer(layer);
    },
    onToggleLayerVisible(layer: number) {
      const record = layers().find(({ id }) => id === layer);
      if (!record) return;
      const visible = !record.visible;
      const change = (engine: VynEngine) => engine.setLayerVisible(layer, flag(visible));
      setLayer(layer, 'visible', visible, change, { op: 'visible', layer, visible });
    },
    onToggleLayerLocked(layer: number) {
      const record = layers().find(({ id }) => id === layer);
      if (!record) return;
      const locked = !record.locked;
      const change = (engine: VynEngine) => engine.setLayerLocked(layer, flag(locked));
      setLayer(layer, 'locked', locked, change, { op: 'locked', layer, locked });
    },
    onRenameLayer(layer: number, name: string) {
      // It may have been removed under the name's cursor.
      if (!layers().some(({ id }) => id === layer)) return;
      setLayer(layer, 'name', name, (engine) => engine.renameLayer(layer, name), { op: 'rename', layer, name });
    },
    onBlendMode(blend: LayerBlendMode) {
      const layer = getState().activeLayerId;
      // An active id of 0 stands for no layer.
      if (!layer) return;
      const change = (engine: VynEngine) => engine.setLayerBlendMode(layer, blend);
      setLayer(layer, 'blend_mode', blend, change, { op: 'blend', layer, blend });
    },
    onDeleteLayer(layer: number) {
      const engine = getEngine();
      // The engine's refusal comes before animate and forgetLayer, so a layer that stays neither
      // moves nor leaves the list.
      if (!engine || !canReorder() || !removeLayer(engine, layer)) return;
      animate();
      forgetLayer(layer);
    },

    onToggleItemVisible: (id: number) => toggleItem(id, 'visible', (engine, on) => engine.setItemVisible(id, on)),
    onToggleItemLocked: (id: number) => toggleItem(id, 'locked', (engine, on) => engine.setItemLocked(id, on)),
    onDeleteItem(id: number) {
      if (!canEditItemById(id)) return;
      // Has to precede setLayers, as it applies to the next change of the list.
      animate();
      setLayers((list) => removeItemFromLayers(list, id));
      getEngine()?.removeItem(id);
    },
    onCopyItem(source: number) {
      const engine = getEngine();
      const position = engine && canReorder() && findItemPosition(source, layers());
      if (!position) return;
      const copy = engine.peekNextItemId();
      setLayers((list) => duplicateItemAfter(list, source, copy));
      tools.setRelations((relations) => {
        const copies = [...relations.values()].filter(({ sourceItemId }) => sourceItemId === source);
        // One above the highest number, not the count: copies 1 and 3 are followed by 4. The first
        // copy gets 1.
        const copyNumber = Math.max(0, ...copies.map((relation) => relation.copyNumber)) + 1;
        return new Map(relations).set(copy, { sourceItemId: source, copyNumber });
      });
      // The engine duplicates whatever is selected, so the source is selected first and the
      // selection emptied afterwards. The copy is then moved to the place right after its source,
      // where the list already shows it.
      engine.selectionSelectItem(source);
      engine.selectionDuplicate(0, 0);
      engine.selectionClear();
      moveItem(engine, copy, position.layerId, position.groupId, position.index + 1);
    },
    onLocateItem: (id: number) => getEngine()?.focusItem(id),
    onCutItem(itemId: number) {
      // Only the id is noted; the item stays where it is until it is pasted.
      if (canReorder() && canEditItemById(itemId)) setClipboard({ itemId, op: 'cut' });
    },
    onPasteAbove: (target: number) => pasteBeside(target, 0),
    onPasteBelow: (target: number) => pasteBeside(target, 1),
    onPasteToLayer(layer: number) {
      const record = layers().find(({ id }) => id === layer);
      if (record) paste(layer, 0, record.children.length);
    },
    onMoveOutOfGroup(id: number, groupId: number) {
      const engine = getEngine();
      if (!engine || !canReorder() || !canEditItemById(id)) return;
      // Searches only the layers' direct children, so for a group inside another group nothing
      // happens.
      const home = layers().find(({ children }) => children.some((item) => item.id === groupId));
      if (!home) return;
      const index = home.children.findIndex((item) => item.id === groupId);
      const { type, children = [] } = home.children[index];
      // Taken before the list changes. A group of two would be left with one member, so that one
      // moves out as well and the group is dissolved.
      const other = type === 'group' && children.length === 2 && children.find((child) => child.id !== id);
      setLayers((list) => moveItemOutOfGroupOnLayers(list, id, groupId));
      // With A, G(x, y), B and x moving out, G is at index 1. x goes to 2, then y to 1 in front of
      // G, and once G is removed A, y, x, B remain.
      moveItem(engine, id, home.id, 0, index + 1);
      if (!other) return;
      moveItem(engine, other.id, home.id, 0, index);
      engine.removeItem(groupId);
    },

    onGroupChecked() {
      const engine = getEngine();
      const items = checkedItems();
      // A group checked together with its own members counts as one item here, so that alone makes
      // no new group.
      if (!engine || items.length < 2) return;
      const group = engine.peekNextItemId();
      setLayers((list) => groupItemsIntoNew(list, new Set(items), group));
      setCheckedIds([]);
      selectItems(engine, items);
      engine.groupSelectedItems();
    },
    onDeleteChecked() {
      const engine = getEngine();
      if (!engine) return;
      // A guest deletes no layers; checked items that are the guest's own can still go.
      const doomed = canReorder() ? idsOf('layer', getState().checkedIds) : [];
      const places = indexItems(layers());
      // Items in a checked layer go with it and must not be removed a second time.
      const items = checkedItems().filter((id) => !doomed.includes(places.get(id)![1].layerId));
      if (doomed.length === 0 && items.length === 0) return;
      animate();
      setCheckedIds([]);
      for (const layer of doomed) if (removeLayer(engine, layer)) forgetLayer(layer);
      setLayers((list) => removeItemsFromLayers(list, new Set(items)));
      // Each one that went while it is selected would tell of all the others.
      const going = new Set(items);
      // What is selected and not going stays selected: with 3, 4 and 5 selected and 4 deleted, 3
      // and 5 are selected anew before the removal starts.
      const left = selectedItems().filter((id) => !going.has(id));
      selectItems(engine, left);
      for (const id of items) engine.removeItem(id);
    },
    onOpacity(opacity: number) {
      const engine = getEngine();
      const { checkedIds, activeLayerId } = getState();
      if (!engine) return;
      // Asks for checked items of any kind, not for editable ones. A guest who has checked only
      // other people's items changes nothing, instead of changing the active layer unawares.
      if (idsOf('item', checkedIds).length === 0) {
        if (activeLayerId) setLayerOpacity(activeLayerId, opacity);
        return;
      }
      const items = checkedItems();
      setLayers((list) => patchItems(list, new Map(items.map((id) => [id, { opacity }]))));
      for (const id of items) engine.setItemOpacity(id, opacity);
    },
  };
}
