import type { RoomParticipant } from '#/state/collab/collabStore';

/** Somebody in a room, for tests. */
export const person = (userId: string, more: Partial<RoomParticipant> = {}): RoomParticipant => ({
  userId,
  displayName: `Person ${userId}`,
  avatarUrl: null,
  isHost: false,
  isHandRaised: false,
  isMuted: true,
  isVideoOn: false,
  ...more,
});
