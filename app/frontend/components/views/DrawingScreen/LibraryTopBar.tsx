/*
 * Draws the bar at the top of the library: history buttons, title, search, view switch, sharing, a
 * menu and the close button. Most of its state is read from the library's stores, so that only the
 * listing's facts and the actions come in as props. A phone gets a shorter bar, with a button for
 * the drawer in place of the controls that don't fit. The search is a button until opened, then a
 * field whose width follows the window.
 */
import { __iconData as backIcon } from 'lucide-react-native/icons/chevron-left';
import { __iconData as forwardIcon } from 'lucide-react-native/icons/chevron-right';
import { __iconData as menuIcon } from 'lucide-react-native/icons/menu';
import { __iconData as searchIcon } from 'lucide-react-native/icons/search';
import { __iconData as shareIcon } from 'lucide-react-native/icons/share-2';
import { __iconData as closeIcon } from 'lucide-react-native/icons/x';
import { TextInput, View } from 'react-native';
import { UI_FONT_FAMILY } from '#/components/ui/fonts';
import { Icon } from '#/components/ui/Icon';
import { IconButton } from '#/components/ui/IconButton';
import { Space } from '#/components/ui/Space';
import { Text } from '#/components/ui/Text';
import { VynAccordion } from '#/native-package';
import { StyleSheet, useStyled } from '#/styling';
import { type LibraryLayout, useLibraryLayout } from './layout';
import { closeLibrary } from './libraryCommands';
import {
  goBack,
  goForward,
  setSearchOpen,
  setSearchQuery,
  useCanGoBack,
  useCanGoForward,
  useSearchOpen,
  useSearchQuery,
  useSelectedFolderIds,
  useSelectedIds,
  useViewMode,
} from './libraryStores';
import { type BulkCommand, EllipsisMenu, SegmentedView } from './toolbar';

/**
 * What the component doesn't name in its parameters goes on to EllipsisMenu as it is: visibleIds,
 * trashMode, hasClipboard, onPaste, onImport and onBulk. A prop added here ends up there too
 * unless it is taken out.
 */
interface LibraryTopBarProps {
  title: string;
  layout: LibraryLayout;
  visibleIds: readonly string[];
  trashMode: boolean;
  hasClipboard: boolean;
  onOpenDrawer(): void;
  onShare(id: string): void;
  onPaste(): void;
  onImport(): void;
  onBulk(command: BulkCommand): void;
}

export function LibraryTopBar({ title, layout, onOpenDrawer, onShare, ...menu }: LibraryTopBarProps) {
  const styled = useStyled();
  const isPhone = layout === 'phone';
  const canGoBack = useCanGoBack();
  const canGoForward = useCanGoForward();
  const isSearching = useSearchOpen();
  const viewMode = useViewMode();
  const selectedIds = useSelectedIds();
  const selectedFolderIds = useSelectedFolderIds();
  // The first selected drawing, or undefined with none selected. It is used just for sharing,
  // whose button is disabled unless exactly one drawing is selected. Selected folders don't count
  // for that, though they are part of the menu's selection.
  const [only] = selectedIds;
  // A phone goes without the forward button, the view switch and sharing, and gives up the title
  // while the search is open. The drawer button is for phones alone, as the strip layout opens the
  // drawer from its sidebar.
  return (
    <VynAccordion axis="x" durationMs={220} style={styled(styles.bar)}>
      {isPhone && <IconButton icon={menuIcon} accessibilityLabel="Library" onPress={onOpenDrawer} />}
      <IconButton icon={backIcon} accessibilityLabel="Back" disabled={!canGoBack} onPress={goBack} />
      {!isPhone && (
        <IconButton icon={forwardIcon} accessibilityLabel="Forward" disabled={!canGoForward} onPress={goForward} />
      )}
      {/* Both find no room on a phone. */}
      {!(isPhone && isSearching) && (
        <Text role="heading" numberOfLines={1} style={styled([styles.title, !isPhone && styles.wideTitle])}>
          {title}
        </Text>
      )}
      <Space />
      <SearchBox />
      {!isPhone && (
        <>
          <SegmentedView viewMode={viewMode} />
          <IconButton
            icon={shareIcon}
            accessibilityLabel="Share"
            disabled={selectedIds.length !== 1}
            onPress={() => onShare(only!)}
          />
        </>
      )}
      <EllipsisMenu selectedIds={[...selectedIds, ...selectedFolderIds]} {...menu} />
      <IconButton icon={closeIcon} accessibilityLabel="Close" onPress={closeLibrary} />
    </VynAccordion>
  );
}

/**
 * Writes each change straight to the store and keeps no text of its own. The field is mounted anew
 * whenever the search opens, which is why autoFocus puts the cursor there each time.
 */
function SearchBox() {
  const styled = useStyled();
  const isOpen = useSearchOpen();
  const query = useSearchQuery();
  const { railWidth } = useLibraryLayout();
  // Must stay below the hooks: React needs the same hooks on each render, whether the search is
  // open or not.
  if (!isOpen) {
    return <IconButton icon={searchIcon} accessibilityLabel="Search" onPress={() => setSearchOpen(true)} />;
  }
  // The width is counted from the room beside the sidebar, not from the whole window.
  return (
    <View style={styled([styles.search, ({ settled }) => ({ width: searchWidth(settled.width - railWidth) })])}>
      <Icon as={searchIcon} size={16} color={({ colors }) => colors['text-muted']} />
      <TextInput
        autoFocus
        value={query}
        onChangeText={setSearchQuery}
        placeholder="Search drawings or folders…"
        placeholderTextColor={styled.prop(({ colors }) => colors['text-muted'])}
        accessibilityLabel="Search drawings or folders…"
        returnKeyType="search"
        style={styled(styles.input)}
      />
      <IconButton size="sm" icon={closeIcon} accessibilityLabel="Close search" onPress={() => setSearchOpen(false)} />
    </View>
  );
}

/**
 * About a third of the room, kept between 200 and 420. A room of 1000 gives 340; 500 would give
 * 170 and is raised to 200; 1400 would give 476 and is lowered to 420.
 */
const searchWidth = (room: number) => Math.min(420, Math.max(200, Math.round(room * 0.34)));

const styles = StyleSheet.create({
  bar: ({ theme, colors }) => ({
    flexDirection: 'row',
    alignItems: 'center',
    gap: 4,
    minHeight: 48,
    paddingHorizontal: theme.spacing.md,
    paddingBottom: theme.spacing.sm,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: colors.border,
  }),
  // On a phone the title gives way when the bar is crowded. On wider layouts wideTitle, which
  // comes later in the list and so wins, stops the shrinking but caps the title at 200.
  title: ({ theme }) => ({
    flexShrink: 1,
    marginHorizontal: 6,
    fontSize: theme.fontSize.display,
    fontWeight: theme.fontWeight.bold,
  }),
  wideTitle: { flexShrink: 0, maxWidth: 200 },
  // The computed width is a wish: in a crowded bar the field may shrink, even below 200.
  search: ({ theme, colors }) => ({
    flexShrink: 1,
    minWidth: 0,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    height: 40,
    paddingLeft: 10,
    paddingRight: 4,
    borderRadius: theme.borderRadius.sm,
    backgroundColor: colors.hover,
  }),
  // Zero minWidth lets the input shrink inside its row, so the close button stays in view. The
  // outline is removed for the web, where browsers draw one around a focused input.
  input: ({ theme, colors }) => ({
    flex: 1,
    minWidth: 0,
    height: 40,
    fontFamily: UI_FONT_FAMILY,
    fontSize: theme.fontSize.body,
    color: colors.text,
    outlineWidth: 0,
    outlineStyle: 'solid',
  }),
});
