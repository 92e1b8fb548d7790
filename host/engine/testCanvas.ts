/** An engine on a surface that fills the test's window, and real touches on it, made by the browser itself. */
import { cdp } from 'vitest/browser';
import type { VynEngine } from '#/native-package/engineTypes';
import { CACHE, readFile } from '../files';
import { setSurface } from '../views/surface';
import { listenedEngine } from './testKit';

interface Session {
  send(method: string, params: object): Promise<void>;
}

type Place = readonly [x: number, y: number, radius?: number];
type Phase = 'touchStart' | 'touchMove' | 'touchEnd' | 'touchCancel';

export const nextFrame = () => new Promise<void>((done) => requestAnimationFrame(() => setTimeout(done)));

/** The window of a test may be shown smaller than it is. */
function inPage([x, y]: Place) {
  const frame = window.frameElement?.getBoundingClientRect();
  const scale = frame ? frame.width / window.innerWidth : 1;
  return { x: (frame?.left ?? 0) + x * scale, y: (frame?.top ?? 0) + y * scale };
}

export async function touch(type: Phase, ...places: Place[]) {
  const touchPoints = places.map((place, id) => {
    const [, , radius = 1] = place;
    return { ...inPage(place), id, radiusX: radius, radiusY: radius };
  });
  await (cdp() as unknown as Session).send('Input.dispatchTouchEvent', { type, touchPoints });
  await nextFrame();
}

export async function pen(type: 'mousePressed' | 'mouseMoved' | 'mouseReleased', place: Place, force = 0.5) {
  const buttons = type === 'mouseReleased' ? 0 : 1;
  const details = { ...inPage(place), button: 'left', buttons, clickCount: 1, pointerType: 'pen', force };
  await (cdp() as unknown as Session).send('Input.dispatchMouseEvent', { type, ...details });
  await nextFrame();
}

/**
 * A finger or pen of the test's own, whose every step arrives at once and as it is: a busy browser keeps real ones back
 * and makes one of several. `time` = when it happened, ms.
 */
export function madePointer(pointerType: 'touch' | 'pen', pointerId = 7) {
  const surface = document.querySelector('canvas')!.closest('body > div') as HTMLElement;
  // It can't be captured: the browser doesn't know it.
  surface.setPointerCapture = () => {};
  return (
    phase: 'down' | 'move' | 'up',
    [clientX, clientY]: Place,
    { time, ...details }: PointerEventInit & { time?: number } = {},
  ) => {
    const place = { pointerType, pointerId, clientX, clientY, pressure: 0.5, ...details };
    const event = new PointerEvent(`pointer${phase}`, place);
    if (time !== undefined) Object.defineProperty(event, 'timeStamp', { value: time });
    surface.dispatchEvent(event);
  };
}

/** One finger's way over the canvas, with all of its places. */
export async function drag(...way: Place[]) {
  const finger = madePointer('touch');
  finger('down', way[0]);
  for (const place of way.slice(1)) finger('move', place);
  finger('up', way.at(-1)!);
  await nextFrame();
}

export function openCanvas() {
  const surface = document.body.appendChild(document.createElement('div'));
  surface.style.cssText = 'position:fixed;inset:0';
  const [width, height] = [window.innerWidth, window.innerHeight];
  setSurface({ canvasHost: surface, width, height, scale: 1 });
  const { engine, take } = listenedEngine();
  engine.initGLES(width, height);
  engine.loadBrushPacks(engine.getBundledBrushPacksPath());
  engine.setDevicePixelRatio(1);
  // A busy machine takes its time between two touches.
  engine.setLongPressDelay!(10);
  // And paints slowly: the ink stays as fine as it is.
  engine.setAutoQuality!(0);
  return {
    engine,
    take,
    names: () => take().map(({ name }) => name),
    close() {
      engine.shutdown?.();
      setSurface(null);
      surface.remove();
    },
  };
}

export async function pixelsOf(bytes: Uint8Array, type = 'image/png') {
  const image = new Image();
  image.src = URL.createObjectURL(new Blob([bytes as Uint8Array<ArrayBuffer>], { type }));
  await image.decode();
  const { naturalWidth: width, naturalHeight: height } = image;
  const context = new OffscreenCanvas(width, height).getContext('2d')!;
  context.drawImage(image, 0, 0);
  return context.getImageData(0, 0, width, height);
}

/** What the canvas shows at this moment. */
export function shownPixels(engine: VynEngine) {
  const file = `${CACHE}shown.png`;
  engine.captureCanvasPng!(file, 1);
  return pixelsOf(readFile(file)!);
}

/** The same view, painted from nothing. */
export const paintedPixels = async (engine: VynEngine) =>
  pixelsOf(await engine.exportDrawingAsync(0, 0, 0, 0, 0, 0, 1, -1, -1, 1, 1, 0));

/** The number of pixels that differ visibly. */
export function difference(a: ImageData, b: ImageData): number {
  if (a.width !== b.width || a.height !== b.height) return Number.POSITIVE_INFINITY;
  let differing = 0;
  for (let i = 0; i < a.data.length; i += 4) {
    const isFar = (part: number) => Math.abs(a.data[i + part] - b.data[i + part]) > 24;
    if (isFar(0) || isFar(1) || isFar(2)) differing++;
  }
  return differing;
}
