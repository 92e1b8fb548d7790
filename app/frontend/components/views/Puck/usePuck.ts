/*
 * Holds what the puck shows and turns taps into changes of engine, brush slots and panels. Taps
 * come in through the returned handlers, while canvas, engine and panel signals come in through
 * one set of subscriptions; both end in the same few inner functions. The draw ring and the tools
 * ring share one tap handler, and opening the picker or the dock here closes the other. Signals
 * push no stored brush or tool to the engine until the brushes are there and puckStore is
 * hydrated.
 */
import { useEffect, useEffectEvent, useMemo, useRef, useState } from 'react';
import { useSettings } from '#/components/views/SettingsPanel/settingsStore';
import type { BrushRow } from '#/lib/brushCatalog';
import { holdBrushOn } from '#/lib/canvas/heldBrush';
import { getVynValue, subscribeVynValue, useEngine, useVynBoolState } from '#/native-package';
import { visibleInk } from '#/state/canvas/canvasBackground';
import {
  onCanvasTouch,
  onConfigureBrush,
  onDocumentApplied,
  onEngineReady,
  onToggleColorWheel,
} from '#/state/canvas/canvasSignals';
import { puckStore, usePuckState } from '#/state/puckStore';
import { ANY_PANEL, EXTENSIONS_OPEN, setPanelSlots } from '#/state/sidebarDock';
import { getSettledWindow } from '#/styling';
import { configOf, createBrushSlots, ERASER_SLOT } from './brushSlots';
import { drawEntries, type PuckMode, TOOL_ENTRIES } from './entries';
import type { ValueZone } from './geometry';
import { isPhone } from './placement';
import { useBrushDock } from './useBrushDock';
import { useColorPicking } from './useColorPicking';
import { useHeldTool } from './useHeldTool';
import { usePressFlash } from './usePressFlash';
import { useTools } from './useTools';

export interface PuckActions {
  /** After each tap on the centre that counts. */
  onPress?: () => void;
  /** Told of taps on tools, undo and redo. */
  onTool?: (key: string) => void;
  /** Changes the tool mode of screen and engine; without it the engine's own is set. */
  onToolMode?: (mode: number) => void;
  /**
   * Called by a tap on the readouts, after picker and dock have been closed.
   */
  onToggleMeasure?: () => void;
}

const CENTER_PAUSE_MS = 350;

/** What the puck shows, and what its taps do. */
export function usePuck(firstColor: string, brushes: readonly BrushRow[], actions: PuckActions) {
  const holder = useEngine();
  const { getEngine } = holder;
  const [mode, setMode] = usePuckState('mode');
  const [slots] = usePuckState('slots');
  const [selectedSlot, setSelectedSlot] = usePuckState('selectedSlot');
  const [isPickerOpen, setPickerOpen] = useVynBoolState('chrome:CanvasController:pickerOpen', false);
  const flash = usePressFlash();
  const colors = useColorPicking(isPickerOpen, firstColor);
  const { showColor, keepPicked } = colors;
  // Built once, so it keeps the showColor and keepPicked of the first render.
  const [brushSlots] = useState(() => createBrushSlots(holder, { onColor: showColor, beforeChange: keepPicked }));
  const firstInk = useSettings((settings) => visibleInk(firstColor, settings));
  // biome-ignore lint/correctness/useExhaustiveDependencies: it runs when another ink is the one that shows
  useEffect(() => brushSlots.followCanvas(), [brushSlots, firstInk]);

  /** Where the highlight comes from when it moves. */
  const lastTool = useRef(mode === 'draw' ? selectedSlot : puckStore.get('activeToolIdx'));
  const tools = useTools({
    onToolMode: actions.onToolMode,
    lastTool,
    // The early return leaves an open picker or dock alone when the ring is already in view.
    showRing() {
      if (puckStore.get('mode') === 'tools') return;
      setMode('tools');
      close();
    },
  });
  useHeldTool(brushes, tools);
  const brushDock = useBrushDock(brushes, brushSlots, tools.startDrawing);
  const entries = useMemo(() => (mode === 'draw' ? drawEntries(slots) : TOOL_ENTRIES), [mode, slots]);

  function close() {
    setPickerOpen(false);
    brushDock.setOpen(false);
  }
  function openDock(slot: number) {
    setPickerOpen(false);
    brushDock.showBrushOf(slot);
    brushDock.setOpen(true);
  }

  function onValueTap(zone: ValueZone) {
    if (zone === 'readouts') {
      flash('zone:src');
      close();
      actions.onToggleMeasure?.();
      return;
    }
    flash(`mode:${zone}`);
    if (zone !== mode) changeMode(zone);
  }
  function changeMode(next: PuckMode) {
    // The two rings count their places separately. Starting the highlight at the new ring's own
    // active place keeps it from moving in from an index that belonged to the other ring.
    lastTool.current = next === 'draw' ? selectedSlot : tools.activeIndex;
    setMode(next);
    close();
    // The tools ring by itself changes nothing in the engine; only going back to draw puts the
    // tool away and applies the slot's brush.
    if (next === 'tools') return;
    tools.goBackToDrawing();
    brushSlots.applySelected();
  }

  function onToolsTap(index: number) {
    const { key } = entries[index];
    flash(`tool:${key}`);
    // Undo and redo are tested before the mode, so they act alike in both rings. Slot taps return
    // early and so never reach onTool.
    if (key === 'undo') getEngine()?.undoLayerOp?.();
    else if (key === 'redo') getEngine()?.redoLayerOp?.();
    else if (mode === 'draw') return onSlotTap(index);
    else if (key === 'collab') close();
    else if (key === 'extensions') {
      close();
      setPanelSlots(EXTENSIONS_OPEN);
    } else tools.take(key, index);
    actions.onTool?.(key);
  }
  function onSlotTap(slot: number) {
    tools.goBackToDrawing();
    if (slot === selectedSlot) {
      if (brushDock.isOpen) brushDock.setOpen(false);
      else openDock(slot);
      return;
    }
    lastTool.current = selectedSlot;
    setSelectedSlot(slot);
    // A slot without a brush has nothing to apply, so the dock opens and a fitting brush is taken
    // for it instead.
    if (!configOf(slots[slot])) {
      openDock(slot);
      brushDock.takeFittingBrush(slot);
      return;
    }
    brushSlots.applySelected();
    if (brushDock.isOpen) brushDock.showBrushOf(slot);
  }

  const lastCenterTap = useRef(-Infinity);
  function onCenterTap() {
    const now = performance.now();
    // Only taps that count move the mark: with taps at 0, 300 and 400 ms, the second is dropped
    // and the third counts, being 400 ms after the first. Starting at -Infinity lets the first tap
    // through.
    if (now - lastCenterTap.current < CENTER_PAUSE_MS) return;
    lastCenterTap.current = now;
    flash('center');
    togglePicker();
    actions.onPress?.();
  }
  function togglePicker() {
    setPickerOpen((open) => !open);
    brushDock.setOpen(false);
  }
  const onSwitch = useEffectEvent(togglePicker);
  const onConfigure = useEffectEvent(() => {
    tools.goBackToDrawing();
    openDock(selectedSlot);
  });
  const onTouch = useEffectEvent(() => {
    // The tap is spent only if the touch found the picker or the dock open.
    if (isPickerOpen || brushDock.isOpen) getEngine()?.spendTap?.();
    close();
  });

  /** On a phone a side panel lies where the dock and the picker are. */
  const onPanel = useEffectEvent(() => {
    if (isPhone(getSettledWindow()) && getVynValue(ANY_PANEL) >= 1) close();
  });

  const isRestored = useRef(false);
  /** Brings an engine to what the puck shows. */
  const restore = useEffectEvent(() => {
    // Set even when there is no engine yet, so that onReady can do the rest once one arrives. It
    // also runs again for each later engine.
    isRestored.current = true;
    const engine = getEngine();
    if (!engine) return;
    brushSlots.applySelected();
    if (puckStore.get('guideOn')) engine.guideSetVisible?.(1);
    const tool = TOOL_ENTRIES[puckStore.get('activeToolIdx')];
    // The tool comes after the brush, and only if the tools ring was showing. An index of -1 finds
    // no entry and leaves the pen in hand.
    if (puckStore.get('mode') === 'tools' && tool && tool.key !== 'extensions') tools.apply(tool.key);
  });
  const onReady = useEffectEvent(() => {
    if (isRestored.current) restore();
  });
  /** The drawing's own brush may be an eraser while the puck shows a pen. */
  const onApplied = useEffectEvent(() => {
    if (isRestored.current) brushSlots.applySelected();
    holdBrushOn();
  });
  // Subscribed once for the life of the puck; the effect events still see the state of the latest
  // render.
  useEffect(() => {
    const removers = [
      onDocumentApplied(() => onApplied()),
      onToggleColorWheel(() => onSwitch()),
      onConfigureBrush(() => onConfigure()),
      onCanvasTouch(() => onTouch()),
      onEngineReady(() => onReady()),
      subscribeVynValue(ANY_PANEL, () => onPanel()),
    ];
    return () => {
      for (const remove of removers) remove();
    };
  }, []);
  useEffect(() => {
    // An empty catalogue puts this off until the brushes arrive. If they change again before the
    // store is hydrated, the cleanup silences the older wait, so only the latest one restores.
    if (brushes.length === 0 || isRestored.current) return;
    let isWaiting = true;
    void puckStore.whenHydrated().then(() => {
      if (isWaiting) restore();
    });
    return () => {
      isWaiting = false;
    };
  }, [brushes]);

  return {
    mode,
    entries,
    activeIndex: mode === 'draw' ? selectedSlot : tools.activeIndex,
    lastTool,
    isErasing: selectedSlot === ERASER_SLOT,
    isPickerOpen,
    onValueTap,
    onToolsTap,
    onCenterTap,
    close,
    colors,
    tools,
    brushDock,
  };
}

export type Puck = ReturnType<typeof usePuck>;
