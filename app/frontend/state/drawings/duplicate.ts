import type { VynEngine } from '#/native-package';
import { contentKey, drawingStore, findDrawing } from '../drawingStore';
import { createFolder } from './folders';
import { storeCopy } from './storedContent';

type Store = Partial<Pick<VynEngine, 'kvGet' | 'kvSet'>>;

/** Copies what was last saved. Rejects, and leaves no copy, when it can't be stored. */
export async function duplicateDrawing(engine: Store, id: string, folderId = '') {
  const source = findDrawing(id);
  if (!source) return;
  const content = engine.kvSet && (await engine.kvGet?.(contentKey(id)));
  storeCopy(engine, { ...source, name: `${source.name} copy`, folderId }, content);
}

/** Each into the folder where it lies. */
export async function bulkDuplicate(engine: Store, ids: readonly string[]) {
  for (const id of ids) await duplicateDrawing(engine, id, findDrawing(id)?.folderId);
}

/** With everything in it; only the top folder's name tells that it is a copy. */
export async function duplicateFolder(engine: Store, folderId: string, parentId = '') {
  const source = drawingStore.get('folders').find((folder) => folder.id === folderId);
  if (!source) return;
  const top = createFolder(`${source.name} copy`, parentId);
  const queue = [{ from: folderId, to: top.id }];
  for (const { from, to } of queue) {
    for (const { id, folderId: home } of drawingStore.get('list')) {
      if (home === from) await duplicateDrawing(engine, id, to);
    }
    for (const { id, name, parentId: home } of drawingStore.get('folders')) {
      if (home === from && id !== top.id) queue.push({ from: id, to: createFolder(name, to).id });
    }
  }
}
