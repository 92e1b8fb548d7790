/**
 * Hears of each new density of the screen. A window that is moved to another screen keeps its size, and no resize tells of
 * it.
 */
export function onPixelRatio(listener: () => void): () => void {
  let query: MediaQueryList;
  const changed = () => {
    watch();
    listener();
  };
  const watch = () => {
    query = matchMedia(`(resolution: ${window.devicePixelRatio}dppx)`);
    query.addEventListener('change', changed, { once: true });
  };
  watch();
  return () => query.removeEventListener('change', changed);
}
