/*
 * Plays a pen under fake timers, up for 200 ms at a time, to see when `whenIdle` runs its task.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { setVynValue } from '#/native-package/slots';
import { whenIdle } from './whenIdle';

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

test('what can wait runs in a quiet moment, and not between two letters', () => {
  const run = vi.fn();
  const calledOff = vi.fn();
  setVynValue('__strokeActive', 1);
  whenIdle(run);
  const callOff = whenIdle(calledOff);
  vi.advanceTimersByTime(2000);
  for (const isDown of [0, 1, 0]) {
    setVynValue('__strokeActive', isDown);
    vi.advanceTimersByTime(200);
  }
  // Each pause so far was 200 ms, less than the 400 ms of rest that it takes.
  expect(run).not.toHaveBeenCalled();
  callOff();
  vi.advanceTimersByTime(1000);
  expect(run).toHaveBeenCalledOnce();
  expect(calledOff).not.toHaveBeenCalled();
});
