/** Everything that a room's connection carries, by name: calls to the server and events from it. */
import type {
  ChainStamp,
  ClassState,
  CollabRoom,
  FloorState,
  GalleryItem,
  ItemPlace,
  LayerOp,
  LiveStrokeTool,
  RecordStamp,
  RemoteViewport,
  RingState,
  RoomParticipant,
  TextBox,
  WireItem,
  WirePoint,
} from './wire';

/** Ids, pivot x and y, shift x and y, scale x and y, rotation. */
type Transform = [string[], number, number, number, number, number, number, number];
/** Name and picture are sent for servers that want them; who it is comes from the session. */
type Who = [userId: string, displayName: string, avatarUrl: string | null];

/** Arguments and reply of every method. */
export interface CollabCalls {
  /**
   * The hub client puts null for a missing picture or code, so the number of arguments stays the
   * same.
   */
  CreateRoom(...args: [...Who, preferredCode: string | null]): void;
  JoinRoom(...args: [inviteCode: string, ...Who]): void;
  LeaveRoom(): void;
  /**
   * A reply with a numeric `seq` gives the change its place. On null the hub client takes the seat
   * for lost, and the record waits for the next replay. Any other reply drops the record. The same
   * goes for every call listed in `RECORD_EVENT`.
   */
  SendStroke(item: WireItem): RecordStamp | null;
  RemoveStrokes(itemIds: string[]): RecordStamp | null;
  /**
   * Removal and addition go in one call and so take one place in the chain. As two calls they
   * would be two records, and another's change could come between them.
   */
  ReplaceItems(change: { removed: string[]; added: WireItem[] }): RecordStamp | null;
  /**
   * Even a reply that is not null may lack the code.
   */
  PeekRoom(codeOrRoomId: string): { inviteCode?: string } | null;
  RejoinRoom(...args: [inviteCode: string, ...Who]): void;
  /**
   * The live stroke calls, from here to `StrokeEnd`, are not in `RECORD_EVENT`: nothing keeps them
   * for a replay when the connection fails. What has to last goes as a record, such as
   * `SendStroke`.
   */
  StrokeBegin(strokeId: string, tool: LiveStrokeTool): void;
  /**
   * The hub client uses `send` here, so no reply tells whether the server handled the points.
   */
  StrokePoints(strokeId: string, points: WirePoint[]): void;
  StrokeReshapeLive(itemId: string, start: number, all: boolean, points: WirePoint[]): void;
  StrokeEnd(strokeId: string, allPoints: WirePoint[], tool: LiveStrokeTool): void;
  /**
   * Live only, and sent without waiting for a reply; `TextFinalized` is the one that becomes a
   * record.
   */
  TextTyping(textId: string, box: TextBox): void;
  TextFinalized(textId: string, box: TextBox): RecordStamp | null;
  TextRemoved(textId: string): RecordStamp | null;
  /**
   * Any object passes the type check, here and in the event, so sender and listener must agree on
   * the fields by themselves.
   */
  ImageAdded(image: object): RecordStamp | null;
  ItemTransformed(itemId: string, place: ItemPlace): RecordStamp | null;
  /**
   * The value travels as text whatever the property is, so a number has to be written as a string
   * and read back on the other side.
   */
  ItemPropertyChanged(itemId: string, property: string, value: string): RecordStamp | null;
  ItemReordered(itemId: string, action: 'front' | 'back'): RecordStamp | null;
  ItemsFlipped(itemIds: string[], axis: string, centerX: number, centerY: number): RecordStamp | null;
  /**
   * The lasting counterpart of `SelectionLiveTransform`, with the same tuple. Seven numbers in a
   * row mean that two swapped ones still pass the type check. For example `['a'], 10, 20, 5, 0, 1,
   * 1, 0` has its pivot at 10, 20 and shifts item `a` by 5 along x, with scale 1 and no rotation.
   */
  ApplyItemsTransform(...args: Transform): RecordStamp | null;
  SelectionLiveTransform(...args: Transform): void;
  SelectionLiveEnd(cancelled: boolean): void;
  LayerOp(op: LayerOp): RecordStamp | null;
  MediaLibraryItemAdded(item: GalleryItem): void;
  MediaLibraryItemRemoved(fileId: string): void;
  MediaLibraryItemRenamed(fileId: string, newName: string): void;
  SendMessage(text: string): void;
  SendPrivateMessage(userId: string, text: string): void;
  SendReaction(emoji: string): void;
  ToggleHandRaise(): void;
  /** Null leaves that side as it is. */
  UpdateMediaState(isMuted: boolean | null, isVideoOn: boolean | null): void;
  ReportVideoActivity(isCameraOn: boolean, isSpeaking: boolean, isMoving: boolean): void;
  GetChainState(): ChainStamp | null;
  ResyncFrom(seq: number): void;
  UpdateDrawingName(name: string, drawingId: string | null): void;
  /**
   * Not a record, so nothing is replayed if it fails. The hub client hands the reply to
   * `onBulkStamp` when it has a numeric `seq` and passes over null in silence.
   */
  UploadCanvasItems(items: WireItem[]): ChainStamp | null;
  UploadWorkspaceState(json: string): void;
  /**
   * Six numbers told apart by their order alone. It goes out by `send`, yet counts as activity of
   * the user.
   */
  SendViewportUpdate(width: number, height: number, panX: number, panY: number, zoom: number, rotation: number): void;
  StartFollowing(userId: string): (RemoteViewport & { senderId?: string }) | null;
  StopFollowing(): void;
  /**
   * A call that succeeds may still answer false, so the caller must read the reply and not just
   * wait for it.
   */
  RequestFloor(): boolean;
  ReleaseFloor(): void;
  FloorHeartbeat(): void;
  GrantOpenMic(userId: string, on: boolean): void;
  EnableVoiceFilter(on: boolean): void;
  KickParticipant(userId: string): void;
  TransferHost(userId: string): void;
  LowerHand(userId: string): void;
  LowerAllHands(): void;
  BlockParticipant(userId: string): void;
  MuteParticipant(userId: string): void;
  ToggleParticipantCamera(userId: string): void;
  AcceptCamera(): void;
  DeclineCamera(): void;
  SubscribeClass(on: boolean): void;
  /**
   * The hub client fills in `board` for a missing scope and null for a missing title or body.
   */
  RingClass(scope: 'board' | 'all', title: string | null, body: string | null): RingState;
  DeclineRing(ringId: string): void;
  /**
   * `declineRing` of the hub client goes through this call, with `cancelled`.
   */
  RingFeedback(ringId: string, status: 'joined' | 'cancelled'): void;
  ClearCanvas(): RecordStamp | null;
}

/** The stamp is missing where old records are told again to somebody who joins. */
type Recorded<T> = T & Partial<RecordStamp>;
/**
 * Optional, so a listener must cope with an event that names no sender.
 */
type By = { senderId?: string };

export interface ItemTransformed extends By {
  itemId: string;
  /**
   * The call takes a whole `ItemPlace`, but here each field may be missing and has to be checked
   * before use.
   */
  transform: Partial<ItemPlace>;
}
export interface ItemPropertyChanged extends By {
  itemId: string;
  property: string;
  value: string;
}
export interface ItemReordered extends By {
  itemId: string;
  action: 'front' | 'back';
}
export interface ItemsFlipped extends By {
  itemIds: string[];
  /** "v" or "h". */
  axis: string;
  centerX: number;
  centerY: number;
}
/**
 * The same values as the tuple `Transform`, in the same order but with names. The live event and
 * the lasting one share this shape; only the lasting one can carry a stamp.
 */
export interface ItemsMoved extends By {
  itemIds: string[];
  pivotX: number;
  pivotY: number;
  translateX: number;
  translateY: number;
  scaleX: number;
  scaleY: number;
  rotation: number;
}
export interface ChatText {
  /**
   * Optional like `messageId`, and so are `sentAt` and `timestamp`: a reader has to look at both
   * of a pair and may find neither.
   */
  id?: string;
  messageId?: string;
  senderId: string;
  senderName: string;
  text: string;
  sentAt?: string;
  timestamp?: string;
}
export interface RingIncoming {
  ringId: string;
  roomCode: string;
  endsAt: string;
  callTitle: string | null;
  title: string;
  hostName: string;
  callBody: string | null;
}
/**
 * `event` decides the type of `dto`, so a check of the name is enough to narrow it. The names are
 * those of the single events, but a `dto` here has no stamp in its type.
 */
export type ItemOp =
  | { event: 'ItemTransformed'; dto: ItemTransformed }
  | { event: 'ItemPropertyChanged'; dto: ItemPropertyChanged }
  | { event: 'ItemReordered'; dto: ItemReordered }
  | { event: 'ItemsFlipped'; dto: ItemsFlipped };

/** Payload of every event. */
export interface CollabEvents {
  RoomCreated: CollabRoom;
  RoomJoined: CollabRoom;
  WorkspaceState: { json: string };
  WorkspaceStateChanged: { json: string };
  HostViewport: RemoteViewport;
  /** `had`: all items that the room ever had whole, for who gets them anew. */
  CanvasStateBatch: { items: WireItem[]; batchIndex: number; totalBatches: number; had?: string[] };
  ParticipantJoined: RoomParticipant;
  /** A user id, as of `HostChanged`. */
  ParticipantLeft: string;
  HostChanged: string;
  /**
   * Every field of the stamp is optional here, so `seq` must be checked before it is compared with
   * other places in the chain.
   */
  StrokeAdded: Recorded<By & { payload: WireItem }>;
  StrokesRemoved: Recorded<{ itemIds: string[] }>;
  ItemsReplaced: Recorded<By & { removed: string[]; added: WireItem[] }>;
  ItemOpsBatch: { ops: ItemOp[] };
  RoomRejoined: CollabRoom;
  /**
   * There is no payload: that the event came is the whole message.
   */
  RoomRejoinFailed: undefined;
  Superseded: undefined;
  CanvasCleared: Recorded<By>;
  StrokeBegun: By & { strokeId: string; tool: LiveStrokeTool };
  StrokePointsReceived: By & { strokeId: string; points: WirePoint[] };
  StrokeReshapeLive: By & { itemId: string; start: number; all: boolean; points: WirePoint[] };
  /**
   * The tool given to `StrokeEnd` is not passed on here; a listener that needs it has to keep it
   * from `StrokeBegun`.
   */
  StrokeEnded: By & { strokeId: string; allPoints: WirePoint[] };
  TextTyping: By & { textId: string; box: TextBox };
  TextFinalized: Recorded<By & { textId: string; box: TextBox }>;
  TextRemoved: Recorded<{ textId: string }>;
  ImageAdded: Recorded<object>;
  ItemTransformed: Recorded<ItemTransformed>;
  ItemPropertyChanged: Recorded<ItemPropertyChanged>;
  ItemReordered: Recorded<ItemReordered>;
  ItemsFlipped: Recorded<ItemsFlipped>;
  ApplyItemsTransform: Recorded<ItemsMoved>;
  /**
   * No stamp, unlike `ApplyItemsTransform` with the same fields: a live move has no place in the
   * chain.
   */
  SelectionLiveTransform: ItemsMoved;
  SelectionLiveEnd: By & { cancelled: boolean };
  LayerOp: Recorded<{ payload: LayerOp }>;
  /**
   * Bare ops, whereas the single `LayerOp` event wraps its op in `payload`.
   */
  LayerOpsBatch: { ops: LayerOp[] };
  MediaLibraryItemAdded: By & { payload: GalleryItem };
  MediaLibraryItemRemoved: { fileId: string };
  MediaLibraryItemRenamed: { fileId: string; newName: string };
  MessageReceived: ChatText;
  PrivateMessageReceived: ChatText & { recipientId: string };
  /**
   * Carries the resulting state, which `ToggleHandRaise` does not name.
   */
  HandRaised: { userId: string; isRaised: boolean; displayName?: string };
  ReactionReceived: { emoji: string; senderId: string; senderName?: string };
  MediaStateChanged: { userId: string; isMuted?: boolean; isVideoOn?: boolean };
  ChainState: ChainStamp;
  ResyncFull: undefined;
  ResyncDone: ChainStamp;
  ViewportUpdated: RemoteViewport & By & { userId?: string };
  FollowerChanged: { followerIds?: string[]; following: boolean; followerName?: string };
  /**
   * Any field may be missing, so this can't be taken for a whole `FloorState`.
   */
  FloorChanged: Partial<FloorState>;
  VoiceFilterChanged: { enabled: boolean; available: boolean };
  DrawingNameChanged: { drawingName: string; drawingId: string | null };
  Kicked: undefined;
  Muted: undefined;
  CameraToggled: boolean;
  CameraRequested: { hostName?: string };
  CameraDeclined: { displayName?: string };
  ClassChanged: ClassState | null;
  RingIncoming: RingIncoming;
  RingStarted: RingState;
  /**
   * `Partial` makes all fields optional and the second half makes `ringId` required again, so a
   * listener can tell which ring the news belongs to.
   */
  RingProgress: Partial<RingState> & { ringId: string };
  Error: string;
}

/** Each name is its own value; the type check finds a missing one. */
const names = <T>(table: { [Name in keyof T & string]: Name }) => table;

/**
 * One name for a type and a value: the type is the union of method names, the table below holds
 * them at run time.
 */
export type CollabMethod = keyof CollabCalls;
/**
 * Interfaces are gone at run time, hence the list by hand. A new method in `CollabCalls` does not
 * compile until it has its line here, and neither does a value that differs from its key.
 */
export const CollabMethod = names<CollabCalls>({
  CreateRoom: 'CreateRoom',
  JoinRoom: 'JoinRoom',
  LeaveRoom: 'LeaveRoom',
  SendStroke: 'SendStroke',
  RemoveStrokes: 'RemoveStrokes',
  ReplaceItems: 'ReplaceItems',
  PeekRoom: 'PeekRoom',
  RejoinRoom: 'RejoinRoom',
  StrokeBegin: 'StrokeBegin',
  StrokePoints: 'StrokePoints',
  StrokeReshapeLive: 'StrokeReshapeLive',
  StrokeEnd: 'StrokeEnd',
  TextTyping: 'TextTyping',
  TextFinalized: 'TextFinalized',
  TextRemoved: 'TextRemoved',
  ImageAdded: 'ImageAdded',
  ItemTransformed: 'ItemTransformed',
  ItemPropertyChanged: 'ItemPropertyChanged',
  ItemReordered: 'ItemReordered',
  ItemsFlipped: 'ItemsFlipped',
  ApplyItemsTransform: 'ApplyItemsTransform',
  SelectionLiveTransform: 'SelectionLiveTransform',
  SelectionLiveEnd: 'SelectionLiveEnd',
  LayerOp: 'LayerOp',
  MediaLibraryItemAdded: 'MediaLibraryItemAdded',
  MediaLibraryItemRemoved: 'MediaLibraryItemRemoved',
  MediaLibraryItemRenamed: 'MediaLibraryItemRenamed',
  SendMessage: 'SendMessage',
  SendPrivateMessage: 'SendPrivateMessage',
  SendReaction: 'SendReaction',
  ToggleHandRaise: 'ToggleHandRaise',
  UpdateMediaState: 'UpdateMediaState',
  ReportVideoActivity: 'ReportVideoActivity',
  GetChainState: 'GetChainState',
  ResyncFrom: 'ResyncFrom',
  UpdateDrawingName: 'UpdateDrawingName',
  UploadCanvasItems: 'UploadCanvasItems',
  UploadWorkspaceState: 'UploadWorkspaceState',
  SendViewportUpdate: 'SendViewportUpdate',
  StartFollowing: 'StartFollowing',
  StopFollowing: 'StopFollowing',
  RequestFloor: 'RequestFloor',
  ReleaseFloor: 'ReleaseFloor',
  FloorHeartbeat: 'FloorHeartbeat',
  GrantOpenMic: 'GrantOpenMic',
  EnableVoiceFilter: 'EnableVoiceFilter',
  KickParticipant: 'KickParticipant',
  TransferHost: 'TransferHost',
  LowerHand: 'LowerHand',
  LowerAllHands: 'LowerAllHands',
  BlockParticipant: 'BlockParticipant',
  MuteParticipant: 'MuteParticipant',
  ToggleParticipantCamera: 'ToggleParticipantCamera',
  AcceptCamera: 'AcceptCamera',
  DeclineCamera: 'DeclineCamera',
  SubscribeClass: 'SubscribeClass',
  RingClass: 'RingClass',
  DeclineRing: 'DeclineRing',
  RingFeedback: 'RingFeedback',
  ClearCanvas: 'ClearCanvas',
});

export type CollabEvent = keyof CollabEvents;
/**
 * Some names, such as `TextTyping`, stand in both tables. As a call they take arguments in order,
 * as an event they bring one payload.
 */
export const CollabEvent = names<CollabEvents>({
  RoomCreated: 'RoomCreated',
  RoomJoined: 'RoomJoined',
  WorkspaceState: 'WorkspaceState',
  WorkspaceStateChanged: 'WorkspaceStateChanged',
  HostViewport: 'HostViewport',
  CanvasStateBatch: 'CanvasStateBatch',
  ParticipantJoined: 'ParticipantJoined',
  ParticipantLeft: 'ParticipantLeft',
  HostChanged: 'HostChanged',
  StrokeAdded: 'StrokeAdded',
  StrokesRemoved: 'StrokesRemoved',
  ItemsReplaced: 'ItemsReplaced',
  ItemOpsBatch: 'ItemOpsBatch',
  RoomRejoined: 'RoomRejoined',
  RoomRejoinFailed: 'RoomRejoinFailed',
  Superseded: 'Superseded',
  CanvasCleared: 'CanvasCleared',
  StrokeBegun: 'StrokeBegun',
  StrokePointsReceived: 'StrokePointsReceived',
  StrokeReshapeLive: 'StrokeReshapeLive',
  StrokeEnded: 'StrokeEnded',
  TextTyping: 'TextTyping',
  TextFinalized: 'TextFinalized',
  TextRemoved: 'TextRemoved',
  ImageAdded: 'ImageAdded',
  ItemTransformed: 'ItemTransformed',
  ItemPropertyChanged: 'ItemPropertyChanged',
  ItemReordered: 'ItemReordered',
  ItemsFlipped: 'ItemsFlipped',
  ApplyItemsTransform: 'ApplyItemsTransform',
  SelectionLiveTransform: 'SelectionLiveTransform',
  SelectionLiveEnd: 'SelectionLiveEnd',
  LayerOp: 'LayerOp',
  LayerOpsBatch: 'LayerOpsBatch',
  MediaLibraryItemAdded: 'MediaLibraryItemAdded',
  MediaLibraryItemRemoved: 'MediaLibraryItemRemoved',
  MediaLibraryItemRenamed: 'MediaLibraryItemRenamed',
  MessageReceived: 'MessageReceived',
  PrivateMessageReceived: 'PrivateMessageReceived',
  HandRaised: 'HandRaised',
  ReactionReceived: 'ReactionReceived',
  MediaStateChanged: 'MediaStateChanged',
  ChainState: 'ChainState',
  ResyncFull: 'ResyncFull',
  ResyncDone: 'ResyncDone',
  ViewportUpdated: 'ViewportUpdated',
  FollowerChanged: 'FollowerChanged',
  FloorChanged: 'FloorChanged',
  VoiceFilterChanged: 'VoiceFilterChanged',
  DrawingNameChanged: 'DrawingNameChanged',
  Kicked: 'Kicked',
  Muted: 'Muted',
  CameraToggled: 'CameraToggled',
  CameraRequested: 'CameraRequested',
  CameraDeclined: 'CameraDeclined',
  ClassChanged: 'ClassChanged',
  RingIncoming: 'RingIncoming',
  RingStarted: 'RingStarted',
  RingProgress: 'RingProgress',
  Error: 'Error',
});

/** Calls that last: each takes the next place in the room's chain, and reaches the others as this event. */
export const RECORD_EVENT = {
  SendStroke: 'StrokeAdded',
  RemoveStrokes: 'StrokesRemoved',
  ReplaceItems: 'ItemsReplaced',
  TextFinalized: 'TextFinalized',
  TextRemoved: 'TextRemoved',
  ImageAdded: 'ImageAdded',
  ItemTransformed: 'ItemTransformed',
  ItemPropertyChanged: 'ItemPropertyChanged',
  ItemReordered: 'ItemReordered',
  ItemsFlipped: 'ItemsFlipped',
  ApplyItemsTransform: 'ApplyItemsTransform',
  LayerOp: 'LayerOp',
  ClearCanvas: 'CanvasCleared',
} as const satisfies Partial<Record<CollabMethod, CollabEvent>>;

/**
 * Taken from the keys above, so a new entry there also widens `StampedCall` and lets the hub
 * client's `records` accept the method.
 */
export type StampedMethod = keyof typeof RECORD_EVENT;
/**
 * `as const` keeps the values literal, so this is a union of event names and not just `string`:
 * `CanvasCleared` belongs to it, `ClearCanvas` does not.
 */
export type RecordEvent = (typeof RECORD_EVENT)[StampedMethod];
