import { type RefObject, useLayoutEffect } from 'react';
import { valueSlots } from '../slots';

/** Follows a slot from 0 (hidden) to 1 (shown) without rendering. */
export function useReveal(
  element: RefObject<Element | null>,
  slot: string | undefined,
  show: (element: Element, reveal: number) => void,
) {
  // After each render too, which may have brought new parts.
  useLayoutEffect(() => {
    if (!slot || !element.current) return;
    const root = element.current;
    show(root, valueSlots.get(slot));
    return valueSlots.follow(slot, (reveal) => show(root, reveal));
  });
}
