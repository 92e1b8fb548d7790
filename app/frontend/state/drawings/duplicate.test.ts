import { expect, test, vi } from 'vitest';
import { contentKey, createDrawingMeta, drawingStore } from '../drawingStore';
import { bulkDuplicate } from './duplicate';

test('a hundred copies are a few changes of the list; on a full device those that fitted are in it, whole', async () => {
  const ids = Array.from({ length: 100 }, (_, n) => createDrawingMeta(`Lesson ${n}`).id);
  const stored = new Map(ids.map((id) => [contentKey(id), `content of ${id}`]));
  let room = 150;
  const engine = {
    kvGet: async (key: string) => stored.get(key) ?? null,
    kvSet(key: string, text: string) {
      if (room-- === 0) throw new Error('Full');
      stored.set(key, text);
    },
  };
  const change = vi.spyOn(drawingStore, 'set');
  await bulkDuplicate(engine, ids);
  expect(change.mock.calls.length).toBeLessThan(10);
  const names = () => drawingStore.get('list').map(({ name }) => name);
  expect([names().length, names()[0], names()[99]]).toEqual([200, 'Lesson 99 copy', 'Lesson 0 copy']);

  await expect(bulkDuplicate(engine, ids)).rejects.toThrow('Full');
  expect([names().length, names()[0]]).toEqual([250, 'Lesson 49 copy']);
  for (const { id } of drawingStore.get('list')) expect(stored.get(contentKey(id))).toMatch('content of');
});
