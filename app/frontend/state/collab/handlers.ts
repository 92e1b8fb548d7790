import type { OwnRecord } from '#/lib/collab/ownRecords';
import type { CollabEvent, CollabEvents } from '#/lib/collab/protocol';

/** Which callback hears of which event. */
export const CALLBACK_OF = {
  RoomCreated: 'onRoomCreated',
  RoomJoined: 'onRoomJoined',
  RoomRejoined: 'onRoomRejoined',
  ParticipantJoined: 'onParticipantJoined',
  ParticipantLeft: 'onParticipantLeft',
  HostChanged: 'onHostChanged',
  WorkspaceState: 'onWorkspaceState',
  WorkspaceStateChanged: 'onWorkspaceState',
  DrawingNameChanged: 'onDrawingNameChanged',
  ResyncFull: 'onResyncFull',
  Kicked: 'onKicked',
  Superseded: 'onKicked',
  StrokeAdded: 'onStrokeAdded',
  StrokesRemoved: 'onStrokesRemoved',
  ItemsReplaced: 'onItemsReplaced',
  StrokeBegun: 'onStrokeBegun',
  StrokePointsReceived: 'onStrokePoints',
  StrokeReshapeLive: 'onStrokeReshapeLive',
  StrokeEnded: 'onStrokeEnded',
  TextTyping: 'onTextTyping',
  TextFinalized: 'onTextFinalized',
  TextRemoved: 'onTextRemoved',
  ImageAdded: 'onImageAdded',
  ItemTransformed: 'onItemTransformed',
  ItemPropertyChanged: 'onItemPropertyChanged',
  ItemReordered: 'onItemReordered',
  ItemsFlipped: 'onItemsFlipped',
  ApplyItemsTransform: 'onSelectionTransform',
  SelectionLiveTransform: 'onSelectionLiveTransform',
  SelectionLiveEnd: 'onSelectionLiveEnd',
  LayerOp: 'onLayerOp',
  LayerOpsBatch: 'onLayerOpsBatch',
  ItemOpsBatch: 'onItemOpsBatch',
  CanvasCleared: 'onCanvasCleared',
  MediaLibraryItemAdded: 'onMediaLibraryItemAdded',
  MediaLibraryItemRemoved: 'onMediaLibraryItemRemoved',
  MediaLibraryItemRenamed: 'onMediaLibraryItemRenamed',
  HostViewport: 'onHostViewport',
  CanvasStateBatch: 'onCanvasStateBatch',
  ViewportUpdated: 'onViewportUpdated',
  // Everything that was missed has arrived.
  ChainState: 'onCaughtUp',
  ResyncDone: 'onCaughtUp',
} as const satisfies Partial<Record<CollabEvent, string>>;

export type ForwardedEvent = keyof typeof CALLBACK_OF;

/** What the canvas does with the room's events. A record is applied before its stamp moves the chain. */
export type CollabHandlers = {
  [Event in ForwardedEvent as (typeof CALLBACK_OF)[Event]]?: (payload: CollabEvents[Event]) => void;
} & {
  /** The room does not take this own change: it has to be undone here. */
  onRecordRefused?(record: OwnRecord): void;
};
