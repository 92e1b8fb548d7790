/**
 * When and how every part of the handwritten name moves, worked out once: the paint is brushed on, a ring ripples where
 * the pen will touch down, the word is written, the pen flies off. Times in seconds, lengths in glyph units.
 */
import { clamp } from '#/native-package/clamp';
import { LOGIN_SPATTER } from './generated/loginSpatter';
import { LOGIN_WORD } from './generated/loginWord';
import { bandFrames } from './strokeTiming';

type Point = readonly number[];

const FIRST_PAUSE = 0.3;
const PASS_SPEED = 2000;
const PASS_PAUSE = 0.03;
const PAINT_PAUSE = 0.15;
/**
 * Units per second in the middle of a stroke; speedAt lowers it near the ends.
 */
const PEN_SPEED = 500;
/** The pen slows over this length at either end of a stroke. */
const PEN_EASE = 12;
const PEN_LIFT = 0.1;
/** The word grows in steps, as drawings on film do. */
const TICKS = 12;
const FRAMES_PER_TICK = 8;
/**
 * The ring begins this long before the pause after the paint is over, so the two overlap.
 */
const RING_LEAD = 0.5;
const RING_TIME = 0.9;
const EXIT_TIME = 0.5;
const EXIT_WAY = 700;
const DOT_RATE = 60;

const round = (value: number, digits: number) => Number(value.toFixed(digits));
const between = (a: Point, b: Point, part: number) => [a[0] + (b[0] - a[0]) * part, a[1] + (b[1] - a[1]) * part];

interface TimedStroke {
  length: number;
  start: number;
  end: number;
  /** Time at each of equal steps of its length, from its start on. */
  ts: number[];
}

/** Units per second, as a part of the pen's speed. */
function speedAt(s: number, length: number) {
  const c = clamp(Math.min(s / PEN_EASE, (length - s) / PEN_EASE), 0, 1);
  // Starts at 0.3 and is full after 12 units. At 6 units it is 0.3 + 0.7 × 0.707 = 0.79, or about
  // 397 units per second.
  return 0.3 + 0.7 * Math.sin((c * Math.PI) / 2);
}

function timeStroke(length: number, start: number): TimedStroke {
  // Steps of one unit or less, and at least 8, so that short strokes show the slowing too.
  const steps = Math.max(8, Math.ceil(length));
  const ts = [0];
  for (let j = 1; j <= steps; j++) {
    const [a, b] = [((j - 1) / steps) * length, (j / steps) * length];
    // The speed in the middle of a step stands for the whole step. The times count from the
    // stroke's start, which timeAt adds and arcAt takes off.
    ts.push(ts[j - 1] + (b - a) / (speedAt((a + b) / 2, length) * PEN_SPEED));
  }
  return { length, start, end: start + ts[steps], ts };
}

function timeAt({ length, start, end, ts }: TimedStroke, s: number) {
  const u = clamp(s / length, 0, 1) * (ts.length - 1);
  const j = Math.floor(u);
  // There is no entry after the last one, so the end is answered without looking for it.
  return j >= ts.length - 1 ? end : start + ts[j] + (ts[j + 1] - ts[j]) * (u - j);
}

/**
 * The reverse of timeAt: how much of the stroke is drawn at a time.
 */
function arcAt({ length, start, ts }: TimedStroke, time: number) {
  const steps = ts.length - 1;
  const since = time - start;
  if (since <= 0) return 0;
  if (since >= ts[steps]) return length;
  let low = 0;
  let high = steps;
  // Halves the range while ts[low] <= since < ts[high]. The two returns above make this true at
  // the outset, and it holds because the times only rise.
  while (high - low > 1) {
    const middle = (low + high) >> 1;
    if (ts[middle] <= since) low = middle;
    else high = middle;
  }
  // The whole steps passed and the part of the current one, turned back into a length.
  return ((low + (since - ts[low]) / (ts[high] - ts[low])) / steps) * length;
}

interface Line {
  points: Point[];
  /** Way to the end of each segment. */
  ends: number[];
}

/**
 * Expects an "M" first, "L" between points and one space between x and y.
 */
function readLine(d: string): Line {
  const points = d
    .slice(1)
    .split('L')
    .map((point) => point.split(' ').map(Number));
  const ends: number[] = [];
  for (let i = 1; i < points.length; i++) {
    ends.push((ends[i - 2] ?? 0) + Math.hypot(points[i][0] - points[i - 1][0], points[i][1] - points[i - 1][1]));
  }
  return { points, ends };
}

/**
 * For the points (0, 0), (3, 4), (3, 10) the ends are 5 and 11; s = 8 lies halfway along the
 * second segment, at (3, 7). A way outside the line stops at its nearer end.
 */
function pointOn({ points, ends }: Line, s: number): Point {
  const way = clamp(s, 0, ends[ends.length - 1]);
  const i = ends.findIndex((end) => end >= way);
  const start = ends[i - 1] ?? 0;
  return between(points[i], points[i + 1], ends[i] > start ? (way - start) / (ends[i] - start) : 0);
}

function paintTimes(start: number) {
  const { x, y, width, height, bbox, dabRadius, passes } = LOGIN_SPATTER;
  // From canvas to glyph units, so that the painted part is 6 percent wider than the word. With a
  // word of 1000 it runs from -30 to 1030, its middle at half the word's height.
  const k = (LOGIN_WORD.width * 1.06) / bbox.w;
  const box = {
    x: -0.03 * LOGIN_WORD.width - (bbox.x - x) * k,
    y: 0.5 * LOGIN_WORD.height - (bbox.y - y + bbox.h / 2) * k,
    w: width * k,
    h: height * k,
  };
  const bandWidth = dabRadius * 2 * Math.SQRT2 * k * 1.06;
  let cursor = start;
  const timed = passes.map(({ uri, gesture }) => {
    const way = gesture.map(([gx, gy]) => [box.x + (gx - x) * k, box.y + (gy - y) * k]);
    // A single dab has no length to brush along, so it gets a second point close by.
    if (way.length === 1) way.push([way[0][0] + 0.1, way[0][1]]);
    const { frames, dur } = bandFrames(way, PASS_SPEED * k, bandWidth);
    const pass = { uri, frames, start: cursor, end: cursor + dur };
    // The pause also follows the last pass and is therefore part of the end that is returned.
    cursor = pass.end + PASS_PAUSE;
    return pass;
  });
  return { spatter: { ...box, passes: timed }, end: cursor };
}

function strokeTimes(start: number): TimedStroke[] {
  let cursor = start;
  return LOGIN_WORD.strokes.map(({ len, lift }, i) => {
    // Without a lift the next stroke starts at the moment the last one ends. The first never
    // waits.
    if (lift && i > 0) cursor += PEN_LIFT;
    const stroke = timeStroke(len, cursor);
    cursor = stroke.end;
    return stroke;
  });
}

function pieceTimes(strokes: readonly TimedStroke[]) {
  return LOGIN_WORD.pieces.map(({ stroke: index, s0, len, w, d, region }) => {
    const stroke = strokes[index];
    const start = timeAt(stroke, s0);
    const end = timeAt(stroke, s0 + len);
    const hidden = len + 2;
    // 96 intervals per second, though the word grows only 12 times in that second: equal frames in
    // a row hold the picture still between two steps. Half a second gives 48.
    const last = Math.max(18, Math.ceil((end - start) * TICKS * FRAMES_PER_TICK));
    const frames = Array.from({ length: last + 1 }, (_, i) => {
      const time = start + ((end - start) * i) / last;
      // The steps follow the common clock and not the piece, so neighbouring pieces grow together:
      // 2.2 s falls back to 26 / 12 = 2.167. The small addend keeps a time that is on a step from
      // rounding to the one before. The last frame takes the true end, or a rest of the piece
      // could stay hidden.
      const tick = i === last ? end : clamp(Math.floor(time * TICKS + 0.000001) / TICKS, start, end);
      const shown = clamp(arcAt(stroke, tick) - s0, 0, len);
      // The two extra units are used up in proportion: with a length of 40 and half of it shown,
      // 42 - 20 × 42 / 40 = 21 remains.
      return Math.max(0, hidden - (shown * hidden) / len);
    });
    return { d, region, w, len, start, end, hidden, frames };
  });
}

/** Where the pen is at any time. */
function followPen(strokes: readonly TimedStroke[]) {
  // The lines of a stroke's pieces, in order. A stroke needs at least one piece, as its start and
  // end are read from them.
  const ways = strokes.map((_, index) =>
    LOGIN_WORD.pieces.filter(({ stroke }) => stroke === index).map(({ s0, d }) => ({ s0, line: readLine(d) })),
  );
  const startOf = (index: number) => pointOn(ways[index][0].line, 0);
  const endOf = (index: number) => {
    const { points } = ways[index][ways[index].length - 1].line;
    return points[points.length - 1];
  };
  const lastWay = ways[ways.length - 1];
  // The pen leaves in the direction of the last few points, which is steadier than that of the
  // final segment alone.
  const tail = lastWay[lastWay.length - 1].line.points.slice(-4);
  const lastPoint = tail[tail.length - 1];
  const [dx, dy] = [lastPoint[0] - tail[0][0], lastPoint[1] - tail[0][1]];
  // If those points coincide, dividing by 1 leaves the pen where it is.
  const length = Math.hypot(dx, dy) || 1;
  const writingEnd = strokes[strokes.length - 1].end;

  const penAt = (time: number): Point => {
    if (time <= strokes[0].start) return startOf(0);
    if (time >= writingEnd) {
      // Squared, so it speeds up: halfway through the exit it has gone 175 of the 700 units.
      const way = EXIT_WAY * Math.min(1, (time - writingEnd) / EXIT_TIME) ** 2;
      return [lastPoint[0] + (dx / length) * way, lastPoint[1] + (dy / length) * way];
    }
    // The first stroke that is not over yet. It may still lie ahead, while the pen is lifted.
    const index = strokes.findIndex(({ end }) => end >= time);
    const stroke = strokes[index];
    if (stroke.start <= time) {
      const s = arcAt(stroke, time);
      // The last piece that has begun. In a gap between two pieces pointOn holds the pen at the
      // end of the earlier one.
      const piece = ways[index].findLast(({ s0 }) => s0 <= s) ?? ways[index][0];
      return pointOn(piece.line, s - piece.s0);
    }
    // The index is at least 1 here, since times before the first stroke have been answered above.
    const before = strokes[index - 1].end;
    const part = stroke.start === before ? 1 : clamp((time - before) / (stroke.start - before), 0, 1);
    return between(endOf(index - 1), startOf(index), part);
  };
  return penAt;
}

function dotFrames(penAt: (time: number) => Point, writingStart: number, writingEnd: number, total: number) {
  // One frame more than the intervals, so that the first lies at 0 and the last exactly at the
  // total.
  const count = Math.ceil(total * DOT_RATE) + 1;
  const times = Array.from({ length: count }, (_, i) => (i / (count - 1)) * total);
  const points = times.map(penAt);
  return {
    cx: points.map(([x]) => round(x, 1)),
    cy: points.map(([, y]) => round(y, 1)),
    op: times.map((time) => {
      // Fully visible 0.05 s before the pen touches down.
      const fadeIn = clamp((time - (writingStart - 0.35)) / 0.3, 0, 1);
      // Fades from 0.3 to 0.5 s after the writing. EXIT_TIME is 0.5, so the last frame is just
      // dark; a shorter exit would cut the fade off.
      const fadeOut = clamp(1 - (time - writingEnd - 0.3) / 0.2, 0, 1);
      return round(fadeIn * fadeOut, 2);
    }),
  };
}

/** A circle about a point, as two halves. */
function ringD([x, y]: Point, radius: number) {
  const [left, right, middle, r] = [x - radius, x + radius, y, radius].map((value) => value.toFixed(1));
  return `M${left} ${middle}A${r} ${r} 0 1 0 ${right} ${middle}A${r} ${r} 0 1 0 ${left} ${middle}`;
}

function ringFrames(centre: Point, start: number) {
  const ripple = Array.from({ length: 12 }, (_, j) => j / 11);
  // Two ripples, one after the other, each growing from radius 2 to 18 while it fades from 0.85 to
  // 0.
  const twice = [...ripple, ...ripple];
  const opFrames = twice.map((u) => round((1 - u) * 0.85, 2));
  // The fade would begin at 0.85; this lets the ring start unseen.
  opFrames[0] = 0;
  opFrames[opFrames.length - 1] = 0;
  return { start, end: start + RING_TIME, dFrames: twice.map((u) => ringD(centre, 2 + 16 * u)), opFrames };
}

function buildTimeline() {
  const paint = paintTimes(FIRST_PAUSE);
  // Each phase takes its start from the one before, so a longer paint moves all that follows. Here
  // the ring starts 0.35 s before the paint's end and the writing 0.55 s after it.
  const ringStart = paint.end + PAINT_PAUSE - RING_LEAD;
  const writingStart = ringStart + RING_TIME;
  const strokes = strokeTimes(writingStart);
  const writingEnd = strokes[strokes.length - 1].end;
  const total = writingEnd + EXIT_TIME;
  const penAt = followPen(strokes);
  // At time 0 the pen waits at the start of the first stroke, so the ring has the same centre as
  // the first point of ink.
  const touchDown = penAt(0);
  const { spatter } = paint;
  // The view holds both word and paint. With a word 200 high and paint from -50 to 260, the top is
  // -52 and the height 264 + 52 = 316.
  const top = Math.min(-8, spatter.y - 2);
  return {
    spatter,
    pieces: pieceTimes(strokes),
    dot: dotFrames(penAt, writingStart, writingEnd, total),
    ring: ringFrames(touchDown, ringStart),
    ringD0: ringD(touchDown, 2),
    total,
    vb: {
      x: -22,
      y: top,
      w: LOGIN_WORD.width + 44,
      h: Math.max(LOGIN_WORD.height + 8, spatter.y + spatter.h + 4) - top,
    },
  };
}

/**
 * Runs on import. A word without strokes, or a last stroke without pieces, would throw there.
 */
export const SignatureTimeline = buildTimeline();
