/** Geometry of the blocks of buttons over the canvas, in dp, snapped to whole device pixels. */
import { PixelRatio } from 'react-native';
import type { Insets } from '#/styling';
import { appStyleConfig } from '#/styling/theme';

const { sm, xs } = appStyleConfig.theme.borderRadius;

/** From the blocks to the edges of the screen. */
export const CHROME_INSET = 12;
/** Between neighbouring blocks. */
export const CHROME_GAP = 8;
export const BLOCK_RADIUS = sm;

/**
 * Height of a block, side and gap of the buttons in it, and their inset within its border of 1 dp. A button always has
 * the same whole number of pixels above and below it.
 */
export function segmentMetrics(ratio: number) {
  const height = Math.round(40 * ratio);
  const nominal = Math.round(34 * ratio);
  const uneven = (height - nominal) % 2 !== 0;
  const button = uneven ? nominal + (34 * ratio > nominal ? 1 : -1) : nominal;
  return {
    height: height / ratio,
    button: button / ratio,
    pad: (height - button) / 2 / ratio - 1,
    gap: Math.round(2 * ratio) / ratio,
  };
}

const segment = segmentMetrics(PixelRatio.get());
export const SEG_H = segment.height;
export const SEG_BTN = segment.button;
export const SEG_PAD = segment.pad;
export const SEG_GAP = segment.gap;
export const SEG_BTN_RADIUS = Math.min(Math.max(0, sm - 1), Math.max(xs, sm - 1 - SEG_PAD));

/** Chrome at the bottom keeps `CHROME_INSET` from the edge whatever the safe area says. */
export const chromeBottomInset = (_insets: Insets): number => 0;
