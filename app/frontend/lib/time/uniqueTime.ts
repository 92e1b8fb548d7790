let last = 0;

/** The present time for a name; two askers within one millisecond get different ones. */
export function uniqueTime(): number {
  last = Math.max(Date.now(), last + 1);
  return last;
}
