import type { Clock } from '#/lib/time/clock';

const TICK_MS = 1000;

/**
 * Milliseconds that the server has lived through: what lasts is counted so, since the date may be set, and a machine that
 * slept has kept nobody waiting. A late tick counts as one, and another for a busy machine.
 */
export function livedTime(clock: Clock): () => number {
  let lived = 0;
  let last = clock.now();
  const count = () => {
    const now = clock.now();
    lived += Math.min(Math.max(now - last, 0), 2 * TICK_MS);
    last = now;
    return lived;
  };
  clock.every(TICK_MS, count);
  return count;
}
