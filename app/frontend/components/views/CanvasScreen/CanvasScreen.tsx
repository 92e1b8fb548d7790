import { useEffect } from 'react';
import { View } from 'react-native';
import { VynSurface } from '#/native-package';
import { releaseSplash } from '#/lib/bootGates';
import { StyleSheet, useStyled } from '#/styling';

/** The drawing canvas. */
export function CanvasScreen() {
  const styled = useStyled();
  useEffect(() => void releaseSplash(), []);
  return (
    <View style={styled(styles.screen)}>
      <VynSurface style={StyleSheet.absoluteFill} />
    </View>
  );
}

const styles = StyleSheet.create({
  screen: ({ colors }) => ({ flex: 1, backgroundColor: colors.background }),
});
