/** An app that starts on a room's drawing finds its way back into the room, or to what was open before. */
import type { CollabHub } from '#/lib/collab/hub';
import type { VynEngine } from '#/native-package';
import { activeDrawing, type DrawingMeta, drawingStore, findDrawing } from '#/state/drawingStore';
import { loadDrawing } from '#/state/drawings/activeDrawing';
import type { RoomClient } from '../collabClient';
import { collabStore } from '../collabStore';
import { log } from '../log';

/** Once per run. */
let isDone = false;

const roomOf = (drawing: DrawingMeta | null | undefined) =>
  !drawing || drawing.deletedAt ? null : drawing.collabCode || drawing.collabRoomId;

/**
 * Where the open drawing belongs to a room, its canvas can go back in only over a connection, and a call to the class
 * arrives there. The result calls it off.
 */
export function connectForDrawing({ connect, isConnected }: Pick<RoomClient, 'connect' | 'isConnected'>) {
  let isWanted = true;
  void drawingStore.whenHydrated().then(async () => {
    if (!isWanted || !roomOf(activeDrawing())) return;
    if (collabStore.getState().isInRoom || isConnected()) return;
    // Nobody has asked for it, so nobody needs to hear that it failed.
    await connect().catch(() => collabStore.getState().setError(null));
  });
  return () => {
    isWanted = false;
  };
}

interface Way {
  engine: VynEngine | null;
  hub: CollabHub | null;
  joinRoom(code: string): Promise<void>;
}

export async function returnToRoom({ engine, hub, joinRoom }: Way) {
  const { localUserId, isInRoom, joinInFlight } = collabStore.getState();
  if (isDone || !hub || !localUserId) return;
  if (isInRoom) isDone = true;
  const drawing = activeDrawing();
  const code = roomOf(drawing);
  if (isDone || joinInFlight || !engine || !drawing || !code || drawing.collabLeft) return;
  isDone = true;
  const isHost = drawing.collabHostId === localUserId;
  try {
    // A room that can't be seen has ended for this user.
    const room = await hub.peekRoom(code).catch(() => null);
    if (room?.inviteCode) {
      log(isHost ? 'taking the host seat again' : 'rejoining the room of the last run', room.inviteCode);
      if (!isHost) return await joinRoom(room.inviteCode);
      const { localDisplayName, localAvatarUrl } = collabStore.getState();
      return await hub.rejoinRoom(room.inviteCode, localUserId, localDisplayName ?? '', localAvatarUrl);
    }
    log('the room of the last run has ended');
    // Only what came here through the room makes way.
    const before = isHost || !drawing.collabRoomId ? null : drawingBefore(drawing);
    if (before) await loadDrawing(engine, before.id);
  } catch (error) {
    console.warn('[collab] the way back into the room failed', error);
  }
}

function drawingBefore(drawing: DrawingMeta): DrawingMeta | undefined {
  const before = findDrawing(drawing.collabPreJoinId ?? '');
  if (before && !before.deletedAt) return before;
  return drawingStore
    .get('list')
    .filter(({ id, deletedAt, collabRoomId }) => id !== drawing.id && !deletedAt && !collabRoomId)
    .sort((a, b) => (b.lastOpenedAt ?? 0) - (a.lastOpenedAt ?? 0))[0];
}
