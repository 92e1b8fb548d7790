import { STYLUS_BUTTON } from '#/native-package/engineCodes';
import { valueSlots } from '../slots';

/** The browser tells no pens apart. */
const DEVICE = 1;
/** By the bits of a pointer event's `buttons`. */
const BUTTONS = [
  [2, STYLUS_BUTTON.Primary],
  [4, STYLUS_BUTTON.Secondary],
];

/** Follows the buttons on the barrel of a pen. */
export function followStylusButtons() {
  const read = (event: PointerEvent) => {
    if (event.pointerType !== 'pen') return;
    const state = BUTTONS.reduce((sum, [bit, button]) => sum + (event.buttons & bit ? button : 0), 0);
    if (state === valueSlots.get('__stylusBtnState')) return;
    valueSlots.set('__stylusBtnDevice', DEVICE);
    valueSlots.set('__stylusBtnState', state);
  };
  for (const type of ['pointerdown', 'pointermove', 'pointerup', 'pointercancel', 'pointerleave'] as const) {
    document.addEventListener(type, read, { capture: true, passive: true });
  }
}
