/*
 * Runs the stores against the browser's own IndexedDB and compares what a newly opened store reads
 * with what was written. A store that is already open would not prove much, since it mixes its
 * pending changes into what it reads. Full devices and vanished pages are imitated by replacing
 * `put` or `document.hidden`, which has to be undone before the final check. Each test has a
 * database named after the current time and deletes it at the end.
 */
import { clear, createStore } from 'idb-keyval';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { keepInMemoryOnly, openDisk, openDurable } from './durable';

// `openDisk` looks at this switch once, when a store is opened, so it must be off before the first
// test opens one.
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
  // Answered from memory: the change is not yet on the disk here.
  expect(store.get('kept')).toBe('new');
  await store.saved();
  expect((await openDurable<string>(name)).entries()).toEqual([['kept', 'new']]);
  indexedDB.deleteDatabase(`vyn-${name}`);
});

test('what is written while the page goes away does not wait for a timer', async () => {
  const name = `test-hidden-${Date.now()}`;
  const store = await openDurable<string>(name);
  // The timer that would save never fires now, so only the microtask queued for a hidden page can
  // write.
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
  store.set('last', 'stroke');
  // Set in the same turn as `last`, so the first microtask takes both into one transaction and the
  // second finds nothing left.
  store.set('and', 'its list');
  await expect.poll(async () => (await openDurable<string>(name)).entries()).toHaveLength(2);
  vi.useRealTimers();
  vi.restoreAllMocks();
  indexedDB.deleteDatabase(`vyn-${name}`);
});

test("who clears the browser's data is noticed with the next write, and only then", async () => {
  const name = `test-cleared-${Date.now()}`;
  const onCleared = vi.fn();
  const disk = openDisk<string>(name, { notes: true, onCleared });
  for (const value of ['a', 'b', 'c', 'd']) {
    disk.set('line', value);
    await disk.saved();
    // Each write leaves its number and looks for an earlier one. `a` finds none, but nothing was
    // confirmed before it, so that is no loss. `b` finds 1. `c` finds none although 2 was
    // confirmed, which is the one call; `d` finds 3 again.
    expect(onCleared).toHaveBeenCalledTimes(value > 'b' ? 1 : 0);
    // Takes the row with the write number away too, and its absence is what gives the clearing
    // away.
    if (value === 'b') await clear(createStore(`vyn-${name}`, name));
  }
  indexedDB.deleteDatabase(`vyn-${name}`);
});

test('what a page could not store before it left is there at the next start, and never replaces anything newer', async () => {
  const report = vi.spyOn(console, 'error').mockImplementation(() => {});
  const name = `test-left-${Date.now()}`;
  const note = `vyn-unconfirmed:${name}`;
  const start = () => openDisk<string | Uint8Array>(name, { notes: true });
  const stored = async () => Object.fromEntries(await start().read([], ['']));
  const first = start();
  first.set('list', 'old');
  first.set('gone', 'x');
  await first.saved();

  vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
  // Fails the whole transaction, so the deletion of `gone` does not reach the disk either.
  const put = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(function (this: IDBObjectStore) {
    this.transaction.abort();
    throw new Error('The page is gone');
  });
  first.set('line', 'last');
  first.set('picture', new Uint8Array(9));
  first.delete('gone');
  // The note is left in the same turn in which the write begins, so it is there by the time the
  // refusal is reported.
  await expect.poll(() => report).toHaveBeenCalled();
  const left = localStorage.getItem(note)!;
  put.mockRestore();
  vi.restoreAllMocks();
  // `line` and the deletion of `gone` come from the note. `picture` is lost, because byte arrays
  // are kept out of notes.
  expect(await stored()).toEqual({ list: 'old', line: 'last' });

  const second = start();
  second.set('list', 'new');
  second.delete('line');
  await second.saved();
  expect(localStorage.getItem(note)).toBeNull();
  // A browser that is killed may forget that the note is gone.
  localStorage.setItem(note, left);
  // The disk holds a later write number than the note by now. Applied once more, the note would
  // bring `line` back.
  expect(await stored()).toEqual({ list: 'new' });
  expect(localStorage.getItem(note)).toBeNull();
  indexedDB.deleteDatabase(`vyn-${name}`);
});

test('a refused write is told, and made up for with the next', async () => {
  const report = vi.spyOn(console, 'error').mockImplementation(() => {});
  const name = `test-refused-${Date.now()}`;
  const store = await openDurable<unknown>(name);
  store.set('first', 'text');
  // IndexedDB can't clone a function, so `put` throws and the transaction is aborted: `first` is
  // not stored either.
  store.set('second', () => 'functions can not be stored');
  await expect(store.saved()).rejects.toThrow();
  // Replaces the refused value among the unsaved changes, where `first` is waiting again as well.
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
  // Marked as making room: after the refusal it is written again by itself, without any `put` that
  // could fail. The plain deletion of `replaced` has to wait for `successor`.
  store.free('deleted');
  await expect(store.saved()).rejects.toThrow();
  expect(await kept()).toEqual([['replaced', 'old']]);
  vi.restoreAllMocks();
  // Nothing new was set; the refused changes were kept and go out now.
  await store.saved();
  expect(await kept()).toEqual([['successor', 'new']]);
  indexedDB.deleteDatabase(`vyn-${name}`);
});

test('whatever is read is what was written last, also while some writes are refused', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const name = `test-random-${Date.now()}`;
  const disk = openDisk<number>(name);
  const expected = new Map<string, number>();
  let state = 5;
  // Starts from a fixed seed, so a failing step fails again in the next run with the same choices.
  // The state is an unsigned 32-bit number, scaled to a whole number from 0 to `below` - 1.
  const random = (below: number) => {
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
    return Math.floor((state / 2 ** 32) * below);
  };
  const put = IDBObjectStore.prototype.put;
  let isFull = false;
  vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(function (this: IDBObjectStore, ...args) {
    // Only `put` is refused; deletions still pass, as on a full device. `writeTo` aborts the
    // transaction itself.
    if (isFull) throw new Error('QuotaExceededError');
    return put.apply(this, args);
  });
  // Twelve keys, `a:0` to `c:3`, are few enough for changes to meet on the same key often.
  // `expected` is changed along with the disk and tells what must be read.
  for (let step = 0; step < 1500; step++) {
    const start = `${'abc'[random(3)]}:`;
    const key = start + random(4);
    const act = random(12);
    if (act === 0) {
      disk.deleteAll(start);
      for (const other of [...expected.keys()]) if (other.startsWith(start)) expected.delete(other);
    } else if (act < 3) {
      disk.makeRoom(() => disk.delete(key));
      expected.delete(key);
    } else if (act < 8) {
      disk.set(key, step);
      expected.set(key, step);
    } else if (act === 8) {
      // Not awaited, so that the next steps change and read while this write is still under way.
      void disk.saved().catch(() => {});
    } else if (act === 9) {
      isFull = random(2) === 0;
    } else if (act === 10) {
      // The single key may itself begin with `a:`; it is then asked for twice and must still come
      // once.
      const wanted = [...expected].filter(([other]) => other === key || other.startsWith('a:'));
      const found = await disk.read([key], ['a:']);
      expect(new Map([...found].sort()), `step ${step}`).toEqual(new Map(wanted.sort()));
    }
  }
  isFull = false;
  // The first call may merely return an earlier write that was refused. Its changes are unsaved
  // again after that, and the second call stores them.
  await disk.saved().catch(() => disk.saved());
  vi.restoreAllMocks();
  expect(new Map(await (await openDurable<number>(name)).entries().sort())).toEqual(new Map([...expected].sort()));
  indexedDB.deleteDatabase(`vyn-${name}`);
});
