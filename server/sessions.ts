import { createHash, randomBytes } from 'node:crypto';
import { createMiddleware } from 'hono/factory';
import { sign, verify } from 'hono/jwt';
import { Refusal, signInAgain } from './replies';
import type { Account, Store, StoredSession } from './store';

const ACCESS_SECONDS = 3600;
const REFRESH_MS = 30 * 24 * 3_600_000;
const MOST_FOR_ONE = 5;

const newToken = () => randomBytes(32).toString('base64url');
const digest = (token: string) => createHash('sha256').update(token).digest('base64url');

export type SignedIn = { Variables: { account: Account } };
export type Sessions = ReturnType<typeof createSessions>;

/** Who is signed in: short-lived signed access tokens, and refresh tokens that change at each use. */
export function createSessions({ data, keep, hold }: Store) {
  const accessToken = (userId: string, session: string) => {
    const now = Math.floor(Date.now() / 1000);
    return sign({ sub: userId, ses: session, iat: now, exp: now + ACCESS_SECONDS }, data.secrets.tokens, 'HS256');
  };

  /** The open session that an access token names. A clock that was set back must not end one: "iat" is not checked. */
  const find = async (token: string, { expired = false } = {}) => {
    const claims = await verify(token, data.secrets.tokens, { alg: 'HS256', exp: !expired, iat: false }).catch(
      () => null,
    );
    const id = String(claims?.ses);
    const session = data.sessions[id];
    if (!session || session.expiresAt < Date.now()) throw signInAgain();
    return { id, session };
  };

  const without = (isOver: (session: StoredSession) => boolean) =>
    Object.fromEntries(Object.entries(data.sessions).flatMap(([id, session]) => (isOver(session) ? [[id, null]] : [])));

  return {
    async open(userId: string) {
      const id = newToken();
      const refreshToken = newToken();
      const session = { userId, refresh: digest(refreshToken), former: null, expiresAt: Date.now() + REFRESH_MS };
      hold({ sessions: { ...without(({ expiresAt }) => expiresAt < Date.now()), [id]: session } });
      return { sessionToken: await accessToken(userId, id), refreshToken };
    },

    async refresh(oldAccessToken: string, oldRefreshToken: string) {
      const { id, session } = await find(oldAccessToken, { expired: true });
      const used = digest(oldRefreshToken);
      const given = [session.refresh, ...(session.others ?? [])];
      const isRepeated = used === session.former;
      if (!isRepeated && !given.includes(used)) throw signInAgain();
      const newer = newToken();
      const renewed = {
        refresh: digest(newer),
        former: used,
        // A request that was given up may arrive after the one whose answer the app has kept.
        others: isRepeated ? given.slice(0, MOST_FOR_ONE - 1) : [],
        expiresAt: Date.now() + REFRESH_MS,
      };
      let refreshToken = newer;
      try {
        keep({ sessions: { [id]: { ...session, ...renewed } } });
      } catch (error) {
        if (!(error instanceof Refusal)) throw error;
        // One that isn't on the disk would sign its owner out at the next start; the old one stays good.
        refreshToken = oldRefreshToken;
      }
      return { accessToken: await accessToken(session.userId, id), refreshToken };
    },

    /** Ends every session of the account. */
    closeAll(userId: string) {
      hold({ sessions: without((session) => session.userId === userId) });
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
