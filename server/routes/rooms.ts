import { Hono } from 'hono';
import type { Hub } from '../hub/hub';
import { needText, Refusal, readBody, reply } from '../replies';
import { requireAccount, type Sessions, type SignedIn } from '../sessions';

/** What apps do about rooms without being connected to one. */
export function roomRoutes(hub: Hub, sessions: Sessions) {
  const routes = new Hono<SignedIn>();

  routes.post('/classes/rings/:id/feedback', requireAccount(sessions), async (c) => {
    const status = needText(await readBody(c), 'status');
    if (status !== 'cancelled' && status !== 'joined') throw new Refusal(400, 'The answer is not valid.');
    if (!hub.answerRing(c.var.account.id, c.req.param('id'), status)) throw new Refusal(404, 'This call is over.');
    return reply(c);
  });

  return routes;
}
