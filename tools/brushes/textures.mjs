/** The pictures that brushes are made of. Stamps are round or torn shapes within the unit square; grains are endless tiles. */
import { clamp, clouds, dice, evenly, picture, relief, rise } from './noise.mjs';

const far = (u, v) => 2 * Math.hypot(u - 0.5, v - 0.5);

const TORN_SIZE = 256;

/** Small drops, dense in the middle; large ones keep apart and are not quite round. */
function spots(seed, count, smallest, largest, spread) {
  const roll = dice(seed);
  const dots = [];
  for (let i = 0; i < count; i++) {
    const r = smallest + (largest - smallest) * roll() ** 3;
    for (let attempt = 0; attempt < 12; attempt++) {
      const away = roll() ** spread * (0.46 - r);
      const where = roll() * 2 * Math.PI;
      const x = 0.5 + away * Math.cos(where);
      const y = 0.5 + away * Math.sin(where);
      if (dots.some((dot) => Math.hypot(dot.x - x, dot.y - y) < 1.1 * (dot.r + r))) continue;
      dots.push({ x, y, r, turn: roll() * 6 });
      break;
    }
  }
  return (u, v, size) => {
    let most = 0;
    for (const { x, y, r, turn } of dots) {
      const away = Math.hypot(u - x, v - y);
      if (away > 1.3 * r + 1 / size) continue;
      const angle = Math.atan2(v - y, u - x) + turn;
      const rim = r * (1 + 0.1 * Math.sin(2 * angle) + 0.07 * Math.sin(3 * angle + turn));
      most = Math.max(most, (rim - away) * size + 0.5);
    }
    return clamp(most);
  };
}

/**
 * What a flick of a wet brush throws: a few blots, drops that drew a tail on their way out, and specks that flew farthest.
 * It has no border: the drops thin out, and most fly in a few directions. What would leave the picture stays at its edge,
 * or, if `open`, is left out: of many specks, those at the edge would be seen as a ring.
 */
function splash(seed, { blots = 2, drops = 30, specks = 60, largest = 0.1, reach = 0.16, open = false }) {
  const roll = dice(seed);
  const ways = Array.from({ length: 5 }, () => 2 * Math.PI * roll());
  const parts = [];
  const add = (r, away, tail) => {
    const way = ways[Math.floor(roll() * ways.length)] + (roll() + roll() + roll() - 1.5) * 1.1;
    const [cos, sin] = [Math.cos(way), Math.sin(way)];
    const far = Math.min(away, 0.48 - r);
    const part = { x: 0.5 + far * cos, y: 0.5 + far * sin, r, cos, sin, tail: Math.min(tail, far), turn: 6 * roll() };
    if (!open || far === away) parts.push(part);
  };
  for (let i = 0; i < blots; i++) add(largest * (0.55 + 0.45 * roll()), reach * roll(), 0);
  for (let i = 0; i < drops; i++) {
    const r = 0.006 + 0.3 * largest * roll() ** 4;
    add(r, reach * (0.5 - Math.log(1 - 0.95 * roll())), roll() < 0.6 ? r * (2 + 7 * roll()) : 0);
  }
  for (let i = 0; i < specks; i++)
    add(0.003 + 0.005 * roll() ** 2, reach * (0.6 - 1.2 * Math.log(1 - 0.95 * roll())), 0);
  return (u, v, size) => {
    let most = 0;
    for (const { x, y, r, cos, sin, tail, turn } of parts) {
      const [dx, dy] = [u - x, v - y];
      const back = -(dx * cos + dy * sin);
      if (back < -1.5 * r || back > tail + 1.5 * r) continue;
      const aside = Math.abs(dy * cos - dx * sin);
      if (aside > 1.5 * r) continue;
      const angle = Math.atan2(dy, dx) + turn;
      const wobble = 1 + 0.09 * Math.sin(2 * angle) + 0.06 * Math.sin(3 * angle + turn) + 0.05 * Math.sin(7 * angle);
      const depth = r * wobble - Math.hypot(dx, dy);
      // The tail tapers towards where the drop came from.
      const along = tail > 0 ? back / tail : 2;
      const thin = along >= 0 && along < 1 ? r * 0.8 * (1 - along) ** 1.6 - aside : -1;
      most = Math.max(most, Math.max(depth, thin) * size + 0.5);
    }
    return clamp(most);
  };
}

const lowerHalf = (draw) => (u, v, size) => (v > 0.5 ? draw(u, v, size) : 0);

/** Ink that ran out and dried: a puddle of several drops, dark where it ended, with a few that fell beside it. */
function stain(seed, rim, middle) {
  const roll = dice(seed);
  const drop = (away, r) => {
    const where = 2 * Math.PI * roll();
    return { x: 0.5 + away * Math.cos(where), y: 0.5 + away * Math.sin(where), r };
  };
  const pool = [drop(0.02, 0.25), ...Array.from({ length: 6 }, () => drop(0.16 + 0.1 * roll(), 0.07 + 0.08 * roll()))];
  const beside = Array.from({ length: 6 }, () => drop(0.4 + 0.06 * roll(), 0.006 + 0.02 * roll() ** 2));
  const shore = clouds(seed, 9, 4);
  const cloud = clouds(seed + 7, 5, 4);
  return (u, v, size) => {
    // Close drops flow into each other.
    const near = pool.reduce((sum, { x, y, r }) => sum + Math.exp((r - Math.hypot(u - x, v - y)) / 0.03), 0);
    const inside = 0.03 * Math.log(near) + (shore(u, v) - 0.5) * 0.05;
    const drops = Math.max(...beside.map(({ x, y, r }) => r - Math.hypot(u - x, v - y)));
    const depth = Math.max(inside, drops);
    const gathered = 1 / (1 + (depth / 0.014) ** 2);
    const body = middle * (0.6 + 0.8 * cloud(u, v));
    return clamp(depth * size + 0.5) * (body + (rim - body) * gathered);
  };
}

/** The heights of a sheet with `cells` hills along each side. */
function grain(seed, cells, stretch = 1) {
  const side = TORN_SIZE;
  const hill = (0.4 * side) / cells;
  const heights = relief(seed, side, [
    [[hill * stretch, hill], 1],
    [Math.max(0.6, hill / 3), 0.4],
  ]);
  return (u, v) => heights[Math.floor(v * side) * side + Math.floor(u * side)];
}

/** A torn dab of a dry material, which breaks up towards its border. */
function dry(seed, cells, low, high, stretch) {
  const height = grain(seed, cells, stretch);
  return (u, v) => rise(low, high, height(u, v) - 0.7 * rise(0.45, 1.02, far(u, v)));
}

/** Parallel pen lines, a round bundle with ragged ends. */
function hatch(seed, lines, { thick = 0.022, bow = 0, rough = 0, split = false }) {
  const roll = dice(seed);
  const rows = Array.from({ length: lines }, (_, i) => ({
    at: (i + 0.5) / lines + (roll() - 0.5) * (0.25 / lines),
    from: 0.5 - Math.sqrt(0.25 - ((i + 0.5) / lines - 0.5) ** 2) * (1 - 0.55 * roll()),
    to: 0.5 + Math.sqrt(0.25 - ((i + 0.5) / lines - 0.5) ** 2) * (1 - 0.55 * roll()),
    slant: 0.16 * (roll() - 0.5),
    thick: thick * (0.75 + roll() * 0.5),
    gap: 0.3 + 0.4 * roll(),
  }));
  const tooth = rough ? grain(seed + 3, 90) : null;
  return (u, v, size) => {
    let most = 0;
    for (const { at, from, to, thick: t, gap, slant } of rows) {
      const along = (u - from) / (to - from);
      if (along < 0 || along > 1 || (split && Math.abs(along - gap) < 0.05)) continue;
      const middle = at + bow * (Math.sin(Math.PI * along) - 0.5) + slant * (u - 0.5);
      const taper = Math.sqrt(Math.sin(Math.PI * clamp(along)));
      most = Math.max(most, (t * taper - Math.abs(v - middle)) * size + 0.5);
    }
    return clamp(most) * (rough ? rise(rough - 0.3, rough + 0.3, tooth(clamp(u) % 1, clamp(v) % 1)) : 1);
  };
}

const soft = (power) => (u, v) => clamp(1 - far(u, v) ** 2) ** power;

const stamps = {
  soft: soft(2.2),
  softer: soft(3.5),
  firm: (u, v) => 1 - rise(0.6, 0.98, far(u, v)),
  flat: (u, v) => 1 - rise(0.9, 0.99, far(u, v)),
};

const torn = {
  'stain-1': stain(11, 0.95, 0.45),
  'stain-2': stain(23, 1, 0.6),
  'stain-3': stain(37, 0.9, 0.35),
  'spray-1': spots(3, 620, 0.004, 0.012, 0.75),
  'spray-2': spots(5, 620, 0.004, 0.014, 0.75),
  'spray-3': spots(8, 120, 0.006, 0.022, 0.7),
  'spatter-1': splash(13, { drops: 44 }),
  'spatter-2': splash(17, { blots: 0, drops: 60, specks: 90, largest: 0.1, reach: 0.2 }),
  'spatter-3': splash(19, { blots: 4, drops: 16, specks: 30, largest: 0.17, reach: 0.14 }),
  'spatter-4': splash(27, { blots: 3, drops: 22, specks: 40, largest: 0.11, reach: 0.24 }),
  'spatter-fine': splash(33, { blots: 0, drops: 40, specks: 380, largest: 0.05, reach: 0.17, open: true }),
  'sponge-1': dry(29, 12, 0.4, 0.52, 1),
  'sponge-2': dry(31, 18, 0.4, 0.52, 1),
  'grit-1': dry(43, 28, 0.58, 0.72, 1),
  'grit-2': dry(47, 26, 0.64, 0.76, 1.5),
  'grit-3': dry(53, 40, 0.58, 0.72, 1),
  'spray-side': lowerHalf(spots(167, 900, 0.004, 0.012, 0.75)),
  'hatch-1': hatch(67, 6, {}),
  'hatch-2': hatch(71, 9, { thick: 0.012 }),
  'hatch-3': hatch(73, 6, { bow: 0.12 }),
  'hatch-4': hatch(79, 4, { thick: 0.05 }),
  'hatch-5': hatch(83, 6, { thick: 0.03, rough: 0.45 }),
  'hatch-6': hatch(85, 6, { split: true }),
  'hatch-7': hatch(89, 5, { thick: 0.028, bow: 0.03 }),
  'hatch-8': hatch(97, 5, { thick: 0.034, rough: 0.5 }),
  'hatch-9': hatch(101, 3, { thick: 0.02, bow: 0.04 }),
};

/** Each bundle of lines has one that crosses it at 65°. */
const across = (65 * Math.PI) / 180;
for (const name of Object.keys(torn).filter((each) => each.startsWith('hatch'))) {
  torn[`${name}-across`] = (u, v, size) => {
    const [x, y] = [u - 0.5, v - 0.5];
    return torn[name](
      0.5 + x * Math.cos(across) + y * Math.sin(across),
      0.5 + y * Math.cos(across) - x * Math.sin(across),
      size,
    );
  };
}

/**
 * Papers: seed, and the hills of `relief`, whose sizes are in device pixels on a phone at `grainScale` 2/3, and
 * its `level`.
 */
const papers = {
  pigment: [
    127,
    [
      [0.7, 0.7],
      [3.5, 0.5],
      [10, 1],
    ],
  ],
  'pigment-dry': [
    173,
    [
      [0.6, 1],
      [1.2, 0.5],
      [5, 0.35],
      [11, 0.6],
    ],
  ],
  'pigment-bloom': [
    179,
    [
      [0.7, 0.25],
      [3, 0.3],
      [8, 1.2],
    ],
  ],
  /** Grains that drank the water around them. */
  salt: [
    191,
    [
      [0.7, 0.3],
      [3.2, 1],
      [12, 0.5],
    ],
  ],
  paper: [
    101,
    [
      [0.7, 1],
      [1.6, 0.6],
    ],
    4,
  ],
  'paper-fine': [
    103,
    [
      [0.6, 1],
      [1.2, 0.4],
    ],
    4,
  ],
  'paper-rough': [
    107,
    [
      [0.75, 1],
      [1.9, 0.75],
    ],
    4,
  ],
  chalk: [
    109,
    [
      [0.75, 1],
      [1.9, 0.9],
    ],
    6,
  ],
  oil: [
    111,
    [
      [1.1, 1],
      [0.5, 0.5],
      [4, 0.5],
    ],
    6,
  ],
  /** Pores between the threads of a sponge, and the fine drops of a spray. */
  sponge: [
    151,
    [
      [2.8, 1],
      [1, 0.45],
      [16, 0.2],
    ],
  ],
  speckle: [
    157,
    [
      [0.9, 1],
      [1.8, 0.5],
      [16, 0.25],
    ],
  ],
  charcoal: [
    113,
    [
      [0.75, 1],
      [2.4, 1.1],
    ],
    7,
  ],
};
const PAPER_SIZE = 256;

const off = (a, b) => Math.abs(a - b - Math.round(a - b));
/** One cell of a printed tone, highest where the ink begins. */
const screens = {
  'screen-dots': (u, v) => -Math.min(Math.hypot(off(u, 0), off(v, 0)), Math.hypot(off(u, 0.5), off(v, 0.5))),
  'screen-lines': (_, v) => -off(v, 0),
  'screen-cross': (u, v) => -Math.min(off(u, 0), off(v, 0)),
};

/**
 * The joints between stones that grew from scattered seeds, and pores in them; `joint` = half a joint's width in parts of a
 * stone.
 */
function stones(seed, cells, joint, pores, corner = 0.05) {
  const roll = dice(seed);
  const seeds = Array.from({ length: cells * cells }, (_, i) => [
    ((i % cells) + 0.15 + 0.7 * roll()) / cells,
    (Math.floor(i / cells) + 0.15 + 0.7 * roll()) / cells,
  ]);
  const holes = Array.from({ length: pores }, () => [roll(), roll(), 0.002 + 0.009 * roll() ** 2]);
  const apart = (a, b) => a - b - Math.round(a - b);
  const round = corner / cells;
  return (u, v, size) => {
    const away = seeds.map(([x, y]) => [apart(u, x), apart(v, y)]);
    const squares = away.map(([x, y]) => x * x + y * y);
    const own = squares.indexOf(Math.min(...squares));
    // The way to the middle between two stones; where several meet their corners are round.
    const near = away.reduce((sum, [x, y], i) => {
      if (i === own) return sum;
      const way = (squares[i] - squares[own]) / (2 * Math.hypot(x - away[own][0], y - away[own][1]));
      return sum + Math.exp(-way / round);
    }, 0);
    let ink = (joint / cells + round * Math.log(near)) * size + 0.5;
    for (const [x, y, r] of holes) ink = Math.max(ink, (r - Math.hypot(apart(u, x), apart(v, y))) * size + 0.5);
    return clamp(ink);
  };
}

const walls = {
  lava: stones(131, 7, 0.05, 220),
  stone: stones(137, 4, 0.025, 0, 0.02),
};

function square(size, depth, draw) {
  return { width: size, height: size, depth, values: picture(size, (u, v) => draw(u, v, size)) };
}

/** Name → the picture, drawn when it is asked for. */
export const textures = {};
for (const [group, size, depth] of [
  [stamps, 64, 8],
  [torn, TORN_SIZE, 4],
  [walls, 512, 4],
]) {
  for (const [name, draw] of Object.entries(group)) textures[name] = () => square(size, depth, draw);
}
for (const [name, [seed, hills, level]] of Object.entries(papers)) {
  textures[name] = () => ({
    width: PAPER_SIZE,
    height: PAPER_SIZE,
    depth: 8,
    values: relief(seed, PAPER_SIZE, hills, level),
  });
}
for (const [name, draw] of Object.entries(screens)) {
  const values = () => evenly(picture(PAPER_SIZE, draw));
  textures[name] = () => ({ width: PAPER_SIZE, height: PAPER_SIZE, depth: 8, values: values() });
}
