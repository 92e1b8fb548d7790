/** The right to hear and be heard in a room, as a text that the media client hands over when it connects. */
import { sign, verify } from 'hono/jwt';
import type { HubState, Person } from '../hub/room';
import { Refusal } from '../replies';

const TOKEN_SECONDS = 3600;

export interface Claims {
  roomId: string;
  userId: string;
  /** The user's id; a seat that only watches has one of its own, since a room takes each once. */
  identity: string;
  name: string;
  canPublish: boolean;
  /** Nobody sees this seat. */
  isHidden: boolean;
}

/** Whoever leaves a room, or is sent away, hears no more of it. */
export const sitsIn = (hubState: HubState, { roomId, userId }: Pick<Claims, 'roomId' | 'userId'>) =>
  hubState.rooms.get(roomId)?.seats.has(userId) ?? false;

export async function mediaToken(hubState: HubState, { id, name }: Person, roomId: string, isMonitor: boolean) {
  if (!sitsIn(hubState, { roomId, userId: id })) throw new Refusal(403, "You don't have access to this.");
  const video = { room: roomId, roomJoin: true, canPublish: !isMonitor, canSubscribe: true, hidden: isMonitor };
  const exp = Math.floor(Date.now() / 1000) + TOKEN_SECONDS;
  const claims = { sub: isMonitor ? `${id}_monitor` : id, user: id, name, exp, video };
  return sign(claims, hubState.store.data.secrets.tokens, 'HS256');
}

/** What a token allows; null when that is nothing, or no longer anything. */
export async function readMediaToken(hubState: HubState, token: string | null): Promise<Claims | null> {
  const claims = await verify(token ?? '', hubState.store.data.secrets.tokens, 'HS256').catch(() => null);
  // A session's token is signed likewise, and opens no seat.
  const video = claims?.video as { room: string; canPublish: boolean; hidden: boolean } | undefined;
  if (!claims || !video) return null;
  const read: Claims = {
    roomId: video.room,
    userId: String(claims.user),
    identity: String(claims.sub),
    name: String(claims.name),
    canPublish: video.canPublish,
    isHidden: video.hidden,
  };
  return sitsIn(hubState, read) ? read : null;
}
