import type { VynEngine } from '#/native-package';
import { addDrawingMetas, contentKey, type DrawingMeta, drawingStore, findDrawing } from '../drawingStore';
import { storeCopy } from './copies';
import { createFolder } from './folders';
import { copyThumbnail } from './thumbnails';

type Store = Partial<Pick<VynEngine, 'kvGet' | 'kvSet'>>;

/** So many copies enter the list at once: whoever shows it draws it anew at each change. */
const AT_ONCE = 32;

/** Copies what was last saved. Rejects when one can't be stored, and lists those before it. */
async function duplicateAll(engine: Store, ids: readonly string[], folderOf: (source: DrawingMeta) => string) {
  for (let start = 0; start < ids.length; start += AT_ONCE) {
    const copies: { copy: DrawingMeta; source: DrawingMeta }[] = [];
    try {
      for (const id of ids.slice(start, start + AT_ONCE)) {
        const content = engine.kvSet && (await engine.kvGet?.(contentKey(id)));
        const source = findDrawing(id);
        if (!source) continue;
        const copy = storeCopy(engine, { ...source, name: `${source.name} copy`, folderId: folderOf(source) }, content);
        copies.push({ copy, source });
      }
    } finally {
      addDrawingMetas(copies.map(({ copy }) => copy));
      for (const { copy, source } of copies) copyThumbnail(copy.id, source.thumbnailUri);
    }
  }
}

export const duplicateDrawing = (engine: Store, id: string, folderId = '') =>
  duplicateAll(engine, [id], () => folderId);

/** Each into the folder where it lies. */
export const bulkDuplicate = (engine: Store, ids: readonly string[]) =>
  duplicateAll(engine, ids, ({ folderId }) => folderId);

/** With everything in it; only the top folder's name tells that it is a copy. */
export async function duplicateFolder(engine: Store, folderId: string, parentId = '') {
  const source = drawingStore.get('folders').find((folder) => folder.id === folderId);
  if (!source) return;
  const top = createFolder(`${source.name} copy`, parentId);
  const queue = [{ from: folderId, to: top.id }];
  for (const { from, to } of queue) {
    const inside = drawingStore.get('list').filter(({ folderId: home }) => home === from);
    await duplicateAll(
      engine,
      inside.map(({ id }) => id),
      () => to,
    );
    for (const { id, name, parentId: home } of drawingStore.get('folders')) {
      if (home === from && id !== top.id) queue.push({ from: id, to: createFolder(name, to).id });
    }
  }
}
