/*
 * Tests the account store against a fake server whose answers are set per route, as a value, a
 * function or a held-back reply. Most of it is about timing: shared loads, saves that queue,
 * replies that come after a change or after another person has signed in. `later` holds a reply
 * until `give` is called, which lets a test look at the store in between. The last tests cover the
 * text helpers for names and dates.
 */
import { beforeEach, expect, test } from 'vitest';
import { DEFAULT_PREFERENCES } from '#/lib/account/preferences';
import { pushStore } from '#/state/inbox/push';
import { leaveNothing, setOwner } from '#/state/session/ownedStore';
import { accountStore, loadAccount, normalizePrefs, setPushCategory, updatePreference } from './accountStore';
import { later, refuse, startTestServer } from './testServer';
import { displayName, formatDate } from './texts';

let server: ReturnType<typeof startTestServer>;
// The stores live as long as the module, so one test's data would otherwise still be there in the
// next, and the cases that need preferences never loaded would fail.
beforeEach(() => {
  server = startTestServer();
  leaveNothing();
  setOwner('ada');
});

/**
 * `fetch` reports a lost connection by rejecting with a `TypeError`, not with a status.
 */
const noNetwork = () => Promise.reject(new TypeError('Failed to fetch'));

// Each row gives the profile's answer, the preferences' answer and the expected error. The second
// shows which wins when both fail: the network error, not the 500.
test.each([
  [refuse(401), {}, 'Please sign in again.'],
  [noNetwork, refuse(500), 'Network error — showing the last known details.'],
  [{ firstName: 'Ada' }, refuse(503), 'Request failed (503).'],
  [{ firstName: 'Ada' }, {}, ''],
])('a load keeps what it got and says what it did not get: %#', async (profile, preferences, error) => {
  Object.assign(server.answers, { 'GET /users/profile': profile, 'GET /users/preferences': preferences });
  // Two calls at once share one load: two requests go out below, not four.
  await Promise.all([loadAccount(), loadAccount()]);
  expect(server.asked().filter((request) => request.includes('/users/'))).toHaveLength(2);
  expect([accountStore.get('error'), accountStore.get('loading')]).toEqual([error, false]);
  expect(accountStore.get('profile')?.firstName).toBe('firstName' in profile ? 'Ada' : undefined);
  // A function stands for a refusal, which leaves the preferences null. An empty reply is a
  // success and gives the full defaults.
  expect(accountStore.get('prefs')).toEqual(typeof preferences === 'function' ? null : DEFAULT_PREFERENCES);
  // The time moves from 0 only when both parts arrived; a half-failed load does not count as
  // fetched.
  expect(accountStore.get('fetchedAt') > 0).toBe(error === '');
});

test("the server's preferences lie over the defaults, group by group and block by block", () => {
  // One case per rule of the merge: `own` is an unknown field and is kept, 'x' is no group and
  // gives way to the defaults, a partial block is filled up, and the unknown group `more` is
  // dropped.
  const given = {
    display: { theme: 'dark', own: 1 },
    study: 'x',
    notifications: { cbt: { examReminders: false } },
    more: {},
  };
  const { notifications, ...others } = normalizePrefs(given);
  expect(notifications.cbt).toEqual({ ...DEFAULT_PREFERENCES.notifications.cbt, examReminders: false });
  expect(notifications.channels).toEqual(DEFAULT_PREFERENCES.notifications.channels);
  const { notifications: _, ...defaults } = DEFAULT_PREFERENCES;
  expect(others).toEqual({ ...defaults, display: { ...defaults.display, theme: 'dark', own: 1 } });
});

test('changes of a group reach the server in order, and refused ones give way to what it last accepted', async () => {
  await loadAccount();
  server.asked();
  const answers = [later<unknown>(), later<unknown>(), later<unknown>()];
  let next = 0;
  // Each PUT takes the next held-back answer, so `next` also tells how many have reached the
  // server.
  server.answers['PUT /users/preferences'] = () => answers[next++]!.answer();
  const saves = [{ compactView: true }, { language: 'yo' }, { language: 'ig' }].map((change) =>
    updatePreference('display', change).then(
      () => 'saved',
      () => 'refused',
    ),
  );
  const display = () => accountStore.get('prefs')!.display;
  // All three changes show before the server has answered any.
  expect(display()).toMatchObject({ compactView: true, language: 'ig' });
  // Only the first has gone out; the others wait for their turn.
  await expect.poll(() => next).toBe(1);
  answers[0]!.give({});
  await saves[0];
  answers[1]!.give(refuse(409)());
  // The refusal of 'yo' must not disturb the display, because the newer 'ig' is still waiting for
  // its answer.
  await saves[1];
  expect(display()).toMatchObject({ compactView: true, language: 'ig' });
  answers[2]!.give(refuse(409)());
  expect(await Promise.all(saves)).toEqual(['saved', 'refused', 'refused']);
  // Back to what the first save got accepted: compact view stays on, and the language is 'en', not
  // the refused 'yo'.
  expect(display()).toMatchObject({ compactView: true, language: 'en' });
});

test("an account's preferences are loaded before the first change, never replaced by the defaults", async () => {
  server.answers['GET /users/preferences'] = refuse(500);
  // With nothing loaded, the change fails before it is applied or sent.
  await expect(updatePreference('security', { deviceTracking: false })).rejects.toThrow('could not be loaded');
  server.answers['GET /users/preferences'] = { security: { twoFactorEnabled: true } };
  server.asked();
  await updatePreference('security', { deviceTracking: false });
  const sent = server.asked().find((request) => request.startsWith('PUT'))!;
  // `twoFactorEnabled` comes from the account, the changed field from the call and the rest from
  // the defaults, which shows that the load came before the merge.
  expect(JSON.parse(sent.slice(sent.indexOf('{'))).security).toEqual({
    ...DEFAULT_PREFERENCES.security,
    twoFactorEnabled: true,
    deviceTracking: false,
  });
});

test('a change that a guest makes shows, is refused and goes back', async () => {
  setOwner('');
  server.answers['PUT /users/preferences'] = refuse(401);
  const change = updatePreference('study', { focusMode: true });
  // Checked without awaiting: for a guest no load comes first, so the change is applied within the
  // call itself.
  expect(accountStore.get('prefs')!.study.focusMode).toBe(true);
  await expect(change).rejects.toThrow();
  expect(accountStore.get('prefs')!.study.focusMode).toBe(false);
});

test('a switch turned while the preferences load stays as it was turned', async () => {
  await loadAccount();
  const answer = later<unknown>();
  server.answers['GET /users/preferences'] = answer.answer;
  const load = loadAccount();
  // Saved while the load's reply is still held back. That reply lacks `study`, so without
  // `withOwnChanges` the default would switch focus mode off again; `privacy` was not touched here
  // and follows the reply.
  await updatePreference('study', { focusMode: true });
  answer.give({ privacy: { allowAnalytics: false } });
  await load;
  expect(accountStore.get('prefs')).toMatchObject({ study: { focusMode: true }, privacy: { allowAnalytics: false } });
});

test('push categories go to the server together; its answer counts, unless it refuses', async () => {
  const all = { cbt: true, collab: true, admin: false, system: true };
  server.answers['GET /notifications/prefs'] = all;
  // The server changes a category that was not asked about. Its answer is stored, unlike with
  // preferences, where the sent group stands.
  server.answers['PUT /notifications/prefs'] = (prefs: object) => ({ ...prefs, system: false });
  await setPushCategory('collab', false);
  expect(pushStore.get('prefs')).toEqual({ ...all, collab: false, system: false });
  server.answers['PUT /notifications/prefs'] = refuse(500);
  await expect(setPushCategory('collab', true)).rejects.toThrow();
  // Goes back to the server's last answer, including `system: false`, not to what was first
  // loaded.
  expect(pushStore.get('prefs')).toEqual({ ...all, collab: false, system: false });
});

test('a switch turned before the push categories could be read writes none over them', async () => {
  server.answers['GET /notifications/prefs'] = refuse(503);
  await expect(setPushCategory('collab', false)).rejects.toThrow();
  // Sending defaults with one change would overwrite the person's unread choices, so no PUT may go
  // out at all.
  expect(server.requests.join()).not.toContain('PUT');
});

test('what was asked for one person does not reach the next', async () => {
  const [profile, saved] = [later<unknown>(), later<unknown>()];
  await loadAccount();
  Object.assign(server.answers, { 'GET /users/profile': profile.answer, 'PUT /users/preferences': saved.answer });
  // A load and two saves of the same group: the first save is sent, and the second waits behind
  // it.
  const adas = [
    loadAccount(),
    updatePreference('study', { focusMode: true }),
    updatePreference('study', { focusMode: false }),
  ];
  // Waits until the first save is really under way; otherwise the change of person could come
  // before anything was sent.
  await expect.poll(() => server.requests.join()).toContain('PUT');
  leaveNothing();
  setOwner('ben');
  server.answers['GET /users/profile'] = { firstName: 'Ben' };
  await loadAccount();
  server.asked();
  profile.give({ firstName: 'Ada' });
  saved.give(refuse(500)());
  // Ada's calls all settle without an error, although her save was answered with a 500: a result
  // for someone who has left is dropped quietly.
  await Promise.all(adas);
  expect(accountStore.get('profile')).toEqual({ firstName: 'Ben' });
  expect(accountStore.get('prefs')!.study.focusMode).toBe(false);
  // Her waiting second save is given up, as it would otherwise go out under Ben's session.
  expect(server.asked().join()).not.toContain('PUT');
});

// A blank middle name leaves no double space, and an address is cut before its @.
test.each([
  [null, 'Student'],
  [{ firstName: 'Ada', middleName: ' ', lastName: 'Obi' }, 'Ada Obi'],
  [{ firstName: '', email: 'ada@x.test' }, 'ada'],
  [{ email: '' }, 'Student'],
])('a profile is called by its names, else its address: %j', (profile, name) => {
  expect(displayName(profile)).toBe(name);
});

test('dates are written out, and missing ones are a dash', () => {
  // Noon UTC keeps the day at the 5th in time zones up to eleven hours either side. Text that is
  // no date counts as missing.
  expect([formatDate('2024-03-05T12:00:00Z'), formatDate(''), formatDate('soon')]).toEqual(['05 Mar 2024', '—', '—']);
});
