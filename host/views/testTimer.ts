import { vi } from 'vitest';

/** From now on timers of these lengths wait for the test and not for the clock, which runs ahead on a busy machine. */
export function holdTimers(...lengths: number[]) {
  const { setTimeout: later, clearTimeout: forget } = window;
  const waiting = new Map<number, { ms: number; run(): void }>();
  let held = 0;
  const set = ((run: () => void, ms = 0) => {
    if (!lengths.includes(ms)) return later(run, ms);
    held -= 1;
    waiting.set(held, { ms, run });
    return held;
  }) as typeof setTimeout;
  const clear = (id?: number) => void (waiting.delete(id!) || forget(id));
  const mocks = [
    vi.spyOn(window, 'setTimeout').mockImplementation(set),
    vi.spyOn(window, 'clearTimeout').mockImplementation(clear as typeof clearTimeout),
  ];
  return {
    /** The time of those of this length is over. */
    fire(length = lengths[0]) {
      for (const [id, { ms, run }] of [...waiting]) {
        if (ms === length && waiting.delete(id)) run();
      }
    },
    release() {
      for (const mock of mocks) mock.mockRestore();
    },
  };
}

/** A clock that moves on only when the test says so, for motions of these lengths. */
export function holdClock(...lengths: number[]) {
  const timers = holdTimers(...lengths);
  let now = performance.now();
  const clock = vi.spyOn(performance, 'now').mockImplementation(() => now);
  return {
    pass(ms: number) {
      now += ms;
    },
    release() {
      clock.mockRestore();
      timers.release();
    },
  };
}
