/** How light the canvas is, what ink shows on it, and what shadow chrome needs to stand out from it. */
import { type SettingsState, useSettings } from '#/components/views/SettingsPanel/settingsStore';
import { BG_PRESETS } from '#/lib/canvas/backgrounds';

/** Rec. 709. */
const luma = ([r, g, b]: readonly number[]) => 0.2126 * r + 0.7152 * g + 0.0722 * b;

/** Of backgrounds that are pictures. */
const LUMINANCE: Readonly<Record<string, number>> = {
  transparent: 0.15,
  crumpled: 0.92,
  lightweight: 0.92,
  heavyweight: 0.92,
  rippled: 0.92,
  blueprint: luma([0.094, 0.188, 0.353]),
  brown_paper: luma([0.737, 0.631, 0.498]),
  dark_print: 0.15,
};

export function luminanceOf({ backgroundId, backgroundCustomRgb }: SettingsState): number {
  if (backgroundId === 'custom') return luma(backgroundCustomRgb);
  return LUMINANCE[backgroundId] ?? luma(BG_PRESETS.find(({ id }) => id === backgroundId)?.rgb ?? [1, 1, 1]);
}

/** 0 black to 1 white. */
export const useCanvasBgLuminance = (): number => useSettings(luminanceOf);

/** The pen's colour until somebody chooses one. */
export const FIRST_INK = '#1a1a2e';
const FIRST_INK_ON_DARK = '#f8f1e3';

/** A first ink gives way to the one that can be seen on the canvas. Other colours somebody has chosen. */
export function visibleInk(color: string, settings: SettingsState): string {
  if (color !== FIRST_INK && color !== FIRST_INK_ON_DARK) return color;
  return luminanceOf(settings) < 0.5 ? FIRST_INK_ON_DARK : FIRST_INK;
}

const within = (value: number, most: number) => Math.min(most, Math.max(0, value));

/** A `boxShadow`: the darker the canvas, the darker the shadow, and on dark ones a faint glow. */
export function canvasFloatShadow(luminance: number, level: 'low' | 'high' = 'low'): string {
  const light = within(luminance, 1);
  const [offset, blur, glowBlur] = level === 'high' ? [4, 16, 20] : [2, 8, 12];
  const shadow = `0px ${offset}px ${blur}px rgba(0, 0, 0, ${(0.12 + (1 - light) * 0.38).toFixed(3)})`;
  const glow = within((0.55 - light) * 0.45, 0.22);
  return glow > 0.01 ? `${shadow}, 0px 0px ${glowBlur}px rgba(255, 255, 255, ${glow.toFixed(3)})` : shadow;
}
