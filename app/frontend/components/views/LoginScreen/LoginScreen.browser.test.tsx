import { AccessibilityInfo } from 'react-native';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { DEFAULT_REMOTE_CONFIG, remoteConfigStore } from '#/lib/config';
import { isGateOpen, openGate, releaseSplash, resetGate } from '#/lib/startup/bootGates';
import { AuthProvider, useAuth } from '#/state/session/AuthContext';
import { StyleProvider } from '#/styling';
import { appStyleConfig } from '#/styling/theme';
import { LoginScreen } from './LoginScreen';
import { SignatureTimeline } from './signatureTimeline';

vi.mock('#/lib/startup/buildSettings', () => ({
  API_BASE_URL: 'https://api.example.test',
  GOOGLE_ANDROID_CLIENT_ID: '12-ab.apps.example.test',
  GOOGLE_WEB_CLIENT_ID: 'web',
}));

const phone = () => window.vynPhone;
const written = () => phone().slot('login:signature');
/**
 * Both arrangements keep a sheet mounted. The one not shown has an `offsetWidth` of 0 and is
 * filtered out.
 */
const visibleSheet = () =>
  [...document.querySelectorAll<HTMLElement>('[data-testid="login-sheet"]')].filter(({ offsetWidth }) => offsetWidth);

/**
 * Swaps the screen for a greeting once there is a user, as an app would.
 */
function Root() {
  const { user } = useAuth();
  return user ? `Hello ${user.name}` : <LoginScreen />;
}
const start = () =>
  render(
    <StyleProvider config={appStyleConfig}>
      <AuthProvider>
        <Root />
      </AuthProvider>
    </StyleProvider>,
  );

// The splash screen goes once per process; afterwards its gate is the tests' own.
beforeAll(releaseSplash);
beforeEach(() => {
  // No server is reachable: each request gets a 503, so the tests depend on nothing outside.
  vi.stubGlobal('fetch', async () => new Response('', { status: 503 }));
  vi.spyOn(AccessibilityInfo, 'isReduceMotionEnabled').mockResolvedValue(false);
  resetGate('splash');
});
// The configuration store is shared by the tests and the window keeps its size, so both return to
// their defaults here.
afterEach(async () => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
  remoteConfigStore.set('config', DEFAULT_REMOTE_CONFIG);
  await page.viewport(412, 915);
});

test('with reduced motion the finished picture stands there at once, and nothing moves', async () => {
  vi.mocked(AccessibilityInfo.isReduceMotionEnabled).mockResolvedValue(true);
  await start();
  await expect.poll(() => isGateOpen('login:signature')).toBe(true);
  expect(written()).toBe(1);
  // The values are read, then read again 120 ms later. Equal lists mean that no loop is running.
  const moving = ['login:morph0', 'login:drift0', 'login:dial', 'frost:glow'].map((slot) => phone().slot(slot));
  await new Promise((resolve) => setTimeout(resolve, 120));
  expect(['login:morph0', 'login:drift0', 'login:dial', 'frost:glow'].map((slot) => phone().slot(slot))).toEqual(
    moving,
  );
});

test('the name is written once the splash is gone; the rest moves when it is done; another visit starts anew', async () => {
  // Dates and timeouts are controlled by the test; other clocks, such as animation frames, stay
  // real.
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'] });
  const screen = await start();
  await vi.advanceTimersByTimeAsync(50);
  // Nothing is written while the splash gate is closed, even after 50 ms.
  expect(written()).toBe(0);
  openGate('splash');
  // `total` is in seconds. The gate must still be closed 100 ms after that time and open 200 ms
  // after it.
  await vi.advanceTimersByTimeAsync(SignatureTimeline.total * 1000 + 100);
  expect(isGateOpen('login:signature')).toBe(false);
  await vi.advanceTimersByTimeAsync(100);
  expect(isGateOpen('login:signature')).toBe(true);
  await expect.poll(() => phone().slot('login:drift0')).toBeGreaterThan(0);
  await expect.poll(() => phone().slot('frost:glow')).toBeGreaterThan(0);
  await screen.unmount();
  // Unmounting closes the gate again, which is what lets the next visit write the name anew.
  expect(isGateOpen('login:signature')).toBe(false);
  await start();
  expect(written()).toBeLessThan(0.1);
});

test('saving power stills the backdrop', async () => {
  // Has to be set before the start, because the backdrop asks once when it mounts.
  phone().answer('VynSystemModule', 'isPowerSaveMode', true);
  await start();
  const before = phone().slot('login:drift0');
  openGate('login:signature');
  // The running glow proves that motion is allowed and the name counts as written. That the shapes
  // stand still must then come from saving power.
  await expect.poll(() => phone().slot('frost:glow')).toBeGreaterThan(0);
  expect(phone().slot('login:drift0')).toBe(before);
  phone().answer('VynSystemModule', 'isPowerSaveMode', undefined);
});

test('content hidden while the window turns shows again with the new size', async () => {
  await start();
  const heading = page.getByText('Every idea starts as a rough line.');
  await expect.element(heading).toBeVisible();
  // Plays the phone's part at the start of a turn. The new window size then makes the screen lower
  // the value again.
  phone().slot('sys:rotating', 1);
  await expect.element(heading).not.toBeVisible();
  await page.viewport(915, 412);
  await expect.element(heading).toBeVisible();
  expect(phone().slot('sys:rotating')).toBe(0);
});

// The numbers follow from the layout. At 800 × 1280 the column is 640 wide and centred, so it
// starts at 80, and padding of 16 gives 96 and 608. At 800 × 500 the side takes 46.5 %, or 372,
// from 428 on; padding of 24 gives 452 and 324.
test.each([
  { size: [360, 640], left: 16, width: 328, headline: '34px' },
  { size: [800, 1280], left: 96, width: 608, headline: '56px' },
  { size: [800, 500], left: 452, width: 324, headline: '36px' },
  { size: [1280, 800], left: 774, width: 416, headline: '56px' },
] as const)('one sheet shows in a window of $size', async ({ size, left, width, headline }) => {
  await page.viewport(size[0], size[1]);
  await start();
  await expect.poll(() => visibleSheet().length).toBe(1);
  const box = visibleSheet()[0].getBoundingClientRect();
  expect([Math.round(box.left), Math.round(box.width)]).toEqual([left, width]);
  await expect.element(page.getByText('Every idea starts')).toHaveStyle({ fontSize: headline });
});

// 800 × 500 is wide but short, which hides the portrait. 800 × 1280 is upright and so counts as
// one column, with the fainter portrait.
test.each([
  [360, 640, 0.4],
  [800, 1280, 0.4],
  [800, 500, 0],
  [1280, 800, 0.92],
])('in a window of %i × %i the portrait shows as strongly as the text allows', async (width, height, opacity) => {
  await page.viewport(width, height);
  await start();
  await expect.element(page.getByTestId('login-portrait')).toHaveStyle({ opacity: String(opacity) });
});

test('a refused sign-in says why and can be tried again; while it runs nothing else can start', async () => {
  // Keeps the promise's reject function, so the sign-in stays pending until the test refuses it.
  let refuse = (_: Error) => {};
  phone().answer('auth', 'authorize', new Promise((_, reject) => (refuse = reject)));
  await start();
  const button = page.getByRole('button', { name: 'Continue with Google' });
  await button.click();
  await expect.element(page.getByRole('button', { name: 'Signing in…' })).toBeDisabled();
  refuse(new Error('No account on this phone'));
  await expect.element(page.getByRole('alert')).toHaveTextContent('No account on this phone');
  await expect.element(button).toBeEnabled();
  phone().answer('auth', 'authorize', undefined);
});

test('without guests there is neither slide nor note', async () => {
  remoteConfigStore.set('config', { ...DEFAULT_REMOTE_CONFIG, guestMode: false });
  await start();
  await expect.element(page.getByRole('button', { name: 'Continue with Google' })).toBeVisible();
  // `textContent` includes hidden elements, so this covers the sheet that is not shown as well.
  expect(document.body.textContent).not.toMatch(/guest/i);
});
