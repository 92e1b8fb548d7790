/*
 * Drives the native wrappers against modules that are missing, that reject, or that record their
 * arguments. The fakes go into the shared `NativeModules` after the wrappers were imported, so a
 * wrapper has to look its module up when it is called. Native events are imitated through
 * `DeviceEventEmitter`.
 */
import { DeviceEventEmitter, NativeModules } from 'react-native';
import { beforeEach, expect, test, vi } from 'vitest';
import { vynFonts } from './fonts';
import { vynMessaging } from './messaging';
import { vynNotification } from './notification';
import { vynSecureStore } from './secureStore';
import { hideSplashScreen, setSplashNight, splashScreenVisible } from './splashScreen';
import { vynVideoMotion } from './videoMotion';

const modules = [
  'VynNotification',
  'VynSplashScreen',
  'VynFonts',
  'VynSystemModule',
  'VynMessaging',
  'VynVideoMotion',
] as const;

beforeEach(() => {
  // A fake left from the test before would otherwise answer where a module should be missing.
  for (const name of modules) delete NativeModules[name];
});

test.each([
  ['missing modules', undefined],
  ['failing modules', new Proxy({}, { get: () => () => Promise.reject(new Error('native failure')) })],
])('%s give neutral answers', async (_, module) => {
  // In the missing case nothing is assigned, and the wrappers meet the state that `beforeEach`
  // left.
  for (const name of modules) if (module) NativeModules[name] = module;
  // One rejection would reject the whole `Promise.all`, so each wrapper has to catch the native
  // failure itself.
  const answers = await Promise.all([
    vynNotification.getToken(),
    vynNotification.requestPermission(),
    vynNotification.consumePendingActions(),
    vynNotification.consumePendingRing(),
    vynNotification.getRingCapabilities(),
    vynNotification.stopRing(),
    vynFonts.registerFont('Caveat', 'asset://fonts/Caveat-Bold.ttf'),
    vynVideoMotion.start('track'),
    vynMessaging.getPermission(),
    hideSplashScreen(),
    splashScreenVisible(),
  ]);
  expect(answers).toEqual([null, false, [], null, null, undefined, false, false, 'unsupported', undefined, false]);
});

test('what is left out gets its default on the way to the native side', async () => {
  const native = {
    createChannel: vi.fn(),
    stopRing: vi.fn(),
    start: vi.fn(),
    clearNightOverride: vi.fn(),
    setNightOverride: vi.fn(),
    registerFont: vi.fn(async () => true),
  };
  // With `VynFonts` left out, the first font registration has to find `registerFont` on another
  // module.
  for (const name of modules) if (name !== 'VynFonts') NativeModules[name] = native;
  await vynNotification.createChannel('rings', 'Class calls');
  await vynNotification.stopRing();
  await vynVideoMotion.start('track');
  // Null gives the override up and false sets one, so the two calls must reach different native
  // methods.
  await setSplashNight(null);
  await setSplashNight(false);
  expect(native.createChannel).toHaveBeenCalledWith('rings', 'Class calls', null, 4);
  expect(native.stopRing).toHaveBeenCalledWith('stopped');
  expect(native.start).toHaveBeenCalledWith('track', 32, 24, 250);
  expect(native.clearNightOverride).toHaveBeenCalledTimes(1);
  expect(native.setNightOverride.mock.calls).toEqual([[false]]);

  // The older way to register a font knows no style.
  expect(await vynFonts.registerFont('Caveat', 'asset://a.ttf')).toBe(true);
  expect(native.registerFont).toHaveBeenLastCalledWith('Caveat', 'asset://a.ttf');
  NativeModules.VynFonts = native;
  await vynFonts.registerFont('Caveat', 'asset://a.ttf');
  // Once `VynFonts` is there it is preferred, and the style left out arrives as 'normal'.
  expect(native.registerFont).toHaveBeenLastCalledWith('Caveat', 'asset://a.ttf', 'normal');
});

test('a pending class call is handed over as a record, broken text as none', async () => {
  const consumePendingRing = vi.fn();
  NativeModules.VynNotification = { consumePendingRing };
  // Empty text and JSON that breaks off both have to end as null instead of throwing.
  for (const [text, ring] of [
    ['{"roomCode":"AB12"}', { roomCode: 'AB12' }],
    ['', null],
    ['{"roomCode":', null],
  ]) {
    consumePendingRing.mockResolvedValue(text);
    expect(await vynNotification.consumePendingRing()).toEqual(ring);
  }
});

test('notification and motion events reach their listeners until removed', () => {
  const refused = vi.fn();
  // Subscribed while the module is missing, this listener stays deaf even after the module appears
  // in the next step.
  vynNotification.onMessage(refused);
  NativeModules.VynNotification = {};
  const heard = vi.fn();
  const remove = vynNotification.onMessage(heard);
  const grids = vi.fn();
  const stop = vynVideoMotion.onGrid(grids);

  DeviceEventEmitter.emit('vynNotificationMessage', { data: {} });
  // The grid is base64 with a line break inside, which decoding must skip: AQID gives 1, 2, 3 and
  // /w== gives 255. The size left out becomes 32 by 24.
  DeviceEventEmitter.emit('vynVideoMotion', { grid: 'AQID\n/w==' });
  // An event without a grid must not reach the listener.
  DeviceEventEmitter.emit('vynVideoMotion', { cols: 1 });
  remove();
  stop();
  DeviceEventEmitter.emit('vynNotificationMessage', { data: {} });
  expect(refused).not.toHaveBeenCalled();
  expect(heard).toHaveBeenCalledTimes(1);
  expect(grids.mock.calls).toEqual([[{ grid: new Uint8Array([1, 2, 3, 255]), cols: 32, rows: 24 }]]);
});

test('what the secure store refuses is kept for this run', async () => {
  const stored = new Map<string, string>([['kept', 'native']]);
  NativeModules.VynSystemModule = {
    secureGet: async (key: string) => stored.get(key) ?? null,
    // False means the value was refused, so 'a' can only come back from memory, while 'kept' still
    // comes from the native side.
    secureSet: async () => false,
    secureDelete: async () => {
      throw new Error('busy');
    },
  };
  await vynSecureStore.setItem('token', 'a');
  expect([await vynSecureStore.getItem('token'), await vynSecureStore.getItem('kept')]).toEqual(['a', 'native']);
  await vynSecureStore.removeItem('token');
  // The copy in memory has to go even though the native delete throws.
  expect(await vynSecureStore.getItem('token')).toBeNull();
});
