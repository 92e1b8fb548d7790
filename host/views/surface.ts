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
const listeners = new Set<(surface: Surface) => void>();

export const currentSurface = () => current;

export function setSurface(surface: Surface | null) {
  current = surface;
  if (surface) for (const listener of listeners) listener(surface);
}

/** Hears of each new size and density. */
export function onSurface(listener: (surface: Surface) => void): () => void {
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
  };
}
