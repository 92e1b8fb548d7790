/*
 * Takes one window through hidden, seen, hidden again and left, and asks after each step whether
 * the lock is held.
 */
import { expect, test, vi } from 'vitest';
import { becomeOnlyWindow } from './onlyWindow';

/**
 * With `ifAvailable`, a lock that is held gives null at once and the request doesn't queue.
 */
const isTaken = () => navigator.locks.request('vyn', { ifAvailable: true }, (lock) => lock === null);

test('a window that nobody looks at lets others have Vyn, and one that is left gives it back', async () => {
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
  const turn = (isHidden: boolean) => {
    hidden.mockReturnValue(isHidden);
    document.dispatchEvent(new Event('visibilitychange'));
  };
  let runs = false;
  const started = becomeOnlyWindow().then(() => {
    runs = true;
  });
  // Behind its own question and request.
  await navigator.locks.query();
  await navigator.locks.request('vyn', () => {});
  expect([await isTaken(), runs]).toEqual([false, false]);
  turn(false);
  await started;
  expect(await isTaken()).toBe(true);
  turn(true);
  turn(false);
  expect(await isTaken()).toBe(true);
  // `hidden` is still false here, so the lock is let go by the `visibilitychange` that follows.
  window.dispatchEvent(new Event('pagehide'));
  turn(true);
  await expect.poll(isTaken).toBe(false);
});
