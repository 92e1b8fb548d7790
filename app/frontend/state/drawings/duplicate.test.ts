/*
 * Checks bulk copying against the real drawing store, with a Map or an empty object in place of
 * the engine. The spy on the store's set counts changes, since a change for each copy would redraw
 * the list a hundred times. The tests share one store, so what one leaves in it is there for the
 * next.
 */
import { expect, test, vi } from 'vitest';
import { contentKey, createDrawingMeta, drawingStore, newId } from '../drawingStore';
import { bulkDuplicate, bulkDuplicateFolders } from './duplicate';
import { createFolder } from './folders';

test('a hundred copies are a few changes of the list; on a full device those that fitted are in it, whole', async () => {
  const ids = Array.from({ length: 100 }, (_, n) => createDrawingMeta(`Lesson ${n}`).id);
  const stored = new Map(ids.map((id) => [contentKey(id), `content of ${id}`]));
  // The first run uses 100 of these writes. The second stores 50 more and throws at its 51st.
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
  // The newest stand first, so the copies fill places 0 to 99 and the originals follow.
  expect([names().length, names()[0], names()[99]]).toEqual([200, 'Lesson 99 copy', 'Lesson 0 copy']);

  await expect(bulkDuplicate(engine, ids)).rejects.toThrow('Full');
  // 200 and the 50 that fitted: one full batch of 32, then 18 of the second, which are listed
  // although that batch failed.
  expect([names().length, names()[0]]).toEqual([250, 'Lesson 49 copy']);
  for (const { id } of drawingStore.get('list')) expect(stored.get(contentKey(id))).toMatch('content of');
});

test('a hundred folders are copied with all that is in them, at once', async () => {
  drawingStore.set('list', []);
  const ids = Array.from({ length: 100 }, (_, n) => createFolder(`Term ${n}`).id);
  for (const id of ids) createDrawingMeta('Notes', createFolder('Week', id).id);
  // Making the folders and drawings above changed the store too; only the copying is to be
  // counted.
  const change = vi.spyOn(drawingStore, 'set').mockClear();
  await bulkDuplicateFolders({}, ids);
  expect(change.mock.calls.length).toBeLessThan(10);
  const folders = new Map(drawingStore.get('folders').map((folder) => [folder.id, folder]));
  const places = drawingStore.get('list').map(({ name, folderId }) => {
    const { name: inner, parentId } = folders.get(folderId)!;
    return `${folders.get(parentId)!.name}/${inner}/${name}`;
  });
  // The inner folder keeps its plain name, while the outermost folder and the drawing are marked
  // as copies.
  expect([places.length, places[0], places[99]]).toEqual([
    200,
    'Term 99 copy/Week/Notes copy',
    'Term 0 copy/Week/Notes copy',
  ]);
});

test('no two of thousands made at once have the same id', () => {
  expect(new Set(Array.from({ length: 5000 }, newId)).size).toBe(5000);
});
