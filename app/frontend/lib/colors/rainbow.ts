/** The full colours from red to red, spread so that equal ways look like equal changes. */
import { hslToHex } from './colorModels';
import { oklabHueOf } from './oklch';

const pure = (hue: number) => hslToHex(hue, 100, 50);
const HUE_STEP = 2;
const STEPS = 360 / HUE_STEP;

/** How far from red the eye places each hue, in degrees. Around blue it would run backwards a little. */
const offsets: number[] = [];
const red = oklabHueOf(pure(0));
for (let i = 0; i <= STEPS; i++) {
  const offset = i === STEPS ? 360 : (oklabHueOf(pure(i * HUE_STEP)) - red + 360) % 360;
  offsets.push(Math.max(offset, offsets[i - 1] ?? 0));
}

export function rainbowHex(t: number): string {
  const wanted = Math.min(1, Math.max(0, t)) * 360;
  let i = 0;
  while (i < STEPS - 1 && offsets[i + 1] < wanted) i += 1;
  const way = offsets[i + 1] - offsets[i];
  return pure(HUE_STEP * (i + (way > 0 ? (wanted - offsets[i]) / way : 0)));
}
