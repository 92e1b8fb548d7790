import type { ToastData } from './registry';
import type { ToasterState } from './toasterStore';

/** How far a toast travels in and out, in dp. */
export const TRAVEL = 96;
const SCALE_STEP = 0.05;

export interface ToastPlace {
  y: number;
  scale: number;
  opacity: number;
  /** 0: not known yet. */
  height: number;
}

interface StackOptions extends Pick<ToasterState, 'heights' | 'removing' | 'expanded'> {
  /** 1 when the stack hangs from the top edge, -1 when it stands on the bottom edge. */
  lift: 1 | -1;
  gap: number;
  visibleToasts: number;
}

/** Where each toast of a stack belongs; newest first. */
export function placeToasts(
  toasts: readonly ToastData[],
  { heights, removing, expanded, lift, gap, visibleToasts }: StackOptions,
): ToastPlace[] {
  const staying = toasts.filter(({ id }) => !(id in removing) && id in heights);
  const frontHeight = staying.length > 0 ? heights[staying[0].id] : 0;
  let ahead = 0;
  return toasts.map(({ id }, index) => {
    const own = heights[id] ?? 0;
    const removal = removing[id];
    const place = expanded
      ? { y: lift * (index * gap + ahead), scale: 1, height: own }
      : { y: lift * gap * index, scale: 1 - SCALE_STEP * index, height: index === 0 ? own : frontHeight || own };
    if (!removal) ahead += own;
    if (removal && !removal.swipe) place.y -= lift * Math.max(own, TRAVEL);
    return { ...place, opacity: removal || index >= visibleToasts ? 0 : 1 };
  });
}
