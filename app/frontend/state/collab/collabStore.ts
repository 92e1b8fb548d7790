import { create, setVynValue } from '#/native-package';

export interface RoomParticipant {
  userId: string;
  displayName: string;
  avatarUrl: string | null;
}

export interface CollabState {
  /** This device's user, as the room knows them. */
  localUserId: string | null;
  isInRoom: boolean;
  roomId: string | null;
  inviteCode: string | null;
  hostId: string | null;
  /** What the room calls its drawing. */
  drawingName: string | null;
  participants: readonly RoomParticipant[];
  /** By user id: when they last did something, in milliseconds since the epoch. */
  activityAt: Readonly<Record<string, number>>;
  /** Whose view this device follows. */
  followingUserId: string | null;
  setDrawingName(drawingName: string): void;
}

/** The room this device is in, and all that belongs to it. */
export const useCollabStore = create<CollabState>((set) => ({
  localUserId: null,
  isInRoom: false,
  roomId: null,
  inviteCode: null,
  hostId: null,
  drawingName: null,
  participants: [],
  activityAt: {},
  followingUserId: null,
  setDrawingName: (drawingName) => set({ drawingName }),
}));
export const collabStore = useCollabStore;

export const isRoomHost = ({ localUserId, hostId }: CollabState) => localUserId !== null && localUserId === hostId;

/** Joining a room by code waits for it. */
export const markCollabEngineReady = () => setVynValue('collab:engineReady', 1);
