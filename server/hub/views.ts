/** Where people look, and who follows whom. */
import { isHost, type RoomMethods, type Seat, tell } from './room';

/**
 * Worked out from the seats at each call. `followingId` is the only record of who follows whom, so
 * there is no second list to keep in step.
 */
const followersOf = ({ room, person }: Seat) =>
  [...room.seats.values()].filter(({ followingId }) => followingId === person.id);

/**
 * The id is cleared before the followed person is told, so the list they get no longer holds this
 * seat. If they have left the room, nobody is told.
 */
export function stopFollowing(seat: Seat) {
  const followed = seat.followingId && seat.room.seats.get(seat.followingId);
  seat.followingId = null;
  if (followed) tellFollowed(followed, seat, false);
}

function tellFollowed(followed: Seat, follower: Seat, following: boolean) {
  const followerIds = followersOf(followed).map(({ person }) => person.id);
  tell(followed, 'FollowerChanged', { followerIds, following, followerName: follower.person.name });
}

export const viewMethods = {
  SendViewportUpdate(seat, canvasWidth, canvasHeight, translateX, translateY, scale, rotation) {
    const view = { canvasWidth, canvasHeight, translateX, translateY, scale, rotation: rotation ?? 0 };
    seat.view = view;
    const senderId = seat.person.id;
    for (const follower of followersOf(seat)) tell(follower, 'ViewportUpdated', { ...view, senderId });
    // A host's view also goes to those still waiting for one, once each: the flag is cleared after
    // the first.
    if (!isHost(seat)) return;
    for (const other of seat.room.seats.values()) {
      if (other.awaitsHostView) tell(other, 'HostViewport', view);
      other.awaitsHostView = false;
    }
  },
  StartFollowing(seat, userId) {
    const followed = seat.room.seats.get(userId);
    if (!followed || followed === seat) return null;
    // Following the same person again announces nothing but still returns the view. A switch first
    // tells the former one that the follower is gone.
    if (seat.followingId !== userId) {
      stopFollowing(seat);
      seat.followingId = userId;
      tellFollowed(followed, seat, true);
    }
    return followed.view && { ...followed.view, senderId: userId };
  },
  StopFollowing: stopFollowing,
} satisfies Partial<RoomMethods>;
