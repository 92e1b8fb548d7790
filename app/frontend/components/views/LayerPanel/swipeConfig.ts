/*
 * Puts together the settings by which the native side slides a row and changes its icons. The
 * caller gives the widths and thresholds, and the constants give the rest. The bindings address
 * the icon views in swipeActions.tsx by their test ids.
 */
import type { VynSwipeBinding, VynSwipeConfig } from '#/native-package';
import { ARM_OVERSHOOT, DELETE_ARMED_BG, DELETE_SWEEP_MS, HIDE_ARMED_BG, PANEL_REST_BG } from './constants';

/** How a row slides: open widths, and the ways beyond which a release opens a side. */
export function buildSwipeConfig(
  leftNatural: number,
  rightNatural: number,
  leftThreshold: number,
  rightThreshold: number,
): VynSwipeConfig {
  /** While the side's first action arms. */
  const arming = (
    id: string,
    prop: VynSwipeBinding['prop'],
    side: 0 | 1,
    outLo: number,
    outHi: number,
  ): VynSwipeBinding => {
    // Arming starts where the side is fully open: with a width of 120 the range runs from 120 to
    // 120 + ARM_OVERSHOOT. The clamp holds the end values outside it, so a row that is merely open
    // shows its rest icon.
    const inLo = side === 0 ? leftNatural : rightNatural;
    return { id, prop, side, inLo, inHi: inLo + ARM_OVERSHOOT, outLo, outHi, clamp: true };
  };
  return {
    leftNatural,
    rightNatural,
    leftThreshold,
    rightThreshold,
    armOvershoot: ARM_OVERSHOOT,
    overshootFriction: 4,
    sweepMs: DELETE_SWEEP_MS,
    restColor: PANEL_REST_BG,
    leftArmedColor: HIDE_ARMED_BG,
    rightArmedColor: DELETE_ARMED_BG,
    bindings: [
      arming('swipeLeftRestIcon', 'opacity', 0, 1, 0),
      arming('swipeLeftRestIcon', 'scale', 0, 1, 1.35),
      arming('swipeLeftArmedIcon', 'opacity', 0, 0, 1),
      arming('swipeLeftArmedIcon', 'scale', 0, 1, 1.35),
      arming('swipeRightRestIcon', 'opacity', 1, 1, 0),
      arming('swipeRightArmedIcon', 'opacity', 1, 0, 1),
    ],
  };
}
