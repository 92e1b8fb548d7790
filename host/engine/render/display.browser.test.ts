/*
 * Drives a real canvas in the browser and judges it by its pixels and by the state and events it
 * reports. Several tests hold what the canvas shows against paintedPixels, the same drawing
 * painted from nothing, so that leftovers of partial repainting come to light. The canvas is
 * shared through one variable, opened before each test and closed after it. Pictures that become
 * sharp only after a while are polled, others are read after nextFrame.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { BLEND_MODE } from '#/native-package/engineCodes';
import { currentSurface, setSurface } from '../../views/surface';
import { difference, drag, madePointer, nextFrame, openCanvas, paintedPixels, shownPixels, touch } from '../testCanvas';
import { createRandom } from '../testKit';

let canvas: ReturnType<typeof openCanvas>;

beforeEach(() => {
  canvas = openCanvas();
  // The first test keeps a touch down while it reads pixels; such a pause must not count as a
  // gesture.
  canvas.engine.setDrawAndHoldEnabled!(false);
  canvas.engine.setLongPressEnabled!(false);
});

afterEach(() => canvas.close());

/**
 * Looks the id up by name in the engine's own list; a name that isn't there throws here.
 */
function pick(name: string, width: number) {
  const { engine } = canvas;
  const brushes: { id: string; name: string }[] = JSON.parse(engine.getBrushesJson());
  engine.selectBrush(brushes.find((brush) => brush.name === name)!.id);
  engine.setWidth(width);
}

/**
 * Nine points, 40 apart: zigzag(100) goes (40, 100), (80, 160), (120, 100) and so on to (360,
 * 100).
 */
const zigzag = (y: number) => Array.from({ length: 9 }, (_, i) => [40 + i * 40, y + (i % 2) * 60] as const);

test('ink under the pen looks as it will when the pen is lifted', async () => {
  const { engine } = canvas;
  engine.setColor(0.9, 0.4, 0.1, 1);
  pick('Pen', 40);
  await drag(...zigzag(100));
  await drag(...zigzag(250));
  const base = engine.activeLayerId();
  const top = engine.createLayer('Top');
  engine.setLayerBlendMode(top, BLEND_MODE.Multiply);
  engine.setColor(0.2, 0.5, 0.9, 1);

  const cases = [
    { layer: top, brush: 'Pen' },
    { layer: base, brush: 'Pen' },
    { layer: base, brush: 'Hard Mask' },
  ];
  for (const [i, { layer, brush }] of cases.entries()) {
    engine.setActiveLayer(layer);
    pick(brush, 30);
    const before = await shownPixels(engine);
    // The columns are 90 apart and the pen is 30 wide, so no case paints over another, yet each
    // crosses both zigzags.
    await touch('touchStart', [60 + i * 90, 60]);
    for (let y = 90; y <= 360; y += 30) await touch('touchMove', [60 + i * 90, y]);
    const live = await shownPixels(engine);
    await touch('touchEnd');
    await nextFrame();
    const finished = await shownPixels(engine);
    // Without this a stroke that never showed would pass the next check, as nothing equals
    // nothing.
    expect(difference(before, finished), brush).toBeGreaterThan(1000);
    expect(difference(live, finished), brush).toBeLessThan(100);
  }
});

test('a text that goes takes along what swings out of its room', async () => {
  const { engine } = canvas;
  const before = await shownPixels(engine);
  // The dots combine with the letter and pile up below it, out of the room of an ordinary line.
  const text = engine.addRichText(`f${'\u0323'.repeat(3)}`, 60, 100, 90, 0, 0, 0, 1, '');
  await nextFrame();
  expect(difference(before, await shownPixels(engine))).toBeGreaterThan(500);
  engine.removeItem(text);
  await nextFrame();
  // Exactly zero: a single pixel left of the dots fails.
  expect(difference(before, await shownPixels(engine))).toBe(0);
});

test('whatever changes, the canvas shows what painting from nothing gives', async () => {
  const { engine } = canvas;
  // A fixed seed, so that a failing step comes again in the next run.
  const random = createRandom(7);
  pick('Pen', 12);
  for (let i = 0; i < 4; i++) await drag(...zigzag(60 + i * 130));
  // Read anew for every pick, since earlier changes may have altered which items there are.
  const ids = () => JSON.parse(engine.getAllStrokesPayload!()).map((item: { lid: number }) => item.lid) as number[];
  const item = () => random.pick(ids());
  // Functions, so that items and numbers are drawn only when a change is picked. Their source text
  // also names the change in the failure message.
  const changes = [
    () => engine.setItemPosition(item(), random.below(200), random.below(600)),
    () => engine.setItemOpacity(item(), random.between(0.2, 1)),
    () => engine.sendItemToBack(item()),
    () => engine.setActiveLayer(engine.createLayer('Layer')),
    () => engine.moveItemToLayer!(item(), engine.activeLayerId()),
    () => engine.setLayerBlendMode(engine.activeLayerId(), random.below(12)),
    () => engine.setLayerOpacity(engine.activeLayerId(), random.between(0.3, 1)),
    () => engine.setViewTransform(random.below(80), random.below(80), random.between(0.5, 2), random.between(-1, 1)),
    () => engine.setViewTransform(random.below(300) - 150, random.below(300) - 150, 1, 0),
    () => engine.setGridType(random.below(8)),
    () => engine.setBackground(1, random.between(0, 1), 0.9, 0.9),
    () => engine.undoLayerOp!(),
    () => drag(...zigzag(random.below(500))),
  ];
  for (let step = 0; step < 32; step++) {
    const change = random.pick(changes);
    await change();
    await nextFrame();
    // Compares after steps 3, 7, 11 and so on to 31, so that four changes pile up between two
    // looks.
    if (step % 4 !== 3) continue;
    const painted = await paintedPixels(engine);
    // On a busy machine the sharp picture takes its time. Lines of the grid may fall beside each other by a part of a pixel.
    await expect
      .poll(async () => difference(await shownPixels(engine), painted), {
        message: `${step}: ${change}`,
      })
      .toBeLessThan(400);
  }
});

/**
 * The window keeps its size on the page and only its pixels multiply: 400 wide at scale 2 gives a
 * surface of 800. Needs a surface that is already set.
 */
function moveTo(scale: number) {
  const [width, height] = [window.innerWidth * scale, window.innerHeight * scale];
  setSurface({ ...currentSurface()!, width, height, scale });
}

test('on a screen of another density everything lies where it lay, from the first frame on', async () => {
  const { engine, names, take } = canvas;
  take();
  moveTo(1.5);
  expect(names(), 'an untouched canvas is no edited one').toEqual(['viewTransformChanged', 'viewportSizeChanged']);
  moveTo(1);

  pick('Pen', 20);
  engine.setViewTransform(10, 30, 1, 0);
  engine.setArtboardPosition!(40, 60);
  engine.guideSetOrigin!(70, 90);
  await drag([100, 200], [200, 200]);
  await shownPixels(engine);
  take();
  // No frame is awaited between this and the reading of pixels below, so the canvas must be right
  // as soon as the surface has changed.
  moveTo(2);
  const shown = document.querySelector('canvas')!.getContext('2d')!;
  // Takes page coordinates: (150, 200) is pixel (300, 400) at density 2. The line lies there,
  // while 240 is well outside its width of 20.
  const greenAt = (x: number, y: number) => shown.getImageData(2 * x, 2 * y, 1, 1).data[1];
  expect(greenAt(150, 200)).toBeLessThan(100);
  expect(greenAt(150, 240)).toBeGreaterThan(200);
  // Places kept in pixels double with the density, such as panX from 10 to 20, while the pan in
  // page units stays 10.
  expect(take().map(({ name, text }) => [name, JSON.parse(text)])).toEqual([
    ['artboardChanged', {}],
    ['guideChanged', {}],
    ['viewTransformChanged', expect.objectContaining({ panX: 20, panY: 60, panCssX: 10, panCssY: 30 })],
    ['viewportSizeChanged', {}],
  ]);
  expect(JSON.parse(engine.getWorkspaceStateJson!())).toMatchObject({ artboard: { x: 80, y: 120 }, dpr: 2 });
  expect(JSON.parse(engine.getOverlaysStateJson!()).guide).toMatchObject({ originX: 140, originY: 180 });
});

test('a line goes on under the hand when the density changes in the middle of it', async () => {
  const hand = madePointer('pen');
  hand('down', [100, 200]);
  hand('move', [150, 200]);
  moveTo(2);
  hand('move', [200, 220]);
  hand('up', [200, 220]);
  const [{ points }] = JSON.parse(canvas.engine.getAllStrokesPayload!());
  // Points before and after the change are in the same units: the last is neither doubled nor
  // halved.
  expect(points.map(({ x, y }: { x: number; y: number }) => [x, y])).toEqual([
    [100, 200],
    [150, 200],
    [200, 220],
  ]);
});

test('a canvas that nobody touches comes to rest', async () => {
  const [{ id }] = JSON.parse(canvas.engine.getBrushesJson());
  // So much that the surroundings of the view take more than one slice.
  for (let i = 0; i < 3000; i++) {
    // Thirty columns 30 apart and a hundred rows 15 apart, beginning 300 outside the view: stroke
    // 31 is shifted by -270 and -285.
    const points = zigzag(0).map(([x, y]) => ({
      x: x - 300 + (i % 30) * 30,
      y: y - 300 + Math.floor(i / 30) * 15,
      p: 1,
    }));
    canvas.engine.applyCollabStroke!(id, JSON.stringify({ width: 8 }), JSON.stringify(points));
  }
  // Each slice of painting asks for the next one so.
  const slices = vi.spyOn(MessagePort.prototype, 'postMessage');
  // Counts the slices within 100 ms. The spy still passes the calls on, so painting continues
  // while it is watched.
  const slicesNow = async () => {
    slices.mockClear();
    await new Promise((resolve) => setTimeout(resolve, 100));
    return slices.mock.calls.length;
  };
  // Passes at the first quiet stretch; a canvas that keeps asking for slices never has one.
  await expect.poll(slicesNow).toBe(0);
});

test("other people's strokes show while they grow, and finished they lie where painting from nothing puts them", async () => {
  const { engine } = canvas;
  // The work must be synchronous, for the flag falls as soon as it returns. The drags in between
  // therefore count as one's own.
  const remotely = <T>(work: () => T) => {
    engine.setRemoteApply!(true);
    const result = work();
    engine.setRemoteApply!(false);
    return result;
  };
  const idOf = (name: string) =>
    JSON.parse(engine.getBrushesJson()).find((brush: { name: string }) => brush.name === name).id;
  pick('Pen', 24);
  await drag(...zigzag(200));
  const base = engine.activeLayerId();
  const top = engine.createLayer('Top');
  engine.setLayerBlendMode(top, BLEND_MODE.Multiply);
  // On top of everything, below another layer, taking ink away, with grain, with stamps.
  const pens = [
    { layer: top, brush: 'Pen', opacity: 1 },
    { layer: base, brush: 'Pen', opacity: 0.5 },
    { layer: base, brush: 'Hard Mask', opacity: 1 },
    { layer: top, brush: 'Soft Pencil', opacity: 0.8 },
    { layer: base, brush: 'Airbrush', opacity: 1 },
  ];
  // Pen 0 goes from (40, 80) to (98, 341), and each further pen runs 70 to the right of the one
  // before.
  const path = (i: number) => Array.from({ length: 30 }, (_, k) => ({ x: 40 + i * 70 + 2 * k, y: 80 + 9 * k, p: 0.5 }));
  pens.forEach(({ layer, brush, opacity }, i) => {
    // The beginning of a peer's stroke names no layer, so the active one is set first.
    engine.setActiveLayer(layer);
    const look = JSON.stringify({ width: 16, opacity, color: [0.1 + 0.2 * i, 0.6, 0.2] });
    remotely(() => engine.peerStrokeBegin!(`p${i}`, idOf(brush), look, '[]'));
  });
  // All five grow in turn, three points a frame, so that none is finished before another begins.
  for (let k = 0; k < 30; k += 3) {
    remotely(() => {
      for (const i of pens.keys()) engine.peerStrokeAddPoints!(`p${i}`, JSON.stringify(path(i).slice(k, k + 3)));
    });
    await nextFrame();
  }
  const isRight = async () => difference(await shownPixels(engine), await paintedPixels(engine));
  await expect.poll(isRight).toBeLessThan(100);
  // Somebody draws over one of them before it ends.
  engine.setActiveLayer(base);
  // This line runs across the growing strokes, and the view then moves while they are still open.
  await drag([100, 300], [350, 120]);
  engine.setViewTransform(30, 10, 1, 0);
  await expect.poll(isRight).toBeLessThan(400);
  remotely(() => {
    // The end brings the whole path once more, not just the last points.
    for (const i of pens.keys()) engine.peerStrokeEnd!(`p${i}`, JSON.stringify(path(i)));
  });
  await expect.poll(isRight).toBeLessThan(100);
});

test('many strokes show sharply where they are being moved', async () => {
  const { engine } = canvas;
  const [{ id: brush }] = JSON.parse(engine.getBrushesJson());
  const ids = Array.from({ length: 400 }, (_, i) => {
    const points = zigzag(0).map(([x, y]) => ({ x: x / 8 + (i % 20) * 18, y: y / 4 + Math.floor(i / 20) * 20, p: 1 }));
    return engine.applyCollabStroke!(brush, JSON.stringify({ width: 5 }), JSON.stringify(points));
  });
  const before = await paintedPixels(engine);
  // Really moves the strokes to get the picture to aim for, then moves them back, so that the live
  // transform below starts from the old places.
  engine.setRemoteApply!(true);
  for (const id of ids) engine.applyItemTransform(id, 0, 0, 25, 35, 1, 1, 0);
  const moved = await paintedPixels(engine);
  for (const id of ids) engine.applyItemTransform(id, 0, 0, -25, -35, 1, 1, 0);
  engine.applyPeerLiveTransform!(JSON.stringify(ids), 0, 0, 25, 35, 1, 1, 0);
  engine.setRemoteApply!(false);
  // A fiftieth of what the move itself changes: if that is 50,000, fewer than 1,000 may differ.
  // Strokes left behind or blurred would exceed it.
  const most = difference(before, moved) / 50;
  await expect.poll(async () => difference(await shownPixels(engine), moved)).toBeLessThan(most);
  // No real move followed, so everything must return to where it was.
  engine.endPeerLiveTransform!(0);
  await expect.poll(async () => difference(await shownPixels(engine), before)).toBeLessThan(100);
});
