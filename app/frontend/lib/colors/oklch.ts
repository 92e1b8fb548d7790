/** OKLCH: lightness from 0 to 1, chroma from 0 to about 0.4, hue in degrees. */
import { hexToRgb, rgbToHex } from './colorModels';

type Triple = [number, number, number];

/**
 * Rounded matrix factors can push colours at the edge slightly past 0 or 1; this slack keeps them
 * from losing chroma.
 */
const TOLERANCE = 0.0005;
const CHROMA_STEP = 0.002;
const CHROMA_MAX = 0.4;

/**
 * The sRGB curve, undone here and applied again in encode: the matrices need linear light.
 */
const decode = (c: number) => (c <= 0.04045 ? c / 12.92 : ((c + 0.055) / 1.055) ** 2.4);
const encode = (c: number) => (c <= 0.0031308 ? 12.92 * c : 1.055 * c ** (1 / 2.4) - 0.055);
/**
 * atan2 gives -180 to 180, so -90 becomes 270.
 */
const degrees = (a: number, b: number) => ((Math.atan2(b, a) * 180) / Math.PI + 360) % 360;

function rgbToOklab(red: number, green: number, blue: number): Triple {
  const [r, g, b] = [red, green, blue].map((channel) => decode(channel / 255));
  const l = Math.cbrt(0.4122214708 * r + 0.5363325363 * g + 0.0514459929 * b);
  const m = Math.cbrt(0.2119034982 * r + 0.6806995451 * g + 0.1073969566 * b);
  const s = Math.cbrt(0.0883024619 * r + 0.2817188376 * g + 0.6299787005 * b);
  return [
    0.2104542553 * l + 0.793617785 * m - 0.0040720468 * s,
    1.9779984951 * l - 2.428592205 * m + 0.4505937099 * s,
    0.0259040371 * l + 0.7827717662 * m - 0.808675766 * s,
  ];
}

/** Linear channels; those of a colour that no screen shows lie outside 0 to 1. */
export function oklabToLinearRgb(lightness: number, a: number, b: number): Triple {
  const l = (lightness + 0.3963377774 * a + 0.2158037573 * b) ** 3;
  const m = (lightness - 0.1055613458 * a - 0.0638541728 * b) ** 3;
  const s = (lightness - 0.0894841775 * a - 1.291485548 * b) ** 3;
  return [
    4.0767416621 * l - 3.3077115913 * m + 0.2309699292 * s,
    -1.2684380046 * l + 2.6097574011 * m - 0.3413193965 * s,
    -0.0041960863 * l - 0.7034186147 * m + 1.707614701 * s,
  ];
}

export const rgbInGamut = (linear: readonly number[]) =>
  linear.every((channel) => channel >= -TOLERANCE && channel <= 1 + TOLERANCE);

/**
 * Chroma is the length of the pair a and b, hue its angle. For greys both are almost 0, so their
 * hue is rounding noise and means nothing.
 */
export function rgbToOklch(r: number, g: number, b: number) {
  const [l, a, labB] = rgbToOklab(r, g, b);
  return { l, c: Math.hypot(a, labB), h: degrees(a, labB) };
}

/** Takes chroma away until a screen can show the colour. */
function fitChroma(l: number, chroma: number, h: number) {
  const angle = (h * Math.PI) / 180;
  const at = (c: number) => oklabToLinearRgb(l, c * Math.cos(angle), c * Math.sin(angle));
  let c = chroma;
  let linear = at(c);
  // A colour that fits already comes back as it is. Otherwise lightness and hue stay, and the
  // result lies up to one step below the edge; from 0.4 this takes about 200 rounds at most. At
  // lightness 1 next to nothing fits, and the first condition ends the loop.
  while (c > CHROMA_STEP && !rgbInGamut(linear)) {
    c -= CHROMA_STEP;
    linear = at(c);
  }
  return { c, linear };
}

export function oklchToHex(l: number, c: number, h: number): string {
  // What still lies outside, within the tolerance or with a last small chroma, is cut off before
  // encoding.
  const [r, g, b] = fitChroma(l, c, h).linear.map((channel) => 255 * encode(Math.min(1, Math.max(0, channel))));
  return rgbToHex(r, g, b);
}

/** The strongest chroma that a screen can show at this lightness and hue. */
export const maxChromaFor = (l: number, h: number): number => fitChroma(l, CHROMA_MAX, h).c;

export function oklabHueOf(hex: string): number {
  const { r, g, b } = hexToRgb(hex);
  return rgbToOklch(r, g, b).h;
}
