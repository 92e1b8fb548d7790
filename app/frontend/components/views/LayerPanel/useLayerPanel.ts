/*
 * Gathers the panel's remembered state, the layers and the room's rules into one object for the
 * view. The operations are made once and read the current state through a ref, while the panel
 * object is made anew when the clipboard, the active layer or the room changes. Effects unfold
 * layers and drop checks and a clipboard whose items have left the drawing.
 */
import { type RefObject, useEffect, useMemo, useRef, useState } from 'react';
import { useEngine, useVynJsonState, useVynRefState } from '#/native-package';
import { useCollabStore } from '#/state/collab/collabStore';
import { type PanelClipboard, type PanelOperations, useActiveLayerId, useLayers } from '#/state/LayerPanelContext';
import { layerMirror } from '#/state/layerPanelStore';
import type { DupRelations } from './itemLabels';
import { animateRows, type LayerTreeRef } from './LayerTree';
import { createLayerOperations, idsWithin } from './layerOperations';
import { buildPanelTree, findItemById, idsOf, indexItems, isTopLayer, layerNodeId } from './panelTree';
import { canEdit, isGuestOfRoom } from './roomRules';

/**
 * Defaults live outside the hook so that each render passes the same object and memos that depend
 * on them aren't upset.
 */
const NOTHING: string[] = [];
const NO_COPIES: DupRelations = new Map();

/** The state of the layers panel, and what one can do in it. */
export function useLayerPanel(isOpen: boolean, list: RefObject<LayerTreeRef | null>) {
  const { getEngine } = useEngine();
  const layers = useLayers();
  const activeLayerId = useActiveLayerId();
  const [clipboard, setClipboard] = useVynJsonState<PanelClipboard | null>('views:LayerPanel:clipboard', null);
  const [checkedIds, setCheckedIds] = useVynJsonState('views:LayerPanel:checkedIds', NOTHING);
  const [expandedIds, setExpandedIds] = useVynJsonState('views:LayerPanel:expandedIds', NOTHING);
  const [relations, setRelations] = useVynRefState('views:LayerPanel:dupRelations', NO_COPIES);
  const isInRoom = useCollabStore((room) => room.isInRoom);
  const localUserId = useCollabStore((room) => room.localUserId);
  const hostId = useCollabStore((room) => room.hostId);

  // Written on every render, so that the operations, which are made only once, don't go by the
  // values of the first render.
  const latest = useRef({ clipboard, checkedIds, activeLayerId });
  latest.current = { clipboard, checkedIds, activeLayerId };
  const [operations] = useState(() =>
    createLayerOperations({
      getEngine,
      getState: () => latest.current,
      setClipboard,
      setCheckedIds,
      setRelations,
      // Works from the ids as they are at that moment, and gives back the same array when the id
      // is in it already.
      expand: (id) => setExpandedIds((ids) => (ids.includes(id) ? ids : [...ids, id])),
      animate: () => animateRows(list.current),
    }),
  );

  // Spent on the first opening that finds a top layer. From then on the user's own folding stands,
  // and a later change of the layers unfolds nothing here.
  const isFirst = useRef(true);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a hidden panel has an older list
  useEffect(() => {
    const nodes = layerMirror.layers.filter(isTopLayer).map(({ id }) => layerNodeId(id));
    if (!isOpen || !isFirst.current || nodes.length === 0) return;
    isFirst.current = false;
    setExpandedIds(nodes);
  }, [isOpen, layers]);
  // Stands after the effect above, which replaces the whole list: in a commit where both run, the
  // active layer is added to the new list.
  useEffect(() => {
    if (activeLayerId) operations.expand(layerNodeId(activeLayerId));
  }, [activeLayerId, operations]);

  // Indexing all items is skipped while nothing is cut or checked. State is set only when
  // something is really gone, since filter would otherwise hand over a new array each time the
  // layers change.
  useEffect(() => {
    const { clipboard, checkedIds } = latest.current;
    if (!clipboard && checkedIds.length === 0) return;
    const items = indexItems(layers);
    const present = new Set(layers.map(({ id }) => id));
    // Gone by a swipe, an undo or a peer.
    const isHere = (nodeId: string) =>
      idsOf('layer', [nodeId]).some((id) => present.has(id)) || idsOf('item', [nodeId]).some((id) => items.has(id));
    if (!checkedIds.every(isHere)) setCheckedIds(checkedIds.filter(isHere));
    if (clipboard && !items.has(clipboard.itemId)) setClipboard(null);
  }, [layers, setCheckedIds, setClipboard]);

  // Null both when nothing is cut and when the cut item is no longer found, and canPasteAt then
  // refuses every place. Otherwise it refuses the ids in this set, so that an item can't land
  // inside itself.
  const inCut = useMemo(() => {
    const cut = clipboard && findItemById(layers, clipboard.itemId);
    return cut ? idsWithin(cut) : null;
  }, [clipboard, layers]);
  const panel = useMemo<PanelOperations>(() => {
    const room = { isInRoom, localUserId, hostId };
    return {
      ...operations,
      clipboard,
      activeLayerId,
      canEditItem: (item) => canEdit(room, item),
      canReorder: !isGuestOfRoom(room),
      canPasteAt: (id) => inCut !== null && !inCut.has(id),
    };
  }, [operations, clipboard, activeLayerId, inCut, isInRoom, localUserId, hostId]);

  return {
    layers,
    tree: useMemo(() => buildPanelTree(layers, relations), [layers, relations]),
    checkedIds,
    setCheckedIds,
    expandedIds,
    setExpandedIds,
    operations,
    panel,
  };
}
