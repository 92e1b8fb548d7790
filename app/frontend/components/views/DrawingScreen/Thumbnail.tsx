import { Image, type ImageProps, type StyleProp, View, type ViewStyle } from 'react-native';
import { Icon } from '#/components/ui/Icon';
import { useVynBoolState } from '#/native-package';
import type { DrawingMeta } from '#/state/drawingStore';
import { StyleSheet } from '#/styling';
import { drawingIcon } from './glyphs';
import { thumbSrc } from './texts';

interface ThumbnailProps {
  drawing: DrawingMeta;
  /** Of the glyph that stands for a missing picture. */
  glyph: number;
  /** Base name of the slot that remembers a picture which did not load. */
  slot: string;
  resizeMode?: ImageProps['resizeMode'];
  style?: StyleProp<ViewStyle>;
}

/** A drawing's picture. Another drawing, or another picture of it, gets a new chance to load. */
export function Thumbnail({ drawing, ...props }: ThumbnailProps) {
  return <Picture key={`${drawing.id} ${drawing.thumbnailUri}`} drawing={drawing} {...props} />;
}

function Picture({ drawing, glyph, slot, resizeMode = 'cover', style }: ThumbnailProps) {
  const [hasFailed, setFailed] = useVynBoolState(`${slot}:${drawing.id}`, false);
  const uri = thumbSrc(drawing.thumbnailUri, drawing.updatedAt);
  return (
    <View pointerEvents="none" style={[styles.box, style]}>
      {uri && !hasFailed ? (
        <Image
          source={{ uri }}
          resizeMode={resizeMode}
          onError={() => setFailed(true)}
          accessibilityElementsHidden
          style={StyleSheet.absoluteFill}
        />
      ) : (
        <Icon as={drawingIcon} size={glyph} color={({ colors }) => colors['text-muted']} />
      )}
    </View>
  );
}

const styles = StyleSheet.create({ box: { alignItems: 'center', justifyContent: 'center', overflow: 'hidden' } });
