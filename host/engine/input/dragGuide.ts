/** Dragging the precision guide: its middle moves it, the knob on the dial turns it. */
import type { Core } from '../model.ts';
import { DIAL, guidePlace } from '../render/drawGuide.ts';
import { distance, type Gesture, type Sample } from './pointer.ts';

/** CSS pixels around a knob. */
const REACH = 20;

export function beginGuideDrag(core: Core, first: Sample): Gesture | null {
  const { guide } = core.overlays;
  if (!guide.visible) return null;
  const { view } = core;
  const { x, y, rotation } = guidePlace(core);
  const dial = DIAL * view.dpr;
  const knob = { x: x + dial * Math.cos(rotation), y: y + dial * Math.sin(rotation) };
  // moveGuide takes the origin in the units that view.toCanvas gives, without dpr, hence the
  // division.
  const start = { x: guide.originX / view.dpr, y: guide.originY / view.dpr, rotation: guide.rotation };
  const back = () => core.moveGuide(start.x, start.y, start.rotation);
  const last = (samples: readonly Sample[]) => samples[samples.length - 1];
  // Asked before the knob, so the middle wins where both are within reach.
  if (distance(first, { x, y }) < REACH * view.dpr) {
    return {
      move(samples) {
        // The middle keeps its offset from the finger: with x at 100 and a press at 105, a move to
        // 125 puts it at 120.
        const to = view.toCanvas(x + last(samples).x - first.x, y + last(samples).y - first.y);
        core.moveGuide(to.x, to.y, start.rotation);
      },
      end() {},
      cancel: back,
    };
  }
  if (distance(first, knob) < REACH * view.dpr) {
    return {
      move(samples) {
        const heading = Math.atan2(last(samples).y - y, last(samples).x - x);
        // heading is an angle on the screen, so the view's own rotation comes off: 0.8 in a view
        // turned by 0.5 gives 0.3.
        core.moveGuide(start.x, start.y, heading - view.rotation);
      },
      end() {},
      cancel: back,
    };
  }
  return null;
}

/** A guide that is switched on where nobody sees it comes to the middle of the view. */
export function createGuideFinder(core: Core) {
  // Remembered between calls. A guide already visible now does not count as switched on.
  let wasVisible = core.overlays.guide.visible;
  return () => {
    const { visible, rotation } = core.overlays.guide;
    const appeared = visible && !wasVisible;
    // Stored before the return below, so that switching off is noticed too and the next switching
    // on counts again.
    wasVisible = visible;
    if (!appeared) return;
    const { view } = core;
    const { x, y } = guidePlace(core);
    const edge = REACH * view.dpr;
    if (x > edge && y > edge && x < view.width - edge && y < view.height - edge) return;
    const middle = view.toCanvas(view.width / 2, view.height / 2);
    core.moveGuide(middle.x, middle.y, rotation);
  };
}
