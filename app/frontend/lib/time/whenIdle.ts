/** Runs something once the app has a quiet moment. Returns how to call it off. */
export function whenIdle(run: () => void): () => void {
  // Some browsers can't tell.
  if (typeof requestIdleCallback !== 'function') {
    const timer = setTimeout(run, 100);
    return () => clearTimeout(timer);
  }
  const request = requestIdleCallback(run);
  return () => cancelIdleCallback(request);
}
