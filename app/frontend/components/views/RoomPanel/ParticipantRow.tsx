/*
 * Draws one person of the room: picture, name, status line and the actions open to the local user.
 * The person comes in as a prop, while the status and whether that person is followed are read
 * from the collab store. Follow and message are offered for everybody but oneself, and the host
 * menu only to a host, for people who are not hosts. Following goes through the collab client, and
 * a message opens the chat panel on the conversation of the two ids.
 */
import { __iconData as followIcon } from 'lucide-react-native/icons/eye';
import { __iconData as unfollowIcon } from 'lucide-react-native/icons/eye-off';
import { __iconData as messageIcon } from 'lucide-react-native/icons/message-circle';
import { memo } from 'react';
import { View } from 'react-native';
import { Avatar, AvatarFallback, AvatarImage, initialsFromName } from '#/components/ui/Avatar';
import { IconButton } from '#/components/ui/IconButton';
import { Text } from '#/components/ui/Text';
import { useCollab } from '#/state/collab/CollabProvider';
import { dmConversationId, type RoomParticipant, useCollabStore } from '#/state/collab/collabStore';
import { openChatPanel } from '#/state/sidebarDock';
import { StyleSheet, useStyled } from '#/styling';
import { HostMenu } from './HostMenu';
import { describePerson } from './people';

interface ParticipantRowProps {
  person: RoomParticipant;
  localUserId: string | null;
  isHosting: boolean;
}

/**
 * Memoised, so a row whose props stay the same is not drawn again with its list; the store hooks
 * inside still update it.
 */
export const ParticipantRow = memo(({ person, localUserId, isHosting }: ParticipantRowProps) => {
  const styled = useStyled();
  const { followUser, unfollow } = useCollab();
  const { userId, displayName, avatarUrl } = person;
  // While the local id is null nobody counts as oneself, so the buttons show on each row. The
  // message button checks the id again when pressed and does nothing without it.
  const isMe = userId === localUserId;
  const status = useCollabStore((room) => describePerson(person, room));
  // The store holds a single followed id, so at most one person is marked, and unfollowing needs
  // no argument.
  const isFollowed = useCollabStore((room) => room.followingUserId === userId);
  return (
    <View style={styled(styles.row)}>
      <Avatar size="sm">
        <AvatarFallback tone={isMe ? 'filled' : 'wash'}>{initialsFromName(displayName, userId)}</AvatarFallback>
        <AvatarImage src={avatarUrl} alt={displayName} />
      </Avatar>
      <View style={styles.words}>
        <Text numberOfLines={1} style={styled(styles.name)}>
          {displayName}
        </Text>
        <Text numberOfLines={1} style={styled(styles.status)}>
          {status}
        </Text>
      </View>
      {!isMe && (
        <IconButton
          icon={isFollowed ? unfollowIcon : followIcon}
          active={isFollowed}
          accessibilityLabel={isFollowed ? `Stop following ${displayName}` : `Follow ${displayName}'s view`}
          onPress={() => void (isFollowed ? unfollow() : followUser(userId))}
        />
      )}
      {!isMe && (
        <IconButton
          icon={messageIcon}
          accessibilityLabel={`Message ${displayName}`}
          onPress={() => localUserId && openChatPanel(dmConversationId(localUserId, userId))}
        />
      )}
      {!isMe && isHosting && !person.isHost && <HostMenu person={person} />}
    </View>
  );
});

const styles = StyleSheet.create({
  row: ({ theme }) => ({
    flexDirection: 'row',
    alignItems: 'center',
    gap: theme.spacing.md,
    paddingVertical: theme.spacing.sm,
  }),
  words: { flex: 1, minWidth: 0 },
  // Beside the picture, in whatever direction it is written.
  name: ({ theme }) => ({ fontWeight: theme.fontWeight.semibold, textAlign: 'left' }),
  status: ({ theme, colors }) => ({ fontSize: theme.fontSize.sm, color: colors['text-muted'] }),
});
