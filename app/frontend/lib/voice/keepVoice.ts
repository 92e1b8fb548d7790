/** Keeps this device in the voice and video of a room for as long as it is wanted there. */
import { type Clock, systemClock } from '#/lib/time/clock';
import { jwtExpiryMs, type VoiceToken } from './token';
import type { VoiceRoomController } from './VoiceRoomController';
import { NoVoiceError } from './voiceGlobals';

const REFRESH_BEFORE_MS = 300_000;
const SOONEST_REFRESH_MS = 1000;
const REFRESH_RETRY_MS = 30_000;
const FIRST_PAUSE_MS = 1500;
const LONGEST_PAUSE_MS = 30_000;

interface KeepParts {
  controller: Pick<
    VoiceRoomController,
    'reports' | 'connect' | 'disconnect' | 'updateToken' | 'publishing' | 'reconnectWithStoredToken'
  >;
  fetchToken(): Promise<VoiceToken>;
  /** The room is joined, anew or again. */
  onJoined(): void;
  /** The first failure of several. */
  onFailed(error: unknown): void;
  clock?: Clock;
}

/** The result leaves. A connection that breaks comes back after growing pauses, unless the room has taken the seat away. */
export function keepVoice({ controller, fetchToken, onJoined, onFailed, clock = systemClock }: KeepParts): () => void {
  let isWanted = true;
  let failures = 0;
  let cancel = () => {};
  const later = (ms: number, task: () => Promise<void>) => {
    cancel();
    cancel = clock.after(ms, () => void task());
  };
  const again = () => {
    const pause = Math.min(LONGEST_PAUSE_MS, FIRST_PAUSE_MS * 2 ** failures);
    failures += 1;
    later(pause, join);
  };

  async function join() {
    try {
      const { url, token } = await fetchToken();
      if (!isWanted) return;
      await controller.connect(url, token);
      if (!isWanted) return;
      failures = 0;
      onJoined();
      refreshBefore(token);
    } catch (error) {
      if (!isWanted) return;
      console.warn('[voice] join failed', error);
      controller.reports.onStatus?.('error');
      if (failures === 0) onFailed(error);
      if (!(error instanceof NoVoiceError)) again();
    }
  }

  function refreshBefore(token: string) {
    const expiry = jwtExpiryMs(token);
    if (expiry !== null) later(Math.max(SOONEST_REFRESH_MS, expiry - clock.now() - REFRESH_BEFORE_MS), refresh);
  }

  async function refresh() {
    try {
      const { token } = await fetchToken();
      if (!isWanted) return;
      if (!controller.updateToken(token)) {
        // Nobody is cut off in the middle of a word.
        if (controller.publishing) return later(REFRESH_RETRY_MS, refresh);
        await controller.reconnectWithStoredToken();
        if (!isWanted) return;
        onJoined();
      }
      refreshBefore(token);
    } catch {
      // The present connection goes on meanwhile.
      if (isWanted) later(REFRESH_RETRY_MS, refresh);
    }
  }

  controller.reports.onLost = (isFinal) => {
    if (!isWanted) return;
    cancel();
    if (!isFinal) again();
  };
  void join();
  return () => {
    isWanted = false;
    cancel();
    void controller.disconnect();
  };
}
