/** Paints a band of spatter in five sweeps of a dripping brush, each a picture of its own. */
import { crc32, deflateSync } from 'node:zlib';

/**
 * One scale, 900 / 1150.22, serves both directions, so `py` has to follow from the height: 296.3 ×
 * 0.7825 is about 232.
 */
const frame = { x: 620.79, y: 1988.57, width: 1150.22, height: 296.3, px: 900, py: 232 };
const marks = { x: 640, y: 1989.8, w: 1105.5, h: 269.7 };
/**
 * Must stay `#` and six hex digits, as `png` cuts it by position.
 */
const color = '#f35700';
const dabRadius = 60;

/** The ends of each sweep, its number of points, how far it swings to either side and how far it arches upwards. */
const sweeps = [
  { from: [765.2, 2068.6], to: [1455.1, 2069.8], points: 24, swing: 12, arch: 0, seed: 11 },
  { from: [1425.2, 2070.7], to: [700.8, 2182], points: 24, swing: 26, arch: 0, seed: 23 },
  { from: [706.3, 2174], to: [1541.3, 2179.5], points: 28, swing: 14, arch: 8, seed: 37 },
  { from: [1516.2, 2178.1], to: [756.2, 2165], points: 25, swing: 10, arch: 76, seed: 41 },
  { from: [795, 2159.8], to: [1691, 2204.9], points: 30, swing: 14, arch: 44, seed: 59 },
];

export function buildSpatter() {
  const { x, y, width, height, px, py } = frame;
  const passes = sweeps.map((sweep) => {
    // Each sweep has its own sequence, so a change to one leaves the pictures of the others as
    // they are.
    const random = randomFrom(sweep.seed);
    const gesture = gestureOf(sweep);
    return { uri: `data:image/png;base64,${png(paint(gesture, random)).toString('base64')}`, gesture };
  });
  return { x, y, width, height, px, py, color, dabRadius, passes, bbox: marks };
}

function randomFrom(seed) {
  let state = seed;
  return () => {
    state = (state + 0x6d2b79f5) | 0;
    // `Math.imul` keeps the low 32 bits that a plain product would round away; dividing the
    // unsigned result by 2 ** 32 gives 0 up to, but not including, 1.
    let t = Math.imul(state ^ (state >>> 15), 1 | state);
    t = (t + Math.imul(t ^ (t >>> 7), 61 | t)) ^ t;
    return ((t ^ (t >>> 14)) >>> 0) / 4294967296;
  };
}

function gestureOf({ from, to, points, swing, arch, seed }) {
  return Array.from({ length: points }, (_, i) => {
    const t = i / (points - 1);
    // At rest at both ends, as a hand is.
    const way = t - Math.sin(2 * Math.PI * t) / 22;
    // The outer sine is 0 at both ends, so a sweep begins and finishes on `from` and `to`. y grows
    // downwards, so subtracting `arch` lifts the middle.
    const sway = Math.sin(Math.PI * t) * (swing * Math.sin(2 * Math.PI * (1.6 * t + seed / 7)) - arch);
    return [from[0] + (to[0] - from[0]) * way, from[1] + (to[1] - from[1]) * way + sway].map((value) =>
      Number(value.toFixed(1)),
    );
  });
}

/** How much paint lies on each pixel, 0 to 1. */
function paint(gesture, random) {
  const { px, py } = frame;
  const scale = px / frame.width;
  const cover = new Float32Array(px * py);
  // `1 - random()` is never 0, so the logarithm stays finite.
  const normal = () => Math.sqrt(-2 * Math.log(1 - random())) * Math.cos(2 * Math.PI * random());

  /** A drop that is a little longer along its flight. */
  function drop(x, y, radius, angle, stretch) {
    // A drop that would cross the border is left out whole; the check takes its full length in
    // every direction.
    if (x - radius * stretch < marks.x || x + radius * stretch > marks.x + marks.w) return;
    if (y - radius * stretch < marks.y || y + radius * stretch > marks.y + marks.h) return;
    const [cx, cy, r] = [(x - frame.x) * scale, (y - frame.y) * scale, radius * scale];
    const reach = Math.ceil(r * stretch * 1.3 + 1);
    const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
    // 3 or 5 bumps: a whole number, so the outline closes where the angle jumps from π to −π.
    const [bumps, phase] = [3 + 2 * Math.floor(random() * 2), random() * 7];
    for (let row = Math.max(0, Math.floor(cy) - reach); row <= Math.min(py - 1, cy + reach); row++) {
      for (let column = Math.max(0, Math.floor(cx) - reach); column <= Math.min(px - 1, cx + reach); column++) {
        const [dx, dy] = [column + 0.5 - cx, row + 0.5 - cy];
        // The pixel in the drop's own axes; dividing by `stretch` lets the ellipse be measured
        // like a circle.
        const [along, across] = [(dx * cos + dy * sin) / stretch, dy * cos - dx * sin];
        const edge = r * (1 + 0.07 * Math.sin(bumps * Math.atan2(across, along) + phase));
        // The edge fades over one pixel: a centre right on it gets 0.5.
        const part = Math.min(1, Math.max(0, edge - Math.hypot(along, across) + 0.5));
        const at = row * px + column;
        // The larger cover wins instead of the sum, so overlapping drops stay within 1.
        cover[at] = Math.max(cover[at], part);
      }
    }
  }

  for (let i = 1; i < gesture.length; i++) {
    const [a, b] = [gesture[i - 1], gesture[i]];
    const angle = Math.atan2(b[1] - a[1], b[0] - a[0]);
    const dabs = Math.max(1, Math.round(Math.hypot(b[0] - a[0], b[1] - a[1]) / 5));
    for (let k = 0; k < dabs; k++) {
      const t = (k + random()) / dabs;
      const [x, y] = [a[0] + (b[0] - a[0]) * t, a[1] + (b[1] - a[1]) * t];
      for (let n = 0; n < 15; n++) {
        // Half a normal curve: drops lie thickest near the brush, and none starts beyond 57.6
        // units.
        const away = Math.min(dabRadius * 0.96, Math.abs(normal()) * dabRadius * 0.5);
        const turn = random() * 2 * Math.PI;
        // Heavy drops fall near the brush, fine ones fly.
        const radius = 0.7 + 1.1 * random() + 6 * random() ** 9 * (1.4 - away / dabRadius);
        drop(x + Math.cos(turn) * away, y + Math.sin(turn) * away, radius, angle, 1 + random() ** 2 * 0.8);
      }
    }
  }
  return cover;
}

function chunk(type, data) {
  const body = Buffer.concat([Buffer.from(type, 'latin1'), data]);
  // Length, body, checksum: the length counts the data alone, the checksum covers type and data.
  const out = Buffer.alloc(body.length + 8);
  out.writeUInt32BE(data.length, 0);
  body.copy(out, 4);
  out.writeUInt32BE(crc32(body), body.length + 4);
  return out;
}

/** The paint's colour throughout, its cover as alpha in 16 steps. */
function png(cover) {
  const { px, py } = frame;
  const channels = [1, 3, 5].map((at) => Number.parseInt(color.slice(at, at + 2), 16));
  // Each row starts with a filter byte, left at 0 for no filter; hence the extra 1 here and in
  // `at`.
  const rows = Buffer.alloc((px * 4 + 1) * py);
  for (let row = 0; row < py; row++) {
    for (let column = 0; column < px; column++) {
      const at = row * (px * 4 + 1) + 1 + column * 4;
      // 15 × 17 = 255, so the steps span the whole range: cover 0.5 becomes 8 × 17 = 136.
      const alpha = Math.round(cover[row * px + column] * 15) * 17;
      if (alpha) rows.set([...channels, alpha], at);
    }
  }
  const header = Buffer.alloc(13);
  header.writeUInt32BE(px, 0);
  header.writeUInt32BE(py, 4);
  header.set([8, 6], 8);
  return Buffer.concat([
    Buffer.from([137, 80, 78, 71, 13, 10, 26, 10]),
    chunk('IHDR', header),
    chunk('IDAT', deflateSync(rows, { level: 9 })),
    chunk('IEND', Buffer.alloc(0)),
  ]);
}
