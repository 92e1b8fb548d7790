import { ChainTracker } from '#/lib/collab/chain';
import type { CollabHub } from '#/lib/collab/hub';
import { createOwnRecords, type OwnRecord } from '#/lib/collab/ownRecords';
import { CollabEvent, type CollabEvents } from '#/lib/collab/protocol';
import type { CollabRoom, RecordStamp } from '#/lib/collab/wire';
import { type Clock, systemClock } from '#/lib/time/clock';
import type { CollabStore } from './collabStore';
import { CALLBACK_OF, type CollabHandlers, type ForwardedEvent } from './handlers';
import { warn } from './log';
import { createRoomActions, type RoomActions } from './roomActions';
import { type ConnectionParts, createRoomConnection } from './roomConnection';
import { createRoomRules, isRecordEvent, leaveLocally } from './roomEvents';
import { createSeat } from './seat';

/** The way into rooms, and what screens can do there. */
export interface CollabClient extends RoomActions {
  /** Null before the first connection. After a lost one its lasting changes wait for the return. */
  readonly hub: CollabHub | null;
  /** Who applies the room's events to the canvas; the result removes them. */
  registerHandlers(handlers: CollabHandlers): () => void;
}

export interface ClientParts {
  store: CollabStore;
  createConnection: ConnectionParts['createConnection'];
  clock?: Clock;
  chain?: ChainTracker;
  /** The rest of the app hears of an event before the room changes. */
  onEvent?<Event extends CollabEvent>(event: Event, payload: CollabEvents[Event]): void;
  /** The room was given up, or a change could not be shared. */
  notify?(title: string, body: string): void;
  /** The user leaves of their own accord. */
  onLeave?(inviteCode: string): void;
  /** The user's own reaction floats here, too. */
  onReaction?(emoji: string): void;
}

const CHECK_MS = 5000;

export type RoomClient = ReturnType<typeof createCollabClient>;

/** The way into rooms. The app has one. */
export function createCollabClient(parts: ClientParts) {
  const { store, clock = systemClock, chain = new ChainTracker(clock), notify } = parts;
  const ownRecords = createOwnRecords(() => store.getState().roomId);
  const rules = createRoomRules({ store, chain, ownRecords, clock });
  const loseRoom = () => leaveLocally({ store, chain, ownRecords });
  let handlers: CollabHandlers = {};

  const touchMe = () => {
    const { localUserId, touchActivity } = store.getState();
    if (localUserId) touchActivity(localUserId);
  };
  const giveUp = () => {
    warn('reconnect deadline passed — leaving the room locally');
    loseRoom();
    notify?.('Connection lost', 'Left the room — the server could not be reached.');
  };
  const connection = createRoomConnection({
    store,
    clock,
    ownRecords,
    createConnection: parts.createConnection,
    setUp(hub) {
      Object.assign(hub, {
        onActivity: touchMe,
        onStamp,
        onBulkStamp: (stamp: RecordStamp) => chain.adopt(stamp),
        onDetached: () => void seat.takeBack(),
        onGivenUp,
      });
    },
    onEvent: handle,
    onLost: () => seat.mayBeLost(),
    onReturned: () => void seat.takeBack(),
    giveUp,
  });
  const seat = createSeat({ store, clock, chain, connection, giveUp });
  const { liveHub } = connection;

  // Events

  function forward<Event extends CollabEvent>(event: Event, payload: CollabEvents[Event]) {
    const callback = handlers[CALLBACK_OF[event as ForwardedEvent]] as ((payload: unknown) => void) | undefined;
    try {
      callback?.(payload);
    } catch (error) {
      // The room goes on without what could not be shown.
      warn(event, 'could not be applied', error);
    }
  }

  /** Everything is applied here before its stamp moves the chain. */
  function handle<Event extends CollabEvent>(event: Event, payload: CollabEvents[Event]) {
    parts.onEvent?.(event, payload);
    const isOver = event === CollabEvent.Kicked || event === CollabEvent.Superseded;
    if (isOver) forward(event, payload);
    rules[event]?.(payload);
    if (!isOver) forward(event, payload);
    if (isRecordEvent(event)) chain.observe(payload as RecordStamp);
    ownRecords.passed(chain.position.seq);
    if (event === CollabEvent.RoomRejoined) void seat.taken(payload as CollabRoom);
  }

  function onStamp(stamp: RecordStamp, record: OwnRecord) {
    if (chain.isReady && stamp.seq <= chain.position.seq) {
      ownRecords.drop(record);
      handlers.onRecordRefused?.(record);
      return;
    }
    chain.observe(stamp);
    ownRecords.passed(chain.position.seq);
  }

  chain.setCallbacks({
    onDivergence: (seq) => {
      // Whoever comes back to a room asks for everything missed once the own changes have gone.
      if (ownRecords.isDetached) return;
      // The next check notices the difference again.
      const failed = () => chain.endSync();
      liveHub()?.resyncFrom(seq).catch(failed) ?? failed();
    },
    onSyncState: (state) => store.getState().setSyncState(state),
  });

  function onGivenUp({ method }: OwnRecord) {
    warn(method, 'was not taken by the room, however often it was sent');
    notify?.('Not everything was shared', 'A change on your canvas could not be sent to the others in the room.');
  }

  // While in a room, this device's history is compared with the server's.
  let stopChecks: (() => void) | null = null;
  const watchRoom = ({ roomId }: { roomId: string | null }) => {
    if (roomId && !stopChecks) {
      stopChecks = clock.every(CHECK_MS, () => {
        const live = liveHub();
        // A check that got no answer is made again.
        live?.getChainState().then(
          (stamp) => chain.check(stamp),
          () => {},
        );
      });
    } else if (!roomId && stopChecks) {
      stopChecks();
      stopChecks = null;
      chain.reset();
    }
  };
  store.subscribe(watchRoom);

  const client: CollabClient = {
    ...createRoomActions({
      ...{ store, clock, chain, ownRecords, connection, seat, touchMe },
      showView: (view) => handlers.onViewportUpdated?.(view),
      onLeave: parts.onLeave,
      onReaction: parts.onReaction,
    }),
    get hub() {
      return connection.lastHub();
    },
    registerHandlers(next) {
      handlers = next;
      return () => {
        if (handlers === next) handlers = {};
      };
    },
  };

  return Object.assign(client, {
    connect: connection.connect,
    ownRecords,
    isConnected: connection.isThere,
    onHubChanged: connection.onHubChanged,
    /** Nobody is signed in any more: the next user must find nothing of this one. */
    signOut() {
      void connection.hangUp();
      loseRoom();
      store.getState().setStatus('idle');
    },
  });
}
