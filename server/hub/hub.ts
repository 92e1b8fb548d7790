/**
 * The rooms of this server, and the calls that reach them. It knows nothing of sockets: whoever connects hands in a way
 * to be told.
 */

import { type CollabCalls, type CollabMethod, RECORD_EVENT, type StampedMethod } from '#/lib/collab/protocol';
import type { RecordStamp } from '#/lib/collab/wire';
import { type Clock, systemClock } from '#/lib/time/clock';
import { livedTime } from '../livedTime';
import { createTries } from '../rateLimit';
import { Refusal } from '../replies';
import type { Store } from '../store';
import { drawingMethods } from './drawing';
import { floorMethods } from './floor';
import { liveMethods } from './live';
import { peopleMethods } from './people';
import { recordMethods, refuse } from './records';
import { answerRing, classMethods } from './rings';
import type { Connection, HubState, Person, RoomMethods, Seat } from './room';
import { createRoom, findRoom, joinRoom, loseConnection, rejoinRoom, seatMethods, stillThere } from './seats';
import { fits, isMethod } from './shapes';
import { viewMethods } from './views';

type OpenMethod = 'CreateRoom' | 'JoinRoom' | 'RejoinRoom' | 'PeekRoom' | 'RingFeedback' | 'DeclineRing';

const ROOM_METHODS: Omit<RoomMethods, OpenMethod> = {
  ...seatMethods,
  ...recordMethods,
  ...liveMethods,
  ...drawingMethods,
  ...peopleMethods,
  ...viewMethods,
  ...floorMethods,
  ...classMethods,
};

/** Calls that say so when their caller sits in no room; what the others answer then stands beside them. */
const NEED_SEAT = new Set<CollabMethod>(['SendMessage', 'SendPrivateMessage', 'UploadCanvasItems', 'ResyncFrom']);
const WITHOUT_SEAT: Partial<Record<CollabMethod, unknown>> = {
  ...Object.fromEntries(Object.keys(RECORD_EVENT).map((method) => [method, null])),
  GetChainState: null,
  StartFollowing: null,
  RequestFloor: false,
};

/** In characters. Whoever comes into the room gets all that it keeps. */
const LONGEST_RECORD = 16_000_000;

const isStamped = (method: CollabMethod): method is StampedMethod => Object.hasOwn(RECORD_EVENT, method);

export function createHub({ store, clock = systemClock }: { store: Store; clock?: Clock }) {
  const hubState: HubState = {
    store,
    clock,
    lived: livedTime(clock),
    address: '',
    rooms: new Map(),
    connections: new Set(),
    rings: new Map(),
    hearMessage: null,
  };
  /** Of rooms as of tests. */
  const wrongCodes = createTries(clock);

  /** A room by its code, for somebody who may go in. */
  const enter = (person: Person, code: string) => {
    wrongCodes.check(person.id);
    const room = findRoom(hubState, code);
    if (!room) {
      wrongCodes.count(person.id);
      throw new Refusal(404, 'No room has this code.');
    }
    if (room.invite.blocked.includes(person.id)) throw new Refusal(403, "You can't join this room.");
    return room;
  };

  const openMethods: {
    [Method in OpenMethod]: (connection: Connection, ...args: Parameters<CollabCalls[Method]>) => unknown;
  } = {
    CreateRoom: (connection, _id, _name, _avatar, preferred) => createRoom(hubState, connection, preferred),
    JoinRoom: (connection, code) => joinRoom(enter(connection.person, code), connection),
    RejoinRoom(connection, code) {
      wrongCodes.check(connection.person.id);
      const room = findRoom(hubState, code);
      if (!room) wrongCodes.count(connection.person.id);
      rejoinRoom(room, connection);
    },
    PeekRoom(connection, code) {
      try {
        return { inviteCode: enter(connection.person, code).code };
      } catch {
        // There is nothing to see for this person.
        return null;
      }
    },
    RingFeedback: (connection, ringId, status) => void answerRing(hubState, connection.person.id, ringId, status),
    DeclineRing: (connection, ringId) => void answerRing(hubState, connection.person.id, ringId, 'cancelled'),
  };

  /** An app repeats a change whose answer it did not get. It must not happen twice. */
  const record = (seat: Seat, method: StampedMethod, args: unknown[], act: () => unknown) => {
    stillThere(seat);
    const call = seat.connection!.calls;
    const [lost, ...later] = lostAnswers(seat, method, args);
    seat.unanswered = later;
    if (lost) {
      seat.answered.push({ ...lost, call });
      return lost.stamp;
    }
    const { seq } = seat.room.memory.last;
    const stamp = act() as RecordStamp;
    // A refused one is refused again.
    if (stamp.seq > seq) seat.answered.push({ call, method, args, stamp });
    return stamp;
  };

  return {
    state: hubState,
    wrongCodes,

    connect(person: Person, send: (frame: string) => void, hangUp: () => void): Connection {
      const connection: Connection = {
        person,
        send,
        hangUp,
        heardAt: hubState.lived(),
        calls: 0,
        confirmed: 0,
        seat: null,
      };
      hubState.connections.add(connection);
      return connection;
    },

    /** `at`: when the other side was last there. */
    disconnect(connection: Connection, at = hubState.lived()) {
      hubState.connections.delete(connection);
      loseConnection(connection, at);
    },

    /** The answers up to that of this call have arrived. */
    confirm(connection: Connection, call: number) {
      connection.confirmed = call;
    },

    /** Somebody has signed out everywhere. */
    hangUp(userId: string) {
      for (const connection of [...hubState.connections]) if (connection.person.id === userId) connection.hangUp();
    },

    /** False when nobody is waiting for this answer. */
    answerRing: (userId: string, ringId: string, answer: 'joined' | 'cancelled') =>
      answerRing(hubState, userId, ringId, answer),

    /** Answers what the call replies, or throws a `Refusal`. What it causes has been sent by then. */
    call(connection: Connection, method: unknown, args: unknown[]): unknown {
      connection.heardAt = hubState.lived();
      connection.calls += 1;
      if (!isMethod(method)) throw new Refusal(404, 'This call is not known here.');
      const { seat } = connection;
      // What has arrived at a page that sleeps may never be read. One that calls again is awake.
      if (seat) seat.answered = seat.answered.filter((answered) => answered.call > connection.confirmed);
      const catchUp = seat?.catchUp;
      if (catchUp && connection.confirmed >= catchUp.call) catchUp.isSilent = true;
      const isTooLong = () => isStamped(method) && JSON.stringify(args).length > LONGEST_RECORD;
      if (!fits(method, args) || isTooLong()) {
        if (isStamped(method)) return seat ? refuse(seat) : null;
        throw new Refusal(400, 'The call could not be read.');
      }
      if (Object.hasOwn(openMethods, method)) {
        return (openMethods[method as OpenMethod] as (...all: unknown[]) => unknown)(connection, ...args);
      }
      if (!seat) {
        if (NEED_SEAT.has(method)) throw new Refusal(409, 'You are not in a room.');
        return WITHOUT_SEAT[method];
      }
      const act = () =>
        (ROOM_METHODS[method as keyof typeof ROOM_METHODS] as (...all: unknown[]) => unknown)(seat, ...args);
      return isStamped(method) ? record(seat, method, args, act) : act();
    },
  };
}

export type Hub = ReturnType<typeof createHub>;

/** Answers get lost from some moment on: the call that is repeated first, and all after it. */
function lostAnswers({ unanswered }: Seat, method: StampedMethod, args: unknown[]) {
  if (unanswered.length === 0) return [];
  const text = JSON.stringify(args);
  const from = unanswered.findIndex((call) => call.method === method && JSON.stringify(call.args) === text);
  return from < 0 ? [] : unanswered.slice(from);
}
