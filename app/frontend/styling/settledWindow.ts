import { Dimensions } from 'react-native';
import type { WindowMetrics } from './tokens';

export const SETTLE_MS = 400;
const TALL = 600;

let measured: { width: number; height: number } | undefined;
let breakpoints = [375, 430, 768];
let settled: WindowMetrics = Dimensions.get('window');
let timer: ReturnType<typeof setTimeout> | undefined;
const listeners = new Set<() => void>();

const isLandscape = ({ width, height }: { width: number; height: number }) => width > height;

/** One number for the size class and whether the window is tall. */
const bucketOf = ({ width, height }: WindowMetrics) =>
  10 * breakpoints.filter((begin) => begin <= width).length + (height >= TALL ? 1 : 0);

/** The platform's window, with the size that the app's root view measured once there is one. */
export function getWindow(): WindowMetrics {
  return { ...Dimensions.get('window'), ...measured };
}

/** The window once it has come to rest: follows size class and orientation at once, anything smaller after a pause. */
export const getSettledWindow = (): WindowMetrics => settled;

export function subscribeWindow(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

function commit(window: WindowMetrics) {
  settled = window;
  for (const listener of [...listeners]) listener();
}

Dimensions.addEventListener('change', ({ window }) => {
  // The root view reports its turned size only after its next layout.
  if (measured && isLandscape(window) !== isLandscape(measured)) {
    measured = { width: measured.height, height: measured.width };
  }
  clearTimeout(timer);
  const next = getWindow();
  if (bucketOf(next) !== bucketOf(settled) || isLandscape(next) !== isLandscape(settled)) {
    commit(next);
    return;
  }
  timer = setTimeout(() => {
    const still = getWindow();
    if (still.width !== settled.width || still.height !== settled.height || still.scale !== settled.scale)
      commit(still);
  }, SETTLE_MS);
});

/** The size in dp of the app's root view, which may differ from the platform's window. */
export function reportMeasuredWindowSize(width: number, height: number) {
  if (width <= 0 || height <= 0) return;
  if (measured && Math.abs(measured.width - width) < 1 && Math.abs(measured.height - height) < 1) return;
  measured = { width, height };
  commit(getWindow());
}

/** Takes the widths at which size classes begin. */
export function setWindowBreakpoints(screens: Readonly<Record<string, number>> = {}) {
  breakpoints = Object.values(screens).filter((begin) => begin > 0);
}
