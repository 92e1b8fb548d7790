/**
 * How large the canvas is rendered. The user chooses a quality; a surface that reports no pixel scale is capped, and the
 * engine renders at quality × cap.
 */
import type { VynEngine } from '#/native-package';

const MAX_RASTER_PIXELS = 4_000_000;
const SURFACE_RES_DIVISOR = 1.2;

/** What the script keeps on the engine's handle itself. */
export interface EngineNotes {
  __rasterCap?: unknown;
  /** The pixel ratio the engine was given. */
  __appliedDpr?: number;
}
type Engine = Pick<VynEngine, 'getRenderScale' | 'setRenderScale'>;

export function computeRasterCap(width: number, height: number, hasScale: boolean): number {
  if (hasScale) return 1;
  return Math.min(1, Math.sqrt(MAX_RASTER_PIXELS / Math.max(1, width * height)), 1 / SURFACE_RES_DIVISOR);
}

export function getRasterCap(engine: object | null | undefined): number {
  const cap = (engine as EngineNotes | null | undefined)?.__rasterCap;
  return typeof cap === 'number' && cap > 0 && cap <= 1 ? cap : 1;
}

export function setRasterCap(engine: object, cap: number) {
  (engine as EngineNotes).__rasterCap = cap;
}

export const readRenderQuality = (engine: Engine): number => (engine.getRenderScale?.() || 1) / getRasterCap(engine);

export function applyRenderQuality(engine: Engine, quality: number) {
  engine.setRenderScale?.(quality * getRasterCap(engine));
}
