/** Coming into a room, losing it, coming back and leaving. */

import { randomBytes, randomInt } from 'node:crypto';
import { Refusal } from '../replies';
import type { Invite } from '../store';
import { emptyFloor, fallSilent, keepCamera, leaveFloor, lookAround, NO_FILTER } from './floor';
import { endLive } from './live';
import { newMemory, tellEverything, tellMissing, tellSince } from './recordLog';
import { describeClass, joinedClass, tellClass } from './rings';
import {
  type CatchUp,
  type Connection,
  describeRoom,
  describeSeat,
  type HubState,
  inviteWith,
  isHost,
  needHost,
  type Person,
  type Room,
  type RoomMethods,
  type Seat,
  tell,
  tellAll,
  tellOthers,
  UNTITLED,
} from './room';
import { stopFollowing } from './views';

/** How long a seat waits for somebody whose connection is lost. */
const SEAT_MS = 90_000;
/** Messages of the last moments before a loss may not have arrived. */
const CHAT_MARGIN_MS = 5000;
/** Without a word about its position, an app that is back has none. */
const GUEST_WAIT_MS = 3000;
const HOST_WAIT_MS = 15_000;

const CODE_LETTERS = 'ABCDEFGHJKLMNPQRSTUVWXYZ23456789';
const CODE = new RegExp(`^[${CODE_LETTERS}]{6}$`);

const readCode = (given: string | null | undefined) => (given ?? '').trim().toUpperCase();

export function findRoom({ rooms }: HubState, codeOrId: string): Room | undefined {
  const code = readCode(codeOrId);
  return rooms.get(codeOrId) ?? [...rooms.values()].find((room) => room.code === code);
}

function newCode(taken: Readonly<Record<string, Invite>>): string {
  const code = Array.from({ length: 6 }, () => CODE_LETTERS[randomInt(CODE_LETTERS.length)]).join('');
  return Object.hasOwn(taken, code) ? newCode(taken) : code;
}

/** The code that the host had before, unless somebody else has it now. */
function chooseCode(hubState: HubState, host: Person, preferred: string): string {
  const { invites } = hubState.store.data;
  const owner = invites[preferred]?.hostId ?? host.id;
  return CODE.test(preferred) && owner === host.id && !findRoom(hubState, preferred) ? preferred : newCode(invites);
}

/** Rooms that somebody can come back to. The oldest give way to new ones, but for classes with people in them. */
const MOST_CODES = 100;

function forgottenBy(hubState: HubState, host: Person) {
  const own = Object.entries(hubState.store.data.invites).filter(([code, { hostId, subscribers }]) => {
    return hostId === host.id && subscribers.every((id) => id === hostId) && !findRoom(hubState, code);
  });
  return Object.fromEntries(own.slice(0, 1 - MOST_CODES).map(([code]) => [code, null]));
}

export function openRoom(hubState: HubState, host: Person, code: string): Room {
  const { data, hold } = hubState.store;
  if (!data.invites[code]) {
    const invite = { hostId: host.id, drawingName: UNTITLED, drawingId: null, blocked: [], subscribers: [] };
    hold({ invites: { ...forgottenBy(hubState, host), [code]: invite } });
  }
  const room: Room = {
    hubState,
    id: randomBytes(16).toString('hex'),
    code,
    get invite() {
      return data.invites[code]!;
    },
    hostId: host.id,
    seats: new Map(),
    memory: newMemory(),
    workspace: null,
    gallery: new Map(),
    floor: emptyFloor(),
    cancelFloor: null,
    videoActivity: new Map(),
    chat: [],
    kicked: new Set(),
    visitors: new Set(),
    givenUp: new Map(),
  };
  hubState.rooms.set(room.id, room);
  return room;
}

export function createRoom(hubState: HubState, connection: Connection, preferred: string | null) {
  const { person } = connection;
  leaveRoom(connection.seat);
  const running = findRoom(hubState, readCode(preferred));
  if (running?.invite.hostId === person.id && !running.invite.blocked.includes(person.id)) {
    return leadAgain(running, connection);
  }
  const room = openRoom(hubState, person, chooseCode(hubState, person, readCode(preferred)));
  const seat = takeSeat(room, connection);
  tell(seat, 'RoomCreated', describeRoom(room));
  tellState(seat);
}

/** People have stayed in the class that its owner left, or was lost from: it goes on, and with what the owner brings. */
function leadAgain(room: Room, connection: Connection) {
  const { id } = connection.person;
  room.kicked.delete(id);
  room.hostId = id;
  rejoinRoom(room, connection);
  changeHost(room, id);
}

/** Puts the connection on its person's seat; answers a new one, or the one that waited. */
function takeSeat(room: Room, connection: Connection): Seat {
  const kept = room.seats.get(connection.person.id);
  if (kept) {
    if (kept.connection && kept.connection !== connection) {
      const former = kept.connection;
      unplug(kept, former.heardAt);
      tell(former, 'Superseded');
    }
    kept.cancelEnd?.();
    kept.cancelEnd = null;
    kept.connection = connection;
    connection.seat = kept;
    // Before the app says what is on.
    if (kept.wasMutedAway) tell(kept, 'Muted');
    kept.wasMutedAway = false;
    return kept;
  }
  const seat: Seat = {
    room,
    person: connection.person,
    connection,
    lostAt: null,
    cancelEnd: null,
    isHandRaised: false,
    isMuted: true,
    wasMutedAway: false,
    isVideoOn: false,
    view: null,
    followingId: null,
    awaitsHostView: false,
    drafts: new Map(),
    isDragging: false,
    catchUp: null,
    toldUntil: { order: 0, seq: 0 },
    answered: [],
    unanswered: [],
  };
  room.seats.set(connection.person.id, seat);
  room.visitors.add(connection.person.id);
  connection.seat = seat;
  return seat;
}

function tellState(seat: Seat) {
  tell(seat, 'FloorChanged', seat.room.floor);
  tell(seat, 'VoiceFilterChanged', NO_FILTER);
  tell(seat, 'ClassChanged', describeClass(seat));
}

function tellCanvas(seat: Seat) {
  tellEverything(seat);
  tellPosition(seat);
}

const tellPosition = (seat: Seat) => {
  const { seq, chainHead } = seat.room.memory.last;
  tell(seat, 'ChainState', { seq, chainHead });
};

export function joinRoom(room: Room, connection: Connection) {
  if (connection.seat && connection.seat.room !== room) leaveRoom(connection.seat);
  const isNew = !room.seats.has(connection.person.id);
  const seat = takeSeat(room, connection);
  forgetUnsent(seat);
  endCatchUp(seat);
  room.kicked.delete(connection.person.id);
  tell(seat, 'RoomJoined', describeRoom(room));
  if (room.workspace !== null) tell(seat, 'WorkspaceState', { json: room.workspace });
  if (!isHost(seat)) {
    // Whoever hears it has the view moved: only the one who joins.
    const view = room.seats.get(room.hostId)?.view;
    if (view) tell(seat, 'HostViewport', view);
    seat.awaitsHostView = !view;
  }
  tellCanvas(seat);
  tellState(seat);
  if (isNew) tellOthers(seat, 'ParticipantJoined', describeSeat(seat));
  joinedClass(seat);
}

export function rejoinRoom(room: Room | undefined, connection: Connection) {
  const { id } = connection.person;
  if (room?.kicked.delete(id)) return tell(connection, 'Kicked');
  // Under the same code there may be another room by now, with a history of its own.
  if (!room?.visitors.has(id) || room.invite.blocked.includes(id)) return tell(connection, 'RoomRejoinFailed');
  if (connection.seat && connection.seat.room !== room) leaveRoom(connection.seat);

  const isNew = !room.seats.has(id);
  const seat = takeSeat(room, connection);
  const former = isNew ? room.givenUp.get(id) : seat;
  const since = former?.lostAt ?? room.hubState.lived();
  seat.unanswered = former?.unanswered ?? [];
  room.givenUp.delete(id);
  seat.lostAt = null;
  tell(seat, 'RoomRejoined', describeRoom(room));
  for (const { at, frame, readerIds } of room.chat) {
    if (at >= since - CHAT_MARGIN_MS && (!readerIds || readerIds.includes(id))) connection.send(frame);
  }
  if (room.workspace !== null && !isHost(seat)) tell(seat, 'WorkspaceStateChanged', { json: room.workspace });
  // An app that knows a picture already leaves it out.
  for (const item of room.gallery.values()) if (item.senderId !== id) tell(seat, 'MediaLibraryItemAdded', item);
  tellState(seat);
  if (isNew) tellOthers(seat, 'ParticipantJoined', describeSeat(seat));
  awaitPosition(seat, since);
}

/** The app repeats what got lost and says where it stands. One that says nothing has just started. */
function awaitPosition(seat: Seat, since: number) {
  endCatchUp(seat);
  seat.catchUp = { call: 0, isSilent: false, since, known: null, cancelTimer: () => {} };
  stillThere(seat);
}

/** Somebody who is yet to say where they stand is busy: they get more time. */
export function stillThere(seat: Seat) {
  const { catchUp } = seat;
  if (!catchUp) return;
  catchUp.call = seat.connection!.calls;
  catchUp.isSilent = false;
  awaitWord(seat, catchUp);
}

function awaitWord(seat: Seat, catchUp: CatchUp) {
  const wait = isHost(seat) && !catchUp.known ? HOST_WAIT_MS : GUEST_WAIT_MS;
  catchUp.cancelTimer();
  catchUp.cancelTimer = seat.room.hubState.clock.after(wait, () => {
    // What they have to say may still be on its way.
    if (!catchUp.isSilent) return awaitWord(seat, catchUp);
    if (isHost(seat)) return welcomeHost(seat);
    forgetUnsent(seat);
    endCatchUp(seat);
    tell(seat, 'ResyncFull');
    tellCanvas(seat);
  });
}

/** An app that has just started repeats nothing: neither calls whose answers got lost nor the strokes it was drawing. */
function forgetUnsent(seat: Seat) {
  seat.unanswered = [];
  endLive(seat, true);
}

function endCatchUp(seat: Seat) {
  seat.catchUp?.cancelTimer();
  seat.catchUp = null;
}

/** A host that has started again gets what happened without it. */
export function welcomeHost(seat: Seat) {
  const { catchUp } = seat;
  if (!catchUp) return;
  forgetUnsent(seat);
  endCatchUp(seat);
  tellMissing(seat, catchUp.known ?? new Set(), catchUp.since);
  tellPosition(seat);
}

/** Takes the connection off a seat, with everything that lives no longer than it. */
function unplug(seat: Seat, at: number) {
  const { connection } = seat;
  if (!connection) return;
  connection.seat = null;
  seat.connection = null;
  seat.lostAt = at;
  seat.unanswered = [...seat.answered, ...seat.unanswered].sort((a, b) => a.stamp.seq - b.stamp.seq);
  seat.answered = [];
  endCatchUp(seat);
  endLive(seat);
  fallSilent(seat);
  stopFollowing(seat);
}

/** The connection is gone since `at`. The others hear of it only if nobody comes back. */
export function loseConnection(connection: Connection, at: number) {
  const { seat } = connection;
  if (!seat) return;
  const { clock, lived } = seat.room.hubState;
  unplug(seat, at);
  const wait = () => {
    const left = SEAT_MS - (lived() - at);
    // When the machine slept, the time is up before anybody could come back.
    if (left > 0) {
      seat.cancelEnd = clock.after(left, wait);
      return;
    }
    seat.room.givenUp.set(seat.person.id, seat);
    endSeat(seat);
  };
  wait();
}

function endSeat(seat: Seat) {
  const { room, person } = seat;
  unplug(seat, room.hubState.lived());
  seat.cancelEnd?.();
  room.seats.delete(person.id);
  if (room.seats.size === 0) {
    room.hubState.rooms.delete(room.id);
    return;
  }
  endLive(seat, true);
  leaveFloor(seat);
  for (const other of room.seats.values()) if (other.followingId === person.id) other.followingId = null;
  tellAll(room, 'ParticipantLeft', person.id);
}

/** A host who leaves hands the room on; one who only stays away keeps it. */
export function leaveRoom(seat: Seat | null) {
  if (!seat) return;
  endSeat(seat);
  const { room } = seat;
  const others = [...room.seats.values()];
  const next = others.find(({ connection }) => connection) ?? others[0];
  if (next && isHost(seat)) changeHost(room, next.person.id);
}

function changeHost(room: Room, userId: string) {
  room.hostId = userId;
  tellAll(room, 'HostChanged', userId);
  tellClass(room);
  lookAround(room);
}

function removePerson(seat: Seat, userId: string, isBlocked: boolean) {
  needHost(seat);
  const { room } = seat;
  if (userId === seat.person.id) throw new Refusal(409, 'You can leave the room instead.');
  if (isBlocked && !room.invite.blocked.includes(userId)) {
    room.hubState.store.hold(inviteWith(room, { blocked: [...room.invite.blocked, userId] }));
  }
  const removed = room.seats.get(userId);
  if (!removed) return;
  const { connection } = removed;
  endSeat(removed);
  if (connection) tell(connection, 'Kicked');
  else room.kicked.add(userId);
}

export const seatMethods = {
  LeaveRoom: leaveRoom,
  KickParticipant: (seat, userId) => removePerson(seat, userId, false),
  BlockParticipant: (seat, userId) => removePerson(seat, userId, true),
  TransferHost(seat, userId) {
    needHost(seat);
    if (!seat.room.seats.has(userId)) throw new Refusal(409, 'This person has left.');
    keepCamera(seat);
    changeHost(seat.room, userId);
  },
  GetChainState(seat) {
    const { seq, chainHead } = seat.room.memory.last;
    return seat.catchUp ? null : { seq, chainHead };
  },
  ResyncFrom(seat, seq) {
    if (seq < 0) {
      // Its canvas has gone astray: it starts from nothing.
      endCatchUp(seat);
      tell(seat, 'ResyncFull');
      return tellCanvas(seat);
    }
    // Whoever has been here all along was told everything.
    if (seat.catchUp) tellSince(seat, seq);
    endCatchUp(seat);
    seat.unanswered = [];
    const { last } = seat.room.memory;
    tell(seat, 'ResyncDone', { seq: last.seq, chainHead: last.chainHead });
  },
} satisfies Partial<RoomMethods>;
