/** Classes, and calling them. A class belongs to an invite code, so that its people outlast the room. */
import { randomBytes } from 'node:crypto';
import type { ClassState, RingState } from '#/lib/collab/wire';
import type { InboxLetter } from '#/lib/inbox/letters';
import {
  type HubState,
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
  /**
   * The time is that of the call and stays the same when the answer changes. A repeated ring
   * copies this map but shares its entries.
   */
  hostId: string;
  /** What became of everybody who was called, and when that was. */
  answers: Map<string, { answer: Answer; at: number }>;
  state: RingState;
}

const RING_MS = 45_000;
const JOINED_MS = 600_000;

const classesOf = ({ store }: HubState, hostId: string) =>
  Object.values(store.data.invites).filter((invite) => invite.hostId === hostId);

/** Nobody calls themselves. */
const others = (userIds: readonly string[], callerId: string) => userIds.filter((id) => id !== callerId);

/**
 * Somebody subscribed to two classes of the same host appears once, so calling all classes rings
 * them once.
 */
const everyone = (hubState: HubState, hostId: string) => [
  ...new Set(classesOf(hubState, hostId).flatMap(({ subscribers }) => others(subscribers, hostId))),
];

const titleOf = ({ invite }: Room) => (invite.drawingName === UNTITLED ? '' : invite.drawingName);

/**
 * The result depends on who sits in the seat: `hostTotal` counts subscribers of the classes that
 * this person owns, so a guest without classes gets 0, while `subscribers` is the same for
 * everybody in the room.
 */
export function describeClass({ room, person }: Seat): ClassState {
  const { hubState, code, invite } = room;
  return {
    classKey: code,
    subscribers: others(invite.subscribers, room.hostId).length,
    hostTotal: everyone(hubState, person.id).length,
    subscribed: invite.subscribers.includes(person.id),
    title: titleOf(room),
  };
}

export function tellClass(room: Room) {
  for (const seat of room.seats.values()) tell(seat, 'ClassChanged', describeClass(seat));
}

/** The held answers as numbers. */
function count({ answers, state }: Ring): RingState {
  const all = [...answers.values()];
  const of = (answer: Answer) => all.filter((one) => one.answer === answer).length;
  const answered = { ringing: of('ringing'), joined: of('joined'), cancelled: of('cancelled'), expired: of('expired') };
  // The tallies replace whatever `state` held and include answers carried over from a former ring,
  // while `targets` covers the latest call alone. No `Answer` stands for declining, so that number
  // stays 0.
  return { ...state, ...answered, declined: 0 };
}

/**
 * Progress goes to whoever started the ring, even after the room has changed hosts. If that seat
 * is gone or has no connection, nothing is sent.
 */
const tellProgress = (ring: Ring) => tell(ring.room.seats.get(ring.hostId), 'RingProgress', count(ring));

/** Only somebody who is rung can answer. */
export function answerRing(
  hubState: HubState,
  userId: string,
  ringId: string,
  answer: 'joined' | 'cancelled',
): boolean {
  const ring = hubState.rings.get(ringId);
  const called = ring?.answers.get(userId);
  // An unknown ring, a person who was not called and one who has already answered all end here.
  // The first answer stands, and an expired call can't become a joined one.
  if (!ring || called?.answer !== 'ringing') return false;
  called.answer = answer;
  tellProgress(ring);
  return true;
}

/** Whoever comes into the room has answered. */
export function joinedClass({ room, person }: Seat) {
  for (const ring of room.hubState.rings.values()) {
    // Several ids may lead to the same ring. The first match ends the ringing, so the others
    // return false and the host is told once.
    if (ring.room === room) answerRing(room.hubState, person.id, ring.id, 'joined');
  }
}

/** After a while nobody answers any more. */
function endCall(hubState: HubState, ringId: string) {
  const ring = hubState.rings.get(ringId)!;
  for (const called of ring.answers.values()) {
    // The age has to be checked because a former id leads to the repeated ring. With calls at 0 s
    // and 20 s, the first timer fires at 45 s and expires only the first; the second is 25 s old
    // and rings on until 65 s.
    if (called.answer === 'ringing' && hubState.clock.now() - called.at >= RING_MS) called.answer = 'expired';
  }
  tellProgress(ring);
}

function callAll(ring: Ring, userIds: string[], caller: Person, title: string | null, body: string | null) {
  const { hubState, code } = ring.room;
  const endsAt = ring.state.endsAt!;
  const event = { ringId: ring.id, roomCode: code, endsAt, hostName: caller.name, callTitle: title, callBody: body };
  for (const connection of hubState.connections) {
    if (userIds.includes(connection.person.id))
      tell(connection, 'RingIncoming', { ...event, title: titleOf(ring.room) });
  }
  // Whoever has no window open finds a letter.
  const letter: InboxLetter = {
    id: `ring-${ring.id}`,
    title: title || `${caller.name} called your class`,
    body: body || `The class was live. Its invite code is ${code}.`,
    createdAt: new Date(hubState.clock.now()).toISOString(),
    read: false,
    link: null,
    type: 'collab',
  };
  const { store } = hubState;
  // Each list is written whole, so the letters already there must be carried over. Every target
  // gets one, connected or not.
  const letters = userIds.map((id) => [id, [...(store.data.letters[id] ?? []), letter]]);
  store.hold({ letters: Object.fromEntries(letters) });
}

export const classMethods = {
  SubscribeClass({ room, person }, on) {
    // Taking the person out before adding them keeps the list free of duplicates when somebody
    // subscribes twice.
    const rest = others(room.invite.subscribers, person.id);
    room.hubState.store.keep(inviteWith(room, { subscribers: on ? [...rest, person.id] : rest }));
    tellClass(room);
  },
  RingClass(seat, scope, title, body) {
    needHost(seat);
    const { room, person } = seat;
    const { hubState, invite, seats } = room;
    const now = hubState.clock.now();
    // This searches the rings of all rooms, so somebody whom another class is calling isn't rung a
    // second time. The ten minutes run from the call, not from the moment of joining.
    const answered = (userId: string, answer: Answer) =>
      [...hubState.rings.values()].some(({ answers }) => {
        const called = answers.get(userId);
        return called?.answer === answer && now - called.at < JOINED_MS;
      });

    // The room's class is whoever hosts it; all classes are the caller's own.
    const called = scope === 'all' ? everyone(hubState, person.id) : others(invite.subscribers, person.id);
    // Each step narrows the one before, and the differences become the skipped numbers. Of 10
    // called with 3 seated, 7 are absent; 2 already ringing leave 5 silent; 1 who joined lately
    // leaves 4 targets. A seat waiting for a lost connection counts as present.
    const absent = called.filter((id) => !seats.has(id));
    const silent = absent.filter((id) => !answered(id, 'ringing'));
    const targets = silent.filter((id) => !answered(id, 'joined'));
    const id = randomBytes(16).toString('hex');
    const former = [...hubState.rings.values()].find((ring) => ring.room === room);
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
    // Former ids must lead to the new ring, or a late answer to an earlier call would change a
    // ring that no longer reports the current state.
    for (const [formerId, other] of hubState.rings) if (other === former) hubState.rings.set(formerId, ring);
    hubState.rings.set(id, ring);
    tell(seat, 'RingStarted', count(ring));
    callAll(ring, targets, person, title, body);
    // The entry must outlive this timer, since `endCall` expects to find it; removal comes only
    // after ten minutes.
    hubState.clock.after(RING_MS, () => endCall(hubState, id));
    hubState.clock.after(JOINED_MS, () => hubState.rings.delete(id));
    return count(ring);
  },
} satisfies Partial<RoomMethods>;
