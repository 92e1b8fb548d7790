/*
 * Shows the user's avatar and name as a button that opens a menu with profile, settings and
 * sign-out. The profile entry opens a dialog through a flag held here, settings are left to the
 * owner through onOpenSettings, and signing out goes straight to the auth context.
 */
import { __iconData as signOutIcon } from 'lucide-react-native/icons/log-out';
import { __iconData as settingsIcon } from 'lucide-react-native/icons/settings';
import { __iconData as profileIcon } from 'lucide-react-native/icons/user-round';
import { View } from 'react-native';
import { Button } from '#/components/ui/Button';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '#/components/ui/DropdownMenu';
import { Text } from '#/components/ui/Text';
import { AccountDialog } from '#/components/views/AccountDialog/AccountDialog';
import { UserAvatar } from '#/components/views/MenuDropdown/AccountButton';
import { MenuRow } from '#/components/views/MenuDropdown/MenuRow';
import { useVynBoolState } from '#/native-package';
import { useAuth } from '#/state/session/AuthContext';
import { StyleSheet, useStyled } from '#/styling';

/** Who uses the app, at the foot of the rail. */
export function AccountMenu({ onOpenSettings }: { onOpenSettings(): void }) {
  const styled = useStyled();
  // user may be absent. A missing or an empty name both read as Guest, and the email line appears
  // only for a user who is not anonymous.
  const { user, signOut } = useAuth();
  const [isProfileOpen, setProfileOpen] = useVynBoolState('chrome:DrawingSidebar:profile', false);
  // The dialog is a sibling of the menu, not part of its content, so it does not depend on the
  // menu staying open. The promise of signOut is dropped on purpose with void, since the menu has
  // nothing to do after it.
  return (
    <>
      <DropdownMenu>
        <DropdownMenuTrigger asChild>
          <Button variant="ghost" size="fit" accessibilityLabel="Account" style={styled(styles.footer)}>
            <UserAvatar user={user} size="sm" />
            <View style={styles.names}>
              <Text numberOfLines={1} style={styled(styles.name)}>
                {user?.name || 'Guest'}
              </Text>
              {user && !user.isAnonymous && (
                <Text numberOfLines={1} style={styled(styles.email)}>
                  {user.email}
                </Text>
              )}
            </View>
          </Button>
        </DropdownMenuTrigger>
        <DropdownMenuContent side="top" align="start" sideOffset={6} style={styles.menu}>
          <MenuRow icon={profileIcon} label="Profile" onSelect={() => setProfileOpen(true)} />
          <MenuRow icon={settingsIcon} label="Settings" onSelect={onOpenSettings} />
          <DropdownMenuSeparator />
          <MenuRow icon={signOutIcon} label="Sign out" destructive onSelect={() => void signOut()} />
        </DropdownMenuContent>
      </DropdownMenu>
      <AccountDialog open={isProfileOpen} onOpenChange={setProfileOpen} initialTab="profile" />
    </>
  );
}

const styles = StyleSheet.create({
  // Entries that are functions need the theme and must go through styled(); names and menu are
  // plain objects and are used directly.
  footer: ({ colors }) => ({
    height: 52,
    justifyContent: 'flex-start',
    gap: 10,
    paddingHorizontal: 12,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: colors.border,
  }),
  names: { flex: 1 },
  // The text is aligned left and cut to one line; names takes the width that the avatar leaves, so
  // a long name is shortened there.
  name: ({ theme, colors }) => ({
    textAlign: 'left',
    fontSize: theme.fontSize.body,
    fontWeight: theme.fontWeight.semibold,
    color: colors.text,
  }),
  email: ({ theme, colors }) => ({ textAlign: 'left', fontSize: theme.fontSize.label, color: colors['text-muted'] }),
  menu: { minWidth: 200 },
});
