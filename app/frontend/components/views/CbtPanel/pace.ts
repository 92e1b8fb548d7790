/** The time line of a sitting: bursts of activity share out the width, quiet stretches shrink to a break. */
import type { CbtMove, CbtResult } from '#/lib/cbt/records';
import { formatClock } from './cbtTexts';

const LEFT = 18;
const RIGHT_MARGIN = 6;
const BREAK = 28;
/**
 * A burst asks for this width even with one or two marks; from the fourth mark on, the room per
 * mark asks for more.
 */
const LEAST_BURST = 30;
const ROOM_PER_MARK = 10;
const LEAST_GAP = 20;
const LABEL_ROOM = 34;
export const PLOT = { left: LEFT, top: 8, bottom: 114 };

export interface Segment {
  kind: 'active' | 'idle';
  start: number;
  end: number;
  /** How many moves and answers it holds. */
  marks: number;
  /**
   * Both stay 0 until `place` fills them in.
   */
  x: number;
  width: number;
}

/** When each question was first and last answered. */
export function answerPoints({ startTime, corrections }: CbtResult): CbtMove[] {
  const start = Date.parse(startTime);
  // The key joins question and second, so an answer never changed counts once.
  const points = new Map<string, CbtMove>();
  for (const { index, firstAnsweredAt, answeredAt } of corrections ?? []) {
    for (const time of [firstAnsweredAt, answeredAt]) {
      const second = Math.round((Date.parse(time ?? '') - start) / 1000);
      // A missing or unreadable time gives NaN, which fails this comparison just as a time before
      // the start does.
      if (second >= 0) points.set(`${index}:${second}`, [index, second]);
    }
  }
  return [...points.values()].sort((a, b) => a[1] - b[1]);
}

/** `seconds` of all marks, ascending. */
function segmentsOf(seconds: readonly number[], end: number, gap: number): Segment[] {
  const segments: Segment[] = [];
  const add = (kind: Segment['kind'], start: number, until: number, marks = 0) =>
    segments.push({ kind, start, end: until, marks, x: 0, width: 0 });
  // Where the segments so far end. Each new one starts here, so they cover the time line without
  // holes.
  let cursor = 0;
  for (let first = 0; first < seconds.length; ) {
    let last = first;
    // Each mark is compared with its neighbour, not with the burst's first, so a burst may last
    // far longer than the gap.
    while (last + 1 < seconds.length && seconds[last + 1]! - seconds[last]! <= gap) last++;
    const begin = seconds[first]!;
    const isAfterBreak = begin - cursor > gap;
    if (isAfterBreak) add('idle', cursor, begin);
    // A burst of a single mark still lasts a second, which gives `xOf` a length to divide by.
    const until = Math.max(seconds[last]!, begin + 1);
    // A quiet stretch too short for a break goes to the burst after it: with a first mark at 50
    // and a gap of 108, the burst starts at 0.
    add('active', isAfterBreak ? begin : cursor, until, last - first + 1);
    cursor = until;
    first = last + 1;
  }
  if (segments.length === 0) add(end > gap ? 'idle' : 'active', 0, end);
  else if (end - cursor > gap) add('idle', cursor, end);
  else segments.at(-1)!.end = Math.max(cursor, end);
  return segments;
}

/** Gives each segment its place on a chart of this width. */
function place(segments: Segment[], width: number) {
  const active = segments.filter(({ kind }) => kind === 'active');
  const room = width - LEFT - RIGHT_MARGIN - BREAK * (segments.length - active.length);
  const sum = (values: number[]) => values.reduce((total, value) => total + value, 0);
  const asks = active.map(({ marks }) => Math.max(LEAST_BURST, ROOM_PER_MARK * marks));
  // Without breaks at width 356 the room is 332; 40 marks in one burst ask for 400, so the factor
  // is 0.83.
  const scale = Math.min(1, room / sum(asks));
  const spare = Math.max(0, room - scale * sum(asks));
  const duration = sum(active.map(({ start, end }) => end - start)) || 1;
  let x = LEFT;
  for (const segment of segments) {
    const own = active.indexOf(segment);
    // What the asks leave over is shared by duration. With room 304 and bursts of 100 and 6
    // seconds asking 30 each, 244 is spare: they get about 260 and 44.
    segment.width = own < 0 ? BREAK : asks[own]! * scale + (spare * (segment.end - segment.start)) / duration;
    segment.x = x;
    x += segment.width;
  }
}

interface TimeLabel {
  x: number;
  text: string;
  anchor: 'start' | 'middle' | 'end';
}

function labelsOf(segments: readonly Segment[], end: number, width: number): TimeLabel[] {
  const last: TimeLabel = { x: width - RIGHT_MARGIN, text: formatClock(end), anchor: 'end' };
  const starts = segments.filter(({ kind, start }) => kind === 'active' && start > 0);
  const labels: TimeLabel[] = [{ x: LEFT, text: '0:00', anchor: 'start' }];
  for (const { x, start } of starts) {
    // Distance counts from the last label kept, so bursts crowded behind it go without one.
    if (x - labels.at(-1)!.x > LABEL_ROOM) labels.push({ x, text: formatClock(start), anchor: 'middle' });
  }
  // The end is always told.
  if (last.x - labels.at(-1)!.x <= LABEL_ROOM) labels.pop();
  return [...labels, last];
}

export function layOutPace(
  moves: readonly CbtMove[],
  answers: readonly CbtMove[],
  { total, taken, n, width }: { total: number; taken: number; n: number; width: number },
) {
  const seconds = [...moves, ...answers].map(([, second]) => second).sort((a, b) => a - b);
  // Marks later than `taken` stretch the line, and an empty sitting still lasts a second.
  const end = Math.max(1, taken, seconds.at(-1) ?? 0);
  const segments = segmentsOf(seconds, end, Math.max(LEAST_GAP, 0.03 * total));
  // Changes the segments themselves, so it must run before `labelsOf` reads their places.
  place(segments, width);
  return {
    end,
    segments,
    labels: labelsOf(segments, end, width),
    xOf(second: number): number {
      // On a shared border the earlier segment is found, which gives the same x. A second past the
      // end is reckoned on from the last segment.
      const at = segments.find(({ start, end: until }) => start <= second && second <= until) ?? segments.at(-1)!;
      const length = at.end - at.start;
      return at.x + (length > 0 ? ((second - at.start) / length) * at.width : 0);
    },
    yOf(index: number): number {
      if (n <= 1) return (PLOT.top + PLOT.bottom) / 2;
      const held = Math.min(Math.max(0, index), n - 1);
      // The first question lies at the bottom: of ten, index 0 is at 114 and index 9 at 8.
      return PLOT.bottom - (held / (n - 1)) * (PLOT.bottom - PLOT.top);
    },
  };
}
