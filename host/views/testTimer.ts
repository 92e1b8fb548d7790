import { vi } from 'vitest';

/** From now on timers of this length wait for the test and not for the clock, which runs ahead on a busy machine. */
export function holdTimers(ms: number) {
  const later = window.setTimeout;
  const waiting = new Set<() => void>();
  const timers = vi.spyOn(window, 'setTimeout').mockImplementation(((run: () => void, delay?: number) => {
    if (delay === ms) waiting.add(run);
    return delay === ms ? 0 : later(run, delay);
  }) as typeof setTimeout);
  return {
    /** Their time is over. */
    fire() {
      for (const run of waiting) run();
      waiting.clear();
    },
    release: () => timers.mockRestore(),
  };
}
