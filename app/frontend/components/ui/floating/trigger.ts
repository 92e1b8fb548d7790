import { useCallback, useEffect, useRef } from 'react';
import type { View } from 'react-native';
import { subscribeVynValue, useVynJsonState, useVynKeyboard } from '#/native-package';
import type { HostRect } from '../portalHost';

/** The view beside which a panel opens, and where it stands in the window; null until the first opening. */
export function useTrigger(slot: string, open: boolean) {
  const triggerRef = useRef<View>(null);
  const [triggerPos, setTriggerPos] = useVynJsonState<HostRect | null>(slot, null);
  const keyboard = useVynKeyboard();

  /** A trigger that is not mounted never answers. */
  const measureTrigger = useCallback(
    (then?: () => void) =>
      triggerRef.current?.measureInWindow((x, y, width, height) => {
        setTriggerPos({ x, y, width, height });
        then?.();
      }),
    [setTriggerPos],
  );
  // A dialog moves its content with the keyboard.
  useEffect(() => {
    if (open) return subscribeVynValue(`${keyboard}:settled`, () => measureTrigger());
  }, [open, keyboard, measureTrigger]);

  return { triggerRef, triggerPos, setTriggerPos, measureTrigger };
}
