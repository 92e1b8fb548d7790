import { useMemo } from 'react';
import { type NativeViewProps, nativeView } from './nativeView';

export type VynBindingProp =
  | 'opacity'
  | 'translateX'
  | 'translateY'
  | 'rotate'
  | 'scale'
  | 'scaleX'
  | 'scaleY'
  | 'height'
  | 'backgroundColor'
  | 'color'
  | 'text'
  | 'visible'
  | 'strokeDashoffset'
  | 'd'
  | 'cx'
  | 'cy';

/** Maps one value slot onto one property of the view or of a descendant. */
export interface VynBinding {
  /** The slot to follow. */
  value: string;
  /** Second slot, for a text of two numbers. */
  value2?: string;
  /** "self" or the test id of a descendant. */
  target: string;
  prop: VynBindingProp;
  /** With either of them the slot's value is brought to 0..1 and clamped; with neither it is taken as it is. */
  inMin?: number;
  inMax?: number;
  from?: number;
  to?: number;
  /** Key frames in place of `from` and `to`, spread evenly. */
  frames?: readonly number[];
  /** Path texts of one shape, for "d". */
  dFrames?: readonly string[];
  /** Fractional indices into `dFrames`, spread evenly. */
  curve?: readonly number[];
  fromColor?: string;
  toColor?: string;
  colors?: readonly string[];
  /** The slot holds the colour as 0xRRGGBB. */
  packed?: boolean;
  /** Text: the number shown at slot values 0 and 1. */
  min?: number;
  max?: number;
  decimals?: number;
  wrap?: number;
  prefix?: string;
  mid?: string;
  suffix?: string;
  /** Another entry drives this text's colour. */
  colorDriven?: boolean;
  tweenMs?: number;
  tweenSnap?: number;
}

export interface VynBindProps extends NativeViewProps {
  /** Keep the list stable between renders: a new one is sent to the native side anew. */
  bind: readonly VynBinding[];
}

export const VynBindNativeComponent = nativeView<{ bindings: string }>('VynBind');

/** Lets value slots move, colour and write itself and its descendants, without the script. */
export function VynBind({ bind, ...view }: VynBindProps) {
  const bindings = useMemo(() => JSON.stringify(bind), [bind]);
  return <VynBindNativeComponent collapsable={false} {...view} bindings={bindings} />;
}
