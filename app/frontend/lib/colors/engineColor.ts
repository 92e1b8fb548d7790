/** Colours as the engine takes them: channels from 0 to 1. */
import type { VynEngine } from '#/native-package';
import * as bytes from './colorModels';
import { noteActiveColor } from './recentColors';

export function hexToRgb(hex: string): [r: number, g: number, b: number] {
  const { r, g, b } = bytes.hexToRgb(hex);
  return [r / 255, g / 255, b / 255];
}

export const rgbToHex = (r: number, g: number, b: number): string => bytes.rgbToHex(r * 255, g * 255, b * 255);

/** The one place where a colour text reaches the engine. */
export function applyEngineColor(engine: Pick<VynEngine, 'setColor'>, hex: string) {
  const [r, g, b] = hexToRgb(hex);
  engine.setColor(r, g, b, 1);
  noteActiveColor(hex);
}
