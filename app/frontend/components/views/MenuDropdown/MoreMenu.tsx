/*
 * Gathers account, settings and layers under one button for windows without room for separate
 * ones. The callbacks come from the owner of the bar and double as switches: a missing
 * `onOpenSettings` or `onToggleLayers` removes its row. The account row is always there and reads
 * the user from the session by itself.
 */
import { __iconData as moreIcon } from 'lucide-react-native/icons/ellipsis';
import { __iconData as layersIcon } from 'lucide-react-native/icons/layers';
import { __iconData as settingsIcon } from 'lucide-react-native/icons/settings-2';
import { View } from 'react-native';
import { Block } from '#/components/ui/Block';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '#/components/ui/DropdownMenu';
import { IconButton } from '#/components/ui/IconButton';
import { Text } from '#/components/ui/Text';
import { useAuth } from '#/state/session/AuthContext';
import { StyleSheet, useStyled } from '#/styling';
import { UserAvatar } from './AccountButton';
import { MenuRow } from './MenuRow';

/**
 * Also the source of the bar's own props, which pick the two optional callbacks from here; a
 * changed signature reaches both.
 */
export interface AppActions {
  /**
   * Dims and disables the layers row. Account and settings stay usable, as neither is tied to this
   * flag.
   */
  followLock: boolean;
  onOpenAccount(): void;
  /** Each of these controls shows only when there is something behind it. */
  onOpenSettings?(): void;
  /**
   * Absent means no row at all, while `followLock` leaves the row visible but disabled.
   */
  onToggleLayers?(): void;
}

/** On narrow windows: what has buttons of its own elsewhere. */
export function MoreMenu({ followLock, onOpenAccount, onOpenSettings, onToggleLayers }: AppActions) {
  return (
    <Block seg>
      <DropdownMenu>
        <DropdownMenuTrigger asChild>
          <IconButton icon={moreIcon} accessibilityLabel="More" />
        </DropdownMenuTrigger>
        <DropdownMenuContent side="bottom" align="end" sideOffset={6} minWidth={220}>
          <AccountRow onSelect={onOpenAccount} />
          <DropdownMenuSeparator />
          {onOpenSettings && <MenuRow icon={settingsIcon} label="Settings" onSelect={onOpenSettings} />}
          {onToggleLayers && (
            <MenuRow icon={layersIcon} label="Layers" disabled={followLock} onSelect={onToggleLayers} />
          )}
        </DropdownMenuContent>
      </DropdownMenu>
    </Block>
  );
}

/**
 * Built on the menu item directly instead of `MenuRow`, because it needs an avatar and up to two
 * lines of text.
 */
function AccountRow({ onSelect }: { onSelect(): void }) {
  const styled = useStyled();
  // There may be no user. A missing user and an empty name both read 'Account', and the second
  // line is left out without an email. The `!!` there matters: an empty string by itself would
  // land in the `View` as bare text, which React Native does not allow.
  const { user } = useAuth();
  return (
    <DropdownMenuItem onSelect={onSelect} style={styles.account}>
      <UserAvatar user={user} size="sm" />
      <View style={styles.copy}>
        <Text numberOfLines={1}>{user?.name || 'Account'}</Text>
        {!!user?.email && (
          <Text numberOfLines={1} style={styled(styles.email)}>
            {user.email}
          </Text>
        )}
      </View>
    </DropdownMenuItem>
  );
}

const styles = StyleSheet.create({
  account: { height: 48 },
  copy: { flex: 1 },
  email: ({ theme, colors }) => ({ fontSize: theme.fontSize.label, color: colors['text-muted'] }),
});
