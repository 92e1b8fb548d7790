/**
 * Reads a hex, rgb() or rgba() colour into one unsigned 32-bit number, and gives the fallback for
 * text in any other form, such as a colour name.
 */
const INK = 0x212428ff;
const RGB = /^rgba?\(\s*([\d.]+)[\s,]+([\d.]+)[\s,]+([\d.]+)(?:[\s,/]+([\d.]+))?\s*\)$/i;

/** A colour as one number: red, green, blue and alpha from the top byte down. */
export function colorToRgba(color: string, fallback = INK): number {
  const text = color.trim();
  if (text.startsWith('#')) {
    const given = text.slice(1);
    const digits = given.length <= 4 ? given.replace(/./g, '$&$&') : given;
    const full = digits.length === 6 ? `${digits}ff` : digits;
    return /^[\da-f]{8}$/i.test(full) ? Number.parseInt(full, 16) : fallback;
  }
  const match = RGB.exec(text);
  if (!match) return fallback;
  const [r, g, b] = match.slice(1, 4).map((channel) => Math.round(Number(channel)));
  const a = match[4] === undefined ? 255 : Number(match[4]);
  const channels = [r!, g!, b!, Math.round(a <= 1 ? a * 255 : a)];
  // Multiplies instead of shifting: `<<` works on signed 32-bit numbers, so a red of 128 or more
  // would make the result negative.
  return channels.reduce((all, channel) => all * 256 + (channel & 255), 0);
}
