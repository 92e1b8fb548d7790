/*
 * Shows textures as captioned thumbnails that wrap onto further lines, with a tile at the end for
 * adding one if the caller gives onAdd. Each path goes through resolveTexUri to become the address
 * of its picture. Adding runs the other way: the address from the picker is handed to onAdd, and
 * the gallery shows it once the caller passes it back in paths.
 */
import { __iconData as plusIcon } from 'lucide-react-native/icons/plus';
import { Image, Pressable, View } from 'react-native';
import { Icon } from '#/components/ui/Icon';
import { Text } from '#/components/ui/Text';
import { pickImages } from '#/lib/systemActions';
import { StyleSheet, useStyled } from '#/styling';
import { resolveTexUri } from './brushConfig';

/**
 * Thumbnails, their backing and the add tile share this side, so that they line up in the grid.
 */
const TILE = 64;

interface TextureGalleryProps {
  label: string;
  paths: readonly string[];
  /** Where relative paths start. */
  basePath: string;
  /** Without it nothing can be added. */
  onAdd?(path: string): void;
}

/**
 * The path is the key of its thumbnail, so a path should stand in the list only once. With no
 * paths the caption still shows, followed by the add tile if there is one.
 */
export function TextureGallery({ label, paths, basePath, onAdd }: TextureGalleryProps) {
  const styled = useStyled();
  return (
    <View style={styled(styles.gallery)}>
      <Text style={styled(styles.caption)}>{label}</Text>
      <View style={styled(styles.tiles)}>
        {paths.map((path) => (
          <TextureThumb key={path} path={path} basePath={basePath} />
        ))}
        {onAdd && <AddTile label={label} onAdd={onAdd} />}
      </View>
    </View>
  );
}

/**
 * The name is what follows the last slash: 'pack/grain.png' gives "grain.png". Without a slash
 * lastIndexOf gives -1, the cut starts at 0 and the whole path is shown.
 */
function TextureThumb({ path, basePath }: { path: string; basePath: string }) {
  const styled = useStyled();
  return (
    <View style={styles.thumb}>
      <View style={styled(styles.backing)}>
        <Image source={{ uri: resolveTexUri(path, basePath) }} resizeMode="contain" style={styles.picture} />
      </View>
      <Text numberOfLines={1} ellipsizeMode="middle" style={styled(styles.name)}>
        {path.slice(path.lastIndexOf('/') + 1)}
      </Text>
    </View>
  );
}

/**
 * The tile holds only an icon, so its spoken name is built from the gallery's label: "Grain"
 * becomes "Add to grain".
 */
function AddTile({ label, onAdd }: { label: string; onAdd(path: string): void }) {
  const styled = useStyled();
  const add = async () => {
    const { assets } = await pickImages();
    // Nothing picked means nothing added, and of several pictures only the first is passed on.
    if (assets.length > 0) onAdd(assets[0].uri);
  };
  return (
    <Pressable
      role="button"
      accessibilityLabel={`Add to ${label.toLowerCase()}`}
      hitSlop={4}
      onPress={add}
      style={styled(styles.add)}
    >
      <Icon as={plusIcon} size={16} color={({ colors }) => colors['muted-foreground']} />
    </Pressable>
  );
}

const styles = StyleSheet.create({
  gallery: ({ theme }) => ({ gap: theme.spacing.sm }),
  caption: ({ theme, colors }) => ({ fontSize: theme.fontSize.sm, color: colors.text }),
  tiles: ({ theme }) => ({ flexDirection: 'row', flexWrap: 'wrap', gap: theme.spacing.md }),
  thumb: { width: TILE, gap: 2 },
  // The colour is fixed and does not follow the theme. It shows where 'contain' leaves part of the
  // tile free and through transparent parts of a texture.
  backing: ({ theme }) => ({
    width: TILE,
    height: TILE,
    overflow: 'hidden',
    borderRadius: theme.borderRadius.sm,
    backgroundColor: '#11111a',
  }),
  picture: { width: TILE, height: TILE },
  name: ({ colors }) => ({ fontSize: 9, textAlign: 'center', color: colors['text-muted'] }),
  add: ({ theme, colors }) => ({
    width: TILE,
    height: TILE,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: theme.borderRadius.sm,
    borderWidth: theme.borderWidth.thin,
    borderStyle: 'dashed',
    borderColor: colors.border,
  }),
});
