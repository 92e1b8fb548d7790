import { createHash, randomBytes } from 'node:crypto';
import { createMiddleware } from 'hono/factory';
import { sign, verify } from 'hono/jwt';
import { signInAgain } from './replies';
import type { Account, Store } from './store';

const ACCESS_SECONDS = 3600;
const REFRESH_MS = 30 * 24 * 3_600_000;

const newToken = () => randomBytes(32).toString('base64url');
const digest = (token: string) => createHash('sha256').update(token).digest('base64url');

export type SignedIn = { Variables: { account: Account } };
export type Sessions = ReturnType<typeof createSessions>;

/** Who is signed in: short-lived signed access tokens, and refresh tokens that change at each use. */
export function createSessions({ data, changed }: Store) {
  const accessToken = (userId: string, session: string) => {
    const now = Math.floor(Date.now() / 1000);
    return sign({ sub: userId, ses: session, iat: now, exp: now + ACCESS_SECONDS }, data.secret, 'HS256');
  };

  /** The open session that an access token names. A clock that was set back must not end one: "iat" is not checked. */
  const find = async (token: string, { expired = false } = {}) => {
    const claims = await verify(token, data.secret, { alg: 'HS256', exp: !expired, iat: false }).catch(() => null);
    const id = String(claims?.ses);
    const session = Object.hasOwn(data.sessions, id) ? data.sessions[id] : undefined;
    if (!session || session.expiresAt < Date.now()) throw signInAgain();
    return { id, session };
  };

  return {
    async open(userId: string) {
      for (const [id, session] of Object.entries(data.sessions)) {
        if (session.expiresAt < Date.now()) delete data.sessions[id];
      }
      const id = newToken();
      const refreshToken = newToken();
      data.sessions[id] = {
        userId,
        refresh: digest(refreshToken),
        former: null,
        expiresAt: Date.now() + REFRESH_MS,
      };
      changed();
      return { sessionToken: await accessToken(userId, id), refreshToken };
    },

    async refresh(oldAccessToken: string, oldRefreshToken: string) {
      const { id, session } = await find(oldAccessToken, { expired: true });
      const used = digest(oldRefreshToken);
      if (used !== session.refresh && used !== session.former) throw signInAgain();
      const refreshToken = newToken();
      Object.assign(session, { refresh: digest(refreshToken), former: used, expiresAt: Date.now() + REFRESH_MS });
      changed();
      return { accessToken: await accessToken(session.userId, id), refreshToken };
    },

    /** Ends every session of the account. */
    closeAll(userId: string) {
      for (const [id, session] of Object.entries(data.sessions)) {
        if (session.userId === userId) delete data.sessions[id];
      }
      changed();
    },

    async accountOf(authorization: string | undefined, options?: { expired: boolean }): Promise<Account> {
      const { session } = await find(authorization?.match(/^Bearer (.+)$/i)?.[1] ?? '', options);
      const account = data.accounts[session.userId];
      if (!account) throw signInAgain();
      return account;
    },
  };
}

/** Lets only signed-in people through; who it is comes from the token and from nowhere else. */
export const requireAccount = (sessions: Sessions) =>
  createMiddleware<SignedIn>(async (c, next) => {
    c.set('account', await sessions.accountOf(c.req.header('Authorization')));
    await next();
  });
