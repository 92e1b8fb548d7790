import { useEffect, useState } from 'react';
import { onEngineReady } from '#/state/canvas/canvasSignals';
import { useActiveDrawingId } from '#/state/drawingStore';

/** Another number for each drawing that the canvas comes to show, and for each engine. */
export function useShownDrawing(): number {
  const drawingId = useActiveDrawingId();
  const [shown, setShown] = useState({ drawingId, count: 0 });
  if (drawingId !== shown.drawingId) {
    // What is drawn before its first save has no id yet: the id that comes is no other drawing.
    setShown({ drawingId, count: shown.drawingId ? shown.count + 1 : shown.count });
  }
  useEffect(() => onEngineReady(() => setShown((last) => ({ ...last, count: last.count + 1 }))), []);
  return shown.count;
}
