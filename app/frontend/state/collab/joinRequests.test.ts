/*
 * Runs the join requests against a fake client and a real store, from a link or a call to the
 * point where the client is told to join. openLink and answerRing only keep a code; nothing
 * reaches the client until joinPending runs, and settleRing answers the caller afterwards. The
 * client is shared by all the tests, so its recorded calls are wiped before each one.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { notificationsStore } from '#/state/inbox/notifications';
import { createCollabStore } from './collabStore';
import { createJoinRequests } from './joinRequests';

const client = { joinRoom: vi.fn(async (_code: string) => {}), ringFeedback: vi.fn(async () => {}) };
const room = { roomId: 'r', inviteCode: 'ROOM1', hostId: 'b', drawingName: '', participants: [] };

beforeEach(() => void vi.clearAllMocks());

test('the last link counts, once, and leads nowhere from its own room', async () => {
  const store = createCollabStore();
  const joins = createJoinRequests(client, store);
  // The second link replaces the code of the first, and the third holds no room code, so ROOM2 is
  // still waiting.
  for (const link of [
    'vyn://brellowmarsh/join/room1',
    'https://vyn.example/?join=room2',
    'vyn://brellowmarsh/drawing/d',
  ]) {
    joins.openLink(link);
  }
  await joins.joinPending();
  await joins.joinPending();
  expect(client.joinRoom.mock.calls).toEqual([['ROOM2']]);
  // The store now says that this user is in ROOM1, so the request for it is dropped without a
  // call.
  store.getState().setRoom(room);
  joins.openLink('join/room1');
  await joins.joinPending();
  expect(client.joinRoom).toHaveBeenCalledOnce();
});

test('a room that can not be joined says why', async () => {
  client.joinRoom.mockRejectedValueOnce(new Error('HubException: No room has this code.'));
  const joins = createJoinRequests(client, createCollabStore());
  joins.openLink('join/gone1');
  await joins.joinPending();
  expect(notificationsStore.get('items')[0]).toMatchObject({
    title: "Couldn't join the room",
    body: 'Code GONE1 — No room has this code.',
  });
});

test('a guest who follows a link is asked to sign in, and is in the room after that', async () => {
  const joins = createJoinRequests(client, createCollabStore());
  joins.openLink('join/room1');
  await joins.joinPending({ isGuest: true });
  expect(client.joinRoom).not.toHaveBeenCalled();
  expect(notificationsStore.get('items')[0]!.body).toBe('Code ROOM1 — Sign in to join.');
  // The guest's request was not used up, so the same code goes through without opening the link
  // again.
  await joins.joinPending();
  expect(client.joinRoom.mock.calls).toEqual([['ROOM1']]);
});

test('who called the class hears of it when its room is reached, and not before', async () => {
  const joins = createJoinRequests(client, createCollabStore());
  joins.answerRing({ vyn_call_id: 'ring', link: 'vyn://brellowmarsh/join/room1' });
  await joins.joinPending();
  joins.settleRing({ ...room, inviteCode: 'OTHER' });
  expect(client.ringFeedback).not.toHaveBeenCalled();
  joins.settleRing(room);
  // The first match has cleared the answered call, so a second one reports nothing.
  joins.settleRing(room);
  expect(client.ringFeedback.mock.calls).toEqual([['ring', 'joined']]);
});
