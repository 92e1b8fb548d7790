import { useMemo } from 'react';
import { type NativeViewProps, nativeView } from './nativeView';

export interface VynSwatchSegment {
  color: string;
  label: string;
  textColor: string;
}

interface Attributes {
  /** dp. */
  innerRadius: number;
  outerRadius: number;
  /** Degrees clockwise from 12 o'clock. */
  startAngle: number;
  endAngle: number;
  /** Slot: 0 hidden, 1 shown. */
  revealBind?: string;
}

export interface VynSwatchesProps extends NativeViewProps, Attributes {
  segments: readonly VynSwatchSegment[];
  size: number;
  /** A new record plays the press feedback of a segment; `n` grows with every press. */
  pressed?: { index: number; n: number };
}

export const VynSwatchesNativeComponent = nativeView<
  Attributes & { segments: string; swatchSize: number; pressed?: string }
>('VynSwatches');

/** Colours side by side on an arc. */
export function VynSwatches({ segments, size, pressed, ...view }: VynSwatchesProps) {
  const segmentsText = useMemo(() => JSON.stringify(segments), [segments]);
  const pressedText = useMemo(() => pressed && JSON.stringify(pressed), [pressed]);
  return <VynSwatchesNativeComponent {...view} segments={segmentsText} swatchSize={size} pressed={pressedText} />;
}
