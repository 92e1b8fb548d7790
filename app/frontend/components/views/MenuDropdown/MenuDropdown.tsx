/*
 * Puts the top bar together and holds the state of the dialogs opened from it. The window's width,
 * the title's corner and the room id settle one place for the people, and the title group, the
 * actions group and the bottom of the window each compare against it, so they never show twice.
 * Menu entries set flags here; the dialogs read those flags and hand their answer to `rename` or
 * `resetCanvas`. Both commands get the room's hub, because in a room they act for the others as
 * well.
 */
import { later } from '#/components/ui/later';
import { Once } from '#/components/ui/Once';
import { NewItemDialog } from '#/components/views/NewItemDialog';
import { setVynValue, useEngine, useVynBoolState } from '#/native-package';
import { chromeCorners, usePuckCorner } from '#/state/canvas/chromeGeometry';
import { DIALOG_INBOX } from '#/state/canvas/uiSlots';
import { useCollab } from '#/state/collab/CollabProvider';
import { useCollabStore } from '#/state/collab/collabStore';
import { drawingStore, findDrawing, useActiveDrawingId } from '#/state/drawingStore';
import { refreshInbox } from '#/state/inbox/push';
import { usePlivex } from '#/styling';
import { ActionsGroup } from './ActionsGroup';
import { placePeople } from './barPlaces';
import { renameOpenDrawing, resetCanvas } from './drawingCommands';
import { MainMenu } from './MainMenu';
import type { AppActions } from './MoreMenu';
import { PeopleAtBottom } from './PeopleAtBottom';
import { ResetDialog } from './ResetDialog';
import { TitleGroup } from './TitleGroup';

/**
 * The import runs inside a callback, so the dialog's module is no static import of the bar.
 */
const AccountDialog = later(async () => (await import('#/components/views/AccountDialog/AccountDialog')).AccountDialog);

interface MenuDropdownProps extends Pick<AppActions, 'onOpenSettings' | 'onToggleLayers'> {
  onShareVyn(): void;
  /** The user follows another's view: nothing here changes the drawing. */
  followLock?: boolean;
  /**
   * `value` carries the settled name for 'rename' and the language code for 'language'; 'help'
   * comes without one.
   */
  onAction?(action: 'rename' | 'help' | 'language', value?: string): void;
}

/** The top bar: the drawing's title and menu in one corner, what one does with it in another. */
export function MenuDropdown({
  onOpenSettings,
  onToggleLayers,
  onShareVyn,
  followLock = false,
  onAction,
}: MenuDropdownProps) {
  const { getEngine } = useEngine();
  const { hub } = useCollab();
  const { width } = usePlivex().settled;
  // The title's corner follows from the puck's. A change here also turns the menu's opening
  // direction, the title's edge and the place of the people.
  const titleAtBottom = chromeCorners(usePuckCorner()).title === 'bl';
  const isInRoom = useCollabStore((room) => room.roomId !== null);
  // Null outside a room, so none of the three comparisons below holds and nobody is shown. In a
  // room 400 wide, the answer is 'bottom' while the title is at the top, and 'title' once it is at
  // the bottom.
  const people = isInRoom ? placePeople(width, titleAtBottom) : null;

  const activeId = useActiveDrawingId();
  const [isRenaming, setRenaming] = useVynBoolState('chrome:MenuDropdown:rename', false);
  const [isResetting, setResetting] = useVynBoolState('chrome:MenuDropdown:resetConfirm', false);
  const [isAccountOpen, setAccountOpen] = useVynBoolState('chrome:MenuDropdown:account', false);
  // The slot is set before the refresh, which is not awaited, so a slow refresh does not hold it
  // back.
  const openInbox = () => {
    setVynValue(DIALOG_INBOX, 1);
    void refreshInbox();
  };
  // Closes the dialog first, since the renaming waits for the stored list of drawings. `onAction`
  // then hears the name that was really given, which is 'Untitled' if nothing usable was typed.
  const rename = async (typed: string) => {
    setRenaming(false);
    const given = await renameOpenDrawing(typed, hub);
    onAction?.('rename', given);
  };

  return (
    <>
      <TitleGroup atBottom={titleAtBottom} withPeople={people === 'title'}>
        <MainMenu
          opensUp={titleAtBottom}
          followLock={followLock}
          onRename={() => setRenaming(true)}
          onOpenLibrary={() => drawingStore.set('managerOpen', true)}
          onOpenInbox={openInbox}
          onHelp={() => onAction?.('help')}
          onReset={() => setResetting(true)}
          onLanguage={(code) => onAction?.('language', code)}
        />
      </TitleGroup>
      <ActionsGroup
        withPeople={people === 'actions'}
        followLock={followLock}
        onShareVyn={onShareVyn}
        onOpenAccount={() => setAccountOpen(true)}
        onOpenSettings={onOpenSettings}
        onToggleLayers={onToggleLayers}
      />
      {people === 'bottom' && <PeopleAtBottom />}
      <NewItemDialog
        mode={
          isRenaming ? { type: 'rename-drawing', id: activeId, name: findDrawing(activeId)?.name ?? 'Untitled' } : null
        }
        onSubmit={(typed) => void rename(typed)}
        onClose={() => setRenaming(false)}
      />
      <Once when={isAccountOpen}>
        <AccountDialog open={isAccountOpen} onOpenChange={setAccountOpen} />
      </Once>
      <ResetDialog
        open={isResetting}
        onClose={() => setResetting(false)}
        onReset={() => void resetCanvas(getEngine(), hub)}
      />
    </>
  );
}
