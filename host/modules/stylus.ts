import { valueSlots } from '../slots';

/** The browser tells no pens apart. */
const DEVICE = 1;
/** The buttons of a pointer event, and the masks under which a phone reports them. */
const masks = [
  [2, 32],
  [4, 64],
];

/** Follows the buttons on the barrel of a pen. */
export function followStylusButtons() {
  const read = (event: PointerEvent) => {
    if (event.pointerType !== 'pen') return;
    const state = masks.reduce((sum, [button, mask]) => sum + (event.buttons & button ? mask : 0), 0);
    if (state === valueSlots.get('__stylusBtnState')) return;
    valueSlots.set('__stylusBtnDevice', DEVICE);
    valueSlots.set('__stylusBtnState', state);
  };
  for (const type of ['pointerdown', 'pointermove', 'pointerup', 'pointercancel', 'pointerleave'] as const) {
    document.addEventListener(type, read, { capture: true, passive: true });
  }
}
