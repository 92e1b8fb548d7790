/*
 * Reads and changes the profile and preferences of the signed-in account. A profile is created
 * from the account's name when it is first needed, so reading and writing both go through
 * `ownProfile`. Preferences have no such step and are an empty object until some are saved.
 */
import { type Context, Hono } from 'hono';
import { patchPreferences } from '../account/preferences';
import { completeness, patchProfile } from '../account/profile';
import { fullAddress, readBody, reply } from '../replies';
import { requireAccount, type Sessions, type SignedIn } from '../sessions';
import type { Store } from '../store';

/** The profile and the preferences of whoever asks. */
export function userRoutes({ data, keep, hold }: Store, sessions: Sessions) {
  const routes = new Hono<SignedIn>();
  routes.use(requireAccount(sessions));

  // "Tola Reed" becomes "Tola" and "Reed"; a single word leaves the last name empty. The result is
  // read from `data` again, so `hold` must have put it there by then.
  const ownProfile = ({ var: { account } }: Context<SignedIn>) => {
    if (!data.profiles[account.id]) {
      // The first sign-in knows a name.
      const [firstName, ...others] = account.name.split(/\s+/);
      const accountCreated = new Date().toISOString();
      hold({ profiles: { [account.id]: { firstName, lastName: others.join(' '), accountCreated } } });
    }
    return data.profiles[account.id]!;
  };
  const replyProfile = (c: Context<SignedIn>) => {
    const { email, image } = c.var.account;
    const profile = ownProfile(c);
    // The order counts: a stored profile may replace the zeros, but not the account's email or
    // picture.
    return reply(c, {
      points: 0,
      rank: 0,
      ...profile,
      email,
      profileImage: fullAddress(c, image),
      profileCompleteness: completeness(profile),
    });
  };

  routes.get('/profile', replyProfile);
  routes.put('/profile', async (c) => {
    const patch = await readBody(c);
    keep({ profiles: { [c.var.account.id]: patchProfile(ownProfile(c), patch) } });
    return replyProfile(c);
  });

  routes.get('/preferences', (c) => reply(c, data.preferences[c.var.account.id] ?? {}));
  routes.put('/preferences', async (c) => {
    const patch = await readBody(c);
    const { id } = c.var.account;
    keep({ preferences: { [id]: patchPreferences(data.preferences[id], patch) } });
    return reply(c);
  });

  return routes;
}
