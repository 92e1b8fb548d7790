/** Where the blocks of the top bar go. Lengths in dp. */
import { CHROME_GAP, CHROME_INSET } from '#/components/ui/chromeMetrics';
import { BP, puckZoneFor } from '#/lib/chromeGeometry';

/** Beside the title, first among the actions, or on its own at the bottom beside the tools. */
export type PeoplePlace = 'title' | 'actions' | 'bottom';

export function placePeople(windowWidth: number, isTitleAtBottom: boolean): PeoplePlace {
  if (windowWidth < BP.lg) return isTitleAtBottom ? 'title' : 'bottom';
  return windowWidth >= BP.xl && windowWidth < BP['2xl'] ? 'title' : 'actions';
}

/** How far the actions move to the left of a puck in their corner, as far as the title leaves room. */
export function besidePuck(window: { width: number; height: number }, titleWidth: number, actionsWidth: number) {
  const wish = puckZoneFor(window.width, window.height) + CHROME_GAP - CHROME_INSET;
  const room = window.width - 3 * CHROME_INSET - CHROME_GAP - titleWidth - actionsWidth;
  return Math.max(0, Math.min(wish, room));
}
