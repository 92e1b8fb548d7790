/*
 * Tests how raising, dismissing and subscribing work together, with a new registry for each test
 * so that ids and history don't carry over.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { createToastRegistry } from './registry';

let registry: ReturnType<typeof createToastRegistry>;
beforeEach(() => {
  // Dismissing by id is announced from a timer, which the tests have to control. The returned
  // function is the cleanup that Vitest runs after each test.
  vi.useFakeTimers();
  registry = createToastRegistry();
  return () => vi.useRealTimers();
});

test('raising a toast again right after its dismissal keeps it, with what it had', () => {
  const heard = vi.fn();
  const id = registry.create({ message: 'Saving', description: 'Page 1' });
  registry.subscribe(heard);
  registry.dismiss(id);
  registry.create({ id, message: 'Saved' });
  // Would fire the announcement if raising the toast again hadn't cancelled its timer; the last
  // call heard would then be the dismissal.
  vi.runAllTimers();
  expect(heard).toHaveBeenLastCalledWith({ id, title: 'Saved', description: 'Page 1', dismissible: true });
  expect(registry.getActiveToasts()).toHaveLength(1);
});

test('a toast raised after its dismissal starts anew, and later subscribers hear only active ones', () => {
  const id = registry.create({ message: 'Saving', description: 'Page 1' });
  registry.create({ message: 'Other' });
  // Without an id there is no timer to cancel, so the next create drops the old entry, description
  // included.
  registry.dismiss();
  registry.create({ id, message: 'Not saved', type: 'error' });
  const heard = vi.fn();
  registry.subscribe(heard);
  expect(heard.mock.calls).toEqual([[{ id, title: 'Not saved', type: 'error', dismissible: true }]]);
});

test('the history forgets dismissed toasts beyond 100, never active ones', () => {
  for (let n = 1; n <= 150; n++) registry.dismiss(registry.create({ message: `${n}` }));
  expect(registry.getHistory()).toHaveLength(100);
  registry.dismiss();
  // The new toasts push out the dismissed ones until 100 are active; the last 20 then go beyond
  // the limit.
  for (let n = 1; n <= 120; n++) registry.create({ message: `${n}` });
  expect(registry.getHistory()).toHaveLength(120);
});
