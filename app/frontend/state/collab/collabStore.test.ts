import { expect, test } from 'vitest';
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
  let now = 1e12;
  const store = createCollabStore({ now: () => now, after: () => () => {}, every: () => () => {} });
  const pass = (ms: number) => {
    now += ms;
  };
  store.getState().setRoom(room);
  return { store, state: store.getState, pass };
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
  for (let i = 0; i < 2; i++) state().addMessage(message, 'dm:a|b');
  expect(state().conversations).toEqual({ general: [], 'dm:a|b': [message] });
});

test('marks of activity that follow closely change nothing', () => {
  const { state, store, pass } = enter();
  let changes = 0;
  state().touchActivity('a');
  store.subscribe(() => changes++);
  pass(100);
  state().touchActivity('a');
  expect(changes).toBe(0);
  pass(150);
  state().touchActivity('a');
  expect(changes).toBe(1);
});

test('leaving forgets the room and not the device', () => {
  const { state } = enter();
  state().setLocalUser('a', 'A');
  state().setSpeakerOn(false);
  state().setMicPermission('granted');
  state().setMicOn(true);
  state().leaveRoom();
  expect(state()).toMatchObject({ isInRoom: false, roomId: null, participants: [], knownNames: {}, isMicOn: false });
  expect(state()).toMatchObject({ localUserId: 'a', isSpeakerOn: false, micPermission: 'granted' });
});
