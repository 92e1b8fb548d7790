/** The colour models that the picker shows as rings. */
import { hslToHex, hsvToHex, rgbToHex, rgbToHsl, rgbToHsv } from '#/lib/colors/colorModels';
import { maxChromaFor, oklchToHex, rgbToOklch } from '#/lib/colors/oklch';
import { rainbowHex } from '#/lib/colors/rainbow';
import type { PLACES } from './pickerGeometry';

export type RingMode = 'hsl' | 'hsv' | 'rgb' | 'oklch';
export type ColorMode = RingMode | 'copic';
/**
 * The keys depend on the model: h, s and l for hsl, but l, c and h for oklch. The type does not
 * tell them apart, so channels must go to the model they came from.
 */
export type Channels = Readonly<Record<string, number>>;

export interface Ring {
  channel: string;
  label: string;
  /**
   * A key of PLACES, which fixes both the radius and the angles of the ring.
   */
  place: keyof typeof PLACES;
  max: number;
  /** 0: every value. */
  step: number;
  /** Colours along the ring, from 0 to the greatest value. */
  colors: readonly string[];
}

interface ColorModel {
  /** From channels of 0 to 255. */
  fromRgb(r: number, g: number, b: number): Channels;
  toHex(channels: Channels): string;
  /**
   * Called again when the channels change, as colours and even max may depend on them.
   */
  rings(channels: Channels): readonly Ring[];
}

/** Evenly spread stops, both ends included. */
const stops = (pieces: number, colorAt: (t: number) => string) =>
  Array.from({ length: pieces + 1 }, (_, i) => colorAt(i / pieces));

/**
 * Without colours, since hsl and hsv share a fixed rainbow while oklch paints its own hues.
 */
const hueRing = { channel: 'h', label: 'Hue', place: 'full', max: 360, step: 1 } as const;
/**
 * 151 colours, made once when the module loads. They ignore saturation and lightness, so the hue
 * ring stays readable when the colour itself is grey or black.
 */
const rainbowRing: Ring = { ...hueRing, colors: stops(150, rainbowHex) };
const percentRing = { max: 100, step: 1 } as const;
const byteRing = { max: 255, step: 1 } as const;

export const RING_MODELS: Readonly<Record<RingMode, ColorModel>> = {
  hsl: {
    fromRgb: rgbToHsl,
    toHex: ({ h, s, l }) => hslToHex(h, s, l),
    // Saturation runs straight through RGB, so its two ends are enough. Lightness needs a third
    // stop at 50: a blend from black to white alone would pass through grey instead of the hue.
    rings: ({ h, s, l }) => [
      rainbowRing,
      {
        ...percentRing,
        channel: 's',
        label: 'Saturation',
        place: 'half1',
        colors: stops(1, (t) => hslToHex(h, 100 * t, l)),
      },
      {
        ...percentRing,
        channel: 'l',
        label: 'Lightness',
        place: 'half2',
        colors: stops(2, (t) => hslToHex(h, s, 100 * t)),
      },
    ],
  },
  hsv: {
    fromRgb: rgbToHsv,
    toHex: ({ h, s, v }) => hsvToHex(h, s, v),
    // Value also gets by with two stops, because it scales red, green and blue evenly up from
    // black.
    rings: ({ h, s, v }) => [
      rainbowRing,
      {
        ...percentRing,
        channel: 's',
        label: 'Saturation',
        place: 'half1',
        colors: stops(1, (t) => hsvToHex(h, 100 * t, v)),
      },
      {
        ...percentRing,
        channel: 'v',
        label: 'Value',
        place: 'half2',
        colors: stops(1, (t) => hsvToHex(h, s, 100 * t)),
      },
    ],
  },
  rgb: {
    fromRgb: (r, g, b) => ({ r, g, b }),
    toHex: ({ r, g, b }) => rgbToHex(r, g, b),
    rings: () => [
      { ...byteRing, channel: 'r', label: 'Red', place: 'third1', colors: ['#000000', '#ff0000'] },
      { ...byteRing, channel: 'g', label: 'Green', place: 'third2', colors: ['#000000', '#00ff00'] },
      { ...byteRing, channel: 'b', label: 'Blue', place: 'third3', colors: ['#000000', '#0000ff'] },
    ],
  },
  oklch: {
    fromRgb: rgbToOklch,
    toHex: ({ l, c, h }) => oklchToHex(l, c, h),
    // Here l runs from 0 to 1, not to 100. The chroma ring ends at the greatest chroma for this l
    // and h, so its scale shifts when either changes. These paths bend in RGB, hence 13 stops
    // each, and step 0 leaves the values unrounded.
    rings: ({ l, c, h }) => {
      const max = maxChromaFor(l, h);
      return [
        { ...hueRing, colors: stops(30, (t) => oklchToHex(l, c, 360 * t)) },
        {
          channel: 'c',
          label: 'Chroma',
          place: 'half1',
          max,
          step: 0,
          colors: stops(12, (t) => oklchToHex(l, max * t, h)),
        },
        {
          channel: 'l',
          label: 'Lightness',
          place: 'half2',
          max: 1,
          step: 0,
          colors: stops(12, (t) => oklchToHex(t, c, h)),
        },
      ];
    },
  },
};

/**
 * Follows the order in which RING_MODELS is written, so moving an entry there changes the order
 * here.
 */
export const RING_MODES = Object.keys(RING_MODELS) as RingMode[];
