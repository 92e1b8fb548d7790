/** A room as the server keeps it: who sits in it, and what they hear. */

import type { CollabCalls, CollabEvent, CollabEvents, CollabMethod } from '#/lib/collab/protocol';
import type {
  CollabRoom,
  FloorState,
  GalleryItem,
  RecordStamp,
  RemoteViewport,
  RoomParticipant,
} from '#/lib/collab/wire';
import type { Clock } from '#/lib/time/clock';
import { Refusal } from '../replies';
import type { Invite, Store } from '../store';
import { MESSAGE_TYPE, toFrame } from './frames';
import type { RoomMemory } from './recordLog';
import type { Ring } from './rings';

/** What all rooms share. */
export interface HubState {
  readonly store: Store;
  readonly clock: Clock;
  /** By which everything is counted that lasts, or waits for somebody. */
  readonly lived: () => number;
  /** By which the apps reach this server, as soon as one has. */
  address: string;
  /** By room id. */
  readonly rooms: Map<string, Room>;
  readonly connections: Set<Connection>;
  readonly rings: Map<string, Ring>;
  /** Whoever else listens to what is said to everybody. */
  hearMessage: ((seat: Seat, text: string) => void) | null;
}

export interface Person {
  id: string;
  name: string;
  image: string | null;
}

export interface Connection {
  readonly person: Person;
  readonly send: (frame: string) => void;
  readonly hangUp: () => void;
  /** When the other side was last heard of. */
  heardAt: number;
  /** How many calls came, and up to which of them the answers have arrived. */
  calls: number;
  confirmed: number;
  seat: Seat | null;
}

export interface Seat {
  readonly room: Room;
  readonly person: Person;
  /** Null while the connection is lost. */
  connection: Connection | null;
  lostAt: number | null;
  /** Keeps the seat of somebody who is away from ending. */
  cancelEnd: (() => void) | null;
  isHandRaised: boolean;
  isMuted: boolean;
  /** By the host, while away: to be told at the return. */
  wasMutedAway: boolean;
  isVideoOn: boolean;
  view: RemoteViewport | null;
  followingId: string | null;
  /** The room is to be shown from where its host looks, as soon as that is known. */
  awaitsHostView: boolean;
  /** What is shown while it is drawn or typed, until its record comes; and who has seen it begin. */
  readonly drafts: Map<string, { isOpen: boolean; watchers: Set<Connection> }>;
  isDragging: boolean;
  /** Set from a return to the room until everything missed was told. */
  catchUp: CatchUp | null;
  /** Entries of the room's memory that were told at the beginning, and the place in the chain that came with them. */
  toldUntil: { order: number; seq: number };
  /** Lasting changes whose answers are on their way. */
  answered: AnsweredCall[];
  /** Those whose answers may have got lost with the connection. */
  unanswered: AnsweredCall[];
}

export interface AnsweredCall {
  /** Which call of its connection it was. */
  call: number;
  method: string;
  args: unknown[];
  stamp: RecordStamp;
}

export interface CatchUp {
  /** The last call that was part of it. */
  call: number;
  /** Something else came from the app after it had received the answer to that: it has no position to tell. */
  isSilent: boolean;
  /** When the connection was lost. */
  since: number;
  /** Items and layers that a host has uploaded since. */
  known: Set<string> | null;
  /** Runs out when the app says nothing more. */
  cancelTimer: () => void;
}

export interface Room {
  readonly hubState: HubState;
  readonly id: string;
  readonly code: string;
  readonly invite: Invite;
  hostId: string;
  /** By user id, longest seated first. */
  readonly seats: Map<string, Seat>;
  readonly memory: RoomMemory;
  workspace: string | null;
  /** By file id. */
  readonly gallery: Map<string, { payload: GalleryItem; senderId: string }>;
  floor: FloorState;
  cancelFloor: (() => void) | null;
  readonly videoActivity: Map<string, { isSpeaking: boolean; isMoving: boolean }>;
  /** The latest messages, for who was away. */
  chat: { at: number; frame: string; readerIds: string[] | null }[];
  /** Who was removed while away, and has yet to hear of it. */
  readonly kicked: Set<string>;
  /** Everybody who ever sat here. */
  readonly visitors: Set<string>;
  /** The last seats of those who stayed away for too long. They may still come back. */
  readonly givenUp: Map<string, Seat>;
}

/** What outlasts the room, changed: to be kept. */
export const inviteWith = ({ code, invite }: Room, changes: Partial<Invite>) => ({
  invites: { [code]: { ...invite, ...changes } },
});

export const UNTITLED = 'Untitled';
const HOST_ONLY = 'Only the host can do that.';

/** What a method does for somebody who sits in a room. */
export type RoomMethods = {
  [Method in CollabMethod]: (seat: Seat, ...args: Parameters<CollabCalls[Method]>) => ReturnType<CollabCalls[Method]>;
};

export function eventFrame<Event extends CollabEvent>(event: Event, payload?: CollabEvents[Event]): string {
  return toFrame({ type: MESSAGE_TYPE.Call, target: event, arguments: payload === undefined ? [] : [payload] });
}

export function tell<Event extends CollabEvent>(
  to: Seat | Connection | null | undefined,
  event: Event,
  ...payload: CollabEvents[Event] extends undefined ? [] : [CollabEvents[Event]]
) {
  const connection = to && 'room' in to ? to.connection : to;
  connection?.send(eventFrame(event, ...payload));
}

export function tellAll<Event extends CollabEvent>(
  room: Room,
  event: Event,
  payload: CollabEvents[Event],
  except?: Seat | null,
) {
  const frame = eventFrame(event, payload);
  for (const seat of room.seats.values()) if (seat !== except) seat.connection?.send(frame);
}

export const tellOthers = <Event extends CollabEvent>(seat: Seat, event: Event, payload: CollabEvents[Event]) =>
  tellAll(seat.room, event, payload, seat);

export const isHost = ({ room, person }: Seat) => room.hostId === person.id;

export function needHost(seat: Seat) {
  if (!isHost(seat)) throw new Refusal(403, HOST_ONLY);
}

/** Portraits of this server have no host in their address. */
function pictureAddress({ person: { image }, room }: Seat): string | null {
  const { address } = room.hubState;
  return image?.startsWith('/') ? address && address + image : image;
}

export const describeSeat = (seat: Seat): RoomParticipant => ({
  userId: seat.person.id,
  displayName: seat.person.name,
  avatarUrl: pictureAddress(seat),
  isHost: isHost(seat),
  isHandRaised: seat.isHandRaised,
  isMuted: seat.isMuted,
  isVideoOn: seat.isVideoOn,
});

export const describeRoom = ({ id, code, hostId, invite, seats }: Room): CollabRoom => ({
  roomId: id,
  inviteCode: code,
  hostId,
  drawingName: invite.drawingName,
  ...(invite.drawingId && { drawingId: invite.drawingId }),
  participants: [...seats.values()].map(describeSeat),
});
