/*
 * Checks the colour helpers against each other and against fixed values: round trips through HSL,
 * HSV, OKLCH and the engine's channels, input out of range, the chroma limit, the rainbow and the
 * marker table. The helpers run for real, and just the engine is a mock. Both hexToRgb and
 * rgbToHex exist twice, so the engine's versions are reached through units.
 */
import { expect, test, vi } from 'vitest';
import { hexToPacked, hexToRgb, hslToHex, hsvToHex, rgbToHex, rgbToHsl, rgbToHsv } from './colorModels';
import { COPIC_COLORS } from './copicColors';
import * as units from './engineColor';
import { nearestCopicHex } from './nearestCopic';
import { maxChromaFor, oklchToHex, rgbToOklch } from './oklch';
import { rainbowHex } from './rainbow';

test('every model gives back the colour it was made from', () => {
  for (const hex of ['#1a1a2e', '#000000', '#ffffff', '#808080', '#ff0000', '#0b93cd', '#e5ff01', '#7f0055']) {
    const { r, g, b } = hexToRgb(hex);
    const [hsl, hsv, oklch] = [rgbToHsl(r, g, b), rgbToHsv(r, g, b), rgbToOklch(r, g, b)];
    expect([hslToHex(hsl.h, hsl.s, hsl.l), hsvToHex(hsv.h, hsv.s, hsv.v)], hex).toEqual([hex, hex]);
    expect(oklchToHex(oklch.l, oklch.c, oklch.h), hex).toBe(hex);
    expect(units.rgbToHex(...units.hexToRgb(hex))).toBe(hex);
  }
  expect(rgbToHsl(200, 200, 200)).toMatchObject({ h: 0, s: 0 });
  expect(hslToHex(360, 100, 50)).toBe('#ff0000');
});

test('colour texts are read and written within their range', () => {
  expect(hexToRgb('#abc')).toEqual(hexToRgb('AABBCC'));
  // 255.4 rounds to 255, -3 is clamped to 0, and 127.5 rounds up to 128, which is 80.
  expect(rgbToHex(255.4, -3, 127.5)).toBe('#ff0080');
  expect(units.rgbToHex(1.2, 0, 0.5)).toBe('#ff0080');
  expect(hexToPacked('#1a1a2e')).toBe(1710638);
});

test('chroma beyond what a screen shows is taken away', () => {
  expect(oklchToHex(1, 0.3, 30)).toMatch(/^#f[ef]f[ef]f[ef]$/);
  // Next to no chroma fits at lightness 1, so the search runs down to about its last step.
  expect(maxChromaFor(1, 30)).toBeCloseTo(0.002);
  const [red, blue] = [rgbToOklch(255, 0, 0), rgbToOklch(0, 0, 255)];
  // Two decimals allow a difference of 0.005, more than the 0.002 by which the search steps.
  expect(maxChromaFor(red.l, red.h)).toBeCloseTo(red.c, 2);
  expect(maxChromaFor(blue.l, blue.h)).toBeCloseTo(blue.c, 2);
});

test.each([
  [-1, '#ff0000'],
  [1 / 6, '#ffca00'],
  [0.5, '#00e5ff'],
  [2, '#ff0000'],
])('the rainbow at %d is %s', (t, hex) => {
  expect(rainbowHex(t)).toBe(hex);
});

test('the nearest marker colour is the first of equal ones', () => {
  const families = Object.entries(COPIC_COLORS);
  expect(families.map(([code]) => code).join()).toBe(
    'A,B,BG,BV,C,E,FB,FBG,FG,FRV,FV,FY,FYG,FYR,G,N,R,RV,T,V,W,Y,YG,YR',
  );
  const all = families.flatMap(([, family]) => Object.values(family));
  // Eight entries repeat a colour that is there already, so ties do occur.
  expect([all.length, new Set(all).size]).toEqual([358, 350]);
  expect(Object.keys(COPIC_COLORS.A)).toEqual(['0', '100', '110']);
  expect(['#1a1a2e', '#ffffff', '#f67701'].map(nearestCopicHex)).toEqual(['#1F1E1E', '#FFFFFF', '#F67700']);
});

test('the engine draws without transparency of its own', () => {
  const setColor = vi.fn();
  units.applyEngineColor({ setColor }, '#1a1a2e');
  expect(setColor).toHaveBeenCalledExactlyOnceWith(26 / 255, 26 / 255, 46 / 255, 1);
});
