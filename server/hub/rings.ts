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

export interface Ring {
  id: string;
  room: Room;
  hostId: string;
  answers: Map<string, Answer>;
  at: number;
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
    hostTotal: everyone(house, invite.hostId).length,
    subscribed: invite.subscribers.includes(person.id),
    title: titleOf(room),
  };
}

/** The held answers as numbers. */
function count({ answers, state }: Ring): RingState {
  const all = [...answers.values()];
  const of = (answer: Answer) => all.filter((one) => one === answer).length;
  const answered = { ringing: of('ringing'), joined: of('joined'), cancelled: of('cancelled'), expired: of('expired') };
  return { ...state, ...answered, declined: 0 };
}

const tellProgress = (ring: Ring) => tell(ring.room.seats.get(ring.hostId), 'RingProgress', count(ring));

/** Only somebody who is rung can answer. */
export function answerRing(house: House, userId: string, ringId: string, answer: 'joined' | 'cancelled'): boolean {
  const ring = house.rings.get(ringId);
  if (ring?.answers.get(userId) !== 'ringing') return false;
  ring.answers.set(userId, answer);
  tellProgress(ring);
  return true;
}

/** Whoever comes into the room has answered. */
export function joinedClass({ room, person }: Seat) {
  for (const ring of room.house.rings.values()) {
    if (ring.room === room) answerRing(room.house, person.id, ring.id, 'joined');
  }
}

function callAll(ring: Ring, caller: Person, title: string | null, body: string | null) {
  const { house, code } = ring.room;
  const endsAt = ring.state.endsAt!;
  const event = { ringId: ring.id, roomCode: code, endsAt, hostName: caller.name, callTitle: title, callBody: body };
  for (const line of house.lines) {
    if (ring.answers.has(line.person.id)) tell(line, 'RingIncoming', { ...event, title: titleOf(ring.room) });
  }
  // Whoever has no window open finds a letter.
  const letter: InboxLetter = {
    id: `ring-${ring.id}`,
    title: title || `${caller.name} called your class`,
    body: body || `The class was live. Its invite code is ${code}.`,
    createdAt: new Date(ring.at).toISOString(),
    read: false,
    link: null,
    type: 'collab',
  };
  const { store } = house;
  const letters = [...ring.answers.keys()].map((id) => [id, [...(store.data.letters[id] ?? []), letter]]);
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
      [...house.rings.values()].some((ring) => ring.answers.get(userId) === answer && now - ring.at < JOINED_MS);

    const called = (scope === 'all' ? everyone(house, invite.hostId) : invite.subscribers).filter(
      (id) => id !== person.id,
    );
    const absent = called.filter((id) => !seats.has(id));
    const silent = absent.filter((id) => !answered(id, 'ringing'));
    const targets = silent.filter((id) => !answered(id, 'joined'));
    const ring: Ring = {
      id: randomBytes(16).toString('hex'),
      room,
      hostId: person.id,
      answers: new Map(targets.map((id) => [id, 'ringing'])),
      at: now,
      state: {
        ringId: '',
        targets: targets.length,
        // No push leaves this server.
        devices: 0,
        skippedRinging: absent.length - silent.length,
        skippedJoined: silent.length - targets.length,
        present: called.length - absent.length,
        endsAt: new Date(now + RING_MS).toISOString(),
      },
    };
    ring.state.ringId = ring.id;
    house.rings.set(ring.id, ring);
    tell(seat, 'RingStarted', count(ring));
    callAll(ring, person, title, body);
    house.clock.after(RING_MS, () => {
      for (const [id, answer] of ring.answers) if (answer === 'ringing') ring.answers.set(id, 'expired');
      tellProgress(ring);
    });
    house.clock.after(JOINED_MS, () => house.rings.delete(ring.id));
    return count(ring);
  },
} satisfies Partial<RoomMethods>;
