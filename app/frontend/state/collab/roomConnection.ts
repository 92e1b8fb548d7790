/** One connection to the server at a time. While this device is in a room, a lost one is sought again. */
import { type ClientConnection, CollabHub } from '#/lib/collab/hub';
import type { OwnRecords } from '#/lib/collab/ownRecords';
import { CollabEvent, type CollabEvents } from '#/lib/collab/protocol';
import { type Clock, pause } from '#/lib/time/clock';
import type { CollabStore } from './collabStore';
import { warn } from './log';

export const FIRST_RETRY_MS = 1500;
export const LONGEST_RETRY_MS = 30_000;
export const DEADLINE_MS = 90_000;
/**
 * The answer to an opening may be lost. The library then waits for it, also to stop: nobody may wait for that. Should the
 * connection open after all, it closes.
 */
const LONGEST_TRY_MS = 20_000;
export const OUT_OF_REACH = "Can't reach the server. Check your connection and try again.";

export interface ConnectionParts {
  store: CollabStore;
  clock: Clock;
  ownRecords: OwnRecords;
  /** `onRetry` hears of each try to come back by itself, which begins after a pause. */
  createConnection(told: { onRetry(pauseMs: number): void }): ClientConnection;
  /** A connection's hub, before anything comes in. */
  setUp(hub: CollabHub): void;
  onEvent<Event extends CollabEvent>(event: Event, payload: CollabEvents[Event]): void;
  /** It is gone for a moment or for good, and the seat in the room perhaps with it. */
  onLost(): void;
  /** It is back. */
  onReturned(): void;
  /** The server could not be reached for too long. */
  giveUp(): void;
}

export type RoomConnection = ReturnType<typeof createRoomConnection>;

export function createRoomConnection(parts: ConnectionParts) {
  const { store, clock, ownRecords } = parts;
  let conn: ClientConnection | null = null;
  /** Stays after a close, so that lasting changes can wait in it. */
  let hub: CollabHub | null = null;
  let connecting: Promise<ClientConnection> | null = null;
  /** What a room still tells somebody who is on the way out belongs on no canvas. */
  let leaving: ClientConnection | null = null;
  /** Since when there has been no connection for the room. */
  let lostAt: number | null = null;
  let isComingBack = false;

  const hubListeners = new Set<() => void>();
  function setHub(next: CollabHub | null) {
    hub = next;
    for (const listener of [...hubListeners]) listener();
  }

  /** Two who ask at once share one attempt. */
  async function connect(): Promise<ClientConnection> {
    if (conn?.state === 'Connected') return conn;
    if (connecting) return connecting;
    const attempt = open().finally(() => {
      if (connecting === attempt) connecting = null;
    });
    connecting = attempt;
    return attempt;
  }

  /** Where one try gets no answer, the next may. */
  async function open(isLastTry = false): Promise<ClientConnection> {
    // One that is still trying to come back would speak for the same person.
    const former = conn;
    let endTry = () => {};
    const mine = parts.createConnection({
      onRetry(pauseMs) {
        endTry();
        endTry = clock.after(pauseMs + LONGEST_TRY_MS, () => {
          if (conn !== mine || mine.state !== 'Reconnecting') return;
          mine.stop().catch(() => {});
          closed(mine);
        });
      },
    });
    conn = mine;
    former?.stop().catch(() => {});
    const myHub = new CollabHub(mine, ownRecords);
    parts.setUp(myHub);
    for (const event of Object.values(CollabEvent)) {
      mine.on(event, (payload) => {
        if (conn === mine && leaving !== mine) parts.onEvent(event, payload);
      });
    }
    mine.onreconnecting(() => {
      if (conn !== mine) return;
      parts.onLost();
      store.getState().setStatus('reconnecting');
      showAway();
    });
    mine.onreconnected(() => {
      if (conn !== mine) return;
      store.getState().setStatus('connected');
      parts.onReturned();
    });
    mine.onclose((error) => closed(mine, error));

    store.getState().setStatus('connecting');
    try {
      await Promise.race([mine.start(), pause(clock, LONGEST_TRY_MS)]);
      if (mine.state !== 'Connected') throw new Error('No answer');
    } catch (error) {
      warn('no connection', error);
      if (conn === mine && mine.state === 'Connecting' && !isLastTry) return open(true);
      mine.stop().catch(() => {});
      const told = new Error(OUT_OF_REACH);
      if (conn === mine) {
        conn = null;
        store.setState({ status: 'disconnected', lastError: told.message });
        // It took the place of one that was on its way back.
        if (store.getState().isInRoom) void comeBack();
      }
      throw told;
    }
    if (conn !== mine) {
      // Left, or signed out, meanwhile.
      mine.stop().catch(() => {});
      throw new Error('Not connected');
    }
    lostAt = null;
    store.getState().setStatus('connected');
    setHub(myHub);
    return mine;
  }

  /** Until the return what is drawn here stays here, and the user can see that. */
  function showAway() {
    if (store.getState().isInRoom) store.getState().setSyncState('syncing');
  }

  function closed(which: ClientConnection, error?: Error) {
    if (conn && conn !== which) return;
    const wasCurrent = conn === which;
    conn = null;
    store.setState({ status: 'disconnected', ...(error && { lastError: OUT_OF_REACH }) });
    showAway();
    if (wasCurrent && store.getState().isInRoom) void comeBack();
  }

  async function comeBack() {
    if (isComingBack) return;
    isComingBack = true;
    await tryToReturn().finally(() => {
      isComingBack = false;
    });
  }

  async function tryToReturn() {
    lostAt ??= clock.now();
    const since = lostAt;
    for (let delay = FIRST_RETRY_MS; ; delay = Math.min(delay * 2, LONGEST_RETRY_MS)) {
      await pause(clock, delay);
      if (!store.getState().isInRoom || conn) return;
      if (clock.now() - since > DEADLINE_MS) {
        lostAt = null;
        return parts.giveUp();
      }
      try {
        await connect();
        // Should this connection be lost, too, its own close looks for the next.
        return parts.onReturned();
      } catch (error) {
        warn('reconnect attempt failed — retrying', error);
      }
    }
  }

  return {
    connect,
    isThere: () => conn !== null,
    isOpen: () => conn?.state === 'Connected',
    lastHub: () => hub,
    /** The hub of the connection that stands now. */
    liveHub: () => (hub && hub.conn === conn ? hub : null),
    onHubChanged(listener: () => void) {
      hubListeners.add(listener);
      return () => void hubListeners.delete(listener);
    },
    stopListening() {
      leaving = conn;
    },
    /** Drops the connection and all that belongs to it. */
    async hangUp() {
      const mine = conn;
      conn = null;
      connecting = null;
      lostAt = null;
      setHub(null);
      const isOpen = mine?.state === 'Connected';
      const stopped = mine?.stop().catch(() => {});
      if (isOpen) await stopped;
    },
  };
}
