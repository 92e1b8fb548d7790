/*
 * Checks the lightness found for each kind of background and the shadow text computed from a
 * lightness.
 */
import { expect, test } from 'vitest';
import { DEFAULT_SETTINGS } from '#/components/views/SettingsPanel/settingsStore';
import { canvasFloatShadow, luminanceOf } from './canvasBackground';

test.each([
  ['white', 1],
  ['navy', 0.097],
  ['blueprint', 0.18],
  ['custom', 0.877],
  ['from a later version', 1],
])('the background "%s" is %d light', (backgroundId, luminance) => {
  expect(luminanceOf({ ...DEFAULT_SETTINGS, backgroundId })).toBeCloseTo(luminance, 3);
});

// 1.3 counts as 1. At 0.55 the glow is just zero and left out; at 0 it would be 0.2475 and is
// capped at 0.22.
test.each([
  [1.3, 'high', '0px 4px 16px rgba(0, 0, 0, 0.120)'],
  [0.55, 'low', '0px 2px 8px rgba(0, 0, 0, 0.291)'],
  [0.15, 'high', '0px 4px 16px rgba(0, 0, 0, 0.443), 0px 0px 20px rgba(255, 255, 255, 0.180)'],
  [0, 'low', '0px 2px 8px rgba(0, 0, 0, 0.500), 0px 0px 12px rgba(255, 255, 255, 0.220)'],
] as const)('on a canvas %d light, chrome floating %s has the shadow %s', (luminance, level, shadow) => {
  expect(canvasFloatShadow(luminance, level)).toBe(shadow);
});
