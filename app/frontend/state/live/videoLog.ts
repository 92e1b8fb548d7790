/** The class video data log: what voice and video cost, every two seconds, for as long as the user wants to know. */
import type { Room } from 'livekit-client';
import { shareFileNow } from '#/lib/systemActions';
import { connectionsOf } from '#/lib/voice/mediaClient';
import { buildReport } from '#/lib/voice/videoLog/report';
import {
  costsOf,
  createGrowth,
  kbpsOf,
  readStreams,
  readTransport,
  type Source,
  type Stats,
  transportsOf,
  type VideoLogSample,
} from '#/lib/voice/videoLog/samples';
import { describeSample, summarizeSamples } from '#/lib/voice/videoLog/summary';
import { createVynStore, VynFs } from '#/native-package';
import { collabStore } from '#/state/collab/collabStore';

/**
 * Holds figures to display; the samples themselves stay in the module's array, and `show` brings
 * the two into line.
 */
export const videoLogStore = createVynStore('videoLog', { running: false, samples: 0, bytes: 0, frames: 0, line: '' });

const SAMPLE_MS = 2000;
/** Two hours. */
const MOST_SAMPLES = 3600;
/** A longer pause was none of the class's time: the app slept. */
const LONGEST_STEP_MS = 20_000;

type Rooms = { main: Room | null; student: Room | null };

/**
 * Outlives a stop, so that the log can still be summed up and exported afterwards, or continued.
 */
let samples: VideoLogSample[] = [];
let rooms: () => Rooms = () => ({ main: null, student: null });
let timer: ReturnType<typeof setInterval> | undefined;
let startedAt = 0;
let lastAt = 0;
const growth = createGrowth();

/** A later supplier takes the place of the first. */
export function startVideoLog(supplier: () => Rooms) {
  rooms = supplier;
  if (timer) return;
  // Only an empty log gets a new zero point. A log that is continued counts `t` from its first
  // start, so the pause shows as a gap between two samples.
  if (samples.length === 0) startedAt = Date.now();
  // Without this the pause would count as measured time: after ten seconds of standing still the
  // first `dt` would be about 12000 instead of 2000.
  lastAt = Date.now();
  growth.forget();
  timer = setInterval(() => void sampleOnce(), SAMPLE_MS);
  videoLogStore.set('running', true);
}

/** What was recorded stays. */
export function stopVideoLog() {
  if (!timer) return;
  clearInterval(timer);
  timer = undefined;
  videoLogStore.set('running', false);
}

/**
 * Does not stop a running log: the timer goes on and fills the new array.
 */
export function clearVideoLog() {
  samples = [];
  show();
}

function show() {
  // Added up afresh from the samples that are kept, so one that was pushed out at the limit takes
  // its bytes with it.
  const transports = samples.flatMap(transportsOf);
  videoLogStore.set('samples', samples.length);
  videoLogStore.set(
    'bytes',
    transports.reduce((sum, { bytesOut, bytesIn }) => sum + bytesOut + bytesIn, 0),
  );
  videoLogStore.set('line', describeSample(samples));
}

/**
 * Turns a failed reading into undefined, so that one track or connection without statistics
 * doesn't lose the whole sample.
 */
const missing = () => undefined;

/** Some media clients tell only of single tracks. */
async function mergedTracks(tracks: Iterable<{ getRTCStatsReport(): Promise<RTCStatsReport | undefined> }>) {
  const reports = await Promise.all([...tracks].map((track) => track.getRTCStatsReport().catch(missing)));
  // Puts the id and entry pairs of all reports into one list. In the map built from it an id that
  // several tracks report stands once, with the last entry.
  const merged = reports.flatMap((report) => [...((report as Stats | undefined) ?? [])]);
  return merged.length > 0 ? (new Map(merged) as Stats) : undefined;
}

function remoteTracks(room: Room) {
  const publications = [...room.remoteParticipants.values()].flatMap((person) => [
    ...person.trackPublications.values(),
  ]);
  // An empty array disappears in `flatMap`, which leaves out publications that have no track at
  // present.
  return publications.flatMap(({ track }) => track ?? []);
}

/** By the id of its media track: whose voice or picture it is. */
function ownersOf(room: Room): Map<string, string> {
  return new Map(
    [...room.remoteParticipants.values()].flatMap(({ identity, trackPublications }) =>
      [...trackPublications.values()].flatMap(({ track, trackName }) => {
        const id = track?.mediaStreamTrack?.id;
        if (!id) return [];
        // A track named "clean-u1" gives "clean:u1", whoever publishes it; any other track gives
        // its publisher's identity.
        return [[id, trackName.startsWith('clean-') ? `clean:${trackName.slice(6)}` : identity] as const];
      }),
    ),
  );
}

async function sampleOnce() {
  const { main, student } = rooms();
  // `lastAt` is left alone, so the next sample with a room also covers this time, up to the
  // longest step.
  if (!main) return;
  const at = Date.now();
  const dt = Math.min(at - lastAt, LONGEST_STEP_MS);
  // Moved on before the first await. If statistics are slow and the next sample begins meanwhile,
  // it measures from here and no time is counted twice.
  lastAt = at;

  const notes: string[] = [];
  const read = async (source: Source, room: Room): Promise<Stats | undefined> => {
    const { publisher, subscriber } = connectionsOf(room);
    const connection = source === 'pub' ? publisher : subscriber;
    const stats = (await connection?.getStats()?.catch(missing)) as Stats | undefined;
    const type = source === 'pub' ? 'outbound-rtp' : 'inbound-rtp';
    // The connection's own statistics will do if they hold a stream in the wanted direction.
    // Otherwise the tracks are asked one by one, and a note such as "sub:track" records that; if
    // they give nothing either, the connection's statistics are returned as they are.
    if ([...(stats?.values() ?? [])].some((entry) => entry.type === type)) return stats;
    const local = [...room.localParticipant.trackPublications.values()].flatMap(({ track }) => track ?? []);
    const merged = await mergedTracks(source === 'pub' ? local : remoteTracks(room));
    if (merged) notes.push(`${source}:track`);
    return merged ?? stats;
  };
  const [pub, sub, sv] = await Promise.all([
    read('pub', main),
    read('sub', main),
    student ? read('sv', student) : undefined,
  ]);

  const owners = ownersOf(main);
  const own = [['pub', pub] as const, ['sub', sub] as const].flatMap(([source, stats]) =>
    stats ? [[source, stats] as const] : [],
  );
  // The streams of all three sources share one list and its costs. The transports stay apart: the
  // student view's goes into a field of its own, which is null without it.
  const all = sv ? [...own, ['sv', sv] as const] : own;
  const streams = all.flatMap(([source, stats]) => readStreams(source, stats, owners, growth));
  const cats = costsOf(streams);
  samples.push({
    t: at - startedAt,
    at,
    dt,
    streams,
    transport: readTransport(own, growth),
    studentTransport: sv ? readTransport([['sv', sv]], growth) : null,
    cats,
    statsSource: notes.join(','),
    motion: collabStore.getState().videoMotion,
    kbpsOut: kbpsOf(cats['video.out'] + cats['audio.out'], dt),
    kbpsIn: kbpsOf(cats['video.in'] + cats['audio.in'] + cats.studentView + cats.other, dt),
  });
  // One sample goes in and at most one comes out, so the array never grows past the limit and
  // loses its oldest first.
  if (samples.length > MOST_SAMPLES) samples.shift();
  show();
}

export const summarize = () => summarizeSamples(samples, startedAt);

export function buildReportHtml(): string {
  const { inviteCode, drawingName, localUserId, hostId, participants } = collabStore.getState();
  const room = {
    inviteCode: inviteCode ?? '',
    drawingName: drawingName ?? '',
    me: localUserId ?? '',
    host: hostId ?? '',
    participants: participants.length,
  };
  return buildReport(summarize(), room, samples);
}

/** Hands the report over as a file. */
export async function exportVideoLog(): Promise<'shared' | 'empty' | 'failed'> {
  if (samples.length === 0) return 'empty';
  try {
    // The time part "10:20:30.456Z" becomes "10-20-30": colons and dots turn into hyphens, and the
    // cut at 19 characters drops the milliseconds and the zone. It is UTC.
    const time = new Date().toISOString().replace(/[:.]/g, '-').slice(0, 19);
    const folder = (await VynFs.cacheDirectoryAsync()).replace(/\/+$/, '');
    const path = `${folder}/classvideo-log-${time}.html`;
    await VynFs.writeAsStringAsync(path, buildReportHtml());
    await shareFileNow(path, 'text/html', 'Class video data log');
    return 'shared';
  } catch (error) {
    // A failure in building, writing or sharing ends here, so the caller gets an answer and no
    // exception.
    console.warn('[video] data log not exported', error);
    return 'failed';
  }
}
