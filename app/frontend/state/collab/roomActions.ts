/** What screens can do about rooms. */
import type { ChainTracker } from '#/lib/collab/chain';
import { CollabHub } from '#/lib/collab/hub';
import type { OwnRecords } from '#/lib/collab/ownRecords';
import type { RemoteViewport, RingState } from '#/lib/collab/wire';
import { type Clock, pause } from '#/lib/time/clock';
import type { CollabStore } from './collabStore';
import { hubErrorText } from './hubErrorText';
import { warn } from './log';
import { OUT_OF_REACH, type RoomConnection } from './roomConnection';
import type { Seat } from './seat';

/** A server that does not answer must not keep anybody in a room. */
const GOODBYE_MS = 3000;

/** Unless it says otherwise, an operation never fails: it logs what went wrong. */
export interface RoomActions {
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
  /**
   * Null when there is no connection or the call failed.
   */
  ringClass(scope?: 'board' | 'all', title?: string | null, body?: string | null): Promise<RingState | null>;
  ringFeedback(ringId: string, status: 'joined' | 'cancelled'): Promise<void>;
}

interface ActionParts {
  store: CollabStore;
  clock: Clock;
  chain: ChainTracker;
  ownRecords: OwnRecords;
  connection: RoomConnection;
  seat: Seat;
  /** This user does something. */
  touchMe(): void;
  /** What somebody who is followed sees now. */
  showView(view: RemoteViewport): void;
  /**
   * Called while the store still holds the room and before the connection is dropped.
   */
  onLeave?(inviteCode: string): void;
  onReaction?(emoji: string): void;
}

export function createRoomActions(parts: ActionParts): RoomActions {
  const { store, clock, chain, ownRecords, connection, seat, touchMe } = parts;
  const { connect, liveHub } = connection;
  // For operations that must fail when nothing can be sent. They are async, so this throw reaches
  // the caller as a rejected promise.
  const needHub = () => {
    const live = liveHub();
    if (!live) throw new Error('Not connected');
    return live;
  };

  // Gives `otherwise` both without a connection and after a failed call, so a caller can not tell
  // the two apart. Only the failure is logged, under the name in `method`.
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
  // Makes an operation without a result out of a hub call. The hub is looked up at each call, not
  // here, so the operation keeps working after the connection has been replaced.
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
      // Uses the connection that stands, or opens one. This hub shares `ownRecords` with the
      // connection's own hub.
      const entering = new CollabHub(await connect(), ownRecords);
      await call(entering, localUserId!, localDisplayName ?? '', localAvatarUrl);
    } catch (error) {
      // What the library says of a lost connection helps nobody.
      const told = connection.isOpen() ? error : new Error(OUT_OF_REACH);
      // Kept in the store before the error goes on to the caller. 'HubException: No room has this
      // code.' is stored as 'No room has this code.', and an error without words as the fallback.
      setError(hubErrorText(told, fallback));
      // Asked for the room that it is in, this device may have lost its seat there.
      void seat.takeBack();
      // The caller gets the replaced error when the connection is gone, not the library's.
      throw told;
    } finally {
      setJoinInFlight(false);
    }
  }

  const actions: RoomActions = {
    async createRoom(preferredCode) {
      // `enter` takes the user's id for granted, so it has to be checked before.
      if (!store.getState().localUserId) throw new Error('Must be signed in to create a room');
      // The old room is left before the new one exists; if creating fails, this user is in no
      // room.
      if (store.getState().isInRoom) await actions.leaveRoom();
      await enter("Couldn't create the room", (entering, ...who) => entering.createRoom(...who, preferredCode));
    },
    async joinRoom(code) {
      const { localUserId, isInRoom, inviteCode } = store.getState();
      if (!localUserId) throw new Error('Must be signed in to join a room');
      // ' room1' and 'ROOM1' are the same room here. Joining it again does not leave it first,
      // because leaving would clear the own records and reset the chain. The server gets the code
      // as it was given.
      const isSame = inviteCode?.trim().toUpperCase() === code.trim().toUpperCase();
      if (isInRoom && !isSame) await actions.leaveRoom();
      await enter("Couldn't join the room", (entering, ...who) => entering.joinRoom(code, ...who));
    },
    async leaveRoom() {
      const { inviteCode } = store.getState();
      if (inviteCode) parts.onLeave?.(inviteCode);
      // Both belong to the room that is being left and must not carry over into the next one.
      ownRecords.clear();
      chain.reset();
      const live = liveHub();
      if (live) {
        // Has to come before the goodbye: events that arrive while its answer is awaited are then
        // dropped.
        connection.stopListening();
        touchMe();
        // A failed goodbye is swallowed and an unanswered one given up after three seconds, so the
        // steps below run in either case.
        await Promise.race([live.leaveRoom().catch(() => {}), pause(clock, GOODBYE_MS)]);
      }
      await connection.hangUp();
      // Only after the hang-up, because a connection that closes sets the status to
      // 'disconnected'. 'idle' has to be written last to stand.
      store.getState().leaveRoom();
      store.getState().setStatus('idle');
    },

    sendMessage: async (text) => needHub().sendMessage(text),
    sendPrivateMessage: async (recipientId, text) => needHub().sendPrivateMessage(recipientId, text),
    toggleHandRaise: async () => needHub().toggleHandRaise(),
    async sendReaction(emoji) {
      // Asked for first, so that without a connection no reaction appears here. With one, it
      // appears before the server has answered.
      const live = needHub();
      parts.onReaction?.(emoji);
      await live.sendReaction(emoji);
    },

    async followUser(userId) {
      const { localUserId, isMicOn, floorHolderId, startFollowing, setMicOn } = store.getState();
      if (!userId || userId === localUserId) return;
      // The store knows who is followed before the server is asked; the check after the answer
      // depends on that.
      startFollowing(userId);
      const live = liveHub();
      // Who follows does not speak: the microphone goes off here at once, and the room is told
      // without waiting for its answer.
      if (isMicOn) {
        setMicOn(false);
        live?.updateMediaState(true, null).catch(() => {});
      }
      // Not awaited, so following does not wait for it. Its failure is only logged.
      if (floorHolderId && floorHolderId === localUserId) void actions.releaseFloor();
      const view = await quietly('StartFollowing', (hub) => hub.startFollowing(userId), null);
      // While the answer was on its way the user may have stopped, or followed somebody else; the
      // view is then out of date and is dropped.
      if (view && store.getState().followingUserId === userId) parts.showView(view);
    },
    async unfollow() {
      // The store comes first, so following ends here even without a connection.
      store.getState().stopFollowing();
      await quietly<void>('StopFollowing', (live) => live.stopFollowing(), undefined);
    },

    // False stands for a refusal, a failed call and a missing connection alike.
    requestFloor: () => quietly('RequestFloor', (live) => live.requestFloor(), false),
    async releaseFloor() {
      const { floorHolderId, localUserId } = store.getState();
      // Whoever lets go is off the air at once, though the room may not hear of it yet.
      if (floorHolderId === localUserId) store.setState({ floorHolderId: null });
      // Sent even if the store names another holder, since the server may know better.
      await quietly<void>('ReleaseFloor', (live) => live.releaseFloor(), undefined);
    },
    grantOpenMic: act('GrantOpenMic', (live, userId: string, on: boolean) => live.grantOpenMic(userId, on)),
    enableVoiceFilter: act('EnableVoiceFilter', (live, on: boolean) => live.enableVoiceFilter(on)),
    async setCamera(on) {
      // Stays as set when there is no connection or the call fails, as that failure is swallowed.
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
  };
  return actions;
}
