/** What each event of a room changes in the room store and in the chain of records. */
import { CHAIN_GENESIS, type ChainTracker } from '#/lib/collab/chain';
import type { OwnRecords } from '#/lib/collab/ownRecords';
import { type ChatText, type CollabEvent, type CollabEvents, RECORD_EVENT } from '#/lib/collab/protocol';
import type { ChainStamp } from '#/lib/collab/wire';
import type { Clock } from '#/lib/time/clock';
import { type ChatMessage, type CollabStore, dmConversationId } from './collabStore';

/**
 * The payload type follows from the key, so a handler with the wrong payload does not compile.
 * Events without an entry have no rule here.
 */
type Rules = { [Event in CollabEvent]?: (payload: CollabEvents[Event]) => void };

interface RoomParts {
  store: CollabStore;
  chain: ChainTracker;
  ownRecords: OwnRecords;
  clock: Clock;
}

const RECORD_EVENTS = new Set<CollabEvent>(Object.values(RECORD_EVENT));
export const isRecordEvent = (event: CollabEvent) => RECORD_EVENTS.has(event);

/** Servers differ in how they name a message and its time. */
function readMessage(message: ChatText, now: number): ChatMessage {
  const { id, messageId, senderId, senderName, text, sentAt, timestamp } = message;
  // The fallbacks run from left to right. With neither id nor time, a message from 'b' read at now
  // = 5 gets the id 'b-5' and the ISO time of 5 ms after the epoch. An absent text becomes '', so
  // the stored message has a string there.
  return {
    id: id ?? messageId ?? `${senderId}-${timestamp ?? now}`,
    senderId,
    senderName,
    text: text ?? '',
    sentAt: sentAt ?? timestamp ?? new Date(now).toISOString(),
  };
}

/** Nothing of a room outlasts it: neither what waited to be sent nor the place in its chain. */
export function leaveLocally({ store, chain, ownRecords }: Omit<RoomParts, 'clock'>) {
  ownRecords.clear();
  chain.reset();
  store.getState().leaveRoom();
}

export function createRoomRules(parts: RoomParts): Rules {
  const { store, chain, ownRecords, clock } = parts;
  // This snapshot is taken once and serves for its actions. Values that change must be read anew
  // through store.getState(), as RingProgress does, or they would be those from before the room.
  const room = store.getState();
  const lose = () => leaveLocally(parts);
  // Both ChainState and ResyncDone end here: the server's position is adopted first, then the
  // 'syncing' that RoomJoined has set gives way to 'ok'.
  const standAt = (stamp: ChainStamp) => {
    chain.adopt(stamp);
    room.setSyncState('ok');
  };
  const touch = ({ senderId }: { senderId?: string }) => {
    if (senderId) room.touchActivity(senderId);
  };

  return {
    RoomCreated(created) {
      ownRecords.clear();
      room.setRoom(created);
      chain.reset();
      // Whoever creates a room knows where its chain begins, so the position is set here without
      // waiting for a ChainState.
      chain.adopt({ seq: 0, chainHead: CHAIN_GENESIS });
    },
    RoomJoined(joined) {
      ownRecords.clear(joined.roomId);
      room.setRoom(joined);
      // The position follows what the room holds.
      chain.reset();
      // The chain has no position from here until standAt adopts one, and the state shows that
      // gap.
      room.setSyncState('syncing');
    },
    RoomRejoined: room.updateRoom,
    RoomRejoinFailed: lose,
    Superseded: lose,
    Kicked: lose,

    ParticipantJoined: room.addParticipant,
    ParticipantLeft: room.removeParticipant,
    HostChanged: room.setHost,
    DrawingNameChanged: ({ drawingName }) => room.setDrawingName(drawingName),

    StrokeAdded: touch,
    ItemTransformed: touch,
    ApplyItemsTransform: touch,
    StrokeBegun: touch,
    StrokePointsReceived: touch,
    StrokeReshapeLive: touch,
    StrokeEnded: touch,
    TextTyping: touch,
    SelectionLiveTransform: touch,
    // The viewport event can name its person in two ways. With userId 'a' and senderId 'b', the
    // activity is counted for 'a'.
    ViewportUpdated: ({ userId, senderId }) => touch({ senderId: userId ?? senderId }),

    ChainState: standAt,
    ResyncDone: standAt,

    MessageReceived(message) {
      touch(message);
      room.addMessage(readMessage(message, clock.now()));
    },
    PrivateMessageReceived(message) {
      const { senderId, recipientId } = message;
      // The conversation id is made of both people, so a message that lacks one of them is dropped
      // before it counts as activity.
      if (!senderId || !recipientId) return;
      touch(message);
      room.addMessage(readMessage(message, clock.now()), dmConversationId(senderId, recipientId));
    },
    HandRaised({ userId, isRaised }) {
      if (!userId) return;
      room.touchActivity(userId);
      room.setParticipantHandRaised(userId, isRaised);
    },
    ReactionReceived(reaction) {
      // A reaction leaves nothing else in the room store; showing it is up to the notices.
      if (reaction.emoji) touch(reaction);
    },

    MediaStateChanged({ userId, isMuted, isVideoOn }) {
      if (userId) room.updateParticipantMedia(userId, { isMuted, isVideoOn });
    },
    Muted: () => room.setMicOn(false),
    CameraToggled: (isOn) => room.setCameraOn(Boolean(isOn)),
    FollowerChanged: ({ followerIds }) => room.setFollowerIds(followerIds ?? []),
    FloorChanged: room.setFloorState,
    VoiceFilterChanged: ({ enabled, available }) =>
      room.setVoiceFilter({ enabled: Boolean(enabled), available: Boolean(available) }),

    ClassChanged: (state) => room.setClassState(state ?? null),
    RingStarted(ring) {
      if (ring) room.setRing(ring);
    },
    RingProgress(progress) {
      // Read anew because the ring may have been set or replaced since the rules were created.
      // Progress without a known ring is ignored.
      const { ring } = store.getState();
      if (!progress || !ring) return;
      const { ringId, ringing, joined, cancelled, expired, declined, targets, endsAt } = progress;
      // A ring that was repeated goes on under its new id.
      if (ring.ringId !== ringId) room.setRing({ ...ring, ringId });
      const known = { ringing, joined, cancelled, expired, declined, targets, endsAt };
      // Fields that the server left out must not overwrite what is known. With { joined: 2,
      // declined: 0 } both numbers are patched, since 0 is not undefined, while targets and endsAt
      // keep their former values.
      const told = Object.fromEntries(Object.entries(known).filter(([, value]) => value !== undefined));
      room.patchRing({ ringId, ...told });
    },
    Error: room.setError,
  };
}
