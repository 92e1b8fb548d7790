/*
 * Shows the faces of the people last active in the room beside their number, as one button that
 * opens the room panel. `byActivity` puts the store's participants in order, the window's width
 * decides how many of them get a face, and `PersonAvatar` draws each one. `fill` lets the pill
 * grow with its row; otherwise it may shrink.
 */
import {
  Avatar,
  AvatarFallback,
  AvatarImage,
  type AvatarProps,
  AvatarStrip,
  initialsFromName,
} from '#/components/ui/Avatar';
import { Block } from '#/components/ui/Block';
import { Button } from '#/components/ui/Button';
import { Text } from '#/components/ui/Text';
import { type CollabState, useCollabStore } from '#/state/collab/collabStore';
import { openRoomPanel } from '#/state/sidebarDock';
import { StyleSheet, usePlivex, useStyled } from '#/styling';

/** Who was active last comes first, then this device's user. */
export function byActivity({ participants, activityAt, localUserId }: CollabState) {
  // Someone without a recorded activity counts as 0 and so comes after everyone with a later time.
  const lastSeen = (userId: string) => activityAt[userId] ?? 0;
  const isMe = (userId: string) => Number(userId === localUserId);
  // Sorts a copy, since `sort` would reorder the store's own array. Equal times give 0, which is
  // falsy, so the second comparison decides: with both at 50 and `b` being this user, 0 || 1 - 0
  // is 1, and `b` goes first.
  return [...participants].sort((a, b) => lastSeen(b.userId) - lastSeen(a.userId) || isMe(b.userId) - isMe(a.userId));
}

/** A window narrower than this has room for one face beside the number. */
const THREE_FACES_W = 360;

/** Who is in the room; leads to them. */
export function PeoplePill({ fill }: { fill?: boolean }) {
  const styled = useStyled();
  const people = useCollabStore(byActivity);
  const localUserId = useCollabStore((room) => room.localUserId);
  // A window 359 wide shows one face, one of exactly 360 shows three.
  const faces = usePlivex().settled.width < THREE_FACES_W ? 1 : 3;
  // Counts all participants, not just the faces that fit. The label for screen readers begins with
  // the same words.
  const count = `${people.length} in room`;
  return (
    <Block seg style={fill ? styles.fill : styles.shrinks}>
      <Button
        variant="ghost"
        size="fit"
        accessibilityLabel={`${count} — people and invite`}
        onPress={openRoomPanel}
        style={styled([styles.button, fill ? styles.fill : styles.shrinks])}
      >
        <AvatarStrip size="seg">
          {people.slice(0, faces).map(({ userId, displayName, avatarUrl }) => (
            <PersonAvatar key={userId} name={displayName} avatarUrl={avatarUrl} me={userId === localUserId} />
          ))}
        </AvatarStrip>
        <Text numberOfLines={1} style={styled(styles.count)}>
          {count}
        </Text>
      </Button>
    </Block>
  );
}

interface PersonAvatarProps extends AvatarProps {
  name: string;
  avatarUrl: string | null;
  /**
   * Gives this device's user the filled tone, visible where the initials show.
   */
  me: boolean;
}

/**
 * The initials are rendered even when there is a picture, as `avatarUrl` may be null. Remaining
 * props go to `Avatar` untouched.
 */
export function PersonAvatar({ name, avatarUrl, me, ...avatar }: PersonAvatarProps) {
  return (
    <Avatar {...avatar}>
      <AvatarFallback tone={me ? 'filled' : 'wash'}>{initialsFromName(name)}</AvatarFallback>
      <AvatarImage src={avatarUrl} alt={name} />
    </Avatar>
  );
}

const styles = StyleSheet.create({
  shrinks: { flexShrink: 1 },
  fill: { flexGrow: 1 },
  button: ({ theme }) => ({ justifyContent: 'flex-start', paddingRight: theme.spacing.sm }),
  // Lets the number be cut to one line when the pill gets narrow.
  count: ({ theme }) => ({ flexShrink: 1, fontSize: theme.fontSize.sm }),
});
