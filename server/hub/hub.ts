/** The rooms of this server, and the calls that reach them. It knows nothing of sockets: whoever connects hands in a way to be told. */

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
import type { House, Line, Person, RoomMethods, Seat } from './room';
import { createRoom, findRoom, joinRoom, loseLine, rejoinRoom, seatMethods, stillThere } from './seats';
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

const isStamped = (method: CollabMethod): method is StampedMethod => Object.hasOwn(RECORD_EVENT, method);

export function createHub({ store, clock = systemClock }: { store: Store; clock?: Clock }) {
  const house: House = {
    store,
    clock,
    lived: livedTime(clock),
    address: '',
    rooms: new Map(),
    lines: new Set(),
    rings: new Map(),
    hearMessage: null,
  };
  /** Of rooms as of tests. */
  const wrongCodes = createTries(clock);

  /** A room by its code, for somebody who may go in. */
  const enter = (person: Person, code: string) => {
    wrongCodes.check(person.id);
    const room = findRoom(house, code);
    if (!room) {
      wrongCodes.count(person.id);
      throw new Refusal(404, 'No room has this code.');
    }
    if (room.invite.blocked.includes(person.id)) throw new Refusal(403, "You can't join this room.");
    return room;
  };

  const openMethods: { [Method in OpenMethod]: (line: Line, ...args: Parameters<CollabCalls[Method]>) => unknown } = {
    CreateRoom: (line, _id, _name, _avatar, preferred) => createRoom(house, line, preferred),
    JoinRoom: (line, code) => joinRoom(enter(line.person, code), line),
    RejoinRoom(line, code) {
      wrongCodes.check(line.person.id);
      const room = findRoom(house, code);
      if (!room) wrongCodes.count(line.person.id);
      rejoinRoom(room, line);
    },
    PeekRoom(line, code) {
      try {
        return { inviteCode: enter(line.person, code).code };
      } catch {
        // There is nothing to see for this person.
        return null;
      }
    },
    RingFeedback: (line, ringId, status) => void answerRing(house, line.person.id, ringId, status),
    DeclineRing: (line, ringId) => void answerRing(house, line.person.id, ringId, 'cancelled'),
  };

  /** An app repeats a change whose answer it did not get. It must not happen twice. */
  const record = (seat: Seat, method: StampedMethod, args: unknown[], act: () => unknown) => {
    stillThere(seat);
    const call = seat.line!.calls;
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
    house,
    wrongCodes,

    connect(person: Person, send: (frame: string) => void, hangUp: () => void): Line {
      const line: Line = { person, send, hangUp, heardAt: house.lived(), calls: 0, confirmed: 0, seat: null };
      house.lines.add(line);
      return line;
    },

    /** `at`: when the other side was last there. */
    disconnect(line: Line, at = house.lived()) {
      house.lines.delete(line);
      loseLine(line, at);
    },

    /** The answers up to that of this call have arrived. */
    confirm(line: Line, call: number) {
      line.confirmed = call;
      if (line.seat) line.seat.answered = line.seat.answered.filter((answered) => answered.call > call);
    },

    /** Somebody has signed out everywhere. */
    hangUp(userId: string) {
      for (const line of [...house.lines]) if (line.person.id === userId) line.hangUp();
    },

    /** False when nobody is waiting for this answer. */
    answerRing: (userId: string, ringId: string, answer: 'joined' | 'cancelled') =>
      answerRing(house, userId, ringId, answer),

    /** Answers what the call replies, or throws a `Refusal`. What it causes has been sent by then. */
    call(line: Line, method: unknown, args: unknown[]): unknown {
      line.heardAt = house.lived();
      line.calls += 1;
      if (!isMethod(method)) throw new Refusal(404, 'This call is not known here.');
      const { seat } = line;
      const catchUp = seat?.catchUp;
      if (catchUp && line.confirmed >= catchUp.call) catchUp.isSilent = true;
      if (!fits(method, args)) {
        if (isStamped(method)) return seat ? refuse(seat) : null;
        throw new Refusal(400, 'The call could not be read.');
      }
      if (Object.hasOwn(openMethods, method)) {
        return (openMethods[method as OpenMethod] as (...all: unknown[]) => unknown)(line, ...args);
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
