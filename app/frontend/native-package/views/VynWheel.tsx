import { useMemo } from 'react';
import { type NativeEvent, type NativeViewProps, nativeView } from './nativeView';

export interface VynWheelPick {
  color: string;
  code: string;
  family: string;
}

interface Attributes {
  /** dp. */
  innerRadius: number;
  outerRadius: number;
  showLabels?: boolean;
  /** 1 = fully shown. */
  reveal?: number;
  /** Slot in place of `reveal`. */
  revealBind?: string;
  selectedColor?: string;
  openBind?: string;
  /** Slot that receives a picked colour as 0xRRGGBB. */
  colorOut?: string;
}

export interface VynWheelProps extends NativeViewProps, Attributes {
  /** Family, code, colour. */
  colors: Readonly<Record<string, Readonly<Record<string, string>>>>;
  size: number;
  /** A tap in the wheel's frame and the ring's turn at that moment; `n` grows with every tap. */
  tapHit?: { x: number; y: number; rot: number; n: number };
  onColorPick?: (pick: VynWheelPick) => void;
}

export const VynWheelNativeComponent = nativeView<
  Attributes & {
    colors: string;
    wheelSize: number;
    tapHit?: string;
    onColorPick?: (event: NativeEvent<VynWheelPick>) => void;
  }
>('VynWheel');

/** The ring of marker colours. */
export function VynWheel({ colors, size, tapHit, onColorPick, ...view }: VynWheelProps) {
  const colorsText = useMemo(() => JSON.stringify(colors), [colors]);
  const tapText = useMemo(() => tapHit && JSON.stringify(tapHit), [tapHit]);
  return (
    <VynWheelNativeComponent
      {...view}
      colors={colorsText}
      wheelSize={size}
      tapHit={tapText}
      onColorPick={({ nativeEvent: { color, code, family } }) => onColorPick?.({ color, code, family })}
    />
  );
}
