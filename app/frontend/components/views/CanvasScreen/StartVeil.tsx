import { Image, View } from 'react-native';
import { VynBlurView } from '#/native-package';
import { StyleSheet, useStyled } from '#/styling';
import { CanvasNote } from './CanvasNote';
import { useVeilPicture } from './veilPicture';

const BLUR = 6;

/** Covers the canvas while an engine starts: the last picture of the drawing, blurred. */
export function StartVeil() {
  const styled = useStyled();
  const picture = useVeilPicture();
  return (
    <View style={styled([styles.cover, styles.scrim])} pointerEvents="none">
      {picture && (
        <VynBlurView blurRadius={BLUR} style={styled([styles.cover, styles.beyond])}>
          <Image source={{ uri: picture }} resizeMode="cover" style={styled(styles.cover)} />
        </VynBlurView>
      )}
      <CanvasNote text="Recovering canvas…" />
    </View>
  );
}

/** The canvas failed for good; it takes the touches that would go to it. */
export function CanvasFailure() {
  const styled = useStyled();
  return (
    <View style={styled([styles.cover, styles.scrim])}>
      <CanvasNote text="Canvas couldn't recover. Restart the app to continue." />
    </View>
  );
}

const styles = StyleSheet.create({
  cover: { position: 'absolute', top: 0, right: 0, bottom: 0, left: 0 },
  // Towards its edges a blurred picture fades.
  beyond: { margin: -2 * BLUR },
  scrim: ({ colors }) => ({ alignItems: 'center', justifyContent: 'center', backgroundColor: colors.scrim }),
});
