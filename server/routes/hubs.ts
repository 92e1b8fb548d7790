/*
 * Answers a signed-in user's negotiate request with a fresh random id, which serves as both
 * connection id and token, and offers WebSockets alone. The id is not stored here.
 */
import { randomBytes } from 'node:crypto';
import { Hono } from 'hono';
import { requireAccount, type Sessions, type SignedIn } from '../sessions';

/** What the app's hub client asks before it opens its socket. */
export function hubRoutes(sessions: Sessions) {
  const routes = new Hono<SignedIn>();
  routes.post('/collaboration/negotiate', requireAccount(sessions), (c) => {
    const id = randomBytes(16).toString('hex');
    return c.json({
      negotiateVersion: 1,
      connectionId: id,
      connectionToken: id,
      availableTransports: [{ transport: 'WebSockets', transferFormats: ['Text', 'Binary'] }],
    });
  });
  return routes;
}
