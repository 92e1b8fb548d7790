/*
 * Plays a speaker's own voice and its cleaned copy through the routing, and checks which of them
 * is audible as loudness, time and tracks change. The fake voices report a level that depends on
 * the volume the routing gave them, so its measuring and its switching act on each other as in a
 * call. Fake timers drive both the polling and the clock.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createVoiceRouting } from './voiceRouting';

type Added = Parameters<ReturnType<typeof createVoiceRouting>['add']>;

/** A voice as the media client hands it over; it measures what it plays. */
function voice(identity: string, trackName: string) {
  const heard = { volume: 1, loudness: 0 };
  // A hushed copy measures low: loudness 0.1 at volume 0.01 reads 0.001, which the routing divides
  // by that volume again.
  const stats = async () => new Map([['a', { type: 'inbound-rtp', audioLevel: heard.loudness * heard.volume }]]);
  const setVolume = (volume: number) => {
    heard.volume = volume;
  };
  const track = { getRTCStatsReport: vi.fn(stats), setVolume };
  const publication = { track, trackName };
  return { heard, track, parts: [track, publication, { identity }] as unknown as Added };
}

function listen() {
  const onRouting = vi.fn();
  const routing = createVoiceRouting({ isSpeaking: () => true, onRouting });
  const own = voice('ada', 'microphone');
  const clean = voice('voice-filter-agent-1', 'clean-ada');
  for (const { parts } of [own, clean]) routing.add(...parts);
  // Rounding turns the hushed 0.01 into 0.
  const volumes = () => [own.heard.volume, clean.heard.volume].map(Math.round);
  return { routing, own, clean, volumes, onRouting };
}

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('a speaker is heard once: cleaned of noise where that copy carries the voice, else as they are', async () => {
  const { routing, clean, volumes, onRouting } = listen();
  await vi.advanceTimersByTimeAsync(5000);
  expect(volumes()).toEqual([1, 0]);

  clean.heard.loudness = 0.1;
  await vi.advanceTimersByTimeAsync(500);
  expect(volumes()).toEqual([0, 1]);
  expect(onRouting).toHaveBeenLastCalledWith(['ada']);

  // Last proven at 5500 ms, the copy has been silent for 2500 ms at the first check and for the
  // full 3000 ms at the second, which gives the own voice back.
  clean.heard.loudness = 0;
  await vi.advanceTimersByTimeAsync(2500);
  expect(volumes()).toEqual([0, 1]);
  await vi.advanceTimersByTimeAsync(500);
  expect(volumes()).toEqual([1, 0]);

  routing.setSpeakerOn(false);
  expect(volumes()).toEqual([0, 0]);
});

test('a voice that takes no volume holds up none of the others', () => {
  const { routing, own, volumes } = listen();
  own.track.setVolume = () => {
    throw new Error('gone');
  };
  routing.setSpeakerOn(false);
  expect(volumes()).toEqual([1, 0]);
});

test('a cleaned voice that ends while it is measured leaves its speaker heard', async () => {
  const { routing, clean, volumes } = listen();
  clean.heard.loudness = 0.1;
  await vi.advanceTimersByTimeAsync(500);
  let measured = (_: unknown) => {};
  // The next measurement stays open until the test resolves it, so that the copy can be removed in
  // between.
  clean.track.getRTCStatsReport.mockReturnValueOnce(new Promise<never>((resolve) => (measured = resolve as never)));
  await vi.advanceTimersByTimeAsync(500);
  const [, publication, agent] = clean.parts;
  routing.remove(publication, agent);
  // This late level would count as proof; if it were still taken, the own voice would be silenced
  // for a copy that is gone.
  measured(new Map([['a', { type: 'inbound-rtp', audioLevel: 0.1 }]]));
  await vi.advanceTimersByTimeAsync(1000);
  expect(volumes()[0]).toBe(1);
});
