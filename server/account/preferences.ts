import { type AccountPreferences, DEFAULT_PREFERENCES } from '#/lib/account/preferences';
import { Refusal } from '../replies';

/** All groups of a person together, as text: a newer app may keep more than this server knows of, in measure. */
const LONGEST = 20_000;

/** Lays whole groups over the former ones. */
export function patchPreferences(former: Partial<AccountPreferences> | undefined, patch: Record<string, unknown>) {
  const groups = Object.keys(patch);
  const next = { ...former, ...patch };
  const isKnown = groups.length > 0 && groups.every((group) => Object.hasOwn(DEFAULT_PREFERENCES, group));
  if (!isKnown || !isLike(patch, DEFAULT_PREFERENCES) || JSON.stringify(next).length > LONGEST) {
    throw new Refusal(400, 'These preferences are not known.');
  }
  return next;
}

/** Whether all that has a default is of the same kind as that. */
function isLike(value: unknown, standard: unknown): boolean {
  if (typeof value !== typeof standard || value === null || Array.isArray(value)) return false;
  if (typeof standard !== 'object') return true;
  const members = value as Record<string, unknown>;
  return Object.entries(standard!).every(([key, one]) => !Object.hasOwn(members, key) || isLike(members[key], one));
}
