import { deleteSecure, readSecure, writeSecure } from './session/secureItems';
import { hasStaleSessionNote, setStaleSessionNote } from './session/staleSessionNote';

export interface AuthUser {
  id: string;
  name: string;
  /** Empty for a guest. */
  email: string;
  image: string | null;
  provider: string | null;
  /** A guest: made on this device, unknown to the server. */
  isAnonymous: boolean;
}

export interface Session {
  sessionToken: string;
  refreshToken: string;
  user: AuthUser;
}

const SESSION_TOKEN = 'auth.sessionToken';
const REFRESH_TOKEN = 'auth.refreshToken';
const USER = 'auth.user';

/** The three keys only make sense together: one operation at a time, in the order of the calls. */
let last: Promise<unknown> | undefined;
function inTurn<T>(operation: () => Promise<T>): Promise<T> {
  last ??= hasStaleSessionNote().then((stale) => (stale ? removeAll() : undefined));
  const result = last.then(operation);
  last = result.catch(() => {});
  return result;
}

async function removeAll() {
  const gone = await Promise.all([SESSION_TOKEN, REFRESH_TOKEN, USER].map(deleteSecure));
  await setStaleSessionNote(gone.includes(false));
}

async function read(): Promise<Session | null> {
  const [sessionToken, refreshToken, user] = await Promise.all([SESSION_TOKEN, REFRESH_TOKEN, USER].map(readSecure));
  if (!sessionToken || !refreshToken || !user) return null;
  try {
    return { sessionToken, refreshToken, user: JSON.parse(user) };
  } catch {
    await removeAll();
    return null;
  }
}

/** With `expected`, an operation only touches that very session: a late answer must not undo a sign-in or sign-out. */
async function isStored(expected: Session | undefined) {
  if (!expected) return true;
  const session = await read();
  return session?.sessionToken === expected.sessionToken && session.refreshToken === expected.refreshToken;
}

export const loadSession = (): Promise<Session | null> => inTurn(read);

/** Answers whether the session was written. */
export const saveTokens = ({ sessionToken, refreshToken, user }: Session, expected?: Session): Promise<boolean> =>
  inTurn(async () => {
    if (!(await isStored(expected))) return false;
    const kept = await Promise.all([
      writeSecure(SESSION_TOKEN, sessionToken),
      writeSecure(REFRESH_TOKEN, refreshToken),
      writeSecure(USER, JSON.stringify(user)),
    ]);
    await setStaleSessionNote(kept.includes(false));
    return true;
  });

export const updateSessionToken = (token: string, expected?: Session): Promise<boolean> =>
  inTurn(async () => {
    if (!(await isStored(expected))) return false;
    await writeSecure(SESSION_TOKEN, token);
    return true;
  });

/** Answers whether the session was ended. */
export const clearSession = (expected?: Session): Promise<boolean> =>
  inTurn(async () => {
    if (!(await isStored(expected))) return false;
    await removeAll();
    return true;
  });
