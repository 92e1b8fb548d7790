/** For what is drawn anew so many times a second, at most. From `always` times on nothing waits. */
export function createPace(timesASecond: () => number, always = Number.POSITIVE_INFINITY) {
  let last = Number.NEGATIVE_INFINITY;
  return {
    /** Milliseconds until the next time; 0 = now. */
    wait() {
      const times = timesASecond();
      return times >= always ? 0 : Math.max(0, last + 1000 / times - performance.now());
    },
    took() {
      last = performance.now();
    },
  };
}

/** At their start values previews follow every move, as smoothly as the screen can show. */
export const START_RATE = { target: 120, preview: 30 };
