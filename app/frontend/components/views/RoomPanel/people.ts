/** Who stands in the list of people, in which order, and what is said of each. */
import { sameWords } from '#/lib/text/sameForm';
import type { CollabState, RoomParticipant } from '#/state/collab/collabStore';

interface ListOptions extends Pick<CollabState, 'participants' | 'activityAt' | 'localUserId'> {
  query: string;
  handsOnly: boolean;
}

/** Those who match, the last active first, then this device's user, then by name. */
export function listPeople({ participants, activityAt, localUserId, query, handsOnly }: ListOptions) {
  // The query gets the same form as the names it is compared with. An empty one is contained in
  // every name, so it filters nobody out.
  const wanted = sameWords(query).trim();
  const matches = ({ displayName, userId, isHandRaised }: RoomParticipant) =>
    (sameWords(displayName).includes(wanted) || userId.toLowerCase().includes(wanted)) && (isHandRaised || !handsOnly);
  // Somebody without a recorded activity counts as 0 and so stands behind all who have a later
  // time.
  const lastSeen = ({ userId }: RoomParticipant) => activityAt[userId] ?? 0;
  // A number, so that the sort can subtract it: 1 for the own user, 0 for others.
  const isMe = ({ userId }: RoomParticipant) => Number(userId === localUserId);
  // The filter makes a new array, so the sort, which works in place, does not reorder the store's
  // own participants. Each comparison counts only when the one before it gives 0.
  return participants
    .filter(matches)
    .sort((a, b) => lastSeen(b) - lastSeen(a) || isMe(b) - isMe(a) || a.displayName.localeCompare(b.displayName));
}

export type BadgeState = Pick<
  CollabState,
  | 'localUserId'
  | 'floorHolderId'
  | 'openMicIds'
  | 'cameraAllowedIds'
  | 'cameraPendingIds'
  | 'filteredIds'
  | 'followingUserId'
  | 'followerIds'
>;

/**
 * Collects the badges in a fixed order and drops those that do not apply. Of the camera only the
 * furthest step is told: on, then allowed, then asked. "Muted" gives way to "Speaking" and "Open
 * mic", which would contradict it.
 */
export function describePerson(person: RoomParticipant, room: BadgeState): string {
  const { userId } = person;
  const isSpeaking = room.floorHolderId === userId;
  const isMicOpen = room.openMicIds.includes(userId);
  const badges = [
    person.isHost && 'Host',
    userId === room.localUserId && 'You',
    isSpeaking && 'Speaking',
    person.isMuted && !isSpeaking && !isMicOpen && 'Muted',
    person.isVideoOn
      ? 'Camera on'
      : room.cameraAllowedIds.includes(userId)
        ? 'Camera allowed'
        : room.cameraPendingIds.includes(userId) && 'Camera asked',
    room.filteredIds.includes(userId) && 'Filtered',
    isMicOpen && 'Open mic',
    person.isHandRaised && 'Hand raised',
    room.followingUserId === userId && 'Following',
    room.followerIds.includes(userId) && 'Following you',
  ];
  // With no badge left the joined text is empty, and the fallback takes its place.
  return badges.filter(Boolean).join(', ') || 'In the room';
}
