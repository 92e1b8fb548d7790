/*
 * Holds the panel's clipboard, checks, unfolded ids and copy relations, under the same keys as
 * useLayerPanel, together with the operations that change them. It doesn't subscribe to the
 * layers. The operations are made on the first render and reach later state through a ref.
 */
import { type RefObject, useRef, useState } from 'react';
import { useEngine, useVynJsonState, useVynRefState } from '#/native-package';
import { type PanelClipboard, useActiveLayerId } from '#/state/LayerPanelContext';
import type { DupRelations } from './itemLabels';
import { animateRows, type LayerTreeRef } from './LayerTree';
import { createLayerOperations } from './layerOperations';

const NOTHING: string[] = [];
const NO_COPIES: DupRelations = new Map();

/** What the panel itself remembers, and the operations that go by it. The layers are read by whoever shows them. */
export function usePanelState(list: RefObject<LayerTreeRef | null>) {
  const { getEngine } = useEngine();
  const activeLayerId = useActiveLayerId();
  const [clipboard, setClipboard] = useVynJsonState<PanelClipboard | null>('views:LayerPanel:clipboard', null);
  const [checkedIds, setCheckedIds] = useVynJsonState('views:LayerPanel:checkedIds', NOTHING);
  const [expandedIds, setExpandedIds] = useVynJsonState('views:LayerPanel:expandedIds', NOTHING);
  const [relations, setRelations] = useVynRefState('views:LayerPanel:dupRelations', NO_COPIES);

  // Refreshed on each render and read through getState when an operation runs, so operations can
  // keep one identity without acting on an old clipboard or old checks.
  const latest = useRef({ clipboard, checkedIds, activeLayerId });
  latest.current = { clipboard, checkedIds, activeLayerId };
  const [operations] = useState(() =>
    createLayerOperations({
      getEngine,
      getState: () => latest.current,
      setClipboard,
      setCheckedIds,
      setRelations,
      // The updater form matters, since this closure is from the first render and its own
      // expandedIds would be out of date.
      expand: (id) => setExpandedIds((ids) => (ids.includes(id) ? ids : [...ids, id])),
      animate: () => animateRows(list.current),
    }),
  );
  return {
    activeLayerId,
    clipboard,
    checkedIds,
    expandedIds,
    relations,
    operations,
    setClipboard,
    setCheckedIds,
    setExpandedIds,
  };
}

export type PanelStateOfDrawing = ReturnType<typeof usePanelState>;
