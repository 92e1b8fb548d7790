/** A mouse moves lists that lie sideways as a finger does; so does its wheel, where nothing scrolls up and down. */
import { followTouch, SLOP, takePress } from '../views/touch';
import { isTextField } from './browserWindow';

/** The innermost view around it that has more to show along this axis. */
function scrollerAround(target: EventTarget | null, axis: 'X' | 'Y'): HTMLElement | null {
  for (let at = target instanceof Element ? target : null; at; at = at.parentElement) {
    if (!(at instanceof HTMLElement)) continue;
    const hidden = axis === 'X' ? at.scrollWidth - at.clientWidth : at.scrollHeight - at.clientHeight;
    if (hidden > 1 && /auto|scroll/.test(getComputedStyle(at)[`overflow${axis}`])) return at;
  }
  return null;
}

function drag(press: PointerEvent) {
  if (press.pointerType !== 'mouse' || isTextField(press.target) || !takePress(press)) return;
  const list = scrollerAround(press.target, 'X');
  if (!list) return;
  const start = list.scrollLeft;
  let isMoving = false;
  const touch = followTouch(list, press, {
    move({ clientX, clientY }) {
      const [x, y] = [clientX - press.clientX, clientY - press.clientY];
      if (!isMoving && Math.abs(x) <= Math.max(SLOP, Math.abs(y))) return;
      isMoving = true;
      touch.claim();
      list.scrollLeft = start - x;
    },
    end() {},
  });
}

function turn(wheel: WheelEvent) {
  if (wheel.ctrlKey || wheel.shiftKey || Math.abs(wheel.deltaX) >= Math.abs(wheel.deltaY)) return;
  const list = scrollerAround(wheel.target, 'X');
  if (list && !scrollerAround(wheel.target, 'Y')) list.scrollLeft += wheel.deltaY;
}

export function moveSidewaysLists() {
  document.addEventListener('pointerdown', drag);
  document.addEventListener('wheel', turn, { passive: true });
}
