/*
 * Pins the numbers that the glass optics and the lens map produce. Configurations go through
 * resolveGlassConfig first, and its results feed the brightness and shadow checks. The curves are
 * checked at their peaks, ends and weakest places, the lens map pixel by pixel.
 */
import { expect, test } from 'vitest';
import { channelScales, filterPadding, rasterizeLens, ringWidths, usesDispersion } from './lensMap';
import {
  backdropLuma,
  DEFAULT_GLASS,
  type GlassConfig,
  glassShadows,
  lightStops,
  refractionProfile,
  resolveGlassConfig,
} from './liquidGlass';

// Only the listed fields are compared. In the first row the undefined blur falls through to the 6
// of "thin", while the given bezelWidth of 8 beats its 26. "toString" exists on every plain
// object, yet must not count as a material.
test.each<[string, object, Partial<GlassConfig>]>([
  [
    'given fields over the material, the material over the defaults',
    { material: 'thin', bezelWidth: 8, appearance: 'light', blur: undefined },
    { blur: 6, saturation: 1.5, tintOpacity: 0.05, refractionStrength: 18, bezelWidth: 8, thickness: 18, ior: 1.5 },
  ],
  ['no such material', { material: 'toString', blur: 5 }, { ...DEFAULT_GLASS, blur: 5 }],
  ['too much and too little', { blur: 120, thickness: 0 }, { blur: 80, thickness: 0.1 }],
  ['no numbers', { ior: Number.NaN, lightAngle: '20' }, { ior: 1.5, lightAngle: -35 }],
])('%s', (_, given, expected) => {
  expect(resolveGlassConfig(given)).toMatchObject(expected);
});

test('the brightness behind the glass', () => {
  const luma = (given: Partial<GlassConfig>, dark = false) => backdropLuma(resolveGlassConfig(given), dark);
  expect([luma({ backdropLuminance: 1.4 }), luma({}), luma({}, true), luma({ appearance: 'dark' })]).toEqual([
    1, 0.85, 0.12, 0.12,
  ]);
  expect(luma({ backdropLuminance: Number.NaN }, true)).toBe(0.12);
});

test('the rim refracts most a little way in', () => {
  const profile = refractionProfile(24, 34, 1.5);
  expect(profile).toHaveLength(257);
  expect(profile.slice(1, 6).map((way) => way.toFixed(3))).toEqual(['0.436', '0.563', '0.644', '0.703', '0.749']);
  // The peak at sample 31 of 256 lies about 4.1 dp into a rim of 34 dp; both ends stay at zero.
  expect([profile.indexOf(1), profile[0], profile[256]]).toEqual([31, 0, 0]);
  expect(refractionProfile(18, 8, 1.5).indexOf(1)).toBe(66);
  expect(refractionProfile(24, 34, 1).every((way) => way === 0)).toBe(true);
});

test('the rim is lit along the light and its opposite', () => {
  const { rim, sheen } = lightStops(0.9, 0.26, 2.2, 0.85);
  const amount = 0.9 * (0.65 + 0.44 * 0.85);
  expect([rim.length, sheen.length]).toEqual([91, 91]);
  expect(rim[90]).toBeCloseTo(rim[0]);
  // Base 0.075 plus amplitude 0.86 makes 0.935 along the light; across it, 0.075 less the dip of
  // 0.035 leaves 0.04.
  expect(rim[0]).toBeCloseTo(0.935 * amount);
  // 88 and 92 degrees stand around the weakest place.
  expect(rim[22]).toBeCloseTo(0.04 * amount, 2);
});

test('shadows', () => {
  const sheet = resolveGlassConfig({ material: 'thin', bezelWidth: 8 });
  // Thickness 18 gives a depth of 2.25: the offset 13.5 rounds to 14 and the blur 49.5 to 50.
  expect(glassShadows(sheet, false)).toEqual([
    { offsetX: 0, offsetY: 14, blurRadius: 50, color: 'rgba(16,22,34,0.130)' },
    { offsetX: 0, offsetY: 1.5, blurRadius: 5, color: 'rgba(16,22,34,0.080)' },
  ]);
  expect(glassShadows(sheet, true)).toHaveLength(3);
  expect(glassShadows({ ...sheet, elevation: 0 }, false)).toEqual([]);
});

test('a lens moves its four corners alike and leaves its middle alone', () => {
  // The padding of 1.5 rounds up to 2 on each side, so 5 pixels become 9 and the lens starts at
  // (2, 2).
  const map = rasterizeLens({ width: 5, height: 5, padding: 1.5, radius: 0, bezel: 2, profile: [0, 1, 0] });
  const pixel = (x: number, y: number) => [...map.data.slice((y * map.width + x) * 4, (y * map.width + x) * 4 + 4)];
  expect([map.width, map.height, map.padX]).toEqual([9, 9, 2]);
  expect(pixel(4, 4)).toEqual([128, 128, 0, 255]);
  expect(pixel(0, 0)).toEqual([128, 128, 0, 255]);
  const [, up] = pixel(4, 2);
  const [, down] = pixel(4, 6);
  expect(up).toBeGreaterThan(128);
  // Opposite edges move by the same amount either way around 128: here 192 and 64.
  expect(up + down).toBe(256);
});

test('measures of the filter', () => {
  // 2.5 * 6 + 2 is 17, and the next multiple of 8 is 24.
  expect(filterPadding(6)).toBe(24);
  expect(channelScales(10, 0.5, 1)).toEqual({ base: 0, r: 0, g: 0, b: 0 });
  expect(channelScales(10, 0.5, 1.5)).toEqual({ base: 20, r: 19, g: 20, b: 20 * 1.07 });
  expect([ringWidths(8, 100, 100).sheen, ringWidths(2, 100, 100).sheen, ringWidths(0, 9, 9).sheen]).toEqual([
    3.6, 2, 0,
  ]);
  // The spread is 0.24 * 0.18 * 22, about 0.95: below 0.2 * 24 = 4.8, but above 0.2 * 1.
  expect([usesDispersion(22, 0.18, 24, 'high'), usesDispersion(22, 0.18, 1, 'high')]).toEqual([false, true]);
  expect([usesDispersion(22, 0.18, 24, 'high', 'exact'), usesDispersion(22, 0.18, 1, 'low')]).toEqual([true, false]);
});
