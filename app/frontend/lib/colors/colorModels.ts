/**
 * Colour texts, RGB, HSL and HSV. Red, green and blue run from 0 to 255, hues from 0 to 360 degrees, the rest from 0 to
 * 100 percent.
 */
export interface Rgb {
  r: number;
  g: number;
  b: number;
}

/** "#rgb" or "#rrggbb"; anything else is black. */
export function hexToRgb(hex: string): Rgb {
  // The # may be missing and outer spaces are dropped. Texts with four or eight digits do not
  // match, so one with alpha turns black too.
  const digits = /^#?([\da-f]{3}|[\da-f]{6})$/i.exec(hex.trim())?.[1] ?? '000000';
  // Three digits are doubled one by one first: abc becomes aabbcc.
  const packed = Number.parseInt(digits.length === 3 ? digits.replace(/./g, '$&$&') : digits, 16);
  return { r: packed >> 16, g: (packed >> 8) & 255, b: packed & 255 };
}

export function rgbToHex(r: number, g: number, b: number): string {
  // Without rounding, toString(16) would write digits of a fraction; without padding, 10 would
  // give a instead of 0a.
  const pairs = [r, g, b].map((channel) =>
    Math.min(255, Math.max(0, Math.round(channel)))
      .toString(16)
      .padStart(2, '0'),
  );
  return `#${pairs.join('')}`;
}

/** 0xRRGGBB, as native views take a colour. */
export function hexToPacked(hex: string): number {
  const { r, g, b } = hexToRgb(hex);
  return (r << 16) | (g << 8) | b;
}

export function rgbToHueChroma(r: number, g: number, b: number) {
  const [red, green, blue] = [r / 255, g / 255, b / 255];
  const max = Math.max(red, green, blue);
  const min = Math.min(red, green, blue);
  const d = max - min;
  let sector = 0;
  if (d > 0) {
    // With red strongest this runs from -1 to 1, and the return lifts a negative one by a full
    // turn of 6. For 255, 0, 128 it is about -0.5, hence 5.5 sectors or 330 degrees.
    if (max === red) sector = ((green - blue) / d) % 6;
    else if (max === green) sector = (blue - red) / d + 2;
    else sector = (red - green) / d + 4;
  }
  return { max, min, d, h: (sector < 0 ? sector + 6 : sector) * 60 };
}

export function rgbToHsl(r: number, g: number, b: number) {
  const { max, min, d, h } = rgbToHueChroma(r, g, b);
  const l = (max + min) / 2;
  // Black and white make the divisor 0, so greys are caught first.
  return { h, s: d === 0 ? 0 : (100 * d) / (1 - Math.abs(2 * l - 1)), l: 100 * l };
}

export function rgbToHsv(r: number, g: number, b: number) {
  const { max, d, h } = rgbToHueChroma(r, g, b);
  return { h, s: max === 0 ? 0 : (100 * d) / max, v: 100 * max };
}

export function hslToHex(h: number, s: number, l: number): string {
  const light = l / 100;
  const reach = (s / 100) * Math.min(light, 1 - light);
  const channel = (n: number) => {
    // Counts in steps of 30 degrees. For 360, 100, 50 red has k = 0 and gets 0.5 + 0.5; green has
    // 8, blue has 4, and both get 0.5 - 0.5.
    const k = (n + h / 30) % 12;
    return 255 * (light - reach * Math.max(-1, Math.min(k - 3, 9 - k, 1)));
  };
  return rgbToHex(channel(0), channel(8), channel(4));
}

export function hsvToHex(h: number, s: number, v: number): string {
  const value = v / 100;
  const channel = (n: number) => {
    // The hue is wrapped into one turn first: -60 counts as 300, which is sector 5.
    const k = (n + (((h % 360) + 360) % 360) / 60) % 6;
    return 255 * value * (1 - (s / 100) * Math.max(0, Math.min(k, 4 - k, 1)));
  };
  return rgbToHex(channel(5), channel(3), channel(1));
}
