import { afterEach, expect, test, vi } from 'vitest';

const disk = vi.hoisted(() => ({ rows: new Map<string, unknown>(), full: false }));

vi.mock('../../durable.ts', () => ({
  openDurable: async () => ({
    get: (key: string) => disk.rows.get(key),
    set: (key: string, row: unknown) => disk.rows.set(key, row),
    delete: (key: string) => disk.rows.delete(key),
    free: (key: string) => disk.rows.delete(key),
    entries: () => [...disk.rows],
    saved: async () => {
      if (disk.full) throw new Error('QuotaExceededError');
    },
  }),
}));

afterEach(() => vi.useRealTimers());

test('what is written before the store is read in holds over what it kept', async () => {
  disk.rows.set('text:a', 'old').set('text:b', 'old').set('text:c', 'kept');
  const { keyValue } = await import('./keyValue.ts');
  keyValue.set('a', 'new');
  keyValue.delete('b');
  const texts = await Promise.all(['a', 'b', 'c'].map(keyValue.get));
  expect(texts).toEqual(['new', null, 'kept']);
  expect([...disk.rows]).toEqual([
    ['text:a', 'new'],
    ['text:c', 'kept'],
  ]);
});

test('while the disk is full every write fails and changes nothing; removing still works', async () => {
  const { createEngine } = await import('../createEngine.ts');
  vi.useFakeTimers();
  const engine = createEngine();
  const told: string[] = [];
  engine.setOnEvent((name, payload) => told.push(name + payload));
  disk.full = true;
  engine.kvSet!('a', 'accepted before anybody knew');
  await vi.advanceTimersByTimeAsync(100);
  expect(() => engine.kvSet!('a', 'refused')).toThrow();
  expect(() => engine.saveDocumentToKv!('drawing:x')).toThrow();
  expect([await engine.kvGet!('a'), engine.loadDocumentMeta!('drawing:x')]).toEqual([
    'accepted before anybody knew',
    '',
  ]);
  engine.kvDelete('c');
  await vi.advanceTimersByTimeAsync(5000);
  expect(told).toEqual(['storageChanged{"kept":false}']);
  disk.full = false;
  await vi.advanceTimersByTimeAsync(5000);
  expect(told.slice(1)).toEqual(['storageChanged{"kept":true}']);
  engine.kvSet!('a', 'accepted again');
  expect(await engine.kvGet!('a')).toBe('accepted again');
}, 20_000);
