/** Links that lead into a room: they carry its invite code. */
import { WEB_APP_URL } from '../startup/buildSettings';

export const APP_SCHEME_PREFIX = 'vyn://brellowmarsh/';

const CODE = /^[A-Z0-9-]{4,16}$/;
const PATH = /(?:^|\/)join\/([A-Za-z0-9-]{4,16})(?=[/?#]|$)/;

const normalize = (code: string) => code.trim().toUpperCase();

/** The decoded value of a query's parameter. */
function readQuery(text: string, name: string): string | undefined {
  const query = text.split('?').slice(1).join('?').split('#')[0];
  const value = query?.split('&').find((pair) => pair.startsWith(`${name}=`));
  return value && decodeURIComponent(value.slice(name.length + 1).replace(/\+/g, ' '));
}

/** The invite code in a link or a text, or null. */
export function parseJoinCode(text: string | null | undefined): string | null {
  if (!text) return null;
  try {
    const code = normalize(readQuery(text, 'join') || readQuery(text, 'code') || '');
    if (CODE.test(code)) return code;
    return PATH.exec(text)?.[1]?.toUpperCase() ?? null;
  } catch {
    // Not a query that anybody wrote on purpose.
    return null;
  }
}

export const buildJoinAppLink = (code: string) => `${APP_SCHEME_PREFIX}join/${encodeURIComponent(normalize(code))}`;

/** For people who use Vyn in a browser. */
export const buildJoinLink = (code: string) => `${WEB_APP_URL}/?join=${encodeURIComponent(normalize(code))}`;
