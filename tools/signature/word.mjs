/**
 * Lays the word out, runs the pen's way through it and cuts that way into pieces. Each piece owns the part of the
 * letters that lies nearest to it; where a pen passes twice, the first pass owns the ink.
 */
import { letters } from './letters.mjs';

const WIDTH = 486;
const PIECE = 24;
const GAP = 2;
/** A later pass takes ink only where it comes this much closer. */
const HEAD_START = 1.2;
/** Parts reach this far over the edge of their ink, and over each other, so that no seam shows. */
const OVERLAP = 0.7;
/** Less ink than this is left to the neighbours; square units. */
const LEAST_INK = 3;
const PIXELS = 4;
/**
 * Empty border around the word. It has to stay wider than what OVERLAP adds, because `islandsOf`
 * and `regionOf` step to neighbours by index and would otherwise run over the end of a row.
 */
const MARGIN = 3;

const short = (value, digits) => String(Number(value.toFixed(digits)));
const distance = (a, b) => Math.hypot(b[0] - a[0], b[1] - a[1]);

/**
 * Letters are placed first; the pen's ways and the font's contours then go through the same
 * `toWord`, so they lie on each other. `divide` returns its parts in the order of `pieces`, and
 * the result joins the two by index. Every character of `text` needs an entry in `letters`.
 */
export function buildWord(font, text) {
  const placed = layOut(font, text);
  const strokes = [];
  const pieces = [];
  for (const { letter, toWord } of placed) {
    letters[letter].forEach(({ way, lift }, i) => {
      const line = smooth(way.map(toWord));
      const length = lengthOf(line);
      // Whole pieces with gaps between them: a way of 100 gives round(102 / 26) = 4 pieces, each
      // (100 − 6) / 4 = 23.5 long, starting at 0, 25.5, 51 and 76.5.
      const count = Math.max(1, Math.round((length + GAP) / (PIECE + GAP)));
      const each = (length - GAP * (count - 1)) / count;
      for (let k = 0; k < count; k++) {
        const start = k * (each + GAP);
        const steps = Math.min(8, Math.max(3, Math.round(each / 3)));
        const points = Array.from({ length: steps + 1 }, (_, j) => pointAt(line, start + (each * j) / steps));
        // The stroke itself is pushed after its pieces, so the present length is its index.
        pieces.push({ stroke: strokes.length, start, length: each, points });
      }
      strokes.push({ len: Number(length.toFixed(1)), lift: i === 0 || Boolean(lift) });
    });
  }
  const outline = placed.flatMap(({ contours, toWord }) =>
    contours.map((contour) => contour.map((point) => ({ at: toWord([point.x, point.y]), on: point.on }))),
  );
  const height = Math.max(...outline.flat().map(({ at }) => at[1]));
  const parts = divide(outline.map(flatten), pieces, WIDTH, height);
  return {
    width: WIDTH,
    height: Number(height.toFixed(3)),
    glyphPath: outline.map(pathOf).join(''),
    strokes,
    pieces: pieces.map(({ stroke, start, length, points }, i) => ({
      stroke,
      s0: Number(start.toFixed(1)),
      // Rounded down, so that no piece passes the end of its stroke.
      len: Math.floor(length * 10 - 0.5) / 10,
      w: parts[i].width,
      d: `M${points.map((point) => point.map((value) => value.toFixed(2)).join(' ')).join('L')}`,
      region: parts[i].region,
    })),
  };
}

function layOut(font, text) {
  let pen = 0;
  const glyphs = [...text].map((letter) => {
    const glyph = font.glyphOf(letter);
    const at = pen;
    pen += font.advance(glyph);
    return { letter, at, contours: font.contours(glyph) };
  });
  const xs = glyphs.flatMap(({ at, contours }) => contours.flat().map(({ x }) => x + at));
  const top = Math.max(...glyphs.flatMap(({ contours }) => contours.flat().map(({ y }) => y)));
  const left = Math.min(...xs);
  const scale = WIDTH / (Math.max(...xs) - left);
  // `toWord` expects points in font units from the letter's own origin. It moves the leftmost
  // point and the topmost point of the word to 0 and turns y over, as the font's y points upwards.
  return glyphs.map((glyph) => ({ ...glyph, toWord: ([x, y]) => [(x + glyph.at - left) * scale, (top - y) * scale] }));
}

/** A curve through the points, sampled finely. */
function smooth(points) {
  const all = [points[0], ...points, points.at(-1)];
  const line = [points[0]];
  for (let i = 1; i < all.length - 2; i++) {
    const [before, from, to, after] = all.slice(i - 1, i + 3);
    for (let k = 1; k <= 16; k++) {
      const t = k / 16;
      const u = 1 - t;
      line.push(
        [0, 1].map((axis) => {
          // Both sections that meet in a point take the same direction there, from its two
          // neighbours, so the curve has no kink.
          const c1 = from[axis] + (to[axis] - before[axis]) / 6;
          const c2 = to[axis] - (after[axis] - from[axis]) / 6;
          return u ** 3 * from[axis] + 3 * u * u * t * c1 + 3 * u * t * t * c2 + t ** 3 * to[axis];
        }),
      );
    }
  }
  return line;
}

const lengthOf = (line) => line.reduce((sum, point, i) => (i ? sum + distance(line[i - 1], point) : 0), 0);

function pointAt(line, along) {
  let left = along;
  for (let i = 1; i < line.length; i++) {
    const step = distance(line[i - 1], line[i]);
    // `step || 1` covers doubled points, where 0 / 0 would give NaN.
    if (left <= step) return line[i - 1].map((value, axis) => value + ((line[i][axis] - value) * left) / (step || 1));
    left -= step;
  }
  return line.at(-1);
}

/** Quadratic segments of a contour: the control point, absent on a straight one, and the end. */
function segmentsOf(contour) {
  // The ring is turned to end on a point on the curve, so a control point always has one after it.
  // A contour needs at least one such point.
  const first = contour.findIndex(({ on }) => on);
  const ring = [...contour.slice(first + 1), ...contour.slice(0, first + 1)];
  const segments = [];
  for (let i = 0; i < ring.length; i++) {
    const { at, on } = ring[i];
    if (on) segments.push({ end: at });
    else {
      const next = ring[i + 1];
      // Between two control points in a row the curve passes through their middle: 0 0 and 10 4
      // meet at 5 2. The second one then stays in line as the next control; a real end is skipped
      // instead.
      const end = next.on ? next.at : at.map((value, axis) => (value + next.at[axis]) / 2);
      segments.push({ control: at, end });
      if (next.on) i++;
    }
  }
  return { start: contour[first].at, segments };
}

function pathOf(contour) {
  const write = (point) => point.map((value) => short(value, 3)).join(' ');
  const { start, segments } = segmentsOf(contour);
  const parts = segments.map(({ control, end }) => (control ? `Q${write(control)} ${write(end)}` : `L${write(end)}`));
  return `M${write(start)}${parts.join('')}Z`;
}

function flatten(contour) {
  const { start, segments } = segmentsOf(contour);
  const line = [start];
  for (const { control, end } of segments) {
    const from = line.at(-1);
    if (!control) line.push(end);
    else {
      for (let k = 1; k <= 6; k++) {
        const t = k / 6;
        line.push(
          from.map((value, axis) => (1 - t) ** 2 * value + 2 * t * (1 - t) * control[axis] + t * t * end[axis]),
        );
      }
    }
  }
  return line;
}

/** One byte per pixel: 1 inside the outline (non-zero rule). */
function paint(rings, columns, rows) {
  const ink = new Uint8Array(columns * rows);
  for (let row = 0; row < rows; row++) {
    const y = (row + 0.5) / PIXELS - MARGIN;
    const crossings = [];
    for (const ring of rings) {
      for (let i = 0; i < ring.length; i++) {
        const a = ring[i];
        const b = ring[(i + 1) % ring.length];
        // An end exactly on the row counts as above it, so a corner where a ring passes through
        // the row is counted once. Level sides are left out, which also rules out a division by
        // zero.
        if (a[1] <= y === b[1] <= y) continue;
        crossings.push({ x: a[0] + ((y - a[1]) / (b[1] - a[1])) * (b[0] - a[0]), turn: a[1] < b[1] ? 1 : -1 });
      }
    }
    crossings.sort((a, b) => a.x - b.x);
    let winding = 0;
    crossings.forEach(({ x, turn }, i) => {
      winding += turn;
      if (!winding) return;
      // Fills the pixels whose centres lie between this crossing and the next: x from 1 to 2 gives
      // columns 16 to 19. Rings are closed, so while the winding is not 0 another crossing
      // follows.
      const first = Math.ceil((x + MARGIN) * PIXELS - 0.5);
      const last = Math.floor((crossings[i + 1].x + MARGIN) * PIXELS - 0.5);
      ink.fill(1, row * columns + first, row * columns + last + 1);
    });
  }
  return ink;
}

function toSegment([x, y], a, b) {
  const [dx, dy] = [b[0] - a[0], b[1] - a[1]];
  const t = Math.min(1, Math.max(0, ((x - a[0]) * dx + (y - a[1]) * dy) / (dx * dx + dy * dy || 1)));
  return Math.hypot(x - a[0] - t * dx, y - a[1] - t * dy);
}

const toLine = (point, line) =>
  line.reduce((least, b, i) => (i ? Math.min(least, toSegment(point, line[i - 1], b)) : least), Infinity);

/** Which part of the outline each piece uncovers, and how wide its stroke must be for that. */
function divide(rings, pieces, width, height) {
  const columns = Math.ceil((width + 2 * MARGIN) * PIXELS);
  const rows = Math.ceil((height + 2 * MARGIN) * PIXELS);
  const ink = paint(rings, columns, rows);
  const owner = new Int16Array(ink.length).fill(-1);
  const place = (pixel) => [
    ((pixel % columns) + 0.5) / PIXELS - MARGIN,
    (Math.floor(pixel / columns) + 0.5) / PIXELS - MARGIN,
  ];
  const inked = [];
  for (let pixel = 0; pixel < ink.length; pixel++) if (ink[pixel]) inked.push(pixel);

  const idle = new Set();
  const claim = (pixels) => {
    for (const pixel of pixels) {
      const at = place(pixel);
      let least = Infinity;
      pieces.forEach(({ points }, i) => {
        // A quick way to pass over distant pieces. No piece is longer than 37 units, so 45 from
        // its first point leaves room beside its far end. Each inked pixel needs at least one
        // piece this near, or `owned` finds no list for it.
        if (idle.has(i) || Math.abs(points[0][0] - at[0]) > 45) return;
        const away = toLine(at, points);
        // Pieces come in writing order. With 3 as the least distance so far, one of another stroke
        // must come under 1.8, one of the same stroke only under 3.
        const earlier = owner[pixel] >= 0 && pieces[owner[pixel]].stroke !== pieces[i].stroke ? HEAD_START : 0;
        if (away >= least - earlier) return;
        least = away;
        owner[pixel] = i;
      });
    }
  };
  claim(inked);
  const owned = () => {
    const lists = pieces.map(() => []);
    for (const pixel of inked) lists[owner[pixel]].push(pixel);
    return lists;
  };
  owned().forEach((pixels, i) => {
    if (pixels.length >= LEAST_INK * PIXELS ** 2) return;
    // An idle piece keeps its index and comes out with width 0 and an empty region; its pixels go
    // to the neighbours in a second claim.
    idle.add(i);
  });
  const orphans = inked.filter((pixel) => idle.has(owner[pixel]));
  for (const pixel of orphans) owner[pixel] = -1;
  claim(orphans);

  // One polygon each: islands go to the piece that surrounds them.
  const around = [1, -1, columns, -columns];
  owned().forEach((pixels, i) => {
    // The lists are taken once, before the loop, while the votes read `owner` as it changes. The
    // largest island stays; each other one goes to the piece it touches on the most pixel sides,
    // or stays too when it touches none.
    const islands = islandsOf(pixels, around);
    islands.sort((a, b) => b.length - a.length);
    for (const island of islands.slice(1)) {
      const votes = new Map();
      for (const pixel of island) {
        for (const step of around) {
          const other = owner[pixel + step];
          if (other >= 0 && other !== i) votes.set(other, (votes.get(other) ?? 0) + 1);
        }
      }
      const winner = [...votes].sort((a, b) => b[1] - a[1])[0];
      if (winner) for (const pixel of island) owner[pixel] = winner[0];
    }
  });

  return owned().map((pixels, i) => {
    if (!pixels.length) return { width: 0, region: '' };
    // The stroke has to reach the farthest pixel on either side: 4.2 gives 2 × 4.2 + 0.6 = 9.
    const reach = Math.max(...pixels.map((pixel) => toLine(place(pixel), pieces[i].points)));
    return { width: Number((2 * reach + 0.6).toFixed(1)), region: regionOf(pixels, columns, place) };
  });
}

function islandsOf(pixels, around) {
  const left = new Set(pixels);
  const islands = [];
  for (const start of pixels) {
    if (!left.delete(start)) continue;
    const island = [start];
    // The loop also visits what is pushed while it runs, so the island grows until no neighbour is
    // left; `delete` succeeds once for each pixel, so none joins twice.
    for (const pixel of island) {
      for (const step of around) if (left.delete(pixel + step)) island.push(pixel + step);
    }
    islands.push(island);
  }
  return islands;
}

/** The outer boundary of the pixels, grown a little, as a polygon of few points. */
function regionOf(pixels, columns, place) {
  const grown = new Set();
  const reach = Math.round(OVERLAP * PIXELS);
  for (const pixel of pixels) {
    for (let dy = -reach; dy <= reach; dy++) {
      for (let dx = -reach; dx <= reach; dx++) {
        if (dx * dx + dy * dy <= reach * reach + 1) grown.add(pixel + dy * columns + dx);
      }
    }
  }
  // Sides of pixels with nothing beyond, walked with the inside on the right.
  const next = new Map();
  const corner = (pixel, dx, dy) => pixel + dx + dy * columns;
  for (const pixel of grown) {
    const sides = [
      [-columns, corner(pixel, 0, 0), corner(pixel, 1, 0)],
      [1, corner(pixel, 1, 0), corner(pixel, 1, 1)],
      [columns, corner(pixel, 1, 1), corner(pixel, 0, 1)],
      [-1, corner(pixel, 0, 1), corner(pixel, 0, 0)],
    ];
    for (const [step, from, to] of sides) {
      // A list, as two sides leave the same corner where pixels touch only diagonally.
      if (!grown.has(pixel + step)) next.set(from, [...(next.get(from) ?? []), to]);
    }
  }
  let longest = [];
  // Each side is used up once, until no loop is left. The longest is taken as the outer boundary,
  // so holes are filled.
  while (next.size) {
    const loop = [];
    let at = next.keys().next().value;
    while (next.has(at)) {
      loop.push(at);
      const ways = next.get(at);
      const to = ways.pop();
      if (!ways.length) next.delete(at);
      at = to;
    }
    if (loop.length > longest.length) longest = loop;
  }
  const half = 0.5 / PIXELS;
  const ring = longest.map((pixel) => place(pixel).map((value) => value - half));
  // A closed ring has no base line to measure from, so each half is simplified by itself. Joints
  // are kept once, and the last point goes because `Z` closes the path.
  const middle = Math.floor(ring.length / 2);
  const few = [...simplify(ring.slice(0, middle + 1)).slice(0, -1), ...simplify([...ring.slice(middle), ring[0]])];
  const points = few.slice(0, -1).map((point) => point.map((value) => short(value, 1)).join(' '));
  return `M${points.join('L')}Z`;
}

/** Leaves out the points that lie within `tolerance` of the line without them. */
function simplify(line, tolerance = 0.45) {
  // The farthest point stays and splits the line in two, until every part is flat enough. The
  // tolerance is below OVERLAP, so the growth is not all cut away again.
  let farthest = 0;
  let at = 0;
  for (let i = 1; i < line.length - 1; i++) {
    const away = toSegment(line[i], line[0], line.at(-1));
    if (away > farthest) [farthest, at] = [away, i];
  }
  if (farthest <= tolerance) return [line[0], line.at(-1)];
  return [...simplify(line.slice(0, at + 1), tolerance).slice(0, -1), ...simplify(line.slice(at), tolerance)];
}
