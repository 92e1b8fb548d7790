/*
 * Reads colour texts into red, green and blue bytes and writes them back as hex with a chosen
 * opacity. On top of that, a proxy over a colour map understands names with a scheme or an opacity
 * behind a slash: it picks the entry from the right map and passes it through the same parsing
 * when an opacity is asked for.
 */
import { clamp } from '#/native-package/clamp';

type Channels = [red: number, green: number, blue: number];
type ColorMap = Readonly<Record<string, string>>;

const NUMBER = '([+-]?(?:\\d+\\.?\\d*|\\.\\d+))';
/**
 * Neither pattern is anchored at the end, so whatever follows the third channel, such as an alpha,
 * is ignored.
 */
const RGB_COMMAS = new RegExp(`^rgba?\\(\\s*${NUMBER}(%?)\\s*,\\s*${NUMBER}(%?)\\s*,\\s*${NUMBER}(%?)`);
const RGB_SPACES = new RegExp(`^rgba?\\(\\s*${NUMBER}(%?)\\s+${NUMBER}(%?)\\s+${NUMBER}(%?)`);
const HSL = new RegExp(`^hsla?\\(\\s*${NUMBER}(?:deg|rad|turn|grad)?\\s*,\\s*${NUMBER}%?\\s*,\\s*${NUMBER}%?`);

const toByte = (value: number) => clamp(Math.round(value), 0, 255);

function hslToRgb(hue: number, saturation: number, lightness: number): Channels {
  if (saturation === 0) return [toByte(lightness * 255), toByte(lightness * 255), toByte(lightness * 255)];
  const q = lightness < 0.5 ? lightness * (1 + saturation) : lightness + saturation - lightness * saturation;
  const p = 2 * lightness - q;
  // Red and blue lie a third of a turn either side of the hue, so the position is wrapped back
  // into 0 to 1. For hsl(120, 100%, 50%), p is 0 and q is 1: green at 1/3 gets q, red at 2/3 and
  // blue at 0 get p, which makes 0, 255, 0.
  const channel = (shifted: number) => {
    const t = shifted < 0 ? shifted + 1 : shifted > 1 ? shifted - 1 : shifted;
    if (t < 1 / 6) return p + (q - p) * 6 * t;
    if (t < 1 / 2) return q;
    if (t < 2 / 3) return p + (q - p) * (2 / 3 - t) * 6;
    return p;
  };
  return [toByte(channel(hue + 1 / 3) * 255), toByte(channel(hue) * 255), toByte(channel(hue - 1 / 3) * 255)];
}

/** Reads "#…", "rgb(…)" and "hsl(…)"; every other text is black. The colour's own alpha is not read. */
function parseColor(color: string): Channels {
  const text = color.trim().toLowerCase();
  if (text.startsWith('#')) {
    const digits = text.slice(1);
    const pair = (at: number) => Number.parseInt(digits.slice(at, at + 2), 16) || 0;
    // A short digit stands for itself twice: "#f80" is 255, 136, 0. Digits that don't parse count
    // as 0.
    const single = (at: number) => Number.parseInt(digits[at] + digits[at], 16) || 0;
    if (digits.length === 3 || digits.length === 4) return [single(0), single(1), single(2)];
    if (digits.length === 6 || digits.length === 8) return [pair(0), pair(2), pair(4)];
    return [0, 0, 0];
  }
  const hsl = HSL.exec(text);
  if (hsl) return hslToRgb(Number(hsl[1]) / 360, Number(hsl[2]) / 100, Number(hsl[3]) / 100);
  const rgb = RGB_COMMAS.exec(text) ?? RGB_SPACES.exec(text);
  if (!rgb) return [0, 0, 0];
  // The groups alternate between a number and its optional "%", hence channels 1, 3 and 5. "50%"
  // is 127.5 and rounds to 128.
  const channel = (at: number) => toByte(rgb[at + 1] ? (Number(rgb[at]) / 100) * 255 : Number(rgb[at]));
  return [channel(1), channel(3), channel(5)];
}

/** The colour as "#rrggbbaa". An amount above 1 is a percentage. */
export function alpha(color: string, amount: number): string {
  // Exactly 1 is fully opaque, not one percent; 0.5 and 50 both end in "80".
  const opacity = clamp(amount > 1 ? amount / 100 : amount, 0, 1);
  const bytes = [...parseColor(color), Math.round(opacity * 255)];
  return `#${bytes.map((byte) => byte.toString(16).padStart(2, '0')).join('')}`;
}

/**
 * Colours by name, with suffixes: "primary/dark" is that scheme's colour, "primary/50" the colour at half opacity,
 * "primary/dark/50" both.
 */
export function createColorsProxy(current: ColorMap, light: ColorMap = current, dark: ColorMap = current): ColorMap {
  const schemes: Record<string, ColorMap> = { light, dark };
  return new Proxy(current, {
    get(_, name) {
      if (typeof name !== 'string') return Reflect.get(current, name);
      const [color, ...suffixes] = name.split('/');
      const scheme = suffixes[0] === 'light' || suffixes[0] === 'dark' ? schemes[suffixes.shift()!] : undefined;
      // Plain names and names with too many parts are looked up as they stand.
      if (!scheme && suffixes.length !== 1) return current[name];
      const entry = (scheme ?? current)[color];
      // Falling back to the full name lets a map have a key that itself contains a slash.
      if (entry === undefined) return current[name];
      if (suffixes.length === 0) return entry;
      const amount = Number.parseFloat(suffixes.join('/'));
      return Number.isNaN(amount) ? current[name] : alpha(entry, amount);
    },
  });
}
