/*
 * Puts the whole drawing library on screen as a layer over the app: sidebar, top bar, the list as
 * table or grid, a drawer, the dialogs and a scrim while something is busy. What to list comes
 * from useListing, what each item can do from useItemProps, and actions go out through the
 * commands prop. Selection and search are written to shared stores, while the open drawer and the
 * question about emptying the trash are held here. The window's layout decides whether the sidebar
 * is docked, a narrow strip with a drawer, or a drawer alone.
 */
import { Pressable, View } from 'react-native';
import { ContextMenu, ContextMenuContent, ContextMenuTrigger } from '#/components/ui/ContextMenu';
import { Show } from '#/components/ui/Show';
import { useBackButton } from '#/components/ui/useBackButton';
import { useVynBoolState, VynAccordion, VynAnimatedView } from '#/native-package';
import { useDrawings } from '#/state/drawingStore';
import { StyleSheet, useStyled } from '#/styling';
import { BusyScrim } from './BusyScrim';
import { DrawingGrid } from './DrawingGrid';
import { DrawingSidebar } from './DrawingSidebar';
import { DrawingTable } from './DrawingTable';
import { BackgroundContextItems } from './itemMenus';
import { LibraryDialogs, type OpenDialogs } from './LibraryDialogs';
import { LibraryEmpty } from './LibraryEmpty';
import { LibraryHeader } from './LibraryHeader';
import { LibraryTopBar } from './LibraryTopBar';
import { RAIL_WIDTH, useLibraryLayout } from './layout';
import { closeLibrary, type LibraryCommands, openSettings } from './libraryCommands';
import { setSearchQuery, setSelectedFolderIds, setSelectedIds, useViewMode } from './libraryStores';
import { useItemProps } from './useItemProps';
import { useListing } from './useListing';

/**
 * How long the empty area must be held before its menu opens. No progress ring is shown for this
 * hold.
 */
const BACKGROUND_HOLD_MS = 480;

interface LibraryProps extends OpenDialogs {
  commands: LibraryCommands;
  /** What is being done; nothing else can be done meanwhile. */
  busy: string | null;
}

/**
 * The rest of the props are the open dialogs and their close handlers, which pass untouched to
 * LibraryDialogs.
 */
export function Library({ commands, busy, ...dialogs }: LibraryProps) {
  const styled = useStyled();
  const [isDrawerOpen, setDrawerOpen] = useVynBoolState('chrome:DrawingManager:drawerOpen', false);
  const [isEmptying, setEmptying] = useVynBoolState('chrome:DrawingManager:emptyTrash', false);
  const { layout, listWidth, columns } = useLibraryLayout();
  useBackButton(true, closeLibrary);
  // The layout is checked too, because isDrawerOpen can still be true when the window grows to the
  // docked layout. The drawer is not drawn then, and without the check a back press would be spent
  // on closing something nobody sees.
  useBackButton(isDrawerOpen && layout !== 'docked', () => setDrawerOpen(false));

  const listing = useListing();
  const { group, query, visibleDrawings, visibleFolders, showsFolders, aggFolder } = listing;
  const { trashMode, categories, hasClipboard, drawingCommon, folderCommon } = useItemProps(commands, aggFolder);
  const viewMode = useViewMode();
  // The grid shows no folders here: they would look lost.
  const isTable = viewMode !== 'grid' || (trashMode && visibleFolders.length > 0);

  // Folders are selected only in the table, where they are listed along with the drawings. In the
  // grid they stand in the header's strip, and their selection is left as it was. In the trash
  // with two folders visible isTable is true even in grid mode, so those two are selected as well.
  const selectAll = () => {
    setSelectedIds(visibleDrawings.map(({ id }) => id));
    if (isTable) setSelectedFolderIds(visibleFolders.map(({ id }) => id));
  };
  // The wrapper keeps arguments of the calling event away from commands.paste.
  const paste = () => commands.paste();
  // Looks at all drawings rather than the listed ones, so a search without matches in the trash
  // does not take the action away. Trashed folders don't count. With nothing to empty the handler
  // is undefined, which is how the header knows to disable its button.
  const isAnyTrashed = useDrawings().some(({ deletedAt }) => deletedAt);
  const askToEmptyTrash = isAnyTrashed ? () => setEmptying(true) : undefined;
  // Shared by the docked sidebar and the strip. The drawer wraps the same actions so that it
  // closes first.
  const rail = {
    onNewDrawing: commands.askForDrawing,
    onNewFolder: commands.askForFolder,
    onOpenSettings: openSettings,
  };
  // Builds a handler and runs nothing yet. When pressed, it closes the drawer before the action,
  // so a dialog or the settings don't open with the drawer still standing.
  const fromDrawer = (act: () => void) => () => {
    setDrawerOpen(false);
    act();
  };

  // Props that table and grid have in common. The header gets folders only for the grid, because
  // the table receives them itself. A query outranks the group when the empty text is chosen:
  // searching in an empty folder says "No matches", not that the folder is empty.
  const list = {
    header: (
      <LibraryHeader
        folders={showsFolders && !isTable ? visibleFolders.map(folderCommon) : null}
        trashMode={trashMode}
        categories={categories}
        commands={commands}
        onEmptyTrash={askToEmptyTrash}
      />
    ),
    empty: (
      <LibraryEmpty
        kind={query ? 'search' : group}
        query={query}
        compact={!isTable && showsFolders && visibleFolders.length > 0}
        onNew={commands.askForDrawing}
        onImport={commands.importFile}
        onClearSearch={() => setSearchQuery('')}
      />
    ),
    drawingCommon,
  };
  // Later siblings lie over earlier ones: the drawer over the list, the scrim last. The scrim
  // tests for null, so even an empty text would show it. The grid's key holds the column count, so
  // going from 3 to 4 columns mounts a new grid instead of updating the old one. The rows for the
  // table are built only when the table is drawn.
  return (
    <VynAnimatedView aria-modal progress={1} animConfig={appearing} style={styled(styles.root)}>
      <VynAccordion axis="x" durationMs={240} style={styles.row}>
        {layout === 'docked' && <DrawingSidebar {...rail} />}
        {layout === 'strip' && <DrawingSidebar {...rail} mode="strip" onExpand={() => setDrawerOpen(true)} />}
        <View style={styled(styles.main)}>
          <LibraryTopBar
            title={listing.title}
            layout={layout}
            visibleIds={visibleDrawings.map(({ id }) => id)}
            trashMode={trashMode}
            hasClipboard={hasClipboard}
            onOpenDrawer={() => setDrawerOpen(true)}
            onShare={commands.share}
            onPaste={paste}
            onImport={commands.importFile}
            onBulk={(command) => (command === 'select-all' ? selectAll() : commands.runBulk(command))}
          />
          <ContextMenu>
            <ContextMenuTrigger holdMs={BACKGROUND_HOLD_MS} showProgressRing={false}>
              {isTable ? (
                <DrawingTable
                  {...list}
                  rows={listing.listRows()}
                  folderCommon={folderCommon}
                  visibleDrawings={visibleDrawings}
                  visibleFolders={visibleFolders}
                />
              ) : (
                <DrawingGrid
                  {...list}
                  key={`grid-${columns}`}
                  drawings={visibleDrawings}
                  columns={columns}
                  width={listWidth}
                />
              )}
            </ContextMenuTrigger>
            <ContextMenuContent minWidth={230}>
              <BackgroundContextItems
                trashMode={trashMode}
                hasClipboard={hasClipboard}
                onPaste={paste}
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
          <View aria-modal={isDrawerOpen} style={styles.row}>
            <Pressable
              role="button"
              accessibilityLabel="Close library"
              onPress={() => setDrawerOpen(false)}
              style={styles.backdrop}
            />
            <DrawingSidebar
              mode="drawer"
              style={styled(styles.drawer)}
              onRequestClose={() => setDrawerOpen(false)}
              onNewDrawing={fromDrawer(rail.onNewDrawing)}
              onNewFolder={fromDrawer(rail.onNewFolder)}
              onOpenSettings={fromDrawer(openSettings)}
            />
          </View>
        </Show>
      )}

      <LibraryDialogs
        {...dialogs}
        commands={commands}
        isEmptying={isEmptying}
        onEmptyingClose={() => setEmptying(false)}
      />
      {busy !== null && <BusyScrim text={busy} />}
    </VynAnimatedView>
  );
}

/**
 * Fades the library in while it rises by 18. Being outside the component, it stays the same object
 * from render to render.
 */
const appearing = {
  spring: { damping: 30, stiffness: 320, mass: 1 },
  props: [
    { p: 'opacity', from: 0, to: 1 },
    { p: 'translateY', from: 18, to: 0 },
  ],
} as const;

const styles = StyleSheet.create({
  root: ({ colors }) => ({ ...StyleSheet.absoluteFill, zIndex: 999, backgroundColor: colors.app }),
  row: { flex: 1, flexDirection: 'row' },
  // Zero minWidth lets this column become narrower than its content beside the sidebar. The insets
  // keep the content clear of system bars.
  main: ({ theme, insets }) => ({
    flex: 1,
    minWidth: 0,
    paddingTop: insets.top + theme.spacing.sm,
    paddingBottom: insets.bottom,
  }),
  backdrop: { ...StyleSheet.absoluteFill, backgroundColor: 'rgba(12, 14, 16, 0.35)' },
  // Leaves at least 56 of the backdrop uncovered, so there is always something to press to close
  // the drawer. A window 320 wide allows at most 264, even if RAIL_WIDTH is larger.
  drawer: ({ settled }) => ({
    position: 'absolute',
    left: 0,
    top: 0,
    bottom: 0,
    width: Math.min(RAIL_WIDTH, settled.width - 56),
  }),
});
