/** One look at what a class costs: every stream of voice and video, and the connections under them. */
import { numberOf, type StatsEntry } from '../videoStats';

/**
 * The one list behind the Category type, the zeroed sums in costsOf and the rows of the summary
 * and the report; a name added here turns up in all of them.
 */
export const CATEGORIES = ['video.out', 'video.in', 'audio.out', 'audio.in', 'studentView', 'other'] as const;
export type Category = (typeof CATEGORIES)[number];
export type Costs = Record<Category, number>;

/** Entries of a connection's statistics, by id. */
export type Stats = ReadonlyMap<string, StatsEntry>;

export interface VideoLogStream {
  id: string;
  kind: 'audio' | 'video';
  dir: 'out' | 'in';
  /** Whose voice or picture it is. */
  who: string;
  cat: Category;
  /** These four grew so much since the last sample. */
  bytes: number;
  headerBytes: number;
  packets: number;
  retrans: number;
  /**
   * From here on the values are as the connection reports them now, not growth. Counters such as
   * nack, lost and freezes run on from sample to sample, so adding them up over samples would
   * count the same event again and again.
   */
  nack: number;
  pli: number;
  fir: number;
  width: number;
  height: number;
  fps: number;
  framesDropped: number;
  keyFrames: number;
  freezes: number;
  freezeSec: number;
  jitterMs: number;
  lost: number;
  codec: string;
  impl: string;
  targetKbps: number;
  limit: string;
  /**
   * Seconds so far, a running total like the counters above.
   */
  limitBandwidthSec: number;
  limitCpuSec: number;
}

export interface VideoLogTransport {
  bytesOut: number;
  bytesIn: number;
  packetsOut: number;
  packetsIn: number;
  rttMs: number;
  /**
   * The highest estimate among the connections, not their sum.
   */
  availOutKbps: number;
  /** The kinds of way that the data takes. */
  candidate: string;
}

export interface VideoLogSample {
  /** Milliseconds since the recording began. */
  t: number;
  at: number;
  /** Milliseconds since the sample before. */
  dt: number;
  streams: VideoLogStream[];
  transport: VideoLogTransport;
  /**
   * Kept apart from the class's own connections; transportsOf joins the two where the whole cost
   * is wanted.
   */
  studentTransport: VideoLogTransport | null;
  cats: Costs;
  statsSource: string;
  motion: { mode: string; pct: number };
  kbpsOut: number;
  kbpsIn: number;
}

const textOf = (value: unknown) => (typeof value === 'string' ? value : '');

/** Remembers counters, and tells by how much each has grown; a first look, or one that was reset, shows no growth. */
export function createGrowth() {
  const last = new Map<string, number>();
  return {
    of(id: string, field: string, value: unknown): number {
      // The field is part of the key, so one entry can have many counters followed side by side.
      const key = `${id}/${field}`;
      const now = numberOf(value);
      // Readings of 500, 800, 200 and 250 give 0, 300, 0 and 50: the first look compares with
      // itself, and after a reset counting goes on from the lower value.
      const before = last.get(key) ?? now;
      last.set(key, now);
      return Math.max(0, now - before);
    },
    // After this each counter's next look is a first one again and shows no growth.
    forget: () => last.clear(),
  };
}
export type Growth = ReturnType<typeof createGrowth>;

/** Which connection: the room's own two, or the one that shows what students see. */
export type Source = 'pub' | 'sub' | 'sv';

/**
 * Sound on the student view's connection goes to "other", so "studentView" holds video alone.
 */
function categoryOf(source: Source, kind: 'audio' | 'video', who: string): Category {
  if (source === 'sv') return kind === 'video' ? 'studentView' : 'other';
  return `${kind}.${who === 'me' ? 'out' : 'in'}`;
}

/**
 * Turns the RTP entries of one connection into streams. It moves the counters in growth forward,
 * so reading the same statistics twice shows no growth the second time.
 */
export function readStreams(
  source: Source,
  stats: Stats,
  owners: ReadonlyMap<string, string>,
  growth: Growth,
): VideoLogStream[] {
  const dir = source === 'pub' ? 'out' : 'in';
  // Completes the field names below: bytesSent and packetsSent on the sending side, bytesReceived
  // and packetsReceived on the others.
  const way = dir === 'out' ? 'Sent' : 'Received';
  return [...stats].flatMap(([entryId, entry]) => {
    if (entry.type !== (dir === 'out' ? 'outbound-rtp' : 'inbound-rtp')) return [];
    // Entry ids are unique only within one connection; the prefix keeps the counters of two
    // connections apart in growth.
    const id = `${source}:${entryId}`;
    const kind = entry.kind === 'audio' ? 'audio' : 'video';
    // Received tracks are matched to people by track identifier; one that owners does not list is
    // shown as "?".
    const received = source === 'sv' ? 'students-see' : (owners.get(textOf(entry.trackIdentifier)) ?? '?');
    const who = dir === 'out' ? 'me' : received;
    // An entry without these durations gets an empty object, so the reads below find nothing
    // instead of throwing.
    const limits = (entry.qualityLimitationDurations ?? {}) as Record<string, unknown>;
    const stream: VideoLogStream = {
      id,
      kind,
      dir,
      who,
      cat: categoryOf(source, kind, who),
      bytes: growth.of(id, 'bytes', entry[`bytes${way}`]),
      headerBytes: growth.of(id, 'headerBytes', entry[`headerBytes${way}`]),
      packets: growth.of(id, 'packets', entry[`packets${way}`]),
      retrans: growth.of(id, 'retrans', entry[`retransmittedBytes${way}`]),
      nack: numberOf(entry.nackCount),
      pli: numberOf(entry.pliCount),
      fir: numberOf(entry.firCount),
      width: numberOf(entry.frameWidth),
      height: numberOf(entry.frameHeight),
      fps: Math.round(numberOf(entry.framesPerSecond)),
      framesDropped: numberOf(entry.framesDropped),
      keyFrames: numberOf(dir === 'out' ? entry.keyFramesEncoded : entry.keyFramesDecoded),
      freezes: numberOf(entry.freezeCount),
      freezeSec: numberOf(entry.totalFreezesDuration),
      jitterMs: Math.round(numberOf(entry.jitter) * 1000),
      lost: numberOf(entry.packetsLost),
      codec: textOf(stats.get(textOf(entry.codecId))?.mimeType).replace(/^(audio|video)\//i, ''),
      impl: textOf(dir === 'out' ? entry.encoderImplementation : entry.decoderImplementation),
      targetKbps: Math.round(numberOf(entry.targetBitrate) / 1000),
      limit: textOf(entry.qualityLimitationReason),
      limitBandwidthSec: numberOf(limits.bandwidth),
      limitCpuSec: numberOf(limits.cpu),
    };
    return [stream];
  });
}

/**
 * Merges all given connections into one record: bytes and packets are added up, while round trip
 * and available rate keep the highest value.
 */
export function readTransport(reports: readonly (readonly [Source, Stats])[], growth: Growth): VideoLogTransport {
  const total = { bytesOut: 0, bytesIn: 0, packetsOut: 0, packetsIn: 0, rttMs: 0, availOutKbps: 0 };
  const ways: string[] = [];
  for (const [source, stats] of reports) {
    for (const [entryId, entry] of stats) {
      if (entry.type !== 'transport') continue;
      const id = `${source}:${entryId}`;
      total.bytesOut += growth.of(id, 'bytesOut', entry.bytesSent);
      total.bytesIn += growth.of(id, 'bytesIn', entry.bytesReceived);
      total.packetsOut += growth.of(id, 'packetsOut', entry.packetsSent);
      total.packetsIn += growth.of(id, 'packetsIn', entry.packetsReceived);
      // The path leads by ids from the transport to its selected pair and on to the local
      // candidate. Where a link is absent the rest yields undefined, and no kind is noted.
      const pair = stats.get(textOf(entry.selectedCandidatePairId));
      // The statistics give seconds: 0.045 becomes 45 ms.
      total.rttMs = Math.max(total.rttMs, Math.round(numberOf(pair?.currentRoundTripTime) * 1000));
      total.availOutKbps = Math.max(total.availOutKbps, Math.round(numberOf(pair?.availableOutgoingBitrate) / 1000));
      const way = textOf(stats.get(textOf(pair?.localCandidateId))?.candidateType);
      // Each kind is listed once, so two connections over "host" and "relay" read "host+relay".
      if (way && !ways.includes(way)) ways.push(way);
    }
  }
  return { ...total, candidate: ways.join('+') };
}

/**
 * Starts every category at 0, so one without streams still has a number. Headers count as cost;
 * retrans is not added, as the standard already counts those bytes within the bytes sent or
 * received.
 */
export function costsOf(streams: readonly VideoLogStream[]): Costs {
  const costs = Object.fromEntries(CATEGORIES.map((category) => [category, 0])) as Costs;
  for (const { cat, bytes, headerBytes } of streams) costs[cat] += bytes + headerBytes;
  return costs;
}

/**
 * Bits per millisecond equal kilobits per second: 25,000 bytes in 1000 ms give 200. The floor of 1
 * covers a sample with no time behind it.
 */
export const kbpsOf = (bytes: number, ms: number) => Math.round((bytes * 8) / Math.max(1, ms));

export const transportsOf = ({ transport, studentTransport }: VideoLogSample) =>
  studentTransport ? [transport, studentTransport] : [transport];
