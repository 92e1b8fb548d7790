import type { ReactNode } from 'react';
import { invisible, nativeView } from './nativeView';

/**
 * The slot with the keyboard's present height. The same name followed by ":target" holds the height it moves to,
 * followed by ":settled" its height at rest.
 */
export const VYN_KEYBOARD_VALUE = '__vynKeyboardHeight';

export function useVynKeyboard() {
  return VYN_KEYBOARD_VALUE;
}

export const VynKeyboardNativeComponent = nativeView<{ valueOut: string }>('VynKeyboard');

/** Keeps the keyboard slots; the root mounts it once. */
export default function VynKeyboardProvider({ children }: { children?: ReactNode }) {
  return (
    <>
      {children}
      <VynKeyboardNativeComponent {...invisible} valueOut={VYN_KEYBOARD_VALUE} />
    </>
  );
}
