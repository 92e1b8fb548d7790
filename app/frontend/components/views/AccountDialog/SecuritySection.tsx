/*
 * Shows how the person is signed in, two security switches and the button that ends the session.
 * The switches save themselves through `PrefToggle`; the button tells the caller first and then
 * starts the sign-out held by the auth context. Guests see the same cards with other words.
 */
import { View } from 'react-native';
import { Button } from '#/components/ui/Button';
import { Text } from '#/components/ui/Text';
import type { AuthUser } from '#/lib/secureStore';
import { useAuth } from '#/state/session/AuthContext';
import { useStyled } from '#/styling';
import { Card, Hint, sh } from './blocks';
import { PrefToggle } from './PreferenceRows';

/** `onDone` comes just before the sign-out. */
export function SecuritySection({ onDone }: { onDone?(): void }) {
  const styled = useStyled();
  const { user, isBusy, signOut } = useAuth();
  // Also the button's accessibility label, so what is read aloud matches what is shown.
  const label = !user || user.isAnonymous ? 'Leave guest mode' : 'Sign out';
  // The sign-out is not awaited: `onDone` has already run by the time it finishes or fails.
  const leave = () => {
    onDone?.();
    void signOut();
  };
  return (
    <View style={styled(sh.section)}>
      <Card title="Sign-in" description={describeSignIn(user)}>
        <PrefToggle
          group="security"
          name="loginNotifications"
          label="Notify me of new sign-ins"
          description="A letter when your account is used on a new device"
        />
        <PrefToggle
          group="security"
          name="deviceTracking"
          label="Remember my devices"
          description="Keep the list of devices that signed in"
        />
        <Hint text="Two-factor sign-in and password changes are not available yet — Google handles your password." />
      </Card>
      <Card title="This device">
        <View style={styled(sh.actions)}>
          <Button
            variant="destructive"
            size="sm"
            accessibilityLabel={label}
            testID="account-signout"
            disabled={isBusy}
            onPress={leave}
          >
            <Text style={styled(sh.btnDanger)}>{label}</Text>
          </Button>
        </View>
        <Hint text="Signing out also signs out every other device using this account: one sign-in session per account." />
      </Card>
    </View>
  );
}

function describeSignIn(user: AuthUser | null): string {
  if (!user || user.isAnonymous) return 'Not signed in.';
  // An empty provider falls back too, which is what makes reading its first letter below sound.
  const provider = user.provider || 'Google';
  return `Signed in with ${provider[0]!.toUpperCase()}${provider.slice(1)} as ${user.email || user.name}.`;
}
