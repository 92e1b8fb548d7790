import { ChainTracker } from '#/lib/collab/chain';
import { type ClientConnection, CollabHub } from '#/lib/collab/hub';
import { createOwnRecords, type OwnRecord } from '#/lib/collab/ownRecords';
import { CollabEvent, type CollabEvents } from '#/lib/collab/protocol';
import type { CollabRoom, RecordStamp, RingState } from '#/lib/collab/wire';
import { type Clock, systemClock } from '#/lib/time/clock';
import type { CollabStore } from './collabStore';
import { CALLBACK_OF, type CollabHandlers, type ForwardedEvent } from './handlers';
import { hubErrorText } from './hubErrorText';
import { createRoomRules, isRecordEvent, leaveLocally } from './roomEvents';

/** Everything a screen can do about rooms. Unless it says otherwise, an operation never fails: it logs what went wrong. */
export interface CollabClient {
  /** Null before the first connection. After a lost one its lasting changes wait for the return. */
  readonly hub: CollabHub | null;

  /** The room itself comes as an event. Creating and joining fail with the server's reason, kept as `lastError` too. */
  createRoom(preferredCode?: string | null): Promise<void>;
  joinRoom(inviteCode: string): Promise<void>;
  leaveRoom(): Promise<void>;

  /** These four fail when the message did not go. */
  sendMessage(text: string): Promise<void>;
  sendPrivateMessage(recipientId: string, text: string): Promise<void>;
  toggleHandRaise(): Promise<void>;
  sendReaction(emoji: string): Promise<void>;

  followUser(userId: string): Promise<void>;
  unfollow(): Promise<void>;

  /** True when this user may speak now. */
  requestFloor(): Promise<boolean>;
  releaseFloor(): Promise<void>;
  grantOpenMic(userId: string, on: boolean): Promise<void>;
  enableVoiceFilter(on: boolean): Promise<void>;
  setCamera(on: boolean): Promise<void>;
  acceptCamera(): Promise<void>;
  declineCamera(): Promise<void>;

  kickParticipant(userId: string): Promise<void>;
  transferHost(userId: string): Promise<void>;
  lowerHand(userId: string): Promise<void>;
  lowerAllHands(): Promise<void>;
  blockParticipant(userId: string): Promise<void>;
  muteParticipant(userId: string): Promise<void>;
  toggleParticipantCamera(userId: string): Promise<void>;

  subscribeClass(on: boolean): Promise<void>;
  ringClass(scope?: 'board' | 'all', title?: string | null, body?: string | null): Promise<RingState | null>;
  ringFeedback(ringId: string, status: 'joined' | 'cancelled'): Promise<void>;

  /** Who applies the room's events to the canvas; the result removes them. */
  registerHandlers(handlers: CollabHandlers): () => void;
}

export interface ClientParts {
  store: CollabStore;
  createConnection(): ClientConnection;
  clock?: Clock;
  chain?: ChainTracker;
  /** The rest of the app hears of an event before the room changes. */
  onEvent?<Event extends CollabEvent>(event: Event, payload: CollabEvents[Event]): void;
  /** The room was given up, or a change could not be shared. */
  notify?(title: string, body: string): void;
  /** The user's own reaction floats here, too. */
  onReaction?(emoji: string): void;
}

const CHECK_MS = 5000;
const FIRST_RETRY_MS = 1500;
const LONGEST_RETRY_MS = 30_000;
const DEADLINE_MS = 90_000;
/** A server that does not answer must not keep anybody in a room. */
const GOODBYE_MS = 3000;

const log = (...what: unknown[]) => console.info('[collab]', ...what);
const warn = (...what: unknown[]) => console.warn('[collab]', ...what);

export type RoomClient = ReturnType<typeof createCollabClient>;

/** The way into rooms, over one connection at a time. The app has one. */
export function createCollabClient(parts: ClientParts) {
  const { store, clock = systemClock, chain = new ChainTracker(clock), notify } = parts;
  const ownRecords = createOwnRecords(() => store.getState().roomId);
  const rules = createRoomRules({ store, chain, ownRecords, clock });
  const loseRoom = () => leaveLocally({ store, chain, ownRecords });
  let conn: ClientConnection | null = null;
  /** Stays after a close, so that lasting changes can wait in it. */
  let hub: CollabHub | null = null;
  let connecting: Promise<ClientConnection> | null = null;
  let rejoining: CollabHub | null = null;
  /** What a room still tells somebody who is on the way out belongs on no canvas. */
  let leaving: ClientConnection | null = null;
  /** Grows whenever the seat may be lost: what a former return to the room has yet to do is void then. */
  let losses = 0;
  /** Since when there has been no connection for the room. */
  let lostAt: number | null = null;
  let isComingBack = false;
  let handlers: CollabHandlers = {};

  const liveHub = () => (hub && hub.conn === conn ? hub : null);
  const needHub = () => {
    const live = liveHub();
    if (!live) throw new Error('Not connected');
    return live;
  };
  const touchMe = () => {
    const { localUserId, touchActivity } = store.getState();
    if (localUserId) touchActivity(localUserId);
  };
  const pause = (ms: number) => new Promise<void>((resolve) => void clock.after(ms, resolve));

  const hubListeners = new Set<() => void>();
  function setHub(next: CollabHub | null) {
    hub = next;
    for (const listener of [...hubListeners]) listener();
  }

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
    if (event === CollabEvent.RoomRejoined) void returned(payload as CollabRoom);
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

  // The connection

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

  async function open(): Promise<ClientConnection> {
    // One that is still trying to come back would speak for the same person.
    const former = conn;
    const mine = parts.createConnection();
    conn = mine;
    former?.stop().catch(() => {});
    const myHub = new CollabHub(mine, ownRecords);
    Object.assign(myHub, {
      onActivity: touchMe,
      onStamp,
      onBulkStamp: (stamp: RecordStamp) => chain.adopt(stamp),
      onDetached: () => void rejoinIfInRoom(),
      onGivenUp,
    });
    for (const event of Object.values(CollabEvent)) {
      mine.on(event, (payload) => {
        if (conn === mine && leaving !== mine) handle(event, payload);
      });
    }
    mine.onreconnecting(() => {
      if (conn !== mine) return;
      losses += 1;
      store.getState().setStatus('reconnecting');
      showAway();
    });
    mine.onreconnected(() => {
      if (conn !== mine) return;
      store.getState().setStatus('connected');
      void rejoinIfInRoom();
    });
    mine.onclose((error) => closed(mine, error));

    store.getState().setStatus('connecting');
    try {
      await mine.start();
    } catch (error) {
      warn('no connection', error);
      const told = new Error("Can't reach the server. Check your connection and try again.");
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
    store.setState({ status: 'disconnected', ...(error && { lastError: error.message }) });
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
      await pause(delay);
      if (!store.getState().isInRoom || conn) return;
      if (clock.now() - since > DEADLINE_MS) return giveUp();
      try {
        await connect();
        // Should this connection be lost, too, its own close looks for the next.
        return void rejoinIfInRoom();
      } catch (error) {
        warn('reconnect attempt failed — retrying', error);
      }
    }
  }

  function giveUp() {
    lostAt = null;
    warn('reconnect deadline passed — leaving the room locally');
    loseRoom();
    notify?.('Connection lost', 'Left the room — the server could not be reached.');
  }

  /** Drops the connection and all that belongs to it. */
  async function hangUp() {
    const mine = conn;
    conn = null;
    connecting = null;
    lostAt = null;
    setHub(null);
    await mine?.stop().catch(() => {});
  }

  // Coming back to a room

  /** Takes the seat back. The answer comes as an event. */
  async function rejoinIfInRoom() {
    const mine = liveHub();
    if (!mine || rejoining === mine) return;
    rejoining = mine;
    losses += 1;
    const since = clock.now();
    try {
      for (let delay = FIRST_RETRY_MS; ; delay = Math.min(delay * 2, LONGEST_RETRY_MS)) {
        const { isInRoom, inviteCode, localUserId, localDisplayName, localAvatarUrl } = store.getState();
        if (liveHub() !== mine || !isInRoom || !inviteCode || !localUserId) return;
        if (clock.now() - since > DEADLINE_MS) return giveUp();
        log('seat lost — rejoining room', inviteCode);
        try {
          return await mine.rejoinRoom(inviteCode, localUserId, localDisplayName ?? '', localAvatarUrl);
        } catch (error) {
          warn('rejoin failed', error);
          // Without a connection its own return goes on.
          if (conn?.state !== 'Connected') return;
          await pause(delay);
        }
      }
    } finally {
      if (rejoining === mine) rejoining = null;
    }
  }

  async function returned({ roomId }: CollabRoom) {
    const mine = needHub();
    const before = losses;
    // What arrives during the replay must not hide what was missed before it.
    const seq = chain.isReady ? chain.position.seq : null;
    const replayed = await mine.replayDetached();
    if (replayed > 0) log('replayed', replayed, 'records refused while detached');
    if (losses !== before || liveHub() !== mine || store.getState().roomId !== roomId) return;
    if (seq === null) {
      log('rejoined room — chain at genesis, adopting server ChainState');
    } else {
      log('rejoined room — resync from seq', seq);
      await mine.resyncFrom(seq).catch((error) => {
        warn('post-rejoin resync failed', error);
        chain.endSync();
        store.getState().setSyncState('ok');
      });
    }
    const { followingUserId } = store.getState();
    // Whoever was followed may have left meanwhile.
    if (followingUserId) await mine.startFollowing(followingUserId).catch(() => {});
  }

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

  // What screens can do

  async function quietly<T>(method: string, call: (live: CollabHub) => Promise<T>, otherwise: T): Promise<T> {
    const live = liveHub();
    if (!live) return otherwise;
    try {
      return await call(live);
    } catch (error) {
      warn(`${method} failed`, error);
      return otherwise;
    }
  }
  const act =
    <Args extends unknown[]>(method: string, call: (live: CollabHub, ...args: Args) => Promise<void>) =>
    (...args: Args) =>
      quietly<void>(method, (live) => call(live, ...args), undefined);

  /** Enters a room with `call`, from whatever room this device is in. */
  async function enter(
    fallback: string,
    call: (entering: CollabHub, ...who: [string, string, string | null]) => Promise<void>,
  ) {
    const { localUserId, localDisplayName, localAvatarUrl, setJoinInFlight, setError } = store.getState();
    setJoinInFlight(true);
    try {
      const entering = new CollabHub(await connect(), ownRecords);
      await call(entering, localUserId!, localDisplayName ?? '', localAvatarUrl);
    } catch (error) {
      setError(hubErrorText(error, fallback));
      // Asked for the room that it is in, this device may have lost its seat there.
      void rejoinIfInRoom();
      throw error;
    } finally {
      setJoinInFlight(false);
    }
  }

  const client: CollabClient = {
    get hub() {
      return hub;
    },
    async createRoom(preferredCode) {
      if (!store.getState().localUserId) throw new Error('Must be signed in to create a room');
      if (store.getState().isInRoom) await client.leaveRoom();
      await enter("Couldn't create the room", (entering, ...who) => entering.createRoom(...who, preferredCode));
    },
    async joinRoom(code) {
      const { localUserId, isInRoom, inviteCode } = store.getState();
      if (!localUserId) throw new Error('Must be signed in to join a room');
      const isSame = inviteCode?.trim().toUpperCase() === code.trim().toUpperCase();
      if (isInRoom && !isSame) await client.leaveRoom();
      await enter("Couldn't join the room", (entering, ...who) => entering.joinRoom(code, ...who));
    },
    async leaveRoom() {
      ownRecords.clear();
      chain.reset();
      const live = liveHub();
      if (live) {
        leaving = conn;
        touchMe();
        await Promise.race([live.leaveRoom().catch(() => {}), pause(GOODBYE_MS)]);
      }
      await hangUp();
      store.getState().leaveRoom();
      store.getState().setStatus('idle');
    },

    sendMessage: async (text) => needHub().sendMessage(text),
    sendPrivateMessage: async (recipientId, text) => needHub().sendPrivateMessage(recipientId, text),
    toggleHandRaise: async () => needHub().toggleHandRaise(),
    async sendReaction(emoji) {
      const live = needHub();
      parts.onReaction?.(emoji);
      await live.sendReaction(emoji);
    },

    async followUser(userId) {
      const { localUserId, isMicOn, floorHolderId, startFollowing, setMicOn } = store.getState();
      if (!userId || userId === localUserId) return;
      startFollowing(userId);
      const live = liveHub();
      if (isMicOn) {
        setMicOn(false);
        live?.updateMediaState(true, null).catch(() => {});
      }
      if (floorHolderId && floorHolderId === localUserId) live?.releaseFloor().catch(() => {});
      const view = await quietly('StartFollowing', (hub) => hub.startFollowing(userId), null);
      if (view && store.getState().followingUserId === userId) handlers.onViewportUpdated?.(view);
    },
    async unfollow() {
      store.getState().stopFollowing();
      await quietly<void>('StopFollowing', (live) => live.stopFollowing(), undefined);
    },

    requestFloor: () => quietly('RequestFloor', (live) => live.requestFloor(), false),
    releaseFloor: act('ReleaseFloor', (live) => live.releaseFloor()),
    grantOpenMic: act('GrantOpenMic', (live, userId: string, on: boolean) => live.grantOpenMic(userId, on)),
    enableVoiceFilter: act('EnableVoiceFilter', (live, on: boolean) => live.enableVoiceFilter(on)),
    async setCamera(on) {
      store.getState().setCameraOn(on);
      // The store shows what the user wants; the room's answer corrects it.
      await liveHub()
        ?.updateMediaState(null, on)
        .catch(() => {});
    },
    acceptCamera: act('AcceptCamera', (live) => live.acceptCamera()),
    declineCamera: act('DeclineCamera', (live) => live.declineCamera()),

    kickParticipant: act('KickParticipant', (live, userId: string) => live.kickParticipant(userId)),
    transferHost: act('TransferHost', (live, userId: string) => live.transferHost(userId)),
    lowerHand: act('LowerHand', (live, userId: string) => live.lowerHand(userId)),
    lowerAllHands: act('LowerAllHands', (live) => live.lowerAllHands()),
    blockParticipant: act('BlockParticipant', (live, userId: string) => live.blockParticipant(userId)),
    muteParticipant: act('MuteParticipant', (live, userId: string) => live.muteParticipant(userId)),
    toggleParticipantCamera: act('ToggleParticipantCamera', (live, userId: string) =>
      live.toggleParticipantCamera(userId),
    ),

    subscribeClass: act('SubscribeClass', (live, on: boolean) => live.subscribeClass(on)),
    ringClass: (scope, title, body) => quietly('RingClass', (live) => live.ringClass(scope, title, body), null),
    ringFeedback: act('RingFeedback', (live, ringId: string, status: 'joined' | 'cancelled') =>
      live.ringFeedback(ringId, status),
    ),

    registerHandlers(next) {
      handlers = next;
      return () => {
        if (handlers === next) handlers = {};
      };
    },
  };

  return Object.assign(client, {
    connect,
    ownRecords,
    isConnected: () => conn !== null,
    onHubChanged(listener: () => void) {
      hubListeners.add(listener);
      return () => void hubListeners.delete(listener);
    },
    /** Nobody is signed in any more: the next user must find nothing of this one. */
    signOut() {
      void hangUp();
      loseRoom();
      store.getState().setStatus('idle');
    },
  });
}
