import { CHROME_GAP, CHROME_INSET, SEG_H } from '#/components/ui/chromeMetrics';
import { BP, LIVE_ROW_W, puckZoneFor } from '#/state/canvas/chromeGeometry';

export type PillName = 'text' | 'draw' | 'selAct' | 'selMode';

export interface PillSize {
  w: number;
  h: number;
}

interface BarSpace {
  window: { width: number; height: number };
  /** Undefined = no pill shows, or it is not measured yet. */
  pill?: PillSize;
  /** How far the on-screen keyboard lifts the bar. */
  lift: number;
  /** The room's row lies beside the bar, and the puck doesn't. */
  besideRoom?: boolean;
}

/** Whether the pill stands upright because it doesn't fit beside the puck, or the room's row beside it. */
export function isBarVertical({ window: { width, height }, pill, lift, besideRoom }: BarSpace): boolean {
  if (width >= BP.xl) return false;
  // The longer side is the same however the pill is laid out.
  const length = (pill ? Math.max(pill.w, pill.h) + CHROME_GAP : 0) + SEG_H;
  const zone = puckZoneFor(width, height);
  // Lifted above the puck, the bar has the whole width, and no height to waste.
  const beside = lift >= zone ? 0 : CHROME_GAP + (besideRoom ? LIVE_ROW_W : zone);
  return length > width - 2 * CHROME_INSET - beside;
}

/** A pill's size as it will lie: the last one measured may be from when the bar lay the other way. */
export const turnedSize = ({ w, h }: PillSize, vertical: boolean): PillSize =>
  h > w === vertical ? { w, h } : { w: h, h: w };

const EDITOR_MIN_H = 44;
const EDITOR_MAX_H = 134;

export const clampEditorHeight = (height: number) => Math.min(EDITOR_MAX_H, Math.max(EDITOR_MIN_H, Math.ceil(height)));
