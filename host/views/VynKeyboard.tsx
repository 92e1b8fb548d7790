/*
 * Writes the keyboard's height into slots as it moves. The height is eased from wherever it
 * stands, while `:target` has the goal at once and `:settled` follows when the ease has run out.
 */
import { useLayoutEffect } from 'react';
import { View } from 'react-native';
import { getKeyboardHeight, onKeyboardMove } from '../keyboard';
import { valueSlots } from '../slots';
import { easings, run } from './clock';
import type { NativeProps } from './element';

export function VynKeyboard({ valueOut, ...view }: NativeProps & { valueOut: string }) {
  useLayoutEffect(() => {
    let stop = () => {};
    const move = (height: number, ms: number) => {
      // Two eases must not write one slot. The one broken off doesn't report `:settled`.
      stop();
      const from = valueSlots.get(valueOut);
      valueSlots.set(`${valueOut}:target`, height);
      stop = run(ms, (u) => {
        valueSlots.set(valueOut, from + (height - from) * easings.easeOut(u));
        if (u === 1) valueSlots.set(`${valueOut}:settled`, height);
      });
    };
    move(getKeyboardHeight(), 0);
    const unfollow = onKeyboardMove(({ height, ms }) => move(height, ms));
    return () => {
      unfollow();
      stop();
    };
  }, [valueOut]);

  return <View {...view} />;
}
