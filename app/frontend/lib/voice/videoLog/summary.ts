/*
 * Folds the recorded samples into totals, rates and peaks, and words them for people. What a
 * sample stores as growth is added up, while what it stores as a running counter is reduced to its
 * highest value. The one-line description takes its picture and rates from the last sample but its
 * total from all of them. Both views count the student view's connection through transportsOf.
 * Nothing is kept between calls, so a result covers just the samples handed in.
 */
import { CATEGORIES, type Costs, kbpsOf, transportsOf, type VideoLogSample, type VideoLogStream } from './samples';

/** What the network adds to each packet. */
const PACKET_BYTES = 28;

const sum = (values: readonly number[]) => values.reduce((total, value) => total + value, 0);
/**
 * Starts from 0, so an empty list gives 0 and not -Infinity.
 */
const most = (values: readonly number[]) => values.reduce((best, value) => Math.max(best, value), 0);
const distinct = (texts: readonly string[]) => [...new Set(texts.filter(Boolean))];
/**
 * Each sample weighs the same, however long it lasted.
 */
const average = (values: readonly number[]) => (values.length ? Math.round(sum(values) / values.length) : 0);

export type VideoLogSummary = ReturnType<typeof summarizeSamples>;

export function summarizeSamples(samples: readonly VideoLogSample[], startedAt: number) {
  const streams = samples.flatMap((sample) => sample.streams);
  const transports = samples.flatMap(transportsOf);
  // The sum of the gaps between samples, not the clock time since startedAt.
  const seconds = Math.round(sum(samples.map(({ dt }) => dt)) / 1000);
  const totals = Object.fromEntries(
    CATEGORIES.map((category) => [category, sum(samples.map(({ cats }) => cats[category]))]),
  ) as Costs;
  const [transportOut, transportIn] = [
    sum(transports.map(({ bytesOut }) => bytesOut)),
    sum(transports.map(({ bytesIn }) => bytesIn)),
  ];
  const packetsOut = sum(transports.map((transport) => transport.packetsOut));
  const packetsIn = sum(transports.map((transport) => transport.packetsIn));
  // Both directions of all connections. The overhead below is what the categories leave of this,
  // held at 0 or more.
  const transport = transportOut + transportIn;
  // 1,000,000 bytes in 1000 packets come to 1,028,000.
  const wireEstimate = transport + PACKET_BYTES * (packetsOut + packetsIn);
  // Megabytes per hour to two decimals: 100,000 bytes in 10 s are 36,000,000 an hour, which gives
  // 36. With no time recorded the rate is 0.
  const perHour = (bytes: number) => (seconds ? Math.round(((bytes / seconds) * 3600) / 10_000) / 100 : 0);

  const resolutions: Record<string, number> = {};
  for (const sample of samples) {
    const sizes = sample.streams.filter(({ kind, width }) => kind === 'video' && width > 0);
    // Two streams of equal size, rate and direction count once per sample, so a number tells in
    // how many samples a size was seen. The frame rate is part of the key: the same size at 15 and
    // at 2 fps makes two entries.
    for (const size of distinct(sizes.map(({ dir, width, height, fps }) => `${dir} ${width}×${height}@${fps}`))) {
      resolutions[size] = (resolutions[size] ?? 0) + 1;
    }
  }
  // Meant for running counters, where the highest reading already holds the earlier ones. With
  // several streams it gives the worst single one, not their sum.
  const of = (chosen: (stream: VideoLogStream) => boolean, read: (stream: VideoLogStream) => number) =>
    Math.round(most(streams.filter(chosen).map(read)));
  const isSentVideo = ({ cat }: VideoLogStream) => cat === 'video.out';
  const isReceived = ({ dir }: VideoLogStream) => dir === 'in';
  const rates = { out: samples.map(({ kbpsOut }) => kbpsOut), in: samples.map(({ kbpsIn }) => kbpsIn) };
  // Only their time is used, for calmSeconds.
  const calm = samples.filter(({ motion }) => motion.mode === 'calm');

  return {
    startedAt,
    seconds,
    samples: samples.length,
    /** Of the picture itself none are kept. */
    frames: 0,
    totals,
    transportOut,
    transportIn,
    packetsOut,
    packetsIn,
    overhead: Math.max(0, transport - sum(Object.values(totals))),
    wireEstimate,
    mbPerHour: {
      ...(Object.fromEntries(CATEGORIES.map((category) => [category, perHour(totals[category])])) as Costs),
      transport: perHour(transport),
      wire: perHour(wireEstimate),
    },
    peakKbpsOut: most(rates.out),
    peakKbpsIn: most(rates.in),
    avgKbpsOut: average(rates.out),
    avgKbpsIn: average(rates.in),
    limitBandwidthSec: of(isSentVideo, ({ limitBandwidthSec }) => limitBandwidthSec),
    limitCpuSec: of(isSentVideo, ({ limitCpuSec }) => limitCpuSec),
    codecs: distinct(streams.map(({ dir, codec, impl }) => codec && `${dir}:${codec}${impl ? ` (${impl})` : ''}`)),
    candidates: distinct(transports.map(({ candidate }) => candidate)),
    rttMs: most(transports.map(({ rttMs }) => rttMs)),
    freezes: of(isReceived, ({ freezes }) => freezes),
    lost: of(isReceived, ({ lost }) => lost),
    resolutions,
    calmSeconds: Math.round(sum(calm.map(({ dt }) => dt)) / 1000),
  };
}

export function fmtMb(bytes: number): string {
  const megabytes = bytes / 1_000_000;
  // Below 10 MB two decimals are shown: 3,456,000 bytes read "3.46 MB", 12,300,000 read "12 MB".
  return `${megabytes.toFixed(megabytes < 10 ? 2 : 0)} MB`;
}

export function fmtT(ms: number): string {
  const seconds = Math.floor(ms / 1000);
  // Minutes run on past the hour: 65,000 ms read "01:05" and 3,725,000 ms read "62:05".
  return [Math.floor(seconds / 60), seconds % 60].map((part) => String(part).padStart(2, '0')).join(':');
}

/** The last sample in one line; the rate per hour is that of all that are held. */
export function describeSample(samples: readonly VideoLogSample[]): string {
  const sample = samples.at(-1);
  if (!sample) return '';
  const { t, dt, streams, cats, transport, motion } = sample;
  // Rates cover the time of the last sample alone.
  const kbps = (bytes: number) => kbpsOf(bytes, dt);
  const first = (category: string) => streams.find(({ cat }) => cat === category);
  const [sent, received] = [first('video.out'), first('video.in')];
  const size = ({ width, height, fps }: VideoLogStream) => `${width}×${height} ${fps}fps`;
  const total = sum(samples.flatMap(transportsOf).map(({ bytesOut, bytesIn }) => bytesOut + bytesIn));
  // In seconds. The hourly figure divides by at least 1, so a very short recording is not blown
  // up.
  const held = sum(samples.map((one) => one.dt)) / 1000;
  // Stays undefined when no video is sent, and the line then shows a dash. Empty parts are dropped
  // before joining.
  const out = sent && [
    `${size(sent)} ${kbps(cats['video.out'])}kbps`,
    sent.limit && sent.limit !== 'none' ? `${sent.limit}-limited` : '',
    motion.mode === 'off' ? '' : `${motion.mode} m=${motion.pct}%`,
    sent.codec,
  ];
  // The transport part shows the last sample's own connections without the student view's, while
  // the total includes both.
  return [
    `+${fmtT(t)} out ${out?.filter(Boolean).join(' ') ?? '—'}`,
    `in ${received ? `${size(received)} ${kbps(cats['video.in'])}kbps` : '—'}`,
    ...(first('studentView') ? [`students-see ${kbps(cats.studentView)}kbps`] : []),
    `audio ↑${kbps(cats['audio.out'])} ↓${kbps(cats['audio.in'])}`,
    `transport ↑${kbps(transport.bytesOut)} ↓${kbps(transport.bytesIn)} rtt ${transport.rttMs}ms ${transport.candidate}`,
    `total ${fmtMb(total)} (${fmtMb((total / Math.max(1, held)) * 3600)}/h)`,
  ].join(' | ');
}
