import { useRef } from 'react';

/**
 * The value to give a slider: what it reports during a drag changes the setting, and must not come back to it under the
 * finger.
 */
export function useHeldValue(value: number, onChange: (value: number) => void) {
  const dragging = useRef(false);
  const held = useRef(value);
  if (!dragging.current) held.current = value;
  const report = (isLive: boolean) => (values: readonly number[]) => {
    dragging.current = isLive;
    onChange(values[0]);
  };
  return { value: [held.current], onValueChangeLive: report(true), onValueCommit: report(false) };
}
