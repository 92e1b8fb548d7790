import type { OwnRecord, OwnRecords, StampedCall } from './ownRecords';
import type { CollabCalls, CollabMethod, StampedMethod } from './protocol';
import type { ChainStamp, RecordStamp, WireItem } from './wire';

/** What a room needs of the hub client's connection. */
export interface RoomConnection {
  readonly state: string;
  invoke<T = unknown>(method: string, ...args: unknown[]): Promise<T>;
  send(method: string, ...args: unknown[]): Promise<void>;
}

/** A connection as the hub client library makes it. */
export interface ClientConnection extends RoomConnection {
  start(): Promise<void>;
  stop(): Promise<void>;
  on(event: string, listener: (payload: never) => void): void;
  onreconnecting(listener: () => void): void;
  onreconnected(listener: () => void): void;
  onclose(listener: (error?: Error) => void): void;
}

const MOST_REPLAYS = 5;

const hasPlace = (reply: unknown): reply is RecordStamp => typeof (reply as RecordStamp | null)?.seq === 'number';

/** All that can be asked of the server about a room, over one connection. */
export class CollabHub {
  /** The user does something in the room. */
  onActivity: (() => void) | null = null;
  /** An own change has its place in the chain, or was refused: then the stamp is an old one. */
  onStamp: ((stamp: RecordStamp, record: OwnRecord) => void) | null = null;
  /** The server has taken items without moving the chain. */
  onBulkStamp: ((stamp: ChainStamp) => void) | null = null;
  /** The server knows no seat for this connection. */
  onDetached: (() => void) | null = null;
  /** An own change that the server does not take, however often it is sent. */
  onGivenUp: ((record: OwnRecord) => void) | null = null;

  constructor(
    readonly conn: RoomConnection,
    readonly ownRecords: OwnRecords,
  ) {}

  /** An operation that waits for the server's answer. */
  private asks =
    <Method extends CollabMethod>(method: Method) =>
    (...args: Parameters<CollabCalls[Method]>): Promise<ReturnType<CollabCalls[Method]>> =>
      this.conn.invoke(method, ...args);

  /** The same, and the others see that the user is active. */
  private acts =
    <Method extends CollabMethod>(method: Method) =>
    (...args: Parameters<CollabCalls[Method]>): Promise<ReturnType<CollabCalls[Method]>> => {
      this.onActivity?.();
      return this.conn.invoke(method, ...args);
    };

  /** For what follows fast: nobody waits for an answer. */
  private tells =
    <Method extends CollabMethod>(method: Method) =>
    (...args: Parameters<CollabCalls[Method]>): Promise<void> => {
      this.onActivity?.();
      return this.conn.send(method, ...args);
    };

  /** A lasting change. */
  private records =
    <Method extends StampedMethod>(method: Method) =>
    (...args: Parameters<CollabCalls[Method]>): Promise<void> => {
      this.onActivity?.();
      return this.stamped({ method, args } as StampedCall);
    };

  /** Makes a lasting change. One that the server could not take waits for the return of the seat. */
  async stamped(call: StampedCall): Promise<void> {
    const record = this.ownRecords.add(call);
    if (!record.isWaiting) await this.ship(record);
  }

  /** True when the record now has its place. */
  private async ship(record: OwnRecord): Promise<boolean> {
    record.isWaiting = false;
    let reply: unknown;
    try {
      reply = await this.conn.invoke(record.method, ...record.args);
    } catch (error) {
      record.isWaiting = true;
      if (this.conn.state !== 'Connected') this.ownRecords.isDetached = true;
      throw error;
    }
    if (hasPlace(reply)) {
      record.seq = reply.seq;
      this.onStamp?.(reply, record);
      return true;
    }
    if (reply === null || reply === undefined) {
      record.isWaiting = true;
      this.ownRecords.isDetached = true;
      this.onDetached?.();
    } else {
      this.ownRecords.drop(record);
    }
    return false;
  }

  /**
   * Sends what has waited, one after another in the order it was made, and answers how many were taken. What the user
   * does meanwhile joins the end of the queue.
   */
  replayDetached(): Promise<number> {
    this.ownRecords.replay = this.ownRecords.replay.then(() => this.replay());
    return this.ownRecords.replay;
  }

  private async replay(): Promise<number> {
    const { ownRecords } = this;
    const failed = new Set<OwnRecord>();
    let taken = 0;
    while (!ownRecords.isHeld) {
      const next = ownRecords.waiting().find((record) => !failed.has(record));
      if (!next) {
        ownRecords.isDetached = false;
        break;
      }
      next.replays += 1;
      try {
        if (await this.ship(next)) taken += 1;
        // The seat is lost again; its return starts the next replay.
        else if (next.isWaiting) break;
      } catch {
        failed.add(next);
        if (next.replays >= MOST_REPLAYS) {
          ownRecords.drop(next);
          this.onGivenUp?.(next);
        }
        if (this.conn.state !== 'Connected') break;
      }
    }
    return taken;
  }

  // Rooms

  createRoom(userId: string, name: string, avatar?: string | null, preferredCode?: string | null) {
    return this.asks('CreateRoom')(userId, name, avatar ?? null, preferredCode ?? null);
  }
  joinRoom(code: string, userId: string, name: string, avatar?: string | null) {
    return this.asks('JoinRoom')(code, userId, name, avatar ?? null);
  }
  /** The answer comes as an event. */
  rejoinRoom(code: string, userId: string, name: string, avatar?: string | null) {
    return this.asks('RejoinRoom')(code, userId, name, avatar ?? null);
  }
  leaveRoom = this.asks('LeaveRoom');
  /** Null when there is no such room any more. */
  peekRoom = this.asks('PeekRoom');
  getChainState = this.asks('GetChainState');
  resyncFrom = this.asks('ResyncFrom');

  // The drawing as a whole

  updateDrawingName(name: string, drawingId?: string | null) {
    return this.asks('UpdateDrawingName')(name, drawingId ?? null);
  }
  uploadWorkspaceState = this.asks('UploadWorkspaceState');
  async uploadCanvasItems(items: WireItem[]): Promise<void> {
    const reply = await this.asks('UploadCanvasItems')(items);
    if (hasPlace(reply)) this.onBulkStamp?.(reply);
  }
  /** Removes every item for everyone; only the host may. */
  clearCanvas = this.records('ClearCanvas');
  layerOp = this.records('LayerOp');

  // Items

  sendStroke = this.records('SendStroke');
  removeStrokes = this.records('RemoveStrokes');
  replaceItems = this.records('ReplaceItems');
  imageAdded = this.records('ImageAdded');
  itemTransformed = this.records('ItemTransformed');
  itemPropertyChanged = this.records('ItemPropertyChanged');
  itemReordered = this.records('ItemReordered');
  itemsFlipped = this.records('ItemsFlipped');
  selectionTransform = this.records('ApplyItemsTransform');

  // While something is drawn, dragged or typed

  strokeBegin = this.acts('StrokeBegin');
  strokePoints = this.tells('StrokePoints');
  strokeReshapeLive = this.tells('StrokeReshapeLive');
  strokeEnd = this.acts('StrokeEnd');
  selectionLiveTransform = this.tells('SelectionLiveTransform');
  selectionLiveEnd = this.asks('SelectionLiveEnd');
  textTyping = this.tells('TextTyping');
  textFinalized = this.records('TextFinalized');
  textRemoved = this.records('TextRemoved');

  // The gallery

  mediaLibraryItemAdded = this.asks('MediaLibraryItemAdded');
  mediaLibraryItemRemoved = this.asks('MediaLibraryItemRemoved');
  mediaLibraryItemRenamed = this.asks('MediaLibraryItemRenamed');

  // People

  sendMessage = this.acts('SendMessage');
  sendPrivateMessage = this.acts('SendPrivateMessage');
  sendReaction = this.acts('SendReaction');
  toggleHandRaise = this.acts('ToggleHandRaise');
  lowerHand = this.asks('LowerHand');
  lowerAllHands = this.asks('LowerAllHands');
  kickParticipant = this.asks('KickParticipant');
  blockParticipant = this.asks('BlockParticipant');
  transferHost = this.asks('TransferHost');

  // Views

  /** Where that person looks, when the server knows it. */
  startFollowing = this.asks('StartFollowing');
  stopFollowing = this.asks('StopFollowing');
  sendViewportUpdate = this.tells('SendViewportUpdate');

  // Voice and video

  /** Null leaves that side as it is. */
  updateMediaState = this.asks('UpdateMediaState');
  reportVideoActivity = this.asks('ReportVideoActivity');
  requestFloor = this.asks('RequestFloor');
  releaseFloor = this.asks('ReleaseFloor');
  /** Beats by itself, so it is no sign of activity. */
  floorHeartbeat = () => this.conn.send('FloorHeartbeat');
  grantOpenMic = this.asks('GrantOpenMic');
  enableVoiceFilter = this.asks('EnableVoiceFilter');
  muteParticipant = this.asks('MuteParticipant');
  toggleParticipantCamera = this.asks('ToggleParticipantCamera');
  acceptCamera = this.asks('AcceptCamera');
  declineCamera = this.asks('DeclineCamera');

  // The class

  subscribeClass = this.asks('SubscribeClass');
  ringClass(scope: 'board' | 'all' = 'board', title?: string | null, body?: string | null) {
    return this.asks('RingClass')(scope, title ?? null, body ?? null);
  }
  ringFeedback = this.asks('RingFeedback');
  declineRing = (ringId: string) => this.ringFeedback(ringId, 'cancelled');
}
