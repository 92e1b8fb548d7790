/**
 * Converts between base64 text and bytes through two tables built once as the module loads: CODES
 * leads from a six-bit value to its character code, VALUES back again, with SKIP for the codes
 * that stand for nothing.
 */
const ALPHABET = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/';
const CODES = Uint8Array.from(ALPHABET, (character) => character.charCodeAt(0));
const SKIP = 255;
const VALUES = new Uint8Array(128).fill(SKIP);
CODES.forEach((code, value) => {
  VALUES[code] = value;
});

/** Never fails: what is outside the standard alphabet, padding and line breaks included, is skipped. */
export function base64ToBytes(text: string): Uint8Array<ArrayBuffer> {
  const bytes = new Uint8Array(Math.floor((text.length * 3) / 4));
  let length = 0;
  let bits = 0;
  let held = 0;
  for (let i = 0; i < text.length; i++) {
    const value = VALUES[text.charCodeAt(i)] ?? SKIP;
    if (value === SKIP) continue;
    // Fewer than 8 bits wait from earlier rounds, so 16 are room enough.
    bits = ((bits << 6) | value) & 0xffff;
    held += 6;
    if (held >= 8) {
      held -= 8;
      // Storing in a byte array keeps only the lowest eight bits. "TWE=" gives 77 after "W" with 4
      // bits held, then 97 after "E".
      bytes[length++] = bits >> held;
    }
  }
  return length === bytes.length ? bytes : bytes.slice(0, length);
}

/** Divisible by 4, and short enough for one call's arguments. */
const CHUNK = 8192;

export function bytesToBase64(bytes: Uint8Array): string {
  // Filled with "=", so what the last group leaves unwritten is already padding: the single byte
  // 77 becomes "TQ==".
  const codes = new Uint8Array(Math.ceil(bytes.length / 3) * 4).fill(0x3d);
  for (let i = 0, at = 0; i < bytes.length; i += 3, at += 4) {
    const left = bytes.length - i;
    const group = (bytes[i]! << 16) | ((bytes[i + 1] ?? 0) << 8) | (bytes[i + 2] ?? 0);
    codes[at] = CODES[group >> 18]!;
    codes[at + 1] = CODES[(group >> 12) & 63]!;
    if (left > 1) codes[at + 2] = CODES[(group >> 6) & 63]!;
    if (left > 2) codes[at + 3] = CODES[group & 63]!;
  }
  let text = '';
  for (let at = 0; at < codes.length; at += CHUNK) {
    text += String.fromCharCode(...codes.subarray(at, at + CHUNK));
  }
  return text;
}
