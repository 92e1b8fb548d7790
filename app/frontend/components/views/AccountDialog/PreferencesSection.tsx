/*
 * Draws the general preferences as cards of selects and switches that save on change, with no
 * button to confirm. `PrefToggle` handles the boolean fields and `PrefSelect` the choices; both
 * read the account's preferences and write through `updatePreference`. The theme is the exception:
 * it is read from the device's settings store and written to both that store and the account. The
 * option lists are built once, when the module loads, and their values are what gets stored.
 */
import { View } from 'react-native';
import { type SettingsState, settingsStore, useSettings } from '#/components/views/SettingsPanel/settingsStore';
import { type AccountPreferences, DEFAULT_PREFERENCES, type PreferenceGroup } from '#/lib/account/preferences';
import { useStyled } from '#/styling';
import { updatePreference, useAccountPrefs } from './accountStore';
import { Card, type FieldOption, Grid, SelectField, sh } from './blocks';
import { PrefToggle } from './PreferenceRows';
import { tell } from './tell';

/**
 * Options keep the order in which the record is written. That holds only while no key is a plain
 * whole number, since JavaScript lists such keys first and in ascending order; '12h' is not one.
 */
const named = (options: Record<string, string>): FieldOption[] =>
  Object.entries(options).map(([value, label]) => ({ value, label }));
/**
 * `counted([25, 30], 'min')` gives the values '25' and '30' with the labels '25 min' and '30 min'.
 * Values are text because a select works with text; `PrefSelect` turns them back into numbers.
 */
const counted = (numbers: number[], unit: string): FieldOption[] =>
  numbers.map((count) => ({ value: String(count), label: `${count} ${unit}` }));

/**
 * The keys here and in the lists below are stored on the account, so changing one orphans choices
 * already saved; the labels can be reworded freely.
 */
const THEMES = named({ system: 'System', light: 'Light', dark: 'Dark' });
const LANGUAGES = named({ en: 'English', yo: 'Yorùbá', ig: 'Igbo', ha: 'Hausa' });
const TIMES = named({ '12h': '12-hour', '24h': '24-hour' });
const VIEWERS = named({ public: 'Everyone', students: 'Students only', private: 'Only me' });
const SESSIONS = counted([25, 30, 45, 60, 90], 'min');
const BREAKS = counted([5, 10, 15, 20], 'min');
const GOALS = counted([1, 2, 3, 4, 6, 8], 'h a day');
const DAY_TIMES = named({ morning: 'Morning', afternoon: 'Afternoon', evening: 'Evening', night: 'Night' });
const REMINDERS = named({ daily: 'Daily', weekly: 'Weekly', never: 'Never' });

export function PreferencesSection() {
  const styled = useStyled();
  // Taken from the device, not from the account's preferences, so the select shows the theme that
  // is actually set here.
  const theme = useSettings((settings) => settings.uiTheme);
  const setTheme = (next: string) => {
    // Set first and without waiting for the server. If the account then refuses the change, only
    // the stored preference goes back; the device keeps the chosen theme. The cast holds because
    // `THEMES` is the only source of values.
    settingsStore.setUiTheme(next as SettingsState['uiTheme']);
    void tell(updatePreference('display', { theme: next }));
  };
  return (
    <View style={styled(sh.section)}>
      <Card title="Display" description="The theme applies to this device at once and is remembered on your account.">
        <Grid>
          <SelectField label="Theme" value={theme} onValueChange={setTheme} options={THEMES} />
          <PrefSelect group="display" name="language" label="Language" options={LANGUAGES} />
          <PrefSelect group="display" name="timeFormat" label="Time" options={TIMES} />
        </Grid>
        <PrefToggle group="display" name="compactView" label="Compact lists" />
        <PrefToggle group="display" name="showProfileImage" label="Show my picture to others" />
      </Card>
      <Card title="Privacy">
        <Grid>
          <PrefSelect group="privacy" name="profileVisibility" label="Who sees my profile" options={VIEWERS} />
        </Grid>
        <PrefToggle group="privacy" name="showOnlineStatus" label="Show when I'm online" />
        <PrefToggle group="privacy" name="showActivityStatus" label="Show what I'm working on" />
        <PrefToggle group="privacy" name="allowDirectMessages" label="Allow direct messages" />
        <PrefToggle group="privacy" name="sharePerformanceData" label="Share my scores with my class" />
        <PrefToggle group="privacy" name="allowAnalytics" label="Help improve Brellowmarsh with usage data" />
      </Card>
      <Card title="Study" description="Used by reminders and the study timer.">
        <Grid>
          <PrefSelect group="study" name="defaultStudyDuration" label="Session" options={SESSIONS} />
          <PrefSelect group="study" name="breakDuration" label="Break" options={BREAKS} />
          <PrefSelect group="study" name="dailyGoalHours" label="Daily goal" options={GOALS} />
          <PrefSelect group="study" name="preferredStudyTime" label="Best time" options={DAY_TIMES} />
          <PrefSelect group="study" name="reminderFrequency" label="Reminders" options={REMINDERS} />
        </Grid>
        <PrefToggle
          group="study"
          name="focusMode"
          label="Focus mode"
          description="Mute non-urgent notifications while a session runs"
        />
      </Card>
      <Card title="Accessibility">
        <PrefToggle group="accessibility" name="largeText" label="Larger text" />
        <PrefToggle group="accessibility" name="highContrast" label="High contrast" />
        <PrefToggle group="accessibility" name="reducedMotion" label="Reduce motion" />
        <PrefToggle group="accessibility" name="screenReader" label="Screen reader hints" />
      </Card>
    </View>
  );
}

interface PrefSelectProps<G extends PreferenceGroup> {
  group: G;
  /**
   * Wider than in `PrefToggle`: every field of the group is accepted, so the caller has to pick
   * one that its options fit.
   */
  name: keyof AccountPreferences[G];
  label: string;
  options: FieldOption[];
}

/** A choice that saves itself; numbers are stored as numbers. */
function PrefSelect<G extends PreferenceGroup>({ group, name, ...field }: PrefSelectProps<G>) {
  const value = useAccountPrefs()[group][name];
  const choose = (text: string) => {
    // The default decides the type, not the stored value, which may be missing or come from the
    // server in another form. With a numeric default the choice '45' is saved as 45; with a text
    // default 'yo' stays as it is. `parseInt` cuts off fractions, so numeric options must be whole
    // numbers.
    const next = typeof DEFAULT_PREFERENCES[group][name] === 'number' ? Number.parseInt(text, 10) : text;
    void tell(updatePreference(group, { [name]: next } as unknown as Partial<AccountPreferences[G]>));
  };
  // Options are matched as text, so a stored 45 becomes '45'. Without the fallback a missing value
  // would turn into the word 'undefined'.
  return <SelectField {...field} value={String(value ?? '')} onValueChange={choose} />;
}
