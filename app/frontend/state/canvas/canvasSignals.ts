/** Signals between the canvas screen, the puck and whoever else listens. */
function createSignal<Args extends unknown[]>() {
  const listeners = new Set<(...args: Args) => void>();
  return {
    on(listener: (...args: Args) => void): () => void {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    emit(...args: Args) {
      for (const listener of listeners) listener(...args);
    },
  };
}

/** The end of every engine boot. */
export const { on: onEngineReady, emit: emitEngineReady } = createSignal();
/** The canvas leaves its drawing for another one. What is under way belongs to the one before. */
export const { on: onDrawingLeft, emit: emitDrawingLeft } = createSignal();
/** A drawing was put onto the canvas, and its brush into the engine's hand. */
export const { on: onDocumentApplied, emit: emitDocumentApplied } = createSignal();
/** The engine changed the tool mode. */
export const { on: onEngineToolMode, emit: emitEngineToolMode } = createSignal<[mode: number]>();
/** A touch started on the canvas. */
export const { on: onCanvasTouch, emit: emitCanvasTouch } = createSignal();
export const { on: onToggleColorWheel, emit: emitToggleColorWheel } = createSignal();
/** Somebody wants to change the brush in hand. */
export const { on: onConfigureBrush, emit: emitConfigureBrush } = createSignal();

/** What a pen can be while one of its buttons is held. */
export type HeldTool = 'Picker' | 'SoftMask' | 'HardMask' | 'Slice';
/** None = the button is released. */
export const { on: onHoldTool, emit: emitHoldTool } = createSignal<[tool: HeldTool | null]>();
