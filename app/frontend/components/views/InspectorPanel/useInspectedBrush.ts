import { useCallback, useEffect, useLayoutEffect, useMemo } from 'react';
import { useEngine, useVynJsonState, useVynState, useVynStringState } from '#/native-package';
import { onEngineReady } from '#/state/canvas/canvasSignals';
import { forgetBrushState } from '#/state/drawings/brushStates';
import { forgetInSlots } from '../Puck/brushSlots';
import type { BrushConfig } from './brushConfig';

const NO_EDITS: BrushConfig = {};

/** The engine's record of a brush, with the user's edits over it. The edits end with a reset or with another brush. */
export function useInspectedBrush(brushId: string | null, isOpen: boolean) {
  const { getEngine } = useEngine();
  const [brushes, setBrushes] = useVynJsonState<BrushConfig[] | null>('views:InspectorPanel:allBrushes', null);
  const [basePath, setBasePath] = useVynStringState('views:InspectorPanel:basePath', '');
  const [fetchTick, setFetchTick] = useVynState('views:InspectorPanel:fetchTick', 0);
  const [edits, setEdits] = useVynJsonState('views:InspectorPanel:edits', NO_EDITS);
  const [editedId, setEditedId] = useVynJsonState<string | null>('views:InspectorPanel:editsForBrushId', null);

  useLayoutEffect(() => {
    if (brushId === editedId) return;
    setEdits(NO_EDITS);
    setEditedId(brushId);
  }, [brushId, editedId, setEdits, setEditedId]);

  const readBrushes = useCallback(() => {
    const engine = getEngine();
    if (!engine) return;
    try {
      setBrushes(JSON.parse(engine.getBrushesJson()));
      setBasePath(engine.getBundledBrushPacksPath() ?? '');
    } catch {
      setBrushes(null); // The panel says that it is loading, and asks again when it opens.
    }
  }, [getEngine, setBrushes, setBasePath]);

  const record = useMemo(() => brushes?.find(({ id }) => id === brushId), [brushes, brushId]);
  const isMissing = isOpen && brushId !== null && !record;
  // biome-ignore lint/correctness/useExhaustiveDependencies: each reset reads the list again
  useEffect(readBrushes, [readBrushes, fetchTick]);
  // The panel is there before the engine, and a brush may have been downloaded since the list was read.
  useEffect(() => onEngineReady(readBrushes), [readBrushes]);
  useEffect(() => {
    if (isMissing) readBrushes();
  }, [isMissing, readBrushes]);

  return {
    config: useMemo(() => (record ? { ...record, ...edits } : null), [record, edits]),
    hasEdits: Object.keys(edits).length > 0,
    basePath,
    updateEdit: useCallback((patch: BrushConfig) => setEdits((all) => ({ ...all, ...patch })), [setEdits]),
    reset() {
      const engine = getEngine();
      if (engine && brushId) {
        engine.resetBrush?.(brushId);
        forgetBrushState(engine, brushId);
        if (engine.getActiveBrushId?.() === brushId) forgetInSlots(engine);
      }
      setEdits(NO_EDITS);
      setFetchTick((tick) => tick + 1);
    },
  };
}
