/*
 * Builds the menu of one drawing around a trigger given by the caller. The drawing's props pass
 * through Panel, which shows either the rows for the trash or those for the library. The rows hold
 * no state and change nothing themselves: each calls a handler from the props.
 */
import { __iconData as duplicateIcon } from 'lucide-react-native/icons/layers-2';
import { __iconData as renameIcon } from 'lucide-react-native/icons/pencil';
import { __iconData as plusIcon } from 'lucide-react-native/icons/plus';
import { __iconData as restoreIcon } from 'lucide-react-native/icons/rotate-ccw';
import { __iconData as cutIcon } from 'lucide-react-native/icons/scissors';
import { __iconData as starIcon } from 'lucide-react-native/icons/star';
import { __iconData as binIcon } from 'lucide-react-native/icons/trash';
import type { ReactElement } from 'react';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
  useDropdownMenuRootContext,
} from '#/components/ui/DropdownMenu';
import { Once } from '#/components/ui/Once';
import { MenuRow } from '#/components/views/MenuDropdown/MenuRow';
import { tagsOf } from '#/state/drawingStore';
import { StyleSheet } from '#/styling';
import type { DrawingItemProps } from './itemProps';
import { CategoryRow } from './tags';
import { MenuLabel } from './toolbar';

/** A drawing's menu at the end of its row. */
export function CardActionMenu({ trigger, ...props }: DrawingItemProps & { trigger: ReactElement }) {
  // asChild makes the given trigger itself the menu's button, instead of wrapping it in another.
  return (
    <DropdownMenu>
      <DropdownMenuTrigger asChild>{trigger}</DropdownMenuTrigger>
      <Panel {...props} />
    </DropdownMenu>
  );
}

/**
 * A component of its own because it reads the root context, which exists only below DropdownMenu;
 * CardActionMenu itself stands above it.
 */
function Panel(props: DrawingItemProps) {
  return (
    <Once when={useDropdownMenuRootContext().open}>
      <DropdownMenuContent align="end" sideOffset={4} maxHeight={420} style={styles.menu}>
        {props.trashMode ? <TrashRows {...props} /> : <Rows {...props} />}
      </DropdownMenuContent>
    </Once>
  );
}

/**
 * Delete calls the same onDelete as in Rows, under another label. Whoever supplies the handler
 * must tell by trashMode whether the drawing goes to the trash or for good.
 */
const TrashRows = ({ onRestore, onDelete }: DrawingItemProps) => (
  <>
    <MenuRow icon={restoreIcon} label="Restore" onSelect={onRestore} />
    <DropdownMenuSeparator />
    <MenuRow icon={binIcon} label="Delete forever" destructive onSelect={onDelete} />
  </>
);

/**
 * What remains after drawing and categories are taken out is gathered in act, which carries the
 * handlers.
 */
function Rows({ drawing, categories, ...act }: DrawingItemProps) {
  // Tags are compared by category name, which also serves as the key, so names must be unique. A
  // tag without a matching category gets no row. Choosing a row passes just the name, whether it
  // was selected or not.
  const tags = tagsOf(drawing);
  return (
    <>
      <MenuRow icon={starIcon} label={drawing.starred ? 'Unfavorite' : 'Favorite'} onSelect={act.onStar} />
      <MenuRow icon={renameIcon} label="Rename" onSelect={act.onRename} />
      <MenuRow icon={duplicateIcon} label="Copy" onSelect={act.onCopy} />
      <MenuRow icon={cutIcon} label="Cut" onSelect={act.onCut} />
      <DropdownMenuSeparator />
      <MenuLabel text="Tags" />
      {categories.map((category) => (
        <CategoryRow
          key={category.name}
          c={category}
          selected={tags.includes(category.name)}
          onSelect={() => act.onSetCategory(category.name)}
        />
      ))}
      <MenuRow icon={plusIcon} label="New category…" onSelect={act.onNewCategory} />
      <DropdownMenuSeparator />
      <MenuRow icon={binIcon} label="Delete" destructive onSelect={act.onDelete} />
    </>
  );
}

const styles = StyleSheet.create({ menu: { minWidth: 200 } });
