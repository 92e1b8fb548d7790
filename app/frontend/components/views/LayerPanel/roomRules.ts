/** Who may change what: outside a room everything, in it the host everything and others what is theirs. */
import type { LayerItem } from '#/lib/layers/layerModel';
import type { CollabState } from '#/state/collab/collabStore';

type Room = Pick<CollabState, 'isInRoom' | 'localUserId' | 'hostId'>;

export const isGuestOfRoom = ({ isInRoom, localUserId, hostId }: Room) =>
  isInRoom && Boolean(localUserId) && localUserId !== hostId;

export const canEdit = (room: Room, { owner }: LayerItem) =>
  !isGuestOfRoom(room) || (Boolean(owner) && owner === room.localUserId);
