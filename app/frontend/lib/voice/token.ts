import { ApiError, apiReply } from '#/lib/api';
import { base64ToBytes } from '#/native-package/base64';

export interface VoiceToken {
  token: string;
  url: string;
}

/** The right to enter a room's voice and video; a monitor's seat only receives, and nobody sees it. */
export async function fetchVoiceToken(
  roomId: string,
  userId: string,
  displayName: string | null,
  monitor = false,
): Promise<VoiceToken> {
  const { reply, body } = await apiReply<{ message?: string; data?: Partial<VoiceToken> }>(
    '/api/collaboration/livekit-token',
    { method: 'POST', body: JSON.stringify({ roomId, userId, displayName: displayName ?? 'Guest', monitor }) },
  );
  if (!reply.ok) {
    throw new ApiError(`livekit-token ${reply.status} ${body?.message ?? reply.statusText}`, reply.status, null);
  }
  const { token, url } = body?.data ?? (body as Partial<VoiceToken> | null) ?? {};
  if (!token || !url) throw new Error('livekit-token: malformed response');
  return { token, url };
}

/** When a token ends, in milliseconds since the epoch; null when it does not say. */
export function jwtExpiryMs(token: string): number | null {
  const payload = token.split('.')[1]?.replaceAll('-', '+').replaceAll('_', '/') ?? '';
  const text = String.fromCharCode(...base64ToBytes(payload));
  const seconds = Number(text.match(/"exp"\s*:\s*(\d+)/)?.[1]);
  return seconds > 0 && Number.isFinite(seconds) ? seconds * 1000 : null;
}
