/*
 * Shows tags as coloured dots: a cluster that unfolds the names when pressed, a checkbox dot for
 * context menus and a row for drop-down menus. The cluster looks up each colour by name and keeps
 * in a state slot whether its names show. The two menu parts hold no state: colour and selection
 * come in as props, and a press goes out through the callback, so the mark changes only once the
 * caller passes a new `selected`.
 */
import { __iconData as tickIcon } from 'lucide-react-native/icons/check';
import { Pressable, View } from 'react-native';
import { DropdownMenuItem } from '#/components/ui/DropdownMenu';
import { Icon } from '#/components/ui/Icon';
import { Text } from '#/components/ui/Text';
import { useVynBoolState } from '#/native-package';
import { categoryColor, type DrawingCategory } from '#/state/drawingStore';
import { StyleSheet, useStyled } from '#/styling';

/**
 * Further tags are only counted: six names give four dots and "+2".
 */
const MOST_DOTS = 4;

interface TagClusterProps {
  names: readonly string[];
  /** Where the names show. A table's row and that of the folders cut off what stands above them. */
  told?: 'above' | 'beside' | 'over';
}

/** The tags of a drawing or folder as dots; a press names them. */
export function TagCluster({ names, told = 'above' }: TagClusterProps) {
  // Both hooks run before the return for an empty list, because React needs the same hooks in the
  // same order at every render, also when the last tag goes or the first one comes.
  const styled = useStyled();
  // The key is made of the names in their order, so a cluster whose tags change moves to another
  // slot, and two clusters with equal lists use the same key.
  const [isOpen, setOpen] = useVynBoolState(`chrome:DrawingManager:tagNames:${names.join(',')}`, false);
  if (names.length === 0) return null;
  // For names that have no category colour.
  const unknown = styled.prop(({ colors }) => colors['muted-foreground']);
  // Zero or negative for up to four names, in which case no number is drawn.
  const more = names.length - MOST_DOTS;
  return (
    <View style={told === 'beside' && [styles.row, isOpen && styles.beside]}>
      <Pressable
        role="button"
        accessibilityLabel={`Tags: ${names.join(', ')}`}
        hitSlop={6}
        onPress={() => setOpen((shown) => !shown)}
        style={styles.row}
      >
        {names.slice(0, MOST_DOTS).map((name, index) => (
          <TagStackDot key={name} color={categoryColor(name) ?? unknown} index={index} />
        ))}
        {more > 0 && <Text style={styled(styles.more)}>{`+${more}`}</Text>}
      </Pressable>
      {isOpen && (
        <View pointerEvents="none" style={styles[told]}>
          <View style={styled(styles.bubble)}>
            <Text numberOfLines={2} style={styled(styles.name)}>
              {names.join(' · ')}
            </Text>
          </View>
        </View>
      )}
    </View>
  );
}

/**
 * Each dot after the first moves 6 to the left over the one before. At a width of 16, four dots
 * take 16 + 3 × 10 = 46.
 */
export function TagStackDot({ color, index }: { color: string; index: number }) {
  const styled = useStyled();
  return <View style={styled([styles.stackDot, { backgroundColor: color }, index > 0 && styles.overlapping])} />;
}

interface TagDotProps {
  name: string;
  color: string;
  selected: boolean;
  onPress(): void;
}

/** In a context menu. */
export function TagDot({ name, color, selected, onPress }: TagDotProps) {
  return (
    <Pressable
      role="checkbox"
      aria-checked={selected}
      accessibilityLabel={name}
      hitSlop={6}
      onPress={onPress}
      style={[styles.dot, { backgroundColor: color }]}
    >
      {selected && <Icon as={tickIcon} size={13} color="#ffffff" strokeWidth={3} />}
    </Pressable>
  );
}

/**
 * The row shows the tick in place of the colour dot while it is selected; both sit in a box of
 * fixed width, so the names stay aligned.
 */
interface CategoryRowProps {
  c: DrawingCategory;
  selected: boolean;
  onSelect(): void;
}

/** In a drop-down menu. */
export function CategoryRow({ c, selected, onSelect }: CategoryRowProps) {
  const styled = useStyled();
  return (
    <DropdownMenuItem onSelect={onSelect} aria-selected={selected}>
      <View style={styles.mark}>
        {selected ? (
          <Icon as={tickIcon} size={14} color={({ colors }) => colors.primary} />
        ) : (
          <View style={[styles.smallDot, { backgroundColor: c.color }]} />
        )}
      </View>
      <Text numberOfLines={1} style={styled(styles.category)}>
        {c.name}
      </Text>
    </DropdownMenuItem>
  );
}

/**
 * `above`, `beside` and `over` are picked by the value of `told`, so their names must match that
 * type. Entries written as functions need the theme or its colours and have to go through
 * `styled`; plain objects are used directly.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center' },
  // The border has the colour of the surface, which keeps overlapping dots apart to the eye.
  stackDot: ({ colors }) => ({
    width: 16,
    height: 16,
    borderRadius: 8,
    borderWidth: 1.5,
    borderColor: colors.surface,
  }),
  overlapping: { marginLeft: -6 },
  // On a ground of its own: a tile's is dark, a row's may be light.
  more: ({ theme, colors }) => ({
    marginLeft: 2,
    paddingHorizontal: 4,
    lineHeight: 16,
    borderRadius: 8,
    backgroundColor: colors.surface,
    fontSize: theme.fontSize.meta,
    fontWeight: theme.fontWeight.semibold,
    color: colors['muted-foreground'],
  }),
  // No wider than the narrowest tile, which cuts off what stands out.
  above: { position: 'absolute', right: 0, bottom: 22, width: 144, alignItems: 'flex-end' },
  beside: { flexShrink: 1, minWidth: 0, marginLeft: 4 },
  over: {
    position: 'absolute',
    right: 0,
    top: -12,
    bottom: -12,
    width: 168,
    alignItems: 'flex-end',
    justifyContent: 'center',
  },
  bubble: ({ theme, colors }) => ({
    paddingHorizontal: 8,
    paddingVertical: 5,
    borderRadius: theme.borderRadius.sm,
    backgroundColor: colors['inverse-surface'],
  }),
  name: ({ theme, colors }) => ({ fontSize: theme.fontSize.label, color: colors['inverse-foreground'] }),
  dot: { width: 18, height: 18, borderRadius: 9, alignItems: 'center', justifyContent: 'center' },
  mark: { width: 16, alignItems: 'center' },
  smallDot: { width: 8, height: 8, borderRadius: 4 },
  // Takes the width that the mark leaves, so that a long name is cut to one line.
  category: ({ theme, colors }) => ({ flex: 1, fontSize: theme.fontSize.body, color: colors['text-secondary'] }),
});
