/*
 * Draws the cards that stand above the drawing grid: one for an existing folder, one that starts
 * something new. Both share one inner layout, Content, and one card style, but take presses
 * differently. The folder card lays a press area under its content, inside the trigger of a
 * context menu, while the new card is itself the press area. Neither keeps state: names, counts
 * and handlers come in as props.
 */
import type { ReactNode } from 'react';
import { Pressable, View } from 'react-native';
import { ContextMenu, ContextMenuTrigger } from '#/components/ui/ContextMenu';
import { Icon, type IconData } from '#/components/ui/Icon';
import { Text } from '#/components/ui/Text';
import { tagsOf } from '#/state/drawingStore';
import { StyleSheet, useStyled } from '#/styling';
import { folderIcon } from './glyphs';
import { FolderContextItems, ItemMenu } from './itemMenus';
import type { FolderItemProps } from './itemProps';
import { HOLD_MS, tap } from './press';
import { TagCluster } from './tags';

/** A folder above the grid. */
export function FolderTile(props: FolderItemProps) {
  // The props stay whole instead of being taken apart in the parameter list, because the context
  // menu items below need all of them.
  const { folder, itemCount, isCut, onOpen } = props;
  const styled = useStyled();
  // The Pressable fills the card and comes before Content, so Content is painted over it. A press
  // on the name still reaches it, since Content lets touches through, and the tags can take
  // presses of their own. A count of 1 reads "1 drawing", while 0 and 2 read "0 drawings" and "2
  // drawings".
  return (
    <ContextMenu>
      <ContextMenuTrigger holdMs={HOLD_MS} style={styled([styles.card, isCut && styles.cut])}>
        <Pressable role="button" accessibilityLabel={folder.name} {...tap(onOpen)} style={StyleSheet.absoluteFill} />
        <Content
          icon={folderIcon}
          title={folder.name}
          subtitle={`${itemCount} ${itemCount === 1 ? 'drawing' : 'drawings'}`}
        >
          <TagCluster names={tagsOf(folder)} told="over" />
        </Content>
      </ContextMenuTrigger>
      <ItemMenu>
        <FolderContextItems {...props} />
      </ItemMenu>
    </ContextMenu>
  );
}

interface NewTileProps {
  icon: IconData;
  title: string;
  subtitle: string;
  onPress(): void;
}

/** Makes something new. */
export function NewTile({ onPress, ...content }: NewTileProps) {
  const styled = useStyled();
  return (
    <Pressable
      role="button"
      accessibilityLabel={content.title}
      onPress={onPress}
      style={styled([styles.card, styles.dashed])}
    >
      <Content {...content} />
    </Pressable>
  );
}

/**
 * Children stand to the right of the title, on the same row. The pointerEvents values matter:
 * "box-none" makes a container ignore touches but leaves its children reachable, and "none" takes
 * glyph and texts out altogether. Without them this layer would swallow presses meant for the
 * Pressable beneath it in FolderTile.
 */
function Content({ icon, title, subtitle, children }: Omit<NewTileProps, 'onPress'> & { children?: ReactNode }) {
  const styled = useStyled();
  return (
    <View pointerEvents="box-none" style={styles.content}>
      <View pointerEvents="none" style={styled(styles.glyph)}>
        <Icon as={icon} size={20} color={({ colors }) => colors.primary} />
      </View>
      <View pointerEvents="box-none" style={styles.texts}>
        <View pointerEvents="box-none" style={styles.title}>
          <View pointerEvents="none" style={styles.nameBox}>
            <Text numberOfLines={1} style={styled(styles.name)}>
              {title}
            </Text>
          </View>
          {children}
        </View>
        <View pointerEvents="none">
          <Text numberOfLines={1} style={styled(styles.subtitle)}>
            {subtitle}
          </Text>
        </View>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  // The fixed width keeps cards equal in a row that scrolls sideways. Longer names are cut to one
  // line.
  card: ({ theme, colors }) => ({
    width: 190,
    borderRadius: theme.borderRadius.md,
    borderWidth: theme.borderWidth.thin,
    borderColor: colors.border,
    backgroundColor: colors.card,
  }),
  dashed: { borderWidth: 1.5, borderStyle: 'dashed' },
  cut: { opacity: 0.5 },
  content: { flexDirection: 'row', alignItems: 'center', gap: 10, padding: 10 },
  glyph: ({ theme, colors }) => ({
    width: 40,
    height: 40,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: theme.borderRadius.md,
    backgroundColor: colors['active-bg'],
  }),
  texts: { flex: 1, gap: 2 },
  title: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  nameBox: { flex: 1 },
  name: ({ theme }) => ({ fontSize: 14, fontWeight: theme.fontWeight.semibold }),
  subtitle: ({ theme, colors }) => ({ fontSize: theme.fontSize.sm, color: colors['text-muted'] }),
});
