/** Switches that save themselves: they turn at once, and back when the server refuses. */
import { SettingsToggle } from '#/components/ui/Switch';
import type { AccountPreferences, PreferenceGroup } from '#/lib/account/preferences';
import { type PushCategory, setPushCategory, updatePreference, useAccountPrefs, usePushPrefs } from './accountStore';
import { tell } from './tell';

/** The keys of a record that hold a boolean. */
type Flags<R> = { [K in keyof R]: R[K] extends boolean ? K : never }[keyof R];

interface PrefToggleProps<G extends PreferenceGroup> {
  group: G;
  /**
   * Limited to boolean fields, so naming a text or number field of the group does not compile.
   */
  name: Flags<AccountPreferences[G]>;
  label: string;
  description?: string;
}

export function PrefToggle<G extends PreferenceGroup>({ group, name, ...row }: PrefToggleProps<G>) {
  // Compared with `true` because a server value replaces the default unchecked: null or the text
  // 'true' shows as off.
  const on = useAccountPrefs()[group][name] === true;
  // The field alone is enough: `updatePreference` spreads it over the rest of the group. The cast
  // is there because TypeScript cannot tie a computed key to the generic group.
  const change = (next: boolean) =>
    void tell(updatePreference(group, { [name]: next } as unknown as Partial<AccountPreferences[G]>));
  return <SettingsToggle {...row} checked={on} onCheckedChange={change} />;
}

type Notifications = AccountPreferences['notifications'];

interface NotifToggleProps<B extends keyof Notifications> {
  block: B;
  name: keyof Notifications[B];
  label: string;
}

export function NotifToggle<B extends keyof Notifications>({ block, name, label }: NotifToggleProps<B>) {
  // A reply such as `{ notifications: { cbt: null } }` leaves null in place of the block after the
  // merge; `?.` then shows its switches as off instead of throwing.
  const on = useAccountPrefs().notifications[block]?.[name] === true;
  // The block as it is stored then, not as it was last drawn.
  const change = (next: boolean) =>
    void tell(updatePreference('notifications', (now) => ({ [block]: { ...now[block], [name]: next } })));
  return <SettingsToggle label={label} checked={on} onCheckedChange={change} />;
}

/**
 * The `Record` type makes a new push category fail to compile until it has its texts here.
 */
const PUSH_ROWS: Record<PushCategory, { label: string; description: string }> = {
  cbt: { label: 'CBT', description: 'Exam reminders, results and the tutor' },
  collab: { label: 'Classes and rooms', description: 'Class rings, invites and room activity' },
  admin: { label: 'From Brellowmarsh', description: 'Letters from the team' },
  system: { label: 'System', description: 'Sign-in, device and account notices' },
};

export function PushRow({ category }: { category: PushCategory }) {
  // The other way round from the preferences: a category that the stored record lacks shows as on.
  // That agrees with `setPushCategory`, which fills gaps from defaults that are all true.
  const on = usePushPrefs()[category] !== false;
  return (
    <SettingsToggle
      {...PUSH_ROWS[category]}
      checked={on}
      onCheckedChange={(next) => void tell(setPushCategory(category, next))}
    />
  );
}
