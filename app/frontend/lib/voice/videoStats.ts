/** What a video track costs and shows, from the statistics that the connection keeps. */

export interface VideoFrameInfo {
  width: number;
  height: number;
  fps: number;
  /** Why the encoder holds back; of a sent track only. */
  limit?: string;
}

/** One entry of a connection's statistics; every field may be missing. */
export type StatsEntry = Record<string, unknown> & { type?: string; kind?: string };

export const numberOf = (value: unknown): number => (typeof value === 'number' && Number.isFinite(value) ? value : 0);

function readVideoStats(entries: Iterable<StatsEntry>, direction: 'in' | 'out') {
  const type = direction === 'out' ? 'outbound-rtp' : 'inbound-rtp';
  const streams = [...entries].filter((entry) => entry.type === type && entry.kind === 'video');
  const sum = (field: string) => streams.reduce((total, entry) => total + numberOf(entry[field]), 0);
  const widest = streams.reduce<StatsEntry | undefined>(
    (best, entry) => (numberOf(entry.frameWidth) > numberOf(best?.frameWidth) ? entry : best),
    streams[0],
  );
  const limit = streams.findLast((entry) => entry.qualityLimitationReason)?.qualityLimitationReason;
  const info: VideoFrameInfo = {
    width: numberOf(widest?.frameWidth),
    height: numberOf(widest?.frameHeight),
    fps: Math.round(Math.max(0, ...streams.map((entry) => numberOf(entry.framesPerSecond)))),
    ...(direction === 'out' && limit !== undefined && { limit: String(limit) }),
  };
  return { bytes: sum(direction === 'out' ? 'bytesSent' : 'bytesReceived'), info };
}

const SAMPLE_MS = 2000;

interface Measured {
  getRTCStatsReport(): Promise<RTCStatsReport | undefined>;
}

type Sample = { kbps: number; bytes: number; direction: 'in' | 'out'; info: VideoFrameInfo };

/** Measures one track every two seconds, and adds up what it has cost. */
export function createVideoMeter(
  /** Null ends the measuring. */
  source: () => { track: Measured; direction: 'in' | 'out' } | null,
  report: (sample: Sample) => void,
  onStop: (bytes: number) => void,
) {
  let timer: ReturnType<typeof setInterval> | null = null;
  let total = 0;
  let last: { bytes: number; at: number } | null = null;

  const stop = () => {
    if (!timer) return;
    clearInterval(timer);
    timer = null;
    onStop(total);
  };
  async function sample() {
    const measured = source();
    if (!measured) return stop();
    const stats = await measured.track.getRTCStatsReport().catch(() => undefined);
    if (!stats || !timer) return;
    const { direction } = measured;
    const { bytes, info } = readVideoStats(stats.values(), direction);
    const at = Date.now();
    // A new track counts from the beginning.
    if (last && bytes >= last.bytes && at > last.at) {
      const grown = bytes - last.bytes;
      total += grown;
      report({ kbps: Math.round((grown * 8) / (at - last.at)), bytes: total, direction, info });
    }
    last = { bytes, at };
  }
  return {
    start() {
      if (!source()) return stop();
      if (timer) return;
      last = null;
      total = 0;
      timer = setInterval(() => void sample(), SAMPLE_MS);
    },
    stop,
  };
}
