import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { VynEngine } from '#/native-package';

let pictures: string[];
let removed: string[];
const capture = (path: string) => {
  pictures.push(path.split('/').at(-1)!);
  return true;
};

beforeEach(async () => {
  // Pause times and queues live in module variables, so each test needs new modules.
  // `react-native` is imported after the reset, so that the code under test gets the same
  // instance.
  vi.resetModules();
  const { Image, NativeModules } = await import('react-native');
  // Far from zero, because a last capture time of 0 must count as long ago: near zero the first
  // request would wait out the pause.
  vi.useFakeTimers({ now: 1e12 });
  pictures = [];
  removed = [];
  NativeModules.VynFs = {
    dirs: async () => ({ document: 'file:///d/', cache: 'file:///c/' }),
    read: async () => '{}',
    write: async () => {},
    remove: async (uri: string) => void removed.push(uri),
  };
  vi.spyOn(Image, 'getSize').mockImplementation(((_: string, done: (width: number, height: number) => void) =>
    done(300, 200)) as never);
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

async function start(engine: Partial<VynEngine>) {
  const thumbnails = await import('./thumbnails');
  const { createDrawingMeta, drawingStore, findDrawing } = await import('#/state/drawingStore');
  const { id } = createDrawingMeta();
  drawingStore.set('activeId', id);
  // Lets the document folder arrive; until then no direct capture is tried, only an export.
  await vi.advanceTimersByTimeAsync(0);
  return { ...thumbnails, engine: engine as VynEngine, drawingStore, id, drawing: () => findDrawing(id)! };
}

test('each picture takes the other name; they come at once when asked to, else every ten seconds', async () => {
  const { requestThumbnail, engine, id, drawing } = await start({ captureCanvasPng: capture });
  const ask = async (immediate: boolean, thenWait: number) => {
    requestThumbnail(engine, id, immediate);
    await vi.advanceTimersByTimeAsync(thenWait);
    return pictures.length;
  };
  expect(await ask(false, 3000)).toBe(1);
  expect(await ask(false, 1000)).toBe(1);
  // The first picture was done at 0 s, so the next is due at 10 s: 3000 + 1000 + 5999 ms is one
  // short of it.
  expect(await ask(false, 5999)).toBe(1);
  await vi.advanceTimersByTimeAsync(1);
  expect(await ask(true, 0)).toBe(3);
  const names = ['a', 'b', 'a'].map((letter) => `thumb_${id}_${letter}.png`);
  expect(pictures).toEqual(names);
  expect(drawing()).toMatchObject({ thumbnailUri: `file:///d/${names[2]}`, thumbAspect: 1.5 });
});

test('a picture that comes too late for its drawing is dropped', async () => {
  const answers: ((bytes: Uint8Array) => void)[] = [];
  const exportDrawingAsync = vi.fn(() => new Promise<Uint8Array>((answer) => answers.push(answer)));
  const { requestThumbnail, engine, id, drawing, drawingStore } = await start({ exportDrawingAsync });
  requestThumbnail(engine, id, true);
  // Both come while the first export runs, and merge into a single one after it.
  for (let i = 0; i < 2; i++) requestThumbnail(engine, id, true);
  answers[0]!(new Uint8Array([1]));
  await vi.advanceTimersByTimeAsync(0);
  expect(drawing().thumbnailUri).toBe(`file:///c/drawing_thumb_${id}.png`);
  expect(answers).toHaveLength(2);

  // Queued behind the second export; when its turn comes the drawing is no longer open, so no
  // third export starts.
  requestThumbnail(engine, id, true);
  drawingStore.set('activeId', 'another');
  drawingStore.set('list', [{ ...drawing(), thumbnailUri: 'old' }]);
  answers[1]!(new Uint8Array([2]));
  await vi.advanceTimersByTimeAsync(20_000);
  expect([answers.length, drawing().thumbnailUri]).toEqual([2, 'old']);
});

test('the start-up picture is taken at most every two seconds, of the engine that is there then', async () => {
  const { requestVeilCapture } = await start({});
  const { readBootPrefs } = await import('#/lib/bootPrefs');
  const [old, next] = [vi.fn(capture), vi.fn(capture)];
  for (let i = 0; i < 3; i++) requestVeilCapture({ captureVeilPng: old } as never);
  await vi.advanceTimersByTimeAsync(500);
  // Joins the timer that is already running, but replaces the engine it will use.
  requestVeilCapture({ captureVeilPng: next } as never);
  await vi.advanceTimersByTimeAsync(5000);
  expect([old.mock.calls.length, next.mock.calls.length]).toEqual([1, 1]);
  expect(await readBootPrefs()).toEqual({ veilThumbUri: 'file:///d/veil_boot.png' });
});

test('a drawing deleted for good takes its pictures along', async () => {
  const { engine, id, drawingStore, drawing } = await start({});
  drawingStore.set('list', [{ ...drawing(), thumbnailUri: 'file:///c/copied.png' }]);
  const { deleteDrawing } = await import('./deleteDrawing');
  drawingStore.set('activeId', 'another');
  deleteDrawing(engine, id);
  // Both names are removed without asking which exists, then the picture stored under neither.
  expect(removed).toEqual([`file:///d/thumb_${id}_a.png`, `file:///d/thumb_${id}_b.png`, 'file:///c/copied.png']);
});
