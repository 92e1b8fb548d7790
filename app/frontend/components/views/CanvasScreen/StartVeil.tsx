import { Image, View } from 'react-native';
import { Text } from '#/components/ui/Text';
import { VynBlurView } from '#/native-package';
import { StyleSheet, useStyled } from '#/styling';
import { useVeilPicture } from './veilPicture';

/** Covers the canvas while an engine starts: the last picture of the drawing, blurred. */
export function StartVeil() {
  const styled = useStyled();
  const picture = useVeilPicture();
  return (
    <View style={styled([styles.cover, styles.scrim])} pointerEvents="none">
      {picture && (
        <VynBlurView blurRadius={6} style={styled(styles.cover)}>
          <Image source={{ uri: picture }} resizeMode="cover" style={styled(styles.cover)} />
        </VynBlurView>
      )}
      <Pill text="Recovering canvas…" />
    </View>
  );
}

/** The canvas failed for good; it takes the touches that would go to it. */
export function CanvasFailure() {
  const styled = useStyled();
  return (
    <View style={styled([styles.cover, styles.scrim])}>
      <Pill text="Canvas couldn't recover. Restart the app to continue." />
    </View>
  );
}

function Pill({ text }: { text: string }) {
  const styled = useStyled();
  return (
    <View style={styled(styles.pill)} role="status">
      <Text style={styled(styles.text)}>{text}</Text>
    </View>
  );
}

const styles = StyleSheet.create({
  cover: { position: 'absolute', top: 0, right: 0, bottom: 0, left: 0 },
  scrim: ({ colors }) => ({ alignItems: 'center', justifyContent: 'center', backgroundColor: colors.scrim }),
  pill: ({ theme, colors }) => ({
    maxWidth: '90%',
    paddingHorizontal: theme.spacing['4'],
    paddingVertical: theme.spacing.md,
    borderRadius: theme.borderRadius.full,
    backgroundColor: colors.surface,
    boxShadow: theme.shadows['floating-edge'],
  }),
  text: ({ colors }) => ({ color: colors.text, textAlign: 'center' }),
});
