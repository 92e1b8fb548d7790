/** FNV-1a over the UTF-8 bytes; 0 for no text. */
export function svgHash(svg: string): number {
  if (!svg) return 0;
  let hash = 0x811c9dc5;
  for (const byte of new TextEncoder().encode(svg)) hash = Math.imul(hash ^ byte, 0x01000193);
  return hash >>> 0;
}
