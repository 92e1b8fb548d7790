/*
 * Drives the start-up gates on fake timers, with a mocked splash screen, and checks which gates
 * are open at exact moments. The gates and the splash flag live in modules, so these are loaded
 * anew before each test, after the native mock is in place.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

type Gates = typeof import('./bootGates');
let gates: Gates;
const hide = vi.fn();

beforeEach(async () => {
  vi.resetModules();
  vi.useFakeTimers();
  // Fixes a frame at 16 ms, on which the sums below rest.
  vi.stubGlobal('requestAnimationFrame', (callback: () => void) => setTimeout(callback, 16));
  const { NativeModules } = await import('react-native');
  hide.mockReset().mockResolvedValue(undefined);
  NativeModules.VynSplashScreen = { hide };
  gates = await import('./bootGates');
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const open = () => ['restored', 'splash', 'chrome', 'extras'].filter(gates.isGateOpen);
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);

test('a gate lets its waiters through in order, and can be shut again', async () => {
  const order: string[] = [];
  gates.whenGate('login:signature').then(() => order.push('first'));
  gates.whenGate('login:signature').then(() => order.push('second'));
  await pass(0);
  expect(order).toEqual([]);
  gates.openGate('login:signature');
  await gates.whenGate('login:signature');
  expect(order).toEqual(['first', 'second']);

  gates.resetGate('login:signature');
  gates.whenGate('login:signature').then(() => order.push('third'));
  await pass(0);
  expect(order).toHaveLength(2);
  gates.openGate('login:signature');
  await pass(0);
  expect(order).toHaveLength(3);
});

test('a restored canvas takes the splash away, then brings chrome and extras', async () => {
  const cancel = gates.armCanvasChromeFallback();
  gates.openCanvasRestored();
  gates.openCanvasRestored();
  // The splash is hidden after one frame and its delay, 16 + 900 = 916 ms, so at 915 nothing has
  // happened yet.
  await pass(915);
  expect(hide).not.toHaveBeenCalled();
  await pass(1);
  expect(hide.mock.calls).toEqual([[{ policy: 'finish' }]]);
  expect(open()).toEqual(['restored', 'splash']);
  await pass(16);
  expect(open()).toEqual(['restored', 'splash', 'chrome']);
  await pass(600);
  expect(open()).toEqual(['restored', 'splash', 'chrome', 'extras']);
  // Passes the 2500 ms of the chrome fallback, which finds the chrome gate open and does nothing.
  await pass(5000);
  expect(hide).toHaveBeenCalledTimes(1);
  cancel();
});

test('a canvas that never reports gets its tools all the same, even when the splash never says it is gone', async () => {
  hide.mockReturnValue(new Promise(() => {}));
  gates.armCanvasChromeFallback();
  gates.armSplashFallback(2600);
  // Cancelled at once. The fallback of 2600 ms does fire, but joins the release begun at 2500,
  // hence a single hide.
  gates.armSplashFallback(100)();
  // One millisecond short of the 2000 ms limit on a hide that never resolves. The restored gate
  // stays shut to the end.
  await pass(2500 + 916 + 1999);
  expect(open()).toEqual([]);
  await pass(1);
  expect(open()).toEqual(['splash', 'chrome']);
  await pass(600);
  expect(open()).toEqual(['splash', 'chrome', 'extras']);
  expect(hide).toHaveBeenCalledTimes(1);
});
