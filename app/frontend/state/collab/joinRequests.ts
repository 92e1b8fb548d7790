/** Rooms that a link or a call to a class asks for, until they can be joined. */
import { parseJoinCode } from '#/lib/collab/joinLinks';
import type { CollabRoom } from '#/lib/collab/wire';
import { getVynValue, setVynValue, vynNotification } from '#/native-package';
import { pushNotification } from '#/state/inbox/notifications';
import type { CollabClient } from './collabClient';
import type { CollabStore } from './collabStore';
import { hubErrorText } from './hubErrorText';

/** Grows with each request, so that whoever waits for one wakes up. */
export const JOIN_REQUESTS_SLOT = 'collab:joinLinkTick';

interface RingData {
  roomCode?: string;
  link?: string;
  ringId?: string;
  vyn_call_id?: string;
}

export function createJoinRequests(client: Pick<CollabClient, 'joinRoom' | 'ringFeedback'>, store: CollabStore) {
  let pending: string | null = null;
  let answered: { ringId: string; code: string } | null = null;

  const request = (code: string) => {
    pending = code;
    setVynValue(JOIN_REQUESTS_SLOT, getVynValue(JOIN_REQUESTS_SLOT) + 1);
  };

  return {
    openLink(link: string | null) {
      const code = parseJoinCode(link);
      if (code) request(code);
    },

    /** The user has answered a call to a class. */
    answerRing({ roomCode, link, ringId, vyn_call_id }: RingData) {
      const code = (roomCode || parseJoinCode(link) || '').trim().toUpperCase();
      if (!code) return;
      const id = ringId || vyn_call_id;
      if (id) answered = { ringId: id, code };
      request(code);
    },

    /** Whoever called is told that this user has come. */
    settleRing({ inviteCode }: CollabRoom) {
      if (!answered || inviteCode.toUpperCase() !== answered.code) return;
      const { ringId } = answered;
      answered = null;
      void client.ringFeedback(ringId, 'joined');
      void vynNotification.stopRing('joined');
    },

    /**
     * Joins what was asked for last; to be called once somebody is signed in and the canvas stands. A guest has to sign in
     * first, and is let in then.
     */
    async joinPending({ isGuest = false } = {}) {
      const code = pending;
      if (!code) return;
      const refuse = (reason: string) =>
        pushNotification({ kind: 'collab', title: "Couldn't join the room", body: `Code ${code} — ${reason}` });
      if (isGuest) return refuse('Sign in to join.');
      pending = null;
      if (store.getState().inviteCode?.toUpperCase() === code) return;
      try {
        await client.joinRoom(code);
      } catch (error) {
        refuse(hubErrorText(error, 'unknown error'));
      }
    },
  };
}
export type JoinRequests = ReturnType<typeof createJoinRequests>;
