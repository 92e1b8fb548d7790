/*
 * Drives a toaster's store through the registry under a fake clock and checks which toasts are
 * left. `receive` is subscribed before each test, and `runAllTimers` brings the store to rest,
 * since it shows and removes toasts in timers.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ToastState } from './registry';
import { getToasterStore } from './toasterStore';

const { receive, useToaster } = getToasterStore();
let unsubscribe: () => void;

beforeEach(() => {
  vi.useFakeTimers();
  unsubscribe = ToastState.subscribe(receive);
});
afterEach(() => {
  unsubscribe();
  vi.useRealTimers();
});

// At 0 ms the dismissal's own timer is still waiting; at 100 ms the toast is halfway through its
// 200 ms removal. Raising the id again has to cancel either.
test.each([0, 100])('a message raised under the id of a toast, %i ms after all were dismissed, stays', (ms) => {
  const id = ToastState.create({ message: 'Saving', type: 'loading' });
  vi.runAllTimers();
  ToastState.dismiss();
  if (ms > 0) vi.advanceTimersByTime(ms);
  ToastState.create({ id, message: 'Not saved', type: 'error' });
  vi.runAllTimers();
  expect(useToaster.getState()).toMatchObject({ toasts: [{ id, title: 'Not saved' }], removing: {} });
  ToastState.dismiss(id);
  vi.runAllTimers();
  expect(useToaster.getState().toasts).toEqual([]);
});

test('of many notices at once only the newest are kept, and what waits for an answer or stands elsewhere', () => {
  const dialog = getToasterStore('dialog');
  const leave = ToastState.subscribe(dialog.receive);
  const question = ToastState.create({ message: 'Camera?', duration: 30_000 });
  ToastState.create({ message: 'Not saved', toasterId: 'dialog' });
  for (let i = 1; i <= 100; i++) ToastState.create({ message: `Note ${i}` });
  vi.runAllTimers();
  const { toasts } = useToaster.getState();
  expect(toasts.length).toBeLessThan(10);
  // Six newest notes stay, and the question behind them does too, because it has a duration: 7 of
  // 101.
  expect([toasts[0], toasts.at(-1)]).toMatchObject([{ title: 'Note 100' }, { id: question }]);
  expect(dialog.useToaster.getState().toasts).toMatchObject([{ title: 'Not saved' }]);
  // The one more is the dialog's toast.
  expect(ToastState.getActiveToasts()).toHaveLength(toasts.length + 1);
  leave();
});
