/** What people say and show each other. */

import { randomBytes } from 'node:crypto';
import { Refusal } from '../replies';
import { eventFrame, needHost, type Room, type RoomMethods, type Seat, tellAll, tellOthers } from './room';

const LONGEST_MESSAGE = 500;
const KEPT_MESSAGES = 200;

function message({ room, person }: Seat, text: string) {
  // Length counts UTF-16 units, so one emoji may take two or more: 500 pass, 501 are refused. The
  // throw comes before anything is kept or sent.
  if (text.length > LONGEST_MESSAGE) throw new Refusal(413, 'The message is too long.');
  const sentAt = new Date(room.hubState.clock.now()).toISOString();
  return { id: randomBytes(9).toString('base64url'), senderId: person.id, senderName: person.name, text, sentAt };
}

/** Who is away reads it at the return. Without `readerIds` it is for everybody. */
function post(room: Room, frame: string, readerIds: string[] | null) {
  // A negative start counts from the end: slice(-199) keeps the newest 199, and this one makes
  // 200. A shorter chat stays whole.
  room.chat = [...room.chat.slice(1 - KEPT_MESSAGES), { at: room.hubState.lived(), frame, readerIds }];
  for (const seat of room.seats.values()) {
    // The sender has a seat too, so a message for everybody also comes back to them.
    if (!readerIds || readerIds.includes(seat.person.id)) seat.connection?.send(frame);
  }
}

function lowerHand(seat: Seat) {
  seat.isHandRaised = false;
  tellHand(seat);
}

/**
 * Reads the flag from the seat, so callers change it first.
 */
const tellHand = ({ room, person, isHandRaised }: Seat) =>
  tellAll(room, 'HandRaised', { userId: person.id, isRaised: isHandRaised, displayName: person.name });

export const peopleMethods = {
  SendMessage(seat, text) {
    post(seat.room, eventFrame('MessageReceived', message(seat, text)), null);
    // Comes after the post, so whoever is called in by this message finds it already in the chat.
    seat.room.hubState.hearMessage?.(seat, text);
  },
  SendPrivateMessage(seat, recipientId, text) {
    // A seat without a connection is enough, since the chat keeps the message.
    if (!seat.room.seats.has(recipientId)) throw new Refusal(409, 'This person has left.');
    const payload = { ...message(seat, text), recipientId };
    // Without their own id here, the sender would not get it.
    post(seat.room, eventFrame('PrivateMessageReceived', payload), [recipientId, seat.person.id]);
  },
  SendReaction(seat, emoji) {
    tellOthers(seat, 'ReactionReceived', { emoji, senderId: seat.person.id, senderName: seat.person.name });
  },
  ToggleHandRaise(seat) {
    seat.isHandRaised = !seat.isHandRaised;
    tellHand(seat);
  },
  LowerHand(seat, userId) {
    needHost(seat);
    const raised = seat.room.seats.get(userId);
    // No seat or a lowered hand means no event.
    if (raised?.isHandRaised) lowerHand(raised);
  },
  LowerAllHands(seat) {
    needHost(seat);
    for (const other of seat.room.seats.values()) if (other.isHandRaised) lowerHand(other);
  },
} satisfies Partial<RoomMethods>;
