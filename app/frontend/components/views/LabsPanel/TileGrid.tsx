/*
 * Draws a titled grid of catalogue tiles, each handing its item to onPick when pressed. The grid
 * derives one set of sizes from the sidebar's width and gives it to every tile, and a tile with a
 * thumbnail cuts it out of a single shared picture. Tiles are memoised, so when one turns busy the
 * others need not be drawn again.
 */
import { __iconData as arrowIcon } from 'lucide-react-native/icons/arrow-up-right';
import { memo } from 'react';
import { Image, type ImageSourcePropType, Pressable, View } from 'react-native';
import { Icon } from '#/components/ui/Icon';
import { Spinner } from '#/components/ui/Spinner';
import { settingsStyles } from '#/components/ui/settingsStyles';
import { Text } from '#/components/ui/Text';
import { LABS_PAD } from '#/components/views/SideBar/panelParts';
import { barWidth } from '#/components/views/SideBar/sideBarGeometry';
import { LABS_CATALOG, LABS_THUMB_ROWS, LABS_THUMBS, type LabCatalogItem } from '#/lib/labs/catalog';
import { SIDEBAR_W } from '#/state/sidebarDock';
import { StyleSheet, usePlivex, useStyled } from '#/styling';

const GAP = 6;
const IN_A_ROW = 4;
const LEAST_THUMB = 40;
const { cell, columns } = LABS_CATALOG.thumbs;

/** Four tiles a row, as wide as the panel lets them be. */
function tileDimsFor(panelWidth: number) {
  // Takes off the padding on both sides and the three gaps between four tiles. Rounding down keeps
  // the fourth tile from wrapping: were LABS_PAD 12, a panel of 320 would leave 278 / 4 = 69.5, so
  // 69.
  const width = Math.floor((panelWidth - 2 * LABS_PAD - (IN_A_ROW - 1) * GAP) / IN_A_ROW);
  // A tile of 69 gets a thumbnail of 45. Below a tile width of 64 the minimum takes over, so 58
  // gives 40 and not 34.
  const thumb = Math.max(LEAST_THUMB, width - 24);
  return { width, thumb, scale: thumb / cell };
}

type TileDims = ReturnType<typeof tileDimsFor>;

interface TileGridProps {
  title: string;
  items: readonly LabCatalogItem[];
  onPick(item: LabCatalogItem): void;
  /** Shows that something is under way. */
  busy: LabCatalogItem | null;
}

/**
 * The busy item is found by identity: it has to be the same object as in items, since an equal
 * copy would show no spinner.
 */
export function TileGrid({ title, items, onPick, busy }: TileGridProps) {
  const styled = useStyled();
  const dims = tileDimsFor(barWidth(SIDEBAR_W, usePlivex().settled.width));
  return (
    <View style={styled(styles.section)}>
      <Text style={styled(settingsStyles.sectionTitle)}>{title}</Text>
      <View style={styles.grid}>
        {items.map((item) => (
          <Tile key={item.slug} item={item} dims={dims} onPick={onPick} isBusy={item === busy} />
        ))}
      </View>
    </View>
  );
}

interface TileProps extends Pick<TileGridProps, 'onPick'> {
  item: LabCatalogItem;
  dims: TileDims;
  isBusy: boolean;
}

/**
 * The comparison at the end looks at the width alone because thumb and scale follow from it. It
 * leaves out onPick, so a tile that is not drawn again keeps calling the handler from its last
 * render; a new function alone does not reach it.
 */
const Tile = memo(
  ({ item, dims, onPick, isBusy }: TileProps) => {
    const styled = useStyled();
    // A negative column marks an item without a part in the picture; it gets the arrow icon and no
    // paper behind it.
    const [column, row] = item.sprite;
    return (
      <Pressable
        role="button"
        accessibilityLabel={`Add ${item.label}`}
        aria-busy={isBusy}
        testID={`lab-${item.slug}`}
        onPress={() => onPick(item)}
        style={({ pressed }) => styled([styles.tile, { width: dims.width }, pressed && styles.pressed])}
      >
        <View style={styled([styles.thumb, column >= 0 && styles.paper, { width: dims.thumb, height: dims.thumb }])}>
          {column < 0 ? (
            <Icon as={arrowIcon} size={28} color={({ colors }) => colors['muted-foreground']} />
          ) : (
            <Window column={column} row={row} scale={dims.scale} />
          )}
          {isBusy && (
            <View style={styled(styles.busy)}>
              <Spinner size={24} />
            </View>
          )}
        </View>
        <Text numberOfLines={2} style={styled(styles.label)}>
          {item.label}
        </Text>
      </Pressable>
    );
  },
  (before, after) =>
    before.item === after.item && before.dims.width === after.dims.width && before.isBusy === after.isBusy,
);

/** All thumbnails are one picture, of which each tile shows its part. */
function Window({ column, row, scale }: { column: number; row: number; scale: number }) {
  // One cell at the size of the thumbnail. The whole picture is stretched to match and shifted by
  // whole cells: with a side of 45, column 3 and row 2 give left -135 and top -90.
  const side = cell * scale;
  return (
    <Image
      source={LABS_THUMBS as unknown as ImageSourcePropType}
      fadeDuration={0}
      resizeMode="stretch"
      style={[
        styles.sheet,
        { width: columns * side, height: LABS_THUMB_ROWS * side, left: -column * side, top: -row * side },
      ]}
    />
  );
}

const styles = StyleSheet.create({
  section: ({ theme }) => ({ gap: theme.spacing.md }),
  grid: { flexDirection: 'row', flexWrap: 'wrap', gap: GAP },
  tile: ({ theme }) => ({
    alignItems: 'center',
    gap: theme.spacing.xs,
    paddingVertical: theme.spacing.sm,
    borderRadius: theme.borderRadius.sm,
  }),
  pressed: ({ colors }) => ({ backgroundColor: colors['active-bg'] }),
  // The hidden overflow does the cropping; without it the shared picture would spill out over the
  // neighbouring tiles.
  thumb: ({ theme, colors }) => ({
    alignItems: 'center',
    justifyContent: 'center',
    overflow: 'hidden',
    borderRadius: theme.borderRadius.sm,
    backgroundColor: colors.hover,
  }),
  /** The pieces are drawn for the canvas, which is light in the dark scheme too. */
  paper: ({ dark, colors }) => ({ backgroundColor: dark ? '#dfe3da' : colors.hover }),
  sheet: { position: 'absolute' },
  // Lies over the thumbnail while the item is busy. The opacity covers the spinner as well, and
  // lets the picture show through faintly.
  busy: ({ colors }) => ({
    ...StyleSheet.absoluteFill,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.card,
    opacity: 0.85,
  }),
  label: ({ theme, colors }) => ({
    fontSize: theme.fontSize.meta,
    lineHeight: 13,
    textAlign: 'center',
    color: colors.text,
  }),
});
