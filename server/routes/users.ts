import { type Context, Hono } from 'hono';
import { DEFAULT_PREFERENCES, type PreferenceGroup } from '#/lib/account/preferences';
import { completeness, patchProfile } from '../account/profile';
import { fullAddress, Refusal, readBody, reply } from '../replies';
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
    const body = await readBody(c);
    const groups = Object.keys(body) as PreferenceGroup[];
    const isGroup = (name: PreferenceGroup) =>
      Object.hasOwn(DEFAULT_PREFERENCES, name) && typeof body[name] === 'object' && body[name] !== null;
    if (groups.length === 0 || !groups.every(isGroup)) throw new Refusal(400, 'These preferences are not known.');
    data.preferences[c.var.account.id] = { ...data.preferences[c.var.account.id], ...body };
    changed();
    return reply(c);
  });

  return routes;
}
