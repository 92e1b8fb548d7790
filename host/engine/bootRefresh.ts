/** Tells the script once that the canvas shows what was applied to it. */
import type { Events } from './events.ts';

/** A document may come in several calls. */
const QUIET_MS = 250;

export function createBootRefresh(events: Events, drawn: (done: () => void) => void) {
  let requested = false;
  let ready = false;
  let timer: ReturnType<typeof setTimeout> | undefined;

  function tell() {
    if (!ready || !events.hasListener()) return;
    ready = false;
    events.emit('bootRefreshDone');
  }

  function wait() {
    clearTimeout(timer);
    timer = setTimeout(() => {
      drawn(() => {
        if (!requested) return;
        requested = false;
        ready = true;
        tell();
      });
    }, QUIET_MS);
  }

  return {
    request() {
      requested = true;
      wait();
    },
    documentApplied() {
      if (requested) wait();
    },
    /** The request may come before anybody listens. */
    listenerSet: tell,
    stop: () => clearTimeout(timer),
  };
}
