/*
 * Joins the drawing's layers with the panel's state: builds the tree, labels its rows and offers
 * their operations through `PanelCtx`. Effects keep that state in step with the layers, unfolding
 * them at first and dropping checked or cut things that are gone. Checking and folding in
 * LayerTree go back into the same state through its setters.
 */
import { type Ref, useEffect, useMemo, useRef } from 'react';
import { useEngine } from '#/native-package';
import { useCollabStore } from '#/state/collab/collabStore';
import { PanelCtx, type PanelOperations, useLayers } from '#/state/LayerPanelContext';
import { layerMirror } from '#/state/layerPanelStore';
import { StyleSheet } from '#/styling';
import { buildItemLabels } from './itemLabels';
import { LayerTree, type LayerTreeRef, type TreeRow } from './LayerTree';
import { idsWithin } from './layerOperations';
import { PanelNodeRow } from './PanelNodeRow';
import { buildPanelTree, findItemById, indexItems, isTopLayer, itemNodeId, layerNodeId } from './panelNodes';
import { canEdit, isGuestOfRoom } from './roomRules';
import type { PanelStateOfDrawing } from './usePanelState';

interface PanelTreeProps {
  state: PanelStateOfDrawing;
  isOpen: boolean;
  listRef: Ref<LayerTreeRef>;
}

/** The tree of the drawing's layers, and what its rows can do. */
export function PanelTree({ state, isOpen, listRef }: PanelTreeProps) {
  const layers = useLayers();
  const { checkedIds, setCheckedIds, expandedIds, setExpandedIds, relations } = state;
  useExpansions(state, isOpen);
  useOnlyPresent(state);

  // An item's number depends on the items of all layers, so the labels are prepared for the whole
  // drawing and then asked for row by row.
  const labelOf = useMemo(() => buildItemLabels(layers, relations), [layers, relations]);
  const renderPanelRow = ({ node, ...row }: TreeRow) => {
    const label = node.__kind === 'item' ? labelOf(node.__item.id, node.__item.type) : node.name;
    return <PanelNodeRow key={node.id} {...row} node={node} label={label} />;
  };
  // Hooks are called inside this element, so no return may come before it.
  return (
    <PanelCtx value={useRowOperations(state)}>
      <LayerTree
        data={useMemo(() => buildPanelTree(layers), [layers])}
        checkedIds={checkedIds}
        expandedIds={expandedIds}
        onCheckedChange={setCheckedIds}
        onExpandedChange={setExpandedIds}
        renderRow={renderPanelRow}
        contentContainerStyle={styles.list}
        listRef={listRef}
      />
    </PanelCtx>
  );
}

/** All layers are open at first, and then whichever becomes the active one. */
function useExpansions({ activeLayerId, operations, setExpandedIds }: PanelStateOfDrawing, isOpen: boolean) {
  const layers = useLayers();
  const isFirst = useRef(true);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a panel that was hidden until now still has an older list
  useEffect(() => {
    const nodes = layerMirror.layers.filter(isTopLayer).map(({ id }) => layerNodeId(id));
    // `isFirst` stays set while the panel is closed or has no layers. Once they have been opened,
    // later changes of the list no longer undo what the user folded.
    if (!isOpen || !isFirst.current || nodes.length === 0) return;
    isFirst.current = false;
    setExpandedIds(nodes);
  }, [isOpen, layers]);
  // Stands after the effect above, which replaces the whole list: when both run together, the
  // active layer is expanded last.
  useEffect(() => {
    if (activeLayerId) operations.expand(layerNodeId(activeLayerId));
  }, [activeLayerId, operations]);
}

/** What a swipe, an undo or a peer has taken away is neither checked nor cut any more. */
function useOnlyPresent({ checkedIds, setCheckedIds, clipboard, setClipboard }: PanelStateOfDrawing) {
  const layers = useLayers();
  const { getEngine } = useEngine();
  useEffect(() => {
    if (!clipboard && checkedIds.length === 0) return;
    const items = indexItems(layers);
    // Layers are listed without their items while nobody looks; these come a moment after the panel.
    if (items.size === 0 && getEngine()?.itemCount?.()) return;
    // Checked ids are node ids of layers and items alike, so both go into one set; the clipboard
    // holds a bare item id and is looked up in `items`.
    const present = new Set([...layers.map(({ id }) => layerNodeId(id)), ...[...items.keys()].map(itemNodeId)]);
    // Set only if something is gone: `filter` makes a new array, and as `checkedIds` is a
    // dependency, setting it regardless would run this effect without end.
    if (!checkedIds.every((id) => present.has(id))) setCheckedIds(checkedIds.filter((id) => present.has(id)));
    if (clipboard && !items.has(clipboard.itemId)) setClipboard(null);
  }, [layers, getEngine, checkedIds, setCheckedIds, clipboard, setClipboard]);
}

function useRowOperations({ operations, clipboard, activeLayerId }: PanelStateOfDrawing): PanelOperations {
  const layers = useLayers();
  const isInRoom = useCollabStore((room) => room.isInRoom);
  const localUserId = useCollabStore((room) => room.localUserId);
  const hostId = useCollabStore((room) => room.hostId);
  // Null both with an empty clipboard and when the cut item is no longer on a layer; then no row
  // can be pasted at.
  const cut = useMemo(() => {
    const item = clipboard && findItemById(layers, clipboard.itemId);
    return item ? idsWithin(item) : null;
  }, [clipboard, layers]);
  // This is the context's value: a new object renders the mounted rows again, so it is made only
  // when one of its sources changes.
  return useMemo(() => {
    const room = { isInRoom, localUserId, hostId };
    return {
      ...operations,
      clipboard,
      activeLayerId,
      // Editing is decided item by item, reordering once for the whole panel.
      canEditItem: (item) => canEdit(room, item),
      canReorder: !isGuestOfRoom(room),
      canPasteAt: (id) => cut !== null && !cut.has(id),
    };
  }, [operations, clipboard, activeLayerId, cut, isInRoom, localUserId, hostId]);
}

const styles = StyleSheet.create({ list: { paddingBottom: 96 } });
