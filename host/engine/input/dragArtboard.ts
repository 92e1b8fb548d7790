/** Moving the artboard by its frame. */
import { clamp } from '#/native-package/clamp';
import type { Core } from '../model.ts';
import { distance, type Gesture, type Sample } from './pointer.ts';

/** CSS pixels on both sides of the frame. */
const REACH = 12;

export function beginArtboardDrag(core: Core, first: Sample): Gesture | null {
  const board = core.tools.artboardDrag ? core.artboard() : null;
  if (!board) return null;
  const { view } = core;
  const { minX, minY, maxX, maxY } = board;
  const start = view.toCanvas(first.x, first.y);
  const nearest = { x: clamp(start.x, minX, maxX), y: clamp(start.y, minY, maxY) };
  const inwards = Math.min(start.x - minX, maxX - start.x, start.y - minY, maxY - start.y);
  // Outside the board the distance to its nearest edge counts, and inwards is negative. Inside,
  // that distance is 0 and inwards, the way to the closest edge, counts. Times zoom, the grip is
  // equally wide on the screen at any zoom.
  if (Math.max(distance(start, nearest), inwards) * view.zoom > REACH) return null;
  return {
    move(samples) {
      const last = samples[samples.length - 1];
      const to = view.toCanvas(last.x, last.y);
      // Counts from the board's place at the start, so single moves add up no errors.
      core.moveArtboard(minX + to.x - start.x, minY + to.y - start.y);
    },
    end() {},
    cancel: () => core.moveArtboard(minX, minY),
  };
}
