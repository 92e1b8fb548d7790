/**
 * Endless patterns that a wide brush uncovers: name → {w, h, body}, a cell in canvas units and its SVG content, drawn in
 * white lines. What reaches over the cell's edge comes in again at the other side.
 */
import { dice } from './noise.mjs';

/**
 * The path is relative after its start, so a box may begin or end outside the cell; the painter's
 * shifted copies bring that part back in.
 */
const box = (x, y, w, h) => `M${x} ${y}h${w}v${h}h${-w}z`;
const lines = (w, h, d, width = 1.5) => ({ w, h, body: `<path d="${d}" stroke-width="${width}"/>` });

/** Tiles of one size in rows, each row shifted by `shift` of a tile. */
function bond(w, h, shift, turned = false) {
  // Takes as many rows as the shift needs to add up to a whole tile: 1/3 gives three rows, 0 gives
  // one. The shift has to be one divided by a whole number, or the last row won't meet the first.
  const rows = shift ? Math.round(1 / shift) : 1;
  let d = '';
  for (let row = 0; row < rows; row++) {
    // With w = 42 and a shift of 1/3 the rows start at 0, 14 and 28; the last tile reaches to 70
    // and comes in again at the left.
    const x = ((row * shift) % 1) * w;
    d += turned ? box(row * h, x, h, w) : box(x, row * h, w, h);
  }
  // Turned, the rows stand side by side and the tile's length runs downwards, so width and height
  // change places.
  return turned ? lines(rows * h, w, d) : lines(w, rows * h, d);
}

/** Blocks of 1 × `ratio` units that meet at right angles; each may be cut into strips. */
function herringbone(unit, ratio, strips = 1) {
  // The pattern repeats after 2 × `ratio` units both ways: unit 12 and ratio 4 give a cell of 96,
  // filled by eight lying and eight standing blocks of 48 × 12.
  const size = 2 * ratio * unit;
  let d = '';
  for (let y = 0; y < 2 * ratio; y++) {
    for (let strip = 0; strip < strips; strip++) {
      const off = (strip * unit) / strips;
      // The lying block starts on the diagonal; the standing one starts a unit below it at the
      // same x. Strips divide each block along its length.
      d += box(y * unit, y * unit + off, ratio * unit, unit / strips);
      d += box(y * unit + off, (y + 1) * unit, unit / strips, ratio * unit);
    }
  }
  return lines(size, size, d);
}

/** Squares of parallel strips, every other one turned. */
function basket(size, strips) {
  let d = '';
  for (let i = 0; i < strips; i++) {
    const at = (i * size) / strips;
    // k = 0 fills the upper half, lying strips left and standing ones right; k = `size` fills the
    // lower half the other way round.
    for (const k of [0, size]) {
      d += box(k, k + at, size, size / strips);
      d += box(size - k + at, k, size / strips, size);
    }
  }
  return lines(2 * size, 2 * size, d);
}

/** Planks of uneven length with a little grain. */
function planks(seed, rows, thick, length, turned) {
  // Each call of `roll` takes the next number of the seed's sequence. Adding, dropping or
  // reordering calls changes everything drawn after them, here and in the other seeded patterns.
  const roll = dice(seed);
  let d = '';
  let grain = '';
  for (let row = 0; row < rows; row++) {
    const y = row * thick;
    const x = roll() * length;
    const ends = [x];
    // A second joint lies 30 to 70 percent of the length from the first, going round the cell, so
    // no plank is shorter than 0.3 × `length`.
    if (roll() < 0.5) ends.push((x + length * (0.3 + 0.4 * roll())) % length);
    d += `M0 ${y}h${length}${ends.map((end) => `M${end} ${y}v${thick}`).join('')}`;
    for (let i = 0; i < 3; i++) {
      // A grain line is a quarter of the length long, and joints are sought ahead of it, going
      // round the cell. With length 128, a start at 120 and a joint at 10, the distance is 18,
      // less than 32, so the line is dropped.
      const from = roll() * length;
      // No grain runs on into the next plank.
      if (ends.some((end) => (end - from + length) % length < length / 4)) continue;
      grain += `M${from} ${y + thick * (0.25 + 0.25 * i)}q${length / 8} ${thick * 0.2 * (roll() - 0.5)} ${length / 4} 0`;
    }
  }
  const body = `<path d="${d}" stroke-width="1.5"/><path d="${grain}" stroke-width="0.6"/>`;
  const high = rows * thick;
  // The matrix swaps x and y, so the planks run downwards and the cell's sides are swapped as
  // well.
  return turned
    ? { w: high, h: length, body: `<g transform="matrix(0 1 1 0 0 0)">${body}</g>` }
    : { w: length, h: high, body };
}

/** Stones of a wall in rows of uneven height. */
function ledge(seed, size, rows, least, most) {
  const roll = dice(seed);
  const heights = Array.from({ length: rows }, () => 0.6 + roll());
  // Scales the rolled heights so that they add up to `size`: the last row ends exactly where the
  // next cell's first begins.
  const unit = size / heights.reduce((a, b) => a + b);
  let d = '';
  let y = 0;
  for (const height of heights) {
    const h = height * unit;
    const first = roll() * size;
    d += `M0 ${y}h${size}`;
    // Stops early enough that the last stone, which closes the circle back to the first joint, is
    // wider than `least`: with 128 and 0.16, joints end before 107.5 and leave more than 20.48.
    for (let x = 0; x < size - least * size; x += (least + (most - least) * roll()) * size) {
      d += `M${(first + x) % size} ${y}v${h}`;
    }
    y += h;
  }
  return lines(size, size, d, 1.8);
}

/**
 * Each motif is drawn around the origin, because `memphis` turns it there before moving it. It
 * must stay within its square of 30 at any angle: the corners of `grid` reach about 11.9 from the
 * middle, and straying adds up to 3 along each axis.
 */
const motifs = {
  squiggle: '<path d="M-11 0q2.75-6.5 5.5 0t5.5 0 5.5 0 5.5 0" stroke-width="2.8"/>',
  zigzag:
    '<path d="M-11 3l4.4-6.500 4.400 6.500 4.400-6.500 4.400 6.500 4.400-6.500" stroke-width="2.4" stroke-linejoin="miter"/>',
  triangle: '<path d="M0-8l8 14h-16z" stroke-width="2"/>',
  wedge: '<path d="M0-7l7 12h-14z" fill="#fff"/>',
  cross: '<path d="M-6 0h12M0-6v12" stroke-width="3"/>',
  ring: '<circle r="6" stroke-width="2.4"/>',
  dot: '<circle r="3.5" fill="#fff"/>',
  half: '<path d="M-8 0a8 8 0 0 1 16 0z" fill="#fff"/>',
  arch: '<path d="M-9 5a9 9 0 0 1 18 0M-4.5 5a4.5 4.5 0 0 1 9 0" stroke-width="2"/>',
  bars: '<path d="M-8-5h16M-8 0h16M-8 5h16" stroke-width="2"/>',
  stick: '<path d="M-7 0h14" stroke-width="3.4"/>',
  square: '<path d="M-6-6h12v12h-12z" stroke-width="2.2"/>',
  grid: '<path d="M-8-8h16v16h-16zM-2.7-8v16M2.7-8v16M-8-2.700h16M-8 2.700h16" stroke-width="1.2"/>',
  crumbs: '<path d="M-7-3l3 1M2-7l1 3M6 3l-3 2M-3 6l-1-3" stroke-width="2"/>',
};

/** These fill their places: they stay closer to the middle. */
const long = ['squiggle', 'zigzag'];

/** Motifs strewn over a cell, each within a square of its own: a stroke shows whole squares. */
function memphis(seed, names, cells = 4, turn = 360) {
  const roll = dice(seed);
  const size = cells * 30;
  let body = '';
  for (let i = 0; i < cells * cells; i++) {
    // Each row starts one name later. Otherwise four names in four columns would put the same
    // motif all down a column.
    const name = names[(i + Math.floor(i / cells)) % names.length];
    const stray = long.includes(name) ? 0.1 : 0.2;
    // A stray of 0.2 moves a motif by at most 3 units each way, 0.1 by at most 1.5.
    const x = ((i % cells) + 0.5 + (roll() - 0.5) * stray) * 30;
    const y = (Math.floor(i / cells) + 0.5 + (roll() - 0.5) * stray) * 30;
    // Only 90 means quarter turns. Any other value is a free range around upright: 360 gives -180
    // to 180, and 0 leaves the motif as drawn.
    const angle = turn === 90 ? Math.floor(roll() * 4) * 90 : (roll() - 0.5) * turn;
    body += `<g transform="translate(${x.toFixed(1)} ${y.toFixed(1)}) rotate(${Math.round(angle)})">${motifs[name]}</g>`;
  }
  // build.mjs hands `cells` on as the brush's `motifs`; patterns without it get none.
  return { w: size, h: size, body, cells };
}

/** A sweep of the trowel: a few arcs side by side, thin at both ends. */
function sweep(roll, aroundX, aroundY) {
  const [x, y, turn] = [aroundX + 12 * (roll() - 0.5), aroundY + 12 * (roll() - 0.5), roll() * 360];
  const radius = 10 + 16 * roll();
  // An angle in radians: 5 to 9 units of arc divided by the radius, so that wide and narrow sweeps
  // are about equally long.
  const reach = (5 + 4 * roll()) / radius;
  let d = '';
  // The limit is rolled anew before each arc. The first is certain, a third needs a roll above 1/3
  // and a fourth one above 2/3; there is never a fifth.
  for (let i = 0; i < 1 + 3 * roll(); i++) {
    const r = radius + i * (1.6 + roll());
    const [from, to] = [-reach * (0.6 + 0.4 * roll()), reach * (0.6 + 0.4 * roll())];
    // Taking off `radius` puts the innermost arc through the origin, so the sweep turns about its
    // own middle and not about the far centre of its circle.
    const at = (angle) => `${(r * Math.cos(angle) - radius).toFixed(1)} ${(r * Math.sin(angle)).toFixed(1)}`;
    d += `M${at(from)}A${r} ${r} 0 0 1 ${at(to)}`;
  }
  const place = `translate(${x.toFixed(1)} ${y.toFixed(1)}) rotate(${turn.toFixed()})`;
  return `<path d="${d}" transform="${place}" stroke-width="${(0.4 + 0.2 * roll()).toFixed(2)}"/>`;
}

/** Pores strewn over a cell, most of them tiny. */
function pores(roll, size, count, largest) {
  // The cube favours small pores: with `largest` 1 the radii run from 0.3 to 1.3, but half of the
  // rolls stay below 0.43.
  const one = () =>
    `<circle cx="${(roll() * size).toFixed(1)}" cy="${(roll() * size).toFixed(1)}" r="${(0.3 + largest * roll() ** 3).toFixed(2)}"/>`;
  return `<g fill="#fff" stroke="none">${Array.from({ length: count }, one).join('')}</g>`;
}

function plaster(seed, size) {
  const roll = dice(seed);
  // One sweep for each place of a 6 × 6 grid, which covers the cell evenly though each one strays.
  // They are drawn before the pores, which go on with the same sequence.
  const sweeps = Array.from({ length: 36 }, (_, i) =>
    sweep(roll, (((i % 6) + 0.5) / 6) * size, ((Math.floor(i / 6) + 0.5) / 6) * size),
  );
  return { w: size, h: size, body: sweeps.join('') + pores(roll, size, 70, 0.4) };
}

/** Slabs with the marks of their moulds. */
function concrete(seed, size) {
  const roll = dice(seed);
  const holes = [0.25, 0.75].flatMap((x) =>
    [0.25, 0.75].map((y) => `<circle cx="${x * size}" cy="${y * size}" r="2.4"/>`),
  );
  // Draws only the top and left joints; the neighbouring cells supply the other two.
  const body = `<path d="M0 0H${size}M0 0V${size}" stroke-width="1.2"/><g stroke-width="1.1">${holes.join('')}</g>`;
  return { w: size, h: size, body: body + pores(roll, size, 260, 1) };
}

/**
 * The square root of 3, about 1.732. A regular hexagon with sides of 16 is 16 × `third` wide, as
 * in `hexagon` and `cubes`.
 */
const third = Math.sqrt(3);

/**
 * Brushes name these keys as their `grainTexture`, and build.mjs looks here before it looks in
 * `textures`. A cell's `w` also sets the grain's scale there, so resizing a cell resizes the
 * pattern on the canvas.
 */
export const patterns = {
  'planks-1': planks(3, 6, 16, 128, false),
  'planks-2': basket(32, 4),
  'planks-3': planks(7, 6, 20, 128, true),
  'herringbone-long': herringbone(12, 4),
  chevron: lines(56, 20, 'M0 0l28 14l28-14M0 20l28 14l28-14M0-20v60M28-20v60'),
  'herringbone-short': herringbone(14, 2),
  crosshatch: basket(28, 2),
  'bond-third': bond(42, 14, 1 / 3),
  'bond-stack': bond(36, 14, 0),
  'herringbone-double': herringbone(24, 2, 2),
  'basket-2': basket(24, 2),
  'basket-3': basket(30, 3),
  squares: bond(24, 24, 0),
  'squares-shifted': bond(24, 24, 1 / 2),
  'upright-third': bond(42, 14, 1 / 3, true),
  'bond-half': bond(40, 14, 1 / 2),
  'upright-stack': bond(36, 14, 0, true),
  hexagon: lines(16 * third, 48, `M0 8L${8 * third} 0L${16 * third} 8V24L${8 * third} 32L0 24zM${8 * third} 32V48`),
  roman: lines(
    72,
    72,
    box(0, 0, 24, 24) + box(24, 0, 48, 24) + box(0, 24, 48, 48) + box(48, 24, 24, 24) + box(48, 48, 24, 24),
  ),
  hopscotch: lines(
    60,
    60,
    [0, 1, 2, 3, 4]
      .map((i) => box(((i * 2) % 5) * 12, i * 12, 24, 24) + box(((i * 2 + 2) % 5) * 12, i * 12, 12, 12))
      .join(''),
  ),
  ogee: lines(36, 56, 'M18 0C18 14 36 14 36 28S18 42 18 56M18 0C18 14 0 14 0 28S18 42 18 56'),
  rhombus: lines(24, 40, 'M12 0L24 20L12 40L0 20z'),
  cubes: lines(
    16 * third,
    48,
    `M0 8L${8 * third} 0L${16 * third} 8V24L${8 * third} 32L0 24zM${8 * third} 32V48M${8 * third} 16L0 8M${8 * third} 16L${16 * third} 8M${8 * third} 16V32M${8 * third} 32L0 40M${8 * third} 32L${16 * third} 40M0 40V48M0 0V8`,
  ),

  'memphis-1': memphis(1, ['squiggle', 'dot', 'triangle', 'cross']),
  'memphis-2': memphis(2, ['zigzag', 'ring', 'stick']),
  'memphis-3': memphis(3, ['dot', 'stick', 'crumbs'], 4),
  'memphis-4': memphis(4, ['half', 'bars', 'ring'], 3, 90),
  'memphis-5': memphis(5, ['squiggle'], 3, 90),
  'memphis-6': memphis(6, ['wedge', 'triangle'], 4),
  'memphis-7': memphis(7, ['cross', 'ring'], 4, 90),
  'memphis-8': memphis(8, ['arch', 'dot', 'zigzag'], 3, 90),
  'memphis-9': memphis(9, ['grid', 'wedge', 'squiggle', 'ring']),
  'memphis-10': memphis(10, ['stick'], 5),
  'memphis-11': memphis(11, ['half'], 4, 90),
  'memphis-12': memphis(12, ['crumbs', 'squiggle'], 4),
  'memphis-13': memphis(13, ['square', 'dot', 'cross', 'triangle', 'ring'], 5),
  'memphis-14': memphis(14, ['zigzag'], 3, 0),
  'memphis-15': memphis(15, ['bars', 'half', 'wedge', 'dot', 'squiggle'], 5, 90),
  'memphis-16': memphis(16, ['arch'], 4, 90),
  'memphis-17': memphis(17, ['ring', 'dot'], 4),
  'memphis-18': memphis(18, ['triangle', 'zigzag', 'dot'], 4),
  'memphis-19': memphis(19, ['grid', 'stick', 'half'], 4),
  'memphis-20': memphis(20, ['cross', 'crumbs'], 5),
  'memphis-21': memphis(21, ['squiggle', 'bars', 'square', 'wedge', 'ring', 'zigzag', 'half'], 5),

  panels: lines(64, 96, 'M0 0H64M0 0V96M3 3H61V93H3z', 1.2),
  slats: lines(64, 36, 'M0 0H64M0 9H64M0 18H64M0 27H64M0 2H64M0 11H64M0 20H64M0 29H64', 1),
  boards: lines(64, 64, 'M0 0V64M6 0V64M32 0V64M38 0V64', 1.4),
  ledge: ledge(31, 128, 9, 0.16, 0.5),
  plaster: plaster(139, 128),
  concrete: concrete(149, 128),
  steel: {
    w: 48,
    h: 64,
    body: '<path d="M0 0V64M12 0V64M24 0V64M36 0V64" stroke-width="1"/><path d="M4 0V64M16 0V64M28 0V64M40 0V64" stroke-width="2.4"/><path d="M0 0H48" stroke-width="1.6"/><g fill="#fff" stroke="none"><circle cx="9" cy="5" r="1.3"/><circle cx="33" cy="5" r="1.3"/></g>',
  },
};
