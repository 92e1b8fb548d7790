/*
 * Draws what scrolls in above the drawings: an optional strip of folder cards, a heading, and a
 * row with sorting, tag filter and one main button. Folders come in as ready props, while sorting
 * and the tag filter are read from the library's stores and changed there directly. In the trash
 * the tag filter disappears, and the main button empties the trash instead of starting a drawing.
 */
import { __iconData as newFolderIcon } from 'lucide-react-native/icons/folder-plus';
import { __iconData as plusIcon } from 'lucide-react-native/icons/plus';
import { __iconData as binIcon } from 'lucide-react-native/icons/trash';
import { ScrollView, View } from 'react-native';
import { Button } from '#/components/ui/Button';
import { Icon } from '#/components/ui/Icon';
import { Space } from '#/components/ui/Space';
import { Text } from '#/components/ui/Text';
import type { DrawingCategory } from '#/state/drawingStore';
import { StyleSheet, useStyled } from '#/styling';
import { FolderTile, NewTile } from './FolderTile';
import type { FolderItemProps } from './itemProps';
import { LIST_PAD } from './layout';
import type { LibraryCommands } from './libraryCommands';
import { clearTagFilter, toggleTagFilter, useSortBy, useTagFilter } from './libraryStores';
import { TagFilterMenu } from './TagFilterMenu';
import { SortSelect } from './toolbar';

/**
 * The caller decides whether folders belong here. Null and an empty list differ, as the strip also
 * holds the card for a new folder.
 */
interface LibraryHeaderProps {
  /** Null where no folders are shown above the drawings. */
  folders: readonly FolderItemProps[] | null;
  trashMode: boolean;
  categories: readonly DrawingCategory[];
  commands: LibraryCommands;
  /** Absent while there is nothing to empty. */
  onEmptyTrash?: () => void;
}

/** What stands above the drawings: their folders, and how they are sorted and filtered. */
export function LibraryHeader({ folders, trashMode, categories, commands, onEmptyTrash }: LibraryHeaderProps) {
  const styled = useStyled();
  const tagFilter = useTagFilter();
  // An empty list of folders still counts as true, so the heading and the New Folder card remain;
  // only null removes the section. Taps are "handled" so that a card reacts to the first tap while
  // the keyboard is up, instead of that tap merely closing the keyboard. useSortBy is called
  // inside the markup, which works because that spot is reached on every render; it must not move
  // into one of the conditions.
  return (
    <View style={styles.header}>
      {folders && (
        <>
          <SectionHead text="Folders" />
          <ScrollView
            horizontal
            showsHorizontalScrollIndicator={false}
            keyboardShouldPersistTaps="handled"
            contentContainerStyle={styles.strip}
          >
            {folders.map((props) => (
              <FolderTile key={props.folder.id} {...props} />
            ))}
            <NewTile
              icon={newFolderIcon}
              title="New Folder"
              subtitle="Create a new folder"
              onPress={commands.askForFolder}
            />
          </ScrollView>
        </>
      )}
      <SectionHead text={trashMode ? 'Trash' : 'Drawings'} />
      <View style={styled(styles.controls)}>
        <SortSelect sortBy={useSortBy()} />
        {!trashMode && (
          <TagFilterMenu
            categories={categories}
            selected={tagFilter}
            onToggle={toggleTagFilter}
            onClear={clearTagFilter}
            onDeleteTag={commands.deleteCategory}
            onCreateTag={commands.askForCategory}
          />
        )}
        <Space />
        {trashMode ? (
          <Button size="sm" variant="destructive" disabled={!onEmptyTrash} onPress={onEmptyTrash}>
            <Icon as={binIcon} />
            <Text>Empty Trash</Text>
          </Button>
        ) : (
          <Button size="sm" onPress={commands.askForDrawing}>
            <Icon as={plusIcon} />
            <Text>New Drawing</Text>
          </Button>
        )}
      </View>
    </View>
  );
}

/**
 * The heading role and level let screen readers jump between the sections. Callers pass normal
 * case, and the capitals come from the style.
 */
function SectionHead({ text }: { text: string }) {
  const styled = useStyled();
  return (
    <Text role="heading" aria-level={2} style={styled(styles.section)}>
      {text}
    </Text>
  );
}

const styles = StyleSheet.create({
  header: { paddingTop: 12, paddingBottom: 10, gap: 8 },
  // LIST_PAD is also the side padding of the strip and the controls, so all three start at the
  // same edge. In the strip it belongs to the scrolled content, which lets cards run to the
  // screen's edge while scrolling.
  section: ({ theme, colors }) => ({
    paddingHorizontal: LIST_PAD,
    fontSize: theme.fontSize.label,
    fontWeight: theme.fontWeight.bold,
    letterSpacing: 0.5,
    textTransform: 'uppercase',
    color: colors['text-muted'],
  }),
  strip: { gap: 10, paddingHorizontal: LIST_PAD, paddingBottom: 8 },
  controls: { flexDirection: 'row', alignItems: 'center', gap: 8, paddingHorizontal: LIST_PAD },
});
