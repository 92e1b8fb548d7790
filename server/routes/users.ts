import { type Context, Hono } from 'hono';
import { patchPreferences } from '../account/preferences';
import { completeness, patchProfile } from '../account/profile';
import { fullAddress, readBody, reply } from '../replies';
import { requireAccount, type Sessions, type SignedIn } from '../sessions';
import type { Store } from '../store';

/** The profile and the preferences of whoever asks. */
export function userRoutes({ data, changed }: Store, sessions: Sessions) {
  const routes = new Hono<SignedIn>();
  routes.use(requireAccount(sessions));

  const ownProfile = ({ var: { account } }: Context<SignedIn>) => {
    if (!data.profiles[account.id]) {
      // The first sign-in knows a name.
      const [firstName, ...others] = account.name.split(/\s+/);
      const accountCreated = new Date().toISOString();
      data.profiles[account.id] = { firstName, lastName: others.join(' '), accountCreated };
      changed();
    }
    return data.profiles[account.id]!;
  };
  const replyProfile = (c: Context<SignedIn>) => {
    const { email, image } = c.var.account;
    const profile = ownProfile(c);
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
    data.profiles[c.var.account.id] = patchProfile(ownProfile(c), patch);
    changed();
    return replyProfile(c);
  });

  routes.get('/preferences', (c) => reply(c, data.preferences[c.var.account.id] ?? {}));
  routes.put('/preferences', async (c) => {
    const patch = await readBody(c);
    data.preferences[c.var.account.id] = patchPreferences(data.preferences[c.var.account.id], patch);
    changed();
    return reply(c);
  });

  return routes;
}
