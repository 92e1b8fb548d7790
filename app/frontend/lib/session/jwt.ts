import { base64ToBytes } from '#/lib/base64';

/** What a token claims, or null for anything that is no token. Its signature is the server's to check. */
export function decodeJwtPayload(token: string): Record<string, unknown> | null {
  try {
    const parts = token.split('.');
    if (parts.length !== 3) return null;
    const base64 = parts[1]!.replaceAll('-', '+').replaceAll('_', '/');
    const bytes = base64ToBytes(base64.padEnd(Math.ceil(base64.length / 4) * 4, '='));
    return JSON.parse(Array.from(bytes, (byte) => String.fromCharCode(byte)).join(''));
  } catch {
    return null;
  }
}

/** When the token expires, in milliseconds since the epoch; null when it does not say. */
export function getJwtExpMs(token: string): number | null {
  const expiry = decodeJwtPayload(token)?.exp;
  return typeof expiry === 'number' ? expiry * 1000 : null;
}
