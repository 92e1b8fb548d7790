/** What the devices of a room send each other. Items and layers have the same id, their wire id, on all of them. */
import type { LayerOp as LocalLayerOp } from '#/lib/layers/layerOp';

/** With the names that layers and items have on every device. */
export type LayerOp = LocalLayerOp<string>;

/** A place in the room's chain of records. */
export interface ChainStamp {
  seq: number;
  /** 16 hexadecimal digits that stand for everything up to this record. */
  chainHead: string;
}

/** How a record is folded into the chain. */
export interface RecordStamp extends ChainStamp {
  op?: string;
  opItem?: string;
}

/** What any item may carry: its look is sent only where it differs from the default. */
interface ItemBase {
  id: string;
  /** The author's user id. */
  owner?: string;
  layerWire?: string;
  visible?: false;
  locked?: true;
  opacity?: number;
  mirrorY?: 1;
}

export interface WireStroke extends ItemBase {
  /** Also a stroke when absent. */
  kind?: 'stroke';
  brushId: string;
  brushState: object;
  /** The engine's own points, untouched. */
  points: object[];
}

export interface TextBox extends ItemBase {
  kind: 'text';
  html: string;
  /** dp on the canvas. */
  x: number;
  y: number;
  fontSize: number;
  /** 0 to 1. */
  r: number;
  g: number;
  b: number;
  a: number;
  fontFamily: string;
  rotation?: number;
}

export interface WireRichText extends ItemBase {
  kind: 'richtext';
  paragraph: object;
  x: number;
  y: number;
  rotation?: number;
}

export interface WireGroup extends ItemBase {
  kind: 'group';
  /** At least two. */
  children: string[];
}

export interface WireImage extends ItemBase {
  kind: 'image';
  src: string;
  x: number;
  y: number;
  width: number;
  height: number;
  rotation?: number;
  filter?: number;
  /** Its picture is still on its way to the room. */
  pending?: boolean;
}

/** A picture of the shared drawing's gallery. */
export interface GalleryItem {
  kind: 'media-library-item';
  id: string;
  name: string;
  /** A room's file or a web address. */
  fileUrl: string;
  fileId: string;
  mimeType: string;
  uploadedBy?: string;
  sourceGroup?: string;
  width?: number;
  height?: number;
}

export type WireItem = WireStroke | TextBox | WireRichText | WireGroup | WireImage | GalleryItem;

/** A point of a stroke that is being drawn. */
export interface WirePoint {
  x: number;
  y: number;
  pressure: number;
  s?: number;
  al?: number;
  az?: number;
}

export interface LiveStrokeTool {
  brushId: string;
  brushState: object;
  layerWire?: string;
}

export interface ItemPlace {
  /** dp on the canvas. */
  x: number;
  y: number;
  rotation: number;
}

export interface RoomParticipant {
  userId: string;
  displayName: string;
  avatarUrl: string | null;
  isHost: boolean;
  isHandRaised: boolean;
  isMuted: boolean;
  isVideoOn: boolean;
}

export interface CollabRoom {
  roomId: string;
  inviteCode: string;
  hostId: string;
  drawingName: string;
  drawingId?: string;
  participants: RoomParticipant[];
}

/** Where somebody looks; lengths in dp. */
export interface RemoteViewport {
  canvasWidth: number;
  canvasHeight: number;
  translateX: number;
  translateY: number;
  scale: number;
  rotation?: number;
}

/** Who may speak and show a camera. */
export interface FloorState {
  holderUserId: string | null;
  openMicUserIds: string[];
  cameraAllowedUserIds: string[];
  cameraPendingUserIds: string[];
  spotlightUserId: string | null;
}

/** The class that belongs to a room's invite code: people whom its host can call. */
export interface ClassState {
  classKey: string;
  subscribers: number;
  /** Subscribers of all classes of this host. */
  hostTotal: number;
  subscribed: boolean;
  title: string;
}

/** How a call to a class goes. */
export interface RingState {
  ringId: string;
  targets: number;
  devices: number;
  skippedRinging: number;
  skippedJoined: number;
  present: number;
  ringing?: number;
  joined?: number;
  cancelled?: number;
  expired?: number;
  declined?: number;
  endsAt?: string;
}
