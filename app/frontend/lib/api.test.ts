/*
 * Runs the API client, the token keeper and the session store together against a faked server,
 * clock and secure storage. `startApp` loads these modules afresh for each run, answers refreshes
 * apart from other requests and returns everything a test needs to count or steer them. Time moves
 * only when a test advances it, so waits of many minutes are checked to the second. The cases
 * cover where the token goes, how replies are read, when refreshes happen and what ends a session.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Session } from './secureStore';

const BASE = 'https://api.example.test';
/**
 * Holds what the app would keep in secure storage. It outlives the module resets, so it must be
 * emptied before each test.
 */
const items = new Map<string, string>();
/**
 * Keeps the listener that the app registers last, so a test can play the change to the background
 * and back.
 */
const appState = { listener: (_state: string) => {} };

// Vitest lifts these mocks above the imports, but a factory runs only when its module is first
// loaded. That happens inside `startApp`, when the constants above have their values; the import
// of `Session` is a mere type and loads nothing.
vi.mock('#/lib/systemActions', () => ({
  secureGetItem: async (key: string) => items.get(key) ?? null,
  secureSetItem: async (key: string, value: string) => void items.set(key, value),
  secureDeleteItem: async (key: string) => void items.delete(key),
}));
vi.mock('#/native-package', () => ({ VynFs: {} }));
vi.mock('./startup/buildSettings', () => ({ API_BASE_URL: BASE }));
vi.mock('react-native', () => ({
  AppState: {
    currentState: 'active',
    addEventListener: (_: string, listener: (state: string) => void) => {
      appState.listener = listener;
      return { remove() {} };
    },
  },
}));

/** A token that expires in so many seconds. */
const tokenFor = (seconds: number, name = 'old') =>
  `h.${btoa(JSON.stringify({ exp: Date.now() / 1000 + seconds, name }))}.s`;
/**
 * A string goes out as it is, which allows replies that are not JSON; anything else is encoded.
 */
const reply = (status: number, body?: unknown) =>
  new Response(typeof body === 'string' ? body : JSON.stringify(body), { status });
/**
 * The name `new` keeps this token different from the old one even when both expire at the same
 * moment of the halted clock. Without a `refreshToken` the field drops out of the JSON.
 */
const renewed = (seconds = 3600, refreshToken?: string) =>
  reply(200, { success: true, data: { accessToken: tokenFor(seconds, 'new'), refreshToken } });
/**
 * Cuts off the seven characters of "Bearer " and gives null when the request has no such header.
 */
const bearer = (init?: RequestInit) => new Headers(init?.headers).get('Authorization')?.slice(7) ?? null;

type Answer = (path: string, init: RequestInit) => Response | Promise<Response>;

/** A fresh run of the app; refreshes and other requests are answered apart. */
async function startApp({
  token = tokenFor(3600),
  refresh = () => renewed(),
  other = () => reply(200, {}),
}: {
  /**
   * Null starts the app with nobody signed in; leaving it out gives a token good for an hour.
   */
  token?: string | null;
  refresh?: Answer;
  other?: Answer;
}) {
  // Without this, timers, failure counts and a cached session would leak from one run into the
  // next. The imports below have to be dynamic and come after it; they then share one set of
  // modules.
  vi.resetModules();
  const requests = { refresh: vi.fn(refresh), other: vi.fn(other) };
  vi.stubGlobal('fetch', async (address: string, init: RequestInit) =>
    address === `${BASE}/auth/refresh` ? requests.refresh(address, init) : requests.other(address, init),
  );
  const store = await import('./secureStore');
  const session = { sessionToken: token ?? '', refreshToken: 'r1', user: { id: 'ada' } } as Session;
  // The session is stored before the token keeper is loaded, as it would be when an app starts
  // with somebody signed in.
  if (token) await store.saveTokens(session);
  const keeper = await import('./session/accessToken');
  const signedOut = vi.fn();
  keeper.onSignedOutByApi(signedOut);
  return { ...(await import('./api')), ...store, ...keeper, requests, session, signedOut };
}

// The fake timers halt `Date` too, so a token's age changes only as a test advances the time.
beforeEach(() => {
  items.clear();
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

// The server refuses every request here, so the number of calls also shows which requests are
// refreshed and sent again.
test('the token goes to our own server only', async () => {
  const app = await startApp({ other: () => reply(401) });
  // The foreign addresses each resemble ours: ours as the beginning of a longer host, ours before
  // an `@`, where a URL has the user's name, and ours without TLS. The last one would become
  // another host if it were simply glued to `BASE`.
  const sent: Record<string, boolean> = {
    '/x': true,
    [`${BASE}/x`]: true,
    'https://elsewhere.test/x': false,
    [`${BASE}.elsewhere.test/x`]: false,
    [`${BASE}@elsewhere.test/x`]: false,
    'http://api.example.test/x': false,
    '.elsewhere.test/x': false,
  };
  for (const [path, expected] of Object.entries(sent)) {
    app.requests.other.mockClear();
    await app.apiFetch(path);
    expect([path, bearer(app.requests.other.mock.calls[0]![1]) !== null]).toEqual([path, expected]);
    // A request to our server is refused, refreshed and repeated, which makes two; elsewhere a 401
    // is simply the answer.
    expect([path, app.requests.other.mock.calls.length]).toEqual([path, expected ? 2 : 1]);
  }
  app.requests.other.mockClear();
  expect((await app.apiFetch('/x', { unauthenticated: true })).status).toBe(401);
  expect(app.requests.other).toHaveBeenCalledOnce();
});

test('requests refused together share one refresh and are sent again with its token', async () => {
  const old = tokenFor(3600);
  const app = await startApp({
    token: old,
    other: (_, init) => (bearer(init) === old ? reply(401) : reply(200, { success: true, data: bearer(init) })),
  });
  // All ten are sent with the old token and refused. One refresh must serve them all, so the ten
  // results, each the token of its second sending, shrink to a set of one.
  const results = await Promise.all(Array.from({ length: 10 }, () => app.apiJson('/x', { method: 'PUT', body: '{}' })));
  expect(app.requests.refresh).toHaveBeenCalledOnce();
  expect(new Set(results)).toEqual(new Set([await app.getAccessToken()]));
  // The repeated request must keep the headers of the first, not just gain the new token.
  expect(new Headers(app.requests.other.mock.lastCall![1].headers).get('Content-Type')).toBe('application/json');
});

// Each reply is built once for the table and serves a single request, since a response body can be
// read only once.
test.each([
  ['data', reply(200, { success: true, data: 5 }), 5],
  ['an empty reply', reply(200, ''), undefined],
  ['a page instead of JSON', reply(200, '<html>'), undefined],
  ['a refusal', reply(200, { success: false, message: 'No room.' }), 'No room.'],
  ['a refusal without a reason', reply(200, { success: false }), 'Request failed'],
  ['an error', reply(409, { success: false, message: 'No attempts left.' }), 'API 409 No attempts left.'],
])('apiJson gives data or an error: %s', async (_, answer, expected) => {
  const app = await startApp({ other: () => answer });
  const result = await app.apiJson('/x').catch((error) => error.message);
  expect(result).toBe(expected);
});

test.each([
  ['refused', () => reply(401, { success: false })],
  ['a fault with an envelope', () => reply(500, { success: false })],
  ['no token in the reply', () => reply(200, { success: true, data: {} })],
  ['no JSON in the reply', () => reply(200, '<html>')],
])('a refresh ends the session for good: %s', async (_, refresh) => {
  // Ten seconds of life left are too few: asking for the token already sets off a refresh.
  const app = await startApp({ token: tokenFor(10), refresh });
  expect(await app.getAccessToken()).toBeNull();
  expect(app.signedOut).toHaveBeenCalledOnce();
  expect(await app.loadSession()).toBeNull();
});

test.each([
  ['as a rule', {}, 20],
  ['while a caller could end it, too', { signal: new AbortController().signal }, 20],
  ['while the server works', { isLongWork: true }, 120],
  ['for an upload over a slow line', { method: 'POST', body: 'a'.repeat(80_000) }, 30],
])('a request without an answer ends after its time: %s', async (_, options, seconds) => {
  // The promise never settles, so only the client's own time limit can end the request.
  const app = await startApp({ other: () => new Promise(() => {}) });
  const ended = vi.fn();
  app.apiJson('/x', options).catch(({ message }) => ended(message));
  // One millisecond before the limit the caller must have heard nothing and the signal must be
  // unbroken; the next one has to bring both the error and the abort.
  await vi.advanceTimersByTimeAsync(seconds * 1000 - 1);
  const { signal } = app.requests.other.mock.lastCall![1];
  expect([ended.mock.calls, signal!.aborted]).toEqual([[], false]);
  await vi.advanceTimersByTimeAsync(1);
  expect([ended.mock.lastCall?.[0], signal!.aborted]).toEqual([expect.stringContaining('does not answer'), true]);
});

test('who asked can end a request before its time', async () => {
  const app = await startApp({ other: () => new Promise(() => {}) });
  const [early, late] = [new AbortController(), new AbortController()];
  early.abort();
  for (const { signal } of [early, late]) void app.apiJson('/x', { signal });
  // Advancing by nothing lets pending promises run, so the second request has reached `fetch`
  // before its signal is aborted. The first signal was aborted before the call was made.
  await vi.advanceTimersByTimeAsync(0);
  late.abort();
  expect(app.requests.other.mock.calls.map(([, { signal }]) => signal!.aborted)).toEqual([true, true]);
});

/** When the refreshes were sent, in seconds from now, within `seconds`. */
async function refreshTimes(app: Awaited<ReturnType<typeof startApp>>, seconds: number) {
  // Times count from this call, not from the start of the test, so a second measurement begins at
  // 0 again. The recording wrapper is taken off at the end, lest a later call wrap it once more.
  const start = Date.now();
  const times: number[] = [];
  const { refresh } = app.requests;
  const answer = refresh.getMockImplementation()!;
  refresh.mockImplementation((...call) => {
    times.push(Math.round((Date.now() - start) / 1000));
    return answer(...call);
  });
  await vi.advanceTimersByTimeAsync(seconds * 1000);
  refresh.mockImplementation(answer);
  return times;
}

test('a server in trouble is asked again at growing intervals; its fifth bare failure ends the session', async () => {
  const app = await startApp({ token: tokenFor(10), refresh: () => reply(502, 'Bad gateway') });
  // This is the first failure, at second 0. The waits then double from 15: 15, 30, 60 and 120
  // seconds give 15, 45, 105 and 225. That makes five failures, after which nothing more is sent.
  expect(await app.refreshTokenNow()).toBeNull();
  expect(await refreshTimes(app, 1000)).toEqual([15, 45, 105, 225]);
  expect(app.signedOut).toHaveBeenCalledOnce();
});

test('without network the session stays, and the foreground starts the intervals again', async () => {
  const old = tokenFor(10);
  const app = await startApp({ token: old, refresh: () => Promise.reject(new TypeError('Failed to fetch')) });
  app.installAuthResume();
  // The refresh fails, but the old token still has ten seconds to live and is handed out
  // meanwhile.
  expect(await app.getAccessToken()).toBe(old);
  // The waits double as above but stop growing at 300 seconds: 225, 525, 825, 1125. Unlike bare
  // server failures, these never add up to an end of the session.
  expect(await refreshTimes(app, 1200)).toEqual([15, 45, 105, 225, 525, 825, 1125]);
  appState.listener('background');
  appState.listener('active');
  // Coming back asks at once and begins again with the shortest wait.
  expect(await refreshTimes(app, 40)).toEqual([0, 15]);
  expect(await app.loadSession()).not.toBeNull();
});

test('a silent server holds a refresh up for 8 seconds at most', async () => {
  // The token has already expired, so there is no old one to fall back on and the answer is null;
  // the session itself stays stored.
  const app = await startApp({ token: tokenFor(-5), refresh: () => new Promise(() => {}) });
  const settled = vi.fn();
  void app.refreshTokenNow().then(settled);
  await vi.advanceTimersByTimeAsync(8000);
  expect(settled).toHaveBeenCalledWith(null);
  expect(await app.loadSession()).not.toBeNull();
});

test.each([
  ['new tokens', () => renewed(3600, 'r2')],
  ['a refusal', () => reply(401, { success: false })],
])('an answer that comes after somebody else signed in changes nothing: %s', async (_, late) => {
  // Receives the resolver of the pending refresh, so the test can answer it after the other person
  // has signed in.
  let answer = (_reply: Response) => {};
  const app = await startApp({
    refresh: () =>
      new Promise((resolve) => {
        answer = resolve;
      }),
  });
  const told = vi.fn();
  app.onTokensRefreshed(told);
  const refresh = app.refreshTokenNow();
  // The refresh has to be on its way before the session changes hands; otherwise it might be sent
  // for the new one and prove nothing.
  await expect.poll(() => app.requests.refresh).toHaveBeenCalled();
  await app.clearSession();
  const next = { ...app.session, refreshToken: 'ben', user: { ...app.session.user, id: 'ben' } };
  await app.saveTokens(next);
  answer(late());
  expect(await refresh).toBeNull();
  // Neither tokens nor a refusal meant for the first person may touch the session of the second.
  expect(await app.loadSession()).toEqual(next);
  expect(told).not.toHaveBeenCalled();
  expect(app.signedOut).not.toHaveBeenCalled();
});

test('tokens are refreshed ahead of time, at most once a minute', async () => {
  const app = await startApp({ token: tokenFor(600), refresh: () => renewed(240) });
  await app.scheduleProactiveRefresh();
  // The first refresh comes 300 seconds before the token's end at 600. The new tokens live only
  // 240 seconds and so are due at once, but the least distance of a minute puts the next ones at
  // 360 and 420.
  expect(await refreshTimes(app, 430)).toEqual([300, 360, 420]);
});

test('a clock that is years off causes no storm of refreshes', async () => {
  // Seen from a clock far behind, the token expires in some 95 years. A JavaScript timer can't
  // hold such a delay and would fire almost at once, so the wait has to be limited.
  const behind = await startApp({ token: tokenFor(3e9) });
  await behind.scheduleProactiveRefresh();
  expect(await refreshTimes(behind, 60)).toEqual([]);

  // Here even a fresh token looks long expired. Five requests in a row must still make do with one
  // refresh.
  const ahead = await startApp({ token: tokenFor(-3e9), refresh: () => renewed(-3e9) });
  for (let request = 0; request < 5; request += 1) await ahead.apiFetch('/x');
  expect(ahead.requests.refresh).toHaveBeenCalledOnce();
});

test('an id never leads to another endpoint', async () => {
  const { pathPart } = await startApp({});
  expect(pathPart('../users?x')).toBe('..%2Fusers%3Fx');
  // Encoding leaves dots as they are, so `..` would still climb up a step in the path; it has to
  // be refused instead.
  expect(() => pathPart('..')).toThrow();
});
