/** What opens around the puck. The place of a control that the app lacks stays empty, and nothing opens it. */
import type { ComponentType } from 'react';
import { BrushController } from '#/components/views/BrushDock/BrushController';
import { ColorController } from '#/components/views/ColorController/ColorController';
import { CopicWheelNative } from '#/components/views/ColorController/CopicWheelNative';
import type { BrushRow } from '#/lib/brushCatalog';

export interface BrushDockProps {
  open: boolean;
  /** On wide windows: from the bottom, to clear the puck. */
  bottom?: number;
  onClose(): void;
  familyName: string;
  brushes: readonly BrushRow[];
  activeBrushId: string | null;
  onPick(brushId: string): void;
  /** The dock has given the engine another width or smoothness. */
  onConfigChange(changed: { width?: number; smoothness?: number }): void;
}

/** Lengths in dp, angles in degrees. */
export interface ColorControllerProps {
  open: boolean;
  centerX: number;
  centerY: number;
  scale: number;
  color: string;
  onPickColor(color: string): void;
  opacity: number;
  onPickOpacity(opacity: number): void;
  /** It publishes the slots `<busPrefix>_copicActive` and `<busPrefix>_copicReveal`. */
  busPrefix: string;
  initialMode: 'copic';
  wheelInnerRadius: number;
  wheelOuterRadius: number;
  hugRadius: number;
  orientDeg: number;
  hintAngleDeg: number;
}

export interface CopicWheelProps {
  size: number;
  innerRadius: number;
  outerRadius: number;
  showLabels: boolean;
  revealBind: string;
  colorOut: string;
  disabled: boolean;
  selectedColor: string;
  onColorChange(picked: { color: string }): void;
}

export const surroundings: {
  BrushDock?: ComponentType<BrushDockProps>;
  ColorController?: ComponentType<ColorControllerProps>;
  CopicWheel?: ComponentType<CopicWheelProps>;
} = { BrushDock: BrushController, ColorController, CopicWheel: CopicWheelNative };
