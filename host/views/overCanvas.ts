/** Notices lie over the canvas and can be pushed away. A hand that begins on one and goes elsewhere is drawing. */
import type { GestureAttributes } from './gestures';
import { currentSurface } from './surface';
import { SLOP } from './touch';

/**
 * Watches a touch on what can be pushed along one axis. Once the touch is none of its business, the answer is how to give
 * it to the canvas, from its beginning on.
 */
export function watchForCanvas(element: HTMLElement, held: GestureAttributes, press: PointerEvent) {
  const { track, trackMin = -Infinity, trackMax = Infinity } = held;
  const way = [press];
  return (event: PointerEvent): (() => void) | undefined => {
    if (track !== 'panX' && track !== 'panY') return;
    way.push(event);
    const x = event.clientX - press.clientX;
    const y = event.clientY - press.clientY;
    const [along, across] = track === 'panX' ? [x, y] : [y, x];
    const pushed = Math.min(trackMax, Math.max(trackMin, along));
    const rest = Math.hypot(across, along - pushed);
    const canvas = rest > SLOP && rest > Math.abs(pushed) && canvasBeneath(element, press);
    if (canvas) return () => repeat(way, canvas);
  };
}

/** Not one that a dialog covers. */
function canvasBeneath(notice: HTMLElement, { clientX, clientY }: PointerEvent): Element | undefined {
  const notices = notice.closest('[aria-live]') ?? notice;
  const beneath = document.elementsFromPoint(clientX, clientY).find((element) => !notices.contains(element));
  return beneath && currentSurface()?.canvasHost.contains(beneath) ? beneath : undefined;
}

function repeat(way: readonly PointerEvent[], target: Element) {
  for (const [at, event] of way.entries()) {
    target.dispatchEvent(new PointerEvent(at === 0 ? 'pointerdown' : 'pointermove', event));
  }
}
