/** Undo and redo by the keys that people press in a browser. */
import type { VynEngine } from '#/native-package/engineTypes';
import { isTextField } from './browserWindow';

let current: VynEngine | undefined;

function onKey(event: KeyboardEvent) {
  if (!(event.ctrlKey || event.metaKey) || event.altKey || isTextField(event.target)) return;
  const key = event.key.toLowerCase();
  if (key !== 'z' && key !== 'y') return;
  event.preventDefault();
  if (key === 'y' || event.shiftKey) current?.redoLayerOp?.();
  else current?.undoLayerOp?.();
}

/** The keys act on the engine made last. */
export function withUndoKeys(create: () => VynEngine): () => VynEngine {
  document.addEventListener('keydown', onKey);
  return () => {
    current = create();
    return current;
  };
}
