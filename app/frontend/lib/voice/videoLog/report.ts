/** The whole recording as one page that opens anywhere. */
import { CATEGORIES, kbpsOf, type VideoLogSample } from './samples';
import { fmtMb, fmtT, type VideoLogSummary } from './summary';

export interface VideoLogRoom {
  inviteCode: string;
  drawingName: string;
  me: string;
  host: string;
  participants: number;
}

const ESCAPES: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' };
/**
 * One pass over the text, so the ampersand of an inserted entity is not escaped again: "<" becomes
 * "&lt;" and not "&amp;lt;".
 */
const escaped = (text: unknown) => String(text).replace(/[&<>"]/g, (character) => ESCAPES[character]);

const card = (...content: string[]) => `<section>${content.join('\n')}</section>`;
/**
 * Cells go in as markup, which is what lets costs pass bold ones. Free text has to go through
 * escaped first, as facts does for both its columns.
 */
const row = (...cells: (string | number)[]) => `<tr>${cells.map((cell) => `<td>${cell}</td>`).join('')}</tr>`;
const table = (...rows: string[]) => `<table>${rows.join('\n')}</table>`;
const facts = (entries: readonly (readonly [string, unknown])[]) =>
  table(...entries.map(([key, value]) => row(escaped(key), escaped(value))));
const bold = (text: string) => `<b>${text}</b>`;

/**
 * Every column but the first is right-aligned with digits of equal width, so that figures line up
 * from row to row.
 */
const STYLE = `body{font:14px/1.5 system-ui,sans-serif;margin:24px auto;max-width:960px;padding:0 16px;color:#1d2125;background:#f3f4f1}
section{background:#fff;border:1px solid #dcdfd8;border-radius:8px;padding:12px 16px;margin:12px 0;overflow-x:auto}
table{border-collapse:collapse;width:100%}td,th{padding:4px 10px 4px 0;text-align:left;vertical-align:top}
td:not(:first-child),th:not(:first-child){text-align:right;font-variant-numeric:tabular-nums}`;

/**
 * Sets the cost of each category against the bytes that the connections themselves counted. The
 * wire row adds the estimate per packet on top, so it is larger than the transport total once
 * there are packets.
 */
function costs(summary: VideoLogSummary): string {
  const { totals, transportOut, transportIn, packetsOut, packetsIn, overhead, wireEstimate, mbPerHour } = summary;
  const transport = transportOut + transportIn;
  // 250 bytes of 1000 give 25%; with no transport bytes at all it is 0% and not a division by
  // zero.
  const share = (bytes: number) => `${transport ? Math.round((bytes / transport) * 100) : 0}%`;
  return table(
    `<tr>${['category', 'bytes', 'rate', 'of transport'].map((name) => `<th>${name}</th>`).join('')}</tr>`,
    ...CATEGORIES.map((name) => row(name, fmtMb(totals[name]), `${mbPerHour[name]} MB/h`, share(totals[name]))),
    row(
      `${bold('transport total')} (RTP payload + headers + RTCP)`,
      bold(fmtMb(transport)),
      bold(`${mbPerHour.transport} MB/h`),
      '100%',
    ),
    row(`↑ ${fmtMb(transportOut)} · ↓ ${fmtMb(transportIn)} · ${packetsOut + packetsIn} packets`),
    row('unaccounted overhead (RTCP, probes, DTLS)', fmtMb(overhead)),
    row(
      `${bold('wire estimate')} (+28 B UDP/IP per packet — what a data plan bills)`,
      bold(fmtMb(wireEstimate)),
      bold(`${mbPerHour.wire} MB/h`),
    ),
  );
}

/**
 * Draws samples at equal distances by their position in the list, not by their time. Two are the
 * least it can draw, since x divides by the length minus one.
 */
function chart(samples: readonly VideoLogSample[], summary: VideoLogSummary): string {
  if (samples.length < 2) return '';
  // Both lines share this scale, so they can be compared. The floor of 1 keeps a silent recording
  // from dividing by zero.
  const peak = Math.max(1, summary.peakKbpsOut, summary.peakKbpsIn);
  const line = (color: string, read: (sample: VideoLogSample) => number) => {
    const points = samples.map((sample, at) => {
      // The second of four samples lands at 1 / 3 × 900 = 300. SVG counts y downwards, hence the
      // 160 minus: half the peak is drawn at 80, the peak itself at 0.
      const x = (at / (samples.length - 1)) * 900;
      return `${x.toFixed(1)},${(160 - (read(sample) / peak) * 160).toFixed(1)}`;
    });
    return `<polyline fill="none" stroke="${color}" stroke-width="1.5" points="${points.join(' ')}"/>`;
  };
  return `<svg viewBox="0 0 900 160" width="100%" height="160" preserveAspectRatio="none">
${line('green', ({ kbpsOut }) => kbpsOut)}
${line('blue', ({ kbpsIn }) => kbpsIn)}
<text x="4" y="12" font-size="11">peak ${peak} kbps · green = out · blue = in</text></svg>`;
}

/**
 * One table row per sample. The order of the cells has to match ROW_NOTE, which is the only legend
 * they have.
 */
function sampleRow({ t, dt, kbpsOut, kbpsIn, streams, cats, transport, motion }: VideoLogSample): string {
  // Only the first stream of a category is described, even where a sample holds several.
  const first = (category: string) => streams.find(({ cat }) => cat === category);
  const [sent, received] = [first('video.out'), first('video.in')];
  // Without an argument it describes the received video. Passing undefined would do that too, so
  // the cell for sent video tests sent before it calls this.
  const size = (stream = received) => (stream ? `${stream.width}×${stream.height}@${stream.fps}` : '');
  return row(
    fmtT(t),
    kbpsOut,
    kbpsIn,
    (sent ? `${size(sent)} ${escaped(sent.limit)}` : '') +
      (motion.mode === 'off' ? '' : ` · ${motion.mode} ${motion.pct}%`),
    size(),
    `${kbpsOf(cats['audio.out'], dt)}/${kbpsOf(cats['audio.in'], dt)}`,
    `${kbpsOf(transport.bytesOut, dt)}/${kbpsOf(transport.bytesIn, dt)}`,
    transport.rttMs,
    escaped(transport.candidate),
  );
}

/**
 * Names the cells of sampleRow in their order; change both together.
 */
const ROW_NOTE =
  'rows — time · kbps out · kbps in · video out (+ calm mode · motion %) · video in · audio ↑/↓ kbps · transport ↑/↓ kbps · rtt ms · candidate';

/**
 * Style, chart and data are all written into the page, so it loads nothing else. The samples
 * appear twice: as table rows to read, and as JSON in the last script element for a program to
 * take out again.
 */
export function buildReport(summary: VideoLogSummary, room: VideoLogRoom, samples: readonly VideoLogSample[]): string {
  const sizes = Object.entries(summary.resolutions).map(([size, count]) => `${size} ×${count}`);
  // An empty list shows a dash instead of an empty cell.
  const listed = (texts: readonly string[]) => texts.join(', ') || '—';
  // Nothing in a name may end the block.
  const data = JSON.stringify({ summary, room, samples }).replaceAll('<', '\\u003c');
  return `<!doctype html>
<html lang="en"><head><meta charset="utf-8"><meta name="viewport" content="width=device-width">
<title>Class video data log</title><style>${STYLE}</style></head><body>
<h1>Class video data log</h1>
${card(
  facts([
    ['room', `${room.drawingName} · code ${room.inviteCode}`],
    ['me', room.me],
    ['role', room.host === room.me ? 'host' : 'participant'],
    ['platform', 'android'],
    ['started', new Date(summary.startedAt).toISOString()],
    ['duration', `${summary.seconds} s`],
    ['samples', summary.samples],
    ['frames', summary.frames],
  ]),
)}
<h2>Where the bytes went</h2>
${card(costs(summary))}
<h2>Quality</h2>
${card(
  facts([
    ['avg / peak kbps out', `${summary.avgKbpsOut} / ${summary.peakKbpsOut}`],
    ['avg / peak kbps in', `${summary.avgKbpsIn} / ${summary.peakKbpsIn}`],
    ['encoder limited (bandwidth / cpu)', `${summary.limitBandwidthSec} s / ${summary.limitCpuSec} s`],
    ['codecs', listed(summary.codecs)],
    ['frame sizes seen (samples)', listed(sizes)],
    ['calm mode (2 fps) time', `${summary.calmSeconds} s of ${summary.seconds}`],
    ['ICE candidate', listed(summary.candidates)],
    ['worst RTT', `${summary.rttMs} ms`],
    ['receive freezes / packets lost', `${summary.freezes} / ${summary.lost}`],
  ]),
  chart(samples, summary),
)}
<h2>Every sample</h2>
${card(`<details><summary>${samples.length} ${ROW_NOTE}</summary>${table(...samples.map(sampleRow))}</details>`)}
<script type="application/json" id="video-log">${data}</script>
</body></html>`;
}
