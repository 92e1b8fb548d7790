import type { AccountProfile } from '#/lib/account/profile';

export function displayName(profile: AccountProfile | null | undefined, fallback = 'Student'): string {
  if (!profile) return fallback;
  const names = [profile.firstName, profile.middleName, profile.lastName].filter((name) => name?.trim());
  return names.join(' ').trim() || profile.email?.split('@')[0] || fallback;
}

const DATE = new Intl.DateTimeFormat('en-GB', { day: '2-digit', month: 'short', year: 'numeric' });

/** "05 Mar 2024", or a dash when there is no date. */
export function formatDate(value: string | number | null | undefined): string {
  const date = value ? new Date(value) : null;
  return date && !Number.isNaN(date.getTime()) ? DATE.format(date) : '—';
}

/** Of a form's fields those whose text isn't saved: one goes on typing while a save is under way. */
export const withoutSaved = <Form extends object>(typed: Form, saved: Form) =>
  Object.fromEntries(Object.entries(typed).filter(([key, text]) => text !== saved[key as keyof Form])) as Form;
