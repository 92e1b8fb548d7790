/*
 * Reads the state that all items share once, then returns it with two functions that build the
 * props of a single drawing or folder. Those functions call no hooks themselves, so they may run
 * inside loops and list renderers. They are made anew at each render and see the selection and
 * clipboard of that render.
 */
import { type DrawingMeta, type FolderMeta, useActiveDrawingId, useCategories } from '#/state/drawingStore';
import { useClipboardItem } from '#/state/drawings/clipboard';
import type { DrawingItemProps, FolderItemProps } from './itemProps';
import type { LibraryCommands } from './libraryCommands';
import { useActiveGroup, useSelectedIds } from './libraryStores';
import type { FolderAggregate } from './listing';

/** Makes what tiles, rows and menus get of a drawing or folder. */
export function useItemProps(commands: LibraryCommands, aggFolder: (folder: FolderMeta) => FolderAggregate) {
  const activeId = useActiveDrawingId();
  const selectedIds = useSelectedIds();
  const clipboard = useClipboardItem();
  const shared = {
    trashMode: useActiveGroup() === 'trash',
    categories: useCategories(),
    hasClipboard: clipboard !== null,
  };
  // Mode, type and id must all match: a copied item is not marked, nor is a folder for a drawing's
  // id.
  const isCut = (type: 'drawing' | 'folder', id: string) =>
    clipboard?.mode === 'cut' && clipboard.type === type && clipboard.id === id;
  return {
    ...shared,
    // The item's own fields come last and win over equal names from the commands.
    drawingCommon: (drawing: DrawingMeta): DrawingItemProps => ({
      ...shared,
      ...commands.ofDrawing(drawing),
      drawing,
      active: drawing.id === activeId,
      isCut: isCut('drawing', drawing.id),
      selected: selectedIds.includes(drawing.id),
    }),
    folderCommon: (folder: FolderMeta): FolderItemProps => ({
      ...shared,
      ...commands.ofFolder(folder),
      folder,
      itemCount: aggFolder(folder).count,
      isCut: isCut('folder', folder.id),
    }),
  };
}
