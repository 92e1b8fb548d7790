/** The pictures that brushes are made of. Stamps are round or torn shapes within the unit square; grains are endless tiles. */
import { clamp, clouds, dice, picture, rise } from './noise.mjs';

const far = (u, v) => 2 * Math.hypot(u - 0.5, v - 0.5);

/** Small round spots, dense in the middle. */
function spots(seed, count, smallest, largest, spread) {
  const roll = dice(seed);
  const dots = Array.from({ length: count }, () => {
    const r = smallest + (largest - smallest) * roll() ** 3;
    const away = roll() ** spread * (0.48 - r);
    const where = roll() * 2 * Math.PI;
    return [0.5 + away * Math.cos(where), 0.5 + away * Math.sin(where), r];
  });
  return (u, v, size) => {
    let most = 0;
    for (const [x, y, r] of dots) {
      const inside = (r - Math.hypot(u - x, v - y)) * size + 0.5;
      if (inside > most) most = inside;
    }
    return clamp(most);
  };
}

const lowerHalf = (draw) => (u, v, size) => (v > 0.5 ? draw(u, v, size) : 0);

/** A puddle with an uneven shore, where pigment gathers. */
function wash(seed, rim, middle, roughness) {
  const shore = clouds(seed, 5, 3);
  const cloud = clouds(seed + 7, 6, 3);
  return (u, v) => {
    const d = far(u, v) + (shore(u, v) - 0.5) * roughness;
    const body = 1 - rise(0.84, 0.96, d);
    const edge = rise(0.6, 0.84, d);
    return body * (middle + (rim - middle) * edge) * (0.75 + 0.5 * cloud(u, v));
  };
}

/** A torn dab of a dry material. */
function dry(seed, cells, low, high, stretch) {
  const grain = clouds(seed, cells, 3, stretch);
  return (u, v) => rise(low, high, grain(u, v)) * (1 - rise(0.72, 1, far(u, v)));
}

/** Parallel pen lines. */
function hatch(seed, lines, { thick = 0.022, bow = 0, cross = false, rough = 0, split = false }) {
  const roll = dice(seed);
  const rows = Array.from({ length: lines }, (_, i) => ({
    at: (i + 0.5) / lines + (roll() - 0.5) * (0.25 / lines),
    from: 0.04 + roll() * 0.14,
    to: 0.96 - roll() * 0.14,
    thick: thick * (0.75 + roll() * 0.5),
    gap: 0.3 + 0.4 * roll(),
  }));
  const tooth = clouds(seed + 3, 40, 2);
  const one = (u, v, size) => {
    let most = 0;
    for (const { at, from, to, thick: t, gap } of rows) {
      const along = (u - from) / (to - from);
      if (along < 0 || along > 1 || (split && Math.abs(along - gap) < 0.05)) continue;
      const middle = at + bow * (Math.sin(Math.PI * along) - 0.5);
      const taper = Math.sqrt(Math.sin(Math.PI * clamp(along)));
      most = Math.max(most, (t * taper - Math.abs(v - middle)) * size + 0.5);
    }
    return clamp(most) * (rough ? rise(rough - 0.15, rough + 0.15, tooth(u, v)) : 1);
  };
  return cross ? (u, v, size) => Math.max(one(u, v, size), one(v, u, size)) : one;
}

/** An endless grain: how much colour the paper's tooth takes, from `least` in its pits to all on its peaks. */
function tooth(seed, cells, least, low, high, stretch = 1) {
  const fine = clouds(seed, cells, 2, stretch);
  const broad = clouds(seed + 5, 10, 2);
  return (u, v) => least + (1 - least) * rise(low, high, 0.85 * fine(u, v) + 0.15 * broad(u, v));
}

/** A rectangular block of a dry material. */
function block(seed, cells, low, high, stretch) {
  const grain = clouds(seed, cells, 3, stretch);
  return (u, v) =>
    rise(low, high, grain(u, v)) * (1 - rise(0.42, 0.48, Math.max(Math.abs(u - 0.5), Math.abs(v - 0.5))));
}

const soft = (power) => (u, v) => clamp(1 - far(u, v) ** 2) ** power;

const stamps = {
  soft: soft(2.2),
  softer: soft(3.5),
  firm: (u, v) => 1 - rise(0.6, 0.98, far(u, v)),
  flat: (u, v) => 1 - rise(0.9, 0.99, far(u, v)),
};

const torn = {
  'wash-1': wash(11, 1, 0.1, 0.1),
  'wash-2': wash(23, 1, 0.06, 0.16),
  'wash-3': wash(37, 0.9, 0.4, 0.4),
  'wash-4': wash(41, 0.7, 0.55, 0.16),
  'spray-1': spots(3, 260, 0.004, 0.012, 0.9),
  'spray-2': spots(5, 260, 0.004, 0.014, 0.9),
  'spray-3': spots(8, 120, 0.006, 0.022, 0.7),
  'spatter-1': spots(13, 26, 0.01, 0.16, 0.6),
  'spatter-2': spots(17, 34, 0.008, 0.11, 0.7),
  'spatter-3': spots(19, 18, 0.012, 0.2, 0.5),
  'sponge-1': dry(29, 9, 0.5, 0.62, 1),
  'sponge-2': dry(31, 14, 0.48, 0.58, 1),
  'grit-1': dry(43, 28, 0.54, 0.62, 1),
  'grit-2': dry(47, 18, 0.56, 0.64, 2),
  'grit-3': dry(53, 40, 0.56, 0.62, 1),
  'block-1': block(151, 12, 0.44, 0.56, 1),
  'block-2': block(157, 40, 0.5, 0.6, 1),
  'block-3': block(163, 24, 0.46, 0.6, 4),
  'spray-side': lowerHalf(spots(167, 400, 0.004, 0.012, 0.9)),
  'hatch-1': hatch(67, 6, {}),
  'hatch-2': hatch(71, 9, { thick: 0.012 }),
  'hatch-3': hatch(73, 6, { bow: 0.12 }),
  'hatch-4': hatch(79, 4, { thick: 0.05 }),
  'hatch-5': hatch(83, 6, { thick: 0.03, rough: 0.45 }),
  'hatch-6': hatch(85, 6, { split: true }),
  'cross-1': hatch(89, 6, { cross: true }),
  'cross-2': hatch(97, 4, { thick: 0.045, cross: true, rough: 0.42 }),
};

/** What a wash leaves out where its pigment lies thin. */
function pigment(seed, cells, broad, tooth) {
  const cloud = clouds(seed, cells, 4);
  const fine = clouds(seed + 5, 90, 2);
  return (u, v) => broad * rise(0.35, 0.75, cloud(u, v)) + tooth * rise(0.4, 0.7, fine(u, v));
}

const grains = {
  pigment: pigment(127, 6, 0.5, 0.25),
  'pigment-dry': pigment(173, 14, 0.2, 0.75),
  'pigment-bloom': pigment(179, 4, 0.8, 0.1),
  paper: tooth(101, 128, 0.12, 0.25, 0.72),
  'paper-fine': tooth(103, 128, 0.3, 0.2, 0.75),
  'paper-rough': tooth(107, 90, 0.05, 0.32, 0.66),
  chalk: tooth(109, 80, 0.06, 0.32, 0.6),
  oil: tooth(111, 56, 0.35, 0.3, 0.55),
  charcoal: tooth(113, 72, 0, 0.34, 0.7, 1.6),
};

/** The cracks between stones that grew from scattered seeds; `thick` in parts of a stone. */
function stones(seed, cells, thick, pits) {
  const roll = dice(seed);
  const seeds = Array.from({ length: cells * cells }, (_, i) => [
    ((i % cells) + 0.15 + 0.7 * roll()) / cells,
    (Math.floor(i / cells) + 0.15 + 0.7 * roll()) / cells,
  ]);
  const crust = clouds(seed + 1, 40, 2);
  const apart = (a, b) => Math.abs(a - b - Math.round(a - b));
  return (u, v) => {
    let near = 9;
    let next = 9;
    for (const [x, y] of seeds) {
      const d = Math.hypot(apart(u, x), apart(v, y));
      if (d < near) {
        next = near;
        near = d;
      } else if (d < next) next = d;
    }
    return Math.max(1 - rise(thick, thick * 1.6, (next - near) * cells), pits * rise(0.66, 0.72, crust(u, v)));
  };
}

const walls = {
  lava: stones(131, 7, 0.12, 1),
  stone: stones(137, 4, 0.035, 0),
  plaster: (() => {
    const strokes = clouds(139, 48, 2, 4);
    return (u, v) => rise(0.66, 0.74, strokes(u, v));
  })(),
  concrete: (() => {
    const pores = clouds(149, 60, 2);
    const joint = (u, v) => Math.min(u, v) < 0.008;
    const hole = (u, v) => Math.abs(Math.hypot((u % 0.5) - 0.25, (v % 0.5) - 0.25) - 0.022) < 0.006;
    return (u, v) => (joint(u, v) || hole(u, v) ? 1 : rise(0.74, 0.8, pores(u, v)));
  })(),
};

function square(size, depth, draw) {
  return { width: size, height: size, depth, values: picture(size, (u, v) => draw(u, v, size)) };
}

/** Name → the picture, drawn when it is asked for. */
export const textures = {};
for (const [group, size, depth] of [
  [stamps, 64, 8],
  [torn, 128, 4],
  [grains, 256, 4],
  [walls, 256, 4],
]) {
  for (const [name, draw] of Object.entries(group)) textures[name] = () => square(size, depth, draw);
}
