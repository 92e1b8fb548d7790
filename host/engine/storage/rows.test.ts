import { afterEach, expect, test, vi } from 'vitest';

const disk = vi.hoisted(() => ({ full: false }));

vi.mock('../../durable.ts', async (original) => {
  const real = await original<typeof import('../../durable.ts')>();
  const saved = async () => {
    if (disk.full) throw new Error('QuotaExceededError');
  };
  return { ...real, openDisk: (name: string) => ({ ...real.openDisk(name), saved }) };
});

afterEach(() => vi.useRealTimers());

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
});
