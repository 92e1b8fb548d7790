/*
 * Runs the engine through its public calls and checks what pictures and SVG items become. Tiny
 * byte arrays stand for pictures, as just the header is read for the size. Pictures are first
 * written with writeFile, then added by path, and the resulting box is read back as JSON. Where
 * events matter, `take` hands out those gathered since its last call, so a test empties it before
 * the step it wants to watch.
 */
import { expect, test } from 'vitest';
import { writeFile } from '../../files.ts';
import { listenedEngine } from '../testKit.ts';

const PATH = '/vyn/documents/photo.png';

/** Only the first bytes of a picture matter here. */
function png(width: number, height: number) {
  const bytes = new Uint8Array(40);
  bytes.set([0x89, 0x50, 0x4e, 0x47]);
  // DataView writes big-endian unless told otherwise, which is the byte order PNG uses for its
  // width and height.
  const view = new DataView(bytes.buffer);
  view.setUint32(16, width);
  view.setUint32(20, height);
  return bytes;
}

/** A camera's picture: stored lying down, with a note to turn it. */
function jpeg(width: number, height: number, orientation: number) {
  const exif = [
    0x45,
    0x78,
    0x69,
    0x66,
    0,
    0,
    0x4d,
    0x4d,
    0,
    42,
    0,
    0,
    0,
    8,
    0,
    1,
    0x01,
    0x12,
    0,
    3,
    0,
    0,
    0,
    1,
    0,
    orientation,
    0,
    0,
  ];
  // Both sizes are split into a high and a low byte, height first: 40 becomes 0, 40.
  const frame = [0xff, 0xc0, 0, 11, 8, height >> 8, height & 255, width >> 8, width & 255, 1, 1, 17, 0];
  return new Uint8Array([0xff, 0xd8, 0xff, 0xe1, 0, exif.length + 2, ...exif, ...frame, 0, 0]);
}

// With a density of 2 and no zoom, the surface point 400, 300 is 200, 150 on the canvas. The large
// picture may fill half of 800 pixels, so it shrinks to 400 pixels, which are 200 units, and
// starts at 200 - 100 = 100. The camera's 40 by 20 is turned to 20 by 40 before it is halved.
test.each([
  ['large: half the view', png(4000, 1000), { x: 100, y: 125, width: 200, height: 50 }],
  ['small: as it is', png(40, 20), { x: 190, y: 145, width: 20, height: 10 }],
  ['from a camera: upright', jpeg(40, 20, 6), { x: 195, y: 140, width: 10, height: 20 }],
])('a picture of the device lands round the point (%s)', (_, bytes, frame) => {
  const { engine } = listenedEngine();
  engine.setDevicePixelRatio(2);
  engine.initGLES(800, 600);
  writeFile(PATH, bytes);
  const id = engine.addImageFromFile!(PATH, 400, 300, 1);
  expect(JSON.parse(engine.getItemWirePayload!(id))).toMatchObject({ src: PATH, ...frame });
});

test('what is no picture makes no item, and leaves one as it is', () => {
  const { engine, take } = listenedEngine();
  writeFile(PATH, new TextEncoder().encode('<html>this is a page and no picture at all</html>'));
  expect(engine.addImageFromFile!(PATH, 0, 0, 1)).toBe(0);
  expect(engine.addImageFromFile!('/vyn/documents/missing.png', 0, 0, 1)).toBe(0);
  writeFile('/vyn/documents/bomb.png', png(60_000, 60_000));
  expect(engine.addImageFromFile!('/vyn/documents/bomb.png', 0, 0, 1)).toBe(0);
  const id = engine.peerImagePlaceholder!('/data/their/own.png', 0, 0, 10, 10, 0, 1);
  // Empties the events of the placeholder, so that the empty list below speaks of the failed load
  // alone.
  take();
  expect(engine.loadItemImageFile(id, PATH)).toBe(0);
  expect(take()).toEqual([]);
  // A path of the sender's device is never written down, else the next start would read a file of this one.
  expect(JSON.parse(engine.getItemWirePayload!(id)).src).toBe('');
});

test('a new SVG keeps the held point in place, also on a turned item, and is one step with the edit', () => {
  const { engine } = listenedEngine();
  const id = engine.addSvgItem('<svg/>', 100, 100, 40, 20, 'lab://flask');
  engine.setItemRotation(id, Math.PI / 2);
  // The left end of the box lies above its middle now, and stays there.
  expect(engine.updateSvgItem(id, '<svg a="1"/>', 80, 20, 0, 0.5, 0, 0.5)).toBe(1);
  // The information gives the middle of the box. The held end lies at y 80, and half of the new
  // width of 80 below it is 120.
  expect(JSON.parse(engine.getItemInfo(id))).toMatchObject({ x: 100, y: 120, w: 80, h: 20 });
  expect(JSON.parse(engine.getItemInfo(id)).svgHash).toBeGreaterThan(0);
});

test('apparatus without a picture is asked for, also when nobody listened yet', () => {
  const { engine, take } = listenedEngine();
  const id = engine.peerImageApply!('lab://flask', 0, 0, 10, 10, 0, 1);
  expect(take().map(({ name, text }) => name + text)).toContain(`labSvgRequested{"src":"lab://flask","itemId":${id}}`);
  // The request was heard at once, so none waits in the list for late listeners.
  expect(engine.getPendingLabSvgRequests!()).toBe('[]');
});
