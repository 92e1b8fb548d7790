import { useMemo } from 'react';
import { type NativeViewProps, nativeView } from './nativeView';

export type VynEasing = 'linear' | 'easeIn' | 'easeOut' | 'easeInOut' | 'backOut';

export interface VynAnimProp {
  p: 'opacity' | 'scale' | 'scaleX' | 'scaleY' | 'translateX' | 'translateY' | 'rotate';
  from: number;
  to: number;
}

export interface VynAnimConfig {
  durationMs?: number;
  easing?: VynEasing;
  /** In place of `durationMs` and `easing`. */
  spring?: { damping: number; stiffness: number; mass: number };
  loop?: boolean;
  props: readonly VynAnimProp[];
  /** dp from the view's top left corner. */
  pivotX?: number;
  pivotY?: number;
}

interface Attributes {
  /** Target, 0 or 1. */
  progress?: number;
  /** False: starts at its first target instead of running to it. */
  animateMount?: boolean;
  /** Slot that receives the progress. */
  valueOut?: string;
  /** Slot from which the target is taken; with `progressBind2` and `bindRadius` the x of a point. */
  progressBind?: string;
  progressBind2?: string;
  /** Physical pixels of the window, as is `bindRadius`. */
  bindCx?: number;
  bindCy?: number;
  bindRadius?: number;
  bindSelfCenter?: boolean;
  bindInMin?: number;
  bindInMax?: number;
  /** How long the target must have stayed 0 before the view follows it down. */
  bindReleaseMs?: number;
  bindSnap?: boolean;
}

export interface VynAnimatedViewProps extends NativeViewProps, Attributes {
  /** Keep it stable between renders. */
  animConfig?: VynAnimConfig;
}

export const VynAnimatedViewNativeComponent = nativeView<Attributes & { animConfig?: string }>('VynAnimatedView');

/** Moves itself along a progress from 0 to 1. */
export function VynAnimatedView({ animConfig, ...view }: VynAnimatedViewProps) {
  const config = useMemo(() => animConfig && JSON.stringify(animConfig), [animConfig]);
  return <VynAnimatedViewNativeComponent {...view} {...(config && { animConfig: config })} />;
}
