/** Small controls around the library's lists. */
import { __iconData as tickIcon } from 'lucide-react-native/icons/check';
import { __iconData as duplicateIcon } from 'lucide-react-native/icons/copy-plus';
import { __iconData as moreIcon } from 'lucide-react-native/icons/ellipsis';
import { __iconData as newFolderIcon } from 'lucide-react-native/icons/folder-plus';
import { __iconData as cardsIcon } from 'lucide-react-native/icons/layers-2';
import { __iconData as gridIcon } from 'lucide-react-native/icons/layout-grid';
import { __iconData as listIcon } from 'lucide-react-native/icons/list';
import { __iconData as restoreIcon } from 'lucide-react-native/icons/rotate-ccw';
import { __iconData as starIcon } from 'lucide-react-native/icons/star';
import { __iconData as binIcon } from 'lucide-react-native/icons/trash';
import { __iconData as crossIcon } from 'lucide-react-native/icons/x';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '#/components/ui/DropdownMenu';
import { Icon } from '#/components/ui/Icon';
import { IconButton } from '#/components/ui/IconButton';
import { Select, SelectContent, SelectItem, SelectTrigger } from '#/components/ui/Select';
import { Tabs, TabsList, TabsTrigger } from '#/components/ui/Tabs';
import { Text } from '#/components/ui/Text';
import { MenuRow } from '#/components/views/MenuDropdown/MenuRow';
import { StyleSheet, useStyled } from '#/styling';
import { type LibrarySortKey, SORT_LABEL, setSortBy, setViewMode, type ViewMode } from './libraryStores';

/**
 * Holds no state: the chosen tab comes from `viewMode`, and a press hands the trigger's value
 * straight to `setViewMode`. The trigger values must therefore be view modes.
 */
export function SegmentedView({ viewMode }: { viewMode: ViewMode }) {
  return (
    <Tabs value={viewMode} onValueChange={setViewMode}>
      <TabsList>
        <TabsTrigger value="grid" aria-label="Grid">
          <Icon as={gridIcon} size={18} />
        </TabsTrigger>
        <TabsTrigger value="list" aria-label="List">
          <Icon as={listIcon} size={18} />
        </TabsTrigger>
      </TabsList>
    </Tabs>
  );
}

/**
 * Says only what to do, not to which items: `EllipsisMenu` passes no ids along, so whoever handles
 * `onBulk` applies the command to the selection it holds.
 */
export type BulkCommand = 'select-all' | 'clear' | 'duplicate' | 'new-folder' | 'favorite' | 'trash' | 'restore';

interface EllipsisMenuProps {
  /** Drawings, then folders. */
  selectedIds: readonly string[];
  /** Of the drawings shown. */
  visibleIds: readonly string[];
  /**
   * Offers restoring in place of duplicating, filing, marking as favorite and trashing.
   */
  trashMode: boolean;
  /**
   * Shows the Paste row, which doesn't depend on a selection.
   */
  hasClipboard: boolean;
  onBulk(command: BulkCommand): void;
  onPaste(): void;
  onImport(): void;
}

/** What is done with the selection. */
export function EllipsisMenu(props: EllipsisMenuProps) {
  const { selectedIds, visibleIds, trashMode, hasClipboard, onBulk, onPaste, onImport } = props;
  // Counts drawings and folders together, so two drawings and one folder read "3 selected". Select
  // All, in contrast, is disabled by the drawings shown alone: it is off in a view that has only
  // folders, even while something is selected.
  const count = selectedIds.length;
  // Without a selection there remain the label, Select All, the import and, with a filled
  // clipboard, Paste. A selection adds Clear Selection and one of two groups, which `trashMode`
  // keeps apart, so that no item can be trashed and restored from the same menu. Each optional
  // group brings the separator above it along, which avoids two lines in a row when a group is
  // absent.
  return (
    <DropdownMenu>
      <DropdownMenuTrigger asChild>
        <IconButton icon={moreIcon} accessibilityLabel="More" />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end" sideOffset={6} maxHeight={440} style={styles.menu}>
        <MenuLabel text={count > 0 ? `${count} selected` : 'Select drawings for group actions'} />
        <MenuRow
          icon={tickIcon}
          label="Select All"
          disabled={visibleIds.length === 0}
          onSelect={() => onBulk('select-all')}
        />
        {count > 0 && <MenuRow icon={crossIcon} label="Clear Selection" onSelect={() => onBulk('clear')} />}
        {count > 0 && !trashMode && (
          <>
            <DropdownMenuSeparator />
            <MenuRow icon={duplicateIcon} label="Duplicate" onSelect={() => onBulk('duplicate')} />
            <MenuRow icon={newFolderIcon} label="Add to New Folder" onSelect={() => onBulk('new-folder')} />
            <MenuRow icon={starIcon} label="Add to Favorites" onSelect={() => onBulk('favorite')} />
            <MenuRow icon={binIcon} label="Move to Trash" destructive onSelect={() => onBulk('trash')} />
          </>
        )}
        {count > 0 && trashMode && (
          <>
            <DropdownMenuSeparator />
            <MenuRow icon={restoreIcon} label="Restore Selected" onSelect={() => onBulk('restore')} />
          </>
        )}
        {hasClipboard && (
          <>
            <DropdownMenuSeparator />
            <MenuRow icon={cardsIcon} label="Paste" onSelect={onPaste} />
          </>
        )}
        <DropdownMenuSeparator />
        <MenuRow icon={newFolderIcon} label="Import .vyn file…" onSelect={onImport} />
      </DropdownMenuContent>
    </DropdownMenu>
  );
}

/** Heads a part of a drop-down menu. */
export function MenuLabel({ text }: { text: string }) {
  // The label's style needs theme and colours, which `styled` fills in.
  const styled = useStyled();
  return <Text style={styled(styles.label)}>{text}</Text>;
}

/**
 * The items follow the keys of `SORT_LABEL` in their order there, so a sort key with an entry in
 * that table appears here without further work. `Object.keys` is typed as plain strings, hence the
 * cast. The trigger's spoken label names the present order, and a choice goes straight to
 * `setSortBy`.
 */
export function SortSelect({ sortBy }: { sortBy: LibrarySortKey }) {
  return (
    <Select value={sortBy} onValueChange={setSortBy} size="sm">
      <SelectTrigger accessibilityLabel={`Sorted by ${SORT_LABEL[sortBy]}`} />
      <SelectContent side="bottom" align="start" sideOffset={6}>
        {(Object.keys(SORT_LABEL) as LibrarySortKey[]).map((key) => (
          <SelectItem key={key} value={key} label={SORT_LABEL[key]} />
        ))}
      </SelectContent>
    </Select>
  );
}

/**
 * `menu` is a plain object and is passed on as it is, while `label` is a function of the theme and
 * only works through `styled`.
 */
const styles = StyleSheet.create({
  menu: { minWidth: 220 },
  label: ({ theme, colors }) => ({
    paddingHorizontal: 10,
    paddingVertical: theme.spacing.md,
    fontSize: theme.fontSize.label,
    fontWeight: theme.fontWeight.semibold,
    color: colors['text-muted'],
  }),
});
