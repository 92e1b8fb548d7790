/*
 * Draws the tag filter of the library: a pill button that opens a menu with a row for each tag,
 * plus entries to clear the filter and to create a tag. The menu keeps neither the filter nor the
 * tags. A press calls back with the tag's name, and the marks change when the parent passes new
 * categories or a new selection. Toggling and clearing leave the menu open, so a filter can be put
 * together in several steps.
 */
import { __iconData as minusIcon } from 'lucide-react-native/icons/minus';
import { __iconData as plusIcon } from 'lucide-react-native/icons/plus';
import { __iconData as tagIcon } from 'lucide-react-native/icons/tag';
import { __iconData as crossIcon } from 'lucide-react-native/icons/x';
import { Pressable, View } from 'react-native';
import { Button } from '#/components/ui/Button';
import { Checkbox } from '#/components/ui/Checkbox';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '#/components/ui/DropdownMenu';
import { Icon } from '#/components/ui/Icon';
import { Text } from '#/components/ui/Text';
import { MenuRow } from '#/components/views/MenuDropdown/MenuRow';
import type { DrawingCategory } from '#/state/drawingStore';
import { StyleSheet, useStyled } from '#/styling';
import { TagStackDot } from './tags';

interface TagFilterMenuProps {
  /**
   * The name serves as the row's key and as the link to selected, so two categories must not share
   * one.
   */
  categories: readonly DrawingCategory[];
  /**
   * Names of the tags in the filter. While this is empty, the entry for clearing is left out.
   */
  selected: readonly string[];
  /**
   * Gets the name alone, both for adding and for removing; the parent works out which from its own
   * selection.
   */
  onToggle(name: string): void;
  onClear(): void;
  /**
   * Runs as soon as the minus is pressed. Nothing is asked here, so a confirmation would have to
   * come from the handler.
   */
  onDeleteTag(name: string): void;
  /**
   * Its entry does not ask to keep the menu open, unlike the one for clearing.
   */
  onCreateTag(): void;
}

/** Shows only drawings with certain tags, and keeps the list of tags. */
export function TagFilterMenu({ categories, selected, ...callbacks }: TagFilterMenuProps) {
  const dots = categories.slice(0, 4).filter(({ name }) => selected.includes(name));
  return (
    <DropdownMenu>
      <DropdownMenuTrigger asChild>
        <Button variant="outline" size="sm" accessibilityLabel="Filter by tag" style={styles.pill}>
          {dots.length > 0 && (
            <View style={styles.dots}>
              {dots.map(({ name, color }, index) => (
                <TagStackDot key={name} color={color} index={index} />
              ))}
            </View>
          )}
          <Icon as={tagIcon} size={16} />
        </Button>
      </DropdownMenuTrigger>
      <DropdownMenuContent side="bottom" align="start" sideOffset={6} maxHeight={380} style={styles.menu}>
        {selected.length > 0 && (
          <MenuRow icon={crossIcon} label="Clear filter" keepsOpen onSelect={callbacks.onClear} />
        )}
        {categories.map((category) => (
          <TagFilterRow
            key={category.name}
            c={category}
            checked={selected.includes(category.name)}
            onToggle={() => callbacks.onToggle(category.name)}
            onDelete={() => callbacks.onDeleteTag(category.name)}
          />
        ))}
        <DropdownMenuSeparator />
        <MenuRow icon={plusIcon} label="Create Tag" onSelect={callbacks.onCreateTag} />
      </DropdownMenuContent>
    </DropdownMenu>
  );
}

/**
 * The row gets callbacks already bound to its tag, so it passes no name back.
 */
interface TagFilterRowProps {
  c: DrawingCategory;
  checked: boolean;
  onToggle(): void;
  onDelete(): void;
}

/**
 * The delete button is a sibling of the menu item and not its child, so pressing it does not
 * toggle the tag as well. The item is told not to close the menu, which lets several tags be
 * picked in a row. After a deletion the row goes away only when the parent's categories no longer
 * hold the tag.
 */
export function TagFilterRow({ c, checked, onToggle, onDelete }: TagFilterRowProps) {
  const styled = useStyled();
  return (
    <View style={styles.row}>
      <DropdownMenuItem closeOnPress={false} accessibilityLabel={c.name} onSelect={onToggle} style={styles.choice}>
        <Checkbox size="sm" checked={checked} onCheckedChange={onToggle} accessibilityLabel={`Filter by ${c.name}`} />
        <View style={[styles.dot, { backgroundColor: c.color }]} />
        <Text numberOfLines={1} style={styled(styles.name)}>
          {c.name}
        </Text>
      </DropdownMenuItem>
      <Pressable
        role="button"
        accessibilityLabel={`Delete tag ${c.name}`}
        hitSlop={8}
        onPress={onDelete}
        style={styled(styles.remove)}
      >
        <Icon as={minusIcon} size={12} color={({ colors }) => colors['text-muted']} />
      </Pressable>
    </View>
  );
}

const styles = StyleSheet.create({
  pill: { height: 36, borderRadius: 18 },
  dots: { flexDirection: 'row' },
  menu: { minWidth: 230 },
  row: { flexDirection: 'row', alignItems: 'center', paddingRight: 10 },
  choice: { flex: 1 },
  dot: { width: 10, height: 10, borderRadius: 5 },
  // Fills what the checkbox and dot leave free, and a long name is cut to one line, so it cannot
  // push the delete button out of the row.
  name: ({ theme, colors }) => ({ flex: 1, fontSize: theme.fontSize.body, color: colors['text-secondary'] }),
  // A circle, as 11 is half of 22. The hitSlop of 8 on each side widens the touch area to 38.
  remove: ({ colors }) => ({
    width: 22,
    height: 22,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 11,
    backgroundColor: colors.hover,
  }),
});
