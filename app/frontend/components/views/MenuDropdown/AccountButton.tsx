/*
 * Shows the signed-in user as an avatar, and wraps it in a button for the bar. The button takes
 * the user from the auth context, while the avatar gets its user as a prop and so serves elsewhere
 * too.
 */
import { __iconData as userIcon } from 'lucide-react-native/icons/user-round';
import {
  Avatar,
  AvatarBadge,
  AvatarFallback,
  AvatarImage,
  type AvatarSize,
  initialsFromName,
} from '#/components/ui/Avatar';
import { Block } from '#/components/ui/Block';
import { Button } from '#/components/ui/Button';
import { SEG_BTN } from '#/components/ui/chromeMetrics';
import { Icon } from '#/components/ui/Icon';
import type { AuthUser } from '#/lib/secureStore';
import { useAuth } from '#/state/session/AuthContext';
import { StyleSheet } from '#/styling';

export function AccountButton({ onPress }: { onPress(): void }) {
  const { user } = useAuth();
  return (
    <Block seg>
      <Button variant="ghost" size="fit" accessibilityLabel="Account" onPress={onPress} style={styles.button}>
        <UserAvatar user={user} size="seg" isOnline />
      </Button>
    </Block>
  );
}

interface UserAvatarProps {
  user: AuthUser | null;
  size: AvatarSize;
  /**
   * Has no effect without a user, since the badge is part of the avatar.
   */
  isOnline?: boolean;
}

export function UserAvatar({ user, size, isOnline }: UserAvatarProps) {
  // Nobody signed in: a plain icon stands in, and the code below can rely on a user.
  if (!user) return <Icon as={userIcon} size={18} />;
  return (
    <Avatar size={size}>
      <AvatarFallback>{initialsFromName(user.name, user.email)}</AvatarFallback>
      <AvatarImage src={user.image} />
      {isOnline && <AvatarBadge variant="online" />}
    </Avatar>
  );
}

const styles = StyleSheet.create({ button: { width: SEG_BTN, height: SEG_BTN } });
