import { useMemo } from 'react';
import { type NativeEvent, type NativeViewProps, nativeView } from './nativeView';

/** Drives a view inside the row while it slides. */
export interface VynSwipeBinding {
  /** Test id. */
  id: string;
  prop: 'opacity' | 'scale';
  /** 0 the left panel, 1 the right one. */
  side: 0 | 1;
  /** Slide on that side, dp. */
  inLo: number;
  inHi: number;
  outLo: number;
  outHi: number;
  clamp?: boolean;
}

export interface VynSwipeConfig {
  /** Open widths, dp. */
  leftNatural: number;
  rightNatural: number;
  /** A release beyond them opens the side. */
  leftThreshold: number;
  rightThreshold: number;
  /** Slide beyond the open width at which the side's first action arms. */
  armOvershoot: number;
  overshootFriction: number;
  sweepMs: number;
  restColor: string;
  leftArmedColor: string;
  rightArmedColor: string;
  bindings: readonly VynSwipeBinding[];
}

interface Attributes {
  /** "openLeft:n", "openRight:n" or "close:n"; a new count acts again. */
  command?: string;
  /** Base of the slots ":lsec" and ":rsec", which carry each panel's secondary buttons. */
  valueOut?: string;
}

export interface VynSwipeableProps extends NativeViewProps, Attributes {
  config: VynSwipeConfig;
  /** The way the row moved: "right" uncovers the left panel. */
  onWillOpen?: (direction: 'left' | 'right', armed: boolean) => void;
  onOpenChange?: (open: boolean) => void;
}

export const VynSwipeableNativeComponent = nativeView<
  Attributes & {
    config: string;
    onWillOpen?: (event: NativeEvent<{ direction: string; armed: boolean }>) => void;
    onOpenChange?: (event: NativeEvent<{ open: boolean }>) => void;
  }
>('VynSwipeable');

/** A row ("swipeContent") that slides to uncover "swipeLeft" or "swipeRight", all found by test id. */
export function VynSwipeable({ config, onWillOpen, onOpenChange, ...view }: VynSwipeableProps) {
  const configText = useMemo(() => JSON.stringify(config), [config]);
  return (
    <VynSwipeableNativeComponent
      {...view}
      config={configText}
      onWillOpen={({ nativeEvent: { direction, armed } }) =>
        onWillOpen?.(direction === 'left' ? 'left' : 'right', armed)
      }
      onOpenChange={({ nativeEvent: { open } }) => onOpenChange?.(open)}
    />
  );
}
