/*
 * Binds a toggle to one setting of the store; the type of `of` admits only settings that are true
 * or false, so no number or name can end up on a switch.
 */
import { SettingsToggle } from '#/components/ui/Switch';
import { type Settable, type SettingsState, useSetting } from '../settingsStore';

interface SwitchRowProps {
  /** The setting. */
  of: { [Key in Settable]: SettingsState[Key] extends boolean ? Key : never }[Settable];
  label: string;
  description?: string;
  disabled?: boolean;
}

/** Switches one setting on and off. */
export function SwitchRow({ of, ...row }: SwitchRowProps) {
  const { value, onChange } = useSetting(of);
  return <SettingsToggle {...row} checked={value} onCheckedChange={onChange} />;
}
