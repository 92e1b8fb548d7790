/*
 * Feeds made-up pictures to createCameraMotion under fake timers and checks which frame and bit
 * rates reach the encoder. A stub stands in for the native module, and each grid reaches the
 * watcher as a base64 device event. The encoder's calls gather in one array that show empties, so
 * an expectation covers only its own stretch of time.
 */
import { DeviceEventEmitter, NativeModules } from 'react-native';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { DEFAULT_CLASS_VIDEO } from '#/lib/config';
import { createCameraMotion } from './cameraMotion';

const CELLS = 100;
const GRID_MS = 250;
/**
 * start has to give true: after a false result the watcher would stop itself at once.
 */
const native = { start: vi.fn(async () => true), stop: vi.fn(async () => {}) };
NativeModules.VynVideoMotion = native;

/** A camera of which so many cells in a hundred change with each picture. */
function camera() {
  const encoded: string[] = [];
  const motion = createCameraMotion({
    policy: () => DEFAULT_CLASS_VIDEO,
    applyEncoding: (fps, kbps) => encoded.push(`${fps} fps, ${kbps} kbps`),
    onMode: () => {},
    onMoving: () => {},
  });
  let pictures = 0;
  const show = (percent: number, ms: number) => {
    for (let passed = 0; passed < ms; passed += GRID_MS) {
      pictures += 1;
      // The first cells flip between 200 and 0 from picture to picture, so with 100 cells the
      // percentage is also the score: 6 cells give 6.
      const grid = Buffer.from(Array.from({ length: CELLS }, (_, at) => (at < percent && pictures % 2 ? 200 : 0)));
      DeviceEventEmitter.emit('vynVideoMotion', { grid: grid.toString('base64') });
      vi.advanceTimersByTime(GRID_MS);
    }
    return encoded.splice(0);
  };
  return { motion, encoded, show };
}

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('a still picture costs little, after a while; movement brings the rest back in two steps', async () => {
  const { motion, show } = camera();
  await motion.start('front');
  show(50, 1000);
  expect(show(1, 2500)).toEqual([]);
  expect(show(1, 1000)).toEqual(['2 fps, 24 kbps']);
  // Too little to count as movement, too much to become calm.
  expect(show(4, 3000)).toEqual([]);
  // 52 lies halfway between 24 and 80; the full 80 follows 700 ms later, still within this second.
  expect(show(6, 1000)).toEqual(['8 fps, 52 kbps', '8 fps, 80 kbps']);
  expect([...show(2, 5000), ...show(0, 3000)]).toEqual(['2 fps, 24 kbps']);
  motion.stop();
});

test('a camera that starts anew is watched anew, at its full rate', async () => {
  const { motion, encoded, show } = camera();
  await motion.start('front');
  expect(show(0, 3000)).toEqual(['2 fps, 24 kbps']);
  await motion.start('front');
  expect(encoded).toEqual([]);
  await motion.start('front, after a lost connection');
  // Another track id stops the old watch, which goes from calm straight to the full rate, without
  // the step at 52.
  expect(encoded).toEqual(['8 fps, 80 kbps']);
  expect(native.start.mock.lastCall).toEqual(['front, after a lost connection', 32, 24, GRID_MS]);
  motion.stop();
});
