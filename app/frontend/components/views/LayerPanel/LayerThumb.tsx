/*
 * Shows one layer's picture through the native thumbnail view, which gets the layer's id as a
 * string. Its size comes from `thumbSize`, and its ground turns black when the canvas background's
 * luminance is below 0.5.
 */
import type { LayerRecord } from '#/lib/layers/layerModel';
import { VynLayerThumb } from '#/native-package';
import { useCanvasBgLuminance } from '#/state/canvas/canvasBackground';
import { StyleSheet, usePlivex, useStyled } from '#/styling';
import { THUMB_MAX } from './constants';
import { thumbSize } from './useNativeLayerThumbnails';

/** The layer alone, on ground as light or dark as the canvas. */
export function LayerThumb({ layer }: { layer: Pick<LayerRecord, 'id'> }) {
  const styled = useStyled();
  const { settled } = usePlivex();
  const isDark = useCanvasBgLuminance() < 0.5;
  return (
    <VynLayerThumb
      layerId={String(layer.id)}
      style={styled([styles.thumb, isDark && styles.dark, thumbSize(settled, THUMB_MAX)])}
    />
  );
}

const styles = StyleSheet.create({
  thumb: ({ theme, colors }) => ({
    flexShrink: 0,
    overflow: 'hidden',
    backgroundColor: colors.paper,
    borderWidth: theme.borderWidth.thin,
    borderColor: colors.border,
    borderRadius: theme.borderRadius.sm,
  }),
  // Listed after `thumb`, so this ground replaces the paper one while border and radius stay.
  dark: ({ colors }) => ({ backgroundColor: colors['vyn-black'] }),
});
