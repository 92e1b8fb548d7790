/*
 * Draws one drawing as a square tile: the thumbnail fills it, a dark gradient carries the caption,
 * and the check box and star lie on top. What a tap does depends on the trash and on whether
 * anything in the library is selected. The callbacks come in through the props, which also go
 * whole to the context menu, so tile and menu act through the same functions. Opening that menu
 * calls onPrewarm.
 */
import { __iconData as starIcon } from 'lucide-react-native/icons/star';
import { Pressable, View } from 'react-native';
import { Checkbox } from '#/components/ui/Checkbox';
import { ContextMenu, ContextMenuTrigger } from '#/components/ui/ContextMenu';
import { GradientBox } from '#/components/ui/GradientBox';
import { Icon } from '#/components/ui/Icon';
import { Text } from '#/components/ui/Text';
import { type DrawingMeta, tagsOf } from '#/state/drawingStore';
import { StyleSheet, useStyled } from '#/styling';
import { ItemMenu, TileContextItems } from './itemMenus';
import type { DrawingItemProps } from './itemProps';
import { useSelectedIds } from './libraryStores';
import { HOLD_MS, tap } from './press';
import { Thumbnail } from './Thumbnail';
import { TagCluster } from './tags';
import { formatBytes, relTime } from './texts';

/**
 * Clear at the start and 72% black at the end, so the white caption stays readable over a pale
 * drawing.
 */
const SHADE = [
  { offset: 0, color: '#000000', opacity: 0 },
  { offset: 1, color: '#000000', opacity: 0.72 },
];

/** "12 strokes · 3 days ago" */
export const strokesLine = ({ itemCount = 0, updatedAt }: DrawingMeta) =>
  `${itemCount} strokes · ${relTime(updatedAt)}`;

/** A drawing in the grid. */
export function DrawingTile(props: DrawingItemProps) {
  const { drawing, trashMode, selected, isCut, onSelectToggle, onStar } = props;
  const styled = useStyled();
  // Looks at the whole selection, not at this tile, so one chosen drawing changes what a tap does
  // on the others too.
  const isSelecting = useSelectedIds().length > 0;
  // In the trash a tap only peeks, whatever is selected. Elsewhere it toggles the tile once a
  // selection has begun, and opens the drawing if there is none.
  const press = trashMode ? props.onPeek : isSelecting ? onSelectToggle : props.onOpen;
  // A missing or zero vynSize leaves the size out of the caption, separator included.
  const { name, starred, vynSize } = drawing;
  // Later children lie above earlier ones. The caption covers part of the Pressable, so its texts
  // take no touches and its boxes are 'box-none': a tap on the name reaches the drawing below,
  // while the tags can still be pressed. The check box and star are siblings of that Pressable,
  // not children, so pressing them does not also open the drawing.
  return (
    <ContextMenu onOpenChange={(open) => open && props.onPrewarm()}>
      <ContextMenuTrigger holdMs={HOLD_MS} style={styled([styles.tile, isCut && styles.cut])}>
        <Pressable role="button" accessibilityLabel={name} {...tap(press)} style={StyleSheet.absoluteFill}>
          <Thumbnail drawing={drawing} glyph={28} slot="chrome:DrawingManager:tile" style={StyleSheet.absoluteFill} />
          <View pointerEvents="none" style={styles.shade}>
            <GradientBox stops={SHADE} />
          </View>
        </Pressable>
        <View pointerEvents="box-none" style={styles.caption}>
          <View pointerEvents="box-none" style={styles.title}>
            <View pointerEvents="none" style={styles.nameBox}>
              <Text numberOfLines={1} style={styled(styles.name)}>
                {name}
              </Text>
            </View>
            <TagCluster key={drawing.id} names={tagsOf(drawing)} />
          </View>
          <View pointerEvents="none">
            <Text numberOfLines={1} style={styled(styles.meta)}>
              {strokesLine(drawing) + (vynSize ? ` · ${formatBytes(vynSize)}` : '')}
            </Text>
          </View>
        </View>
        {!trashMode && (
          <>
            <View style={styles.check}>
              <Checkbox
                checked={selected}
                onCheckedChange={onSelectToggle}
                accessibilityLabel={`Select ${name}`}
                style={styled(styles.box)}
              />
            </View>
            <Pressable
              role="button"
              accessibilityLabel={starred ? `Unfavorite ${name}` : `Favorite ${name}`}
              hitSlop={6}
              onPress={onStar}
              style={styles.star}
            >
              <Icon
                as={starIcon}
                size={15}
                fill={starred ? true : undefined}
                color={({ colors }) => (starred ? colors.warning : 'rgba(255, 255, 255, 0.9)')}
              />
            </Pressable>
          </>
        )}
        {selected && <View pointerEvents="none" style={styled(styles.selected)} />}
      </ContextMenuTrigger>
      <ItemMenu>
        <TileContextItems {...props} />
      </ItemMenu>
    </ContextMenu>
  );
}

const styles = StyleSheet.create({
  // A fixed aspect ratio lets the grid's width set the height. Hidden overflow clips the thumbnail
  // and the gradient to the rounded corners.
  tile: ({ theme, colors }) => ({
    aspectRatio: 1,
    overflow: 'hidden',
    borderRadius: theme.borderRadius.md,
    backgroundColor: colors.muted,
    borderWidth: StyleSheet.hairlineWidth,
    borderColor: colors.border,
  }),
  cut: { opacity: 0.5 },
  shade: { position: 'absolute', left: 0, right: 0, bottom: 0, height: '55%' },
  caption: { position: 'absolute', left: 10, right: 10, bottom: 8, gap: 1 },
  title: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  nameBox: { flex: 1 },
  // White in each theme, since the text lies on the dark gradient and not on a themed surface.
  name: ({ theme }) => ({ fontSize: 14, fontWeight: theme.fontWeight.bold, color: '#ffffff' }),
  meta: ({ theme }) => ({ fontSize: theme.fontSize.label, color: 'rgba(255, 255, 255, 0.85)' }),
  check: { position: 'absolute', left: 8, top: 8 },
  // Gives the box a solid ground, as it would otherwise sit directly on the thumbnail.
  box: ({ colors }) => ({ backgroundColor: colors.surface }),
  star: {
    position: 'absolute',
    right: 6,
    top: 6,
    width: 28,
    height: 28,
    borderRadius: 14,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: 'rgba(0, 0, 0, 0.35)',
  },
  // An overlay and not a border on the tile itself, so selecting does not shift or shrink the
  // content. It repeats the tile's radius to follow its corners.
  selected: ({ theme, colors }) => ({
    ...StyleSheet.absoluteFill,
    borderWidth: 2,
    borderColor: colors.primary,
    borderRadius: theme.borderRadius.md,
  }),
});
