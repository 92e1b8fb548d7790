/*
 * Checks how the collab store's state changes when people leave, messages repeat, activity floods
 * in and the room is left. Tests share one fixture, a room hosted by a with b as guest, and each
 * enters it in a fresh store. They drive the setters and compare what the store then holds.
 */
import { expect, test, vi } from 'vitest';
import { createCollabStore, dmConversationId } from './collabStore';

const person = (userId: string, displayName = userId) => ({
  userId,
  displayName,
  avatarUrl: null,
  isHost: userId === 'a',
  isHandRaised: false,
  isMuted: true,
  isVideoOn: false,
});
const room = {
  roomId: 'r',
  inviteCode: 'CODE',
  hostId: 'a',
  drawingName: 'D',
  participants: [person('a'), person('b')],
};

function enter() {
  const store = createCollabStore();
  store.getState().setRoom(room);
  // `state` is a getter to call anew each time: setters replace the state object, so a kept result
  // would go stale.
  return { store, state: store.getState };
}

test('who leaves takes along the floor and the view, and keeps the name', () => {
  const { state } = enter();
  state().startFollowing('b');
  state().setFloorState({ holderUserId: 'b', openMicUserIds: ['a', 'b'] });
  state().removeParticipant('b');
  expect(state()).toMatchObject({
    followingUserId: null,
    floorHolderId: null,
    openMicIds: ['a'],
    knownNames: { b: 'b' },
  });
});

test('a private conversation is the same for both, and a message stands in it once', () => {
  const { state } = enter();
  expect(dmConversationId('b', 'a')).toBe(dmConversationId('a', 'b'));
  const message = { id: '1', senderId: 'a', senderName: 'A', text: 'hi', sentAt: '' };
  // The second round finds id 1 already there and returns the state unchanged.
  for (let i = 0; i < 2; i++) state().addMessage(message, 'dm:a|b');
  expect(state().conversations).toEqual({ general: [], 'dm:a|b': [message] });
});

test('however many are active, that changes the room four times a second, and in the end all are marked', () => {
  vi.useFakeTimers();
  const { state, store } = enter();
  let changes = 0;
  store.subscribe(() => changes++);
  const people = Array.from({ length: 30 }, (_, index) => `p${index}`);
  for (let time = 0; time < 1000; time += 10) {
    for (const id of people) state().touchActivity(id);
    vi.advanceTimersByTime(10);
  }
  // The first touch is told at once, the rest in batches at 250, 500, 750 and 1000 ms: five
  // changes.
  expect(changes).toBeLessThanOrEqual(5);
  // This timer finds no new marks, so it changes nothing and batching stops. The newest marks date
  // from 990 ms, 260 before now.
  vi.advanceTimersByTime(250);
  const latest = Object.values(state().activityAt);
  expect([latest.length, Math.min(...latest) >= Date.now() - 600]).toEqual([30, true]);
  vi.useRealTimers();
});

test('leaving forgets the room and not the device', () => {
  const { state } = enter();
  state().setLocalUser('a', 'A');
  state().setSpeakerOn(false);
  state().setMicPermission('granted');
  // The microphone switch belongs to the room's fields and is reset; speaker and permission do
  // not.
  state().setMicOn(true);
  state().leaveRoom();
  expect(state()).toMatchObject({ isInRoom: false, roomId: null, participants: [], knownNames: {}, isMicOn: false });
  expect(state()).toMatchObject({ localUserId: 'a', isSpeakerOn: false, micPermission: 'granted' });
});
