import type { OwnRecord, OwnRecords, StampedCall } from './ownRecords';
import type { CollabCalls, CollabMethod, StampedMethod } from './protocol';
import type {
  ChainStamp,
  GalleryItem,
  ItemPlace,
  LayerOp,
  LiveStrokeTool,
  RecordStamp,
  TextBox,
  WireItem,
  WirePoint,
} from './wire';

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

  private call<Method extends CollabMethod>(method: Method, ...args: Parameters<CollabCalls[Method]>) {
    return this.conn.invoke<ReturnType<CollabCalls[Method]>>(method, ...args);
  }

  private act<Method extends CollabMethod>(method: Method, ...args: Parameters<CollabCalls[Method]>) {
    this.onActivity?.();
    return this.call(method, ...args);
  }

  /** Nobody waits for an answer. */
  private tell<Method extends CollabMethod>(method: Method, ...args: Parameters<CollabCalls[Method]>) {
    this.onActivity?.();
    return this.conn.send(method, ...args);
  }

  private record<Method extends StampedMethod>(method: Method, ...args: Parameters<CollabCalls[Method]>) {
    this.onActivity?.();
    return this.stamped({ method, args } as StampedCall);
  }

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

  /** Lasting changes wait until the result is called, and then go in their order. */
  hold(): () => Promise<number> {
    const release = this.ownRecords.hold();
    return () => {
      release();
      return this.replayDetached();
    };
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
    return this.call('CreateRoom', userId, name, avatar ?? null, preferredCode ?? null);
  }
  joinRoom(code: string, userId: string, name: string, avatar?: string | null) {
    return this.call('JoinRoom', code, userId, name, avatar ?? null);
  }
  /** The answer comes as an event. */
  rejoinRoom(code: string, userId: string, name: string, avatar?: string | null) {
    return this.call('RejoinRoom', code, userId, name, avatar ?? null);
  }
  leaveRoom = () => this.call('LeaveRoom');
  /** Null when there is no such room any more. */
  peekRoom = (codeOrRoomId: string) => this.call('PeekRoom', codeOrRoomId);
  getChainState = () => this.call('GetChainState');
  resyncFrom = (seq: number) => this.call('ResyncFrom', seq);

  // The drawing as a whole

  updateDrawingName(name: string, drawingId?: string | null) {
    return this.call('UpdateDrawingName', name, drawingId ?? null);
  }
  uploadWorkspaceState = (json: string) => this.call('UploadWorkspaceState', json);
  async uploadCanvasItems(items: WireItem[]): Promise<void> {
    const reply = await this.call('UploadCanvasItems', items);
    if (hasPlace(reply)) this.onBulkStamp?.(reply);
  }
  /** Removes every item for everyone; only the host may. */
  clearCanvas = () => this.record('ClearCanvas');
  layerOp = (op: LayerOp) => this.record('LayerOp', op);

  // Items

  sendStroke = (item: WireItem) => this.record('SendStroke', item);
  removeStrokes = (itemIds: string[]) => this.record('RemoveStrokes', itemIds);
  replaceItems = (change: { removed: string[]; added: WireItem[] }) => this.record('ReplaceItems', change);
  imageAdded = (image: object) => this.record('ImageAdded', image);
  itemTransformed = (itemId: string, place: ItemPlace) => this.record('ItemTransformed', itemId, place);
  itemPropertyChanged(itemId: string, property: string, value: string) {
    return this.record('ItemPropertyChanged', itemId, property, value);
  }
  itemReordered = (itemId: string, action: 'front' | 'back') => this.record('ItemReordered', itemId, action);
  itemsFlipped(itemIds: string[], axis: string, centerX: number, centerY: number) {
    return this.record('ItemsFlipped', itemIds, axis, centerX, centerY);
  }
  selectionTransform = (...move: Parameters<CollabCalls['ApplyItemsTransform']>) =>
    this.record('ApplyItemsTransform', ...move);

  // While something is drawn, dragged or typed

  strokeBegin = (strokeId: string, tool: LiveStrokeTool) => this.act('StrokeBegin', strokeId, tool);
  strokePoints = (strokeId: string, points: WirePoint[]) => this.tell('StrokePoints', strokeId, points);
  strokeReshapeLive(itemId: string, start: number, all: boolean, points: WirePoint[]) {
    return this.tell('StrokeReshapeLive', itemId, start, all, points);
  }
  strokeEnd(strokeId: string, allPoints: WirePoint[], tool: LiveStrokeTool) {
    return this.act('StrokeEnd', strokeId, allPoints, tool);
  }
  selectionLiveTransform = (...move: Parameters<CollabCalls['SelectionLiveTransform']>) =>
    this.tell('SelectionLiveTransform', ...move);
  selectionLiveEnd = (cancelled: boolean) => this.call('SelectionLiveEnd', cancelled);
  textTyping = (textId: string, box: TextBox) => this.tell('TextTyping', textId, box);
  textFinalized = (textId: string, box: TextBox) => this.record('TextFinalized', textId, box);
  textRemoved = (textId: string) => this.record('TextRemoved', textId);

  // The gallery

  mediaLibraryItemAdded = (item: GalleryItem) => this.call('MediaLibraryItemAdded', item);
  mediaLibraryItemRemoved = (fileId: string) => this.call('MediaLibraryItemRemoved', fileId);
  mediaLibraryItemRenamed = (fileId: string, name: string) => this.call('MediaLibraryItemRenamed', fileId, name);

  // People

  sendMessage = (text: string) => this.act('SendMessage', text);
  sendPrivateMessage = (userId: string, text: string) => this.act('SendPrivateMessage', userId, text);
  sendReaction = (emoji: string) => this.act('SendReaction', emoji);
  toggleHandRaise = () => this.act('ToggleHandRaise');
  lowerHand = (userId: string) => this.call('LowerHand', userId);
  lowerAllHands = () => this.call('LowerAllHands');
  kickParticipant = (userId: string) => this.call('KickParticipant', userId);
  blockParticipant = (userId: string) => this.call('BlockParticipant', userId);
  transferHost = (userId: string) => this.call('TransferHost', userId);

  // Views

  /** Where that person looks, when the server knows it. */
  startFollowing = (userId: string) => this.call('StartFollowing', userId);
  stopFollowing = () => this.call('StopFollowing');
  sendViewportUpdate = (...view: Parameters<CollabCalls['SendViewportUpdate']>) =>
    this.tell('SendViewportUpdate', ...view);

  // Voice and video

  /** Null leaves that side as it is. */
  updateMediaState(isMuted: boolean | null, isVideoOn: boolean | null) {
    return this.call('UpdateMediaState', isMuted, isVideoOn);
  }
  reportVideoActivity(isCameraOn: boolean, isSpeaking: boolean, isMoving: boolean) {
    return this.call('ReportVideoActivity', isCameraOn, isSpeaking, isMoving);
  }
  requestFloor = () => this.call('RequestFloor');
  releaseFloor = () => this.call('ReleaseFloor');
  floorHeartbeat = () => this.conn.send('FloorHeartbeat');
  grantOpenMic = (userId: string, on: boolean) => this.call('GrantOpenMic', userId, on);
  enableVoiceFilter = (on: boolean) => this.call('EnableVoiceFilter', on);
  muteParticipant = (userId: string) => this.call('MuteParticipant', userId);
  toggleParticipantCamera = (userId: string) => this.call('ToggleParticipantCamera', userId);
  acceptCamera = () => this.call('AcceptCamera');
  declineCamera = () => this.call('DeclineCamera');

  // The class

  subscribeClass = (on: boolean) => this.call('SubscribeClass', on);
  ringClass(scope: 'board' | 'all' = 'board', title?: string | null, body?: string | null) {
    return this.call('RingClass', scope, title ?? null, body ?? null);
  }
  ringFeedback = (ringId: string, status: 'joined' | 'cancelled') => this.call('RingFeedback', ringId, status);
  declineRing = (ringId: string) => this.ringFeedback(ringId, 'cancelled');
}
