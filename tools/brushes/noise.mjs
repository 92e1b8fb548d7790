/** Numbers that look random and are the same at each build. */
export function dice(seed) {
  let state = seed >>> 0;
  return () => {
    state = (state + 0x6d2b79f5) >>> 0;
    let t = Math.imul(state ^ (state >>> 15), 1 | state);
    t = (t + Math.imul(t ^ (t >>> 7), 61 | t)) ^ t;
    return ((t ^ (t >>> 14)) >>> 0) / 2 ** 32;
  };
}

const smooth = (t) => t * t * (3 - 2 * t);
export const clamp = (value) => Math.min(1, Math.max(0, value));
/** 0 below `low`, 1 above `high`, soft between. */
export const rise = (low, high, value) => smooth(clamp((value - low) / (high - low)));

/** Cloudy noise over 0 to 1 that repeats at 1; `cells` per side, each octave twice as fine and half as strong. */
export function clouds(seed, cells, octaves = 1, stretch = 1) {
  const grids = [];
  for (let octave = 0; octave < octaves; octave++) {
    const roll = dice(seed + octave * 101);
    const wide = Math.max(1, Math.round((cells * 2 ** octave) / stretch));
    const high = cells * 2 ** octave;
    grids.push({ wide, high, values: Float32Array.from({ length: wide * high }, roll) });
  }
  const total = 2 - 2 ** (1 - octaves);
  return (u, v) => {
    let sum = 0;
    for (let octave = 0; octave < octaves; octave++) {
      const { wide, high, values } = grids[octave];
      const x = (u - Math.floor(u)) * wide;
      const y = (v - Math.floor(v)) * high;
      const x0 = Math.floor(x);
      const y0 = Math.floor(y);
      const s = smooth(x - x0);
      const t = smooth(y - y0);
      const at = (i, j) => values[(j % high) * wide + (i % wide)];
      const top = at(x0, y0) * (1 - s) + at(x0 + 1, y0) * s;
      const bottom = at(x0, y0 + 1) * (1 - s) + at(x0 + 1, y0 + 1) * s;
      sum += (top * (1 - t) + bottom * t) * 2 ** -octave;
    }
    return sum / total;
  };
}

/** Samples a picture function of (u, v), both from 0 to 1. */
export function picture(size, draw) {
  const values = new Float32Array(size * size);
  for (let y = 0; y < size; y++) {
    for (let x = 0; x < size; x++) values[y * size + x] = draw((x + 0.5) / size, (y + 0.5) / size);
  }
  return values;
}

/** Softened by a bell as wide and high as `sx` and `sy` say; the ends of the picture meet. */
function soften(values, size, sx, sy) {
  const blur = (from, sigma, stepIn, stepAcross) => {
    const room = Math.ceil(3 * sigma);
    const bell = Array.from({ length: 2 * room + 1 }, (_, i) => Math.exp(-((i - room) ** 2) / (2 * sigma * sigma)));
    const whole = bell.reduce((sum, part) => sum + part, 0);
    const out = new Float32Array(size * size);
    for (let row = 0; row < size; row++) {
      for (let i = 0; i < size; i++) {
        let sum = 0;
        for (let k = -room; k <= room; k++) {
          sum += bell[k + room] * from[row * stepAcross + ((i + k + 8 * size) % size) * stepIn];
        }
        out[row * stepAcross + i * stepIn] = sum / whole;
      }
    }
    return out;
  };
  return blur(blur(values, sx, 1, size), sy, size, 1);
}

/** White noise, softened, and always as strong. */
function softened(seed, size, sx, sy) {
  const roll = dice(seed);
  const noise = Float32Array.from({ length: size * size }, () => roll() - 0.5);
  const values = soften(noise, size, sx, sy);
  const spread = Math.sqrt(values.reduce((sum, value) => sum + value * value, 0) / values.length);
  return values.map((value) => value / spread);
}

/** The same hills and pits with all heights from 0 to 1 equally frequent. */
export function evenly(values) {
  const order = Uint32Array.from(values, (_, i) => i).sort((a, b) => values[a] - values[b]);
  const heights = new Float32Array(values.length);
  order.forEach((at, rank) => {
    heights[at] = rank / (order.length - 1);
  });
  return heights;
}

/**
 * An endless sheet of paper as heights, all of them equally frequent from 0 to 1: so a touch that reaches a third of the
 * way down colours a third of it. `hills`: rows of how large (or how wide and how high) and how strong. Places as large as
 * `level` are all equally high, so that nobody sees in a filled page how the sheet repeats.
 */
export function relief(seed, size, hills, level = 0) {
  const sum = new Float32Array(size * size);
  hills.forEach(([large, strong], i) => {
    const [sx, sy] = [large].flat().length === 2 ? large : [large, large];
    softened(seed + 31 * i, size, sx, sy).forEach((value, at) => {
      sum[at] += strong * value;
    });
  });
  const places = level > 0 ? soften(sum, size, level, level) : null;
  return evenly(places ? sum.map((value, at) => value - places[at]) : sum);
}
