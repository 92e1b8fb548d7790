/*
 * Runs a value slot towards a target over a given time. The effect looks at each render but acts
 * only when the slot or the target has changed; its state lives in a ref, so frames cause no
 * renders.
 */
import { useLayoutEffect, useRef } from 'react';
import { View } from 'react-native';
import type { VynTimingProps } from '#/native-package/views/VynTiming';
import { valueSlots } from '../slots';
import { easings, run } from './clock';
import type { NativeProps } from './element';

/** Drives one slot. It remembers what it wrote last: the writes of others don't change where it runs from. */
export function VynTiming(props: NativeProps & VynTimingProps) {
  const { value: slot, target, durationMs, easing = 'linear', animateMount, ...view } = props;
  const driver = useRef({ slot: '', target: 0, present: 0, stop: () => {} });

  useLayoutEffect(() => {
    const now = driver.current;
    const write = (present: number) => {
      now.present = present;
      valueSlots.set(slot, present);
    };
    const starts = slot !== now.slot;
    if (!starts && target === now.target) return;
    now.stop();
    now.slot = slot;
    now.target = target;
    // A new slot starts at the target, or with animateMount from the value it already holds.
    if (starts) now.present = animateMount ? valueSlots.get(slot) : target;
    // A change on the way starts from the last written value. Running linearly from 0 to 10, it
    // stands at 2.5 after a quarter of the time and would turn back from there.
    const from = now.present;
    if (from === target) write(target);
    else now.stop = run(durationMs, (u) => write(from + (target - from) * easings[easing](u)));
  });
  useLayoutEffect(() => {
    const now = driver.current;
    return () => {
      now.stop();
      // Mounted again, it starts anew.
      now.slot = '';
    };
  }, []);

  return <View {...view} />;
}
