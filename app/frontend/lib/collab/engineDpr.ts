/*
 * Asks the engine for its ratio first, then takes the one noted on it, and 1 when neither is
 * finite and above zero.
 */
import type { VynEngine } from '#/native-package';
import type { EngineNotes } from '../rasterCap';

const isRatio = (value: unknown): value is number => Number.isFinite(value) && (value as number) > 0;

/** Physical pixels per dp, as the engine knows it. */
export function engineDpr(engine: (Partial<VynEngine> & EngineNotes) | null | undefined): number {
  const ratio = engine?.getDevicePixelRatio?.();
  if (isRatio(ratio)) return ratio;
  return isRatio(engine?.__appliedDpr) ? engine.__appliedDpr : 1;
}
