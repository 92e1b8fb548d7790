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
