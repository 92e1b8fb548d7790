/*
 * Five jobs run through the queue against a stubbed requestAnimationFrame that only collects its
 * callbacks, so each frame is run by hand and the calls made so far are counted after it.
 */
import { expect, test, vi } from 'vitest';
import { enqueueThumb, setOnThumbQueueDrained } from './thumbQueue';

test('two pictures a frame, and a word when the last one is made', () => {
  const frames: (() => void)[] = [];
  vi.stubGlobal('requestAnimationFrame', (frame: () => void) => frames.push(frame));
  const [job, drained] = [vi.fn(), vi.fn()];
  setOnThumbQueueDrained(drained);
  for (let i = 0; i < 5; i++) enqueueThumb(job);
  const done: number[][] = [];
  while (frames.length > 0) {
    frames.shift()!();
    done.push([job.mock.calls.length, drained.mock.calls.length]);
  }
  expect(done).toEqual([
    [2, 0],
    [4, 0],
    [5, 1],
  ]);
});
