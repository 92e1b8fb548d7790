/** What fades the picker's parts in and out: value slots that native views drive. */
import { VynAnimatedView, type VynAnimConfig } from '#/native-package';

const spring: VynAnimConfig = { spring: { damping: 34, stiffness: 300, mass: 1 }, props: [] };
const ramp: VynAnimConfig = { durationMs: 700, easing: 'linear', props: [] };

/** Runs a slot to 1 while it is on, else to 0. */
export function SlotMotion({ slot, isOn, motion }: { slot: string; isOn: boolean; motion: 'spring' | 'ramp' }) {
  return (
    <VynAnimatedView
      animConfig={motion === 'spring' ? spring : ramp}
      progress={isOn ? 1 : 0}
      animateMount={false}
      valueOut={slot}
      pointerEvents="none"
      style={{ width: 0, height: 0 }}
    />
  );
}

/** Each further step follows the one before it. */
export const cascade = (value: string, step: number) => ({ value, inMin: 0.16 * step, inMax: 0.16 * step + 0.5 });
