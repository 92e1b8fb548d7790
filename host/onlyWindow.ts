/**
 * One phone, one window: two windows on the same storage would write over each other's drawings. A second one waits, says
 * so, and goes on by itself when the first is closed.
 */
const PATIENCE_MS = 700;

export function becomeOnlyWindow(): Promise<void> {
  if (!navigator.locks) return Promise.resolve();
  return new Promise((resolve) => {
    // While a page reloads, its old self holds the lock a moment longer.
    const timer = setTimeout(showNotice, PATIENCE_MS);
    void navigator.locks.request('vyn', () => {
      clearTimeout(timer);
      document.getElementById('waiting')?.remove();
      resolve();
      // Held until the window closes.
      return new Promise(() => {});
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
