/*
 * Sets a part's slot to 1 on a tap and back to 0 after FLASH_MS, or at unmount.
 */
import { useCallback, useEffect, useRef } from 'react';
import { setVynValue } from '#/native-package';

const FLASH_MS = 170;

/** The slot that is 1 for a moment when a part of the puck is tapped. */
export const pressSlot = (id: string) => `puck_press_${id}`;

export function usePressFlash() {
  const pressed = useRef<{ slot: string; timer: ReturnType<typeof setTimeout> }>(undefined);

  const release = useCallback(() => {
    if (!pressed.current) return;
    clearTimeout(pressed.current.timer);
    setVynValue(pressed.current.slot, 0);
    pressed.current = undefined;
  }, []);
  useEffect(() => release, [release]);

  return useCallback(
    (id: string) => {
      const slot = pressSlot(id);
      // A repeated tap on one part only restarts its timer, so the slot stays 1. Since just one
      // slot is remembered, another part's slot must go to 0 before it is forgotten.
      if (pressed.current?.slot === slot) clearTimeout(pressed.current.timer);
      else release();
      setVynValue(slot, 1);
      pressed.current = { slot, timer: setTimeout(release, FLASH_MS) };
    },
    [release],
  );
}
