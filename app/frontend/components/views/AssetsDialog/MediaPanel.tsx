/*
 * Shows the imported pictures as a grid, the last one added first, and hands the pressed one to
 * the caller; with none there, it offers the import instead. The list comes from the media store,
 * so when a picture's own copy replaces the picked file, the tile changes to the new uri without
 * the parent's help.
 */
import { __iconData as imageIcon } from 'lucide-react-native/icons/image';
import { useMemo } from 'react';
import { FlatList, Image, Pressable, View } from 'react-native';
import { useMediaStore } from '#/state/MediaContext';
import { StyleSheet, useStyled } from '#/styling';
import { NothingYet } from './NothingYet';

const COLUMNS = 5;

interface PanelProps {
  onImport(): void;
  onPick(item: { uri: string }): void;
}

export function MediaPanel({ onImport, onPick }: PanelProps) {
  const styled = useStyled();
  const { media } = useMediaStore();
  // A reversed copy; the store's own order stays as it is.
  const newestFirst = useMemo(() => media.toReversed(), [media]);
  if (newestFirst.length === 0) {
    return (
      <NothingYet
        icon={imageIcon}
        title="No images yet"
        description="Import images from your library to drop them onto the canvas."
        action="Import image"
        onAction={onImport}
      />
    );
  }
  return (
    <FlatList
      data={newestFirst}
      keyExtractor={({ id }) => id}
      numColumns={COLUMNS}
      keyboardShouldPersistTaps="handled"
      style={styled(styles.grid)}
      renderItem={({ item }) => (
        <Pressable
          role="button"
          accessibilityLabel={item.name ?? 'Image'}
          onPress={() => onPick(item)}
          style={styled(styles.cell)}
        >
          <View style={styled(styles.tile)}>
            {item.uri ? <Image source={{ uri: item.uri }} resizeMode="cover" style={styled(styles.image)} /> : null}
          </View>
        </Pressable>
      )}
    />
  );
}

const styles = StyleSheet.create({
  grid: ({ theme }) => ({ flex: 1, padding: theme.spacing.md }),
  // 100 / 5 gives 20%. Being fixed, the width keeps the cells of a last row with fewer pictures
  // from growing; the padding makes the gaps.
  cell: ({ theme }) => ({ width: `${100 / COLUMNS}%`, aspectRatio: 1, padding: theme.spacing.xs }),
  tile: ({ theme, colors }) => ({
    flex: 1,
    overflow: 'hidden',
    borderRadius: theme.borderRadius.sm,
    backgroundColor: colors.muted,
  }),
  image: { width: '100%', height: '100%' },
});
