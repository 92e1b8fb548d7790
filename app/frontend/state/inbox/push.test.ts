/*
 * Drives push registration, the inbox and the notice list together, against a fake native module
 * and a fake fetch that stands in for the server. Tests set what the device and the server hold,
 * call the real functions, and then compare the titles in the list or the requests that were sent.
 * The stores and the device's token outlive each test, so the setup signs out and empties the list
 * first, and a test that depends on a certain token sets it itself.
 */
import { DeviceEventEmitter, NativeModules } from 'react-native';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { toast } from '#/components/ui/toast/toast';
import type { InboxLetter } from '#/lib/inbox/letters';
import { attachVynStoreKv } from '#/native-package';
import { setOwner } from '#/state/session/ownedStore';
import { clearNotifications, markNotificationRead, notificationsStore, pushNotification } from './notifications';
import { endLetters, markLetterRead, pushStore, refreshInbox, startPush, stopPush } from './push';

vi.mock('#/components/ui/toast/toast', () => ({ toast: vi.fn() }));
// Only the token getter is replaced; the module's other exports stay real.
vi.mock('#/lib/session/accessToken', async (load) => ({
  ...(await load<object>()),
  getAccessToken: async () => 'token',
}));

const letter = (id: string, more?: Partial<InboxLetter>): InboxLetter => ({
  id,
  title: `Letter ${id}`,
  body: '',
  createdAt: '2026-05-01T10:00:00Z',
  read: false,
  link: null,
  type: 'system',
  ...more,
});

/** What the server holds and does; `requests` lists what it was asked, without the inbox. */
const server = { inbox: [] as InboxLetter[], isDown: false, requests: [] as string[], inboxRequests: 0 };
/**
 * Read at each call, so a test can change the token or queue actions between two starts.
 */
const device = { token: 'device-1' as string | null, actions: [] as object[] };
const titles = () => notificationsStore.get('items').map((item) => item.title);
const receive = (data: object, title?: string) => DeviceEventEmitter.emit('vynNotificationMessage', { title, data });

beforeEach(async () => {
  NativeModules.VynNotification = {
    getToken: async () => device.token,
    requestPermission: async () => true,
    // Hands the queued actions over once and leaves the queue empty, so a second start doesn't
    // report them again.
    consumePendingActions: async () => device.actions.splice(0),
  };
  vi.stubGlobal('fetch', async (address: string, init: RequestInit) => {
    const path = new URL(address).pathname;
    // The pathname has no query, so the inbox request matches in spite of its page size.
    if (path === '/notifications') server.inboxRequests += 1;
    else server.requests.push([path, init.body].filter(Boolean).join(' '));
    // Comes after the counting, so requests made while the server is down are listed too.
    if (server.isDown) throw new TypeError('Failed to fetch');
    return new Response(JSON.stringify({ success: true, data: { items: server.inbox } }));
  });
  // The server has to be up before stopPush: a token that failed to unregister would stay as
  // leftover, and a later start could send one more request.
  Object.assign(server, { inbox: [], isDown: false });
  await stopPush();
  clearNotifications();
  vi.mocked(toast).mockClear();
  // Reset last, because stopPush may itself have sent an unregister request.
  Object.assign(server, { requests: [], inboxRequests: 0 });
});
// Runs after a failed test too, so fake timers never reach the next one.
afterEach(() => vi.useRealTimers());

// Four starts give three requests: Ada's second start finds the same token and account and sends
// nothing, while the change to Ben and then the new token each register again.
test('a device is registered once for each account and token', async () => {
  for (const account of ['ada', 'ada', 'ben']) await startPush(account);
  device.token = 'device-2';
  await startPush('ben');
  const register = (token: string) => `/notifications/register {"token":"${token}","platform":"android"}`;
  expect(server.requests).toEqual([register('device-1'), register('device-1'), register('device-2')]);
});

test('a token that could not be unregistered is tried again by whoever signs in next', async () => {
  device.token = 'old';
  await startPush('ada');
  server.isDown = true;
  await stopPush();
  expect(pushStore.get('token')).toBe('');
  server.isDown = false;
  // The token has to differ from the old one: a leftover equal to the token in use is just
  // forgotten, without a request.
  device.token = 'new';
  await startPush('ben');
  expect(server.requests.at(-1)).toBe('/notifications/unregister {"token":"old"}');
  expect(pushStore.get('leftover')).toBe('');
});

test('pushed letters join the list and refresh it; class calls do not', async () => {
  await startPush('ada');
  const before = server.inboxRequests;
  receive({ type: 'ring' }, 'Class');
  receive({ vyn_call: '1' }, 'Class');
  expect([titles(), server.inboxRequests]).toEqual([[], before]);
  server.inbox = [letter('1')];
  // Without a title the notice takes the app's name, until the server's page replaces it.
  receive({ notificationId: '1' });
  expect(titles()).toEqual(['Brellowmarsh']);
  // Joins the refresh that the message has already started, which is why the count rises by one
  // and not by two.
  await refreshInbox();
  expect([titles(), server.inboxRequests]).toEqual([['Letter 1'], before + 1]);
});

test('a request for letters that hangs does not hold up the next', async () => {
  vi.useFakeTimers();
  // Keeps the fake server from the setup, to put it back once the hanging request has had its
  // minute.
  const answer = globalThis.fetch;
  vi.stubGlobal('fetch', () => new Promise(() => {}));
  void refreshInbox();
  await vi.advanceTimersByTimeAsync(60_000);
  vi.stubGlobal('fetch', answer);
  server.inbox = [letter('1')];
  await refreshInbox();
  expect(titles()).toEqual(['Letter 1']);
});

test('letters that come after the session stay out', async () => {
  server.inbox = [letter('1')];
  await startPush('ada');
  // Asked while Ada is the recipient and answered after she is gone, so the merge has to notice
  // the change.
  const late = refreshInbox();
  endLetters();
  clearNotifications();
  await late;
  // endLetters leaves the message listener attached, so this message does arrive and is dropped
  // for want of a recipient.
  receive({ notificationId: '2' }, 'For Ada');
  expect(titles()).toEqual([]);
});

test("the saved list takes in notices that came before it, and shows nobody else's", async () => {
  setOwner('ben');
  await startPush('ben');
  pushNotification({ kind: 'system', title: 'Early' });
  const items = [{ id: 'n1', kind: 'collab', title: "Ada's room", ts: 1, read: false }];
  // The saved list belongs to Ada while Ben is the owner, so her entry must vanish and only his
  // early notice remain.
  attachVynStoreKv({ kvGet: async () => JSON.stringify({ items, ownerId: 'ada' }), kvSet: async () => {} } as never);
  await notificationsStore.whenHydrated();
  // Polled, since the early notices join in a callback of their own after the saved list is read.
  await expect.poll(() => titles()).toEqual(['Early']);
});

test('only a declined class call is reported, and ids stay in their place', async () => {
  device.actions = [
    { action: 'decline', data: { vyn_call_id: 'a/b' } },
    { action: 'answer', data: { ringId: 'c' } },
  ];
  // With no token nothing is registered, so the requests hold only what the actions and the read
  // marks sent.
  device.token = null;
  await startPush('ada');
  await markLetterRead('../../auth/signout?');
  // No request at all is expected for this id, whereas the slashes of the one before are escaped
  // and keep it a single path segment.
  await markLetterRead('..');
  expect(server.requests).toEqual([
    '/classes/rings/a%2Fb/feedback {"status":"cancelled"}',
    '/notifications/..%2F..%2Fauth%2Fsignout%3F/read',
  ]);
});

test('a notice that is there already is not repeated', () => {
  vi.useFakeTimers({ now: 1_000_000 });
  const notice = { kind: 'collab', title: 'Ada joined', body: 'Room' } as const;
  pushNotification(notice);
  // At 2999 ms the notice still counts as the same; one more millisecond makes 3000, which is no
  // longer below the limit, and it is added again.
  vi.advanceTimersByTime(2999);
  pushNotification(notice);
  expect(toast).toHaveBeenCalledExactlyOnceWith('Ada joined', { description: 'Room' });
  vi.advanceTimersByTime(1);
  pushNotification(notice);
  pushNotification({ kind: 'letter', title: 'A', serverId: 's' });
  vi.advanceTimersByTime(3_600_000);
  // A letter is known by its server id however old it is, so the new title changes nothing an hour
  // later.
  pushNotification({ kind: 'letter', title: 'B', serverId: 's' });
  expect(titles()).toEqual(['A', 'Ada joined', 'Ada joined']);
});

test('the list keeps the newest 120, and read marks over a merge', async () => {
  // A date that can't be parsed counts as now, which puts that letter first.
  server.inbox = [letter('old', { createdAt: '2020-01-01' }), letter('new', { createdAt: 'unreadable' })];
  await startPush('ada');
  expect(titles()).toEqual(['Letter new', 'Letter old']);
  markNotificationRead('srv-new');
  // The server still says unread, so the read mark can only come from the local list.
  await refreshInbox();
  expect(notificationsStore.get('items').map((item) => item.read)).toEqual([true, false]);
  // 119 notices and 2 letters make 121, one too many, and the oldest falls off the end. The titles
  // differ, or they would be dropped as repeats.
  for (let count = 0; count < 119; count += 1) pushNotification({ kind: 'system', title: `${count}` });
  expect([titles().length, titles().includes('Letter old')]).toEqual([120, false]);
});
