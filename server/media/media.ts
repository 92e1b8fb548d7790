/** Voice and video of the rooms, in the language of the app's media client. What is sent is passed on as it comes. */
import { randomBytes } from 'node:crypto';
import { DisconnectReason, ParticipantInfo_State, SignalRequest, SignalResponse } from '@livekit/protocol';
import type { RawData, WebSocket } from 'ws';
import type { HubState } from '../hub/room';
import { MediaSeat } from './seat';
import { type Claims, sitsIn } from './tokens';

/** How often it is looked who speaks, and who is still there. */
const LOOK_MS = 300;

/**
 * The hub's state supplies the clock and the answer to who may still sit in a room. The rooms kept
 * here hold only media seats and are shared by all connections this function's result serves.
 */
export function createMedia(hubState: HubState) {
  /** By room id, and there by identity. */
  const rooms = new Map<string, Map<string, MediaSeat>>();

  /** Serves one connection. `isEager`: it takes whatever others send. */
  return (socket: WebSocket, claims: Claims, isEager: boolean) => {
    const { roomId, identity, isHidden } = claims;
    const seats = rooms.get(roomId) ?? new Map<string, MediaSeat>();
    rooms.set(roomId, seats);
    const others = () => [...seats.values()].filter((other) => other !== seat);
    const tellOthers = (state?: ParticipantInfo_State) => {
      // A hidden participant is never announced, neither on arrival nor on change nor on leaving.
      if (isHidden) return;
      const participants = [seat.describe(state)];
      for (const other of others()) other.send({ case: 'update', value: { participants } });
    };

    const seat = new MediaSeat({
      claims,
      isEager,
      seats: () => [...seats.values()],
      changed() {
        tellOthers();
        for (const other of others()) other.hearOf(seat);
      },
      send: (message) =>
        socket.send(new SignalResponse({ message } as ConstructorParameters<typeof SignalResponse>[0]).toBinary()),
      hangUp: () => socket.close(),
    });
    // A second connection with the same identity replaces the first. The new seat takes the place
    // in the map at once, so the late close of the old socket finds another seat there and neither
    // removes it nor reports the person as gone.
    seats.get(identity)?.dismiss(DisconnectReason.DUPLICATE_IDENTITY);
    seats.set(identity, seat);
    // Hidden seats are left out of the welcome and of what the newcomer hears about.
    const seen = others().filter((other) => !other.isHidden);
    seat.send({ case: 'join', value: seat.welcome(`RM_${randomBytes(6).toString('hex')}`, seen) });
    for (const other of seen) seat.hearOf(other);
    tellOthers();

    // What this connection was last told, kept for each listener so that only changes are sent.
    let speaking: readonly string[] = [];
    const stopLooking = hubState.clock.every(LOOK_MS, () => {
      // The right to sit here is checked again at each look, so someone who loses it is dismissed
      // within about 300 ms.
      if (!sitsIn(hubState, claims)) return seat.dismiss(DisconnectReason.PARTICIPANT_REMOVED);
      const now = [...seats.values()].filter(({ isSpeaking }) => isSpeaking).map(({ sid }) => sid);
      // If nobody stopped and the number is the same, the set is the same and nothing is sent.
      // From [a, b] to [b, c], a is reported as silent and b and c as active.
      const stopped = speaking.filter((sid) => !now.includes(sid));
      if (stopped.length === 0 && now.length === speaking.length) return;
      speaking = now;
      const speakers = [
        ...now.map((sid) => ({ sid, level: 1, active: true })),
        ...stopped.map((sid) => ({ sid, level: 0, active: false })),
      ];
      seat.send({ case: 'speakersChanged', value: { speakers } });
    });

    socket.on('message', (data: RawData) => {
      try {
        const request = SignalRequest.fromBinary(new Uint8Array(data as Buffer));
        if (request.message.case === 'leave') socket.close();
        else seat.take(request);
      } catch {
        // A request that cannot be read or handled ends this connection alone.
        socket.close();
      }
    });
    // What ends a socket is followed by its close.
    socket.on('error', () => {});
    socket.on('close', () => {
      stopLooking();
      seat.close();
      if (seats.get(identity) === seat) {
        seats.delete(identity);
        tellOthers(ParticipantInfo_State.DISCONNECTED);
      }
      // Runs even for a replaced or hidden seat, after it has closed, so that the others take note
      // of its end.
      for (const other of others()) other.hearOf(seat);
      // The map is compared as well, since a late close may belong to an emptied room whose id has
      // a new map by now.
      if (seats.size === 0 && rooms.get(roomId) === seats) rooms.delete(roomId);
    });
  };
}
