/*
 * Drives the server in process through `app.request`, without opening a socket. `startServer`
 * builds an app on a store in memory and hands back `signIn` and `call`, which sends JSON from a
 * local origin and unpacks the reply; tests that need another origin, a raw body or plain headers
 * use `app` itself. A test makes its own store, so only the clock and the spies of `vi` outlive
 * it, and those are undone afterwards. Within a test the requests are awaited one by one, because
 * a renewal or a sign-out decides what the next request may do.
 */
import { mkdirSync, mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, expect, test, vi } from 'vitest';
import { createServerApp } from './app';
import { memoryStore, type Store } from './store';

// Without this a shifted date or a silenced `console.error` would carry over into the tests that
// follow.
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const encode = (value: object) => btoa(JSON.stringify(value));
/**
 * The part after the last dot, the signature, is empty. `sub` is the address itself, so signing in
 * twice with one address means the same account.
 */
const idToken = (email: string, name = 'New Person') =>
  `${encode({ alg: 'none', typ: 'JWT' })}.${encode({ sub: email, email, name })}.`;

/**
 * The default store is made anew at each call. A test passes its own when it looks into the data
 * or makes saving fail.
 */
function startServer(store: Store = memoryStore(), acceptUnsignedIdTokens = true) {
  const app = createServerApp({ store, filesFolder: tmpdir(), acceptUnsignedIdTokens });
  const call = async (method: string, path: string, { body, token }: { body?: object; token?: string } = {}) => {
    const reply = await app.request(path, {
      method,
      headers: { ...(token && { Authorization: `Bearer ${token}` }), Origin: 'http://localhost:5206' },
      body: body && JSON.stringify(body),
    });
    // Checked for refusals too: without this header a browser hides even a 401 from the page that
    // asked.
    expect(reply.headers.get('Access-Control-Allow-Origin')).toBe('http://localhost:5206');
    const { message, data } = await reply.json();
    return { status: reply.status, message, data };
  };
  // The status isn't looked at here, so a refused sign-in shows only when the test reads from the
  // missing data.
  const signIn = async (email: string) =>
    (await call('POST', '/auth/signin/google', { body: { idToken: idToken(email) } })).data;
  return { app, call, signIn };
}

test('a session is renewed after its access token has expired, also when a reply got lost', async () => {
  // Only `Date` is faked. Real timers go on, so nothing that waits for one while a request is
  // handled gets stuck.
  vi.useFakeTimers({ now: Date.now(), toFake: ['Date'] });
  const { call, signIn } = startServer();
  // The capital letter and the name "New Person" in the token must not matter: the account that is
  // already there is found, and keeps its own name.
  const session = await signIn('Bisi@example.test');
  expect(session.user).toMatchObject({ id: 'u-bisi', name: 'Bisi Lark', isAnonymous: false });

  vi.setSystemTime(Date.now() + 2 * 3_600_000);
  expect((await call('GET', '/notifications', { token: session.sessionToken })).status).toBe(401);
  const refresh = async (refreshToken: string) =>
    call('POST', '/auth/refresh', { body: { accessToken: session.sessionToken, refreshToken } });
  // The same refresh token is used twice, as by an app that never got the first reply. Both
  // renewals must work, though the access token sent along has expired.
  const lost = await refresh(session.refreshToken);
  const kept = await refresh(session.refreshToken);
  expect((await call('GET', '/notifications', { token: kept.data.accessToken })).status).toBe(200);
  // Requests that were given up arrive after it.
  for (let late = 0; late < 4; late += 1) await refresh(session.refreshToken);

  // Once one of the new refresh tokens is used, the first one and the others are worth nothing.
  expect((await refresh(kept.data.refreshToken)).status).toBe(200);
  // Using the token from `kept` settles which renewal reached the app. The token before it and the
  // one from `lost` are refused from then on.
  for (const { refreshToken } of [session, lost.data]) {
    expect(await refresh(refreshToken)).toMatchObject({ status: 401, message: 'Please sign in again.' });
  }
});

test('thirty days after it was last renewed a session is over', async () => {
  vi.useFakeTimers({ now: Date.now(), toFake: ['Date'] });
  const { call, signIn } = startServer();
  const { sessionToken, refreshToken } = await signIn('a@x.test');
  const refresh = async (token: string) =>
    call('POST', '/auth/refresh', { body: { accessToken: sessionToken, refreshToken: token } });
  const day = 24 * 3_600_000;
  // The faked clock adds up: 29 days, then 31 more, is day 60 after signing in. The first step is
  // within thirty days of the sign-in, the second is 31 days after the renewal, so the limit
  // counts from the renewal.
  vi.setSystemTime(Date.now() + 29 * day);
  const renewed = await refresh(refreshToken);
  expect(renewed.status).toBe(200);
  vi.setSystemTime(Date.now() + 31 * day);
  expect((await refresh(renewed.data.refreshToken)).status).toBe(401);
});

test('a fault of the server while a session is renewed signs nobody out', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  let fails = false;
  const { keep, ...store } = memoryStore();
  const { app, signIn } = startServer({
    ...store,
    // Inside the body `keep` means the function taken out of the store above, not this method, so
    // it doesn't call itself.
    keep(changes) {
      if (fails) throw new Error('out of order');
      keep(changes);
    },
  });
  const { sessionToken, refreshToken } = await signIn('a@x.test');
  const refresh = () =>
    app.request('/auth/refresh', {
      method: 'POST',
      body: JSON.stringify({ accessToken: sessionToken, refreshToken }),
    });
  // Switched on only after signing in, which has to save as well.
  fails = true;
  const reply = await refresh();
  // The app ends the session at any answer with "success", and tries again after one without.
  expect([reply.status, await reply.text()]).toEqual([503, expect.not.stringContaining('success')]);
  // The same refresh token must still work: a renewal that could not be saved must not use it up.
  fails = false;
  expect((await refresh()).status).toBe(200);
});

test('a request of more than two megabytes is refused', async () => {
  const { app } = startServer();
  // The length is set by hand, since a request built in process doesn't get this header as one
  // sent over the network does.
  const send = (bytes: number) =>
    app.request('/auth/signin/google', {
      method: 'POST',
      headers: { 'Content-Length': String(bytes) },
      body: 'x'.repeat(bytes),
    });
  // The limit is 2 × 1024 × 1024 = 2,097,152 bytes. One byte more gives 413; exactly that many get
  // past the limit and fail with 400, because a row of "x" isn't JSON.
  expect((await send(2_097_153)).status).toBe(413);
  expect((await send(2_097_152)).status).toBe(400);
});

test('signing out ends every session of that account and of no other', async () => {
  const { call, signIn } = startServer();
  const [phone, tablet, other] = [await signIn('a@x.test'), await signIn('a@x.test'), await signIn('b@x.test')];
  expect(phone.user.id).toBe(tablet.user.id);
  expect((await call('POST', '/auth/signout', { token: phone.sessionToken })).status).toBe(200);
  expect((await call('GET', '/notifications', { token: tablet.sessionToken })).status).toBe(401);
  expect((await call('GET', '/notifications', { token: other.sessionToken })).status).toBe(200);
  expect((await call('POST', '/auth/signout')).status).toBe(200);

  // Two hours on, the access token has expired, yet it must still be enough for signing out. The
  // refused renewal proves that the session ended.
  vi.useFakeTimers({ now: Date.now() + 2 * 3_600_000, toFake: ['Date'] });
  const { sessionToken: accessToken, refreshToken } = other;
  await call('POST', '/auth/signout', { token: accessToken });
  expect((await call('POST', '/auth/refresh', { body: { accessToken, refreshToken } })).status).toBe(401);
});

test('unsigned sign-ins, forged tokens and unreadable requests are refused', async () => {
  const { call } = startServer(memoryStore(), false);
  const signIn = (token: unknown) => call('POST', '/auth/signin/google', { body: { idToken: token } });
  expect((await signIn(idToken('tola@example.test'))).status).toBe(403);
  // `JSON.stringify` leaves out a field that is undefined, so this sends an empty object.
  expect((await signIn(undefined)).status).toBe(400);
  // In a plain object `__proto__` finds something even when no such session was stored, so a
  // careless lookup would accept it. The expiry, 9e9 seconds, lies in the year 2255 and can't be
  // the reason for the refusal.
  const forged = `${encode({ alg: 'none', typ: 'JWT' })}.${encode({ sub: 'u-tola', ses: '__proto__', exp: 9e9 })}.`;
  expect((await call('GET', '/notifications', { token: forged })).status).toBe(401);
  expect(await call('GET', '/elsewhere')).toEqual({ status: 404, message: undefined, data: undefined });
});

test.each([
  ['http://localhost:5208', 'http://localhost:5208', 200],
  ['http://localhost:5208', undefined, 200],
  ['http://[::1]:5208', 'http://127.0.0.1:5206', 200],
  ['http://localhost:5208', 'https://example.com', 403],
  ['http://localhost:5208', 'http://localhost.example.com', 403],
  ['http://localhost:5208', 'null', 403],
  ['http://leads-here.example:5208', undefined, 403],
  ['http://localhost:80', undefined, 403],
])('a page at %s, called by %s: %i', async (address, origin, status) => {
  // `localPort` stands in for the socket that took the request. In the last row `URL.host` drops
  // the default port 80, so the host says "localhost" while the socket is at 5208, and the request
  // is refused.
  const store = memoryStore();
  const { app } = startServer(store);
  const accounts = Object.keys(store.data.accounts).length;
  const reply = await app.request(
    `${address}/auth/signin/google`,
    {
      method: 'POST',
      headers: { Host: new URL(address).host, ...(origin && { Origin: origin }) },
      body: JSON.stringify({ idToken: idToken('new@x.test') }),
    },
    { incoming: { socket: { localPort: 5208 } } },
  );
  expect(reply.status).toBe(status);
  // A refusal has to come before anything is stored: the status alone would not show an account
  // created on the way.
  expect(Object.keys(store.data.accounts)).toHaveLength(accounts + (status === 200 ? 1 : 0));
  expect(reply.headers.get('Access-Control-Allow-Origin')).toBe(status === 200 && origin ? origin : null);
});

test('brush packs are raw files; the manifest is sent again only when it has changed', async () => {
  const filesFolder = mkdtempSync(join(tmpdir(), 'vyn-files-'));
  mkdirSync(join(filesFolder, 'brushpacks'));
  writeFileSync(join(filesFolder, 'brushpacks/manifest.json'), '{"families":[]}');
  writeFileSync(join(filesFolder, 'private.txt'), 'no');
  const app = createServerApp({ store: memoryStore(), filesFolder });
  const first = await app.request('/brushpacks/manifest.json');
  // The file `{"families":[]}` is 15 bytes long, so the length also shows that nothing was wrapped
  // around it.
  expect([await first.json(), first.headers.get('Content-Length')]).toEqual([{ families: [] }, '15']);
  const headers = { 'If-None-Match': first.headers.get('ETag')! };
  expect((await app.request('/brushpacks/manifest.json', { headers })).status).toBe(304);
  // The slash is encoded because a plain `../` would be resolved while the address is parsed, and
  // never reach the file handler. `private.txt` does exist one folder up, so a 404 means that the
  // folder wasn't left.
  for (const path of ['/brushpacks/none', '/brushpacks/..%2fprivate.txt']) {
    expect((await app.request(path)).status).toBe(404);
  }
});

test('letters come newest first, are read by their owner only, and push settings are kept', async () => {
  const { call, signIn } = startServer();
  const token = (await signIn('bisi@example.test')).sessionToken;
  const stranger = (await signIn('musa@example.test')).sessionToken;
  const inbox = async () => (await call('GET', '/notifications?pageSize=2', { token })).data;
  const before = await inbox();
  // The page holds two letters but `unread` says 3: it counts the whole inbox, not the page.
  expect(before).toMatchObject({ items: [{ title: 'Class starts soon' }, { title: 'New sign-in' }], unread: 3 });

  const readFirst = `/notifications/${before.items[0].id}/read`;
  expect((await call('POST', readFirst, { token: stranger })).status).toBe(404);
  await call('POST', readFirst, { token });
  // Reading a letter twice lowers the count once, from 3 to 2.
  await call('POST', readFirst, { token });
  expect((await inbox()).unread).toBe(2);
  await call('POST', '/notifications/read-all', { token });
  expect((await inbox()).unread).toBe(0);

  const prefs = { cbt: false, collab: true, admin: true, system: false };
  // Settings are taken only as a whole; a part of them is refused.
  expect((await call('PUT', '/notifications/prefs', { token, body: { cbt: true } })).status).toBe(400);
  await call('PUT', '/notifications/prefs', { token, body: prefs });
  expect((await call('GET', '/notifications/prefs', { token })).data).toEqual(prefs);
});

test('a push token belongs to the account that registered it last', async () => {
  const store = memoryStore();
  const { call, signIn } = startServer(store);
  for (const email of ['bisi@example.test', 'musa@example.test']) {
    const token = (await signIn(email)).sessionToken;
    await call('POST', '/notifications/register', { token, body: { token: 'device', platform: 'android' } });
  }
  // The record is keyed by the device's token, so the second sign-in on a device takes it over
  // from the first account.
  expect(store.data.pushTokens).toMatchObject({ device: { userId: 'u-musa' } });
});
