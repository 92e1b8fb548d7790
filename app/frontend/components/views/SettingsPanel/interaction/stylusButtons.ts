/** The buttons on a stylus, as the phone reports them. */
import { STYLUS_BUTTON } from '#/native-package/engineCodes';

export const STYLUS_BTN_STATE = '__stylusBtnState';
export const STYLUS_BTN_DEVICE = '__stylusBtnDevice';

/** One button of one stylus; `bit` is its own in the state. */
export const stylusButtonKey = (device: number, bit: number): string => `d${device}-b${bit}`;

export const lowestBit = (mask: number): number => mask & -mask;

const NAMES: Readonly<Record<number, string>> = {
  [STYLUS_BUTTON.Primary]: 'Primary button',
  [STYLUS_BUTTON.Secondary]: 'Secondary button',
};

export function stylusButtonLabel(key: string): string {
  const bit = Number(/^d\d+-b(\d+)$/.exec(key)?.[1]);
  return Number.isNaN(bit) ? key : (NAMES[bit] ?? `Button 0x${bit.toString(16)}`);
}
