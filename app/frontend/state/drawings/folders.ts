import { drawingStore, type FolderMeta, livePlace, newId, toggled } from '../drawingStore';

const getFolders = () => drawingStore.get('folders');
const setFolders = (folders: FolderMeta[]) => drawingStore.set('folders', folders);

function patchFolders(ids: readonly string[], patch: (folder: FolderMeta) => Partial<FolderMeta>) {
  setFolders(getFolders().map((folder) => (ids.includes(folder.id) ? { ...folder, ...patch(folder) } : folder)));
}

/** Whether the place is the folder itself or lies anywhere inside it. */
export function isInsideFolder(placeId: string, folderId: string): boolean {
  const folders = getFolders();
  const seen = new Set<string>();
  for (let id: string | undefined = placeId; id && !seen.has(id); ) {
    if (id === folderId) return true;
    seen.add(id);
    id = folders.find((folder) => folder.id === id)?.parentId;
  }
  return false;
}

/** Not in the list yet. */
export const newFolder = (name: string, parentId: string): FolderMeta => ({
  id: newId(),
  name,
  parentId,
  createdAt: Date.now(),
});

export const addFolders = (added: readonly FolderMeta[]) => setFolders([...getFolders(), ...added]);

export function createFolder(name: string, parentId = ''): FolderMeta {
  const folder = newFolder(name, livePlace(parentId));
  addFolders([folder]);
  return folder;
}

export const renameFolder = (id: string, name: string) => patchFolders([id], () => ({ name }));
export const toggleFolderTag = (id: string, tag: string) =>
  patchFolders([id], ({ tags = [] }) => ({ tags: toggled(tags, tag) }));

/** Folders that the target lies in stay where they are. */
export function moveFoldersToFolder(ids: readonly string[], parentId: string) {
  // One by one: each move may put the target inside the next.
  for (const id of ids) if (!isInsideFolder(parentId, id)) patchFolders([id], () => ({ parentId }));
}

/** What it holds stays as it is. */
export function softDeleteFolder(id: string) {
  patchFolders([id], () => ({ deletedAt: Date.now() }));
  if (drawingStore.get('currentFolderId') === id) drawingStore.set('currentFolderId', '');
}

export const restoreFolder = (id: string) =>
  patchFolders([id], ({ parentId }) => ({ deletedAt: undefined, parentId: livePlace(parentId) }));

/** For good; what it holds moves up to its parent. */
export function deleteFolder(id: string) {
  const folders = getFolders();
  const parentId = folders.find((folder) => folder.id === id)?.parentId ?? '';
  const moved = folders.map((folder) => (folder.parentId === id ? { ...folder, parentId } : folder));
  setFolders(moved.filter((folder) => folder.id !== id));
  const drawings = drawingStore.get('list');
  drawingStore.set(
    'list',
    drawings.map((drawing) => (drawing.folderId === id ? { ...drawing, folderId: parentId } : drawing)),
  );
  if (drawingStore.get('currentFolderId') === id) drawingStore.set('currentFolderId', parentId);
}
