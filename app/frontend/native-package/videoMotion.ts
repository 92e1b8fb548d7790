import { base64ToBytes } from './base64';
import { answerOr, NativeVynVideoMotion, onDeviceEvent } from './nativeModules';

/** One brightness from 0 to 255 per cell, row by row. */
export interface VynMotionGrid {
  grid: Uint8Array;
  cols: number;
  rows: number;
}

/** Samples a camera track into a coarse grid, enough to tell a calm picture from a moving one. */
export const vynVideoMotion = {
  available: () => NativeVynVideoMotion() !== null,
  start: (trackId: string, cols = 32, rows = 24, everyMs = 250) =>
    answerOr(false, () => NativeVynVideoMotion()?.start(trackId, cols, rows, everyMs)),
  stop: () => answerOr<void>(undefined, () => NativeVynVideoMotion()?.stop()),
  onGrid: (listener: (grid: VynMotionGrid) => void) =>
    onDeviceEvent<{ grid?: string; cols?: number; rows?: number }>(
      'vynVideoMotion',
      ({ grid, cols = 32, rows = 24 }) => {
        if (grid) listener({ grid: base64ToBytes(grid), cols, rows });
      },
    ),
};
