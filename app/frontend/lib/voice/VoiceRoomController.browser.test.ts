/*
 * Runs `VoiceRoomController` in a browser against the media server that the `openMediaRoom`
 * command gives, and judges it by what arrives at the other end. `meet` or `join` connects one
 * controller per token, the test switches devices, and `received` reads the inbound statistics.
 * These are polled, since media needs time to flow. The controllers are kept in `people`, so that
 * the hook after each test can disconnect them.
 */
import { type RemoteTrackPublication, setLogLevel, Track } from 'livekit-client';
import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { commands } from 'vitest/browser';
import { tellShown } from './shownVideo';
import { VoiceRoomController } from './VoiceRoomController';

declare module 'vitest/browser' {
  interface BrowserCommands {
    openMediaRoom(...userIds: string[]): Promise<{ url: string; tokens: string[] }>;
  }
}

beforeAll(() => setLogLevel('silent'));

let people: VoiceRoomController[] = [];
afterEach(async () => {
  await Promise.all(people.map((person) => person.disconnect()));
  vi.restoreAllMocks();
});

/** All in one room of a real media server. */
async function meet(...userIds: string[]) {
  const { url, tokens } = await commands.openMediaRoom(...userIds);
  people = userIds.map(() => new VoiceRoomController());
  await Promise.all(people.map((person, at) => person.connect(url, tokens[at]!)));
  // The cast promises three people whatever was asked for; a test that names two may take out no
  // more than two.
  return people as [VoiceRoomController, VoiceRoomController, VoiceRoomController];
}

/** Who is heard and who is seen there. */
async function received(person: VoiceRoomController) {
  const heard: string[] = [];
  const seen: string[] = [];
  for (const { identity, trackPublications } of person.statsRooms().main!.remoteParticipants.values()) {
    for (const { track } of trackPublications.values()) {
      const report = await track?.getRTCStatsReport();
      // A track without an inbound report leaves both values undefined, and `undefined > 0` is
      // false: it counts as neither heard nor seen.
      const { totalAudioEnergy, framesDecoded } = [...(report?.values() ?? [])].find(isInbound) ?? {};
      // Energy adds up from sound alone, so a track that is subscribed but silent doesn't count as
      // heard.
      if (totalAudioEnergy > 0) heard.push(identity);
      if (framesDecoded > 0) seen.push(identity);
    }
  }
  return { heard, seen };
}
const isInbound = ({ type }: RTCStats) => type === 'inbound-rtp';

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

test.each([-400, -40, 0, 40, 400])('who opens the microphone %i ms after the camera is heard and seen', async (ms) => {
  const [ada, ben] = await meet('ada', 'ben');
  ben.setVideoSpotlight('ada');
  // A negative `ms` holds back the camera, a positive one the microphone: at -400 the microphone
  // opens at once and the camera 400 ms later.
  await Promise.all([
    pause(Math.max(0, -ms)).then(() => ada.setCameraEnabled(true)),
    pause(Math.max(0, ms)).then(() => ada.setMicEnabled(true)),
  ]);
  await expect.poll(() => received(ben)).toEqual({ heard: ['ada'], seen: ['ada'] });
});

test('who comes back before their former connection has ended is heard each time', async () => {
  const { url, tokens } = await commands.openMediaRoom('ada', 'ben');
  const join = async (token: string) => {
    const person = new VoiceRoomController();
    people.push(person);
    await person.connect(url, token);
    return person;
  };
  const ben = await join(tokens[1]!);
  // Nobody disconnects the earlier controller of ada, so each further visit brings the server an
  // identity that it may still hold.
  for (let visit = 1; visit <= 5; visit++) {
    const ada = await join(tokens[0]!);
    await ada.setMicEnabled(true);
    // The key is the id that the server gave this publication. Waiting for it keeps a track of an
    // earlier visit from passing for the new one.
    const [voice] = ada.statsRooms().main!.localParticipant.trackPublications.keys();
    const isThere = () => ben.statsRooms().main!.remoteParticipants.get('ada')?.trackPublications.has(voice!);
    await expect.poll(isThere, { message: `visit ${visit}` }).toBe(true);
    await expect.poll(() => received(ben)).toEqual({ heard: ['ada'], seen: [] });
  }
});

test('who speaks for a moment, leaves and comes back with a camera is seen and heard', async () => {
  const [ada, ben] = await meet('ada', 'ben');
  ben.setVideoSpotlight('ada');
  await ada.setMicEnabled(true);
  await ada.disconnect();
  // The address outlives `disconnect`, the wish for the microphone doesn't, so both devices are
  // asked for again below.
  await ada.reconnectWithStoredToken();
  await ada.setCameraEnabled(true);
  await ada.setMicEnabled(true);
  await expect.poll(() => received(ben)).toEqual({ heard: ['ada'], seen: ['ada'] });
});

test('a browser that names its tracks otherwise in an offer is heard and seen, too', async () => {
  const names = Object.getOwnPropertyDescriptor(MediaStreamTrack.prototype, 'id')!;
  // Scripts now read `{abc}` where the browser itself goes on writing `abc` into its offers, so
  // the two names differ.
  vi.spyOn(MediaStreamTrack.prototype, 'id', 'get').mockImplementation(function (this: MediaStreamTrack) {
    const name: string = names.get!.call(this);
    return name.startsWith('TR_') ? name : `{${name}}`;
  });
  const [ada, ben] = await meet('ada', 'ben');
  ben.setVideoSpotlight('ada');
  await ada.setMicEnabled(true);
  await ada.setCameraEnabled(true);
  await expect.poll(() => received(ben)).toEqual({ heard: ['ada'], seen: ['ada'] });
});

test('of all cameras only the chosen one is received, and of none who saves data', async () => {
  const [ada, ben, cara] = await meet('ada', 'ben', 'cara');
  for (const person of [ada, ben]) await person.setCameraEnabled(true);
  cara.setVideoSpotlight('ada');
  await expect.poll(() => received(cara)).toEqual({ heard: [], seen: ['ada'] });
  cara.setVideoSpotlight('ben');
  await expect.poll(() => received(cara)).toEqual({ heard: [], seen: ['ben'] });
  cara.setVideoSubscribed(false);
  await expect.poll(() => received(cara)).toEqual({ heard: [], seen: [] });
});

test('a camera that a phone shows goes on, though no element of a page has it', async () => {
  const [ada, ben] = await meet('ada', 'ben');
  ben.setVideoSpotlight('ada');
  await ada.setCameraEnabled(true);
  await expect.poll(() => ben.videoTrackRef('ada')).not.toBeNull();
  const publication = ben.videoTrackRef('ada')!.publication as RemoteTrackPublication;
  const track = publication.track!;
  // Large servers say when a stream runs, and then the client looks who sees it.
  track.setStreamState(Track.StreamState.Active);
  // With `adaptiveStream` the client pauses a received video that no element shows. `tellShown`
  // has to count as being seen, and its result has to end that.
  await expect.poll(() => publication.isEnabled).toBe(false);
  const hide = tellShown(track)!;
  await expect.poll(() => publication.isEnabled).toBe(true);
  hide();
  await expect.poll(() => publication.isEnabled).toBe(false);
});

test('a microphone or camera that is unplugged in use is reported, one that is switched off is not', async () => {
  const [ada] = await meet('ada');
  const missing: string[] = [];
  ada.reports.onDeviceFailure = (device) => missing.push(device);
  let shown: string[] = [];
  ada.reports.onVideoIds = (identities) => {
    shown = identities;
  };
  const me = ada.statsRooms().main!.localParticipant;
  // The switch-off in the middle mutes both tracks on purpose and must not be reported.
  for (const isOn of [true, false, true]) {
    await ada.setMicEnabled(isOn);
    await ada.setCameraEnabled(isOn);
  }
  expect({ missing, shown }).toEqual({ missing: [], shown: ['ada'] });
  // From here on no device can be opened in place of the lost one.
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockRejectedValue(new DOMException('', 'NotFoundError'));
  // A browser fires `ended` on a track whose device is gone.
  for (const { track } of me.trackPublications.values()) track!.mediaStreamTrack.dispatchEvent(new Event('ended'));
  await expect.poll(() => missing.sort()).toEqual(['camera', 'microphone']);
  expect(shown).toEqual([]);
});

test('a muted microphone sends next to nothing', async () => {
  const [ada, ben] = await meet('ada', 'ben');
  await ada.setMicEnabled(true);
  await expect.poll(() => received(ben)).toMatchObject({ heard: ['ada'] });
  await ada.setMicEnabled(false);
  // The first difference is NaN, which is not less than 5, so the poll needs a second reading, one
  // second later, before it can pass.
  let before = Number.NaN;
  const sentInASecond = async () => {
    const [voice] = ben.statsRooms().main!.remoteParticipants.get('ada')!.trackPublications.values();
    const { packetsReceived } = [...(await voice!.track!.getRTCStatsReport())!.values()].find(isInbound);
    const sent = packetsReceived - before;
    before = packetsReceived;
    return sent;
  };
  await expect.poll(sentInASecond, { interval: 1000 }).toBeLessThan(5);
});
