import type { ClassState, CollabRoom, FloorState, RemoteViewport, RingState, RoomParticipant } from '#/lib/collab/wire';
import { type Clock, systemClock } from '#/lib/time/clock';
import { create, setVynValue } from '#/native-package';

export type { RoomParticipant };

export interface ChatMessage {
  id: string;
  senderId: string;
  senderName: string;
  text: string;
  /** An ISO date. */
  sentAt: string;
}

/** What belongs to the room: leaving it brings all of this back. */
const NO_ROOM = {
  isInRoom: false,
  roomId: null as string | null,
  inviteCode: null as string | null,
  hostId: null as string | null,
  /** What the room calls its drawing. */
  drawingName: null as string | null,
  participants: [] as readonly RoomParticipant[],
  /** By user id: the last name of everybody seen in this room. */
  knownNames: {} as Readonly<Record<string, string>>,
  /** By user id: when they last did something, in milliseconds since the epoch. */
  activityAt: {} as Readonly<Record<string, number>>,
  conversations: { general: [] } as Readonly<Record<string, readonly ChatMessage[]>>,
  isMicOn: false,
  isCameraOn: false,
  /** "syncing" while missed changes are fetched. */
  syncState: 'ok' as 'ok' | 'syncing',
  /** How many pictures of the canvas are on their way to the room, or from it. */
  picturesUnderWay: 0,
  /** Whose view this device follows, and where they look. */
  followingUserId: null as string | null,
  followeeViewport: null as RemoteViewport | null,
  followerIds: [] as readonly string[],
  floorHolderId: null as string | null,
  /** Who may speak without the floor. */
  openMicIds: [] as readonly string[],
  voiceStatus: 'off' as 'off' | 'connecting' | 'connected' | 'error',
  voiceFilterOn: false,
  voiceFilterAvailable: false,
  /** Whose filtered voice plays in place of the raw one. */
  filteredIds: [] as readonly string[],
  videoIds: [] as readonly string[],
  videoStats: { kbps: 0, bytes: 0, direction: 'none', width: 0, height: 0, fps: 0, limit: '' },
  studentView: { live: false, kbps: 0, bytes: 0, width: 0, height: 0, fps: 0 },
  videoMotion: { mode: 'off' as 'off' | 'calm' | 'live', pct: 0 },
  cameraAllowedIds: [] as readonly string[],
  cameraPendingIds: [] as readonly string[],
  spotlightId: null as string | null,
  classState: null as ClassState | null,
  /** The last call to the class that this host started. */
  ring: null as RingState | null,
};

const DEFAULTS = {
  ...NO_ROOM,
  status: 'idle' as 'idle' | 'connecting' | 'connected' | 'reconnecting' | 'disconnected',
  lastError: null as string | null,
  localUserId: null as string | null,
  localDisplayName: null as string | null,
  localAvatarUrl: null as string | null,
  isSpeakerOn: true,
  micPermission: 'unknown' as 'unknown' | 'granted' | 'denied' | 'blocked' | 'unsupported',
  /** A room is being created or joined. */
  joinInFlight: false,
};

type Fields = typeof DEFAULTS;

export const GENERAL_CONVERSATION = 'general';
/** Both sides find the same private conversation. */
export const dmConversationId = (a: string, b: string) => (a < b ? `dm:${a}|${b}` : `dm:${b}|${a}`);

const ACTIVITY_MS = 250;

/** The very same names when nothing is new. */
function learnNames(known: Fields['knownNames'], people: readonly RoomParticipant[]): Fields['knownNames'] {
  const fresh = people.filter(({ userId, displayName }) => displayName && known[userId] !== displayName);
  if (fresh.length === 0) return known;
  return { ...known, ...Object.fromEntries(fresh.map(({ userId, displayName }) => [userId, displayName])) };
}

const roomFields = ({ roomId, inviteCode, hostId, drawingName, participants }: CollabRoom) => ({
  isInRoom: true,
  roomId,
  inviteCode,
  hostId,
  drawingName,
  participants,
});

/** Setters of one field each. */
const setters = (set: (change: Partial<Fields>) => void) => {
  const field =
    <Key extends keyof Fields>(key: Key) =>
    (value: Fields[Key]) =>
      set({ [key]: value } as Pick<Fields, Key>);
  return {
    setError: field('lastError'),
    setMicOn: field('isMicOn'),
    setCameraOn: field('isCameraOn'),
    setSpeakerOn: field('isSpeakerOn'),
    setSyncState: field('syncState'),
    setDrawingName: field('drawingName'),
    setFollowerIds: field('followerIds'),
    setFolloweeViewport: field('followeeViewport'),
    setClassState: field('classState'),
    setRing: field('ring'),
    setVoiceStatus: field('voiceStatus'),
    setMicPermission: field('micPermission'),
    setFilteredIds: field('filteredIds'),
    setVideoIds: field('videoIds'),
    setVideoStats: field('videoStats'),
    setStudentView: field('studentView'),
    setVideoMotion: field('videoMotion'),
    setJoinInFlight: field('joinInFlight'),
  };
};

interface RoomActions {
  setStatus(status: Fields['status']): void;
  setLocalUser(id: string, name: string, avatar?: string | null): void;
  clearLocalUser(): void;
  /** Enters a room. */
  setRoom(room: CollabRoom): void;
  /** The same room again, after a lost connection. */
  updateRoom(room: CollabRoom): void;
  leaveRoom(): void;
  addParticipant(participant: RoomParticipant): void;
  removeParticipant(userId: string): void;
  setHost(userId: string): void;
  setParticipantHandRaised(userId: string, isHandRaised: boolean): void;
  /** What is not given stays. */
  updateParticipantMedia(userId: string, media: { isMuted?: boolean; isVideoOn?: boolean }): void;
  addMessage(message: ChatMessage, conversation?: string): void;
  startFollowing(userId: string): void;
  stopFollowing(): void;
  setFloorState(floor: Partial<FloorState>): void;
  setVoiceFilter(filter: { enabled: boolean; available: boolean }): void;
  /** Only news of the ring that is held. */
  patchRing(patch: Partial<RingState> & { ringId: string }): void;
  touchActivity(userId: string): void;
}

export type CollabState = Fields & ReturnType<typeof setters> & RoomActions;

/** What a device knows of its room. The app has one, `collabStore`. */
export const createCollabStore = (clock: Clock = systemClock) =>
  create<CollabState>((set, get) => {
    /** Who was active since that was last told: in a full room somebody always is. */
    let marks: Map<string, number> | null = null;
    const tellMarks = () => {
      const isNews = marks!.size > 0 && get().isInRoom;
      if (isNews) set({ activityAt: { ...get().activityAt, ...Object.fromEntries(marks!) } });
      marks = isNews ? new Map() : null;
      if (isNews) clock.after(ACTIVITY_MS, tellMarks);
    };
    const patchParticipant = (userId: string, patch: Partial<RoomParticipant>) =>
      set(({ participants }) => ({
        participants: participants.map((person) => (person.userId === userId ? { ...person, ...patch } : person)),
      }));
    return {
      ...DEFAULTS,
      ...setters(set),
      setStatus: (status) => set(status === 'connecting' ? { status, lastError: null } : { status }),
      setLocalUser: (localUserId, localDisplayName, avatar) =>
        set({ localUserId, localDisplayName, localAvatarUrl: avatar ?? null }),
      clearLocalUser: () => set({ localUserId: null, localDisplayName: null, localAvatarUrl: null }),
      setRoom: (room) =>
        set({
          ...roomFields(room),
          knownNames: learnNames({}, room.participants),
          conversations: NO_ROOM.conversations,
        }),
      updateRoom: (room) =>
        set(({ knownNames }) => ({ ...roomFields(room), knownNames: learnNames(knownNames, room.participants) })),
      leaveRoom: () => set(NO_ROOM),
      addParticipant: (person) =>
        set(({ participants, knownNames }) => ({
          participants: [...participants.filter(({ userId }) => userId !== person.userId), person],
          knownNames: learnNames(knownNames, [person]),
        })),
      removeParticipant: (userId) =>
        set((room) => ({
          participants: room.participants.filter((person) => person.userId !== userId),
          followerIds: room.followerIds.filter((id) => id !== userId),
          openMicIds: room.openMicIds.filter((id) => id !== userId),
          ...(room.followingUserId === userId && { followingUserId: null, followeeViewport: null }),
          ...(room.floorHolderId === userId && { floorHolderId: null }),
        })),
      setHost: (hostId) =>
        set(({ participants }) => ({
          hostId,
          participants: participants.map((person) => ({ ...person, isHost: person.userId === hostId })),
        })),
      setParticipantHandRaised: (userId, isHandRaised) => patchParticipant(userId, { isHandRaised }),
      updateParticipantMedia: (userId, { isMuted, isVideoOn }) =>
        patchParticipant(userId, {
          ...(isMuted !== undefined && { isMuted }),
          ...(isVideoOn !== undefined && { isVideoOn }),
        }),
      addMessage: (message, conversation = GENERAL_CONVERSATION) =>
        set((room) => {
          const messages = room.conversations[conversation] ?? [];
          if (messages.some(({ id }) => id === message.id)) return room;
          return { conversations: { ...room.conversations, [conversation]: [...messages, message] } };
        }),
      startFollowing: (followingUserId) => set({ followingUserId, followeeViewport: null }),
      stopFollowing: () => set({ followingUserId: null, followeeViewport: null }),
      setFloorState: (floor) =>
        set({
          floorHolderId: floor.holderUserId ?? null,
          openMicIds: floor.openMicUserIds ?? [],
          cameraAllowedIds: floor.cameraAllowedUserIds ?? [],
          cameraPendingIds: floor.cameraPendingUserIds ?? [],
          spotlightId: floor.spotlightUserId ?? null,
        }),
      setVoiceFilter: ({ enabled, available }) => set({ voiceFilterOn: enabled, voiceFilterAvailable: available }),
      patchRing: (patch) => {
        const { ring } = get();
        if (ring?.ringId === patch.ringId) set({ ring: { ...ring, ...patch } });
      },
      touchActivity(userId) {
        const now = clock.now();
        const { activityAt } = get();
        if (now - (activityAt[userId] ?? 0) < ACTIVITY_MS) return;
        if (marks) return void marks.set(userId, now);
        set({ activityAt: { ...activityAt, [userId]: now } });
        marks = new Map();
        clock.after(ACTIVITY_MS, tellMarks);
      },
    };
  });

export type CollabStore = ReturnType<typeof createCollabStore>;

/** The room this device is in, and all that belongs to it. */
export const useCollabStore = createCollabStore();
export const collabStore = useCollabStore;

export const isRoomHost = ({ localUserId, hostId }: Pick<CollabState, 'localUserId' | 'hostId'>) =>
  localUserId !== null && localUserId === hostId;

/** Ends once nothing sent to the room would be lost for want of a connection, or there is no room any more. */
export function whenConnected(store: CollabStore): Promise<void> {
  const isAway = ({ isInRoom, status }: CollabState) => isInRoom && status !== 'connected';
  return new Promise((resolve) => {
    if (!isAway(store.getState())) return resolve();
    const stop = store.subscribe((room) => {
      if (isAway(room)) return;
      stop();
      resolve();
    });
  });
}

/** Only the host, and whom the host has let, show themselves. */
export const mayShowCamera = (room: Pick<CollabState, 'localUserId' | 'hostId' | 'cameraAllowedIds'>) =>
  isRoomHost(room) || (room.localUserId !== null && room.cameraAllowedIds.includes(room.localUserId));

/** 1 once the drawing that was open last time is back: joining a room by a link waits for it. */
export const COLLAB_ENGINE_READY_SLOT = 'collab:engineReady';
let isEngineReady = false;
export function markCollabEngineReady() {
  if (isEngineReady) return;
  isEngineReady = true;
  setVynValue(COLLAB_ENGINE_READY_SLOT, 1);
}
