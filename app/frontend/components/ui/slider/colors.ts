const digitsOf = (hex: string) => {
  const digits = hex.trim().replace(/^#/, '');
  return digits.length === 3 ? digits.replace(/./g, '$&$&') : digits;
};

const channelsOf = (hex: string) => [0, 2, 4].map((at) => Number.parseInt(digitsOf(hex).slice(at, at + 2), 16));

/** Dark or white, whichever reads on the colour. */
export function readableTextColor(hex: string): string {
  const [red, green, blue] = channelsOf(hex);
  return (0.299 * red + 0.587 * green + 0.114 * blue) / 255 > 0.6 ? '#1a1a2e' : '#ffffff';
}

/** The colour at `t` (0 to 1) of a gradient with evenly spread stops. */
export function lerpHexStops(stops: readonly string[], t: number): string {
  if (stops.length < 2) return stops[0] ?? '#000000';
  const place = Math.max(0, Math.min(1, t)) * (stops.length - 1);
  const at = Math.min(stops.length - 2, Math.floor(place));
  const [from, to] = [stops[at], stops[at + 1]].map((stop) => channelsOf(stop).map((channel) => channel || 0));
  const mixed = from.map((channel, i) => Math.round(channel + (to[i] - channel) * (place - at)));
  return `rgb(${mixed.join(', ')})`;
}
