import { CHROME_GAP, CHROME_INSET, SEG_H } from '#/components/ui/chromeMetrics';
import { commitPosition, readView } from '#/components/views/MeasurePanel/viewCommits';
import { barWidth } from '#/components/views/SideBar/sideBarGeometry';
import { makeWorldToScreen } from '#/lib/labs/geometry';
import { readLabInfo, unitScale } from '#/lib/labs/itemInfo';
import type { VynEngine } from '#/native-package';
import { SIDEBAR_W } from '#/state/sidebarDock';

/** The bars above and below the canvas, dp. */
const CHROME = CHROME_INSET + SEG_H + CHROME_GAP;
/** The panel's header and tabs. */
const HEAD = 100;
const LEAST_BODY = 160;
/** Of the window's height, with the bar below it. */
const SHARE = 0.45;

/**
 * On a phone the panel is as wide as the window, and what it edits has to stay in sight above it. The greatest height of
 * the panel's body, and how far down the middle and the end of the free part lie; null where there is room beside the
 * panel.
 */
export function phoneRoom({ width, height }: { width: number; height: number }) {
  if (barWidth(SIDEBAR_W, width) <= width / 2) return null;
  const body = Math.max(LEAST_BODY, SHARE * height - CHROME - HEAD);
  const middle = (height - body - HEAD) / 2;
  return { body, middle, end: 2 * middle - CHROME };
}

/** Moves the view so that the panel doesn't lie on this piece. */
export function bringInSight(engine: VynEngine, id: number, { middle, end }: { middle: number; end: number }) {
  const info = readLabInfo(engine, id);
  if (!info) return;
  const pixels = unitScale(engine);
  const { x, y, zoom } = readView(engine);
  const at = makeWorldToScreen(engine)(info).y / pixels;
  const half = (info.h * zoom) / pixels / 2;
  if (at + half > end) commitPosition(engine, x, y + (middle - at) * pixels);
}
