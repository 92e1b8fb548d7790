/*
 * Shows the signed-in person's profile and lets them edit it, or a sign-in prompt to a guest. The
 * header reads the stored profile and the state of its loading. The form keeps only what was
 * typed, lays that over the stored profile to fill its fields, and on save has `readForm` turn the
 * result into either a refusal to show or a patch to send. `updateProfile` puts the server's
 * answer in the store, from which both header and form redraw.
 */
import { View } from 'react-native';
import { Avatar, AvatarFallback, AvatarImage, initialsFromName } from '#/components/ui/Avatar';
import { Button } from '#/components/ui/Button';
import { Text } from '#/components/ui/Text';
import { useVynBoolState, useVynJsonState } from '#/native-package';
import { useAuth } from '#/state/session/AuthContext';
import { useStyled } from '#/styling';
import { say } from './AccountToaster';
import { updateProfile, useAccountError, useAccountLoading, useAccountProfile } from './accountStore';
import { Card, Field, Grid, Hint, SelectField, Stat, sh } from './blocks';
import { draftOf, FIELD_CARDS, type ProfileDraft, readForm } from './profileForm';
import { tell } from './tell';
import { displayName, formatDate, withoutSaved } from './texts';

/**
 * Values are lower case because the form lowers the stored gender before matching: 'Male' selects
 * 'male'.
 */
const GENDERS = [
  { value: 'male', label: 'Male' },
  { value: 'female', label: 'Female' },
  { value: 'other', label: 'Other' },
];

export function ProfileSection() {
  const styled = useStyled();
  const { user } = useAuth();
  // Guests leave here, before the header and form are mounted, so neither has to deal with a
  // missing account.
  if (!user || user.isAnonymous) {
    return (
      <Card
        title="Guest"
        description="Sign in to set up your profile, upload your JAMB and WAEC details and keep your drawings across devices."
      />
    );
  }
  return (
    <View style={styled(sh.section)}>
      <ProfileHeader />
      <ProfileForm />
    </View>
  );
}

function ProfileHeader() {
  const styled = useStyled();
  const { user } = useAuth();
  const profile = useAccountProfile();
  const error = useAccountError();
  // Only while there is nothing to show: reloading a known profile goes on without a hint. An
  // error takes the hint's place.
  const isLoading = useAccountLoading() && !profile;
  return (
    <Card
      title={displayName(profile, user?.name || 'Student')}
      description={profile?.email || user?.email}
      right={
        <Avatar size="lg">
          <AvatarFallback>{initialsFromName(displayName(profile, user?.name ?? ''), user?.email ?? '')}</AvatarFallback>
          <AvatarImage src={profile?.profileImage || user?.image} alt={user?.name} />
        </Avatar>
      }
    >
      <View style={styled(sh.row)}>
        <Stat label="Points" value={profile?.points ?? 0} />
        <Stat label="Rank" value={profile?.rank ? `#${profile.rank}` : '—'} />
        <Stat label="Profile" value={`${profile?.profileCompleteness ?? 0}%`} />
        <Stat label="Since" value={formatDate(profile?.accountCreated)} />
      </View>
      {error ? (
        <Text role="alert" style={styled(sh.error)}>
          {error}
        </Text>
      ) : (
        isLoading && <Hint text="Loading your profile…" />
      )}
    </Card>
  );
}

function ProfileForm() {
  const styled = useStyled();
  const profile = useAccountProfile();
  /** Only the fields that were typed in; the others follow the stored profile. */
  const [typed, setTyped] = useVynJsonState<ProfileDraft>('views:Profile:draft', {});
  // Kept under a key like the draft, and used to block a second press while a save is under way.
  const [isSaving, setSaving] = useVynBoolState('views:Profile:saving', false);
  // Counts typed fields, not differences: typing a letter and deleting it again still leaves the
  // form dirty.
  const isDirty = Object.keys(typed).length > 0;
  // Typed text goes last so that it wins. A profile that arrives during editing therefore updates
  // the untouched fields and leaves the typed ones alone.
  const draft = { ...draftOf(profile), ...typed };
  // Works on the latest draft through the updater, so two changes before a redraw do not overwrite
  // each other.
  const change = (key: string) => (text: string) => setTyped((now) => ({ ...now, [key]: text }));

  // `draft` is fixed at the moment of the press. It is compared with the then current typing after
  // the save, so that text entered while the request ran is not taken for saved.
  const save = async () => {
    const form = readForm(draft, profile);
    // A refused form sends nothing and keeps all that was typed, to be corrected.
    if ('refusal' in form) {
      say(form.refusal);
      return;
    }
    // With nothing to send, the request and its notice are skipped, but the typed fields are still
    // cleared as after a real save. After a failed save they stay, ready for another try.
    const isEmpty = Object.keys(form.patch).length === 0;
    setSaving(true);
    if (isEmpty || (await tell(updateProfile(form.patch), { done: 'Profile saved' }))) {
      setTyped((now) => withoutSaved(now, draft));
    }
    setSaving(false);
  };

  return (
    <>
      {FIELD_CARDS.map(({ title, description, fields }) => (
        <Card key={title} title={title} description={description}>
          <Grid>
            {Object.entries(fields).map(([key, { label, placeholder, keyboardType, testID }]) =>
              key === 'gender' ? (
                <SelectField
                  key={key}
                  label={label}
                  value={draft.gender!.toLowerCase()}
                  onValueChange={change(key)}
                  options={GENDERS}
                />
              ) : (
                <Field
                  key={key}
                  {...{ label, placeholder, keyboardType, testID }}
                  value={draft[key]!}
                  onChangeText={change(key)}
                />
              ),
            )}
          </Grid>
        </Card>
      ))}
      <View style={styled(sh.actions)}>
        {isDirty && (
          <Button variant="ghost" size="sm" accessibilityLabel="Discard changes" onPress={() => setTyped({})}>
            <Text style={styled(sh.btnMuted)}>Discard</Text>
          </Button>
        )}
        <Button
          size="sm"
          accessibilityLabel="Save profile"
          testID="pf-save"
          disabled={!isDirty || isSaving}
          onPress={save}
        >
          <Text style={styled(sh.btnText)}>{isSaving ? 'Saving…' : 'Save changes'}</Text>
        </Button>
      </View>
    </>
  );
}
