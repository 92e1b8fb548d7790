/*
 * Calls the functions behind the class video card and the ring text with plain objects and
 * compares what they return, without rendering anything or touching a store. The expected texts
 * contain the numbers of the default video policy, so a change of that policy changes them too.
 */
import { expect, test } from 'vitest';
import { DEFAULT_CLASS_VIDEO } from '#/lib/config';
import { describeMeter, videoTiles } from './classVideo';
import { describeRings } from './ringTexts';

// Each row holds the spotlight, the ids that have video, the options that differ, and the expected
// tiles in order.
test.each([
  ['the spotlight first, then the own camera', 'ann', ['me', 'ann'], {}, ['ann', 'me']],
  ['a camera that is not there yet', 'ann', ['me'], {}, ['me']],
  ['nothing that costs who saves data', 'ann', ['ann'], { savesData: true }, []],
  ['the own picture costs nothing', 'me', ['me'], { savesData: true }, ['me']],
  ['a host sees the class', 'ann', ['ann'], { savesData: true, isHosting: true }, ['ann']],
])('%s', (_, spotlightId, videoIds, options, tiles) => {
  const room = { spotlightId, videoIds, localUserId: 'me' };
  // The row's options are spread last, so a row names only what differs from a guest who does not
  // save data.
  expect(videoTiles(room, { isHosting: false, savesData: false, ...options })).toEqual(tiles);
});

test('the meter tells what the video costs', () => {
  const stats = { kbps: 0, bytes: 0, direction: 'none', width: 0, height: 0, fps: 0, limit: '' };
  const off = { mode: 'off', pct: 0 } as const;
  const read = (patch: object, videoMotion: { mode: 'off' | 'calm' | 'live'; pct: number } = off) =>
    describeMeter({ videoStats: { ...stats, ...patch }, videoMotion }, DEFAULT_CLASS_VIDEO);
  // With direction "none" the policy's limits are shown and the stats are ignored.
  expect(read({})).toBe('240×320 box · 8 fps · ≤ 80 kbps');
  // The frame rate stays 0 here, so the text falls back to the policy's 8 fps; 1,234,567 bytes are
  // 1.23 MB, shown as 1.2.
  const out = { direction: 'out', width: 240, height: 320, kbps: 24, bytes: 1_234_567, limit: 'cpu' };
  expect(read(out, { mode: 'calm', pct: 0.4 })).toBe(
    '240×320 · 8 fps · 24 kbps · 1.2 MB this class · cpu-limited · calm 2 fps · motion 0.4%',
  );
  // From 10 MB on the decimals go, so 12.3 reads as 12; a width of 0 leaves out both size and
  // frame rate.
  expect(read({ direction: 'in', bytes: 12_345_678 })).toBe('0 kbps · 12 MB this class');
});

test('a host reads how the call to the class goes', () => {
  const ring = { ringing: 3, joined: 1, cancelled: 0, expired: 2, targets: 6, devices: 0 };
  expect(describeRings(ring, 6)).toBe('3 ringing · 1 joined · 0 cancelled · 2 no answer · no phones registered');
  expect(describeRings(null, 1)).toBe('1 student will get a loud, full-screen ring on their phone.');
});
