/** For what is drawn anew so many times a second, at most. */
export function createPace(timesASecond: () => number) {
  let last = Number.NEGATIVE_INFINITY;
  return {
    /** Milliseconds until the next time; 0 = now. */
    wait: () => Math.max(0, last + 1000 / timesASecond() - performance.now()),
    took() {
      last = performance.now();
    },
  };
}
