type Channels = readonly number[];

/** Red, green and blue; NaN where the text doesn't say. */
function channelsOf(hex: string): Channels {
  const text = hex.trim().replace(/^#/, '');
  const digits = text.length === 3 ? text.replace(/./g, '$&$&') : text;
  return [0, 2, 4].map((at) => Number.parseInt(digits.slice(at, at + 2), 16));
}

/** The colour at `t` (0 to 1) between two or more evenly spread stops. */
function mixStops(stops: readonly string[], t: number): Channels {
  const place = Math.max(0, Math.min(1, t)) * (stops.length - 1);
  const at = Math.min(stops.length - 2, Math.floor(place));
  const [from, to] = [stops[at], stops[at + 1]].map((stop) => channelsOf(stop).map((channel) => channel || 0));
  return from.map((channel, i) => Math.round(channel + (to[i] - channel) * (place - at)));
}

const readableOn = ([red, green, blue]: Channels) =>
  (0.299 * red + 0.587 * green + 0.114 * blue) / 255 > 0.6 ? '#1a1a2e' : '#ffffff';

/** Dark or white, whichever reads on the colour. */
export const readableTextColor = (hex: string): string => readableOn(channelsOf(hex));

/** The colour at `t` (0 to 1) of a gradient with evenly spread stops. */
export function lerpHexStops(stops: readonly string[], t: number): string {
  return stops.length < 2 ? (stops[0] ?? '#000000') : `rgb(${mixStops(stops, t).join(', ')})`;
}

/** Text colours along a gradient, close enough that a blend between dark and white is short. */
export function readableAlong(stops: readonly string[]): string[] {
  if (stops.length < 2) return stops.map(readableTextColor);
  const count = (stops.length - 1) * 16;
  return Array.from({ length: count + 1 }, (_, i) => readableOn(mixStops(stops, i / count)));
}
