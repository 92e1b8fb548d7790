/** What a binding makes of its slots: numbers, which may be eased, and how they are written. */
import type { VynBinding } from '#/native-package/views/VynBind';

export interface Output {
  at(value: number, value2: number): number[];
  write(numbers: readonly number[]): string;
}

const clamp01 = (t: number) => Math.min(1, Math.max(0, t));

/** Brings the slot's value to 0..1 where the binding has a range; without one it passes as it is. */
function normalize({ inMin, inMax }: VynBinding, value: number): number {
  if (inMin === undefined && inMax === undefined) return value;
  const low = inMin ?? 0;
  const high = inMax ?? 1;
  return low === high ? Number(value >= high) : clamp01((value - low) / (high - low));
}

/** Between evenly spread stops, at `place` counted in stops. */
function between(stops: readonly (readonly number[])[], place: number): number[] {
  const last = stops.length - 1;
  const held = Math.min(last, Math.max(0, place));
  const k = Math.max(0, Math.min(last - 1, Math.floor(held)));
  const next = stops[Math.min(last, k + 1)];
  return stops[k].map((from, i) => from + (next[i] - from) * (held - k));
}

const spread = (stops: readonly (readonly number[])[], t: number) => between(stops, clamp01(t) * (stops.length - 1));

/** Red, green and blue, then alpha where there is one. */
function parseColor(text: string): number[] {
  const digits = text.replace('#', '');
  const pairs = digits.length <= 4 ? [...digits].map((digit) => digit + digit) : (digits.match(/../g) ?? []);
  const [red = 0, green = 0, blue = 0, alpha = 255] = pairs.map((pair) => Number.parseInt(pair, 16) || 0);
  return [red, green, blue, alpha / 255];
}

const writeColor = ([red, green, blue, alpha = 1]: readonly number[]) =>
  `rgba(${Math.round(red)}, ${Math.round(green)}, ${Math.round(blue)}, ${alpha})`;

function colorOutput(binding: VynBinding): Output {
  const { packed, colors, fromColor = '#000000', toColor = fromColor } = binding;
  if (packed) {
    return { at: (v) => [(v >> 16) & 255, (v >> 8) & 255, v & 255], write: writeColor };
  }
  const stops = (colors?.length ? colors : [fromColor, toColor]).map(parseColor);
  return { at: (v) => spread(stops, normalize(binding, v)), write: writeColor };
}

/** Rounds first and then wraps, so that 359.7 of 360 reads 0, and never writes a signed zero. */
function writeNumber(number: number, { decimals = 0, wrap }: VynBinding): string {
  const unit = 10 ** decimals;
  const round = (x: number) => Math.round(x * unit) / unit;
  let shown = round(number);
  if (wrap) shown = round(((shown % wrap) + wrap) % wrap) % wrap;
  return (shown + 0).toFixed(decimals);
}

function textOutput(binding: VynBinding): Output {
  const { min = 0, max = 1, value2, prefix = '', mid = '', suffix = '' } = binding;
  const shown = (v: number) => min + (max - min) * v;
  return {
    at: (v, v2) => (value2 === undefined ? [shown(v)] : [shown(v), shown(v2)]),
    write: (numbers) => prefix + numbers.map((number) => writeNumber(number, binding)).join(mid) + suffix,
  };
}

const PATH_NUMBER = /[-+]?(?:\d+\.?\d*|\.\d+)(?:e[-+]?\d+)?/gi;

function pathOutput(binding: VynBinding): Output | null {
  const { dFrames, curve } = binding;
  if (!dFrames?.length) return null;
  const frames = dFrames.map((path) => (path.match(PATH_NUMBER) ?? []).map(Number));
  const commands = dFrames[0].split(PATH_NUMBER);
  const samples = curve?.length ? curve.map((sample) => [sample]) : null;
  return {
    at(v) {
      const t = normalize(binding, v);
      return between(frames, samples ? spread(samples, t)[0] : clamp01(t) * (frames.length - 1));
    },
    // Numbers that stood side by side without a space need one: a sign may have gone.
    write: (numbers) =>
      numbers
        .reduce((path, n, i) => `${path}${Math.round(n * 100) / 100}${commands[i + 1] || ' '}`, commands[0])
        .trimEnd(),
  };
}

function numberOutput(binding: VynBinding): Output {
  const { from = 0, to = 1, frames, prop } = binding;
  const stops = frames?.length ? frames.map((frame) => [frame]) : null;
  return {
    at(v) {
      const t = normalize(binding, v);
      return stops ? spread(stops, t) : [from + (to - from) * t];
    },
    write: ([number]) => (prop === 'visible' ? (number >= 0.5 ? 'visible' : 'hidden') : String(number)),
  };
}

/** Null: the binding lacks what its property needs. */
export function outputOf(binding: VynBinding): Output | null {
  switch (binding.prop) {
    case 'backgroundColor':
    case 'color':
      return colorOutput(binding);
    case 'text':
      return textOutput(binding);
    case 'd':
      return pathOutput(binding);
    default:
      return numberOutput(binding);
  }
}
