import type { VynEngine } from '#/native-package';
import { adoptFromEngine } from '../enginePush';
import { readArtboard } from '../readEngine';
import { settingsStore } from '../settingsStore';

/** Of an engine that does not know its screen. */
const CSS_PER_CM = 96 / 2.54;

/** The artboard's size, if the engine can tell; 0 = it has none. */
export function readSizeCm(engine: VynEngine | null): { width: number; height: number } | null {
  try {
    if (!engine?.getArtboardWidthCm) return null;
    return { width: engine.getArtboardWidthCm(), height: engine.getArtboardHeightCm?.() ?? 0 };
  } catch {
    // The fields stay as they are.
    return null;
  }
}

/** Does nothing with what is no size. */
export function saveSizeCm(engine: VynEngine | null, width: number, height: number) {
  if (![width, height].every((side) => Number.isFinite(side) && side > 0)) return;
  try {
    if (engine?.setArtboardCustomSizeCm) {
      engine.setArtboardCustomSizeCm(width, height);
      // The settings count in the engine's own units.
      adoptFromEngine(readArtboard(engine));
      return;
    }
  } catch {
    // Then the way of an engine that lacks this call.
  }
  const cssPerCm = engine?.getCmCalibration?.() || CSS_PER_CM;
  settingsStore.setArtboardCustomSize(width * cssPerCm, height * cssPerCm);
}
