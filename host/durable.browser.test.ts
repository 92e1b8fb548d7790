import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { keepInMemoryOnly, openDurable } from './durable';

beforeAll(() => keepInMemoryOnly(false));
afterAll(() => keepInMemoryOnly());

test('what was written and removed stands so at the next start', async () => {
  const name = `test-${Date.now()}`;
  const store = await openDurable<string>(name);
  store.set('gone', 'x');
  store.set('kept', 'old');
  await store.saved();
  store.delete('gone');
  store.set('kept', 'new');
  expect(store.get('kept')).toBe('new');
  await store.saved();
  expect((await openDurable<string>(name)).entries()).toEqual([['kept', 'new']]);
  indexedDB.deleteDatabase(`vyn-${name}`);
});

test('what is written while the page goes away does not wait for a timer', async () => {
  const name = `test-hidden-${Date.now()}`;
  const store = await openDurable<string>(name);
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
  store.set('last', 'stroke');
  store.set('and', 'its list');
  await expect.poll(async () => (await openDurable<string>(name)).entries()).toHaveLength(2);
  vi.useRealTimers();
  vi.restoreAllMocks();
  indexedDB.deleteDatabase(`vyn-${name}`);
});

test('a refused write is told, and made up for with the next', async () => {
  const report = vi.spyOn(console, 'error').mockImplementation(() => {});
  const name = `test-refused-${Date.now()}`;
  const store = await openDurable<unknown>(name);
  store.set('first', 'text');
  store.set('second', () => 'functions can not be stored');
  await expect(store.saved()).rejects.toThrow();
  store.set('second', 'text');
  await store.saved();
  expect((await openDurable<unknown>(name)).entries()).toEqual([
    ['first', 'text'],
    ['second', 'text'],
  ]);
  expect(report).toHaveBeenCalled();
  indexedDB.deleteDatabase(`vyn-${name}`);
});

test('a full device still lets go of what makes room, and of nothing whose successor it refused', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const name = `test-full-${Date.now()}`;
  const store = await openDurable<string>(name);
  for (const key of ['deleted', 'replaced']) store.set(key, 'old');
  await store.saved();
  const kept = async () => (await openDurable<string>(name)).entries();

  vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(function (this: IDBObjectStore) {
    this.transaction.abort();
    throw new Error('QuotaExceededError');
  });
  store.set('successor', 'new');
  store.delete('replaced');
  store.free('deleted');
  await expect(store.saved()).rejects.toThrow();
  expect(await kept()).toEqual([['replaced', 'old']]);
  vi.restoreAllMocks();
  await store.saved();
  expect(await kept()).toEqual([['successor', 'new']]);
  indexedDB.deleteDatabase(`vyn-${name}`);
});
