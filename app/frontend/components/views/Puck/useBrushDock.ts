import { useEffect, useEffectEvent, useMemo, useRef } from 'react';
import type { BrushRow } from '#/lib/brushCatalog';
import { useEngine, useVynBoolState, useVynJsonState } from '#/native-package';
import { puckStore, usePuckState } from '#/state/puckStore';
import { type BrushSlots, brushesFor, configOf, defaultBrush, ERASER_SLOT, rememberInSlot } from './brushSlots';
import { familyNames, familySectors } from './families';

/** The brush families on the outer ring, and the dock that offers the brushes of one. */
export function useBrushDock(brushes: readonly BrushRow[], brushSlots: BrushSlots, startDrawing: () => void) {
  const { getEngine } = useEngine();
  const [slots] = usePuckState('slots');
  const [selectedSlot] = usePuckState('selectedSlot');
  const [activeFamily, setActiveFamily] = usePuckState('activeFamily');
  const [isOpen, setOpen] = useVynBoolState('chrome:CanvasController:brushCtlOpen', false);
  const [pickedBrushId, setPickedBrushId] = useVynJsonState<string | null>(
    'chrome:CanvasController:pickedBrushId',
    null,
  );
  const families = useMemo(() => familyNames(brushes), [brushes]);
  const sectors = useMemo(() => familySectors(families), [families]);
  const offered = useMemo(
    () => brushesFor(brushes, selectedSlot, families[activeFamily]),
    [brushes, selectedSlot, families, activeFamily],
  );
  /** Where the highlight comes from when it moves. */
  const lastFamily = useRef(activeFamily);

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
  /** Until the user picks one: an eraser that leaves ink, or a pen slot that erases, would not be what it says. */
  function takeFittingBrush(slot: number) {
    const erasers = brushesFor(brushes, ERASER_SLOT, undefined);
    const isErasing = erasers.some(({ id }) => id === getEngine()?.getActiveBrushId?.());
    if (isErasing === (slot === ERASER_SLOT)) return;
    const brush = isErasing ? defaultBrush(brushes) : erasers.find(({ loaded, isSlice }) => loaded && !isSlice);
    if (brush) brushSlots.pick(slot, brush.id, brush.name, () => setPickedBrushId(brush.id));
  }
  function onPick(brushId: string) {
    const isKnown = slots[selectedSlot]?.memory[brushId] !== undefined;
    if (!isKnown) startDrawing();
    const name = brushes.find(({ id }) => id === brushId)?.name ?? brushId;
    brushSlots.pick(selectedSlot, brushId, name, () => setPickedBrushId(brushId));
  }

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
    if (brushes.length > 0) fillFirstSlot();
  }, [brushes]);

  // Another family or slot shows other brushes: the engine knows which of them it has.
  useEffect(() => {
    if (!isOpen) return;
    const name = getEngine()?.getActiveBrushName();
    setPickedBrushId(offered.find((brush) => brush.name === name)?.id ?? null);
  }, [isOpen, offered, setPickedBrushId, getEngine]);

  return {
    sectors,
    activeFamily,
    lastFamily,
    showFamily,
    showBrushOf,
    takeFittingBrush,
    isOpen,
    setOpen,
    /** What the dock itself shows and tells. */
    dock: {
      open: isOpen,
      onClose: () => setOpen(false),
      familyName: selectedSlot === ERASER_SLOT ? 'Eraser' : (families[activeFamily] ?? ''),
      brushes: offered,
      activeBrushId: pickedBrushId,
      onPick,
      onConfigChange: (changed: { width?: number; smoothness?: number }) =>
        rememberInSlot(getEngine(), selectedSlot, changed),
    },
  };
}
