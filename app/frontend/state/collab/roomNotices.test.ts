/*
 * Runs the notices of a room against a real room store and looks at what lands in the inbox or
 * among the toasts. One set of notices and one store serve the whole file, so the inbox, the local
 * user and the open chat are put back before each test. The client is an empty object, which is
 * enough as long as no test presses a button of a toast. The last two tests call the pure helpers
 * for rings directly.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { toast } from '#/components/ui/toast/toast';
import { setVynData, setVynValue } from '#/native-package';
import { notificationsStore } from '#/state/inbox/notifications';
import { CHAT_CONVERSATION, CHAT_OPEN } from '#/state/sidebarDock';
import type { CollabClient } from './collabClient';
import { createCollabStore } from './collabStore';
import type { JoinRequests } from './joinRequests';
import { createRoomNotices, describeRing, ringToastMs } from './roomNotices';

const store = createCollabStore();
const joins = { settleRing: vi.fn() } as unknown as JoinRequests;
const notices = createRoomNotices({} as CollabClient, store, joins);
const told = () => notificationsStore.get('items').map(({ title, body }) => [title, body]);

beforeEach(() => {
  notificationsStore.set('items', []);
  store.getState().setLocalUser('me', 'Me');
  setVynValue(CHAT_OPEN, 0);
});

test('a message is told of in its first words, unless it stands before the eyes or is the own one', () => {
  const say = (text: string, senderId = 'b') => notices.MessageReceived!({ id: text, senderId, senderName: 'B', text });
  const whisper = (text: string) =>
    notices.PrivateMessageReceived!({ id: text, senderId: 'b', senderName: 'B', text, recipientId: 'me' });
  // Fifty characters are the longest text that stays whole; the next message has 51 and loses its
  // last one to the ellipsis.
  say('x'.repeat(50));
  say('y'.repeat(51));
  say('mine', 'me');
  setVynValue(CHAT_OPEN, 1);
  setVynData(CHAT_CONVERSATION, 'general');
  say('seen');
  whisper('psst');
  setVynData(CHAT_CONVERSATION, 'dm:b|me');
  whisper('seen');
  // The newest notice stands first, so the list reads backwards. The whisper is told of because
  // the open chat showed 'general' at that moment.
  expect(told()).toEqual([
    ['B · private', 'psst'],
    ['B', `${'y'.repeat(50)}…`],
    ['B', 'x'.repeat(50)],
  ]);
});

test('only somebody who was there can leave', () => {
  store.setState({ participants: [{ userId: 'b', displayName: 'B' } as never] });
  // 'c' is not among the participants, so no name can be found and nothing is told.
  notices.ParticipantLeft!('c');
  notices.ParticipantLeft!('b');
  expect(told()).toEqual([['B left', 'Left the session.']]);
});

test('the question about the camera goes once it is answered elsewhere or taken back', async () => {
  const ask = (ids: string[]) => store.getState().setFloorState({ cameraPendingUserIds: ids });
  ask(['me']);
  notices.CameraRequested!({ hostName: 'Ada' });
  // Another person joins those who are asked, but 'me' is still among them, so the question has to
  // stay.
  ask(['me', 'b']);
  const isAsking = () => toast.getToasts().some(({ title }) => title === 'Ada asks you to turn on your camera');
  expect(isAsking()).toBe(true);
  ask(['b']);
  expect(isAsking()).toBe(false);
});

/**
 * All counts are zero here, so each row below names just the ones that matter to it.
 */
const ring = { ringId: 'r', targets: 0, devices: 0, skippedRinging: 0, skippedJoined: 0, present: 0 };
test.each([
  [{ targets: 1, devices: 1 }, 'Ringing 1 person', '1 phone ringing now'],
  [{ targets: 2 }, 'Ringing 2 people', 'No phones registered — connected apps were told'],
  [{ skippedJoined: 2, present: 3 }, 'Ringing 0 new people', '2 already joined · 3 in the room'],
  [{}, 'Ringing 0 new people', 'Nobody eligible right now'],
])('a call to the class with %o', (counts, title, description) => {
  expect(describeRing({ ...ring, ...counts })).toEqual({ title, description });
});

test('a call shows as long as it rings, and for a sensible time when nobody says how long', () => {
  const now = Date.parse('2027-01-01T00:00:00Z');
  // The four ends are 20 seconds ahead, a day past, absent and unreadable. The past one is lifted
  // to the shortest time, and the last two fall back to 30 seconds.
  expect(
    ['2027-01-01T00:00:20Z', '2026-12-31T00:00:00Z', undefined, 'soon'].map((end) => ringToastMs(end, now)),
  ).toEqual([20_000, 5000, 30_000, 30_000]);
});
