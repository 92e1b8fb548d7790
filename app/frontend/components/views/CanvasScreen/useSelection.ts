/*
 * Mirrors the engine's selection into shared state and offers the actions on it. The engine's
 * reports come in through show, while most pill actions only call the engine and leave the new
 * count to such a report. The actions and the pill callbacks are memoized, so their identity does
 * not change with each new count. Clipboard state is kept here as well, updated after a paste or a
 * cut.
 */
import { useEffect, useMemo } from 'react';
import { useSettings } from '#/components/views/SettingsPanel/settingsStore';
import { engineDpr } from '#/lib/collab/engineDpr';
import { getVynValue, useVynBoolState, useVynJsonState, useVynState, type VynEngine } from '#/native-package';
import type { SelectMode } from '../ToolContextActions/SelectModePill';
import type { ReorderCode } from '../ToolContextActions/StackMenu';
import type { SelectionState } from './engineEvents';

/** How far a copy lies from its original, in dp on the canvas. */
const COPY_OFFSET = 20;

/** What is selected on the canvas, and what one can do with it. Without an engine nothing happens. */
export function useSelection(getEngine: () => VynEngine | null) {
  const [count, setCount] = useVynState('screen:Canvas:selCount', 0);
  const [hasGroup, setHasGroup] = useVynBoolState('screen:Canvas:selHasGroup', false);
  // Below zero there is no filter to step through, and onSelImageFilter then does nothing.
  const [imageFilter, setImageFilter, filterSlot] = useVynState('screen:Canvas:selImgFilter', -1);
  const [mode, setMode] = useVynJsonState<SelectMode>('screen:Canvas:selMode', 'rect');
  const [clipboardHas, setClipboardHas] = useVynBoolState('screen:Canvas:clipboardHas', false);

  const defaultType = useSettings((settings) => settings.defaultSelectType);
  // The settings tell the engine themselves.
  useEffect(() => setMode(defaultType === 'Lasso' ? 'lasso' : 'rect'), [defaultType, setMode]);

  const actions = useMemo(
    () => ({
      show(selection: SelectionState) {
        setCount(selection.count);
        setHasGroup(selection.hasGroup);
        setImageFilter(selection.imageFilter);
      },
      clear() {
        getEngine()?.selectionClear();
        // Set at once, without waiting for the engine to report the empty selection; it also holds
        // when there is no engine.
        setCount(0);
      },
      /** At a point of the canvas view, in dp. */
      pasteAt(x: number, y: number) {
        const engine = getEngine();
        const ratio = engineDpr(engine);
        // The engine takes pixels, so dp are multiplied by the ratio: x = 100 at a ratio of 3
        // becomes 300. Testing the products catches a bad coordinate and a bad ratio alike.
        if (Number.isFinite(x * ratio) && Number.isFinite(y * ratio)) {
          engine?.selectionPasteAtScreen(x * ratio, y * ratio);
        } else {
          console.warn('[Paste] non-finite press point — pasting at viewport center', { x, y, ratio });
          engine?.selectionPasteCenter();
        }
        // Asked of the engine after the paste, so the flag follows what its clipboard really
        // holds. Without an engine it becomes false.
        setClipboardHas((engine?.clipboardHasItems() ?? 0) > 0);
      },
    }),
    [getEngine, setCount, setHasGroup, setImageFilter, setClipboardHas],
  );

  const pill = useMemo(
    () => ({
      onSelModeChange(next: SelectMode) {
        setMode(next);
        getEngine()?.setLassoMode(next === 'lasso' ? 1 : 0);
      },
      onSelDuplicate: () => getEngine()?.selectionDuplicate(COPY_OFFSET, COPY_OFFSET),
      onSelCut() {
        const engine = getEngine();
        // Without this return the last line would claim a filled clipboard although nothing had
        // been copied.
        if (!engine) return;
        // The copy must come first, since the deletion takes away the items it reads.
        engine.selectionCopy();
        engine.selectionDelete();
        setClipboardHas(true);
      },
      onSelFlipH: () => getEngine()?.selectionFlipH(),
      onSelFlipV: () => getEngine()?.selectionFlipV(),
      onSelDelete: () => getEngine()?.selectionDelete(),
      onSelClear: () => getEngine()?.selectionClear(),
      // The optional call on the method itself lets an engine that lacks it pass without an error,
      // as with grouping and the image filter.
      onSelReorder: (code: ReorderCode) => getEngine()?.selectionReorder?.(code),
      onSelGroup: () => getEngine()?.groupSelectedItems?.(),
      onSelUngroup: () => getEngine()?.ungroupSelected?.(),
      onSelImageFilter() {
        // Read from the slot at the time of the press, so the callback needs no rebuilding when
        // the filter changes.
        const current = getVynValue(filterSlot);
        if (current < 0) return;
        // Steps round through 0, 1 and 2: from 1 to 2, and from 2 back to 0, since 3 % 3 is 0.
        const next = (current + 1) % 3;
        getEngine()?.selectionSetImageFilter?.(next);
        setImageFilter(next);
      },
    }),
    [getEngine, setMode, setClipboardHas, setImageFilter, filterSlot],
  );

  return {
    count,
    clipboardHas,
    ...actions,
    pillProps: { ...pill, selMode: mode, selImageFilter: imageFilter, selCanGroup: count > 1, selHasGroup: hasGroup },
  };
}
