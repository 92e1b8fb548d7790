/*
 * Runs the persistent stores against an in-memory engine and fake time. `start` loads the modules
 * anew, so each call stands for a fresh process, while a `disk` object handed to `engineOn`
 * carries the saved text from one engine or process to the next. Most tests create a store, attach
 * an engine, wait for hydration, then change keys and look at both the store and the disk. Timing
 * is part of what they check, so the clock moves only when a test advances it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

beforeEach(() => {
  vi.resetModules();
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

async function start() {
  const { AppState } = await import('react-native');
  // Spied on before the stores module loads, so that a listener registered during that import is
  // recorded too.
  const onAppState = vi.spyOn(AppState, 'addEventListener');
  const { createVynStore } = await import('./stores');
  const copies = await import('./storedCopies');
  const { getVynData, getVynValue } = await import('./slots');
  const leaveForeground = () => {
    // Calls the recorded listeners directly, so whatever they write is on the disk when this
    // returns.
    for (const [event, listener] of onAppState.mock.calls) if (event === 'change') listener('background');
  };
  return { createVynStore, ...copies, getVynData, getVynValue, leaveForeground };
}

/** An engine's key-value store over `disk`, which outlives it. */
function engineOn(disk: Record<string, string>) {
  return {
    kvGet: vi.fn(async (key: string): Promise<string | null> => disk[key] ?? null),
    kvSet: vi.fn((key: string, text: string) => {
      disk[key] = text;
    }),
  };
}

/**
 * One default of each kind: number, boolean, text and list. None of the first three is empty, so a
 * default can be told from a bare slot.
 */
const defaults = { size: 3, on: true, name: 'none', letters: [] as string[] };
/**
 * Moves no time, but lets pending promises and timers that are already due run.
 */
const settle = () => vi.advanceTimersByTimeAsync(0);

test('keys live in slots of their own, by the kind of their default', async () => {
  const { createVynStore, getVynData, getVynValue } = await start();
  const store = createVynStore('puck', defaults);
  expect([store.get('size'), store.get('on'), store.get('name')]).toEqual([3, true, 'none']);
  // Booleans share the number slots as 1 and 0; the rest is kept as JSON, hence the quotes inside
  // the text.
  expect([getVynValue('puck:size'), getVynValue('puck:on'), getVynData('puck:name')]).toEqual([3, 1, '"none"']);
  store.set('on', false);
  expect([store.get('on'), getVynValue(store.slot('on'))]).toEqual([false, 0]);
  await store.whenHydrated();
});

test('a burst of changes is written once, 600 ms after the last, and comes back in the next process', async () => {
  const disk: Record<string, string> = {};
  const first = await start();
  const engine = engineOn(disk);
  first.attachVynStoreKv(engine);
  const store = first.createVynStore('puck', defaults, { persist: true });
  await store.whenHydrated();
  // Each change restarts the pause. It ends on 0, which is also what an unset number slot reads
  // as, so the value must survive that likeness.
  for (const size of [4, 5, 0]) {
    store.set('size', size);
    await vi.advanceTimersByTimeAsync(100);
  }
  // The loop already waited 100 ms after the last change: 100 + 499 = 599, one short of the pause.
  await vi.advanceTimersByTimeAsync(499);
  expect(engine.kvSet).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(engine.kvSet).toHaveBeenCalledTimes(1);
  expect(JSON.parse(disk['store:puck']!)).toEqual({ ...defaults, size: 0 });

  disk['store:puck'] = JSON.stringify({ ...defaults, size: 0, on: false, letters: ['a'], gone: 1 });
  vi.resetModules();
  const second = await start();
  const again = second.createVynStore('puck', defaults, { persist: true });
  // Before an engine is attached the store serves its default, not the stored 0.
  expect(again.get('size')).toBe(3);
  second.attachVynStoreKv(engineOn(disk));
  await again.whenHydrated();
  expect([again.get('size'), again.get('on'), again.get('letters')]).toEqual([0, false, ['a']]);
  await vi.advanceTimersByTimeAsync(1000);
  // A write collects only the keys of the defaults and would drop `gone`, so its presence shows
  // that restoring alone causes no write.
  expect(disk['store:puck']).toContain('gone');
});

const stored = JSON.stringify({ ...defaults, letters: ['kept'] });

test('nothing is written before the stored copy was read, however long that takes', async () => {
  const disk: Record<string, string> = { 'store:inbox': stored };
  const { createVynStore, attachVynStoreKv } = await start();
  const store = createVynStore('inbox', defaults, { persist: true });
  store.set('size', 9);
  const engine = engineOn(disk);
  let answer!: (text: string) => void;
  engine.kvGet.mockReturnValue(
    new Promise((resolve) => {
      answer = resolve;
    }),
  );
  attachVynStoreKv(engine);
  // Far beyond the 600 ms pause: the change to `size` is due, but writing now would put an empty
  // `letters` over the stored list.
  await vi.advanceTimersByTimeAsync(5000);
  expect(engine.kvSet).not.toHaveBeenCalled();

  answer(stored);
  await settle();
  expect(JSON.parse(disk['store:inbox']!).letters).toEqual(['kept']);
});

test('after refused reads the defaults serve; what is set meanwhile joins the copy, which nobody writes over', async () => {
  const disk: Record<string, string> = {
    'store:inbox': JSON.stringify({ ...defaults, name: 'old', letters: ['kept'] }),
  };
  const { createVynStore, attachVynStoreKv } = await start();
  const store = createVynStore('inbox', defaults, { persist: true });
  const engine = engineOn(disk);
  // Only the first two reads fail; later ones fall through to the disk.
  engine.kvGet.mockRejectedValueOnce(new Error('busy')).mockRejectedValueOnce(new Error('busy'));
  attachVynStoreKv(engine);
  // Resolves although the read was refused, so callers are not held up by a busy device.
  await store.whenHydrated();
  expect(store.get('letters')).toEqual([]);

  store.set('on', false);
  store.set('letters', ['new']);
  await vi.advanceTimersByTimeAsync(600);
  // The pause after the changes is over, yet the copy is still unread and must not be replaced.
  expect(engine.kvSet).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(600);
  // Keys set in this run win, `name` was not set and comes from the copy, and lists are merged
  // with the new entries first.
  const joined = { ...defaults, on: false, name: 'old', letters: ['new', 'kept'] };
  expect(JSON.parse(disk['store:inbox']!)).toEqual(joined);
  expect([store.get('letters'), store.get('name')]).toEqual([joined.letters, 'old']);
});

test('a stored value of the wrong kind reads as its default', async () => {
  const { createVynStore, attachVynStoreKv } = await start();
  const store = createVynStore('inbox', defaults, { persist: true });
  // `on` is accepted, since numbers and booleans count as one kind and 1 reads as true. The other
  // three are refused, the last because an object with a length is no list.
  attachVynStoreKv(engineOn({ 'store:inbox': '{"size":"big","on":1,"name":null,"letters":{"length":1}}' }));
  await store.whenHydrated();
  expect(['size', 'on', 'name', 'letters'].map((key) => store.get(key as 'size'))).toEqual([3, true, 'none', []]);
});

// The first text does not parse; the second does, but holds no object to restore from.
test.each(['{"letters":["cut of', 'null'])(
  'a damaged copy (%s) is put aside before it is replaced',
  async (damaged) => {
    const disk: Record<string, string> = { 'store:inbox': damaged };
    const { createVynStore, attachVynStoreKv } = await start();
    const store = createVynStore('inbox', defaults, { persist: true });
    attachVynStoreKv(engineOn(disk));
    await store.whenHydrated();
    store.set('size', 4);
    await vi.advanceTimersByTimeAsync(600);
    expect(disk['store:inbox:damaged']).toBe(damaged);
    expect(JSON.parse(disk['store:inbox']!)).toEqual({ ...defaults, size: 4 });
  },
);

test('an engine that cannot read leaves the stores waiting for one that can', async () => {
  const { createVynStore, attachVynStoreKv } = await start();
  const store = createVynStore('inbox', defaults, { persist: true });
  const hydrated = vi.fn();
  // Not awaited, because the promise is meant to stay pending here.
  store.whenHydrated().then(hydrated);
  attachVynStoreKv({});
  await settle();
  expect(hydrated).not.toHaveBeenCalled();

  attachVynStoreKv(engineOn({ 'store:inbox': stored }));
  await settle();
  expect(hydrated).toHaveBeenCalled();
  expect(store.get('letters')).toEqual(['kept']);

  const next = engineOn({});
  attachVynStoreKv(next);
  // The copy was read once already, so a further engine is not asked again.
  expect(next.kvGet).not.toHaveBeenCalled();
});

test('an engine that dies while it is read does not count: the next one is asked', async () => {
  const { createVynStore, attachVynStoreKv, detachVynStoreKv } = await start();
  const store = createVynStore('inbox', defaults, { persist: true });
  const dying = engineOn({});
  dying.kvGet.mockRejectedValue(new Error('shut down'));
  attachVynStoreKv(dying);
  // Detached before the rejection is delivered, so the failure belongs to an engine that is
  // already gone. Unlike a refusal by an attached engine, it must not settle hydration.
  detachVynStoreKv(dying);
  await settle();
  attachVynStoreKv(engineOn({ 'store:inbox': stored }));
  await store.whenHydrated();
  expect(store.get('letters')).toEqual(['kept']);
});

test('changes are written when the app leaves the foreground and before an engine goes; refused ones wait for the next', async () => {
  const disk: Record<string, string> = {};
  const { createVynStore, attachVynStoreKv, detachVynStoreKv, leaveForeground } = await start();
  const store = createVynStore('drawings', defaults, { persist: true });
  const engine = engineOn(disk);
  attachVynStoreKv(engine);
  await store.whenHydrated();
  // Parses the disk at each call; before the first write it gives undefined.
  const size = () => JSON.parse(disk['store:drawings'] ?? '{}').size;

  store.set('size', 10);
  // No time passes between the change and the check, so the write cannot come from the pause.
  leaveForeground();
  expect(size()).toBe(10);

  store.set('size', 11);
  detachVynStoreKv(engine);
  expect(size()).toBe(11);

  store.set('size', 12);
  // No engine is attached while the pause runs out, so the 12 has to be kept for a later one.
  await vi.advanceTimersByTimeAsync(600);
  const full = engineOn(disk);
  full.kvSet.mockImplementation(() => {
    throw new Error('disk full');
  });
  // Attaching tries the overdue write at once. The error stays inside, and the change remains
  // pending for the next engine.
  attachVynStoreKv(full);
  expect(size()).toBe(11);
  attachVynStoreKv(engineOn(disk));
  expect(size()).toBe(12);
});
