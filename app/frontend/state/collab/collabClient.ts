import type { CollabHub } from '#/lib/collab/hub';
import type { RingState } from '#/lib/collab/wire';
import type { CollabHandlers } from './handlers';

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
