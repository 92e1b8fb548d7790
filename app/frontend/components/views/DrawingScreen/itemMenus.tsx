/** The menus of drawings, folders and the free ground between them. */
import { __iconData as tickIcon } from 'lucide-react-native/icons/check';
import { __iconData as duplicateIcon } from 'lucide-react-native/icons/copy-plus';
import { __iconData as downloadIcon } from 'lucide-react-native/icons/download';
import { __iconData as openIcon } from 'lucide-react-native/icons/external-link';
import { __iconData as newFolderIcon } from 'lucide-react-native/icons/folder-plus';
import { __iconData as peekIcon } from 'lucide-react-native/icons/glasses';
import { __iconData as galleryIcon } from 'lucide-react-native/icons/images';
import { __iconData as cardsIcon } from 'lucide-react-native/icons/layers-2';
import { __iconData as renameIcon } from 'lucide-react-native/icons/pencil';
import { __iconData as restoreIcon } from 'lucide-react-native/icons/rotate-ccw';
import { __iconData as moveIcon } from 'lucide-react-native/icons/scissors';
import { __iconData as shareIcon } from 'lucide-react-native/icons/share-2';
import { __iconData as starIcon } from 'lucide-react-native/icons/star';
import { __iconData as tagIcon } from 'lucide-react-native/icons/tag';
import { __iconData as binIcon } from 'lucide-react-native/icons/trash';
import type { ReactNode } from 'react';
import { View } from 'react-native';
import {
  ContextMenuContent,
  ContextMenuItem,
  ContextMenuSeparator,
  useContextMenuRoot,
} from '#/components/ui/ContextMenu';
import { Icon, type IconData } from '#/components/ui/Icon';
import { Once } from '#/components/ui/Once';
import { type DrawingCategory, tagsOf } from '#/state/drawingStore';
import { StyleSheet } from '#/styling';
import { drawingIcon } from './glyphs';
import type { DrawingItemProps, FolderItemProps } from './itemProps';
import { TagDot } from './tags';

interface EntryProps {
  icon: IconData;
  label: string;
  /**
   * May be missing, as with emptying a trash that has nothing in it; the caller then sets disabled
   * too.
   */
  onSelect?: () => void;
  destructive?: boolean;
  disabled?: boolean;
}

/**
 * The destructive flag has to be applied twice: the variant goes to the menu item, while the icon
 * is a separate element that picks its own colour from the theme.
 */
function Entry({ icon, label, onSelect, destructive, disabled }: EntryProps) {
  return (
    <ContextMenuItem
      variant={destructive ? 'destructive' : 'default'}
      disabled={disabled}
      onSelect={onSelect}
      leftSlot={<Icon as={icon} size={16} color={({ colors }) => colors[destructive ? 'destructive' : 'text']} />}
    >
      {label}
    </ContextMenuItem>
  );
}

/**
 * Worded neutrally, since drawings and folders name their tag callbacks differently.
 */
interface TagsProps {
  categories: readonly DrawingCategory[];
  tags: readonly string[];
  onToggle(name: string): void;
  onNew(): void;
}

/**
 * The dots are plain pressables in a wrapping row and not menu entries, so they call onToggle
 * directly. A dot is marked when its name occurs in tags; a tag without a category gets no dot.
 */
function TagEntries({ categories, tags, onToggle, onNew }: TagsProps) {
  return (
    <>
      <View style={styles.dots}>
        {categories.map(({ name, color }) => (
          <TagDot key={name} name={name} color={color} selected={tags.includes(name)} onPress={() => onToggle(name)} />
        ))}
      </View>
      <Entry icon={tagIcon} label="Tags…" onSelect={onNew} />
    </>
  );
}

/** What can be done with a thing in the trash. */
function TrashEntries({ onRestore, onDelete }: Pick<DrawingItemProps, 'onRestore' | 'onDelete'>) {
  // Deleting uses the same onDelete that moves an item to the trash elsewhere in the menu. The
  // handler therefore has to tell the two cases apart by itself.
  return (
    <>
      <Entry icon={restoreIcon} label="Restore" onSelect={onRestore} />
      <ContextMenuSeparator />
      <Entry icon={binIcon} label="Delete Forever" destructive onSelect={onDelete} />
    </>
  );
}

/**
 * Built on the folder's props without those that only a folder has or that the menu does not use.
 * A drawing fits once its two category callbacks are renamed.
 */
interface ItemEntriesProps extends Omit<FolderItemProps, 'folder' | 'itemCount' | 'isCut'> {
  tags: readonly string[];
  /** Other ways to open it. */
  afterOpen?: ReactNode;
  /** Other ways out of the library. */
  afterShare?: ReactNode;
}

/** What can be done with a drawing as with a folder. */
function ItemEntries({ tags, afterOpen, afterShare, ...props }: ItemEntriesProps) {
  // Returns before the rest, so a trashed item offers neither tags nor clipboard entries, and the
  // slots afterOpen and afterShare are ignored.
  if (props.trashMode) return <TrashEntries {...props} />;
  // Paste is left out entirely while the clipboard is empty, whereas the background menu shows it
  // greyed.
  return (
    <>
      <Entry icon={openIcon} label="Open" onSelect={props.onOpen} />
      {afterOpen}
      <ContextMenuSeparator />
      <Entry icon={moveIcon} label="Move" onSelect={props.onCut} />
      <Entry icon={binIcon} label="Move to Trash" destructive onSelect={props.onDelete} />
      <ContextMenuSeparator />
      <Entry icon={renameIcon} label="Rename" onSelect={props.onRename} />
      <Entry icon={duplicateIcon} label="Duplicate" onSelect={props.onDuplicate} />
      <Entry icon={starIcon} label="Create Shortcut" onSelect={props.onShortcut} />
      <Entry icon={peekIcon} label="Peek" onSelect={props.onPeek} />
      <ContextMenuSeparator />
      <Entry icon={cardsIcon} label="Copy" onSelect={props.onCopy} />
      {props.hasClipboard && <Entry icon={cardsIcon} label="Paste" onSelect={props.onPaste} />}
      <Entry icon={shareIcon} label="Share" onSelect={props.onShare} />
      {afterShare}
      <ContextMenuSeparator />
      <TagEntries categories={props.categories} tags={tags} onToggle={props.onToggleTag} onNew={props.onNewTag} />
    </>
  );
}

/**
 * Adapts a drawing to the shared entries: onSetCategory becomes onToggleTag and onNewCategory
 * becomes onNewTag. The two entries that folders lack, gallery and saving, go in through the
 * slots, so the order of the common ones stays in one place.
 */
export const TileContextItems = ({ drawing, onSetCategory, onNewCategory, ...props }: DrawingItemProps) => (
  <ItemEntries
    {...props}
    tags={tagsOf(drawing)}
    onToggleTag={onSetCategory}
    onNewTag={onNewCategory}
    afterOpen={<Entry icon={galleryIcon} label="Open with Gallery" onSelect={props.onOpenGallery} />}
    afterShare={<Entry icon={downloadIcon} label="Save to Device" onSelect={props.onSaveAs} />}
  />
);

/**
 * A folder's callbacks already have the names the shared entries expect, so only its tags have to
 * be worked out.
 */
export const FolderContextItems = ({ folder, ...props }: FolderItemProps) => (
  <ItemEntries {...props} tags={tagsOf(folder)} />
);

export interface BackgroundContextProps {
  trashMode: boolean;
  hasClipboard: boolean;
  onPaste(): void;
  onNewDrawing(): void;
  onNewFolder(): void;
  onImport(): void;
  onSelectAll(): void;
  /** Absent while there is nothing to empty. */
  onEmptyTrash?: () => void;
}

export function BackgroundContextItems(props: BackgroundContextProps) {
  // Made once for both modes: it comes first in the trash and last elsewhere.
  const selectAll = <Entry icon={tickIcon} label="Select All" onSelect={props.onSelectAll} />;
  if (props.trashMode) {
    // The presence of onEmptyTrash doubles as the enabled state. When it is undefined the entry
    // stays visible but disabled, so no second flag can disagree with the handler.
    return (
      <>
        {selectAll}
        <ContextMenuSeparator />
        <Entry icon={binIcon} label="Empty Trash" disabled={!props.onEmptyTrash} onSelect={props.onEmptyTrash} />
      </>
    );
  }
  // Nothing here depends on an item, so only Paste has a condition.
  return (
    <>
      <Entry icon={cardsIcon} label="Paste" disabled={!props.hasClipboard} onSelect={props.onPaste} />
      <ContextMenuSeparator />
      <Entry icon={drawingIcon} label="New Drawing" onSelect={props.onNewDrawing} />
      <Entry icon={newFolderIcon} label="New Folder" onSelect={props.onNewFolder} />
      <Entry icon={downloadIcon} label="Import Drawing…" onSelect={props.onImport} />
      <ContextMenuSeparator />
      {selectAll}
    </>
  );
}

/** The panel of a tile's or row's menu. Most are never opened. */
export function ItemMenu({ minWidth = 230, children }: { minWidth?: number; children: ReactNode }) {
  // Reads the open state of the surrounding context menu, so this must be rendered inside a
  // ContextMenu. That state is the condition given to Once, which spares a long list from building
  // the entries of every row up front.
  return (
    <Once when={useContextMenuRoot().open}>
      <ContextMenuContent minWidth={minWidth} maxHeight={440}>
        {children}
      </ContextMenuContent>
    </Once>
  );
}

/**
 * The dots wrap within 230, the panel's default least width. With 12 of padding on either side,
 * 206 remains for a line of dots.
 */
const styles = StyleSheet.create({
  dots: { flexDirection: 'row', flexWrap: 'wrap', gap: 10, maxWidth: 230, paddingHorizontal: 12, paddingVertical: 8 },
});
