/** Who may speak, who may show a camera, and whose picture stands large. */

import type { FloorState } from '#/lib/collab/wire';
import { Refusal } from '../replies';
import { isHost, needHost, type Room, type RoomMethods, type Seat, tell, tellAll } from './room';

/** A speaker sends a sign of life every 3 s. */
const SILENCE_MS = 9000;

export const emptyFloor = (): FloorState => ({
  holderUserId: null,
  openMicUserIds: [],
  cameraAllowedUserIds: [],
  cameraPendingUserIds: [],
  spotlightUserId: null,
});

function change(room: Room, patch: Partial<Omit<FloorState, 'spotlightUserId'>> = {}) {
  room.floor = { ...room.floor, ...patch, spotlightUserId: findSpotlight(room) };
  tellAll(room, 'FloorChanged', room.floor);
}

/** Whoever comes, goes or leads, and whatever goes on or off, may change whose picture stands large. */
export function lookAround(room: Room) {
  if (findSpotlight(room) !== room.floor.spotlightUserId) change(room);
}

const tellMedia = ({ room, person, isMuted, isVideoOn }: Seat) =>
  tellAll(room, 'MediaStateChanged', { userId: person.id, isMuted, isVideoOn });

const without = (ids: string[], id: string) => ids.filter((other) => other !== id);

function keepFloor(seat: Seat) {
  const { room } = seat;
  room.cancelFloor?.();
  room.cancelFloor = room.hubState.clock.after(SILENCE_MS, () => releaseFloor(seat));
}

export function releaseFloor({ room, person }: Seat) {
  if (room.floor.holderUserId !== person.id) return;
  room.cancelFloor?.();
  room.cancelFloor = null;
  change(room, { holderUserId: null });
}

/** Whose connection is gone has the floor no longer. */
export function fallSilent(seat: Seat) {
  releaseFloor(seat);
  lookAround(seat.room);
}

/** Nothing of what somebody was allowed outlasts their seat. */
export function leaveFloor({ room, person }: Seat) {
  room.videoActivity.delete(person.id);
  const { openMicUserIds, cameraAllowedUserIds, cameraPendingUserIds } = room.floor;
  const marked = [...openMicUserIds, ...cameraAllowedUserIds, ...cameraPendingUserIds];
  if (!marked.includes(person.id)) return lookAround(room);
  change(room, {
    openMicUserIds: without(openMicUserIds, person.id),
    cameraAllowedUserIds: without(cameraAllowedUserIds, person.id),
    cameraPendingUserIds: without(cameraPendingUserIds, person.id),
  });
}

/**
 * Of those on camera: who speaks, else who moves, else the host. The present one stays in a tie. Last comes whose
 * connection to the room is lost: their picture may still arrive, on a way of its own.
 */
function findSpotlight({ videoActivity, seats, floor, hostId }: Room): string | null {
  const onCamera = [...videoActivity].filter(([id]) => seats.get(id)?.isVideoOn);
  const reached = onCamera.filter(([id]) => seats.get(id)!.connection);
  const candidates = [
    reached.filter(([, { isSpeaking }]) => isSpeaking),
    reached.filter(([, { isMoving }]) => isMoving),
    reached.filter(([id]) => id === hostId),
    reached,
    onCamera,
  ].find((group) => group.length > 0);
  const ids = candidates?.map(([id]) => id) ?? [];
  return ids.find((id) => id === floor.spotlightUserId) ?? ids[0] ?? null;
}

function needSeat({ room }: Seat, userId: string): Seat {
  const seat = room.seats.get(userId);
  if (!seat) throw new Refusal(409, 'This person has left.');
  return seat;
}

function setCamera(seat: Seat, isVideoOn: boolean) {
  seat.isVideoOn = isVideoOn;
  tellMedia(seat);
  lookAround(seat.room);
}

/** Who hands the room on while on camera stays there, until the new host turns it off. */
export function keepCamera({ room, person, isVideoOn }: Seat) {
  const { cameraAllowedUserIds } = room.floor;
  if (!isVideoOn || cameraAllowedUserIds.includes(person.id)) return;
  change(room, { cameraAllowedUserIds: [...cameraAllowedUserIds, person.id] });
}

export const floorMethods = {
  RequestFloor(seat) {
    const { holderUserId } = seat.room.floor;
    if (holderUserId && holderUserId !== seat.person.id) return false;
    keepFloor(seat);
    change(seat.room, { holderUserId: seat.person.id });
    return true;
  },
  ReleaseFloor: releaseFloor,
  FloorHeartbeat(seat) {
    if (seat.room.floor.holderUserId === seat.person.id) keepFloor(seat);
  },
  GrantOpenMic(seat, userId, on) {
    needHost(seat);
    needSeat(seat, userId);
    const others = without(seat.room.floor.openMicUserIds, userId);
    change(seat.room, { openMicUserIds: on ? [...others, userId] : others });
  },
  MuteParticipant(seat, userId) {
    needHost(seat);
    const muted = needSeat(seat, userId);
    muted.isMuted = true;
    muted.wasMutedAway = !muted.connection;
    tell(muted, 'Muted');
    tellMedia(muted);
    releaseFloor(muted);
  },
  UpdateMediaState(seat, isMuted, isVideoOn) {
    const mayShow = isHost(seat) || seat.room.floor.cameraAllowedUserIds.includes(seat.person.id);
    seat.isMuted = isMuted ?? seat.isMuted;
    setCamera(seat, (isVideoOn ?? seat.isVideoOn) && mayShow);
  },
  ReportVideoActivity({ room, person }, isCameraOn, isSpeaking, isMoving) {
    if (isCameraOn) room.videoActivity.set(person.id, { isSpeaking, isMoving });
    else room.videoActivity.delete(person.id);
    lookAround(room);
  },
  ToggleParticipantCamera(seat, userId) {
    needHost(seat);
    const asked = needSeat(seat, userId);
    const { cameraAllowedUserIds: allowed, cameraPendingUserIds: pending } = seat.room.floor;
    if (allowed.includes(userId)) {
      change(seat.room, { cameraAllowedUserIds: without(allowed, userId) });
      tell(asked, 'CameraToggled', false);
      setCamera(asked, false);
    } else if (pending.includes(userId)) {
      change(seat.room, { cameraPendingUserIds: without(pending, userId) });
    } else {
      change(seat.room, { cameraPendingUserIds: [...pending, userId] });
      tell(asked, 'CameraRequested', { hostName: seat.person.name });
    }
  },
  AcceptCamera(seat) {
    const { room, person } = seat;
    const { cameraAllowedUserIds, cameraPendingUserIds } = room.floor;
    if (!cameraPendingUserIds.includes(person.id)) return;
    change(room, {
      cameraPendingUserIds: without(cameraPendingUserIds, person.id),
      cameraAllowedUserIds: [...cameraAllowedUserIds, person.id],
    });
    tell(seat, 'CameraToggled', true);
    setCamera(seat, true);
  },
  DeclineCamera({ room, person }) {
    const { cameraPendingUserIds } = room.floor;
    if (!cameraPendingUserIds.includes(person.id)) return;
    change(room, { cameraPendingUserIds: without(cameraPendingUserIds, person.id) });
    tell(room.seats.get(room.hostId), 'CameraDeclined', { displayName: person.name });
  },
  /** There is no filter here; a host that asks for one sees that. */
  EnableVoiceFilter(seat) {
    needHost(seat);
    tellAll(seat.room, 'VoiceFilterChanged', NO_FILTER);
  },
} satisfies Partial<RoomMethods>;

export const NO_FILTER = { enabled: false, available: false };
