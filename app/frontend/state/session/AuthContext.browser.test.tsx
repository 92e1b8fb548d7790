/*
 * Mounts the `AuthProvider` in a browser around a small screen and follows a session from stored
 * tokens, sign-in, sign-out and guest use. The network, the native sign-in module and the build
 * settings are replaced, while the session storage and the token refresh are the app's own. A test
 * stores a session or gives the server its answers, mounts the screen, presses its buttons and
 * reads the outcome from one line of text and from storage.
 */
import { NativeModules, Pressable, Text, View } from 'react-native';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { clearSession, loadSession, saveTokens } from '#/lib/secureStore';
import { refreshTokenNow } from '#/lib/session/accessToken';
import { AuthProvider, useAuth } from './AuthContext';

// Vitest lifts this above the imports, so the provider already sees these values when it loads.
vi.mock('#/lib/startup/buildSettings', () => ({
  API_BASE_URL: 'https://api.example.test',
  GOOGLE_ANDROID_CLIENT_ID: '12-ab.apps.example.test',
  GOOGLE_WEB_CLIENT_ID: 'web',
}));

const user = { id: 'u-ada', name: 'Ada', email: 'ada@x.test', image: null, provider: 'google', isAnonymous: false };
/**
 * Only the middle part carries meaning: an expiry in seconds. `tokenFor(-60)` ran out a minute
 * ago.
 */
const tokenFor = (seconds: number) => `h.${btoa(JSON.stringify({ exp: Date.now() / 1000 + seconds }))}.s`;
/**
 * Text goes out unchanged, which lets a test answer with something that is not JSON.
 */
const reply = (status: number, body?: unknown) =>
  new Response(typeof body === 'string' ? body : JSON.stringify(body), { status });
/**
 * Never settles, like a server that takes a request and doesn't answer.
 */
const silence = () => new Promise<never>(() => {});

/** The server's answers by path; what is missing does not exist there. */
let server: Record<string, (init: RequestInit) => Response | Promise<Response>>;
const authorize = vi.fn();

beforeEach(async () => {
  server = {};
  vi.stubGlobal('fetch', async (address: string, init: RequestInit) => {
    const answer = server[address.replace('https://api.example.test', '')];
    return answer ? answer(init) : reply(404, { success: false });
  });
  authorize.mockReset().mockResolvedValue({ idToken: 'id-token' });
  NativeModules.auth = { configure: async () => {}, authorize };
  // A session that one test saved could otherwise sign in the next.
  await clearSession();
});
afterEach(() => {
  // Also covers a test that failed before it could put the real timers back.
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

function Screen() {
  const { user, isHydrating, isBusy, error, signIn, signInAnonymously, signOut } = useAuth();
  // The state line is absent until the start is over, so a test that waits for it waits for that
  // too.
  if (isHydrating) return <Text>starting</Text>;
  return (
    <View>
      <Text testID="state">{`${user?.name ?? 'nobody'}${isBusy ? ', busy' : ''}${error ? `: ${error}` : ''}`}</Text>
      {Object.entries({ signIn, signInAnonymously, signOut }).map(([name, press]) => (
        <Pressable key={name} role="button" onPress={press}>
          <Text>{name}</Text>
        </Pressable>
      ))}
    </View>
  );
}

const start = () =>
  render(
    <AuthProvider>
      <Screen />
    </AuthProvider>,
  );
/**
 * The line also shows "busy" and any error, so a match with /^Ada$/ proves that neither is there.
 */
const state = () => page.getByTestId('state');
/**
 * Without `exact`, "signIn" would also match the button "signInAnonymously".
 */
const press = (name: string) => page.getByRole('button', { name, exact: true }).click();

test('a stored session is used at once while its token is good', async () => {
  await saveTokens({ sessionToken: tokenFor(3600), refreshToken: 'r', user });
  await start();
  await expect.element(state()).toHaveTextContent(/^Ada$/);
});

test('an expired token and a silent server give the sign-in screen; a later refresh brings the user back', async () => {
  await saveTokens({ sessionToken: tokenFor(-60), refreshToken: 'r', user });
  server['/auth/refresh'] = silence;
  // The clock itself stays real, so the expiry times in the tokens keep their meaning.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  await start();
  // By now the start must have stopped waiting for the refresh.
  await vi.advanceTimersByTimeAsync(8000);
  vi.useRealTimers();
  await expect.element(state()).toHaveTextContent(/^nobody$/);
  server['/auth/refresh'] = () => reply(200, { success: true, data: { accessToken: tokenFor(3600) } });
  // The answer carries a token but no user. That Ada returns shows that the failed start left her
  // stored session in place.
  await refreshTokenNow();
  await expect.element(state()).toHaveTextContent(/^Ada$/);
});

test('signing in keeps the session; signing out ends it though the server hangs', async () => {
  const sessionToken = tokenFor(3600);
  server['/auth/signin/google'] = (init) => {
    expect(JSON.parse(init.body as string)).toEqual({ idToken: 'id-token' });
    return reply(200, { success: true, data: { sessionToken, refreshToken: 'r', user } });
  };
  await start();
  await press('signIn');
  await expect.element(state()).toHaveTextContent(/^Ada$/);
  // The Android client id with its dotted parts in reverse order serves as the scheme of the
  // address.
  expect(authorize.mock.lastCall![0].redirectUrl).toBe('test.example.apps.12-ab:/oauth2redirect/google');
  expect(await loadSession()).toEqual({ sessionToken, refreshToken: 'r', user });

  server['/auth/signout'] = silence;
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  // Not awaited yet: the click may itself wait on timers that are now faked, so time is moved on
  // by hand first.
  const pressed = press('signOut');
  await vi.advanceTimersByTimeAsync(500);
  await pressed;
  await vi.advanceTimersByTimeAsync(8000);
  vi.useRealTimers();
  await expect.element(state()).toHaveTextContent(/^nobody$/);
  expect(await loadSession()).toBeNull();
});

// Each row gives a name, what goes wrong, and the text expected after "nobody"; an empty text
// means that no error is shown.
test.each([
  [
    'a cancel',
    { idToken: null, error: Object.assign(new Error('Flow ended'), { code: 'authorization_cancelled' }) },
    '',
  ],
  ['a cancel in words', { error: new Error('User CANCELED the flow') }, ''],
  ['no ID token', { idToken: null }, ': Google returned no ID token.'],
  [
    'no connection',
    { answer: () => Promise.reject(new TypeError('Failed to fetch')) },
    ": Can't reach the server. Check your connection and try again.",
  ],
  [
    'no JSON',
    { answer: () => reply(502, '<h1>Bad gateway</h1>') },
    ': The server has a problem (HTTP 502). Try again in a few minutes.',
  ],
  ['a refusal', { answer: () => reply(403, { success: false }) }, ': Sign-in rejected by server: HTTP 403'],
  [
    'a reason',
    { answer: () => reply(200, { success: false, message: 'Closed.' }) },
    ': Sign-in rejected by server: Closed.',
  ],
  [
    'half a session',
    { answer: () => reply(200, { success: true, data: {} }) },
    ': Sign-in rejected by server: HTTP 200',
  ],
])('a sign-in that fails says why, a cancelled one nothing: %s', async (_, given, shown) => {
  // The default replaces a missing ID token but not null, so the row without a token really passes
  // null on.
  const {
    idToken = 'id-token',
    error,
    answer,
  } = given as { idToken?: string | null; error?: Error; answer?: () => Promise<Response> | Response };
  if (error) authorize.mockRejectedValue(error);
  else authorize.mockResolvedValue({ idToken });
  // Rows without an answer have to stop before the server. If one did call it, the missing
  // function would throw and an error would show.
  server['/auth/signin/google'] = () => answer!();
  await start();
  await press('signIn');
  // "nobody" is on the screen before the press as well. Waiting for the call keeps the cancelled
  // rows from passing before anything has happened.
  await expect.poll(() => authorize.mock.calls.length).toBe(1);
  await expect.poll(() => state().element().textContent).toBe(`nobody${shown}`);
  expect(await loadSession()).toBeNull();
});

test('a guest is made on the device and not kept', async () => {
  // The server has no answers here and would reply 404 to any request, so the guest can't come
  // from there.
  await start();
  await press('signInAnonymously');
  await expect.element(state()).toHaveTextContent(/^Guest$/);
  expect(await loadSession()).toBeNull();
});
