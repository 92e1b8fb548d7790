/** Undo and redo by the keys that people press in a browser. */
import type { VynEngine } from '#/native-package/engineTypes';
import { currentSurface } from '../views/surface';
import { isTextField } from './browserWindow';

let current: VynEngine | undefined;

/** Beneath the library, say, nobody would see what is undone. */
function isCanvasInSight(): boolean {
  const host = currentSurface()?.canvasHost;
  if (!host) return true;
  const { left, top, width, height } = host.getBoundingClientRect();
  const shows = (part: number) => host.contains(document.elementFromPoint(left + width * part, top + height / 2));
  // A side panel leaves no more than a margin on a phone.
  return [0.01, 0.25, 0.5, 0.75].some(shows);
}

function onKey(event: KeyboardEvent) {
  if (!(event.ctrlKey || event.metaKey) || event.altKey || isTextField(event.target)) return;
  const key = event.key.toLowerCase();
  if (key !== 'z' && key !== 'y') return;
  event.preventDefault();
  if (!isCanvasInSight()) return;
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
