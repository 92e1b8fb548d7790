/**
 * One phone, one window: two windows on the same storage would write over each other's drawings. A second one waits, says
 * so, and goes on by itself when the first is closed.
 */
import { endWriting } from './durable';

const PATIENCE_MS = 700;
/** Stands in `localStorage` while a window runs Vyn. */
const RUNS = 'vyn-runs';
const ARRIVAL_MS = 2000;

export async function becomeOnlyWindow(): Promise<void> {
  if (!navigator.locks) return;
  const { held = [] } = await navigator.locks.query();
  const isSuccessor = held.some(({ name }) => name === 'vyn');
  // Next in line is often a forgotten window, and the one that has Vyn only reloads.
  while (!(await takeTurn())) await untilLookedAt();
  if (isSuccessor) await untilNotesArrive();
  localStorage.setItem(RUNS, '1');
}

/** Browsers pass a lock on sooner than what the window before has noted as it left. One that crashed never says so. */
async function untilNotesArrive() {
  const end = performance.now() + ARRIVAL_MS;
  while (localStorage.getItem(RUNS) && performance.now() < end) await new Promise((done) => setTimeout(done, 20));
}

/** False when the turn came while nobody looked at this window. */
function takeTurn(): Promise<boolean> {
  return new Promise((resolve) => {
    // While a page reloads, its old self holds the lock a moment longer.
    const timer = setTimeout(showNotice, PATIENCE_MS);
    void navigator.locks.request('vyn', () => {
      clearTimeout(timer);
      document.getElementById('waiting')?.remove();
      resolve(!document.hidden);
      return document.hidden ? undefined : untilLeft();
    });
  });
}

const untilLookedAt = () =>
  new Promise<void>((resolve) => {
    const look = () => {
      if (document.hidden) return;
      document.removeEventListener('visibilitychange', look);
      resolve();
    };
    document.addEventListener('visibilitychange', look);
    look();
  });

/** Until it closes or shows another page: the browser may keep this one for its "Back" button, and all that it holds. */
function untilLeft() {
  window.addEventListener('pageshow', ({ persisted }) => persisted && location.reload());
  return new Promise<void>((resolve) => {
    const leave = () => {
      endWriting();
      localStorage.removeItem(RUNS);
      resolve();
    };
    window.addEventListener('pagehide', () => {
      // The app stores its last changes as it goes out of sight, and this listener comes after its own.
      if (document.hidden) leave();
      else document.addEventListener('visibilitychange', leave, { once: true });
    });
  });
}

function showNotice() {
  const notice = document.createElement('p');
  notice.id = 'waiting';
  notice.role = 'status';
  notice.textContent = 'Vyn is open in another window of this browser. Close it there to go on here.';
  document.body.append(notice);
}
