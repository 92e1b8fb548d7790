/*
 * Keeps one measured pair of window and screen sizes and hands it out on request, to change
 * listeners and to a React hook. A resize of the window or a new pixel ratio measures again; the
 * listeners are told only when width, height or scale differ.
 */
import { useSyncExternalStore } from 'react';
import type { ScaledSize } from 'react-native';
import { onPixelRatio } from '../pixelRatio';

type Sizes = { window: ScaledSize; screen: ScaledSize };

const listeners = new Set<(sizes: Sizes) => void>();
let sizes = read();

/** Window and screen are both the layout viewport: the on-screen keyboard never changes it. */
function read(): Sizes {
  const size =
    typeof document === 'undefined'
      ? { width: 412, height: 915, scale: 1, fontScale: 1 }
      : {
          width: document.documentElement.clientWidth,
          height: document.documentElement.clientHeight,
          scale: window.devicePixelRatio || 1,
          fontScale: 1,
        };
  return { window: size, screen: size };
}

if (typeof window !== 'undefined') {
  const update = () => {
    const { width, height, scale } = sizes.window;
    const next = read();
    if (next.window.width === width && next.window.height === height && next.window.scale === scale) return;
    sizes = next;
    // The round goes over a copy, so a listener may leave or join while it runs.
    for (const listener of [...listeners]) listener(sizes);
  };
  window.addEventListener('resize', update);
  onPixelRatio(update);
}

function subscribe(listener: (sizes: Sizes) => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

export const Dimensions = {
  get: (dimension: keyof Sizes) => sizes[dimension],
  addEventListener: (_type: 'change', listener: (sizes: Sizes) => void) => ({ remove: subscribe(listener) }),
};

export function useWindowDimensions(): ScaledSize {
  // React compares snapshots by identity: `sizes` must stay the same object until a measure
  // differs, or components would render without end.
  return useSyncExternalStore(subscribe, () => sizes.window);
}
