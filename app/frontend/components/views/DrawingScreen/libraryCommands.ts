/** What the library's buttons, menus and dialogs do. */
import { Share } from 'react-native';
import { toast } from '#/components/ui/toast/toast';
import type { ItemDialogMode } from '#/components/views/NewItemDialog';
import { createDrawingShortcut, createFolderShortcut, openWithGallery, pickDocuments } from '#/lib/systemActions';
import { readName } from '#/lib/text/readName';
import type { VynEngine } from '#/native-package';
import {
  bulkRestore,
  bulkStar,
  type DrawingMeta,
  drawingStore,
  type FolderMeta,
  findDrawing,
  moveDrawingsToFolder,
  renameDrawing,
  restoreDrawing,
  toggleDrawingTag,
  toggleStar,
} from '#/state/drawingStore';
import { newDrawing } from '#/state/drawings/activeDrawing';
import { createCategory, deleteCategory } from '#/state/drawings/categories';
import { clipboardStore, copyItem, cutItem, pasteClipboard } from '#/state/drawings/clipboard';
import { bulkSoftDelete, deleteDrawing, emptyTrash, softDeleteDrawing } from '#/state/drawings/deleteDrawing';
import { bulkDuplicate, bulkDuplicateFolders, duplicateDrawing, duplicateFolder } from '#/state/drawings/duplicate';
import { saveVynFileAs, shareVynFile } from '#/state/drawings/files/export';
import { importVynFile } from '#/state/drawings/files/import';
import { prewarmVynFile } from '#/state/drawings/files/sizes';
import {
  createFolder,
  deleteFolder,
  moveFoldersToFolder,
  renameFolder,
  restoreFolder,
  softDeleteFolder,
  toggleFolderTag,
} from '#/state/drawings/folders';
import { SETTINGS_OPEN, setPanelSlots } from '#/state/sidebarDock';
import {
  clearSelection,
  deselect,
  drawingsUiStore,
  navigateTo,
  toggleSelected,
  toggleTagFilter,
} from './libraryStores';
import { isCanvasShared, openDrawing } from './openDrawing';
import type { BulkCommand } from './toolbar';
import { type LongWork, opening } from './useLongWork';

interface CommandContext {
  /**
   * Asked anew by `withEngine` each time a command runs, so the commands may be made before there
   * is a canvas and still find it later.
   */
  getEngine(): VynEngine | null;
  /**
   * Runs what takes a while; it is given the words to show meanwhile, the words for a failure and
   * the function to run.
   */
  work: LongWork;
  /** Asks for a name, or for a last word before something is deleted. */
  ask(mode: ItemDialogMode): void;
  peek(id: string): void;
  peekFolder(id: string): void;
}

export const closeLibrary = () => drawingStore.set('managerOpen', false);

export function openSettings() {
  closeLibrary();
  setPanelSlots(SETTINGS_OPEN);
}

/**
 * This and the two below read the stores when they are called, so a command made earlier still
 * goes by what is shown now.
 */
const isTrashShown = () => drawingsUiStore.get('activeGroup') === 'trash';
/** Where new folders go. */
const shownFolder = () => (drawingsUiStore.get('activeGroup') === 'folder' ? drawingStore.get('currentFolderId') : '');
/**
 * True for at most one drawing, as there is a single `activeId`.
 */
const isOnCanvas = (id: string) => id === drawingStore.get('activeId');

/**
 * Builds the commands as closures over the context; they keep no state of their own and read
 * selection, group and clipboard from the stores when they run. What needs the canvas goes through
 * `withEngine`, and what takes long goes from there to `work`. Questions leave through `ask`, and
 * their outcome comes back through `answer`, which gets the same mode again together with the
 * typed text.
 */
export function createLibraryCommands({ getEngine, work, ask, peek, peekFolder }: CommandContext) {
  /** Without a canvas nothing happens. */
  const withEngine = (act: (engine: VynEngine) => void) => {
    const engine = getEngine();
    if (engine) act(engine);
  };

  const open = ({ id, name }: DrawingMeta) =>
    withEngine((engine) => {
      // While the canvas is shared, its drawing is not replaced by another one, and nothing is
      // shown as running.
      if (isCanvasShared()) return;
      void work({
        says: opening(name),
        failure: "Couldn't open the drawing",
        async run() {
          // The rest waits for the drawing: if opening fails, the library stays open and the
          // drawing stays selected, so that the user can try again from where they were.
          await openDrawing(engine, id);
          deselect([id]);
          closeLibrary();
        },
      });
    });

  // `name` is only for the message shown meanwhile; the import itself goes by the address.
  const importFrom = (address: string, name: string) =>
    withEngine((engine) => {
      void work({
        says: opening(name),
        failure: "Couldn't import the drawing",
        async run() {
          // Refused files say so themselves.
          const id = await importVynFile(engine, address);
          // A new drawing would not be listed in the trash, so the view moves to where it can be
          // seen. Without an id nothing came in, and the view stays.
          if (id && isTrashShown()) navigateTo('all');
        },
      });
    });

  const share = (id: string) =>
    withEngine((engine) => {
      // Looked up before the work starts, so an id that is no longer known ends here without a
      // message.
      const drawing = findDrawing(id);
      if (!drawing) return;
      const { name, thumbnailUri } = drawing;
      void work({
        says: opening(name),
        failure: "Couldn't share the drawing",
        async run() {
          // When the file was not shared, the system's sheet offers name and thumbnail instead. An
          // error thrown here skips that second way and is left to `work`.
          if (await shareVynFile(engine, id)) return;
          await Share.share({ title: name, message: `Drawing “${name}”`, url: thumbnailUri });
        },
      });
    });

  const saveAs = (id: string) =>
    withEngine((engine) => {
      const name = findDrawing(id)?.name;
      // Compared with undefined, because a drawing whose name is empty can still be saved.
      if (name === undefined) return;
      void work({
        says: opening(name),
        failure: "Couldn't save the drawing",
        run: () => saveVynFileAs(engine, id),
      });
    });

  // Shared by paste and every way of duplicating. The failure text says "not everything", since
  // `copy` may have finished some items before it threw.
  const copying = (what: string, copy: (engine: VynEngine) => Promise<unknown>) =>
    withEngine((engine) => {
      void work({ says: `Copying ${what}…`, failure: 'Not everything could be copied', run: () => copy(engine) });
    });

  const paste = (folderId?: string) => {
    const item = clipboardStore.get('item');
    // A cut item and an empty clipboard both go this way, without a message about copying; the
    // optional chaining turns a missing item into undefined, which is not 'copy'. Below this line
    // there is an item, and it is a copy.
    if (item?.mode !== 'copy') return withEngine((engine) => void pasteClipboard(engine, folderId));
    // The clipboard holds only type and id, so the name for the message is looked up in the list
    // that fits the type.
    const records = drawingStore.get(item.type === 'drawing' ? 'list' : 'folders');
    const name = records.find(({ id }) => id === item.id)?.name;
    copying(`“${name}”`, (engine) => pasteClipboard(engine, folderId));
  };

  const remove = ({ id, name }: DrawingMeta) =>
    withEngine((engine) => {
      // In the trash a delete is final, so it is only asked for here and carried out by `answer`.
      // Anywhere else the drawing just moves to the trash, without a question.
      if (isTrashShown()) return ask({ type: 'confirm-delete-drawing', id, name });
      // A drawing that others share on the canvas stays where it is, and stays selected.
      if (isOnCanvas(id) && isCanvasShared()) return;
      softDeleteDrawing(engine, id);
      // After the removal, so the selection does not keep an id that is no longer listed here.
      deselect([id]);
    });

  const removeFolder = ({ id, name }: FolderMeta) => {
    // The same two steps as for a drawing, but a folder needs no canvas for either of them.
    if (isTrashShown()) return ask({ type: 'confirm-delete-folder', id, name });
    softDeleteFolder(id);
    deselect([id]);
  };

  const restore = (id: string) => {
    restoreDrawing(id);
    deselect([id]);
  };

  // Carries out what `ask` asked for. When `readName` leaves nothing of the typed text, each kind
  // falls back to a default name, so a dialog confirmed with an empty field still has a result.
  // The two confirmations make no use of the text.
  const answer = (mode: ItemDialogMode, typed: string) => {
    const text = readName(typed);
    switch (mode.type) {
      case 'create-folder':
        // The new folder lies in the folder that is shown; in every other group the parent is "",
        // the top level.
        createFolder(text || 'New Folder', shownFolder());
        break;
      case 'create-category':
        createCategory(text || 'New Category');
        break;
      case 'create-drawing':
        withEngine((engine) => {
          if (isCanvasShared()) return;
          // `newDrawing` is called without waiting and reports trouble by throwing. The library
          // closes only after it returned; otherwise it stays open under the message.
          try {
            newDrawing(engine, text || 'Untitled');
            closeLibrary();
          } catch (error) {
            console.error('The open drawing could not be stored', error);
            toast.error("Couldn't start a new drawing");
          }
        });
        break;
      case 'rename-drawing':
        renameDrawing(mode.id, text || 'Untitled');
        break;
      case 'rename-folder':
        renameFolder(mode.id, text || 'Folder');
        break;
      case 'confirm-delete-drawing':
        withEngine((engine) => deleteDrawing(engine, mode.id));
        deselect([mode.id]);
        break;
      case 'confirm-delete-folder':
        deleteFolder(mode.id);
        deselect([mode.id]);
        break;
    }
  };

  // Every command is handed both selections, drawings first, and ignores what it has no use for.
  // 'select-all' is excluded by the type, so whoever shows the toolbar has to handle it before
  // calling `runBulk`.
  const bulk: Record<Exclude<BulkCommand, 'select-all'>, (ids: string[], folderIds: string[]) => void> = {
    clear: clearSelection,
    duplicate(ids, folderIds) {
      // Drawings and folders count alike: two drawings and one folder give "Copying 3 items…", a
      // single one gives "Copying 1 item…".
      const count = ids.length + folderIds.length;
      copying(`${count} ${count === 1 ? 'item' : 'items'}`, async (engine) => {
        // One after the other, and the selection is cleared only when both are through. If either
        // fails, the items stay selected.
        await bulkDuplicate(engine, ids);
        await bulkDuplicateFolders(engine, folderIds);
        clearSelection();
      });
    },
    'new-folder'(ids, folderIds) {
      // First of all, because both moves need the id. The place is also read before `navigateTo`
      // changes the group, so the folder appears where the items were being looked at.
      const { id } = createFolder('New Folder', shownFolder());
      moveDrawingsToFolder(ids, id);
      moveFoldersToFolder(folderIds, id);
      clearSelection();
      navigateTo('folder', id);
    },
    // Only drawings get a star; selected folders are merely deselected.
    favorite(ids) {
      bulkStar(ids);
      clearSelection();
    },
    trash(ids, folderIds) {
      // One shared drawing on the canvas stops the whole command: nothing is trashed, folders
      // included, and the selection remains for another try.
      if (ids.some(isOnCanvas) && isCanvasShared()) return;
      withEngine((engine) => bulkSoftDelete(engine, ids));
      for (const id of folderIds) softDeleteFolder(id);
      clearSelection();
    },
    restore(ids, folderIds) {
      bulkRestore(ids);
      for (const id of folderIds) restoreFolder(id);
      clearSelection();
    },
  };

  return {
    open,
    share,
    importFrom,
    paste,
    answer,
    askForDrawing: () => ask({ type: 'create-drawing' }),
    askForFolder: () => ask({ type: 'create-folder' }),
    askForCategory: () => ask({ type: 'create-category' }),
    // The selection is read at the moment of the command, not when the toolbar was drawn.
    runBulk: (command: Exclude<BulkCommand, 'select-all'>) =>
      bulk[command](drawingsUiStore.get('selectedIds'), drawingsUiStore.get('selectedFolderIds')),

    async importFile() {
      const { assets } = await pickDocuments();
      // Of several picked files the first is imported; with none, `file` is undefined and nothing
      // happens.
      const [file] = assets;
      if (file) importFrom(file.uri, file.name || 'Import');
    },

    emptyTrash: () =>
      withEngine((engine) => {
        void work({
          says: 'Emptying the trash…',
          failure: "Couldn't empty the trash",
          run() {
            // Before the selection is cleared, so a failure leaves it as it was.
            emptyTrash(engine);
            clearSelection();
          },
        });
      }),

    /** Nothing could be listed under it any more. */
    deleteCategory(name: string) {
      // Calls the imported function: the method's own name is not in scope inside its body, so
      // this is no recursion.
      deleteCategory(name);
      // The check matters because toggling a name that is not in the filter would add it. A filter
      // left on a deleted category would keep hiding drawings.
      if (drawingsUiStore.get('tagFilter').includes(name)) toggleTagFilter(name);
    },

    // The handlers keep the name, folder and thumbnail of the record passed in, so they have to be
    // made again when the record changes.
    ofDrawing(drawing: DrawingMeta) {
      const { id, name, folderId, thumbnailUri } = drawing;
      return {
        onSelectToggle: () => toggleSelected(id),
        onOpen: () => open(drawing),
        // A drawing without a thumbnail has nothing to show there, and the press does nothing.
        onOpenGallery: () => thumbnailUri && openWithGallery(thumbnailUri),
        onPeek: () => peek(id),
        // The copy goes into the folder of the original.
        onDuplicate: () => copying(`“${name}”`, (engine) => duplicateDrawing(engine, id, folderId)),
        onShortcut: () => createDrawingShortcut(id, name, thumbnailUri),
        onShare: () => share(id),
        onSaveAs: () => saveAs(id),
        onPrewarm: () => withEngine((engine) => prewarmVynFile(engine, id)),
        // Wrapped so that no event of a press is taken for the folder id.
        onPaste: () => paste(),
        onCopy: () => copyItem('drawing', id),
        onCut: () => cutItem('drawing', id),
        onStar: () => toggleStar(id),
        onRestore: () => restore(id),
        onRename: () => ask({ type: 'rename-drawing', id, name }),
        onDelete: () => remove(drawing),
        onSetCategory: (tag: string) => toggleDrawingTag(id, tag),
        onNewCategory: () => ask({ type: 'create-category' }),
      };
    },

    // The counterpart for folders. There is no select handler and no star here, and pasting goes
    // into the folder itself.
    ofFolder(folder: FolderMeta) {
      const { id, name, parentId } = folder;
      return {
        onOpen: () => navigateTo('folder', id),
        onCopy: () => copyItem('folder', id),
        onCut: () => cutItem('folder', id),
        onRename: () => ask({ type: 'rename-folder', id, name }),
        onDelete: () => removeFolder(folder),
        onRestore() {
          restoreFolder(id);
          deselect([id]);
        },
        // With the parent as its place, the copy lies beside the original and not inside it.
        onDuplicate: () => copying(`“${name}”`, (engine) => duplicateFolder(engine, id, parentId)),
        onShortcut: () => createFolderShortcut(id, name),
        // Whoever closes the sheet needs no word about it.
        onShare: () => void Share.share({ title: name, message: `Folder “${name}”` }).catch(() => {}),
        onPaste: () => paste(id),
        onPeek: () => peekFolder(id),
        onToggleTag: (tag: string) => toggleFolderTag(id, tag),
        onNewTag: () => ask({ type: 'create-category' }),
      };
    },
  };
}

/**
 * Taken from the returned object, so a new command is part of the type without being declared
 * twice.
 */
export type LibraryCommands = ReturnType<typeof createLibraryCommands>;
