/*
 * Runs exports, canvas captures and layer pictures on a real engine and judges them by decoding
 * the results in the browser. Each test gets a fresh canvas that already bears one stroke of width
 * 12, and it is closed again afterwards. Because much of the work ends later than the call that
 * began it, the tests poll files and picture addresses until they change.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { CACHE, readFile } from '../../files';
import { layerPicture } from '../madePictures';
import { difference, drag, nextFrame, openCanvas, pixelsOf, touch } from '../testCanvas';

let canvas: ReturnType<typeof openCanvas>;

beforeEach(async () => {
  canvas = openCanvas();
  const { engine } = canvas;
  engine.setDrawAndHoldEnabled!(false);
  engine.setWidth(12);
  await drag([60, 60], [120, 180], [200, 90], [320, 200]);
});

afterEach(() => canvas.close());

/**
 * Formats 0 to 3 are PNG, JPEG, WebP and SVG; region 0 is the viewport, 1 everything and 4 the
 * artboard, as the table below pairs them.
 */
const exported = (format: 0 | 1 | 2 | 3, region: 0 | 1 | 3 | 4, scale: number) =>
  canvas.engine.exportDrawingAsync(format, region, 0, 0, 0, 0, 1, 0, 0, scale, 80, 0);

test.each([
  [0, 'image/png', 'the viewport', 0, 1.5],
  [1, 'image/jpeg', 'everything', 1, 2],
  [2, 'image/webp', 'everything', 1, 0.3],
  [3, 'image/svg+xml', 'the artboard', 4, 1],
] as const)('format %i is %s, and %s as large as told', async (format, mime, _name, region, scale) => {
  const { engine } = canvas;
  engine.setArtboardPreset(99);
  engine.setArtboardCustomSize(333, 217);
  engine.setArtboardEnabled(1);
  const bytes = await exported(format, region, scale);
  expect(engine.exportError!()).toBe('');
  expect(engine.exportMime!()).toBe(mime);
  const image = new Image();
  image.src = URL.createObjectURL(new Blob([bytes as Uint8Array<ArrayBuffer>], { type: mime }));
  await image.decode();
  // The size announced for a region and scale must be the size of the decoded picture, also at
  // scales such as 1.5 and 0.3, where rounding counts.
  expect(`${image.naturalWidth},${image.naturalHeight}`).toBe(engine.exportPixelSize!(region, 0, 0, 0, 0, scale));
});

test('an SVG shows what the canvas shows, and markup in the drawing stays text', async () => {
  const { engine } = canvas;
  const mask = JSON.parse(engine.getBrushesJson()).find(({ name }: { name: string }) => name === 'Hard Mask');
  engine.selectBrush(mask.id);
  engine.setWidth(30);
  await drag([40, 140], [200, 140], [340, 140]);
  engine.addRichText(
    'a &lt;script&gt; <b>b\u0002\u000b</b>',
    60,
    260,
    24,
    0.5,
    0,
    0,
    0.5,
    '"><script>alert(1)</script>',
  );
  // XML doesn't allow the characters U+0002 and U+000B, so one that got through would give a
  // `parsererror`; unescaped markup from the text or from the last argument would show up as a
  // `script` element.
  const svg = await exported(3, 0, 1);
  const page = new DOMParser().parseFromString(new TextDecoder().decode(svg), 'image/svg+xml');
  expect(page.querySelector('parsererror, script')).toBeNull();
  expect(page.querySelectorAll('path').length).toBeGreaterThan(1);
  // Written as every program knows it.
  expect(page.querySelector('text')!.getAttribute('fill')).toBe('rgb(128, 0, 0)');

  // The newest item has the id just below the next free one, so this removes the text; the pixel
  // comparison then covers only the strokes and the mask.
  engine.removeItem(engine.peekNextItemId() - 1);
  const drawn = await exported(3, 0, 1);
  expect(difference(await pixelsOf(drawn, 'image/svg+xml'), await pixelsOf(await exported(0, 0, 1)))).toBeLessThan(300);
});

test('plain paper goes into an SVG as a rectangle, not as a picture', async () => {
  const { engine } = canvas;
  engine.setBackground(1, 0, 0, 0.5);
  const svg = new TextDecoder().decode(await exported(3, 0, 1));
  // The blue part 0.5 is 127.5 of 255 and is written as 128. An `<image` would appear if a grid or
  // an artboard had to be embedded.
  expect(svg).toContain('fill="rgb(0,0,128)"');
  expect(svg).not.toContain('<image');
});

test('apparatus goes into an SVG as lines that can be edited', async () => {
  const piece =
    '<svg xmlns="http://www.w3.org/2000/svg" width="10" height="20" viewBox="0 0 10 20"><path id="piece"/></svg>';
  canvas.engine.addSvgItem(piece, 100, 100, 40, 80, 'lab://beaker');
  const page = new DOMParser().parseFromString(new TextDecoder().decode(await exported(3, 0, 1)), 'image/svg+xml');
  const drawn = page.querySelector('#piece')!.parentElement!;
  // The piece keeps its own 10 by 20 `viewBox` while its outer size becomes 40 by 80, so its lines
  // are enlarged fourfold without being rewritten.
  expect(['width', 'height', 'viewBox'].map((name) => drawn.getAttribute(name))).toEqual(['40', '80', '0 0 10 20']);
});

test('exports and thumbnails show formulas, also when they are the first to ask for them', async () => {
  const { engine } = canvas;
  engine.clear();
  engine.addRichText('$\\frac{a}{b}$', 60, 60, 40, 0, 0, 0, 1, '');
  const file = `${CACHE}thumbnail.png`;
  engine.captureCanvasPng!(file, 0.25);
  const early = readFile(file);
  // Measured while the formula library is not loaded. The export loads it and the text takes other
  // room, so the size asked for afterwards must differ from this one and match the picture.
  const source = engine.exportPixelSize!(1, 0, 0, 0, 0, 1);
  const image = await createImageBitmap(new Blob([(await exported(0, 1, 1)) as Uint8Array<ArrayBuffer>]));
  expect(engine.exportPixelSize!(1, 0, 0, 0, 0, 1)).toBe(`${image.width},${image.height}`);
  expect(`${image.width},${image.height}`).not.toBe(source);
  // The thumbnail was asked for before the formulas were there, so its file has to change once
  // they are.
  await expect.poll(() => readFile(file)).not.toEqual(early);
});

test('the picture for the next start is taken when the hand rests', async () => {
  const file = `${CACHE}veil.png`;
  await touch('touchStart', [50, 300]);
  await touch('touchMove', [90, 300]);
  // True only says that the capture was accepted: with the finger still down, no file may appear
  // during the next five frames.
  expect(canvas.engine.captureVeilPng!(file, 0.5)).toBe(true);
  for (let i = 0; i < 5; i++) await nextFrame();
  expect(readFile(file)).toBeNull();
  await touch('touchEnd');
  await expect.poll(() => readFile(file)).not.toBeNull();
});

test('a cancelled export gives nothing, and the next one is whole', async () => {
  const { engine } = canvas;
  // A thumbnail that was asked for before takes its time, too.
  void engine.exportDrawingAsync(0, 1, 0, 0, 0, 0, 1, -1, -1, 4, 80, 0);
  const first = exported(0, 1, 8);
  const second = exported(0, 0, 1);
  await Promise.resolve();
  // Hits `first`, the oldest job that isn't a thumbnail, although a thumbnail is ahead of it in
  // the queue; `second` must run on untouched.
  engine.cancelExport!();
  expect(await first).toHaveLength(0);
  // Read before `second` is awaited, because a successful export leaves the error empty.
  expect(engine.exportError!()).toBe('cancelled');
  expect((await second).length).toBeGreaterThan(1000);
  expect(engine.exportError!()).toBe('');
});

test("a layer's picture holds what is on the layer, however it came there", async () => {
  const { engine } = canvas;
  const layer = engine.activeLayerId();
  const picture = async () => {
    // Waiting for an address other than this one makes sure that a new picture was made, even
    // where its pixels equal those of an earlier one.
    const before = layerPicture(String(layer));
    engine.cacheLayerThumbnail(layer, 200, 400);
    await expect.poll(() => layerPicture(String(layer))).not.toBe(before);
    const answer = await fetch(layerPicture(String(layer))!);
    return pixelsOf(new Uint8Array(await answer.arrayBuffer()));
  };
  engine.setColor(1, 0.6, 0, 1);
  await drag([60, 120], [320, 160]);
  const first = await picture();
  // Inside what is there already: only the new ink is painted.
  await drag([100, 100], [250, 100]);
  const grown = await picture();
  expect(difference(first, grown)).toBeGreaterThan(200);
  const last = engine.peekNextItemId() - 1;
  // Hiding the stroke must give exactly the first picture again: ink that was merely added on top
  // has to disappear completely.
  engine.setItemVisible(last, 0);
  expect(difference(first, await picture())).toBe(0);
  engine.setItemVisible(last, 1);
  expect(difference(grown, await picture())).toBe(0);
  engine.clearAll!();
  expect(layerPicture(String(layer)), 'its drawing is closed').toBeUndefined();
});
