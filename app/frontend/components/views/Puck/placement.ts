/** Where the puck stands, and what stands around it. Lengths in dp. */
import {
  CHROME_GAP,
  CHROME_INSET,
  chromeBottomInset,
  SEG_BTN,
  SEG_GAP,
  SEG_H,
  SEG_PAD,
} from '#/components/ui/chromeMetrics';
import { BP, type Corner } from '#/state/canvas/chromeGeometry';
import { SIDEBAR_W } from '#/state/sidebarDock';
import type { Insets } from '#/styling';
import { CENTER_RADIUS, HANDLER } from './geometry';

export interface PuckRoom {
  width: number;
  height: number;
  insets: Insets;
}

/** From the window's edges to the puck's centre, in units: close to the corner, and out of it while something is open. */
const RESTING = 26;
const OPENED = 71;

export const isPhone = ({ width, height }: Pick<PuckRoom, 'width' | 'height'>) => Math.min(width, height) < 600;
/** A phone's top right corner belongs to other controls. */
export const allowedCorners = (room: PuckRoom): readonly Corner[] =>
  isPhone(room) ? ['tl', 'bl', 'br'] : ['tl', 'tr', 'bl', 'br'];

/** Turn of what opens around the puck. */
export const ORIENTATION: Readonly<Record<Corner, number>> = { tr: 0, tl: -90, br: 90, bl: 180 };
/** Turn at which the border between the two modes faces the canvas. */
export const VALUE_REST: Readonly<Record<Corner, number>> = { br: -45, bl: 45, tl: 135, tr: -135 };

export function puckCenter(corner: Corner, { width, height, insets }: PuckRoom, scale: number, open: boolean) {
  const distance = (open ? OPENED : RESTING) * scale;
  const isLeft = corner === 'tl' || corner === 'bl';
  const isTop = corner === 'tl' || corner === 'tr';
  return {
    x: isLeft ? insets.left + distance : width - insets.right - distance,
    y: isTop ? insets.top + distance : height - chromeBottomInset(insets) - distance,
  };
}

/** Top left corner of the handler about a centre, and back. */
export const handlerPlace = ({ x, y }: { x: number; y: number }, scale: number) => ({
  x: x - (HANDLER / 2) * scale,
  y: y - (HANDLER / 2) * scale,
});

export const dragRadius = (scale: number) => CENTER_RADIUS * scale;

/** The corner whose resting place is nearest to where the handler was dropped. */
export function nearestCorner(dropped: { x: number; y: number }, room: PuckRoom, scale: number): Corner {
  const way = (corner: Corner) => {
    const { x, y } = handlerPlace(puckCenter(corner, room, scale, false), scale);
    return (x - dropped.x) ** 2 + (y - dropped.y) ** 2;
  };
  return allowedCorners(room).reduce((best, corner) => (way(corner) < way(best) ? corner : best));
}

/** How far the brush dock keeps from the bottom to clear the puck; without a value it stands where it likes. */
export function dockBottom(corner: Corner, { width, insets }: PuckRoom, scale: number): number | undefined {
  const bottom = chromeBottomInset(insets);
  if (corner === 'tl' || corner === 'tr') {
    if (width >= BP.xl) return undefined;
    return bottom + CHROME_INSET + SEG_H + CHROME_GAP + 3 * SEG_BTN + 2 * SEG_GAP + 2 * SEG_PAD + CHROME_GAP;
  }
  const dock = Math.min(SIDEBAR_W, Math.max(240, width - 2 * CHROME_INSET));
  const reaches = width - CHROME_INSET - dock < 16 + insets.left + HANDLER * scale + CHROME_GAP;
  return corner === 'br' || reaches ? bottom + 16 + (HANDLER + 19) * scale + CHROME_GAP : undefined;
}
