import { useEffect, useEffectEvent, useMemo, useRef, useState } from 'react';
import type { BrushRow } from '#/lib/brushCatalog';
import { TOOL_DRAW, TOOL_NUDGE, TOOL_SELECT, TOOL_TEXT } from '#/lib/canvas/toolModes';
import { useEngine, useVynBoolState, useVynJsonState, useVynState, type VynEngine } from '#/native-package';
import { onCanvasTouch, onEngineReady, onEngineToolMode, onToggleColorWheel } from '#/state/canvas/canvasSignals';
import { puckStore, usePuckState } from '#/state/puckStore';
import { EXTENSIONS_OPEN, setPanelSlots } from '#/state/sidebarDock';
import { brushesFor, configOf, createBrushSlots, defaultBrush, ERASER_SLOT, rememberInSlot } from './brushSlots';
import { drawEntries, type PuckMode, TOOL_ENTRIES, toolIndexOf } from './entries';
import { familyNames, familySectors } from './families';
import type { ValueZone } from './geometry';
import { useColorPicking } from './useColorPicking';
import { usePressFlash } from './usePressFlash';

type ToolMode = Parameters<VynEngine['setToolMode']>[0];

export interface PuckActions {
  /** After each tap on the centre that counts. */
  onPress?: () => void;
  /** Told of taps on tools, undo and redo. */
  onTool?: (key: string) => void;
  /** Changes the tool mode of screen and engine; without it the engine's own is set. */
  onToolMode?: (mode: number) => void;
  onToggleMeasure?: () => void;
}

const CENTER_PAUSE_MS = 350;
const NUDGE_RADIUS = 120;

/** The engine's tool modes by the ring's entries. Panning is drawing in which one finger moves the view. */
const MODE_OF: Readonly<Record<string, ToolMode>> = {
  pan: TOOL_DRAW,
  text: TOOL_TEXT,
  select: TOOL_SELECT,
  nudge: TOOL_NUDGE,
};
const ENTRY_OF: Readonly<Record<number, string>> = {
  [TOOL_TEXT]: 'text',
  [TOOL_SELECT]: 'select',
  [TOOL_NUDGE]: 'nudge',
};

/** What the puck shows, and what its taps do. */
export function usePuck(firstColor: string, brushes: readonly BrushRow[], actions: PuckActions) {
  const holder = useEngine();
  const { getEngine } = holder;
  const [mode, setMode] = usePuckState('mode');
  const [slots] = usePuckState('slots');
  const [selectedSlot, setSelectedSlot] = usePuckState('selectedSlot');
  const [activeToolIdx, setActiveToolIdx] = usePuckState('activeToolIdx');
  const [activeFamily, setActiveFamily] = usePuckState('activeFamily');
  const [isPickerOpen, setPickerOpen] = useVynBoolState('chrome:CanvasController:pickerOpen', false);
  const [isDockOpen, setDockOpen] = useVynBoolState('chrome:CanvasController:brushCtlOpen', false);
  const [pickedBrushId, setPickedBrushId] = useVynJsonState<string | null>(
    'chrome:CanvasController:pickedBrushId',
    null,
  );
  const [isNudging, setNudging] = useVynBoolState('chrome:CanvasController:nudgeToolOn', false);
  const [nudgeRadius, setNudgeRadius] = useVynState('chrome:CanvasController:nudgeRadius', NUDGE_RADIUS);

  const flash = usePressFlash();
  const colors = useColorPicking(isPickerOpen, firstColor);
  const { showColor, keepPicked } = colors;
  const [brushSlots] = useState(() => createBrushSlots(holder, { onColor: showColor, beforeChange: keepPicked }));

  const families = useMemo(() => familyNames(brushes), [brushes]);
  const sectors = useMemo(() => familySectors(families), [families]);
  const entries = useMemo(() => (mode === 'draw' ? drawEntries(slots) : TOOL_ENTRIES), [mode, slots]);
  const dockBrushes = useMemo(
    () => brushesFor(brushes, selectedSlot, families[activeFamily]),
    [brushes, selectedSlot, families, activeFamily],
  );

  /** Where the highlights come from when they move. */
  const lastTool = useRef(mode === 'draw' ? selectedSlot : activeToolIdx);
  const lastFamily = useRef(activeFamily);
  const lastCenterTap = useRef(-Infinity);

  function close() {
    setPickerOpen(false);
    setDockOpen(false);
  }
  function setToolMode(next: ToolMode) {
    if (actions.onToolMode) actions.onToolMode(next);
    else getEngine()?.setToolMode(next);
  }
  const setPanning = (on: 0 | 1) => getEngine()?.setSingleFingerPan?.(on);
  function applyTool(key: string) {
    setPanning(key === 'pan' ? 1 : 0);
    if (key in MODE_OF) setToolMode(MODE_OF[key]);
  }
  function goBackToDrawing() {
    setPanning(0);
    setToolMode(TOOL_DRAW);
    setActiveToolIdx(-1);
  }

  function showFamily(index: number) {
    if (index < 0 || index === puckStore.get('activeFamily')) return;
    lastFamily.current = puckStore.get('activeFamily');
    setActiveFamily(index);
  }
  /** Turns the dock to the brush that a slot holds. */
  function showBrushOf(slot: number) {
    const config = configOf(puckStore.get('slots')[slot]);
    if (!config) return;
    const row = brushes.find(({ id }) => id === config.brushId);
    if (row && slot !== ERASER_SLOT) showFamily(families.indexOf(row.packName));
    setPickedBrushId(config.brushId);
  }
  function openDock(slot: number) {
    setPickerOpen(false);
    showBrushOf(slot);
    setDockOpen(true);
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
    lastTool.current = next === 'draw' ? selectedSlot : activeToolIdx;
    setMode(next);
    close();
    if (next === 'tools') return;
    goBackToDrawing();
    brushSlots.applySelected();
  }

  function onToolsTap(index: number) {
    const { key } = entries[index];
    flash(`tool:${key}`);
    if (key === 'undo') getEngine()?.undoLayerOp?.();
    else if (key === 'redo') getEngine()?.redoLayerOp?.();
    else if (mode === 'draw') return onSlotTap(index);
    else onToolTap(key, index);
    actions.onTool?.(key);
  }
  function onSlotTap(slot: number) {
    goBackToDrawing();
    if (slot === selectedSlot) {
      if (isDockOpen) setDockOpen(false);
      else openDock(slot);
      return;
    }
    lastTool.current = selectedSlot;
    setSelectedSlot(slot);
    if (!configOf(slots[slot])) {
      openDock(slot);
      takeFittingBrush(slot);
      return;
    }
    brushSlots.applySelected();
    if (isDockOpen) showBrushOf(slot);
  }
  /** Until the user picks one: an eraser that leaves ink, or a pen slot that erases, would not be what it says. */
  function takeFittingBrush(slot: number) {
    const erasers = brushesFor(brushes, ERASER_SLOT, undefined);
    const isErasing = erasers.some(({ id }) => id === getEngine()?.getActiveBrushId?.());
    if (isErasing === (slot === ERASER_SLOT)) return;
    const brush = isErasing ? defaultBrush(brushes) : erasers.find(({ loaded, isSlice }) => loaded && !isSlice);
    if (brush) brushSlots.pick(slot, brush.id, brush.name, () => setPickedBrushId(brush.id));
  }
  function onToolTap(key: string, index: number) {
    if (key === 'extensions' || key === 'collab') {
      close();
      if (key === 'extensions') setPanelSlots(EXTENSIONS_OPEN);
    } else if (index === activeToolIdx) {
      goBackToDrawing();
    } else {
      lastTool.current = activeToolIdx >= 0 ? activeToolIdx : (index + 1) % TOOL_ENTRIES.length;
      setActiveToolIdx(index);
      applyTool(key);
    }
  }

  function onCenterTap() {
    const now = performance.now();
    if (now - lastCenterTap.current < CENTER_PAUSE_MS) return;
    lastCenterTap.current = now;
    flash('center');
    togglePicker();
    actions.onPress?.();
  }
  function togglePicker() {
    setPickerOpen((open) => !open);
    setDockOpen(false);
  }

  /** The engine has another tool, whoever gave it. */
  const followEngine = useEffectEvent((engineMode: number) => {
    setNudging(engineMode === TOOL_NUDGE);
    const active = puckStore.get('activeToolIdx');
    const key = ENTRY_OF[engineMode];
    if (!key) {
      if (engineMode === TOOL_DRAW && TOOL_ENTRIES[active]?.key !== 'pan') setActiveToolIdx(-1);
      return;
    }
    const index = toolIndexOf(key);
    if (puckStore.get('mode') !== 'tools') {
      setMode('tools');
      close();
    }
    if (index === active) return;
    lastTool.current = active >= 0 ? active : index;
    setActiveToolIdx(index);
  });
  const onSwitch = useEffectEvent(togglePicker);
  const onTouch = useEffectEvent(close);

  useEffect(() => {
    if (isNudging) setNudgeRadius(getEngine()?.getNudgeRadius?.() ?? NUDGE_RADIUS);
  }, [isNudging, setNudgeRadius, getEngine]);

  const isRestored = useRef(false);
  /** Brings an engine to what the puck shows. */
  const restore = useEffectEvent(() => {
    isRestored.current = true;
    const engine = getEngine();
    if (!engine) return;
    brushSlots.applySelected();
    if (puckStore.get('guideOn')) engine.guideSetVisible?.(1);
    const tool = TOOL_ENTRIES[puckStore.get('activeToolIdx')];
    if (puckStore.get('mode') === 'tools' && tool && tool.key !== 'extensions') applyTool(tool.key);
  });
  const onReady = useEffectEvent(() => {
    if (isRestored.current) restore();
  });

  useEffect(() => {
    const removers = [
      onEngineToolMode((engineMode) => followEngine(engineMode)),
      onToggleColorWheel(() => onSwitch()),
      onCanvasTouch(() => onTouch()),
      onEngineReady(() => onReady()),
    ];
    return () => {
      for (const remove of removers) remove();
    };
  }, []);

  const isFilled = useRef(false);
  const fillFirstSlot = useEffectEvent(() => {
    const first = defaultBrush(brushes);
    if (!first || isFilled.current) return;
    isFilled.current = true;
    brushSlots.fillFirst(first);
    const family = families.indexOf(first.packName);
    if (family >= 0) setActiveFamily(family);
  });
  useEffect(() => {
    if (brushes.length === 0) return;
    fillFirstSlot();
    if (isRestored.current) return;
    let isWaiting = true;
    void puckStore.whenHydrated().then(() => {
      if (isWaiting) restore();
    });
    return () => {
      isWaiting = false;
    };
  }, [brushes]);

  // Another family or slot shows other brushes: the engine knows which of them it has.
  useEffect(() => {
    if (!isDockOpen) return;
    const name = getEngine()?.getActiveBrushName();
    setPickedBrushId(dockBrushes.find((brush) => brush.name === name)?.id ?? null);
  }, [isDockOpen, dockBrushes, setPickedBrushId, getEngine]);

  function onBrushPick(brushId: string) {
    const isKnown = slots[selectedSlot]?.memory[brushId] !== undefined;
    if (!isKnown) setToolMode(TOOL_DRAW);
    const name = brushes.find(({ id }) => id === brushId)?.name ?? brushId;
    brushSlots.pick(selectedSlot, brushId, name, () => setPickedBrushId(brushId));
  }

  return {
    mode,
    entries,
    activeIndex: mode === 'draw' ? selectedSlot : activeToolIdx,
    lastTool,
    sectors,
    activeFamily,
    lastFamily,
    isPickerOpen,
    isDockOpen,
    isErasing: selectedSlot === ERASER_SLOT,
    isNudging,
    nudgeRadius,
    onValueTap,
    onToolsTap,
    onFamilyTap: showFamily,
    onCenterTap,
    close,
    colors,
    dock: {
      open: isDockOpen,
      onClose: () => setDockOpen(false),
      familyName: selectedSlot === ERASER_SLOT ? 'Eraser' : (families[activeFamily] ?? ''),
      brushes: dockBrushes,
      activeBrushId: pickedBrushId,
      onPick: onBrushPick,
      onConfigChange: (changed: { width?: number; smoothness?: number }) =>
        rememberInSlot(getEngine(), selectedSlot, changed),
    },
    onNudge(radius: number) {
      getEngine()?.setNudgeRadius?.(radius);
    },
    onNudged(radius: number) {
      getEngine()?.setNudgeRadius?.(radius);
      setNudgeRadius(radius);
    },
  };
}

export type Puck = ReturnType<typeof usePuck>;
