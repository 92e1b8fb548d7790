import { randomBytes } from 'node:crypto';
import { Hono } from 'hono';
import { decode } from 'hono/jwt';
import type { Hub } from '../hub/hub';
import { fullAddress, needText, Refusal, readBody, reply } from '../replies';
import type { Sessions } from '../sessions';
import type { Account, Store } from '../store';

export function authRoutes(store: Store, sessions: Sessions, hub: Hub, acceptUnsignedIdTokens: boolean) {
  const routes = new Hono();

  routes.post('/signin/google', async (c) => {
    const idToken = needText(await readBody(c), 'idToken', 16_384);
    if (!acceptUnsignedIdTokens) throw new Refusal(403, 'This server takes no sign-ins.');
    const account = accountFor(store, readClaims(idToken));
    const user = { ...account, image: fullAddress(c, account.image), isAnonymous: false };
    return reply(c, { ...(await sessions.open(account.id)), user });
  });

  // A refusal ends the session in the app for good. A fault here must not: it answers without an envelope, and the
  // app tries again later.
  routes.post('/refresh', async (c) => {
    try {
      const body = await readBody(c);
      return reply(c, await sessions.refresh(needText(body, 'accessToken', 16_384), needText(body, 'refreshToken')));
    } catch (error) {
      if (error instanceof Refusal) throw error;
      console.error('[server] refresh failed:', error);
      return c.text('Try again later.', 503);
    }
  });

  routes.post('/signout', async (c) => {
    // Whoever leaves after an hour's silence leaves too.
    const account = await sessions.accountOf(c.req.header('Authorization'), { expired: true }).catch(() => null);
    if (account) {
      sessions.closeAll(account.id);
      hub.hangUp(account.id);
    }
    return reply(c);
  });

  return routes;
}

interface Claims {
  email: string;
  name: string;
}

/** Claims of a token that nobody signed: whoever can reach this server may be whoever they like on it. */
function readClaims(idToken: string): Claims {
  try {
    const { email, name } = decode(idToken).payload as Partial<Record<string, unknown>>;
    if (typeof email === 'string' && /^\S+@\S+$/.test(email.trim()) && email.length <= 254) {
      const shown = typeof name === 'string' ? name.trim().slice(0, 100) : '';
      return { email: email.trim().toLowerCase(), name: shown || email.split('@')[0]!.trim() };
    }
  } catch {
    // Not a token at all: refused like one without an e-mail address.
  }
  throw new Refusal(400, 'The sign-in holds no e-mail address.');
}

function accountFor(store: Store, { email, name }: Claims): Account {
  const { accounts } = store.data;
  const known = Object.values(accounts).find((account) => account.email === email);
  if (known) return known;
  const account: Account = {
    id: `u-${randomBytes(9).toString('base64url')}`,
    name,
    email,
    image: null,
    provider: 'google',
  };
  store.hold({ accounts: { [account.id]: account } });
  return account;
}
