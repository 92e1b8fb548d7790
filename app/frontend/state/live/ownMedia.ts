/** What this user lets the room hear and see. */
import type { CollabRoom } from '#/lib/collab/wire';
import type { CollabClient } from '#/state/collab/collabClient';
import { type CollabState, type CollabStore, isRoomHost } from '#/state/collab/collabStore';

type Speaker = Pick<CollabState, 'localUserId' | 'hostId' | 'openMicIds' | 'floorHolderId' | 'isMicOn'>;

export const holdsFloor = ({ localUserId, floorHolderId }: Pick<Speaker, 'localUserId' | 'floorHolderId'>) =>
  localUserId !== null && localUserId === floorHolderId;

/** The host, and whoever was given an open microphone, need no floor. */
export const speaksFreely = (room: Omit<Speaker, 'floorHolderId' | 'isMicOn'>) =>
  isRoomHost(room) || (room.localUserId !== null && room.openMicIds.includes(room.localUserId));

/** Who holds the floor; and who speaks freely, while their microphone is on. */
export const isHeard = (room: Speaker) => holdsFloor(room) || (speaksFreely(room) && room.isMicOn);

/** Keeps true what the room believes of this user's microphone and camera. */
export function createOwnMedia(client: Pick<CollabClient, 'hub'>, store: CollabStore, repeatActivity: () => void) {
  // A call that gets lost is made good at the return.
  const tell = (isMuted: boolean, isVideoOn: boolean | null) =>
    void client.hub?.updateMediaState(isMuted, isVideoOn).catch(() => {});

  // Given back the right to speak freely, nobody is on air before they say so.
  store.subscribe((room) => {
    if (!room.isMicOn || speaksFreely(room)) return;
    room.setMicOn(false);
    tell(true, null);
  });

  /** Says what is on. A seat that was kept for this user still shows what was on before. */
  return function seated({ participants }: CollabRoom) {
    const { localUserId, isMicOn, isCameraOn } = store.getState();
    const known = participants.find(({ userId }) => userId === localUserId);
    if (known && (known.isMuted === isMicOn || known.isVideoOn !== isCameraOn)) tell(!isMicOn, isCameraOn);
    repeatActivity();
  };
}
