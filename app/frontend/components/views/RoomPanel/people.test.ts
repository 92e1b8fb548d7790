/*
 * Checks the order and the search of the list of people, and the badges told of each, with people
 * made by the test helper. These are muted, without video and without a raised hand unless a test
 * says otherwise, which is why rows that expect no "Muted" switch it off.
 */
import { expect, test } from 'vitest';
import { type BadgeState, describePerson, listPeople } from './people';
import { person } from './testPerson';

const room: BadgeState = {
  localUserId: 'me',
  floorHolderId: null,
  openMicIds: [],
  cameraAllowedIds: [],
  cameraPendingIds: [],
  filteredIds: [],
  followingUserId: null,
  followerIds: [],
};

test('the last active stand first, then the own user, then names; a search finds names and ids', () => {
  const participants = [person('c'), person('b', { isHandRaised: true }), person('me'), person('late')];
  const list = (more: { query?: string; handsOnly?: boolean }) =>
    listPeople({ participants, activityAt: { late: 5 }, localUserId: 'me', query: '', handsOnly: false, ...more }).map(
      ({ userId }) => userId,
    );
  // Only "late" has an activity time, so it leads; the others tie at 0, where the own user comes
  // first and names decide the rest.
  expect(list({})).toEqual(['late', 'me', 'b', 'c']);
  expect(list({ query: ' PERSON c ' })).toEqual(['c']);
  // Everybody matches "p" through "Person", so it is the raised hand alone that leaves "b".
  expect(list({ query: 'p', handsOnly: true })).toEqual(['b']);
});

// Rows three and four leave the person muted: holding the floor or an open mic hides that badge.
test.each([
  [person('a', { isMuted: false }), {}, 'In the room'],
  [person('me', { isHost: true }), {}, 'Host, You, Muted'],
  [person('a'), { floorHolderId: 'a' }, 'Speaking'],
  [person('a'), { openMicIds: ['a'] }, 'Open mic'],
  [person('a', { isVideoOn: true, isMuted: false }), { cameraAllowedIds: ['a'] }, 'Camera on'],
  [person('a', { isMuted: false }), { cameraPendingIds: ['a'], followerIds: ['a'] }, 'Camera asked, Following you'],
])('%o with %o', (someone, more, text) => {
  expect(describePerson(someone, { ...room, ...more })).toBe(text);
});
