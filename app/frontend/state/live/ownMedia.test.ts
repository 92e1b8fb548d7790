/*
 * Checks who may be heard, first as a table of bare room states and then with simulated people in
 * a shared room. The later tests compare a person's own state with what another participant is
 * shown, since both have to agree after rights change hands or a connection is lost.
 */
import { expect, test } from 'vitest';
import { openRoom, type Person, pass } from '../collab/testPeople';
import { isHeard } from './ownMedia';

/**
 * A participant with no rights and the microphone off; each row overrides just what its case
 * needs.
 */
const ME = { localUserId: 'me', hostId: 'host', openMicIds: [], floorHolderId: null, isMicOn: false };

test.each([
  ['a host whose microphone is on', true, { hostId: 'me', isMicOn: true }],
  ['a muted host', false, { hostId: 'me' }],
  ['who holds the floor, whatever the switch says', true, { floorHolderId: 'me' }],
  ['who was given an open microphone and has switched it on', true, { openMicIds: ['me'], isMicOn: true }],
  ['who has not', false, { openMicIds: ['me'] }],
  ['who has neither floor nor open microphone', false, { openMicIds: ['b'], floorHolderId: 'b', isMicOn: true }],
  ['somebody unknown', false, { localUserId: null, hostId: null, isMicOn: true }],
])('%s is heard: %s', (_who, heard, room) => {
  expect(isHeard({ ...ME, ...room })).toBe(heard);
});

/** What the others are shown of somebody. */
const shown = (viewer: Person, { id }: Person) => {
  const { isMuted, isVideoOn } = viewer.room().participants.find(({ userId }) => userId === id)!;
  return { isMuted, isVideoOn };
};

test('who loses the right to speak freely is off, and stays off when it comes back', async () => {
  const [ada, ben] = (await openRoom('ada', 'ben')) as [Person, Person];
  // Lets time pass after each call, so that one change has gone round before the next begins.
  const act = async (...calls: (() => unknown)[]) => {
    for (const call of calls) {
      void call();
      await pass();
    }
  };
  // Sets the switch in the person's own store and also tells the hub, which the others' view
  // depends on.
  const switchOn = ({ store, client }: Person) => {
    store.getState().setMicOn(true);
    return client.hub!.updateMediaState(false, null);
  };
  const letBenSpeak = (on: boolean) => () => ada.client.grantOpenMic('ben', on);
  await act(letBenSpeak(true), () => switchOn(ben));
  expect(isHeard(ben.room())).toBe(true);
  // Ben has his right back at the end, so being unheard shows that the switch itself was turned
  // off.
  await act(letBenSpeak(false), letBenSpeak(true));
  expect(isHeard(ben.room())).toBe(false);
  expect(shown(ada, ben)).toMatchObject({ isMuted: true });

  // Ada ends as host again, and a host with the microphone on would be heard; losing the role in
  // between must have switched it off.
  await act(
    () => switchOn(ada),
    () => ada.client.transferHost('ben'),
    () => ben.client.transferHost('ada'),
  );
  expect(isHeard(ada.room())).toBe(false);
  expect(shown(ben, ada)).toMatchObject({ isMuted: true });
});

test('a room knows what is on after a lost connection, and after the app has started again', async () => {
  const [ada, ben] = (await openRoom('ada', 'ben')) as [Person, Person];
  ada.network.isUp = false;
  ada.network.cut();
  // Both are switched on while the network is down, so Ben can learn of them only after it is
  // back.
  ada.store.getState().setMicOn(true);
  void ada.client.setCamera(true);
  ada.network.isUp = true;
  await pass(10_000);
  expect(shown(ben, ada)).toEqual({ isMuted: false, isVideoOn: true });
  // After a fresh start Ada is in the room again, but with microphone and camera off.
  await ada.start();
  await pass(10_000);
  expect(ada.room().isInRoom).toBe(true);
  expect(shown(ben, ada)).toEqual({ isMuted: true, isVideoOn: false });
});
