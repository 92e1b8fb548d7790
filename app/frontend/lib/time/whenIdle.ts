import { getVynValue } from '#/native-package/slots';

/** Between two letters a pen is up for a moment only. */
const REST_MS = 400;

let drawnAt = Number.NEGATIVE_INFINITY;

function isAtRest(): boolean {
  if (getVynValue('__strokeActive') >= 0.5) drawnAt = performance.now();
  return performance.now() - drawnAt >= REST_MS;
}

/** Some browsers can't tell. */
function onIdle(run: () => void): () => void {
  if (typeof requestIdleCallback !== 'function') {
    const timer = setTimeout(run, 100);
    return () => clearTimeout(timer);
  }
  const request = requestIdleCallback(run);
  return () => cancelIdleCallback(request);
}

/** Runs something once the app has a quiet moment, and nobody draws. Returns how to call it off. */
export function whenIdle(run: () => void): () => void {
  let callOff = onIdle(function look() {
    if (isAtRest()) return run();
    const timer = setTimeout(() => {
      callOff = onIdle(look);
    }, REST_MS / 4);
    callOff = () => clearTimeout(timer);
  });
  return () => callOff();
}
