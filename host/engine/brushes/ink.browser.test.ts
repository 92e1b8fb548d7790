/*
 * Paints strokes with real brushes on small canvases and checks the pixels that come out. The
 * brush files and packs are fetched once and put on one shelf, which a single inker shares among
 * the tests, so what one stroke leaves in its caches meets the next one too. `stroke` makes the
 * settings from a brush's own defaults, `path` the points, and `sheet` the canvas. Most checks
 * compare two ways of drawing the same ink, since the exact look of a brush is free to change; the
 * tolerances leave room for rounding and soft borders.
 */
import { beforeAll, expect, test } from 'vitest';
import type { BrushState } from '#/native-package/engineTypes';
import { BUNDLE, writeFile } from '../../files.ts';
import { leafBounds, newStroke } from '../document/nodes.ts';
import { POINT_SIZE } from '../model.ts';
import { type Brush, createBrushShelf, createInker } from './index.ts';

const files = import.meta.glob<string>('../assets/brushes/*/*', { query: '?url', import: 'default', eager: true });
const packs = import.meta.glob<string>('../../../server/files/brushpacks/*/*.tar', {
  query: '?url',
  import: 'default',
  eager: true,
});
const shelf = createBrushShelf();
/**
 * Made before the shelf has any brush, which works because the inker looks a brush up by its id at
 * each call.
 */
const inker = createInker(shelf);

// `load` reads from the file store, so each file has to be written there first. The part of the
// path behind `/brushes/` is kept, so a file stays in the folder of its brush. Packs are installed
// straight from their bytes.
beforeAll(async () => {
  for (const [name, url] of Object.entries(files)) {
    const bytes = new Uint8Array(await (await fetch(url)).arrayBuffer());
    writeFile(`${BUNDLE}brushes/${name.split('/brushes/')[1]}`, bytes);
  }
  shelf.load(`${BUNDLE}brushes`);
  for (const url of Object.values(packs)) shelf.install(new Uint8Array(await (await fetch(url)).arrayBuffer()));
});

const SIDE = 300;

function sheet(ground?: string, side = SIDE): CanvasRenderingContext2D {
  const canvas = document.createElement('canvas');
  canvas.width = canvas.height = side;
  // The tests read pixels back after nearly each stroke, so the canvas is asked for in plain
  // memory. This also takes `paint` through the branch of `finish` that reads a pixel.
  const context = canvas.getContext('2d', { willReadFrequently: true })!;
  if (ground) {
    context.fillStyle = ground;
    context.fillRect(0, 0, side, side);
  }
  return context;
}

/**
 * A name that no brush bears fails here, when its defaults are read. The seed is fixed so that
 * scattered dabs fall alike in each drawing of a comparison; `settings` come last and so win over
 * the defaults.
 */
function stroke(name: string, settings: Partial<BrushState> = {}) {
  const brush = shelf.brushes.find((each) => each.name === name)!;
  const { width, opacity, smoothness } = brush;
  const state: BrushState = {
    brushId: brush.id,
    width,
    opacity,
    smoothness,
    color: [0.5, 0.3, 0.6],
    seed: 3,
    ...settings,
  };
  return { brushId: brush.id, state };
}

/** Points of x, y and pressure, as a pen without speed and tilt gives them. */
function path(count: number, at: (t: number) => [number, number, number]): Float64Array {
  // Whatever `at` doesn't give stays NaN, which for the speed means that it is taken from the
  // distances.
  const points = new Float64Array(count * POINT_SIZE).fill(Number.NaN);
  // `t` runs from 0 to 1 with both ends included. A single point would divide 0 by 0, so the
  // divisor is at least 1 and its `t` is 0.
  for (let i = 0; i < count; i++) points.set(at(i / Math.max(1, count - 1)), i * POINT_SIZE);
  return points;
}

/** A loop that crosses itself, from light to firm. */
const loop = path(90, (t) => [150 + 90 * Math.sin(7 * t), 150 + 70 * Math.cos(5 * t), 0.2 + 0.6 * t]);

const alphaAt = (context: CanvasRenderingContext2D, x: number, y: number) => context.getImageData(x, y, 1, 1).data[3];

/** The same by a hand so fast that the points lie far apart. */
const fast = path(14, (t) => [150 + 90 * Math.sin(7 * t), 150 + 70 * Math.cos(5 * t), 0.2 + 0.6 * t]);

/** Up and down in tight bends, over its own ink. */
const scribble = path(120, (t) => [60 + 180 * t, 150 + 60 * Math.sin(50 * t), 0.3 + 0.4 * t]);

/** What tells one way to lay ink from another. */
const kindOf = (brush: Brush) =>
  [
    brush.renderTypeName,
    brush.isEraser,
    brush.nib < 1,
    Boolean(brush.grainTexture),
    brush.motifs > 0,
    brush.shapeTextures.length > 0,
    brush.maxShapeScatter > 0,
    brush.minShapeSpacing < brush.maxShapeSpacing,
    brush.rotateAlongPath,
  ].join();

/** One brush of each kind that lays ink. */
const samples = () =>
  new Map(
    shelf.brushes
      .filter(({ renderTypeName }) => renderTypeName !== 'None')
      .toReversed()
      .map((brush) => [kindOf(brush), brush]),
  ).values();

// `finished` is painted in one go. `drawn` is built as a live stroke: settled ink goes onto
// `body`, the tip on top of it, and only then is the whole laid on the ground with the stroke's
// opacity. Laying body and tip down one by one at 0.7 would show a darker place where they
// overlap.
test('drawn bit by bit every kind of brush looks as drawn at once', async () => {
  for (const { name, isEraser } of samples()) {
    // An eraser needs ink to take away and an ordinary brush a ground to darken, so each has its
    // own opaque ground.
    const ground = isEraser ? '#357' : '#fff';
    for (const [way, points] of Object.entries({ loop, fast, scribble })) {
      // The piece at the cut lies there twice under the pen: seen at the soft border of a long one.
      const slight = way === 'fast' ? 40 : 24;
      const ink = { ...stroke(name, { opacity: 0.7 }), points };
      const [finished, drawn, body, tip] = [sheet(ground), sheet(ground), sheet(), sheet()];
      inker.paint(finished, ink, 1);

      const live = inker.begin(ink.brushId, ink.state, 1);
      // Four points at a time; `subarray` stops at the end, so the last portion may be shorter and
      // its count is taken from its real length.
      for (let i = 0; i < points.length; i += 4 * POINT_SIZE) {
        const portion = points.subarray(i, i + 4 * POINT_SIZE);
        // Such a layer draws the whole stroke again at each call, so the old picture has to go
        // first or the ink would pile up.
        if (live.redraws) body.clearRect(0, 0, SIDE, SIDE);
        live.extend(body, portion, portion.length / POINT_SIZE);
      }
      live.tip(tip);
      body.drawImage(tip.canvas, 0, 0);
      drawn.globalAlpha = live.opacity;
      if (live.erases) drawn.globalCompositeOperation = 'destination-out';
      drawn.drawImage(body.canvas, 0, 0);

      const [bare, one, other] = [sheet(ground), finished, drawn].map(
        (context) => context.getImageData(0, 0, SIDE, SIDE).data,
      );
      let inked = 0;
      let off = 0;
      // `i` stands on the alpha byte and `i - 2` on green. Alpha tells what an eraser did, green
      // what ink did to an opaque ground.
      for (let i = 3; i < one.length; i += 4) {
        const differs = (a: typeof one, b: typeof one, by: number) =>
          Math.abs(a[i] - b[i]) > by || Math.abs(a[i - 2] - b[i - 2]) > by;
        if (differs(one, bare, 5)) inked++;
        if (differs(one, other, slight)) off++;
      }
      expect(inked, name).toBeGreaterThan(300);
      // The share is taken of the inked pixels, not of the sheet, where a thin stroke would hide
      // its faults among 90,000 pixels. The check before it makes sure that there is ink to divide
      // by.
      expect(off / inked, `${name}, ${way}`).toBeLessThan(0.01);
    }
  }
});

test('a see-through stroke is even where it crosses itself, also while it grows', () => {
  // The first half runs right along y = 150, the second slants down from the upper right. At t =
  // 0.75 it is at x = 150 + 400 * 0 and y = 20 + 520 * 0.25 = 150, so the two cross at (150, 150).
  const cross = path(80, (t) =>
    t < 0.5 ? [20 + 480 * t, 150, 0.5] : [150 + 400 * (0.75 - t), 20 + 520 * (t - 0.5), 0.5],
  );
  const { brushId, state } = stroke('Marker', { opacity: 0.5, width: 20 });
  const context = sheet();
  inker.paint(context, { brushId, state, points: cross }, 1);
  expect(alphaAt(context, 150, 150)).toBe(alphaAt(context, 60, 150));

  const body = sheet();
  const live = inker.begin(brushId, state, 1);
  // One point per call gives the most seams between settled parts.
  for (let i = 0; i < cross.length; i += POINT_SIZE) live.extend(body, cross.subarray(i, i + POINT_SIZE), 1);
  // The body is drawn without the opacity of 0.5, which is left to whoever lays it on the picture.
  // So its pixels are opaque and hold the plain colour: 0.5, 0.3 and 0.6 of 255 are 128, 77 and
  // 153.
  const along = body.getImageData(40, 150, 150, 1).data;
  // Neither a gap where two parts meet nor a brighter place where the stroke crosses itself.
  expect(along.filter((byte, i) => Math.abs(byte - [128, 77, 153, 255][i % 4]) > 2)).toHaveLength(0);
});

test('a long see-through stroke is one even sheet, though it is filled in slices', () => {
  const context = sheet();
  // About 32 waves over 220 pixels lie some 7 apart, so a stroke 20 wide leaves no gap between
  // them.
  const shading = path(900, (t) => [40 + 220 * t, 150 + 60 * Math.sin(200 * t), 0.5]);
  inker.paint(context, { ...stroke('Marker', { opacity: 0.5, width: 20 }), points: shading }, 1);
  const middle = context.getImageData(60, 110, 180, 80).data.filter((_, i) => i % 4 === 3);
  // One single value in the whole area: half of 255, rounded. A seam between slices or a doubled
  // layer would add a second one.
  expect([...new Set(middle)]).toEqual([128]);
});

test('a pen swells with pressure, and a tap leaves a dot', () => {
  const context = sheet();
  const line = path(60, (t) => [20 + 260 * t, 100, t]);
  inker.paint(context, { ...stroke('Dynamic Pen', { width: 20 }), points: line }, 1);
  // Counts the pixels with any ink in the column from y = 70 to 129. Pressure equals `t`, so it is
  // about 0.27 at x = 90 and 0.96 at x = 270.
  const thickness = (x: number) =>
    Array.from({ length: 60 }, (_, i) => alphaAt(context, x, 70 + i)).filter(Boolean).length;
  expect(thickness(270)).toBeGreaterThan(2 * thickness(90));

  // A single point has no direction and no length, yet must give ink. It lies far below the line,
  // so the same sheet will do.
  inker.paint(context, { ...stroke('Pen', { width: 10 }), points: path(1, () => [50, 250, 0.5]) }, 1);
  expect(alphaAt(context, 50, 250)).toBe(255);
});

test('chalk darkens with pressure and with each pass, first on the peaks of the paper, and is as dark from afar', () => {
  // Positions are divided by the scale and so cover the same pixels at each one, while the width
  // stays 30 canvas units: 90 pixels at scale 3. The `% 2` term makes x run to and fro, so three
  // passes go from 0 to the far side, back, and there again.
  const drawn = (pressure: number, scale: number, passes = 1) => {
    const context = sheet();
    context.scale(scale, scale);
    const line = path(60 * passes, (t) => [
      (SIDE / scale) * Math.abs(((t * passes + 1) % 2) - 1),
      150 / scale,
      pressure,
    ]);
    inker.paint(context, { ...stroke('Dry Pastel', { width: 30 }), points: line }, scale);
    return context.getImageData(60, 145, 180, 10).data.filter((_, i) => i % 4 === 3);
  };
  const darkness = (alphas: Uint8ClampedArray) => alphas.reduce((sum, alpha) => sum + alpha, 0) / alphas.length;
  const [light, firm, thrice] = [drawn(0.2, 3), drawn(0.9, 3), drawn(0.2, 3, 3)];
  // The tenth and ninetieth percentile stand for pits and peaks, so a few odd pixels don't decide.
  // Typed arrays sort by number without a comparing function.
  const [pit, peak] = [0.1, 0.9].map((part) => light.toSorted()[Math.floor(part * light.length)]);
  expect(peak).toBeGreaterThan(3 * pit);
  expect(darkness(thrice)).toBeGreaterThan(2 * darkness(light));
  expect(darkness(firm)).toBeGreaterThan(3 * darkness(light));
  // Pressed hard it leaves no pinholes.
  expect(firm.toSorted()[Math.floor(0.02 * firm.length)]).toBeGreaterThan(0.4 * darkness(firm));
  // The same peaks, whatever the pressure.
  expect(light.every((alpha, i) => alpha <= firm[i] + 2)).toBe(true);
  expect(Math.abs(darkness(drawn(0.2, 1)) - darkness(light))).toBeLessThan(6);
});

test('a wash that is still wet takes more colour with each pass', () => {
  // The second pass runs back over the first. Wet colour adds only part of a dose for it, so the
  // check asks for 15 percent more ink and not for double.
  const [once, twice] = [1, 2].map((passes) => {
    const context = sheet();
    const line = path(60 * passes, (t) => [SIDE * Math.abs(((t * passes + 1) % 2) - 1), 150, 0.5]);
    inker.paint(context, { ...stroke('Watercolor', { width: 60 }), points: line }, 1);
    return context.getImageData(60, 140, 180, 20).data.reduce((sum, byte, i) => (i % 4 === 3 ? sum + byte : sum), 0);
  });
  expect(twice).toBeGreaterThan(1.15 * once);
});

test('a stroke uncovers whole motifs, and a narrow one smaller ones', () => {
  const drawn = (width: number, way: (t: number) => [number, number, number]) => {
    const context = sheet();
    inker.paint(context, { ...stroke('Memphis 17', { width }), points: path(40, way) }, 1);
    return context;
  };
  // 900 wide covers the whole sheet of 300, so this shows each motif and serves as the measure for
  // the narrower stroke.
  const all = drawn(900, (t) => [SIDE * t, 150, 0.5]);
  const some = drawn(80, (t) => [SIDE * t, 90 + 120 * t, 0.5]);
  const inkOf = (context: CanvasRenderingContext2D, x: number, y: number) =>
    context.getImageData(x, y, 30, 30).data.reduce((sum, byte) => sum + byte, 0);
  let whole = 0;
  for (let x = 0; x < SIDE; x += 30) {
    for (let y = 0; y < SIDE; y += 30) {
      const ink = inkOf(some, x, y);
      // In each cell of 30 pixels the narrow stroke has left either nothing or just as much as the
      // full picture has there; a motif cut off by the stroke's border would give a sum in
      // between.
      expect([0, inkOf(all, x, y)]).toContain(ink);
      if (ink > 0) whole++;
    }
  }
  expect(whole).toBeGreaterThan(10);
  expect(
    inkOf(
      drawn(16, () => [150, 150, 0.5]),
      135,
      135,
    ),
  ).toBeGreaterThan(0);
});

test.each(['Hard Pencil', 'Charcoal', 'Watercolor'])('a thin line of %s is unbroken from afar', (name) => {
  const context = sheet();
  // At a quarter of the size a width of 2 is half a pixel, where grain could easily break the
  // line.
  context.scale(0.25, 0.25);
  const slanting = path(60, (t) => [1200 * t, 500 + 160 * t, 0.5]);
  inker.paint(context, { ...stroke(name, { width: 2 }), points: slanting }, 0.25);
  // Sums the alpha of each column, whatever rows the slanting line crosses there. The columns
  // start at 20 and end at 279, which leaves out both ends of the stroke.
  const columns = Array.from({ length: 260 }, (_, i) =>
    context.getImageData(20 + i, 0, 1, SIDE).data.reduce((sum, byte, at) => (at % 4 === 3 ? sum + byte : sum), 0),
  );
  const mean = columns.reduce((sum, ink) => sum + ink, 0) / columns.length;
  expect(Math.min(...columns)).toBeGreaterThan(mean / 3);
});

test.each(['Dry Pastel', 'Charcoal', 'Soft Pencil', 'Watercolor'])(
  'the points of the pen leave no mark in %s',
  (name) => {
    // The same straight line with 6 and with 101 points, so dabs or joints tied to the points
    // would show as a difference.
    const [few, many] = [6, 101].map((count) => {
      const context = sheet();
      const line = path(count, (t) => [40 + 220 * t, 90 + 120 * t, 0.5]);
      // A measured speed, so that it doesn't depend on the points.
      for (let i = 3; i < line.length; i += POINT_SIZE) line[i] = 1;
      inker.paint(context, { ...stroke(name, { width: 40 }), points: line }, 1);
      return context.getImageData(0, 0, SIDE, SIDE).data;
    });
    expect(few.filter((byte, i) => i % 4 === 3 && Math.abs(byte - many[i]) > 24).length).toBeLessThan(20);
  },
);

test('an airbrush keeps its colour at the lightest pressure', () => {
  const context = sheet();
  const light = path(60, (t) => [40 + 220 * t, 150, 0.08]);
  inker.paint(context, { ...stroke('Airbrush', { color: [0.9, 0.5, 0.1] }), points: light }, 1);
  const [r, g, b, a] = context.getImageData(150, 150, 1, 1).data;
  // Below this the colour read back means little: a canvas usually keeps colour multiplied by
  // alpha, so at an alpha of 9 a channel comes in steps of 255 / 9, about 28.
  expect(a).toBeGreaterThan(8);
  // With so little of it a channel is known to about a tenth.
  const off = [r - 230, g - 128, b - 26].map((by) => Math.abs(by) / 255);
  expect(Math.max(...off)).toBeLessThan(0.12);
});

test('masks take ink away, hard ones all of it', () => {
  const context = sheet('#357');
  const across = path(30, (t) => [20 + 260 * t, 150, 0.5]);
  inker.paint(context, { ...stroke('Hard Mask'), points: across }, 1);
  expect(alphaAt(context, 150, 150)).toBe(0);
  // Moves the same stroke to y = 250 by replacing the second of each six numbers; the 6 has to
  // agree with `POINT_SIZE`.
  inker.paint(
    context,
    { ...stroke('Soft Mask', { opacity: 0.5 }), points: across.map((v, i) => (i % 6 === 1 ? 250 : v)) },
    1,
  );
  // At an opacity of 0.5 about half of the ground's 255 should be left, with room for the soft
  // shape.
  expect(alphaAt(context, 150, 250)).toBeGreaterThan(100);
  expect(alphaAt(context, 150, 250)).toBeLessThan(200);
  expect(alphaAt(context, 150, 50)).toBe(255);
});

test('no ink lies beyond the reach, and a tile shows what the whole picture shows there', () => {
  for (const { name, isEraser } of samples()) {
    if (isEraser) continue;
    const ink = { ...stroke(name, { width: 30 }), points: path(40, (t) => [130 + 40 * t, 150 - 30 * t, t]) };
    const whole = sheet('#fff');
    inker.paint(whole, ink, 1);
    const reach = inker.reach(ink);
    // The stroke's leftmost point is at x = 130, so everything further left than the reach must
    // still be white. The width is at least 1 because `getImageData` throws on 0.
    const beyond = whole.getImageData(0, 0, Math.max(1, Math.floor(130 - reach)), SIDE).data;
    expect(
      beyond.some((byte) => byte < 255),
      name,
    ).toBe(false);

    const tile = sheet('#fff', 50);
    // The tile shows the square from (100, 100) to (150, 150), which is compared with the same
    // part of the whole picture.
    tile.translate(-100, -100);
    inker.paint(tile, ink, 1);
    const again = sheet('#fff');
    inker.paint(again, ink, 1);
    const off = (one: ImageData, other: ImageData) =>
      one.data.filter((byte, i) => Math.abs(byte - other.data[i]) > 24).length;
    expect(off(tile.getImageData(0, 0, 50, 50), whole.getImageData(100, 100, 50, 50)), name).toBeLessThan(10);
    // A part drawn for a tile leaves nothing behind for the next picture.
    expect(off(again.getImageData(0, 0, SIDE, SIDE), whole.getImageData(0, 0, SIDE, SIDE)), name).toBe(0);
  }
});

test('the ink of a fast hand stays within the bounds of its stroke', () => {
  // Six points over a wide arc: the curve between them can swing out past the points themselves.
  const bend = path(6, (t) => [30 + 200 * Math.sin(Math.PI * t), 40 + 220 * t, 0.5]);
  for (const { name, isEraser } of samples()) {
    if (isEraser) continue;
    const node = newStroke({ ...stroke(name, { width: 4 }), points: bend, isEraser });
    const { minX, minY, maxX, maxY } = leafBounds(node, (ink) => inker.reach(ink));
    const context = sheet();
    inker.paint(context, node, 1);
    // Clears the bounds, so whatever is left was drawn outside of them.
    context.clearRect(minX, minY, maxX - minX, maxY - minY);
    expect(
      context.getImageData(0, 0, SIDE, SIDE).data.some((byte) => byte > 0),
      name,
    ).toBe(false);
  }
});

test('a stroke that leads far out of the picture and back shows there as in a larger one, and takes no longer', () => {
  const corners = [
    [-200, 130],
    [150, 160],
    [1e9, -1e9],
    [160, 170],
    [2000, 2100],
    [-400, 180],
    [120, 150],
  ];
  // Turns `t` back into the index of a corner; rounding undoes the small error of the division.
  // The corner a billion units away would keep any code busy that walks the whole length in small
  // steps.
  const far = path(corners.length, (t) => [
    ...(corners[Math.round(t * (corners.length - 1))] as [number, number]),
    0.5,
  ]);
  for (const { name, isEraser } of samples()) {
    if (isEraser) continue;
    const ink = { ...stroke(name, { width: 20 }), points: far };
    // The larger sheet has a margin of 300 on each side, and its middle shows what the picture
    // shows.
    const [picture, larger] = [sheet('#fff'), sheet('#fff', 3 * SIDE)];
    inker.paint(picture, ink, 1);
    larger.translate(SIDE, SIDE);
    inker.paint(larger, ink, 1);
    const [one, other] = [picture.getImageData(0, 0, SIDE, SIDE), larger.getImageData(SIDE, SIDE, SIDE, SIDE)];
    expect(one.data.filter((byte, i) => Math.abs(byte - other.data[i]) > 24).length, name).toBeLessThan(200);
    // Two empty pictures would be equal too, so there has to be ink.
    expect(one.data.filter((byte) => byte < 250).length, name).toBeGreaterThan(500);
  }
});

test('an unknown brush draws plainly, and a broken or endless stroke is borne', () => {
  const context = sheet();
  const state = { ...stroke('Pen').state, brushId: 'brush_object_unknown', width: 6 };
  const points = path(50_000, (t) => [150 + 100 * Math.cos(900 * t), 150 + 100 * Math.sin(901 * t), 0.5]);
  // A broken number amid good ones must neither throw nor wipe out the rest of the stroke.
  points.set([Number.NaN, Number.POSITIVE_INFINITY], 600);
  inker.paint(context, { brushId: 'brush_object_unknown', state, points }, 1);
  // The stroke starts here: at t = 0 the cosine is 1 and the sine 0.
  expect(alphaAt(context, 250, 150)).toBe(255);
  inker.paint(context, { brushId: 'brush_object_unknown', state, points: new Float64Array() }, 1);
});
