/** Where the blocks of the top bar go. Lengths in dp. */
import { CHROME_GAP, CHROME_INSET, SEG_H } from '#/components/ui/chromeMetrics';
import { BP, type ChromeRect, puckZoneFor } from '#/state/canvas/chromeGeometry';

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

/** Three faces and their number. */
const PEOPLE_W = 180;

/**
 * Where the people at the bottom go when the tools and the puck have the corners: `inset` from the tools' side, `lift`
 * above the edge. Beside tools that stand upright, over tools that lie along the edge and leave no room.
 */
export function besideTools(window: { width: number; height: number }, tools: Pick<ChromeRect, 'w' | 'h'> | null) {
  const end = window.width - puckZoneFor(window.width, window.height);
  const beside = CHROME_INSET + (tools ? tools.w : 0) + CHROME_GAP;
  const isOver = tools !== null && tools.h <= Math.ceil(SEG_H) && beside + PEOPLE_W > end;
  const inset = isOver ? CHROME_INSET : beside;
  return { inset, lift: isOver ? SEG_H + CHROME_GAP : 0, maxWidth: end - inset };
}
