/*
 * Runs followPromise against the shared ToastState, one table row per way a promise can end. Each
 * row checks the loading toast, then that unwrap settles just like the source, and last what
 * became of the toast.
 */
import { expect, test, vi } from 'vitest';
import { followPromise, type ToastPromiseOptions } from './followPromise';
import { ToastState } from './registry';

/**
 * Stands in for a text function that throws; the toast should then go, while the promise's own
 * outcome stays untouched.
 */
const fails = () => {
  throw new Error('no text');
};

// Name, source, options and the toast expected at the end; undefined means that none stays active.
test.each<[string, () => Promise<unknown>, ToastPromiseOptions<unknown>, { type: string; title: unknown } | undefined]>(
  [
    ['success text', async () => 1, { success: 'Saved' }, { type: 'success', title: 'Saved' }],
    ['success function', async () => 2, { success: (n) => `${n} saved` }, { type: 'success', title: '2 saved' }],
    ['error function', () => Promise.reject('x'), { error: (why) => `Not ${why}` }, { type: 'error', title: 'Not x' }],
    [
      'failed response',
      async () => ({ ok: false, status: 500 }),
      { success: 'Saved', error: String },
      { type: 'error', title: 'HTTP error! status: 500' },
    ],
    ['failed response without a text', async () => ({ ok: false, status: 500 }), { success: 'Saved' }, undefined],
    ['error object without a text', async () => new Error('x'), { success: 'Saved' }, undefined],
    ['rejection without a text', () => Promise.reject('x'), { success: 'Saved' }, undefined],
    ['success function that fails', async () => 1, { success: fails }, undefined],
    ['error function that fails', () => Promise.reject('x'), { error: fails }, undefined],
    ['description function that fails', async () => 1, { success: 'Saved', description: fails }, undefined],
  ],
)('%s', async (_, source, options, expected) => {
  const onFinally = vi.fn();
  const { id, unwrap } = followPromise(source, { loading: 'Saving', finally: onFinally, ...options });
  // Looked up by id, because toasts of earlier rows remain in the shared registry.
  const toast = () => ToastState.getActiveToasts().find((active) => active.id === id);
  expect(toast()).toMatchObject({ type: 'loading', title: 'Saving' });
  // unwrap waits until the toast has followed, so the checks below need no further waiting.
  const [outcome] = await Promise.allSettled([unwrap()]);
  // Calls the source a second time for comparison, which works because each one gives the same
  // result on every call.
  expect(outcome).toEqual((await Promise.allSettled([source()]))[0]);
  expect(onFinally).toHaveBeenCalledOnce();
  if (expected) expect(toast()).toMatchObject(expected);
  else expect(toast()).toBeUndefined();
});
