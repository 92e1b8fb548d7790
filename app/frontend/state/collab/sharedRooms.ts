/** The rooms that this person has created or joined, one for each shared drawing. */
import { useMemo } from 'react';
import { createOwnedStore } from '#/state/session/ownedStore';

export interface SharedRoom {
  roomId: string;
  /** "" when it was never known. */
  inviteCode: string;
  drawingName: string;
  /** The drawing's id on the server. */
  drawingId?: string;
  /** Milliseconds since the epoch. */
  lastJoinedAt: number;
}

const MOST_ROOMS = 24;
const UNTITLED = 'Untitled';

export const sharedRoomsStore = createOwnedStore('sharedRooms', { rooms: [] as SharedRoom[] });

type Shared = Pick<SharedRoom, 'roomId' | 'drawingId'>;
const sameDrawing = (a: Shared, b: Shared) =>
  a.drawingId && b.drawingId ? a.drawingId === b.drawingId : a.roomId === b.roomId;

/** Any name is better than none. */
const chooseName = (...names: (string | undefined)[]) =>
  names.find((name) => name && name !== UNTITLED) ?? names.find(Boolean) ?? UNTITLED;

/** Puts a room first in the list, in the place of older ones of the same drawing. */
export function recordSharedRoom(room: Omit<SharedRoom, 'lastJoinedAt'>) {
  const rooms = sharedRoomsStore.get('rooms');
  const former = rooms.find((other) => sameDrawing(other, room));
  const entry: SharedRoom = {
    roomId: room.roomId,
    inviteCode: room.inviteCode || former?.inviteCode || '',
    drawingName: chooseName(room.drawingName, former?.drawingName),
    drawingId: room.drawingId || former?.drawingId,
    lastJoinedAt: Date.now(),
  };
  const others = rooms.filter((other) => !sameDrawing(other, room) && !sameDrawing(other, entry));
  sharedRoomsStore.set('rooms', [entry, ...others].slice(0, MOST_ROOMS));
}

/** Newest first. */
export function useSharedRooms(): SharedRoom[] {
  const rooms = sharedRoomsStore.use('rooms');
  return useMemo(() => [...rooms].sort((a, b) => b.lastJoinedAt - a.lastJoinedAt), [rooms]);
}
