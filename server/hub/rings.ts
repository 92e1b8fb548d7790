/** Classes, and calling them. A class belongs to an invite code, so that its people outlast the room. */
import { randomBytes } from 'node:crypto';
import type { ClassState, RingState } from '#/lib/collab/wire';
import type { InboxLetter } from '#/lib/inbox/letters';
import {
  type House,
  inviteWith,
  needHost,
  type Person,
  type Room,
  type RoomMethods,
  type Seat,
  tell,
  UNTITLED,
} from './room';

type Answer = 'ringing' | 'joined' | 'cancelled' | 'expired';

/** A room has one. Repeated, it goes on under a new id, and answers to the former ones count too. */
export interface Ring {
  id: string;
  room: Room;
  hostId: string;
  /** What became of everybody who was called, and when that was. */
  answers: Map<string, { answer: Answer; at: number }>;
  state: RingState;
}

const RING_MS = 45_000;
const JOINED_MS = 600_000;

const classesOf = ({ store }: House, hostId: string) =>
  Object.values(store.data.invites).filter((invite) => invite.hostId === hostId);

const everyone = (house: House, hostId: string) => [
  ...new Set(classesOf(house, hostId).flatMap(({ subscribers }) => subscribers)),
];

const titleOf = ({ invite }: Room) => (invite.drawingName === UNTITLED ? '' : invite.drawingName);

export function describeClass({ room, person }: Seat): ClassState {
  const { house, code, invite } = room;
  return {
    classKey: code,
    subscribers: invite.subscribers.length,
    hostTotal: everyone(house, person.id).length,
    subscribed: invite.subscribers.includes(person.id),
    title: titleOf(room),
  };
}

/** The held answers as numbers. */
function count({ answers, state }: Ring): RingState {
  const all = [...answers.values()];
  const of = (answer: Answer) => all.filter((one) => one.answer === answer).length;
  const answered = { ringing: of('ringing'), joined: of('joined'), cancelled: of('cancelled'), expired: of('expired') };
  return { ...state, ...answered, declined: 0 };
}

const tellProgress = (ring: Ring) => tell(ring.room.seats.get(ring.hostId), 'RingProgress', count(ring));

/** Only somebody who is rung can answer. */
export function answerRing(house: House, userId: string, ringId: string, answer: 'joined' | 'cancelled'): boolean {
  const ring = house.rings.get(ringId);
  const called = ring?.answers.get(userId);
  if (!ring || called?.answer !== 'ringing') return false;
  called.answer = answer;
  tellProgress(ring);
  return true;
}

/** Whoever comes into the room has answered. */
export function joinedClass({ room, person }: Seat) {
  for (const ring of room.house.rings.values()) {
    if (ring.room === room) answerRing(room.house, person.id, ring.id, 'joined');
  }
}

/** After a while nobody answers any more. */
function endCall(house: House, ringId: string) {
  const ring = house.rings.get(ringId)!;
  for (const called of ring.answers.values()) {
    if (called.answer === 'ringing' && house.clock.now() - called.at >= RING_MS) called.answer = 'expired';
  }
  tellProgress(ring);
}

function callAll(ring: Ring, userIds: string[], caller: Person, title: string | null, body: string | null) {
  const { house, code } = ring.room;
  const endsAt = ring.state.endsAt!;
  const event = { ringId: ring.id, roomCode: code, endsAt, hostName: caller.name, callTitle: title, callBody: body };
  for (const line of house.lines) {
    if (userIds.includes(line.person.id)) tell(line, 'RingIncoming', { ...event, title: titleOf(ring.room) });
  }
  // Whoever has no window open finds a letter.
  const letter: InboxLetter = {
    id: `ring-${ring.id}`,
    title: title || `${caller.name} called your class`,
    body: body || `The class was live. Its invite code is ${code}.`,
    createdAt: new Date(house.clock.now()).toISOString(),
    read: false,
    link: null,
    type: 'collab',
  };
  const { store } = house;
  const letters = userIds.map((id) => [id, [...(store.data.letters[id] ?? []), letter]]);
  store.hold({ letters: Object.fromEntries(letters) });
}

export const classMethods = {
  SubscribeClass({ room, person }, on) {
    const others = room.invite.subscribers.filter((id) => id !== person.id);
    room.house.store.keep(inviteWith(room, { subscribers: on ? [...others, person.id] : others }));
    for (const seat of room.seats.values()) tell(seat, 'ClassChanged', describeClass(seat));
  },
  RingClass(seat, scope, title, body) {
    needHost(seat);
    const { room, person } = seat;
    const { house, invite, seats } = room;
    const now = house.clock.now();
    const answered = (userId: string, answer: Answer) =>
      [...house.rings.values()].some(({ answers }) => {
        const called = answers.get(userId);
        return called?.answer === answer && now - called.at < JOINED_MS;
      });

    // The room's class is whoever hosts it; all classes are the caller's own.
    const called = (scope === 'all' ? everyone(house, person.id) : invite.subscribers).filter((id) => id !== person.id);
    const absent = called.filter((id) => !seats.has(id));
    const silent = absent.filter((id) => !answered(id, 'ringing'));
    const targets = silent.filter((id) => !answered(id, 'joined'));
    const id = randomBytes(16).toString('hex');
    const former = [...house.rings.values()].find((ring) => ring.room === room);
    const ring: Ring = {
      id,
      room,
      hostId: person.id,
      answers: new Map(former?.answers),
      state: {
        ringId: id,
        targets: targets.length,
        // No push leaves this server.
        devices: 0,
        skippedRinging: absent.length - silent.length,
        skippedJoined: silent.length - targets.length,
        present: called.length - absent.length,
        endsAt: new Date(now + RING_MS).toISOString(),
      },
    };
    for (const target of targets) ring.answers.set(target, { answer: 'ringing', at: now });
    for (const [formerId, other] of house.rings) if (other === former) house.rings.set(formerId, ring);
    house.rings.set(id, ring);
    tell(seat, 'RingStarted', count(ring));
    callAll(ring, targets, person, title, body);
    house.clock.after(RING_MS, () => endCall(house, id));
    house.clock.after(JOINED_MS, () => house.rings.delete(id));
    return count(ring);
  },
} satisfies Partial<RoomMethods>;
