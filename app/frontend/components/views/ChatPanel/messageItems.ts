/** How the messages of a conversation stand under each other, and who the other side of a private one is. */
import {
  type ChatMessage,
  type CollabState,
  GENERAL_CONVERSATION,
  type RoomParticipant,
} from '#/state/collab/collabStore';

export interface MessageItem {
  message: ChatMessage;
  isMe: boolean;
  showHeader: boolean;
  showTail: boolean;
  runEnd: boolean;
  time: string;
  avatarUrl: string | null;
}

/** The time of day where the reader is; nothing for what is no date. */
export function formatTime(sentAt: string): string {
  const date = new Date(sentAt);
  if (Number.isNaN(date.getTime())) return '';
  return date.toLocaleTimeString([], { hour: 'numeric', minute: '2-digit' });
}

/** In a private conversation everybody knows who speaks: names stand only in the room's own. */
export function buildMessageItems(
  messages: readonly ChatMessage[],
  localUserId: string | null,
  participants: readonly RoomParticipant[],
  isGeneral: boolean,
): MessageItem[] {
  const avatars = new Map(participants.map(({ userId, avatarUrl }) => [userId, avatarUrl]));
  return messages.map((message, at) => {
    const { senderId, sentAt } = message;
    const isFirst = messages[at - 1]?.senderId !== senderId;
    return {
      message,
      isMe: senderId === localUserId,
      showHeader: isGeneral && isFirst,
      showTail: isFirst,
      runEnd: messages[at + 1]?.senderId !== senderId,
      time: formatTime(sentAt),
      avatarUrl: avatars.get(senderId) ?? null,
    };
  });
}

export interface Peer {
  id: string;
  name: string | null;
  avatarUrl: string | null;
}

/** Also after they have left: the room remembers names, and so do their messages. */
export function peerOf(
  conversation: string,
  messages: readonly ChatMessage[],
  { localUserId, participants, knownNames }: Pick<CollabState, 'localUserId' | 'participants' | 'knownNames'>,
): Peer | null {
  if (conversation === GENERAL_CONVERSATION || !localUserId) return null;
  const [first, second] = conversation.replace(/^dm:/, '').split('|');
  const id = first === localUserId ? second : first;
  if (!id) return null;
  const person = participants.find(({ userId }) => userId === id);
  const written = messages.find(({ senderId }) => senderId === id);
  return {
    id,
    name: person?.displayName || knownNames[id] || written?.senderName || null,
    avatarUrl: person?.avatarUrl ?? null,
  };
}
