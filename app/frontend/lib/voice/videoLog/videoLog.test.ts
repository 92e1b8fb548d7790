/*
 * Feeds made-up connection statistics through the sample readers, then hands the resulting samples
 * to the summary and the HTML report. The expected figures follow from byte counters that are read
 * two seconds apart.
 */
import { expect, test } from 'vitest';
import type { StatsEntry } from '../videoStats';
import { buildReport } from './report';
import { costsOf, createGrowth, kbpsOf, readStreams, readTransport, type VideoLogSample } from './samples';
import { describeSample, summarizeSamples } from './summary';

const connection = (bytesSent: number) =>
  new Map<string, StatsEntry>([
    ['v', { type: 'outbound-rtp', kind: 'video', bytesSent, frameWidth: 240, frameHeight: 320, codecId: 'c' }],
    ['c', { type: 'codec', mimeType: 'video/VP8' }],
    ['t', { type: 'transport', bytesSent: bytesSent * 1.1, packetsSent: bytesSent / 1000 }],
  ]);

/** One sample every two seconds, of a video that has sent so many bytes by then. */
function record(...sent: number[]): VideoLogSample[] {
  // One growth serves the whole run, since each reading is measured against the one before; a
  // fresh one per sample would make every reading a first look.
  const growth = createGrowth();
  return sent.map((bytes, at) => {
    const streams = readStreams('pub', connection(bytes), new Map(), growth);
    const cats = costsOf(streams);
    return {
      t: at * 2000,
      at: at * 2000,
      dt: 2000,
      streams,
      transport: readTransport([['pub', connection(bytes)]], growth),
      studentTransport: null,
      cats,
      statsSource: '',
      motion: { mode: 'off', pct: 0 },
      kbpsOut: kbpsOf(cats['video.out'], 2000),
      kbpsIn: 0,
    };
  });
}

test('a first look costs nothing, and neither does a counter that begins anew', () => {
  // From 50,000 to 70,000 are 20,000 bytes: times 8, over 2000 ms, 80 kbps. The drop to 10,000
  // gives 0 and is the base for 30,000.
  expect(record(50_000, 70_000, 10_000, 30_000).map(({ kbpsOut }) => kbpsOut)).toEqual([0, 80, 0, 80]);
});

test('the rate per hour is that of the samples held', () => {
  const samples = record(0, 20_000, 40_000);
  const all = summarizeSamples(samples, 0);
  // Three samples of 2 s, and 40,000 video bytes times 1.1. The last sample alone holds 22,000
  // bytes in 2 s, or 39.6 MB an hour.
  expect(all).toMatchObject({ seconds: 6, transportOut: 44_000, codecs: ['out:VP8'] });
  // The first samples are gone, and their time with them.
  expect(describeSample(samples.slice(2))).toContain('total 0.02 MB (40 MB/h)');
});

test('no name breaks out of the report', () => {
  const samples = record(0, 20_000);
  const room = { inviteCode: 'CODE', drawingName: '</script><img src=x>', me: 'a', host: 'a', participants: 1 };
  const html = buildReport(summarizeSamples(samples, 0), room, samples);
  expect(html).not.toContain('<img');
  const data = html.match(/id="video-log">(.*)<\/script>/)![1];
  expect(JSON.parse(data).room).toEqual(room);
});
