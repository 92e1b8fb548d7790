import { useMemo } from 'react';
import { Pressable, View } from 'react-native';
import { ConfirmDialog } from '#/components/ui/ConfirmDialog';
import { ContextMenu, ContextMenuContent, ContextMenuTrigger } from '#/components/ui/ContextMenu';
import { Show } from '#/components/ui/Show';
import { Spinner } from '#/components/ui/Spinner';
import { Text } from '#/components/ui/Text';
import { useBackButton } from '#/components/ui/useBackButton';
import { type ItemDialogMode, NewItemDialog } from '#/components/views/NewItemDialog';
import { useVynBoolState, VynAccordion, VynAnimatedView } from '#/native-package';
import {
  useActiveDrawingId,
  useCategories,
  useCurrentFolderId,
  useDrawings,
  useFolders,
  useLiveDrawings,
} from '#/state/drawingStore';
import { useClipboardItem } from '#/state/drawings/clipboard';
import { StyleSheet, useStyled } from '#/styling';
import { DrawingGrid } from './DrawingGrid';
import { DrawingSidebar } from './DrawingSidebar';
import { DrawingTable } from './DrawingTable';
import { BackgroundContextItems } from './itemMenus';
import type { DrawingItemProps, FolderItemProps } from './itemProps';
import { LibraryEmpty } from './LibraryEmpty';
import { LibraryHeader } from './LibraryHeader';
import { LibraryTopBar } from './LibraryTopBar';
import { RAIL_WIDTH, useLibraryLayout } from './layout';
import { closeLibrary, type LibraryCommands, openSettings } from './libraryCommands';
import {
  navigateTo,
  setSearchQuery,
  setSelectedFolderIds,
  setSelectedIds,
  useActiveGroup,
  useExpandedFolderIds,
  useSearchQuery,
  useSelectedFolderIds,
  useSelectedIds,
  useSortBy,
  useSortDir,
  useTagFilter,
  useViewMode,
} from './libraryStores';
import { listLibrary } from './listing';
import { FolderPeekDialog, PeekDialog } from './PeekDialog';
import type { BulkCommand } from './toolbar';

const BACKGROUND_HOLD_MS = 480;

interface LibraryProps {
  commands: LibraryCommands;
  /** What is being done; nothing else can be done meanwhile. */
  busy: string | null;
  dialogMode: ItemDialogMode | null;
  onDialogClose(): void;
  peekId: string | null;
  onPeekClose(): void;
  peekFolderId: string | null;
  onPeekFolderClose(): void;
}

export function Library({ commands, busy, dialogMode, onDialogClose, ...peeks }: LibraryProps) {
  const styled = useStyled();
  const drawings = useDrawings();
  const folders = useFolders();
  const categories = useCategories();
  const activeId = useActiveDrawingId();
  const clipboard = useClipboardItem();
  const group = useActiveGroup();
  const selectedIds = useSelectedIds();
  const selectedFolderIds = useSelectedFolderIds();
  const [isDrawerOpen, setDrawerOpen] = useVynBoolState('chrome:DrawingManager:drawerOpen', false);
  const [isEmptying, setEmptying] = useVynBoolState('chrome:DrawingManager:emptyTrash', false);
  const { layout, listWidth, columns } = useLibraryLayout();

  const search = useSearchQuery();
  const currentFolderId = useCurrentFolderId();
  const tagFilter = useTagFilter();
  const sortBy = useSortBy();
  const sortDir = useSortDir();
  const expandedFolderIds = useExpandedFolderIds();
  const listing = useMemo(
    () =>
      listLibrary({
        drawings,
        folders,
        group,
        currentFolderId,
        search,
        tagFilter,
        sortBy,
        sortDir,
        expandedFolderIds,
      }),
    [drawings, folders, group, currentFolderId, search, tagFilter, sortBy, sortDir, expandedFolderIds],
  );
  const { title, visibleDrawings, visibleFolders, showsFolders, aggFolder } = listing;

  const trashMode = group === 'trash';
  const viewMode = useViewMode();
  // A phone has no switch, and the grid shows no folders here: they could never come back.
  const isTable = viewMode !== 'grid' || (trashMode && layout === 'phone' && visibleFolders.length > 0);

  useBackButton(true, closeLibrary);
  useBackButton(isDrawerOpen, () => setDrawerOpen(false));
  useBackButton(busy !== null, () => {});

  const shared = { trashMode, categories, hasClipboard: clipboard !== null };
  const isCut = (type: 'drawing' | 'folder', id: string) =>
    clipboard?.mode === 'cut' && clipboard.type === type && clipboard.id === id;
  const drawingCommon = (drawing: DrawingItemProps['drawing']): DrawingItemProps => ({
    ...shared,
    ...commands.ofDrawing(drawing),
    drawing,
    active: drawing.id === activeId,
    isCut: isCut('drawing', drawing.id),
    selected: selectedIds.includes(drawing.id),
  });
  const folderCommon = (folder: FolderItemProps['folder']): FolderItemProps => ({
    ...shared,
    ...commands.ofFolder(folder),
    folder,
    itemCount: aggFolder(folder).count,
    isCut: isCut('folder', folder.id),
  });

  const selectAll = () => {
    setSelectedIds(visibleDrawings.map(({ id }) => id));
    if (isTable) setSelectedFolderIds(visibleFolders.map(({ id }) => id));
  };
  const runBulk = (command: BulkCommand) => (command === 'select-all' ? selectAll() : commands.runBulk(command));
  const askToEmptyTrash = () => setEmptying(true);

  const query = search.trim();
  const empty = (
    <LibraryEmpty
      kind={query ? 'search' : group}
      query={query}
      compact={!isTable && showsFolders && visibleFolders.length > 0}
      onNew={commands.askForDrawing}
      onImport={commands.importFile}
      onClearSearch={() => setSearchQuery('')}
    />
  );
  const header = (
    <LibraryHeader
      folders={showsFolders && !isTable ? visibleFolders.map(folderCommon) : null}
      trashMode={trashMode}
      categories={categories}
      commands={commands}
      onEmptyTrash={askToEmptyTrash}
    />
  );
  const rail = {
    onNewDrawing: commands.askForDrawing,
    onNewFolder: commands.askForFolder,
    onOpenSettings: openSettings,
  };
  const fromDrawer = (act: () => void) => () => {
    setDrawerOpen(false);
    act();
  };
  return (
    <VynAnimatedView progress={1} animConfig={appearing} style={styled(styles.root)}>
      <VynAccordion axis="x" durationMs={240} style={styles.row}>
        {layout === 'docked' && <DrawingSidebar {...rail} />}
        {layout === 'strip' && <DrawingSidebar {...rail} mode="strip" onExpand={() => setDrawerOpen(true)} />}
        <View style={styled(styles.main)}>
          <LibraryTopBar
            title={title}
            layout={layout}
            selectedIds={selectedIds}
            selectedFolderIds={selectedFolderIds}
            visibleIds={visibleDrawings.map(({ id }) => id)}
            trashMode={trashMode}
            hasClipboard={shared.hasClipboard}
            onOpenDrawer={() => setDrawerOpen(true)}
            onShare={commands.share}
            onPaste={() => commands.paste()}
            onImport={commands.importFile}
            onBulk={runBulk}
          />
          <ContextMenu>
            <ContextMenuTrigger holdMs={BACKGROUND_HOLD_MS} showProgressRing={false}>
              {isTable ? (
                <DrawingTable
                  rows={listing.listRows()}
                  header={header}
                  empty={empty}
                  drawingCommon={drawingCommon}
                  folderCommon={folderCommon}
                  visibleDrawings={visibleDrawings}
                  visibleFolders={visibleFolders}
                />
              ) : (
                <DrawingGrid
                  key={`grid-${columns}`}
                  drawings={visibleDrawings}
                  columns={columns}
                  width={listWidth}
                  header={header}
                  empty={empty}
                  drawingCommon={drawingCommon}
                />
              )}
            </ContextMenuTrigger>
            <ContextMenuContent minWidth={230}>
              <BackgroundContextItems
                trashMode={trashMode}
                hasClipboard={shared.hasClipboard}
                onPaste={() => commands.paste()}
                onNewDrawing={commands.askForDrawing}
                onNewFolder={commands.askForFolder}
                onImport={commands.importFile}
                onSelectAll={selectAll}
                onEmptyTrash={askToEmptyTrash}
              />
            </ContextMenuContent>
          </ContextMenu>
        </View>
      </VynAccordion>

      {layout !== 'docked' && (
        <Show when={isDrawerOpen} pointerEvents="auto" style={StyleSheet.absoluteFill}>
          <Pressable
            role="button"
            accessibilityLabel="Close library"
            onPress={() => setDrawerOpen(false)}
            style={styles.backdrop}
          />
          <DrawingSidebar
            {...rail}
            mode="drawer"
            style={styled(styles.drawer)}
            onRequestClose={() => setDrawerOpen(false)}
            onNewDrawing={fromDrawer(rail.onNewDrawing)}
            onNewFolder={fromDrawer(rail.onNewFolder)}
          />
        </Show>
      )}

      <NewItemDialog
        mode={dialogMode}
        onSubmit={(text) => {
          onDialogClose();
          if (dialogMode) commands.answer(dialogMode, text);
        }}
        onClose={onDialogClose}
      />
      <ConfirmDialog
        open={isEmptying}
        title="Empty trash?"
        text="Deletes every drawing in the trash for good. Folders stay there."
        action="Empty"
        labels={{ cancel: 'Keep the trash', confirm: 'Confirm emptying' }}
        onClose={() => setEmptying(false)}
        onConfirm={commands.emptyTrash}
      />
      <Peeks {...peeks} commands={commands} />
      {busy !== null && <BusyScrim text={busy} />}
    </VynAnimatedView>
  );
}

type PeeksProps = Pick<LibraryProps, 'commands' | 'peekId' | 'onPeekClose' | 'peekFolderId' | 'onPeekFolderClose'>;

function Peeks({ commands, peekId, onPeekClose, peekFolderId, onPeekFolderClose }: PeeksProps) {
  const drawings = useDrawings();
  const folders = useFolders();
  return (
    <>
      <PeekDialog
        drawing={drawings.find(({ id }) => id === peekId)}
        onClose={onPeekClose}
        onOpen={(drawing) => commands.ofDrawing(drawing).onOpen()}
      />
      <FolderPeekDialog
        folder={folders.find(({ id }) => id === peekFolderId)}
        drawings={useLiveDrawings()}
        onClose={onPeekFolderClose}
        onOpen={(folderId) => {
          onPeekFolderClose();
          navigateTo('folder', folderId);
        }}
      />
    </>
  );
}

function BusyScrim({ text }: { text: string }) {
  const styled = useStyled();
  return (
    // What is done at once only flickers past.
    <VynAnimatedView role="status" progress={1} animConfig={fading} style={styled(styles.busy)}>
      <Spinner size={32} color="#ffffff" />
      <Text numberOfLines={2} style={styled(styles.busyText)}>
        {text}
      </Text>
    </VynAnimatedView>
  );
}

const appearing = {
  spring: { damping: 30, stiffness: 320, mass: 1 },
  props: [
    { p: 'opacity', from: 0, to: 1 },
    { p: 'translateY', from: 18, to: 0 },
  ],
} as const;
const fading = { durationMs: 240, easing: 'easeIn', props: [{ p: 'opacity', from: 0, to: 1 }] } as const;

const styles = StyleSheet.create({
  root: ({ colors }) => ({ ...StyleSheet.absoluteFill, zIndex: 999, backgroundColor: colors.app }),
  row: { flex: 1, flexDirection: 'row' },
  main: ({ theme, insets }) => ({
    flex: 1,
    minWidth: 0,
    paddingTop: insets.top + theme.spacing.sm,
    paddingBottom: insets.bottom,
  }),
  backdrop: { ...StyleSheet.absoluteFill, backgroundColor: 'rgba(12, 14, 16, 0.35)' },
  drawer: ({ settled }) => ({
    position: 'absolute',
    left: 0,
    top: 0,
    bottom: 0,
    width: Math.min(RAIL_WIDTH, settled.width - 56),
  }),
  busy: ({ colors }) => ({
    ...StyleSheet.absoluteFill,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 14,
    padding: 24,
    backgroundColor: colors.scrim,
  }),
  busyText: ({ theme }) => ({
    fontSize: theme.fontSize.title,
    fontWeight: theme.fontWeight.semibold,
    textAlign: 'center',
    color: '#ffffff',
  }),
});
