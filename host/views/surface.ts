/**
 * The surface on the screen: the engine made next draws into it. Engine and surface meet only here.
 */
export interface Surface {
  /** Takes the engine's canvases and the drawing touches; fills the view. */
  canvasHost: HTMLElement;
  /** Physical pixels. */
  width: number;
  height: number;
  /** Physical pixels per dp. */
  scale: number;
}

let current: Surface | null = null;
const listeners = new Set<(surface: Surface | null) => void>();

export const currentSurface = () => current;

/** Hears of each new surface and size, and of its end (null). */
export function onSurface(listener: (surface: Surface | null) => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

export function setSurface(surface: Surface | null) {
  current = surface;
  for (const listener of [...listeners]) listener(surface);
}
