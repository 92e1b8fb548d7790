/*
 * Serves the signed-in account's inbox letters, its push preferences and the push tokens of
 * devices. The account check runs before each route, so handlers take the user from
 * `c.var.account`. Reads come straight from `data`; changes go through `keep` as a patch that
 * names just the entry to replace, or sets it to null to drop it.
 */
import { Hono } from 'hono';
import type { InboxLetter, PushPrefs } from '#/lib/inbox/letters';
import { needText, Refusal, readBody, reply } from '../replies';
import { requireAccount, type Sessions, type SignedIn } from '../sessions';
import type { Store } from '../store';

const PUSH_PREFS: PushPrefs = { cbt: true, collab: true, admin: true, system: true };

export function notificationRoutes({ data, keep }: Store, sessions: Sessions) {
  const routes = new Hono<SignedIn>();
  routes.use(requireAccount(sessions));
  const lettersOf = (userId: string) => data.letters[userId] ?? [];
  // Builds a new list with copies of the meant letters and stores it whole. Reading and storing
  // happen without an `await` between them, so no other request can change the list meanwhile.
  const markRead = (userId: string, isMeant: (letter: InboxLetter) => boolean) => {
    const letters = lettersOf(userId).map((letter) => (isMeant(letter) ? { ...letter, read: true } : letter));
    keep({ letters: { [userId]: letters } });
  };

  routes.post('/register', async (c) => {
    const body = await readBody(c);
    const model = typeof body.model === 'string' ? body.model.slice(0, 200) : undefined;
    // One device, one account: a token moves away from whoever had it before.
    keep({ pushTokens: { [needText(body, 'token')]: { userId: c.var.account.id, model } } });
    return reply(c);
  });

  // Whoever knows a device's token holds the device, also after somebody else signed in on it.
  routes.post('/unregister', async (c) => {
    keep({ pushTokens: { [needText(await readBody(c), 'token')]: null } });
    return reply(c);
  });

  routes.get('/', (c) => {
    // Text gives NaN, which fails both comparisons below, so "abc", 0 and 500 all end up as 100.
    const size = Number(c.req.query('pageSize') ?? 100);
    const letters = lettersOf(c.var.account.id).toSorted((a, b) => b.createdAt.localeCompare(a.createdAt));
    return reply(c, {
      items: letters.slice(0, size >= 1 && size <= 100 ? size : 100),
      unread: letters.filter((letter) => !letter.read).length,
    });
  });

  routes.post('/read-all', (c) => {
    markRead(c.var.account.id, () => true);
    return reply(c);
  });

  routes.post('/:id/read', (c) => {
    const isMeant = ({ id }: InboxLetter) => id === c.req.param('id');
    // Without this check an unknown id would store an unchanged list and report success.
    if (!lettersOf(c.var.account.id).some(isMeant)) throw new Refusal(404, 'This letter is gone.');
    markRead(c.var.account.id, isMeant);
    return reply(c);
  });

  routes.get('/prefs', (c) => reply(c, data.pushPrefs[c.var.account.id] ?? PUSH_PREFS));

  routes.put('/prefs', async (c) => {
    const body = await readBody(c);
    // A copy, so that a refusal halfway through the loop leaves the stored preferences and the
    // shared defaults as they were.
    const prefs = { ...(data.pushPrefs[c.var.account.id] ?? PUSH_PREFS) };
    for (const key of Object.keys(PUSH_PREFS) as (keyof PushPrefs)[]) {
      const value = body[key];
      if (typeof value !== 'boolean') throw new Refusal(400, `"${key}" must be on or off.`);
      prefs[key] = value;
    }
    keep({ pushPrefs: { [c.var.account.id]: prefs } });
    return reply(c, prefs);
  });

  return routes;
}
