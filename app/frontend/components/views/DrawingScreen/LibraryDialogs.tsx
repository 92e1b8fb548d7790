/*
 * Gathers the library's dialogs: naming a new item, confirming that the trash be emptied, and the
 * quick looks at a drawing or folder. The caller holds only a mode, a flag and ids; the items
 * themselves are looked up in the store on each render. An id that is null or no longer found
 * gives undefined, and the peek dialog then draws nothing.
 */
import { ConfirmDialog } from '#/components/ui/ConfirmDialog';
import { type ItemDialogMode, NewItemDialog } from '#/components/views/NewItemDialog';
import { useDrawings, useFolders, useLiveDrawings } from '#/state/drawingStore';
import type { LibraryCommands } from './libraryCommands';
import { navigateTo } from './libraryStores';
import { FolderPeekDialog, PeekDialog } from './PeekDialog';

/** What has been asked for and not answered. It outlasts a library that was closed meanwhile. */
export interface OpenDialogs {
  dialogMode: ItemDialogMode | null;
  onDialogClose(): void;
  peekId: string | null;
  onPeekClose(): void;
  peekFolderId: string | null;
  onPeekFolderClose(): void;
}

interface LibraryDialogsProps extends OpenDialogs {
  commands: LibraryCommands;
  isEmptying: boolean;
  onEmptyingClose(): void;
}

export function LibraryDialogs({ commands, dialogMode, onDialogClose, ...props }: LibraryDialogsProps) {
  const drawings = useDrawings();
  const folders = useFolders();
  return (
    <>
      <NewItemDialog
        mode={dialogMode}
        onSubmit={(text) => {
          // Closing first is harmless to the answer: dialogMode is the value from this render, so
          // it still holds the question after the caller has reset it.
          onDialogClose();
          if (dialogMode) commands.answer(dialogMode, text);
        }}
        onClose={onDialogClose}
      />
      <ConfirmDialog
        open={props.isEmptying}
        title="Empty trash?"
        text="Deletes every drawing in the trash for good. Folders stay there."
        action="Empty"
        labels={{ cancel: 'Keep the trash', confirm: 'Confirm emptying' }}
        onClose={props.onEmptyingClose}
        onConfirm={commands.emptyTrash}
      />
      <PeekDialog
        drawing={drawings.find(({ id }) => id === props.peekId)}
        onClose={props.onPeekClose}
        onOpen={(drawing) => commands.ofDrawing(drawing).onOpen()}
      />
      <FolderPeekDialog
        folder={folders.find(({ id }) => id === props.peekFolderId)}
        drawings={useLiveDrawings()}
        onClose={props.onPeekFolderClose}
        onOpen={(folderId) => {
          // FolderPeekDialog does not close itself on opening, unlike PeekDialog, so it is done
          // here before the library moves to the folder.
          props.onPeekFolderClose();
          navigateTo('folder', folderId);
        }}
      />
    </>
  );
}
