import { CHROME_GAP, CHROME_INSET, SEG_H } from '#/components/ui/chromeMetrics';
import { barWidth } from '#/components/views/SideBar/sideBarGeometry';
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
 * the panel's body, and how far down the middle of the free part lies; null where there is room beside the panel.
 */
export function phoneRoom({ width, height }: { width: number; height: number }) {
  if (barWidth(SIDEBAR_W, width) <= width / 2) return null;
  const body = Math.max(LEAST_BODY, SHARE * height - CHROME - HEAD);
  return { body, middle: (height - body - HEAD) / 2 };
}
