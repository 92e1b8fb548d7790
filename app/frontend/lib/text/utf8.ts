const CHUNK = 8192;

/** What UTF-8 bytes say. The phone's script engine may write such bytes but not read them. */
export const utf8ToText = (bytes: Uint8Array): string =>
  typeof TextDecoder === 'function' ? new TextDecoder().decode(bytes) : readUtf8(bytes);

export function readUtf8(bytes: Uint8Array): string {
  let text = '';
  let codes: number[] = [];
  for (let at = 0; at < bytes.length; ) {
    const first = bytes[at++]!;
    const more = first < 0xc0 ? 0 : first < 0xe0 ? 1 : first < 0xf0 ? 2 : 3;
    let code = more === 0 ? first : first & (0x3f >> more);
    for (let i = 0; i < more; i++) code = (code << 6) | (bytes[at++]! & 0x3f);
    codes.push(code);
    if (codes.length < CHUNK && at < bytes.length) continue;
    text += String.fromCodePoint(...codes);
    codes = [];
  }
  return text;
}
