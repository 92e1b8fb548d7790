/** The canvas that still waits for the open drawing. Saved now, it would take its place. */
import type { VynEngine } from '#/native-package';

let waiting: VynEngine | null = null;

export const isAwaitingDrawing = (engine: VynEngine) => waiting === engine;
export const isDrawingAwaited = () => waiting !== null;
export function awaitDrawing(engine: VynEngine) {
  waiting = engine;
}
export function stopAwaitingDrawing(engine: VynEngine) {
  if (waiting === engine) waiting = null;
}
