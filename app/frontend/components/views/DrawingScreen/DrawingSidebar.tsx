/*
 * Draws the library's navigation, either as a narrow strip of icons or as a full rail with counts,
 * folders, shared rooms and the account menu. Both forms read the active group from the library
 * stores and change it through navigateTo, so they stay in step with the list without passing
 * state between them. The mode prop and the stored collapsed flag decide which form shows. In
 * drawer mode the rail lies over the list, so going somewhere from it also asks the parent to
 * close it.
 */
import { __iconData as chevronIcon } from 'lucide-react-native/icons/chevron-down';
import { __iconData as recentIcon } from 'lucide-react-native/icons/clock';
import { __iconData as menuIcon } from 'lucide-react-native/icons/menu';
import { __iconData as collapseIcon } from 'lucide-react-native/icons/panel-left-close';
import { __iconData as plusIcon } from 'lucide-react-native/icons/plus';
import { __iconData as starIcon } from 'lucide-react-native/icons/star';
import { __iconData as binIcon } from 'lucide-react-native/icons/trash';
import { __iconData as peopleIcon } from 'lucide-react-native/icons/users';
import { useState } from 'react';
import { Pressable, ScrollView, type StyleProp, View, type ViewStyle } from 'react-native';
import { Icon, type IconData } from '#/components/ui/Icon';
import { IconButton } from '#/components/ui/IconButton';
import { Space } from '#/components/ui/Space';
import { Text } from '#/components/ui/Text';
import { UserAvatar } from '#/components/views/MenuDropdown/AccountButton';
import { useCollab } from '#/state/collab/CollabProvider';
import { hubErrorText } from '#/state/collab/hubErrorText';
import { tell } from '#/state/collab/roomNotices';
import { useSharedRooms } from '#/state/collab/sharedRooms';
import { useFolders, useLiveDrawings, useStarred, useTrashed } from '#/state/drawingStore';
import { useAuth } from '#/state/session/AuthContext';
import { StyleSheet, useStyled } from '#/styling';
import { AccountMenu } from './AccountMenu';
import { drawingIcon, folderIcon } from './glyphs';
import { RAIL_COLLAPSED_WIDTH, RAIL_WIDTH } from './layout';
import { closeLibrary } from './libraryCommands';
import {
  GROUP_LABEL,
  type LibraryGroup,
  navigateTo,
  toggleRail,
  useActiveGroup,
  useRailCollapsed,
} from './libraryStores';
import { createFolderSums, isLive, isRecent } from './listing';

/** More folders only show when asked for. */
const FEW_FOLDERS = 4;
/**
 * Unlike the folders, rooms past this number have no button that reveals them; the list is simply
 * cut.
 */
const MOST_ROOMS = 4;

/**
 * A folder needs an id to go to, so it cannot be one of the fixed rows and is reached through
 * RootFolders instead.
 */
type Group = Exclude<LibraryGroup, 'folder'>;

/**
 * The order here is the order on screen, in the strip as well as in the rail. Labels come from
 * GROUP_LABEL by the same key.
 */
const GROUPS: { group: Group; icon: IconData }[] = [
  { group: 'all', icon: drawingIcon },
  { group: 'recent', icon: recentIcon },
  { group: 'favorites', icon: starIcon },
  { group: 'trash', icon: binIcon },
];

interface DrawingSidebarProps {
  /** Beside the list, as a strip of icons, or over the list. */
  mode?: 'docked' | 'strip' | 'drawer';
  /**
   * Only the icon strip offers this; the full rail has no button for a new drawing.
   */
  onNewDrawing(): void;
  /**
   * Only the full rail offers this, as the plus beside the folders heading.
   */
  onNewFolder(): void;
  onOpenSettings(): void;
  /**
   * Must be given when mode is 'strip': the strip then passes it straight to its menu button. A
   * docked strip uses toggleRail instead.
   */
  onExpand?(): void;
  /**
   * Used in drawer mode only, by the collapse button and after each choice that leads elsewhere.
   */
  onRequestClose?(): void;
  style?: StyleProp<ViewStyle>;
}

/** Where one can go in the library. */
export function DrawingSidebar(props: DrawingSidebarProps) {
  const isCollapsed = useRailCollapsed();
  const { mode = 'docked' } = props;
  // A strip comes from mode 'strip' or from a docked rail that was collapsed. A drawer ignores the
  // collapsed flag, so someone who collapsed the docked rail still gets the full one when the
  // drawer opens. The props go on untouched, so mode can still be undefined below; there it counts
  // as docked.
  return mode === 'strip' || (mode === 'docked' && isCollapsed) ? <IconStrip {...props} /> : <Rail {...props} />;
}

/**
 * The menu button depends on why the strip is shown. With mode 'strip' the parent decides what
 * expanding means; when docked, toggling the stored flag makes DrawingSidebar swap this for the
 * rail.
 */
function IconStrip({ mode, onExpand, onNewDrawing }: DrawingSidebarProps) {
  const styled = useStyled();
  const group = useActiveGroup();
  const { user } = useAuth();
  return (
    <View style={styled([styles.frame, styles.strip])}>
      <BrandTile />
      <IconStripRow
        icon={menuIcon}
        label="Expand the library's menu"
        onPress={mode === 'strip' ? onExpand! : toggleRail}
      />
      {GROUPS.map((each) => (
        <IconStripRow
          key={each.group}
          icon={each.icon}
          label={GROUP_LABEL[each.group]}
          active={group === each.group}
          onPress={() => navigateTo(each.group)}
        />
      ))}
      <Space />
      <Pressable
        role="button"
        accessibilityLabel="New Drawing"
        onPress={onNewDrawing}
        style={styled([styles.square, styles.primary])}
      >
        <Icon as={plusIcon} size={22} color={({ colors }) => colors['primary-foreground']} />
      </Pressable>
      {user && <UserAvatar user={user} size="default" />}
    </View>
  );
}

/**
 * Holds the places one can go and the two ways of leaving. Docked, the collapse button toggles the
 * stored flag and the rail stays open after a choice; as a drawer, both the button and a choice
 * call onRequestClose.
 */
function Rail({ mode, onNewFolder, onOpenSettings, onRequestClose, style }: DrawingSidebarProps) {
  const styled = useStyled();
  const group = useActiveGroup();
  const live = useLiveDrawings();
  // An undefined count leaves the number out of the row, as for 'all', while 0 is still drawn.
  // Recent is counted from the live drawings, using the isRecent test from the listing.
  const counts = {
    all: undefined,
    recent: live.filter(isRecent).length,
    favorites: useStarred().length,
    trash: useTrashed().length,
  };
  // Does nothing unless this is a drawer, so callers need not check the mode themselves.
  const leave = () => mode === 'drawer' && onRequestClose?.();
  // Navigates first and then closes the drawer. The folder id is passed only for the 'folder'
  // group.
  const go = (to: LibraryGroup, folderId?: string) => {
    navigateTo(to, folderId);
    leave();
  };
  return (
    <View style={styled([styles.frame, { width: RAIL_WIDTH }, style])}>
      <View style={styles.brand}>
        <BrandTile />
        <Text numberOfLines={1} style={styles.maker}>
          brellowmarsh
        </Text>
        <IconButton
          icon={collapseIcon}
          accessibilityLabel="Collapse"
          onPress={mode === 'drawer' ? onRequestClose : toggleRail}
        />
      </View>
      <ScrollView
        keyboardShouldPersistTaps="handled"
        style={styles.places}
        contentContainerStyle={styles.placesContent}
      >
        {GROUPS.map((each) => (
          <NavRow
            key={each.group}
            icon={each.icon}
            label={GROUP_LABEL[each.group]}
            count={counts[each.group]}
            active={group === each.group}
            onPress={() => go(each.group)}
          />
        ))}
        <View style={styled(styles.divider)} />
        <RailHeading title="FOLDERS">
          <Pressable role="button" accessibilityLabel="New Folder" hitSlop={8} onPress={onNewFolder}>
            <Icon as={plusIcon} size={16} />
          </Pressable>
        </RailHeading>
        <RootFolders onOpen={(id) => go('folder', id)} />
        <SharedRooms onLeave={leave} />
      </ScrollView>
      <AccountMenu onOpenSettings={onOpenSettings} />
    </View>
  );
}

/**
 * Lists the live folders at the top level, newest first. With six of them, four show along with
 * "View all", which switches to all six and back; with four or fewer the button is absent.
 */
function RootFolders({ onOpen }: { onOpen(id: string): void }) {
  const styled = useStyled();
  // Kept in the component, so the list is short again after the rail has been unmounted, for
  // instance by collapsing it.
  const [showsAll, setShowsAll] = useState(false);
  const all = useFolders();
  // The sums are built from the full folder list, not from the filtered one below, so nested
  // folders are there to be taken into account.
  const { aggFolder } = createFolderSums(useLiveDrawings(), all);
  // An empty parentId marks a folder at the top level. filter makes a new array, so the sort,
  // which works in place, leaves the store's own array in its order.
  const folders = all
    .filter((folder) => isLive(folder) && folder.parentId === '')
    .sort((a, b) => b.createdAt - a.createdAt);
  // The "View all" button and the rows both rest on there being at least one folder, so the empty
  // case ends here with a line of text.
  if (folders.length === 0) return <Text style={styled(styles.nothing)}>No folders yet</Text>;
  return (
    <>
      {folders.slice(0, showsAll ? undefined : FEW_FOLDERS).map((folder) => (
        <NavRow
          key={folder.id}
          icon={folderIcon}
          label={folder.name}
          count={aggFolder(folder).count}
          onPress={() => onOpen(folder.id)}
        />
      ))}
      {folders.length > FEW_FOLDERS && (
        <Pressable role="button" onPress={() => setShowsAll((shown) => !shown)} style={styles.more}>
          <Text style={styled(styles.moreText)}>{showsAll ? 'Show fewer' : 'View all'}</Text>
          <Icon as={chevronIcon} size={14} color={({ colors }) => colors.primary} style={showsAll && styles.turned} />
        </Pressable>
      )}
    </>
  );
}

/** Rooms one has been in; a guest has none. */
function SharedRooms({ onLeave }: { onLeave(): void }) {
  const { user } = useAuth();
  const { joinRoom } = useCollab();
  // Called before the guest check, since hooks may not be skipped from one render to the next.
  const rooms = useSharedRooms();
  if (!user || user.isAnonymous || rooms.length === 0) return null;
  return (
    <>
      <RailHeading title="SHARED" />
      {rooms.slice(0, MOST_ROOMS).map(({ roomId, drawingId, drawingName, inviteCode }) => (
        <NavRow
          key={drawingId || roomId}
          icon={peopleIcon}
          label={drawingName || 'Untitled room'}
          onPress={() => {
            // Joining is not awaited: the library closes at once and a failure is told later, by a
            // notice that does not depend on this row still being mounted.
            joinRoom(inviteCode).catch((error) =>
              tell("Couldn't join the room", `"${drawingName}": ${hubErrorText(error, 'It is not open now.')}`),
            );
            // Closes the drawer, if this is one, before the library as a whole goes away.
            onLeave();
            closeLibrary();
          }}
        />
      ))}
    </>
  );
}

/**
 * The children sit at the right end of the row, because the heading text takes up the free width.
 * The shared rooms pass none.
 */
function RailHeading({ title, children }: { title: string; children?: React.ReactNode }) {
  const styled = useStyled();
  return (
    <View style={styles.headingRow}>
      <Text role="heading" aria-level={2} style={styled(styles.heading)}>
        {title}
      </Text>
      {children}
    </View>
  );
}

function BrandTile() {
  const styled = useStyled();
  return (
    <View style={styled([styles.brandTile, styles.primary])}>
      <Icon as={drawingIcon} size={20} color={({ colors }) => colors['primary-foreground']} />
    </View>
  );
}

/**
 * Shared by the labelled rows and, without the count, by the icon strip's rows.
 */
interface NavRowProps {
  icon: IconData;
  label: string;
  /** Shown also when it is 0. */
  count?: number;
  /**
   * Folder and room rows leave this out, so an open folder is not marked in the rail.
   */
  active?: boolean;
  onPress(): void;
}

/**
 * The label serves as both the visible text and the accessibility label. An active row changes its
 * background, icon and text colour and is announced as the current page.
 */
function NavRow({ icon, label, count, active = false, onPress }: NavRowProps) {
  const styled = useStyled();
  return (
    <Pressable
      role="button"
      accessibilityLabel={label}
      aria-current={active ? 'page' : undefined}
      onPress={onPress}
      style={styled([styles.navRow, active && styles.active])}
    >
      <Icon as={icon} size={24} color={({ colors }) => colors[active ? 'primary' : 'text-muted']} />
      <Text numberOfLines={1} style={styled([styles.navLabel, active && styles.activeLabel])}>
        {label}
      </Text>
      {count !== undefined && <Text style={styled(styles.count)}>{count}</Text>}
    </Pressable>
  );
}

/**
 * With no text on screen, the label is heard only through accessibility, so each icon needs one.
 */
function IconStripRow({ icon, label, active = false, onPress }: Omit<NavRowProps, 'count'>) {
  const styled = useStyled();
  return (
    <Pressable
      role="button"
      accessibilityLabel={label}
      aria-current={active ? 'page' : undefined}
      onPress={onPress}
      style={styled([styles.square, active && styles.active])}
    >
      <Icon as={icon} size={22} color={({ colors }) => colors[active ? 'primary' : 'text-muted']} />
    </Pressable>
  );
}

const styles = StyleSheet.create({
  // The top inset is added to the padding so the content starts below the system bar, while the
  // background still reaches the edge.
  frame: ({ theme, colors, insets }) => ({
    height: '100%',
    paddingTop: insets.top + theme.spacing.sm,
    paddingBottom: insets.bottom,
    backgroundColor: colors.surface,
    borderRightWidth: StyleSheet.hairlineWidth,
    borderRightColor: colors.divider,
  }),
  strip: { width: RAIL_COLLAPSED_WIDTH, alignItems: 'center', gap: 8, paddingBottom: 12 },
  brand: { flexDirection: 'row', alignItems: 'center', gap: 10, paddingHorizontal: 12, paddingBottom: 8 },
  brandTile: ({ theme }) => ({
    width: 36,
    height: 36,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: theme.borderRadius.md,
  }),
  // Colours both the brand tile and the New Drawing button; the icons on them use
  // primary-foreground to stand out against it.
  primary: ({ colors }) => ({ backgroundColor: colors.primary }),
  maker: { flex: 1, fontSize: 18, fontWeight: '800' },
  places: { flex: 1 },
  placesContent: { paddingHorizontal: 8, paddingBottom: 12, gap: 2 },
  navRow: ({ theme }) => ({
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    height: 44,
    paddingHorizontal: 10,
    borderRadius: theme.borderRadius.sm,
  }),
  // Used by rows and strip squares alike. It has to come after the base style in the array,
  // because later styles win.
  active: ({ colors }) => ({ backgroundColor: colors['active-bg'] }),
  navLabel: ({ theme, colors }) => ({
    flex: 1,
    fontSize: 14,
    fontWeight: theme.fontWeight.medium,
    color: colors.text,
  }),
  activeLabel: ({ theme, colors }) => ({ fontWeight: theme.fontWeight.semibold, color: colors.primary }),
  count: ({ theme, colors }) => ({ fontSize: theme.fontSize.sm, color: colors['text-muted'] }),
  divider: ({ colors }) => ({ height: StyleSheet.hairlineWidth, marginVertical: 8, backgroundColor: colors.border }),
  headingRow: { flexDirection: 'row', alignItems: 'center', height: 32, paddingHorizontal: 10 },
  heading: ({ theme, colors }) => ({
    flex: 1,
    fontSize: theme.fontSize.label,
    fontWeight: theme.fontWeight.bold,
    letterSpacing: 0.5,
    color: colors['text-muted'],
  }),
  nothing: ({ theme, colors }) => ({
    paddingHorizontal: 10,
    paddingVertical: 6,
    fontSize: theme.fontSize.body,
    color: colors['text-muted'],
  }),
  more: { flexDirection: 'row', alignItems: 'center', gap: 6, height: 36, paddingHorizontal: 10 },
  moreText: ({ theme, colors }) => ({
    fontSize: theme.fontSize.body,
    fontWeight: theme.fontWeight.semibold,
    color: colors.primary,
  }),
  turned: { transform: [{ rotate: '180deg' }] },
  // The touch area for a strip icon. The icon itself is 22, so the rest of the 46 is room for the
  // finger and for the active background.
  square: ({ theme }) => ({
    width: 46,
    height: 46,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: theme.borderRadius.sm,
  }),
});
