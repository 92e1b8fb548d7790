/** Drawings and folders on their way to another folder. */
import { createVynStore, type VynEngine } from '#/native-package';
import { drawingStore, livePlace, moveDrawingsToFolder } from '../drawingStore';
import { duplicateDrawing, duplicateFolder } from './duplicate';
import { isInsideFolder, moveFoldersToFolder } from './folders';

export interface LibraryClipboardItem {
  type: 'drawing' | 'folder';
  id: string;
  mode: 'copy' | 'cut';
}

export const clipboardStore = createVynStore('drawingsClipboard', { item: null as LibraryClipboardItem | null });

export const useClipboardItem = () => clipboardStore.use('item');
export const copyItem = (type: LibraryClipboardItem['type'], id: string) =>
  clipboardStore.set('item', { type, id, mode: 'copy' });
/**
 * Only notes what is to be moved: the drawing or folder stays where it is until the paste.
 */
export const cutItem = (type: LibraryClipboardItem['type'], id: string) =>
  clipboardStore.set('item', { type, id, mode: 'cut' });
export const clearClipboard = () => clipboardStore.set('item', null);

/** Into the folder that the library shows, unless another is given. What was pasted is off the clipboard. */
export async function pasteClipboard(
  engine: Pick<VynEngine, 'kvGet' | 'kvSet'>,
  place = drawingStore.get('currentFolderId'),
) {
  const item = clipboardStore.get('item');
  if (!item) return;
  // The default place was read when the call began, so changing folders while a copy is being made
  // doesn't redirect it.
  const folderId = livePlace(place);
  const { type, id, mode } = item;
  if (type === 'drawing') {
    if (mode === 'copy') await duplicateDrawing(engine, id, folderId);
    else moveDrawingsToFolder([id], folderId);
  } else if (!isInsideFolder(folderId, id)) {
    // A folder headed for a place inside itself never gets here: it would become its own ancestor.
    // It stays put, and the clipboard is emptied all the same.
    if (mode === 'copy') await duplicateFolder(engine, id, folderId);
    else moveFoldersToFolder([id], folderId);
  }
  // Not reached when a copy rejects, as on a full device: the item stays on the clipboard for
  // another try.
  clearClipboard();
}
