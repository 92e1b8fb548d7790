/*
 * Lends the pen another tool for as long as one of its buttons is held. The hold signal ends any
 * earlier hold first, then notes ring and tool index from puckStore, then applies the select tool
 * or holds a brush found by its catalogue name. A null tool ends the hold and does no more.
 */
import { useEffect, useEffectEvent, useRef } from 'react';
import type { BrushRow } from '#/lib/brushCatalog';
import { holdBrush, releaseBrush } from '#/lib/canvas/heldBrush';
import { useEngine } from '#/native-package';
import { type HeldTool, onHoldTool } from '#/state/canvas/canvasSignals';
import { puckStore } from '#/state/puckStore';
import type { Tools } from './useTools';

const BRUSH_NAMES: Partial<Record<HeldTool, string>> = { SoftMask: 'Soft Mask', HardMask: 'Hard Mask', Slice: 'Slice' };

/** While a button of the pen is held, the pen is another tool; then the one before comes back. */
export function useHeldTool(brushes: readonly BrushRow[], tools: Tools) {
  const { getEngine } = useEngine();
  const before = useRef<{ ring: 'draw' | 'tools'; tool: number }>(null);

  const hold = useEffectEvent((tool: HeldTool | null) => {
    releaseBrush();
    // Putting the old tool back before noting anew lets one hold follow another directly: from
    // Slice to Picker, the note still names the tool from before Slice.
    if (before.current) {
      tools.takeAgain(before.current.tool);
      puckStore.set('mode', before.current.ring);
    }
    before.current = null;
    const engine = getEngine();
    if (!tool || !engine) return;
    before.current = { ring: puckStore.get('mode'), tool: puckStore.get('activeToolIdx') };
    if (tool === 'Picker') return tools.apply('select');
    const brush = brushes.find(({ name }) => name === BRUSH_NAMES[tool]);
    if (!brush) return;
    tools.goBackToDrawing();
    holdBrush(engine, brush.id);
  });
  useEffect(() => onHoldTool((tool) => hold(tool)), []);
}
