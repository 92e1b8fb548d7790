/** This device's seat in a room: taken back after a lost connection, with everything that was missed. */
import type { ChainTracker } from '#/lib/collab/chain';
import type { CollabHub } from '#/lib/collab/hub';
import type { CollabRoom } from '#/lib/collab/wire';
import { type Clock, pause } from '#/lib/time/clock';
import type { CollabStore } from './collabStore';
import { log, warn } from './log';
import { DEADLINE_MS, FIRST_RETRY_MS, LONGEST_RETRY_MS, type RoomConnection } from './roomConnection';

interface SeatParts {
  store: CollabStore;
  clock: Clock;
  chain: ChainTracker;
  connection: RoomConnection;
  /** The room did not let this device in again. */
  giveUp(): void;
}

export type Seat = ReturnType<typeof createSeat>;

export function createSeat({ store, clock, chain, connection, giveUp }: SeatParts) {
  const { liveHub } = connection;
  let rejoining: CollabHub | null = null;
  /** Grows whenever the seat may be lost: what a former return to the room has yet to do is void then. */
  let losses = 0;

  return {
    mayBeLost() {
      losses += 1;
    },

    /** The answer comes as an event. */
    async takeBack() {
      const mine = liveHub();
      if (!mine || rejoining === mine) return;
      rejoining = mine;
      losses += 1;
      const since = clock.now();
      try {
        for (let delay = FIRST_RETRY_MS; ; delay = Math.min(delay * 2, LONGEST_RETRY_MS)) {
          const { isInRoom, inviteCode, localUserId, localDisplayName, localAvatarUrl } = store.getState();
          if (liveHub() !== mine || !isInRoom || !inviteCode || !localUserId) return;
          if (clock.now() - since > DEADLINE_MS) return giveUp();
          log('seat lost — rejoining room', inviteCode);
          try {
            return await mine.rejoinRoom(inviteCode, localUserId, localDisplayName ?? '', localAvatarUrl);
          } catch (error) {
            warn('rejoin failed', error);
            // Without a connection its own return goes on.
            if (!connection.isOpen()) return;
            await pause(clock, delay);
          }
        }
      } finally {
        if (rejoining === mine) rejoining = null;
      }
    },

    /** The room has answered: what was drawn away from it is sent, what was missed is asked for. */
    async taken({ roomId }: CollabRoom) {
      const mine = liveHub();
      if (!mine) return;
      const before = losses;
      // What arrives during the replay must not hide what was missed before it.
      const seq = chain.isReady ? chain.position.seq : null;
      const replayed = await mine.replayDetached();
      if (replayed > 0) log('replayed', replayed, 'records refused while detached');
      if (losses !== before || liveHub() !== mine || store.getState().roomId !== roomId) return;
      if (seq === null) {
        log('rejoined room — chain at genesis, adopting server ChainState');
      } else {
        log('rejoined room — resync from seq', seq);
        await mine.resyncFrom(seq).catch((error) => {
          warn('post-rejoin resync failed', error);
          chain.endSync();
          store.getState().setSyncState('ok');
        });
      }
      const { followingUserId } = store.getState();
      // Whoever was followed may have left meanwhile.
      if (followingUserId) await mine.startFollowing(followingUserId).catch(() => {});
    },
  };
}
