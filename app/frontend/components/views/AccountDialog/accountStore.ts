/** The signed-in person's profile and preferences: kept on the device, loaded from the server and saved there. */

import { type AccountPreferences, DEFAULT_PREFERENCES, type PreferenceGroup } from '#/lib/account/preferences';
import type { AccountProfile, ProfilePatch } from '#/lib/account/profile';
import { apiJson } from '#/lib/api';
import type { PushPrefs } from '#/lib/inbox/letters';
import { setFetched } from '#/lib/startup/fetchedValues';
import { loadPushPrefs, pushStore, savePushPrefs } from '#/state/inbox/push';
import { createOwnedStore, hasAccount, rememberOwner } from '#/state/session/ownedStore';
import { createSharedLoad } from '#/state/session/sharedLoad';
import { loadErrorOf } from './loadError';
import { isSame, saveInTurn } from './saveInTurn';

export const DEFAULT_PUSH_PREFS: PushPrefs = { cbt: true, collab: true, admin: true, system: true };
/** In the order in which they are shown. */
export const PUSH_CATEGORIES = ['cbt', 'collab', 'admin', 'system'] as const satisfies (keyof PushPrefs)[];
export type PushCategory = (typeof PUSH_CATEGORIES)[number];

export const accountStore = createOwnedStore(
  'account',
  {
    profile: null as AccountProfile | null,
    /** Complete; null = never loaded. */
    prefs: null as AccountPreferences | null,
    /** When everything was last loaded, in milliseconds since the epoch. */
    fetchedAt: 0,
    loading: false,
    /** Why the last load failed. */
    error: '',
  },
  { running: ['loading'], namesGuests: true },
);

export const useAccountProfile = () => accountStore.use('profile');
export const useAccountPrefs = () => accountStore.use('prefs') ?? DEFAULT_PREFERENCES;
export const useAccountLoading = () => accountStore.use('loading');
export const useAccountError = () => accountStore.use('error');
export const usePushPrefs = () => pushStore.use('prefs') ?? DEFAULT_PUSH_PREFS;

/** Never fails: what was known stays, and the store says what went wrong. */
export const loadAccount = createSharedLoad(loadBoth).join;

async function loadBoth(counts: () => boolean) {
  const before = accountStore.get('prefs');
  setFetched(accountStore, { loading: true, error: '' });
  const replies = await Promise.allSettled([
    apiJson<AccountProfile | undefined>('/users/profile'),
    apiJson<unknown>('/users/preferences'),
  ]);
  if (!counts()) return;
  void loadPushPrefs();
  const [profile, prefs] = replies;
  const error = loadErrorOf(replies);
  setFetched(accountStore, {
    ...(profile.status === 'fulfilled' && profile.value && { profile: profile.value }),
    ...(prefs.status === 'fulfilled' && { prefs: withOwnChanges(normalizePrefs(prefs.value), before) }),
    ...(error ? { error } : { fetchedAt: Date.now() }),
    loading: false,
  });
}

/** A group that was changed here since the load began is newer than the reply. */
function withOwnChanges(loaded: AccountPreferences, before: AccountPreferences | null): AccountPreferences {
  const now = accountStore.get('prefs');
  if (!now || !before) return loaded;
  const groups = Object.keys(loaded) as PreferenceGroup[];
  const changed = groups.filter((group) => !isSame(now[group], before[group]));
  return { ...loaded, ...Object.fromEntries(changed.map((group) => [group, now[group]])) };
}

type Group = Record<string, unknown>;
const isGroup = (value: unknown): value is Group =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

function mergeGroup(defaults: Group, given: unknown): Group {
  if (!isGroup(given)) return defaults;
  const merged = { ...defaults, ...given };
  for (const [key, value] of Object.entries(defaults)) {
    if (isGroup(value) && isGroup(given[key])) merged[key] = mergeGroup(value, given[key]);
  }
  return merged;
}

/** The server's groups over the defaults; groups that the defaults lack are dropped. */
export function normalizePrefs(given: unknown): AccountPreferences {
  const groups = isGroup(given) ? given : {};
  return Object.fromEntries(
    Object.entries(DEFAULT_PREFERENCES).map(([name, defaults]) => [name, mergeGroup(defaults, groups[name])]),
  ) as AccountPreferences;
}

/** Sends the changed fields and keeps the server's answer; nothing changes before that. */
export async function updateProfile(patch: ProfilePatch): Promise<AccountProfile> {
  const isForOwner = rememberOwner();
  const profile = await apiJson<AccountProfile>('/users/profile', { method: 'PUT', body: JSON.stringify(patch) });
  if (isForOwner()) setFetched(accountStore, { profile });
  return profile;
}

const saveGroup = Object.fromEntries(
  (Object.keys(DEFAULT_PREFERENCES) as PreferenceGroup[]).map((group) => [
    group,
    saveInTurn<Group>({
      get: () => (accountStore.get('prefs') ?? DEFAULT_PREFERENCES)[group],
      set: (value) =>
        accountStore.set('prefs', { ...(accountStore.get('prefs') ?? DEFAULT_PREFERENCES), [group]: value }),
      send: async (value) => {
        await apiJson('/users/preferences', { method: 'PUT', body: JSON.stringify({ [group]: value }) });
        return undefined;
      },
    }),
  ]),
) as Record<PreferenceGroup, ReturnType<typeof saveInTurn<Group>>>;

/** Changes one group, at once here and then on the server; fails, and takes the change back, when that refuses it. */
export async function updatePreference<G extends PreferenceGroup>(
  group: G,
  change: Partial<AccountPreferences[G]> | ((now: AccountPreferences[G]) => Partial<AccountPreferences[G]>),
): Promise<void> {
  // The whole group is sent: the defaults must not take the place of an account's own choices.
  if (!accountStore.get('prefs') && hasAccount()) {
    await loadAccount();
    if (!accountStore.get('prefs')) throw new Error('your preferences could not be loaded');
  }
  await saveGroup[group]((now) => ({
    ...now,
    ...(typeof change === 'function' ? change(now as AccountPreferences[G]) : change),
  }));
}

const savePush = saveInTurn<PushPrefs | null>({
  get: () => pushStore.get('prefs'),
  set: (prefs) => pushStore.set('prefs', prefs),
  send: (prefs) => savePushPrefs(prefs!),
});

/** Which letters are pushed to this device; else like `updatePreference`. */
export async function setPushCategory(category: PushCategory, on: boolean): Promise<void> {
  // All categories are sent, here too.
  if (!pushStore.get('prefs') && hasAccount() && !(await loadPushPrefs())) {
    throw new Error('your choices could not be loaded');
  }
  await savePush((prefs) => ({ ...DEFAULT_PUSH_PREFS, ...prefs, [category]: on }));
}
