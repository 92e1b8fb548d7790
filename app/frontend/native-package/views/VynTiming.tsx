import { invisible, nativeView } from './nativeView';

export interface VynTimingProps {
  /** The slot to move. */
  value: string;
  target: number;
  durationMs: number;
  easing?: 'linear' | 'easeOut';
  /** Runs to the target at mount too, from the slot's present value. */
  animateMount?: boolean;
}

export const VynTimingNativeComponent = nativeView<VynTimingProps>('VynTiming');

/** Moves one value slot to each new target over a time. */
export function VynTiming({ value, target, durationMs, easing, animateMount }: VynTimingProps) {
  return <VynTimingNativeComponent {...invisible} {...{ value, target, durationMs, easing, animateMount }} />;
}
