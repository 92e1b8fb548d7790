import type { VynEngine } from '#/native-package';
import {
  addDrawingMetas,
  contentKey,
  type DrawingMeta,
  drawingStore,
  type FolderMeta,
  findDrawing,
  livePlace,
} from '../drawingStore';
import { storeCopy } from './copies';
import { addFolders, newFolder } from './folders';
import { copyThumbnail } from './thumbnails';

type Store = Partial<Pick<VynEngine, 'kvGet' | 'kvSet'>>;

/** So many copies enter the list at once: whoever shows it draws it anew at each change. */
const AT_ONCE = 32;

interface Wanted {
  id: string;
  /** Where the copy goes. */
  folderId: string;
}

/** Copies what was last saved. Rejects when one can't be stored, and lists those before it. */
async function duplicateAll(engine: Store, wanted: readonly Wanted[]) {
  for (let start = 0; start < wanted.length; start += AT_ONCE) {
    const copies: { copy: DrawingMeta; source: DrawingMeta }[] = [];
    try {
      for (const { id, folderId } of wanted.slice(start, start + AT_ONCE)) {
        const content = engine.kvSet && (await engine.kvGet?.(contentKey(id)));
        const source = findDrawing(id);
        if (!source) continue;
        const copy = storeCopy(engine, { ...source, name: `${source.name} copy`, folderId }, content);
        copies.push({ copy, source });
      }
    } finally {
      addDrawingMetas(copies.map(({ copy }) => copy));
      for (const { copy, source } of copies) copyThumbnail(copy.id, source.thumbnailUri);
    }
  }
}

export const duplicateDrawing = (engine: Store, id: string, folderId = '') => duplicateAll(engine, [{ id, folderId }]);

/** Each into the folder where it lies. */
export const bulkDuplicate = (engine: Store, ids: readonly string[]) =>
  duplicateAll(
    engine,
    ids.map((id) => ({ id, folderId: findDrawing(id)?.folderId ?? '' })),
  );

/** With everything in them; only the names of the outermost tell that they are copies. */
async function duplicateTrees(engine: Store, tops: readonly { source: FolderMeta; parentId: string }[]) {
  const folders = drawingStore.get('folders');
  const drawings = drawingStore.get('list');
  const copies = tops.flatMap(({ source, parentId }) => {
    const tree = [{ from: source.id, copy: newFolder(`${source.name} copy`, livePlace(parentId)) }];
    for (const { from, copy } of tree) {
      for (const { id, name, parentId: home } of folders) {
        if (home === from) tree.push({ from: id, copy: newFolder(name, copy.id) });
      }
    }
    return tree;
  });
  addFolders(copies.map(({ copy }) => copy));
  const wanted = copies.flatMap(({ from, copy }) =>
    drawings.flatMap(({ id, folderId }) => (folderId === from ? [{ id, folderId: copy.id }] : [])),
  );
  await duplicateAll(engine, wanted);
}

const findFolders = (ids: readonly string[]) => drawingStore.get('folders').filter(({ id }) => ids.includes(id));

export const duplicateFolder = (engine: Store, folderId: string, parentId = '') =>
  duplicateTrees(
    engine,
    findFolders([folderId]).map((source) => ({ source, parentId })),
  );

/** Each beside itself. */
export const bulkDuplicateFolders = (engine: Store, ids: readonly string[]) =>
  duplicateTrees(
    engine,
    findFolders(ids).map((source) => ({ source, parentId: source.parentId })),
  );
